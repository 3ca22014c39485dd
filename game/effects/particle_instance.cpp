#include "game/effects/particle_instance.h"

#include "engine/content/template.h"
#include "engine/object/scene_object.h"
#include "engine/render/particle_system.h"
#include "game/core/object_tracker.h"

ParticleInstance::ParticleInstance(Ref<Template> original, SceneObject& source, GenericPool& pool)
    : _pool(pool),
      _source(source),
      _template(std::move(original)),
      _scale(source.GetTransform().LocalScale()),
      _id(source.InstanceId()) {
  for (ParticleSystem* system : source.FindAllDown<ParticleSystem>(SceneObject::Search::All)) {
    _particleSystems.push_back(system);
  }
}

Transform* ParticleInstance::GetTransform() { return _source ? &_source->GetTransform() : nullptr; }

const std::string& ParticleInstance::Name() {
  if (_cachedName.empty() && _source) _cachedName = _source->Name();
  return _cachedName;
}

std::unique_ptr<Poolable> ParticleInstance::Clone(SceneObject& parent, GenericPool& pool) {
  SceneObject& copy = Instantiate(*_template, {.prepare = [&](SceneObject& object) {
    object.SetActive(false);
    object.SetParent(&parent);
  }});
  return std::make_unique<ParticleInstance>(_template, copy, pool);
}

void ParticleInstance::Destroy() {
  ::Destroy(_source.Get());
  _source = nullptr;
}

void ParticleInstance::OnInit() {
  ++_uses;
  if (!_source) return;
  _source->GetTransform().SetLocalScale(_scale);  // the last user may have changed it
  _source->SetActive(true);
  if (auto* tracker = _source->Find<ObjectTracker>()) tracker->Init(nullptr, Vector3::Zero);
  for (auto& system : _particleSystems) {
    if (!system || !system->playOnAwake) continue;
    system->Clear();  // or the end of the last use would show at the new place
    system->Play();
  }
}

void ParticleInstance::OnReturnToPool(bool) {
  if (_source) _source->SetActive(false);
}

void ParticleInstance::ReturnToPool() {
  if (_pool) _pool->Put(*this);
}
