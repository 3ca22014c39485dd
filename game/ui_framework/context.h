// What can be bound to a view: screens, their parts, the rows of their lists. Neither side names the other's types; a
// view finds a member of a context by its name.
//
//   class UIMissionElement : public UIContext {
//    public:
//     const ContextMembers& Members() const override;
//     Pushed<std::string> TextDescription;  // element.TextDescription = "Wreck 3 cars" shows it
//     Pushed<bool> VisibleDone;
//     void OnPressed();                     // a click calls it
//   };
//
// and in the .cpp file: BINDABLE(UIMissionElement, UIContext, TextDescription, VisibleDone, OnPressed)
#pragma once

#include "engine/object/component.h"
#include "engine/object/ref.h"

class ContextMembers;

class IContext {
 public:
  virtual ~IContext() = default;
  virtual const ContextMembers& Members() const;  // none, unless said with BINDABLE
};

// A context that is no component: a screen object or a row.
class UIContext : public Referable, public IContext {};

// A row that has nothing to tell, such as one notch of a life bar.
class EmptyContext : public UIContext {};

// The root context of a hierarchy of views.
class UIBinding : public Component, public IContext {};
