// The types of sounds, as content names them for vehicles, props and grounds.
#pragma once

#include "engine/object/enum.h"

struct AudioTypes {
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
  enum class AudioMaterial { none, rock, metal, wood, ceramic, cardboard, rubber, woodbig, voxel, voxelbig };
  enum class AudioDeathType { explosion, water, fall };
  enum class CollectOutcome { unknown, success, queue, fail };
  enum class Surface { road, dirt, none, grass, water, wood };

  // Share of a surface below a wheel, 0 to 1.
  struct SurfaceWeight {
    Surface surface = Surface::none;
    float weight = 0;
  };
};

const EnumMembers& MembersOf(AudioTypes::AudioEngineType);
const EnumMembers& MembersOf(AudioTypes::AudioSpecialType);
const EnumMembers& MembersOf(AudioTypes::AudioMaterial);
const EnumMembers& MembersOf(AudioTypes::AudioDeathType);
const EnumMembers& MembersOf(AudioTypes::CollectOutcome);
const EnumMembers& MembersOf(AudioTypes::Surface);
