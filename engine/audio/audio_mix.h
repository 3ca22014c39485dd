// The mix: volume and low-pass filter of each kind of sound, in each state of the game. The content file "mix".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/asset.h"
#include "engine/object/enum.h"

class Description;

// Settings of a bus in a snapshot.
struct BusSettings {
  static void Describe(Description& d);

  std::string bus;
  float volume = 0;       // decibels; -80 and less is silence
  float lowPass = 20000;  // Hz; cut-off frequency of the low-pass filter
};

struct BusPlan {
  static void Describe(Description& d);

  std::string name, parent;  // listed after its parent; the first has none
  float volume = 0;          // decibels, until a snapshot sets it
};

// A state of the mix. Buses that it does not name stay as they are, so that music, effects and advertisements have
// states of their own.
struct Snapshot {
  static void Describe(Description& d);

  std::string name;
  std::vector<BusSettings> settings;
};

// A number that the game may set at any time.
struct MixValue {
  enum class Of { Volume, Pitch, Reverb };  // decibels; factor; hundredths of a decibel
  static void Describe(Description& d);

  std::string name, bus;
  Of of = Of::Volume;
  float beginning = 0;  // before the game sets it
};
const EnumMembers& MembersOf(MixValue::Of);

class AudioMix : public Asset {
 public:
  static constexpr const char* ContentPath = "mix";
  static void Describe(Description& d);

  std::vector<BusPlan> buses;
  std::vector<Snapshot> snapshots;
  std::vector<MixValue> values;

  int FindBus(std::string_view name) const;  // -1 if there is none
};
