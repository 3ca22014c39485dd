// One effect that can be played again and again: a copy of an effect's template in its pool.
#pragma once

#include <string>
#include <vector>

#include "game/core/generic_pool.h"

class ParticleSystem;
class Template;

class ParticleInstance final : public Poolable {
 public:
  explicit ParticleInstance(Ref<Template> original) : _template(std::move(original)) {}  // the prototype of a pool
  ParticleInstance(Ref<Template> original, SceneObject& source, GenericPool& pool);

  SceneObject* Source() const { return _source.Get(); }  // none once the object is gone
  Transform* GetTransform() override;
  const std::string& Name();

  std::unique_ptr<Poolable> Clone(SceneObject& parent, GenericPool& pool) override;
  void Destroy() override;
  void OnInit() override;
  void OnReturnToPool(bool init) override;
  void ReturnToPool() override;
  int UniqueID() override { return _id; }

  int Uses() const { return _uses; }  // how often it was handed out

 private:
  std::vector<Ref<ParticleSystem>> _particleSystems;
  Ref<GenericPool> _pool;
  Ref<SceneObject> _source;
  Ref<Template> _template;
  std::string _cachedName;
  Vector3 _scale;
  int _id = -1;
  int _uses = 0;
};
