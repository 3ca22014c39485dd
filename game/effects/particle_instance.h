// One pooled copy of an effect's template, which can be played again and again.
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

  SceneObject* Source() const { return _source.Get(); }  // null once the object is destroyed
  Transform* GetTransform() override;
  const std::string& Name();

  std::unique_ptr<Poolable> Clone(SceneObject& parent, GenericPool& pool) override;
  void Destroy() override;
  void OnInit() override;
  void OnReturnToPool(bool init) override;
  void ReturnToPool() override;
  int UniqueID() override { return _id; }

  int Uses() const { return _uses; }  // number of times that it was taken from the pool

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
