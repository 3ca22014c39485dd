// Where views link themselves to a member of a context. They are held weakly: those that are gone are left out, and
// make room when the next one comes.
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
  virtual bool IsLinked() const = 0;  // to a view that is still there
};

// Of views that show what they are given, in the order of linking.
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

// Of views that tell what they show. The last one linked speaks for all.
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
