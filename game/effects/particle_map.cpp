#include "game/effects/particle_map.h"

#include "engine/object/describe.h"
#include "game/effects/particle_library.h"

void ParticleMap::Describe(Description& d) {
  d.Field("_hashID", &ParticleMap::_hashID).Field("_name", &ParticleMap::_name);
  d.Field("_alignRotation", &ParticleMap::_alignRotation);
}

int ParticleMap::HashID() const {
  if (_hashID == -1 && !_name.empty()) _hashID = ParticleLibrary::HashOf(_name);
  return _hashID;
}

ParticleInstance* ParticleMap::Spawn(const Vector3& position) const {
  return IsSet() ? ParticleLibrary::OneShotInstantiate(HashID(), position) : nullptr;
}
