#include "engine/audio/instruments.h"

#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <mutex>

const EnumMembers& MembersOf(Instrument) {
  static const EnumMembers members{{"Piano", 0},
                                   {"ElectricPiano", 4},
                                   {"Harpsichord", 6},
                                   {"Celesta", 8},
                                   {"Glockenspiel", 9},
                                   {"MusicBox", 10},
                                   {"Vibraphone", 11},
                                   {"Marimba", 12},
                                   {"Xylophone", 13},
                                   {"TubularBells", 14},
                                   {"Dulcimer", 15},
                                   {"Organ", 16},
                                   {"Accordion", 21},
                                   {"Harmonica", 22},
                                   {"NylonGuitar", 24},
                                   {"SteelGuitar", 25},
                                   {"JazzGuitar", 26},
                                   {"CleanGuitar", 27},
                                   {"MutedGuitar", 28},
                                   {"OverdrivenGuitar", 29},
                                   {"DistortionGuitar", 30},
                                   {"AcousticBass", 32},
                                   {"FingeredBass", 33},
                                   {"PickedBass", 34},
                                   {"FretlessBass", 35},
                                   {"SlapBass", 36},
                                   {"SynthBass", 38},
                                   {"Violin", 40},
                                   {"Cello", 42},
                                   {"TremoloStrings", 44},
                                   {"PizzicatoStrings", 45},
                                   {"Harp", 46},
                                   {"Timpani", 47},
                                   {"Strings", 48},
                                   {"SlowStrings", 49},
                                   {"SynthStrings", 50},
                                   {"Choir", 52},
                                   {"OrchestraHit", 55},
                                   {"Trumpet", 56},
                                   {"Trombone", 57},
                                   {"Tuba", 58},
                                   {"MutedTrumpet", 59},
                                   {"Horn", 60},
                                   {"Brass", 61},
                                   {"SynthBrass", 62},
                                   {"Saxophone", 65},
                                   {"Oboe", 68},
                                   {"Bassoon", 70},
                                   {"Clarinet", 71},
                                   {"Piccolo", 72},
                                   {"Flute", 73},
                                   {"Recorder", 74},
                                   {"PanFlute", 75},
                                   {"Shakuhachi", 77},
                                   {"Whistle", 78},
                                   {"Ocarina", 79},
                                   {"SquareLead", 80},
                                   {"SawLead", 81},
                                   {"NewAgePad", 88},
                                   {"WarmPad", 89},
                                   {"PolySynth", 90},
                                   {"SpacePad", 91},
                                   {"BowedPad", 92},
                                   {"HaloPad", 94},
                                   {"SweepPad", 95},
                                   {"Crystal", 98},
                                   {"Atmosphere", 99},
                                   {"Echoes", 102},
                                   {"Sitar", 104},
                                   {"Banjo", 105},
                                   {"Shamisen", 106},
                                   {"Koto", 107},
                                   {"Kalimba", 108},
                                   {"Bagpipe", 109},
                                   {"Fiddle", 110},
                                   {"Shanai", 111},
                                   {"SteelDrums", 114},
                                   {"Woodblock", 115},
                                   {"Taiko", 116},
                                   {"Drums", 1000},
                                   {"RoomDrums", 1008},
                                   {"PowerDrums", 1016},
                                   {"ElectronicDrums", 1024},
                                   {"AnalogDrums", 1025},
                                   {"BrushDrums", 1040},
                                   {"OrchestraDrums", 1048}};
  return members;
}

namespace {

// The sound font for which the music was balanced, then alternatives on other machines.
constexpr const char* Fonts[] = {"/usr/share/sounds/sf3/FluidR3Mono_GM.sf3", "/usr/share/sounds/sf3/default-GM.sf3",
                                 "/usr/share/sounds/sf2/default-GM.sf2", "/usr/share/sounds/sf2/TimGM6mb.sf2"};
constexpr int64_t Tail = 4 * SampleBuffer::Rate;  // for which the last notes of a loop may ring on
constexpr int ChunkSize = 1024;                   // samples; the synthesiser frees ended voices only between calls

// The synthesiser with its sound font, of which it loads only the samples that are played.
class Orchestra {
 public:
  Orchestra() {
    fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
    _settings.reset(new_fluid_settings());
    fluid_settings_setnum(_settings.get(), "synth.sample-rate", SampleBuffer::Rate);
    fluid_settings_setint(_settings.get(), "synth.dynamic-sample-loading", 1);
    fluid_settings_setint(_settings.get(), "synth.midi-channels", 32);
    fluid_settings_setnum(_settings.get(), "synth.reverb.room-size", 0.6);
    fluid_settings_setnum(_settings.get(), "synth.gain", 0.3);
    _synth.reset(new_fluid_synth(_settings.get()));
    for (const char* font : Fonts) {
      if (fluid_is_soundfont(font) && fluid_synth_sfload(_synth.get(), font, 1) >= 0) break;
    }
  }

  Waveform Perform(const Score& score, int64_t length, bool loops, const std::stop_token& stop) {
    fluid_synth_t* synth = _synth.get();
    Silence();
    for (int i = 0; i < static_cast<int>(score.players.size()); ++i) SetUpChannel(i, score.players[i]);

    struct Event {
      int64_t at;
      bool begins;
      const Score::Note* note;
    };
    std::vector<Event> events;
    for (const Score::Note& note : score.notes) {
      events.push_back({std::llround(note.start * SampleBuffer::Rate), true, &note});
      events.push_back({std::llround((note.start + note.length) * SampleBuffer::Rate), false, &note});
    }
    // At the same time, the old note must end before the new one begins.
    std::stable_sort(events.begin(), events.end(),
                     [](const Event& a, const Event& b) { return a.at != b.at ? a.at < b.at : a.begins < b.begins; });

    const int64_t all = length + (loops ? Tail : 0);
    Waveform sound;
    sound.channels.assign(2, std::vector<float>(static_cast<size_t>(all)));
    int64_t at = 0;
    auto playTo = [&](int64_t end) {
      while (at < std::min(end, all)) {
        const int count = static_cast<int>(std::min<int64_t>(std::min(end, all) - at, ChunkSize));
        fluid_synth_write_float(synth, count, &sound.channels[0][at], 0, 1, &sound.channels[1][at], 0, 1);
        at += count;
      }
    };
    for (const Event& event : events) {
      if (stop.stop_requested()) return {};
      playTo(event.at);
      const auto& [start, held, player, key, force] = *event.note;
      event.begins ? fluid_synth_noteon(synth, player, key, force) : fluid_synth_noteoff(synth, player, key);
    }
    playTo(all);
    for (auto& channel : sound.channels) {
      for (int64_t i = length; i < all; ++i) channel[i % length] += channel[i];
      channel.resize(static_cast<size_t>(length));
    }
    return sound;
  }

 private:
  // Ends the voices of the last performance, which takes some time to pass.
  void Silence() {
    fluid_synth_t* synth = _synth.get();
    fluid_synth_all_sounds_off(synth, -1);
    float unheard[2][ChunkSize];
    for (int i = 0; i < 16; ++i) fluid_synth_write_float(synth, ChunkSize, unheard[0], 0, 1, unheard[1], 0, 1);
    fluid_synth_system_reset(synth);
  }

  void SetUpChannel(int place, const Score::Player& player) {
    fluid_synth_t* synth = _synth.get();
    const int number = static_cast<int>(player.instrument);
    const bool areDrums = AreDrums(player.instrument);
    fluid_synth_set_channel_type(synth, place, areDrums ? CHANNEL_TYPE_DRUM : CHANNEL_TYPE_MELODIC);
    fluid_synth_bank_select(synth, place, areDrums ? 128 : 0);
    fluid_synth_program_change(synth, place, areDrums ? number - 1000 : number);
    fluid_synth_cc(synth, place, 7, Share(player.volume));
    fluid_synth_cc(synth, place, 10, Share((player.pan + 1) / 2));
    fluid_synth_cc(synth, place, 91, Share(player.hall));
  }
  static int Share(float part) { return std::clamp(static_cast<int>(std::lround(part * 127)), 0, 127); }

  struct Delete {
    void operator()(fluid_settings_t* settings) const { delete_fluid_settings(settings); }
    void operator()(fluid_synth_t* synth) const { delete_fluid_synth(synth); }
  };
  std::unique_ptr<fluid_settings_t, Delete> _settings;
  std::unique_ptr<fluid_synth_t, Delete> _synth;
};

}  // namespace

Waveform Perform(const Score& score, int64_t length, bool loops, std::stop_token stop) {
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  static Orchestra orchestra;  // shared, since loading the font takes long
  return orchestra.Perform(score, length, loops, stop);
}
