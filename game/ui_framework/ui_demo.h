// Small sample screens that show each way of binding a context to its views. The views are in content/scenes/samples.
#pragma once

#include "engine/math/vector.h"
#include "game/ui_framework/context_list.h"
#include "game/ui_framework/context_members.h"

// Blinks.
class UIDemoSubclassA : public UIContext {
 public:
  const ContextMembers& Members() const override;
  explicit UIDemoSubclassA(float blinkRate) : _blinkRate(blinkRate) {}
  static Routine Run(Ref<UIDemoSubclassA> self);

  ContextSetter<bool> VisibleBox{true};

 private:
  float _blinkRate;  // seconds
};

// Moves a box back and forth, and reads its position back from the view.
class UIDemoSubclassB : public UIContext {
 public:
  const ContextMembers& Members() const override;
  static Routine Run(Ref<UIDemoSubclassB> self);

  PushedReadBack<Vector3> PositionBox;
  Pushed<std::string> TextPositionBox;
};

class UIDemoListItem : public UIContext {
 public:
  const ContextMembers& Members() const override;
  ContextSetter<std::string> TextDescription;
};

class UIDemoSimple : public UIBinding {
 public:
  const ContextMembers& Members() const override;
  void OnStart() override;
  ContextSetter<std::string> TextDemo;
};

class UIDemoLists : public UIBinding {
 public:
  const ContextMembers& Members() const override;
  ContextList<UIDemoListItem> ListItems;
  virtual void OnAddPressed();  // writes the text, then adds the row
  void OnRemovePressed();
  void OnClearPressed() { ListItems.Clear(); }

 protected:
  std::string NewText() const;
};

class UIDemo : public UIDemoLists {
 public:
  const ContextMembers& Members() const override;
  void OnStart() override;
  void OnAddPressed() override;  // adds the row, then writes the text
  Pushed<std::string> TextDemo;
  UIDemoSubclassA SubClassA{0.5f};
  UIDemoSubclassB SubClassB;
};

class UIDemoNamespaces : public UIBinding {
 public:
  const ContextMembers& Members() const override;
  void OnStart() override;
  UIDemoSubclassA SubClassA{0.1f};
  UIDemoSubclassB SubClassB;
  UIDemoSubclassA SubClassAOther{0.5f};
};
