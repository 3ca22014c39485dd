// Creates the bots' brains and keeps the places that they avoid or look for. Each level has its own, which the game
// manager creates from the template that the match mode names.
#pragma once

#include <array>
#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"
#include "game/core/grid_area.h"

class Description;
class PoolableBotBrain;

class AILibrary : public Component {
 public:
  static constexpr int BufferSize = 32;
  struct AILibraryPoolEntry {
    static void Describe(Description& d);
    Ref<Template> botBrainTemplate;
    float probability = 1;  // a weight
  };
  static void Describe(Description& d);

  virtual PoolableBotBrain& FetchAI();
  void Put(PoolableBotBrain& brain);
  const std::vector<Ref<PoolableBotBrain>>& ActiveAIs() const { return _activeAIs; }

  // A place stays where it was when it was added, even if its object moves.
  void AddHazard(Transform& hazard);
  void RemoveHazard(const Transform& hazard);
  void AddHealthPickup(Component& pickup);
  void RemoveHealthPickup(const Component& pickup);

  using Hazards = std::array<Ref<Transform>, BufferSize>;
  using HealthPickups = std::array<Ref<Component>, BufferSize>;
  // Return the number of places found within roughly that distance. Some references may be null.
  int HazardsAround(const Vector3& position, float distance, Hazards& found) const {
    return gridAreaHazards.GetElementsNoAlloc(position, distance, found);
  }
  int HealthPickupsAround(const Vector3& position, float distance, HealthPickups& found) const {
    return gridAreaHealthPikcup.GetElementsNoAlloc(position, distance, found);
  }

  void OnDestroy() override;

 protected:
  PoolableBotBrain& Make(const AILibraryPoolEntry& entry);

  std::vector<AILibraryPoolEntry> _aiLibraryEntires;

 private:
  GridArea<Ref<Transform>> gridAreaHazards{10, Box{Vector3::Zero, {100, 100, 100}}};
  GridArea<Ref<Component>> gridAreaHealthPikcup{10, Box{Vector3::Zero, {100, 100, 100}}};
  std::vector<Ref<PoolableBotBrain>> _activeAIs;
};

// The first few bots attack, with the brain of the second entry; the rest use that of the first.
class AILibraryTutorial final : public AILibrary {
 public:
  static void Describe(Description& d);
  PoolableBotBrain& FetchAI() override;

 private:
  int _maxAggresiveAI = 3;
  int _aggresiveAICount = 0;
};
