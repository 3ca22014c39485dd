// All effects of the game: explosions, sparks, splashes, texts that pop up. Code plays an effect by its ID, the hash of
// its name; ParticleLibraryConsts has those that code uses. Effects come from object pools and return by themselves:
//
//   ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::FX_COLLISION_ID, position);
//
// Hold instances as Ref<ParticleInstance>, as the end of a level destroys them.
#pragma once

#include <limits>
#include <map>
#include <memory>

#include "engine/content/template.h"
#include "engine/object/event.h"
#include "game/core/script_library.h"
#include "game/effects/particle_instance.h"
#include "game/effects/particle_library_consts.h"
#include "game/effects/particle_map.h"

class Description;

struct ParticleDefinition {
  static void Describe(Description& d);

  std::string alias;
  std::string audioFile;  // sound group that is played with it; empty: silent
  int hash = 0;           // of the alias; 0: computed on loading
  Ref<Template> templateObject;
  int maxPoolCount = 0;              // copies created at the start
  float lifeTime = 0;                // seconds until it returns to its pool, unless the caller says otherwise
  bool cacheAndInstantiate = false;  // creates a new copy for each use, for effects that cannot be replayed
  bool replayParticles = true;
  float shake = 0;   // metres of camera shake if it is played near the player
  ParticleMap mark;  // effect that it leaves on the ground
};

class ParticleLibrary : public ScriptLibrary<ParticleLibrary> {
 public:
  static constexpr const char* LibraryName = "Libraries/particle-library";
  static constexpr int FRAME_TASK_GROUP = 1;  // of all scheduled returns
  static constexpr float UntilReturned = std::numeric_limits<float>::max();
  static void Describe(Description& d);

  static int HashOf(std::string_view alias);

  // All of these do nothing, and return null, if the library or the effect is missing.
  static void Init();     // creates the pools, once
  static void Refresh();  // creates new pools: ends all effects without their callbacks
  static void Destroy();
  // Plays the effect for its usual time. The callback comes when it returns to its pool.
  static ParticleInstance* OneShotInstantiate(int hashID, const Vector3& position, Callback<> onPooled = {});
  static ParticleInstance* OneShotInstantiate(int hashID, const Vector3& position, float time, Callback<> onPooled,
                                              bool ignoreTimeScale);
  static ParticleInstance* OneShotInstantiateIndex(int hashID, const Vector3& position, float time, Callback<> onPooled,
                                                   bool ignoreTimeScale);
  // For callers that take and return instances themselves.
  static GenericPool* ParticlePool(int hashID);
  static const ParticleDefinition* GetDefByHash(int hashID);

  const std::vector<ParticleDefinition>& Particles() const { return _particles; }
  const ParticleDefinition* operator[](std::string_view alias) const;  // ignores case

  std::vector<std::string> GetStringValues() const override;
  int GetHashValue(std::string_view alias) const override;
  std::string GetTemplate() const override;

  void OnLoaded() override { GenerateHashID(); }

 private:
  struct Pool {
    explicit Pool(const ParticleDefinition& definition);
    ParticleInstance prototype;
    GenericPool pool;
  };
  void GenerateHashID();  // computes missing hashes
  void MakePools();
  void DropPools();

  std::vector<ParticleDefinition> _particles;
  std::map<int, std::unique_ptr<Pool>> _particlePool;  // by ID
  bool _isReady = false;
};
