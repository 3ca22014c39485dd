// Synthesiser. A sound has layers, each of them a wave with a pitch, an envelope and filters. See docs/content.md.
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
  Pulse,  // one short pulse per period, like the strokes of an engine
  Noise,
  Grit  // sample-and-hold noise, with as many steps per second as its pitch
};
const EnumMembers& MembersOf(Wave);

struct SoundLayer {
  static void Describe(Description& d);

  Wave wave = Wave::Sine;
  float volume = 0;                         // decibels
  float start = 0;                          // seconds
  float attack = 0.002f, hold = 0;          // seconds
  float decay = 0;                          // seconds until it is silent; 0: it does not decay
  Curve swell = Curve({CurveKey{0, 1}});    // volume, over the seconds since its start
  Curve pitch = Curve({CurveKey{0, 440}});  // Hz, likewise
  Curve lowPass, highPass;                  // Hz, likewise; no filter without keys
  float resonance = 0;                      // of the low pass, 0 to 1
  float modulation = 0, ratio = 1;  // FM synthesis: amount, and frequency ratio of the modulator; for bells and metal
  float vibrato = 0, vibratoRate = 5;  // semitones; Hz
  float tremolo = 0, tremoloRate = 5;  // 0 to 1; Hz
  float roughness = 0;                 // by how much the periods differ in volume, 0 to 1
  float drive = 0;                     // decibels of overdrive
  // Overtones of a struck body, in place of the single tone: ratio to its pitch, decibels, part of its decay.
  std::vector<Vector3> partials;

  // Repeats the whole layer.
  int times = 1;
  float every = 0.1f;  // seconds from one to the next
  float scatter = 0;   // random offset of each, as a part of `every`
  float climb = 1;     // factor of the pitch from one to the next
  float fall = 0;      // decibels from one to the next
  float variety = 0;   // semitones and decibels by which they differ at random
};

// The same seed gives the same sound. Loops are seamless: what would ring on past the end is added to the beginning.
std::vector<float> Synthesise(const std::vector<SoundLayer>& layers, int64_t length, bool loops, uint64_t seed);
