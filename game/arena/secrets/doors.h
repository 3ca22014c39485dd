// Doors to the secrets of the narrow town and of the jungle.
#pragma once

#include "engine/content/layers.h"
#include "engine/object/event.h"
#include "game/arena/props/scene_rigidbody.h"

class ClipPlayer;
class HealthPickup;
class HiddenVehicleLogicNarrow;

// Breaks at a touch, until the player owns the vehicle behind it.
class NarrowRollerCoasterDoor : public SceneRigidbody {
 public:
  static void Describe(Description& d);
  void OnTriggerBegin(Collider& other) override;

 private:
  LayerMask _mask;  // layers that break it
  Ref<HiddenVehicleLogicNarrow> _hiddenVehicleLogicNarrow;
};

// Opens a temple's door when a health pack is thrown here.
class JungleHealthSacrifice : public Component {
 public:
  static void Describe(Description& d);
  void OnTriggerBegin(Collider& other) override;

 private:
  void Receive(HealthPickup* pickup);

  Ref<Transform> _altar;
  float _animationTime = 1;  // seconds in which a pack flies to the altar
  WiredEvent<> _onOblationReceived, _onSacrificeSuccess;
  Ref<ClipPlayer> _doorAnimation;
  bool _oblationReceived = false;
};
