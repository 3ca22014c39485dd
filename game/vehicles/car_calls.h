// Calls that carry a table to whoever listens at the car, on every peer. Until its answer has come, a call is kept, to
// be made here when the match goes on without the network.
#pragma once

#include <string>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/value.h"

class Car;

class CarCalls {
 public:
  explicit CarCalls(Car& car) : _car(car) {}

  void Cache(int instanceID, std::string functionName, Value arg);
  void Forget(int instanceID);
  void Replay();

  Event<const Table&, Car&> listeners;

 private:
  struct CachedRpc {
    int instanceID;
    std::string functionName;
    Value arg;
  };
  Car& _car;
  std::vector<CachedRpc> _cachedRpcs;
};
