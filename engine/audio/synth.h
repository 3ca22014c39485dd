// Sounds out of layers: each a wave with its pitch, its rise and fall, and filters. See docs/content.md.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/audio/sample_buffer.h"
#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "engine/object/enum.h"

class Description;

enum class Wave {
  Sine,
  Triangle,
  Saw,
  Square,
  Pulse,  // one blow in each swing, like the strokes of an engine
  Noise,
  Grit  // noise in steps, as many a second as its pitch says
};
const EnumMembers& MembersOf(Wave);

struct SoundLayer {
  static void Describe(Description& d);

  Wave wave = Wave::Sine;
  float volume = 0;                         // decibels
  float start = 0;                          // seconds
  float attack = 0.002f, hold = 0;          // seconds
  float decay = 0;                          // seconds until nothing is left; 0: it does not fall
  Curve swell = Curve({CurveKey{0, 1}});    // how loud, over the seconds since its start
  Curve pitch = Curve({CurveKey{0, 440}});  // Hz, likewise
  Curve lowPass, highPass;                  // Hz, likewise; none without keys
  float resonance = 0;                      // of the low pass, 0 to 1
  float modulation = 0, ratio = 1;          // by how much, and how fast, another sine bends this one: bells, metal
  float vibrato = 0, vibratoRate = 5;       // semitones; Hz
  float tremolo = 0, tremoloRate = 5;       // 0 to 1; Hz
  float roughness = 0;                      // by how much one swing is louder than another, 0 to 1
  float drive = 0;                          // decibels by which it is pressed against the limit
  // The tones in which a struck body rings, instead of the one: ratio to its pitch, decibels, part of its decay.
  std::vector<Vector3> partials;

  // The whole layer again and again.
  int times = 1;
  float every = 0.1f;  // seconds from one to the next
  float scatter = 0;   // by which part of that each comes early or late
  float climb = 1;     // factor of the pitch from one to the next
  float fall = 0;      // decibels from one to the next
  float variety = 0;   // semitones and decibels by which they differ
};

// The same seed gives the same sound. A loop has no seam: what would ring on past its end sounds at its beginning.
std::vector<float> Synthesise(const std::vector<SoundLayer>& layers, int64_t length, bool loops, uint64_t seed);
