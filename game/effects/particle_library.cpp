#include "game/effects/particle_library.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/physics.h"
#include "game/core/frame_task_runner.h"
#include "game/core/space_utils.h"
#include "game/core/string_extensions.h"
#include "game/effects/audio_manager.h"
#include "game/effects/camera_tracker.h"
#include "game/match/game_manager.h"

REGISTER_TYPE(ParticleLibrary)

namespace {

Routine ReturnAfter(Ref<ParticleInstance> instance, float time, bool ignoreTimeScale, Callback<> onPooled) {
  const int use = instance->Uses();
  co_await (ignoreTimeScale ? RealSeconds(time) : Seconds(time));
  // The user may have returned it early, and another one may have it.
  if (instance && instance->Uses() == use) instance->ReturnToPool();
  onPooled();
}

// Puts the mark on the ground that the player sees behind the effect, so that the effect does not hide it.
void LeaveMark(const ParticleMap& mark, const Vector3& position, const CameraTracker* tracker) {
  constexpr float Reach = 7, Above = 0.12f;  // roads are slightly above their colliders
  App& app = App::Current();
  const Vector3 sight = tracker ? tracker->GetTransform().Forward() : Vector3::Down;
  RayHit ground;
  const Ray ray{position + Vector3::Up * 0.5f, sight, Reach, PhysicsUtility::GroundMask()};
  if (!app.Part<Physics>().Raycast(ray, ground) || ground.normal.y < 0.8f) return;
  const ParticleInstance* instance = mark.Spawn(ground.point + ground.normal * Above);
  if (!instance) return;
  const Quaternion turn = Quaternion::AngleAxis(app.decoration.Range(0.0f, 360.0f), Vector3::Up);
  instance->Source()->GetTransform().SetRotation(Quaternion::FromToRotation(Vector3::Up, ground.normal) * turn);
}

}  // namespace

void ParticleDefinition::Describe(Description& d) {
  using P = ParticleDefinition;
  FIELDS(d, P, alias, audioFile, hash, templateObject, maxPoolCount, lifeTime, cacheAndInstantiate, replayParticles,
         shake, mark);
}

void ParticleLibrary::Describe(Description& d) { FIELDS(d, ParticleLibrary, _particles); }

// ---- Names and ids

int ParticleLibrary::HashOf(std::string_view alias) {
  uint32_t hash = 0;
  for (const char letter : alias) hash = hash * 31 + static_cast<unsigned char>(letter);
  return static_cast<int>(hash);
}

void ParticleLibrary::GenerateHashID() {
  for (auto& definition : _particles) {
    if (definition.hash == 0) definition.hash = HashOf(definition.alias);
  }
}

const ParticleDefinition* ParticleLibrary::operator[](std::string_view alias) const {
  auto found =
      std::find_if(_particles.begin(), _particles.end(), [&](auto& one) { return FastCompare(one.alias, alias); });
  return found == _particles.end() ? nullptr : &*found;
}

const ParticleDefinition* ParticleLibrary::GetDefByHash(int hashID) {
  const Ref<ParticleLibrary> library = Instance();
  if (!library) return nullptr;
  auto& all = library->_particles;
  auto found = std::find_if(all.begin(), all.end(), [&](auto& one) { return one.hash == hashID; });
  return found == all.end() ? nullptr : &*found;
}

std::vector<std::string> ParticleLibrary::GetStringValues() const {
  std::vector<std::string> aliases;
  for (auto& definition : _particles) aliases.push_back(definition.alias);
  return aliases;
}

int ParticleLibrary::GetHashValue(std::string_view alias) const {
  const ParticleDefinition* definition = (*this)[alias];
  if (!definition) throw std::out_of_range("the particle library has no effect \"" + std::string(alias) + "\"");
  return definition->hash;
}

std::string ParticleLibrary::GetTemplate() const {
  return "// GENERATED CODE DO NOT MODIFY\n"
         "// The ids of effects that code names: made by ParticleLibrary from its content.\n"
         "#pragma once\n\n"
         "namespace ParticleLibraryConsts {\n{0}}  // namespace ParticleLibraryConsts\n";
}

// ---- Pools

ParticleLibrary::Pool::Pool(const ParticleDefinition& definition)
    : prototype(definition.templateObject),
      pool(prototype, definition.cacheAndInstantiate ? 1 : definition.maxPoolCount, true,
           definition.cacheAndInstantiate) {}

void ParticleLibrary::MakePools() {
  if (_isReady) return;
  for (auto& definition : _particles) {
    if (definition.templateObject) _particlePool[definition.hash] = std::make_unique<Pool>(definition);
  }
  _isReady = true;
}

void ParticleLibrary::DropPools() {
  FrameTaskRunner::ClearGroup(FRAME_TASK_GROUP);
  _particlePool.clear();
  _isReady = false;
}

void ParticleLibrary::Init() {
  if (auto library = Instance()) library->MakePools();
}

void ParticleLibrary::Destroy() {
  if (auto library = Instance()) library->DropPools();
}

void ParticleLibrary::Refresh() {
  Destroy();
  Init();
}

GenericPool* ParticleLibrary::ParticlePool(int hashID) {
  const Ref<ParticleLibrary> library = Instance();
  if (!library) return nullptr;
  auto found = library->_particlePool.find(hashID);
  return found == library->_particlePool.end() ? nullptr : &found->second->pool;
}

// ---- Playing

ParticleInstance* ParticleLibrary::OneShotInstantiate(int hashID, const Vector3& position, Callback<> onPooled) {
  const ParticleDefinition* definition = GetDefByHash(hashID);
  if (!definition) return nullptr;
  return OneShotInstantiateIndex(hashID, position, definition->lifeTime, std::move(onPooled), false);
}

ParticleInstance* ParticleLibrary::OneShotInstantiate(int hashID, const Vector3& position, float time,
                                                      Callback<> onPooled, bool ignoreTimeScale) {
  return OneShotInstantiateIndex(hashID, position, time, std::move(onPooled), ignoreTimeScale);
}

ParticleInstance* ParticleLibrary::OneShotInstantiateIndex(int hashID, const Vector3& position, float time,
                                                           Callback<> onPooled, bool ignoreTimeScale) {
  GenericPool* pool = ParticlePool(hashID);
  ParticleInstance* instance = pool ? pool->Get<ParticleInstance>() : nullptr;
  Transform* transform = instance ? instance->GetTransform() : nullptr;
  if (!transform) return instance;
  transform->SetPose(position, Quaternion::Identity);
  const ParticleDefinition& definition = *GetDefByHash(hashID);
  if (auto audio = AudioManager::Instance(); audio && !definition.audioFile.empty()) {
    audio->PlayParticleSound(definition.audioFile, *transform, definition.lifeTime);
  }
  const GameManager* manager = GameManager::Instance();
  CameraTracker* tracker = manager ? manager->Tracker() : nullptr;
  if (tracker) tracker->Shake(definition.shake, position);
  if (definition.mark.IsSet()) LeaveMark(definition.mark, position, tracker);
  if (time < UntilReturned) {
    FrameTaskRunner::RunOnce(ReturnAfter(instance, time, ignoreTimeScale, std::move(onPooled)), instance,
                             FRAME_TASK_GROUP);
  }
  return instance;
}
