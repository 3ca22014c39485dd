// Makes recordings beside the running game. A part of App.
#pragma once

#include <array>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <stop_token>
#include <thread>

#include "engine/audio/sample_buffer.h"

class App;

class SynthQueue {
 public:
  // Plays what is to be recorded. Runs on another thread, so it keeps all that it needs by value; asked to stop, it may
  // return anything.
  using Recipe = std::function<Waveform(std::stop_token)>;
  explicit SynthQueue(App& app);
  ~SynthQueue();

  // An App without a loudspeaker gets silence, unless somebody listens; then it gets the sound before this returns.
  std::shared_ptr<const SampleBuffer> Record(int64_t length, Recipe recipe);
  void Hurry(const SampleBuffer& sound);  // somebody waits for it
  void SetListening() { _isListening = true; }

 private:
  struct Job {
    std::weak_ptr<SampleBuffer> sound;  // nobody waits for it any more: left out
    Recipe recipe;
  };
  static constexpr int Workers = 2;  // so that long music holds up no short sound
  void Work(std::stop_token stop);

  const bool _isHeadless;
  bool _isListening;
  std::mutex _mutex;
  std::condition_variable_any _hasWork;
  std::deque<Job> _jobs;
  std::array<std::jthread, Workers> _workers;  // begin with the first job
};
