// Table of the members that views can bind to, by name. Each context class has one, declared in its .cpp file:
//
//   BINDABLE(UIShop, UIAbstractContext, SelectedIndex, CommonMachine, OnBackPressed)
//
// The members of the base class come first. A leading underscore is not part of the name. The type of a member decides
// what views do with it:
//
//   value or list     views show it: context_values.h, context_list.h. Also a function that returns a reference to one
//   function          views call it. "VolumeChanged" is called when the player changes "Volume"
//   another context   views reach its members with a dot: "CommonMachine.Saturation". Also a pointer to one, or a
//                     function that returns one
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/for_each.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

// A member function of a context, with any parameters.
class ContextMethod {
 public:
  explicit ContextMethod(std::string name) : name(std::move(name)) {}
  virtual ~ContextMethod() = default;
  const std::string name;
};
template <class... A>
class ContextMethodOf : public ContextMethod {
 public:
  using ContextMethod::ContextMethod;
  virtual Callback<A...> Of(IContext& context) const = 0;
};

class ContextMembers {
 public:
  struct Property {
    std::string name;
    std::function<ContextProperty*(IContext&)> value;  // either this
    std::function<IContext*(IContext&)> context;       // or this
  };

  template <class C, class M>
  void Add(std::string name, M C::*member) {
    name.erase(0, name.starts_with('_'));
    if constexpr (std::is_base_of_v<ContextProperty, M>) {
      _properties.push_back({name, [member](IContext& of) { return &(dynamic_cast<C&>(of).*member); }, nullptr});
    } else {
      AddContext<C>(
          std::move(name), [member](C & of) -> auto& { return of.*member; });
    }
  }
  template <class C, class R, class... A>
  void Add(std::string name, R (C::*method)(A...)) {
    if constexpr (std::is_base_of_v<ContextProperty, std::remove_reference_t<R>>) {
      _properties.push_back(
          {std::move(name), [method](IContext& of) { return &(dynamic_cast<C&>(of).*method)(); }, nullptr});
    } else if constexpr (IsContext<R>) {
      AddContext<C>(std::move(name), [method](C& of) -> decltype(auto) { return (of.*method)(); });
    } else {
      _methods.push_back(std::make_shared<Method<C, R (C::*)(A...), std::decay_t<A>...>>(std::move(name), method));
    }
  }
  template <class C, class R, class... A>
  void Add(std::string name, R (C::*method)(A...) const) {
    if constexpr (IsContext<R>) {
      AddContext<C>(std::move(name), [method](C& of) -> decltype(auto) { return (of.*method)(); });
    } else {
      _methods.push_back(
          std::make_shared<Method<C, R (C::*)(A...) const, std::decay_t<A>...>>(std::move(name), method));
    }
  }

  const std::vector<std::shared_ptr<const ContextMethod>>& Methods() const { return _methods; }
  const std::vector<Property>& Properties() const { return _properties; }
  const ContextMethod* FindMethod(std::string_view name) const;  // case-sensitive; null if there is none

 private:
  template <class C, class F, class... A>
  class Method final : public ContextMethodOf<A...> {
   public:
    Method(std::string name, F method) : ContextMethodOf<A...>(std::move(name)), _method(method) {}
    Callback<A...> Of(IContext& context) const override {
      C* target = &dynamic_cast<C&>(context);
      return {target, [target, method = _method](A... arguments) { (target->*method)(arguments...); }};
    }

   private:
    F _method;
  };

  static IContext* Pointer(IContext& context) { return &context; }
  static IContext* Pointer(IContext* context) { return context; }
  template <class P>
  static auto Pointer(const P& pointer) -> decltype(static_cast<IContext*>(pointer.Get())) {
    return pointer.Get();
  }
  template <class P>
  static auto Pointer(const P& pointer) -> decltype(static_cast<IContext*>(pointer.get())) {
    return pointer.get();
  }
  template <class R>
  static constexpr bool IsContext = requires(R result) {
    Pointer(result);
  };
  template <class C, class F>
  void AddContext(std::string name, F get) {
    _properties.push_back(
        {std::move(name), nullptr, [get](IContext& of) { return Pointer(get(dynamic_cast<C&>(of))); }});
  }

  std::vector<std::shared_ptr<const ContextMethod>> _methods;
  std::vector<Property> _properties;
};

#define BINDABLE(T, Base, ...)                  \
  const ContextMembers& T::Members() const {    \
    static const ContextMembers members = [&] { \
      using Self = T;                           \
      ContextMembers all = Base::Members();     \
      FOR_EACH(ADD_CONTEXT_MEMBER, __VA_ARGS__) \
      return all;                               \
    }();                                        \
    return members;                             \
  }
#define ADD_CONTEXT_MEMBER(member) all.Add(#member, &Self::member);
