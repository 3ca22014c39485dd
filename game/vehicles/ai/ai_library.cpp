#include "game/vehicles/ai/ai_library.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/core/utils.h"
#include "game/vehicles/ai/poolable_bot_brain.h"

REGISTER_TYPE(AILibrary)
REGISTER_TYPE(AILibraryTutorial)

void AILibrary::AILibraryPoolEntry::Describe(Description& d) {
  FIELDS(d, AILibraryPoolEntry, botBrainTemplate, probability);
}

void AILibrary::Describe(Description& d) { FIELDS(d, AILibrary, _aiLibraryEntires); }

void AILibraryTutorial::Describe(Description& d) {
  AILibrary::Describe(d);
  FIELDS(d, AILibraryTutorial, _maxAggresiveAI);
}

// ---- Brains.

PoolableBotBrain& AILibrary::FetchAI() {
  std::vector<float> probabilities;
  for (auto& entry : _aiLibraryEntires) probabilities.push_back(entry.probability);
  return Make(Utils::ElementAt(_aiLibraryEntires, Utils::IndexWithProb(probabilities)));
}

PoolableBotBrain& AILibraryTutorial::FetchAI() {
  const bool isAggressive = _aggresiveAICount < _maxAggresiveAI;
  if (isAggressive) ++_aggresiveAICount;
  return Make(Utils::ElementAt(_aiLibraryEntires, isAggressive ? 1 : 0));
}

PoolableBotBrain& AILibrary::Make(const AILibraryPoolEntry& entry) {
  auto& brain = *Ref(Instantiate(*entry.botBrainTemplate, &GetObject()).Find<PoolableBotBrain>());
  _activeAIs.push_back(brain);
  return brain;
}

void AILibrary::Put(PoolableBotBrain& brain) {
  std::erase(_activeAIs, Ref(brain));
  Destroy(brain.GetObject());
}

void AILibrary::OnDestroy() { _activeAIs.clear(); }

// ---- Places.

void AILibrary::AddHazard(Transform& hazard) {
  gridAreaHazards.InjectIntoGrid(&hazard, hazard.Position(), 2, hazard.Object().InstanceId());
}
void AILibrary::RemoveHazard(const Transform& hazard) { gridAreaHazards.RemoveElement(hazard.Object().InstanceId()); }

void AILibrary::AddHealthPickup(Component& pickup) {
  gridAreaHealthPikcup.InjectIntoGrid(&pickup, pickup.GetTransform().Position(), 5, pickup.InstanceId());
}
void AILibrary::RemoveHealthPickup(const Component& pickup) { gridAreaHealthPikcup.RemoveElement(pickup.InstanceId()); }
