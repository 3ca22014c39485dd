#include "game/arena/secrets/doors.h"

#include "engine/animation/clip_player.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "game/arena/secrets/hidden_vehicle_logic.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/weapons/health_pickup.h"

REGISTER_TYPE(NarrowRollerCoasterDoor)
REGISTER_TYPE(JungleHealthSacrifice)

void NarrowRollerCoasterDoor::Describe(Description& d) {
  SceneRigidbody::Describe(d);
  FIELDS(d, NarrowRollerCoasterDoor, _mask, _hiddenVehicleLogicNarrow);
}

void NarrowRollerCoasterDoor::OnTriggerBegin(Collider& other) {
  if (Hit() || _hiddenVehicleLogicNarrow->IsVehicleUnlocked) return;
  if (Utils::ContainsLayer(_mask, other.GetObject().Layer())) DestroyObject(other.GetTransform().Position(), 1, 1);
}

void JungleHealthSacrifice::Describe(Description& d) {
  using J = JungleHealthSacrifice;
  FIELDS(d, J, _altar, _animationTime, _onOblationReceived, _onSacrificeSuccess, _doorAnimation);
}

void JungleHealthSacrifice::OnTriggerBegin(Collider& other) {
  auto* pickup = other.GetObject().FindUp<HealthPickup>();
  if (!pickup) return;
  _onOblationReceived();
  pickup->StopAll();  // it is still on its way to the ground
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Move(pickup->GetTransform(), _altar->Position(), _animationTime).Unscaled();
  const auto receive = [this, offered = Ref<HealthPickup>(pickup)] { Receive(offered.Get()); };
  tweens.Sequence(this).Interval(_animationTime).Call(this, receive).Unscaled();
}

// pickup: null if the master client has destroyed it already.
void JungleHealthSacrifice::Receive(HealthPickup* pickup) {
  if (pickup) {
    pickup->RPCDestroyOnAll();  // or it would lie beside the altar for players who join later
    pickup->ReturnToPool();
  }
  if (_oblationReceived) return;
  _oblationReceived = true;
  _doorAnimation->Play();
  if (auto audio = AudioManager::Instance()) audio->PlaySound("UITempleDoor");
  _onSacrificeSuccess();
}
