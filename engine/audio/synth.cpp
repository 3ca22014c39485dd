#include "engine/audio/synth.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/loudness.h"
#include "engine/math/scalar.h"
#include "engine/object/describe.h"
#include "engine/time/random.h"

const EnumMembers& MembersOf(Wave) {
  static const EnumMembers members{{"Sine", 0},  {"Triangle", 1}, {"Saw", 2}, {"Square", 3},
                                   {"Pulse", 4}, {"Noise", 5},    {"Grit", 6}};
  return members;
}

void SoundLayer::Describe(Description& d) {
  FIELDS(d, SoundLayer, wave, volume, start, attack, hold, decay, swell, pitch, lowPass, highPass, resonance,
         modulation, ratio, vibrato, vibratoRate, tremolo, tremoloRate, roughness, drive, partials, times, every,
         scatter, climb, fall, variety);
}

namespace {

constexpr double Rate = SampleBuffer::Rate;
constexpr int Step = 32;  // samples for which curves are evaluated once
constexpr double Turn = 2 * 3.14159265358979;

float Semitones(float count) { return std::exp2(count / 12); }

// PolyBLEP: smooths a jump of the wave, which would cause aliasing.
double PolyBlep(double phase, double step) {
  if (phase < step) return phase / step * (2 - phase / step) - 1;
  if (phase > 1 - step) return ((phase - 1) / step + 2) * (phase - 1) / step + 1;
  return 0;
}

class Filter {
 public:
  void Set(float hertz, float resonance) {
    _g = std::tan(Pi * std::clamp(hertz, 10.0f, 20000.0f) / SampleBuffer::Rate);
    _k = 2 - 1.9f * Clamp01(resonance);
    _a = 1 / (1 + _g * (_g + _k));
  }
  // Returns the low-pass and the high-pass output.
  std::pair<float, float> operator()(float in) {
    const float rest = in - _second;
    const float band = _a * (_first + _g * rest), low = _second + _g * band;
    _first = 2 * band - _first;
    _second = 2 * low - _second;
    return {low, in - _k * band - low};
  }

 private:
  float _g = 0, _k = 0, _a = 0, _first = 0, _second = 0;
};

// Renders one repetition of a layer. Steady sounds in a loop are fitted into it: they have whole periods only, and are
// rendered twice, so that the filters have the same state at the beginning as at the end.
class LayerRenderer {
 public:
  LayerRenderer(const SoundLayer& layer, float pitch, float volume, uint64_t seed)
      : _layer(layer), _pitch(pitch), _volume(volume), _seed(seed) {}

  void Play(std::vector<float>& sound, int64_t start, bool loops) {
    const auto room = static_cast<int64_t>(sound.size());
    const bool isSteady = loops && _layer.decay <= 0;
    _length = room - (loops ? 0 : start);
    if (_layer.decay > 0) {
      const double seconds = _layer.attack + _layer.hold + _layer.decay;
      const auto own = static_cast<int64_t>(seconds * Rate);
      _length = loops ? own : std::min(own, _length);
    }
    if (isSteady) FitIntoLoop();
    for (int pass = isSteady ? 0 : 1; pass < 2; ++pass) {
      _random = Random(_seed);
      _phase = 0;
      for (int64_t i = 0; i < _length; i += Step) {
        float samples[Step];
        const int count = static_cast<int>(std::min<int64_t>(Step, _length - i));
        Render(i, samples, count);
        for (int j = 0; pass == 1 && j < count; ++j) sound[(start + i + j) % room] += samples[j];
      }
    }
  }

 private:
  void FitIntoLoop() {
    const double seconds = static_cast<double>(_length) / Rate;
    auto whole = [&](float& rate) { rate = static_cast<float>(std::max(1.0, std::round(rate * seconds)) / seconds); };
    whole(_vibratoRate);
    whole(_tremoloRate);
    double swings = 0;
    for (int64_t i = 0; i < _length; i += Step) swings += PitchAt(i) * std::min<double>(Step, _length - i) / Rate;
    _swings = std::max(1.0, std::round(swings));
    _pitch *= static_cast<float>(_swings / swings);
  }

  float PitchAt(int64_t sample) const {
    const float time = static_cast<float>(sample / Rate);
    const float bend = _layer.vibrato > 0 ? Semitones(_layer.vibrato * std::sin(2 * Pi * _vibratoRate * time)) : 1;
    return std::max(1.0f, _layer.pitch.Evaluate(time)) * _pitch * bend;
  }

  // The envelope. It falls by 60 decibels during the decay, and then to silence.
  float LevelAt(int64_t sample) const {
    const float time = static_cast<float>(sample / Rate);
    float level = _volume * _layer.swell.Evaluate(time);
    if (_layer.tremolo > 0) level *= 1 - _layer.tremolo * (0.5f - 0.5f * std::cos(2 * Pi * _tremoloRate * time));
    if (_swings > 0) return level;
    if (time < _layer.attack) return level * time / _layer.attack;
    const float falling = time - _layer.attack - _layer.hold;
    if (_layer.decay <= 0 || falling <= 0) return level;
    return level * (std::pow(10.0f, -3 * falling / _layer.decay) - 0.001f);
  }

  float Whole(float ratio) const {
    return _swings > 0 ? static_cast<float>(std::max(1.0, std::round(ratio * _swings)) / _swings) : ratio;
  }

  void Render(int64_t start, float* samples, int count) {
    const double step = PitchAt(start) / Rate;
    float level = LevelAt(start);
    const float levelStep = (LevelAt(start + count) - level) / static_cast<float>(count);
    const float bend = _layer.modulation * (_volume > 0 ? level / _volume : 0), ratio = Whole(_layer.ratio);
    for (int i = 0; i < count; ++i) {
      samples[i] = WaveAt(step, bend, ratio);
      _phase += step;
    }
    if (!_layer.partials.empty()) RenderPartials(start, step, samples, count);
    FilterAll(start, samples, count);
    const float drive = FromDecibels(_layer.drive);
    for (int i = 0; i < count; ++i, level += levelStep) {
      if (_layer.drive > 0) samples[i] = std::tanh(samples[i] * drive);
      samples[i] *= level;
    }
  }

  float WaveAt(double step, float bend, float ratio) {
    if (_layer.wave == Wave::Noise) return _random.Range(-1.0f, 1.0f);
    double phase = _phase;
    if (bend > 0) phase += bend * std::sin(Turn * _phase * ratio) / Turn;
    const double whole = std::floor(phase);
    phase -= whole;
    const float loudness = _layer.roughness > 0 ? Roughness(whole) : 1;
    switch (_layer.wave) {
      case Wave::Triangle:
        return loudness * static_cast<float>(1 - 4 * std::fabs(phase - 0.5));
      case Wave::Saw:
        return loudness * static_cast<float>(2 * phase - 1 - PolyBlep(phase, step));
      case Wave::Square: {
        const double half = phase < 0.5 ? phase + 0.5 : phase - 0.5;
        return loudness * static_cast<float>((phase < 0.5 ? 1 : -1) + PolyBlep(phase, step) - PolyBlep(half, step));
      }
      case Wave::Pulse:
        return loudness * static_cast<float>(phase * 30 * std::exp(1 - 25 * phase) - 0.13);
      case Wave::Grit:
        return ByChance(whole);
      default:
        return loudness * static_cast<float>(std::sin(Turn * phase));
    }
  }

  // Random number from -1 to 1, the same for the same period.
  float ByChance(double swing) const {
    const auto index = static_cast<uint64_t>(_swings > 0 ? std::fmod(swing + _swings, _swings) : swing);
    uint64_t mixed = (index + _seed) * 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 31) * 0xBF58476D1CE4E5B9;
    return static_cast<float>(static_cast<int32_t>(mixed >> 32)) / 2147483648.0f;
  }
  float Roughness(double swing) const { return 1 + _layer.roughness * ByChance(swing); }

  void RenderPartials(int64_t start, double step, float* samples, int count) {
    std::fill(samples, samples + count, 0.0f);
    const double from = _phase - step * count;
    const float falling = static_cast<float>(start / Rate) - _layer.attack - _layer.hold;
    for (const auto& [tone, volume, decay] : _layer.partials) {
      const double ratio = Whole(tone);
      if (ratio * step > 0.45) continue;
      float level = FromDecibels(volume);
      if (_layer.decay > 0 && falling > 0) {
        level *= std::pow(10.0f, -3 * falling / _layer.decay * (1 / std::max(0.01f, decay) - 1));
      }
      for (int i = 0; i < count; ++i) {
        samples[i] += level * static_cast<float>(std::sin(Turn * ratio * (from + step * i)));
      }
    }
  }

  void FilterAll(int64_t start, float* samples, int count) {
    const float time = static_cast<float>(start / Rate);
    if (_layer.lowPass.KeyCount()) {
      _low.Set(_layer.lowPass.Evaluate(time), _layer.resonance);
      for (int i = 0; i < count; ++i) samples[i] = _low(samples[i]).first;
    }
    if (_layer.highPass.KeyCount()) {
      _high.Set(_layer.highPass.Evaluate(time), 0.3f);
      for (int i = 0; i < count; ++i) samples[i] = _high(samples[i]).second;
    }
  }

  const SoundLayer& _layer;
  float _pitch, _volume;
  uint64_t _seed;
  float _vibratoRate = _layer.vibratoRate, _tremoloRate = _layer.tremoloRate;
  int64_t _length = 0;
  double _swings = 0;  // periods in the whole loop; 0: not fitted into a loop
  double _phase = 0;
  Random _random;
  Filter _low, _high;
};

}  // namespace

std::vector<float> Synthesise(const std::vector<SoundLayer>& layers, int64_t length, bool loops, uint64_t seed) {
  std::vector<float> sound(static_cast<size_t>(length));
  Random random(seed);
  for (const SoundLayer& layer : layers) {
    for (int i = 0; i < layer.times; ++i) {
      const float late = layer.scatter * random.Range(-0.5f, 0.5f);
      const double seconds = layer.start + layer.every * (static_cast<float>(i) + late);
      auto start = static_cast<int64_t>(seconds * Rate);
      start = loops ? (start % length + length) % length : std::max<int64_t>(0, start);
      if (start >= length) continue;
      const float pitch =
          std::pow(layer.climb, static_cast<float>(i)) * Semitones(random.Range(-layer.variety, layer.variety));
      const float volume =
          layer.volume + layer.fall * static_cast<float>(i) + random.Range(-layer.variety, layer.variety);
      LayerRenderer(layer, pitch, FromDecibels(volume), random.Save().words[0]).Play(sound, start, loops);
    }
  }
  return sound;
}
