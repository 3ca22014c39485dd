// A line of text that the player writes. While one is being written, all keys go to it.
#pragma once

#include <string>

#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect_transform.h"

class Description;
class Label;

class InputField : public Component, public ClickHandler {
 public:
  static void Describe(Description& d);

  const std::string& Text() const { return _text; }
  void SetText(std::string text);
  Event<std::string> OnEndEdit;                    // by the enter key, or by turning to something else
  bool WasEntered() const { return _wasEntered; }  // by the enter key, the last time

  void OnClick(const Pointer&) override;
  void OnEnable() override { Show(); }
  void OnFrame() override;
  void OnDisable() override { EndEdit(); }

 private:
  void Write(const std::string& text);
  void EndEdit(bool byEnter = false);
  void Show();

  std::string _text;
  size_t _caretAt = 0;  // byte before which is written
  int _limit = 30;      // characters
  bool _isEditing = false, _wasEntered = false;
  Ref<Label> _label;
  Ref<SceneObject> _placeholder;  // seen while nothing is written
  Ref<RectTransform> _caret;      // a child of the label
};
