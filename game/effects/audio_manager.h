// The sounds of vehicles: their families.
#pragma once

#include "engine/object/enum.h"

class AudioManager {
 public:
  enum class AudioEngineType {
    standard,
    nimble,
    heavy,
    drift,
    vintage,
    retro,
    f1,
    boat,
    hover,
    pod,
    tanker,
    monster,
    horse,
    silly,
    superhero,
    motorbike,
    cart,
    helicopter
  };
  enum class AudioSpecialType { none, icecream, siren, firehose, sirenshort, dragon, horse, submarine };
};

const EnumMembers& MembersOf(AudioManager::AudioEngineType);
const EnumMembers& MembersOf(AudioManager::AudioSpecialType);
