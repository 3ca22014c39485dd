// Job queue that synthesises sounds on other threads. A part of App.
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
  // Makes the samples. It runs on another thread, so it must hold everything by value. When asked to stop, it may
  // return anything.
  using Recipe = std::function<Waveform(std::stop_token)>;
  explicit SynthQueue(App& app);
  ~SynthQueue();

  // Returns a buffer that a worker thread fills. Without a loudspeaker it holds silence; after SetListening, the recipe
  // runs within the call.
  std::shared_ptr<const SampleBuffer> Record(int64_t length, Recipe recipe);
  void Hurry(const SampleBuffer& sound);  // moves it to the front of the queue
  void SetListening() { _isListening = true; }

 private:
  struct Job {
    std::weak_ptr<SampleBuffer> sound;  // skipped if it is gone
    Recipe recipe;
  };
  static constexpr int Workers = 2;  // so that long music does not delay short sounds
  void Work(std::stop_token stop);

  const bool _isHeadless;
  bool _isListening;
  std::mutex _mutex;
  std::condition_variable_any _hasWork;
  std::deque<Job> _jobs;
  std::array<std::jthread, Workers> _workers;  // started by the first job
};
