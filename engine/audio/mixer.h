// Adds up all that sounds, exact to the sample. One thread mixes: that of the loudspeaker, or the game's own where
// there is none. What is marked as live may be changed meanwhile.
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

// One sound that plays.
struct Voice {
  static constexpr int64_t Soon = -1;
  static constexpr int64_t Never = std::numeric_limits<int64_t>::max();

  std::shared_ptr<const SampleBuffer> sound;
  int bus = 0;
  bool loops = false;
  // Moment on the mixer's clock. One that is past begins as far into the sound as if it had been in time. Soon:
  // when the sound is ready.
  int64_t start = Soon;

  // Live. At its end a voice has faded out, over a few milliseconds; an end already past begins the fading now.
  std::atomic<int64_t> end{Never};
  std::atomic<float> left{1}, right{1}, speed{1};
  void Stop() { end = 0; }

  // Told by the mixer.
  std::atomic<int64_t> position{0};  // the sample of the sound that comes next
  std::atomic<bool> hasEnded{false};

 private:
  friend class Mixer;
  uint64_t _at = 0;  // position, with 32 binary places
  float _left = 0, _right = 0, _speed = 1;
  float _fade = 1;  // 0: it has ended
  bool _hasBegun = false;
};

class Mixer {
 public:
  static constexpr int Block = 128;  // samples for which volumes are worked out at once
  static constexpr float NoLowPass = 20000;
  using Sound = std::array<std::array<float, Block>, 2>;  // left and right

  struct Bus {
    // Live.
    std::atomic<float> volume{1};
    std::atomic<float> lowPass{NoLowPass};  // Hz
    std::atomic<float> reverb{0};           // how much of it the hall answers
    std::atomic<float> speed{1};            // of the voices on this bus itself
    std::atomic<bool> isPaused{false};      // likewise

   private:
    friend class Mixer;
    int _parent = 0;
    Sound _sound;
    bool _isHeard = false;
    float _volume = 1, _lowPass = NoLowPass;
    std::array<std::array<float, 2>, 2> _filter{};
  };

  // For each bus the number of that which it feeds, lower than its own. Bus 0 feeds the loudspeaker.
  explicit Mixer(const std::vector<int>& parents);

  Bus& GetBus(int index) { return _buses[index]; }
  // It has to live until it has ended.
  void Add(Voice& voice);

  // The next samples, left and right in turn, never beyond 1.
  void Mix(float* output, int count);
  void Skip(int count) { _now.fetch_add(count, std::memory_order_release); }  // time goes on without any voices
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
  int64_t _blockStart = 0;  // of the block that is mixed next, which runs ahead of what is heard
  Sound _ahead, _ready;
  bool _isAheadHeard = false;      // else it is silence
  int _used = Block;               // samples of _ready that have been handed out
  float _gain = 1, _safeGain = 1;  // the limiter's volume at the end of _ready; the highest for _ahead
  Sound _hallInput;
  Reverb _hall;
  int _hallBlocks = 0;  // for which the hall still rings
};
