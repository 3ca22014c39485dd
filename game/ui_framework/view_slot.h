// The views that are linked to a member of a context. They are held weakly: destroyed ones are skipped, and removed
// when the next view is linked.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "engine/object/event.h"

class ViewSlot {
 public:
  ViewSlot() = default;
  ViewSlot(const ViewSlot&) = delete;
  virtual ~ViewSlot() = default;
  virtual bool IsLinked() const = 0;  // to a view that still exists
};

// Views that show the value, in the order of linking.
template <class... A>
class Writers : public ViewSlot {
 public:
  virtual void Link(Callback<A...> view) { _views.Link(std::move(view)); }
  bool IsLinked() const override { return _views.IsLinked(); }

 protected:
  void Tell(A... arguments) const { _views(arguments...); }
  static void TellOnly(const Callback<A...>& view, A... arguments) { Views::Run({view}, arguments...); }

 private:
  struct Views : Event<A...> {
    void Link(Callback<A...> view) {
      std::erase_if(this->_callbacks, [](const auto& one) { return !one.IsAlive(); });
      this->Add(std::move(view));
    }
    bool IsLinked() const {
      return std::any_of(this->_callbacks.begin(), this->_callbacks.end(), [](auto& one) { return one.IsAlive(); });
    }
    using Event<A...>::Run;
  };
  Views _views;
};

// Views that the value can be read from. The last one linked is used.
template <class T>
class Readers : public ViewSlot {
 public:
  void Link(Ref<Referable> view, std::function<T()> read) {
    std::erase_if(_views, [](const View& one) { return !one.target; });
    _views.push_back({std::move(view), std::move(read)});
  }
  bool IsLinked() const override { return Last() != nullptr; }

  T Read(T otherwise) const {
    const View* last = Last();
    return last ? last->read() : otherwise;
  }

 private:
  struct View {
    Ref<Referable> target;
    std::function<T()> read;
  };
  const View* Last() const {
    auto last = std::find_if(_views.rbegin(), _views.rend(), [](const View& one) { return bool(one.target); });
    return last == _views.rend() ? nullptr : &*last;
  }
  std::vector<View> _views;
};
