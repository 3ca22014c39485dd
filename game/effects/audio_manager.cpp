#include "game/effects/audio_manager.h"

const EnumMembers& MembersOf(AudioManager::AudioEngineType) {
  static const EnumMembers members{
      {"standard", 0}, {"nimble", 1}, {"heavy", 2},      {"drift", 3},      {"vintage", 4}, {"retro", 5},
      {"f1", 6},       {"boat", 7},   {"hover", 8},      {"pod", 9},        {"tanker", 10}, {"monster", 11},
      {"horse", 12},   {"silly", 13}, {"superhero", 14}, {"motorbike", 15}, {"cart", 16},   {"helicopter", 17}};
  return members;
}

const EnumMembers& MembersOf(AudioManager::AudioSpecialType) {
  static const EnumMembers members{{"none", 0},       {"icecream", 1}, {"siren", 2}, {"firehose", 3},
                                   {"sirenshort", 4}, {"dragon", 5},   {"horse", 6}, {"submarine", 7}};
  return members;
}
