// How components refer to an effect of the particle library. Content gives its name: { "_name": "fx/collision" }.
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
  bool AlignRotation() const { return _alignRotation; }  // the effect is to be turned as the point where it is played
  // Plays it once; none when this names no effect.
  ParticleInstance* Spawn(const Vector3& position) const;

 private:
  mutable int _hashID = -1;  // -1: not yet known, or no effect
  std::string _name;
  bool _alignRotation = false;
};
