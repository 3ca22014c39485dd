// Plays instruments from a sound font.
#pragma once

#include <cstdint>
#include <stop_token>
#include <vector>

#include "engine/audio/sample_buffer.h"
#include "engine/object/enum.h"

// Program numbers of General MIDI; drum kits count from 1000.
enum class Instrument {
  Piano = 0,
  ElectricPiano = 4,
  Harpsichord = 6,
  Celesta = 8,
  Glockenspiel = 9,
  MusicBox = 10,
  Vibraphone = 11,
  Marimba = 12,
  Xylophone = 13,
  TubularBells = 14,
  Dulcimer = 15,
  Organ = 16,
  Accordion = 21,
  Harmonica = 22,
  NylonGuitar = 24,
  SteelGuitar = 25,
  JazzGuitar = 26,
  CleanGuitar = 27,
  MutedGuitar = 28,
  OverdrivenGuitar = 29,
  DistortionGuitar = 30,
  AcousticBass = 32,
  FingeredBass = 33,
  PickedBass = 34,
  FretlessBass = 35,
  SlapBass = 36,
  SynthBass = 38,
  Violin = 40,
  Cello = 42,
  TremoloStrings = 44,
  PizzicatoStrings = 45,
  Harp = 46,
  Timpani = 47,
  Strings = 48,
  SlowStrings = 49,
  SynthStrings = 50,
  Choir = 52,
  OrchestraHit = 55,
  Trumpet = 56,
  Trombone = 57,
  Tuba = 58,
  MutedTrumpet = 59,
  Horn = 60,
  Brass = 61,
  SynthBrass = 62,
  Saxophone = 65,
  Oboe = 68,
  Bassoon = 70,
  Clarinet = 71,
  Piccolo = 72,
  Flute = 73,
  Recorder = 74,
  PanFlute = 75,
  Shakuhachi = 77,
  Whistle = 78,
  Ocarina = 79,
  SquareLead = 80,
  SawLead = 81,
  NewAgePad = 88,
  WarmPad = 89,
  PolySynth = 90,
  SpacePad = 91,
  BowedPad = 92,
  HaloPad = 94,
  SweepPad = 95,
  Crystal = 98,
  Atmosphere = 99,
  Echoes = 102,
  Sitar = 104,
  Banjo = 105,
  Shamisen = 106,
  Koto = 107,
  Kalimba = 108,
  Bagpipe = 109,
  Fiddle = 110,
  Shanai = 111,
  SteelDrums = 114,
  Woodblock = 115,
  Taiko = 116,
  Drums = 1000,
  RoomDrums = 1008,
  PowerDrums = 1016,
  ElectronicDrums = 1024,
  AnalogDrums = 1025,
  BrushDrums = 1040,
  OrchestraDrums = 1048
};
const EnumMembers& MembersOf(Instrument);
inline bool AreDrums(Instrument instrument) { return static_cast<int>(instrument) >= 1000; }

struct Score {
  struct Player {
    Instrument instrument;
    float volume, pan, hall;  // 0 to 1; -1 to 1; 0 to 1
  };
  struct Note {
    double start, length;    // seconds
    int player, key, force;  // MIDI keys and velocities
  };
  std::vector<Player> players;
  std::vector<Note> notes;
};

// Returns two channels. What still rings at the end of a loop is added to its beginning. Thread-safe.
Waveform Perform(const Score& score, int64_t length, bool loops, std::stop_token stop = {});
