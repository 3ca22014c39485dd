#include "engine/audio/audio_mix.h"

#include "engine/object/describe.h"

REGISTER_TYPE(AudioMix)

void BusSettings::Describe(Description& d) {
  d.Field("bus", &BusSettings::bus).Field("volume", &BusSettings::volume).Field("lowPass", &BusSettings::lowPass);
}

void BusPlan::Describe(Description& d) {
  d.Field("name", &BusPlan::name).Field("parent", &BusPlan::parent).Field("volume", &BusPlan::volume);
}

void Snapshot::Describe(Description& d) { d.Field("name", &Snapshot::name).Field("settings", &Snapshot::settings); }

void MixValue::Describe(Description& d) {
  d.Field("name", &MixValue::name)
      .Field("bus", &MixValue::bus)
      .Field("of", &MixValue::of)
      .Field("beginning", &MixValue::beginning);
}

const EnumMembers& MembersOf(MixValue::Of) {
  static const EnumMembers members{{"Volume", 0}, {"Pitch", 1}, {"Reverb", 2}};
  return members;
}

void AudioMix::Describe(Description& d) {
  d.Field("buses", &AudioMix::buses).Field("snapshots", &AudioMix::snapshots).Field("values", &AudioMix::values);
}

int AudioMix::FindBus(std::string_view name) const {
  for (size_t i = 0; i < buses.size(); ++i) {
    if (buses[i].name == name) return static_cast<int>(i);
  }
  return -1;
}
