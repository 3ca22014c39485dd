#include "game/match/coin_roof_popout.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(CoinRoofPopout)

void CoinRoofPopout::Describe(Description& d) { FIELDS(d, CoinRoofPopout, _coin); }

void CoinRoofPopout::Init(Car& car, float delay, float popoutTime) {
  _car = car;
  _delay = delay;
  _popoutTime = popoutTime;
  _initTime = GetApp().clock.RealNow();
  GetObject().SetActive(true);
}

void CoinRoofPopout::OnFrame() {
  if (!_car || !_car->GetObject().IsActiveInScene()) return GetObject().SetActive(false);
  const double time = GetApp().clock.RealNow() - _initTime;
  if (time > _delay + _popoutTime) return GetObject().SetActive(false);
  _coin->SetActive(time > _delay);
  GetTransform().SetPosition(_car->GetTransform().TransformPoint(_car->GetAttachPoint("roof")));
}

void CoinRoofPopout::OnDisable() { _coin->SetActive(false); }
