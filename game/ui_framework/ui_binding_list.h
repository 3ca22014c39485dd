// Shows a ContextList: creates an instance of its template for each row and binds it. The rows appear in child order.
#pragma once

#include "engine/content/template.h"
#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class UIBindingList : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  void Apply(int state, IContext* context);  // a ListChange; for Insert plus the index
  void Add(IContext* context);
  void Remove(IContext* context);
  void Insert(int index, IContext* context);
  void PushToTop(IContext* context);
  void Clear();

  IContext* GetContext(const SceneObject* item) const;  // null if it is not a row of this list
  WiredEvent<>& OnUpdated() { return _onUpdated; }
  void InvokeUpdate() { _onUpdated(); }  // tells listeners that something in a row was replaced

 private:
  struct Item {
    Ref<IContext> context;
    Ref<SceneObject> object;
  };
  SceneObject* Find(const IContext* context) const;
  void End(SceneObject* item) const;

  // If the root of a row has a UIListItem, only the bindings named there are bound. Nested lists need it.
  Ref<Template> _element;
  bool _useDestroyImmediate = true;  // else removed rows exist until the end of the frame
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
