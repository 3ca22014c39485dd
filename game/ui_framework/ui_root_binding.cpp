#include "game/ui_framework/ui_root_binding.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/core/string_extensions.h"

namespace {

PerApp<Ref<UIRootBinding>> _cachedRootBinding;

std::string Without(std::string path, const std::string& prefix) {
  if (prefix.empty()) return path;
  for (size_t at = 0; (at = path.find(prefix, at)) != path.npos;) path.erase(at, prefix.size());
  return path;
}

}  // namespace

// ---- Matching

void UIRootBinding::GrabBindings(const std::string& baseName, IContext* context,
                                 const std::vector<UIBaseBinding*>& comps) {
  if (!context) return App::Current().log.Warning("Could not find context baseName:" + baseName);

  // Only these can fit here or further down. There are thousands of bindings, and few belong to one screen.
  struct Candidate {
    UIBaseBinding* binding;
    std::string path;
  };
  std::vector<UIBaseBinding*> below;
  std::vector<Candidate> here;
  for (UIBaseBinding* binding : comps) {
    const std::string& path = binding->bindingPath;
    const bool hasPrefix = path.find(baseName) != path.npos;
    if (!hasPrefix && path.find('.') != path.npos) continue;
    below.push_back(binding);
    std::string own = Without(path, baseName);
    if (own.find('.') == own.npos) here.push_back({binding, std::move(own)});
  }
  auto forEach = [&](const std::string& name, auto call) {
    for (const Candidate& one : here) {
      if (FastEqual(one.path, name)) call(*one.binding);
    }
  };

  const ContextMembers& members = context->Members();
  for (auto& method : members.Methods()) {
    forEach(method->name, [&](UIBaseBinding& binding) { binding.Bind({*method, *context}); });
  }
  for (const ContextMembers::Property& property : members.Properties()) {
    if (property.context) {
      GrabBindings(baseName + property.name + ".", property.context(*context), below);
      continue;
    }
    ContextProperty& value = *property.value(*context);
    const ContextMethod* changed = members.FindMethod(property.name + "Changed");
    forEach(property.name, [&](UIBaseBinding& binding) {
      if (ViewSlot* told = value.Told()) binding.AssignGetter({property.name, *told});
      if (ViewSlot* shown = value.Shown()) binding.Assign({property.name, *shown});
      if (changed) binding.Bind({*changed, *context});
    });
  }
}

const ContextMethod* ContextMembers::FindMethod(std::string_view name) const {
  auto found = std::find_if(_methods.begin(), _methods.end(), [&](auto& method) { return method->name == name; });
  return found == _methods.end() ? nullptr : found->get();
}

const ContextMembers& IContext::Members() const {
  static const ContextMembers none;
  return none;
}

// ---- The root

void UIRootBinding::Describe(Description& d) {
  d.Field("_controller", &UIRootBinding::_controller);
  d.Order({.create = 100});  // after the controller, which makes its screens in its own creation call
}
REGISTER_TYPE(UIRootBinding)

void UIRootBinding::OnCreate() {
  std::vector<UIBaseBinding*> components = Gather(GetObject());
  for (UIProxyBinding* proxy : GetApp().Objects().FindAll<UIProxyBinding>()) {
    if (proxy->Dynamic()) continue;
    const auto more = Gather(proxy->GetObject());
    components.insert(components.end(), more.begin(), more.end());
  }
  GrabBindings("", _controller.Get(), components);
}

std::vector<UIBaseBinding*> UIRootBinding::Gather(const SceneObject& object) {
  BindingNameSpace(object);
  return object.FindAllDown<UIBaseBinding>(SceneObject::Search::All);
}

void UIRootBinding::BindingNameSpace(const SceneObject& object) {
  for (const SceneObject* child : object.Children()) BindingNameSpace(*child);
  if (auto* nameSpace = object.Find<UINameSpace>()) nameSpace->BakeNameSpace();
}

void UIRootBinding::RefreshProxy(UIProxyBinding& proxy) {
  GrabBindings("", _controller.Get(), Gather(proxy.GetObject()));
}

// ---- What stands around bindings

void UINameSpace::Describe(Description& d) { d.Field("_nameSpace", &UINameSpace::_nameSpace); }
REGISTER_TYPE(UINameSpace)

void UINameSpace::BakeNameSpace() {
  if (std::exchange(_hasBaked, true)) return;
  for (auto* binding : GetObject().FindAllDown<UIBaseBinding>(SceneObject::Search::All)) {
    if (!binding->ignoreNameSpaces) binding->bindingPath = _nameSpace + "." + binding->bindingPath;
  }
}

void UIProxyBinding::Describe(Description& d) { d.Field("_dynamic", &UIProxyBinding::_dynamic); }
REGISTER_TYPE(UIProxyBinding)

void UIProxyBinding::OnStart() {
  if (!_dynamic) return;
  Ref<UIRootBinding>& root = _cachedRootBinding;
  if (!root) root = GetApp().Objects().FindFirst<UIRootBinding>();
  if (root) root->RefreshProxy(*this);
}

void UIBaseBinding::Describe(Description& d) {
  d.Field("bindingPath", &UIBaseBinding::bindingPath).Field("ignoreNameSpaces", &UIBaseBinding::ignoreNameSpaces);
}

void UIBaseBinding::WarnOfLink(const std::string& name, const std::string& reason) {
  GetApp().log.Warning("Failed to link property " + name + " " + reason, GetObject().Name());
}
