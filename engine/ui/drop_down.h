// A choice from a list that opens when it is clicked.
#pragma once

#include <string>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "engine/ui/pointers.h"

class Description;
class Label;
class Template;

class DropDown : public Component, public ClickHandler {
 public:
  static void Describe(Description& d);

  const std::vector<std::string>& Options() const { return _options; }
  int Chosen() const { return _chosen; }
  // Raises the event when that changes it, whoever asks for it.
  void Choose(int index);
  Event<int> OnChanged;

  void OnClick(const Pointer&) override;
  void OnEnable() override { Show(); }

 private:
  void Open(bool on);
  void Show() const;

  std::vector<std::string> _options;
  int _chosen = 0;
  Ref<Label> _label;       // shows the choice
  Ref<SceneObject> _list;  // holds a row for each option while it is open
  Ref<Template> _row;      // its first label shows the option
};

// Stands on each row.
class DropDownRow : public Component, public ClickHandler {
 public:
  void Init(DropDown& owner, int index) { _owner = owner, _index = index; }
  void OnClick(const Pointer&) override;

 private:
  Ref<DropDown> _owner;
  int _index = 0;
};
