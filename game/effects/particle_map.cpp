#include "game/effects/particle_map.h"

#include "engine/object/describe.h"
#include "game/effects/particle_library.h"

void ParticleMap::Describe(Description& d) { FIELDS(d, ParticleMap, _hashID, _name, _alignRotation); }

int ParticleMap::HashID() const {
  if (_hashID == -1 && !_name.empty()) _hashID = ParticleLibrary::HashOf(_name);
  return _hashID;
}

ParticleInstance* ParticleMap::Spawn(const Vector3& position) const {
  return IsSet() ? ParticleLibrary::OneShotInstantiate(HashID(), position) : nullptr;
}
