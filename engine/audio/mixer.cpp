#include "engine/audio/mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/math/scalar.h"

namespace {

constexpr int Fade = 256;          // samples over which a voice fades out
constexpr float Ceiling = 0.89f;   // highest amplitude of the output
constexpr float Recovery = 0.01f;  // by which the limiter's gain recovers per block
constexpr int HallTail = 3 * SampleBuffer::Rate / Mixer::Block;
constexpr double One = 4294967296.0;  // one sample, in fixed-point positions

constexpr float Slowest = 0.001f, Fastest = 64, Loudest = 64;  // limits for a voice

// Clamps the value, and replaces NaN by the lower limit, since NaN would stay in filters and reverb forever.
float SafeClamp(float value, float least, float most) { return value > least ? std::min(value, most) : least; }

struct Gains {
  float left, right, leftStep, rightStep;
};

// Catmull-Rom interpolation between the samples `a` and `b`, for resampling.
float CatmullRom(float before, float a, float b, float after, float t) {
  const float slope = (b - before) / 2;
  const float bend = before - 2.5f * a + 2 * b - after / 2;
  const float twist = (after - before) / 2 + 1.5f * (a - b);
  return ((twist * t + bend) * t + slope) * t + a;
}

template <int Channels>
uint64_t AddSamples(const int16_t* samples, uint64_t at, uint64_t step, float* left, float* right, int count,
                    Gains gains) {
  for (int i = 0; i < count; ++i, at += step) {
    const int16_t* s = samples + static_cast<int64_t>(at >> 32) * Channels;
    const float t = static_cast<float>(static_cast<uint32_t>(at)) * static_cast<float>(1 / One);
    const float a = t == 0 ? s[0] : CatmullRom(s[-Channels], s[0], s[Channels], s[2 * Channels], t);
    float b = a;
    if constexpr (Channels == 2) b = t == 0 ? s[1] : CatmullRom(s[-1], s[1], s[3], s[5], t);
    left[i] += a * gains.left;
    right[i] += b * gains.right;
    gains.left += gains.leftStep;
    gains.right += gains.rightStep;
  }
  return at;
}

void Clear(Mixer::Sound& sound) {
  for (auto& side : sound) side.fill(0);
}

}  // namespace

Mixer::Mixer(const std::vector<int>& parents) : _buses(parents.size()) {
  for (size_t i = 0; i < parents.size(); ++i) _buses[i]._parent = parents[i];
  for (Bus& bus : _buses) Clear(bus._sound);
  for (Sound* sound : {&_ahead, &_ready, &_hallInput}) Clear(*sound);
  MixBlock();
  _used = Block;
}

void Mixer::Add(Voice& voice) {
  std::lock_guard lock(_mutex);
  _newVoices.push_back(&voice);
}

void Mixer::Mix(float* output, int count) {
  while (count > 0) {
    if (_used == Block) MixBlock();
    const int part = std::min(count, Block - _used);
    for (int i = _used; i < _used + part; ++i) {
      *output++ = _ready[0][i];
      *output++ = _ready[1][i];
    }
    _used += part;
    count -= part;
    _now.fetch_add(part, std::memory_order_release);
  }
}

void Mixer::MixBlock() {
  {
    std::lock_guard lock(_mutex);
    _voices.insert(_voices.end(), _newVoices.begin(), _newVoices.end());
    _newVoices.clear();
  }
  for (Bus& bus : _buses) {
    if (std::exchange(bus._isHeard, false)) Clear(bus._sound);
  }
  if (_hallBlocks > 0) Clear(_hallInput);
  std::erase_if(_voices, [this](Voice* voice) {
    Play(*voice);
    if (voice->_fade > 0) return false;
    voice->hasEnded.store(true, std::memory_order_release);  // may be destroyed from here on
    return true;
  });
  for (size_t i = _buses.size(); i-- > 1;) Finish(_buses[i]);
  AddHall();
  Finish(_buses[0]);
  Limit();
  _blockStart += Block;
  _used = 0;
}

// ---- Voices

float Mixer::SpeedOf(const Voice& voice) const {
  return SafeClamp(voice.speed * _buses[voice.bus].speed, Slowest, Fastest);
}

// Returns whether the voice plays in this block, and from which sample on.
bool Mixer::Begin(Voice& voice, int& from) const {
  if (voice._hasBegun) return true;
  const float speed = SpeedOf(voice);
  if (voice.start == Voice::Soon) {
    if (!voice.sound->IsReady()) return false;
  } else if (voice.start >= _blockStart) {
    if (voice.start >= _blockStart + Block) return false;
    from = static_cast<int>(voice.start - _blockStart);
  } else {
    voice._at = static_cast<uint64_t>(static_cast<double>(_blockStart - voice.start) * speed * One);
  }
  voice._left = SafeClamp(voice.left, 0, Loudest);
  voice._right = SafeClamp(voice.right, 0, Loudest);
  voice._speed = speed;
  return voice._hasBegun = true;
}

void Mixer::Play(Voice& voice) {
  Bus& bus = _buses[voice.bus];
  const bool isPaused = bus.isPaused;
  const int64_t end = voice.end;
  const bool isHeard = voice._hasBegun && !(isPaused && voice._left == 0 && voice._right == 0);
  if (!isHeard && end <= _blockStart) {  // silent, so it needs no fade
    voice._fade = 0;
    return;
  }
  int from = 0;
  if ((isPaused && !isHeard) || !Begin(voice, from)) return;

  const float loudest = isPaused ? 0 : Loudest;
  const float left = SafeClamp(voice.left, 0, loudest), right = SafeClamp(voice.right, 0, loudest);
  const int64_t fadeFrom = end == Voice::Never ? Voice::Never : end - Fade - _blockStart;
  while (from < Block && voice._fade > 0) {
    int to = Block;
    float fade = voice._fade;
    if (fadeFrom > from) {
      to = static_cast<int>(std::min<int64_t>(Block, fadeFrom));
    } else {
      to = std::min(Block, from + std::max(1, static_cast<int>(std::lround(fade * Fade))));
      fade = std::max(0.0f, fade - static_cast<float>(to - from) / Fade);
      if (fade < 0.5f / Fade) fade = 0;
    }
    const float part = static_cast<float>(to - from) / static_cast<float>(Block - from);
    Run(voice, bus, from, to, {Lerp(voice._left, left, part), Lerp(voice._right, right, part), fade});
    from = to;
  }
  const float speed = SpeedOf(voice), change = speed - voice._speed;
  // Smoothed, since the game sets it only once per frame.
  voice._speed = std::fabs(change) < 1e-3f ? speed : voice._speed + change * 0.25f;
  voice.position.store(static_cast<int64_t>(voice._at >> 32), std::memory_order_relaxed);
}

// Mixes a part of a block. The volumes change linearly to the given ones.
void Mixer::Run(Voice& voice, Bus& bus, int from, int to, const Volumes& volumes) {
  const SampleBuffer& sound = *voice.sound;
  const int16_t* samples = sound.IsReady() ? sound.Samples() : nullptr;
  const uint64_t length = static_cast<uint64_t>(sound.Length()) << 32;
  const auto step = static_cast<uint64_t>(voice._speed * One);
  const float scale = samples ? sound.Volume() / 32767 : 0, count = static_cast<float>(to - from);
  Gains gains{voice._left * voice._fade * scale, voice._right * voice._fade * scale};
  gains.leftStep = (volumes.left * volumes.fade * scale - gains.left) / count;
  gains.rightStep = (volumes.right * volumes.fade * scale - gains.right) / count;
  voice._left = volumes.left;
  voice._right = volumes.right;
  voice._fade = volumes.fade;
  while (from < to) {
    if (voice._at >= length) {
      if (!voice.loops || length == 0) {
        voice._fade = 0;
        return;
      }
      voice._at %= length;
    }
    const int part = static_cast<int>(std::min<uint64_t>(to - from, (length - voice._at + step - 1) / step));
    if (samples) {
      float *left = &bus._sound[0][from], *right = &bus._sound[1][from];
      auto add = sound.Channels() == 2 ? AddSamples<2> : AddSamples<1>;
      add(samples, voice._at, step, left, right, part, gains);
      bus._isHeard = true;
    }
    voice._at += step * part;
    gains.left += gains.leftStep * static_cast<float>(part);
    gains.right += gains.rightStep * static_cast<float>(part);
    from += part;
  }
}

// ---- Buses

// State variable filter with two poles, whose cut-off frequency can change while it runs.
void Mixer::Filter(Bus& bus) {
  const float goal = bus.lowPass;
  bus._lowPass += (goal - bus._lowPass) * 0.1f;
  if (bus._lowPass > NoLowPass * 0.98f && goal >= NoLowPass) {
    for (int side = 0; side < 2; ++side) bus._filter[side] = {0, bus._sound[side].back()};  // restarts without a jump
    return;
  }
  const float g = std::tan(Pi * bus._lowPass / SampleBuffer::Rate), k = 1.414f;
  const float a = 1 / (1 + g * (g + k)), b = g * a, c = g * b;
  for (int side = 0; side < 2; ++side) {
    auto& [first, second] = bus._filter[side];
    for (float& sample : bus._sound[side]) {
      const float rest = sample - second;
      const float band = a * first + b * rest, low = second + b * first + c * rest;
      first = 2 * band - first;
      second = 2 * low - second;
      sample = low;
    }
  }
}

void Mixer::Finish(Bus& bus) {
  const float from = std::exchange(bus._volume, bus.volume.load());
  if (!bus._isHeard) return;
  Filter(bus);
  const float step = (bus._volume - from) / Block, reverb = bus.reverb;
  Bus& parent = _buses[bus._parent];
  for (int side = 0; side < 2; ++side) {
    float volume = from;
    for (int i = 0; i < Block; ++i) {
      volume += step;
      const float sample = bus._sound[side][i] * volume;
      bus._sound[side][i] = sample;
      if (&parent != &bus) parent._sound[side][i] += sample;
      if (reverb > 0) _hallInput[side][i] += sample * reverb;
    }
  }
  parent._isHeard = true;
  if (reverb > 0) _hallBlocks = HallTail;
}

void Mixer::AddHall() {
  if (_hallBlocks == 0) return;
  --_hallBlocks;
  Sound& out = _buses[0]._sound;
  _hall.Process(_hallInput[0].data(), _hallInput[1].data(), out[0].data(), out[1].data(), Block);
  _buses[0]._isHeard = true;
}

// Look-ahead limiter: lowers the gain before a peak, never within it. The gain changes linearly between the borders of
// blocks, where it must suit both neighbours.
void Mixer::Limit() {
  const bool wasHeard = std::exchange(_isAheadHeard, _buses[0]._isHeard);
  if (!wasHeard && !_isAheadHeard && _gain == 1) return Clear(_ready);
  Sound& next = _buses[0]._sound;
  float peak = 0;
  for (auto& side : next) {
    for (float sample : side) peak = std::max(peak, std::fabs(sample));
  }
  const float safeGain = peak > Ceiling ? Ceiling / peak : 1;
  const float goal = std::min({_safeGain, safeGain, _gain + Recovery});
  const float step = (goal - _gain) / Block;
  for (int side = 0; side < 2; ++side) {
    float gain = _gain;
    for (int i = 0; i < Block; ++i) _ready[side][i] = _ahead[side][i] * (gain += step);
  }
  _gain = goal;
  _safeGain = safeGain;
  _ahead = next;
}
