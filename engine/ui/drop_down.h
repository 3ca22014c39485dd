// A choice from a list that opens when it is clicked, below it or, where there is more room, above. The open list lies
// over everything else on its canvas; whatever else is touched closes it.
//
// A list with a ScrollArea in it has its rows in the content of that, and is as high as they need, at most as high as
// it was made: screens/pieces/choice.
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
  void SetOptions(std::vector<std::string> options, int chosen = 0);  // tells nobody
  int Chosen() const { return _chosen; }
  // Raises the event when that changes it, whoever asks for it.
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

// Stands on each row, and on what lies behind the list.
class DropDownRow : public Component, public ClickHandler {
 public:
  void Init(DropDown& owner, int index) { _owner = owner, _index = index; }
  void OnClick(const Pointer&) override;

 private:
  Ref<DropDown> _owner;
  int _index = 0;
};
