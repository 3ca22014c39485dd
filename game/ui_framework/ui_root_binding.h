// Binds a hierarchy of views to its context when it is created: links each binding to the member that its path names.
// Only rows of lists and dynamic proxies are bound later.
#pragma once

#include <string>
#include <vector>

#include "game/ui_framework/ui_base_binding.h"

class UIProxyBinding;

class UIRootBinding : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

  // `baseName` is the prefix of the current context, "" or "Shop.CommonMachine.". It is ignored in paths, so a path
  // without a prefix matches the members of that name in all contexts.
  static void GrabBindings(const std::string& baseName, IContext* context, const std::vector<UIBaseBinding*>& comps);
  static void BindingNameSpace(const SceneObject& object);  // children before parents
  void RefreshProxy(UIProxyBinding& proxy);

  // Paths of members that no view uses.
  std::vector<std::string> MembersWithoutView() const;

 private:
  static std::vector<UIBaseBinding*> Gather(const SceneObject& object);
  Ref<UIBinding> _controller;
};

// Prefixes the paths of all bindings at and below its object with its name.
class UINameSpace : public Component {
 public:
  static void Describe(Description& d);
  const std::string& NameSpace() const { return _nameSpace; }
  void BakeNameSpace();  // once

 private:
  std::string _nameSpace;
  bool _hasBaked = false;
};

// Binds views outside the root's hierarchy to its context: objects in the menu's scene, cameras, arenas.
class UIProxyBinding : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;
  bool Dynamic() const { return _dynamic; }

 private:
  bool _dynamic = false;  // binds itself when it starts; else the root binds it, if it is active by then
};
