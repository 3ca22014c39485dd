// Music as text. Notes are steps of a scale, so they are in key, and bars are divided evenly, so they are on the beat.
// See docs/content.md.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/audio/instruments.h"
#include "engine/object/field.h"

enum class MusicScale { Major, Minor, HarmonicMinor, Dorian, Phrygian, Lydian, Mixolydian, PhrygianMajor, Chromatic };
const EnumMembers& MembersOf(MusicScale);

// Written as {"A": "1 3 5 3 | 1", "BC": ["5 - - -", "3 - - -"]}: bars for each section of the tune, in one text or
// several. Phrases shorter than their section repeat.
struct Phrases {
  std::vector<std::pair<std::string, std::string>> texts;
  const std::string* Find(char section) const;
};
template <>
struct FieldKind<Phrases> {
  static bool Read(const Value& value, Phrases& field, FieldReader& reader);
  static Value Write(const Phrases& field);
};

struct TunePart {
  static void Describe(Description& d);

  Instrument instrument = Instrument::Piano;
  float volume = 0;  // decibels
  float pan = 0;     // -1 left, 1 right
  float hall = 0.3f;
  int octave = 0;
  bool followsChords = false;  // step 1 is the root of the current chord, not of the scale
  float length = 0.95f;        // part of its time for which a note is held
  float strum = 0;             // seconds from one note of a chord to the next
  Phrases phrases;
};

struct Tune {
  static void Describe(Description& d);

  float tempo = 120;  // beats per minute; a bar has four
  int key = 60;       // MIDI key of step 1; 60 is the middle C
  MusicScale scale = MusicScale::Major;
  std::string form = "A";  // the sections in the order in which they are played
  Phrases chords;          // roots of the chords, as steps of the scale
  std::vector<TunePart> parts;

  double Seconds() const;
  // Converts the tune to notes. Calls `report` for each mistake.
  Score Write(const std::function<void(const std::string&)>& report = {}) const;

 private:
  int Bars(char section) const;
};
