// Music written as steps of a scale, so that it is in key, and as bars of even parts, so that it is on the beat. See
// docs/content.md.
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
// several. What is shorter than its section begins again.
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
  bool followsChords = false;  // 1 is the root of the present chord, not of the scale
  float length = 0.95f;        // how much of its time a note is held
  float strum = 0;             // seconds from one note of a chord to the next
  Phrases phrases;
};

struct Tune {
  static void Describe(Description& d);

  float tempo = 120;  // beats a minute; four are a bar
  int key = 60;       // of step 1, as keyboards number them: 60 is the middle c
  MusicScale scale = MusicScale::Major;
  std::string form = "A";  // its sections, one after the other
  Phrases chords;          // steps of the scale on which the chords stand
  std::vector<TunePart> parts;

  double Seconds() const;
  // `report` is told what cannot be read.
  Score Write(const std::function<void(const std::string&)>& report = {}) const;

 private:
  int Bars(char section) const;
};
