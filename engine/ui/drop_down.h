// Drop-down list. It opens below the button or, if there is more room, above it, and lies over everything else on its
// canvas. Touching anything else closes it.
//
// If the list contains a ScrollArea, its rows are in that area's content. It is then as high as they need, up to the
// height that it was made with: see screens/pieces/choice.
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
  void SetOptions(std::vector<std::string> options, int chosen = 0);  // without the event
  int Chosen() const { return _chosen; }
  // Raises the event if that changes the choice, also when code calls it.
  void Choose(int index);
  Event<int> OnChanged;

  bool IsOpen() const { return _list && _list->IsActive(); }
  void Open(bool on);

  void OnClick(const Pointer&) override { Open(!IsOpen()); }
  void OnSubmit() override { Open(!IsOpen()); }
  void OnEnable() override { Show(); }
  void OnDisable() override { Open(false); }
  void OnFrame() override { Fit(); }

 private:
  void AddRows();
  void Fit();
  void Show() const;

  std::vector<std::string> _options;
  int _chosen = 0;
  Ref<Label> _label;       // shows the choice
  Ref<SceneObject> _list;  // holds a row for each option while it is open
  Ref<Template> _row;      // its first label shows the option
  Ref<SceneObject> _curtain;
  float _largestHeight = 0;  // of the list
};

// Added to each row, and to the area behind the list that closes it.
class DropDownRow : public Component, public ClickHandler {
 public:
  void Init(DropDown& owner, int index) { _owner = owner, _index = index; }
  void OnClick(const Pointer&) override;

 private:
  Ref<DropDown> _owner;
  int _index = 0;
};
