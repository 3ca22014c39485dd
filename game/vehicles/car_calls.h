// Remote calls that carry a table to the car's listeners on every peer. A call is cached until it is answered, and runs
// locally if the match goes on offline.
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
