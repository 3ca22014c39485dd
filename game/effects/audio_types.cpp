#include "game/effects/audio_types.h"

const EnumMembers& MembersOf(AudioTypes::AudioEngineType) {
  static const EnumMembers members{
      {"standard", 0}, {"nimble", 1}, {"heavy", 2},      {"drift", 3},      {"vintage", 4}, {"retro", 5},
      {"f1", 6},       {"boat", 7},   {"hover", 8},      {"pod", 9},        {"tanker", 10}, {"monster", 11},
      {"horse", 12},   {"silly", 13}, {"superhero", 14}, {"motorbike", 15}, {"cart", 16},   {"helicopter", 17}};
  return members;
}

const EnumMembers& MembersOf(AudioTypes::AudioSpecialType) {
  static const EnumMembers members{{"none", 0},       {"icecream", 1}, {"siren", 2}, {"firehose", 3},
                                   {"sirenshort", 4}, {"dragon", 5},   {"horse", 6}, {"submarine", 7}};
  return members;
}

const EnumMembers& MembersOf(AudioTypes::AudioMaterial) {
  static const EnumMembers members{{"none", 0},      {"rock", 1},   {"metal", 2},   {"wood", 3},  {"ceramic", 4},
                                   {"cardboard", 5}, {"rubber", 6}, {"woodbig", 7}, {"voxel", 8}, {"voxelbig", 9}};
  return members;
}

const EnumMembers& MembersOf(AudioTypes::AudioDeathType) {
  static const EnumMembers members{{"explosion", 0}, {"water", 1}, {"fall", 2}};
  return members;
}

const EnumMembers& MembersOf(AudioTypes::CollectOutcome) {
  static const EnumMembers members{{"unknown", 0}, {"success", 1}, {"queue", 2}, {"fail", 3}};
  return members;
}

const EnumMembers& MembersOf(AudioTypes::Surface) {
  static const EnumMembers members{{"road", 0}, {"dirt", 1}, {"none", 2}, {"grass", 3}, {"water", 4}, {"wood", 5}};
  return members;
}
