// Joins a hierarchy of views to its context, once, when it is created: each binding goes to the member that its path
// names. Nothing is looked for later but for rows of lists and dynamic proxies.
#pragma once

#include <string>
#include <vector>

#include "game/ui_framework/ui_base_binding.h"

class UIProxyBinding;

class UIRootBinding : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

  // `baseName` is the prefix of the level, "" or "Shop.CommonMachine."; it counts as absent wherever it stands in a
  // path. So a path without any prefix fits the members of that name on all levels.
  static void GrabBindings(const std::string& baseName, IContext* context, const std::vector<UIBaseBinding*>& comps);
  static void BindingNameSpace(const SceneObject& object);  // children before parents
  void RefreshProxy(UIProxyBinding& proxy);

  // Paths of what the context offers and nobody shows or calls.
  std::vector<std::string> MembersWithoutView() const;

 private:
  static std::vector<UIBaseBinding*> Gather(const SceneObject& object);
  Ref<UIBinding> _controller;
};

// Puts its name before the paths of all bindings at and below its object.
class UINameSpace : public Component {
 public:
  static void Describe(Description& d);
  const std::string& NameSpace() const { return _nameSpace; }
  void BakeNameSpace();  // once

 private:
  std::string _nameSpace;
  bool _hasBaked = false;
};

// Lets views outside the root's own hierarchy be bound to its context: things in the menu's scene, cameras, arenas.
class UIProxyBinding : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;
  bool Dynamic() const { return _dynamic; }

 private:
  bool _dynamic = false;  // binds itself when it starts, however late; else the root finds it, if it is active by then
};
