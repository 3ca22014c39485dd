#include "game/vehicles/car_calls.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/vehicles/car.h"

void CarCalls::Cache(int instanceID, std::string functionName, Value arg) {
  _cachedRpcs.push_back({instanceID, std::move(functionName), std::move(arg)});
}

void CarCalls::Forget(int instanceID) {
  auto last = std::find_if(_cachedRpcs.rbegin(), _cachedRpcs.rend(),
                           [&](const CachedRpc& call) { return call.instanceID == instanceID; });
  if (last != _cachedRpcs.rend()) _cachedRpcs.erase(std::next(last).base());
}

void CarCalls::Replay() {
  auto& client = _car.GetApp().Part<RelayClient>();
  const NetworkMessageInfo info{client.LocalPlayer(), *_car.NetworkView(), client.Time()};
  for (const CachedRpc& call : std::exchange(_cachedRpcs, {})) {
    _car.GetApp().log.Warning("Failed to send RPC " + call.functionName + " was disconnected", _car.GetObject().Name());
    if (call.arg.IsNothing()) {
      CallByName(_car.GetObject(), call.functionName, {}, &info);
    } else {
      CallByName(_car.GetObject(), call.functionName, {{call.arg}}, &info);
    }
  }
}
