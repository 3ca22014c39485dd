// Reference to an effect of the particle library, in content by its name: { "_name": "fx/collision" }.
#pragma once

#include <string>

#include "engine/math/vector.h"

class Description;
class ParticleInstance;

class ParticleMap {
 public:
  static void Describe(Description& d);
  ParticleMap() = default;
  explicit ParticleMap(int hashID) : _hashID(hashID) {}

  int HashID() const;
  bool IsSet() const { return HashID() != -1 && HashID() != 0; }
  bool AlignRotation() const { return _alignRotation; }  // the caller should give the effect its own rotation
  // Plays it once. Returns null if there is no such effect.
  ParticleInstance* Spawn(const Vector3& position) const;

 private:
  mutable int _hashID = -1;  // -1: not computed yet, or no effect
  std::string _name;
  bool _alignRotation = false;
};
