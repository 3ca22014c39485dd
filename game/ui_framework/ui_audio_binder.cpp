#include "game/ui_framework/ui_audio_binder.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/ui_framework/ui_root_binding.h"

REGISTER_TYPE(UIAudioBinder)

namespace {
PerApp<Ref<UIAudioBinder>> _instance;
}

void UIAudioBinder::Definition::Describe(Description& d) { FIELDS(d, Definition, key, value); }

void UIAudioBinder::Describe(Description& d) { FIELDS(d, UIAudioBinder, _defaultSound, _definitions); }

void UIAudioBinder::OnCreate() { _instance = this; }

std::string UIAudioBinder::GetAudioFileName(const SceneObject* sceneObject) {
  if (!*_instance) return "";
  const Definition* found = _instance->FindByKey(sceneObject);
  return found ? found->value : _instance->_defaultSound;
}

const UIAudioBinder::Definition* UIAudioBinder::FindByKey(const SceneObject* sceneObject) const {
  auto found = std::find_if(_definitions.begin(), _definitions.end(),
                            [&](const Definition& one) { return sceneObject && one.key == sceneObject; });
  return found == _definitions.end() ? nullptr : &*found;
}

UIRootBinding* UIAudioBinder::RootBinding() {
  if (!_rootBinding) _rootBinding = GetApp().Objects().FindFirst<UIRootBinding>();
  return _rootBinding.Get();
}
