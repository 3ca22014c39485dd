// Base classes of view models ("contexts"): screens, their parts and the rows of their lists. Contexts and views do not
// know each other's types; a view finds a member of a context by name.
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
  virtual const ContextMembers& Members() const;  // empty without BINDABLE
};

// A context that is not a component: a screen or a row.
class UIContext : public Referable, public IContext {};

// A row without members, such as one notch of a health bar.
class EmptyContext : public UIContext {};

// The root context of a hierarchy of views.
class UIBinding : public Component, public IContext {};
