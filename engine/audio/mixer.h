// Mixes all voices, exact to the sample. Only one thread mixes: the loudspeaker's, or the game's if there is none.
// Members marked as live may be changed meanwhile.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <limits>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/audio/reverb.h"
#include "engine/audio/sample_buffer.h"

// A playing or scheduled sound.
struct Voice {
  static constexpr int64_t Soon = -1;
  static constexpr int64_t Never = std::numeric_limits<int64_t>::max();

  std::shared_ptr<const SampleBuffer> sound;
  int bus = 0;
  bool loops = false;
  // Time on the mixer's clock. If it is past, the voice begins as far into the sound as if it had started in time.
  // Soon: as soon as the sound is ready.
  int64_t start = Soon;

  // Live. The voice fades out over a few milliseconds until `end`. If that is past, the fade begins now.
  std::atomic<int64_t> end{Never};
  std::atomic<float> left{1}, right{1}, speed{1};
  void Stop() { end = 0; }

  // Written by the mixer.
  std::atomic<int64_t> position{0};  // the next sample of the sound
  std::atomic<bool> hasEnded{false};

 private:
  friend class Mixer;
  uint64_t _at = 0;  // position, fixed-point with 32 fractional bits
  float _left = 0, _right = 0, _speed = 1;
  float _fade = 1;  // 0: it has ended
  bool _hasBegun = false;
};

class Mixer {
 public:
  static constexpr int Block = 128;  // samples for which volumes are computed at once
  static constexpr float NoLowPass = 20000;
  using Sound = std::array<std::array<float, Block>, 2>;  // left and right

  struct Bus {
    // Live.
    std::atomic<float> volume{1};
    std::atomic<float> lowPass{NoLowPass};  // Hz
    std::atomic<float> reverb{0};           // how much of it goes to the reverb
    std::atomic<float> speed{1};            // of its own voices, not of buses that feed it
    std::atomic<bool> isPaused{false};      // likewise

   private:
    friend class Mixer;
    int _parent = 0;
    Sound _sound;
    bool _isHeard = false;
    float _volume = 1, _lowPass = NoLowPass;
    std::array<std::array<float, 2>, 2> _filter{};
  };

  // For each bus, the index of the bus that it feeds, which is lower than its own. Bus 0 feeds the loudspeaker.
  explicit Mixer(const std::vector<int>& parents);

  Bus& GetBus(int index) { return _buses[index]; }
  // The voice must live until it has ended.
  void Add(Voice& voice);

  // Writes the next samples, left and right interleaved, never beyond 1.
  void Mix(float* output, int count);
  void Skip(int count) { _now.fetch_add(count, std::memory_order_release); }  // advances the clock without mixing
  // Samples mixed so far: the clock of all sound.
  int64_t Now() const { return _now.load(std::memory_order_acquire); }

 private:
  struct Volumes {
    float left, right, fade;
  };

  void MixBlock();
  float SpeedOf(const Voice& voice) const;
  bool Begin(Voice& voice, int& from) const;
  void Play(Voice& voice);
  void Run(Voice& voice, Bus& bus, int from, int to, const Volumes& volumes);
  static void Filter(Bus& bus);
  void Finish(Bus& bus);
  void AddHall();
  void Limit();

  std::vector<Bus> _buses;
  std::vector<Voice*> _voices;
  std::mutex _mutex;
  std::vector<Voice*> _newVoices;  // under the mutex

  std::atomic<int64_t> _now{0};
  int64_t _blockStart = 0;  // of the next block to mix, which is ahead of the output (look-ahead of the limiter)
  Sound _ahead, _ready;
  bool _isAheadHeard = false;      // otherwise it is silence
  int _used = Block;               // samples of _ready that have been handed out
  float _gain = 1, _safeGain = 1;  // the limiter's gain at the end of _ready, and the highest that suits _ahead
  Sound _hallInput;
  Reverb _hall;
  int _hallBlocks = 0;  // for which the reverb still rings
};
