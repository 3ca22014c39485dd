#include "engine/audio/audio_mix.h"

#include "engine/object/describe.h"

REGISTER_TYPE(AudioMix)

void BusSettings::Describe(Description& d) { FIELDS(d, BusSettings, bus, volume, lowPass); }

void BusPlan::Describe(Description& d) { FIELDS(d, BusPlan, name, parent, volume); }

void Snapshot::Describe(Description& d) { FIELDS(d, Snapshot, name, settings); }

void MixValue::Describe(Description& d) { FIELDS(d, MixValue, name, bus, of, beginning); }

const EnumMembers& MembersOf(MixValue::Of) {
  static const EnumMembers members{{"Volume", 0}, {"Pitch", 1}, {"Reverb", 2}};
  return members;
}

void AudioMix::Describe(Description& d) { FIELDS(d, AudioMix, buses, snapshots, values); }

int AudioMix::FindBus(std::string_view name) const {
  for (size_t i = 0; i < buses.size(); ++i) {
    if (buses[i].name == name) return static_cast<int>(i);
  }
  return -1;
}
