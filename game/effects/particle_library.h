// All effects of the game: explosions, sparks, splashes, texts that pop up. Each has an id, the hash of its name, by
// which code plays it; ParticleLibraryConsts holds those that code names. Effects are kept in pools and go back by
// themselves:
//
//   ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::FX_COLLISION_ID, position);
//
// Who keeps an instance keeps a Ref<ParticleInstance>: a level's end takes all of them back.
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
  int hash = 0;           // of the alias; 0: not yet computed
  Ref<Template> templateObject;
  int maxPoolCount = 0;              // copies made at the start
  float lifeTime = 0;                // seconds until it goes back, unless the caller says
  bool cacheAndInstantiate = false;  // a fresh copy for each use, for effects that cannot be used twice
  bool replayParticles = true;
  float shake = 0;   // metres by which the match camera trembles when it is played near the player
  ParticleMap mark;  // what it leaves on the ground
};

class ParticleLibrary : public ScriptLibrary<ParticleLibrary> {
 public:
  static constexpr const char* LibraryName = "Libraries/particle-library";
  static constexpr int FRAME_TASK_GROUP = 1;  // of all pending returns
  static constexpr float UntilReturned = std::numeric_limits<float>::max();
  static void Describe(Description& d);

  static int HashOf(std::string_view alias);

  // All of these do nothing, and give none, where the library or the effect is missing.
  static void Init();     // makes the pools, once
  static void Refresh();  // makes them anew: all effects end, and what was to be called at their end is not
  static void Destroy();
  // Plays the effect for its own time. The callback comes when it is back in its pool.
  static ParticleInstance* OneShotInstantiate(int hashID, const Vector3& position, Callback<> onPooled = {});
  static ParticleInstance* OneShotInstantiate(int hashID, const Vector3& position, float time, Callback<> onPooled,
                                              bool ignoreTimeScale);
  static ParticleInstance* OneShotInstantiateIndex(int hashID, const Vector3& position, float time, Callback<> onPooled,
                                                   bool ignoreTimeScale);
  // For who takes an instance and returns it himself.
  static GenericPool* ParticlePool(int hashID);
  static const ParticleDefinition* GetDefByHash(int hashID);

  const std::vector<ParticleDefinition>& Particles() const { return _particles; }
  const ParticleDefinition* operator[](std::string_view alias) const;  // ignoring case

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
  void GenerateHashID();  // of those that lack one
  void MakePools();
  void DropPools();

  std::vector<ParticleDefinition> _particles;
  std::map<int, std::unique_ptr<Pool>> _particlePool;  // by id
  bool _isReady = false;
};
