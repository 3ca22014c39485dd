// Shows a list of contexts: a copy of its template for each, bound to it. The order of its children is that on screen.
#pragma once

#include "engine/content/template.h"
#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class UIBindingList : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  void Apply(int state, IContext* context);  // a ListChange; above 100, the place of a row to be put in
  void Add(IContext* context);
  void Remove(IContext* context);
  void Insert(int index, IContext* context);
  void PushToTop(IContext* context);
  void Clear();

  IContext* GetContext(const SceneObject* item) const;  // none when it is no row of this list
  WiredEvent<>& OnUpdated() { return _onUpdated; }
  void InvokeUpdate() { _onUpdated(); }  // something in a row has been replaced

 private:
  struct Item {
    Ref<IContext> context;
    Ref<SceneObject> object;
  };
  SceneObject* Find(const IContext* context) const;
  void End(SceneObject* item) const;

  // A row whose topmost object has a UIListItem binds only what that one names: lists within lists stay alone.
  Ref<Template> _element;
  bool _useDestroyImmediate = true;  // else rows that go are still there until the frame ends
  WiredEvent<> _onUpdated;
  std::vector<Item> _instances;
};

class UIListItem : public Component {
 public:
  static void Describe(Description& d);
  const std::vector<Ref<UIBaseBinding>>& BaseBindings() const { return _baseBindings; }

 private:
  std::vector<Ref<UIBaseBinding>> _baseBindings;
};
