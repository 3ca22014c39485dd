#include "engine/audio/synth_queue.h"

#include <algorithm>

#include "engine/object/app.h"

SynthQueue::SynthQueue(App& app) : _isHeadless(app.Settings().headless), _isListening(!_isHeadless) {}

SynthQueue::~SynthQueue() = default;

std::shared_ptr<const SampleBuffer> SynthQueue::Record(int64_t length, Recipe recipe) {
  auto sound = std::make_shared<SampleBuffer>(length);
  if (!_isListening) {
    sound->FillWithSilence();
  } else if (_isHeadless) {
    sound->Fill(recipe({}));
  } else {
    std::lock_guard lock(_mutex);
    _jobs.push_back({sound, std::move(recipe)});
    for (std::jthread& worker : _workers) {
      if (!worker.joinable()) worker = std::jthread([this](std::stop_token stop) { Work(stop); });
    }
    _hasWork.notify_one();
  }
  return sound;
}

void SynthQueue::Hurry(const SampleBuffer& sound) {
  if (sound.IsReady()) return;
  std::lock_guard lock(_mutex);
  auto isIt = [&](const Job& job) { return job.sound.lock().get() == &sound; };
  const auto found = std::find_if(_jobs.begin(), _jobs.end(), isIt);
  if (found != _jobs.end()) std::rotate(_jobs.begin(), found, found + 1);
}

void SynthQueue::Work(std::stop_token stop) {
  std::unique_lock lock(_mutex);
  while (_hasWork.wait(lock, stop, [this] { return !_jobs.empty(); }) && !stop.stop_requested()) {
    Job job = std::move(_jobs.front());
    _jobs.pop_front();
    lock.unlock();
    if (auto sound = job.sound.lock()) sound->Fill(job.recipe(stop));
    job = {};
    lock.lock();
  }
}
