#include "engine/audio/studio.h"

#include <algorithm>

#include "engine/object/app.h"

Studio::Studio(App& app) : _isHeadless(app.Settings().headless), _isListening(!_isHeadless) {}

Studio::~Studio() = default;

std::shared_ptr<const Recording> Studio::Record(int64_t length, Recipe recipe) {
  auto recording = std::make_shared<Recording>(length);
  if (!_isListening) {
    recording->FillWithSilence();
  } else if (_isHeadless) {
    recording->Fill(recipe({}));
  } else {
    std::lock_guard lock(_mutex);
    _jobs.push_back({recording, std::move(recipe)});
    for (std::jthread& worker : _workers) {
      if (!worker.joinable()) worker = std::jthread([this](std::stop_token stop) { Work(stop); });
    }
    _hasWork.notify_one();
  }
  return recording;
}

void Studio::Hurry(const Recording& recording) {
  if (recording.IsReady()) return;
  std::lock_guard lock(_mutex);
  auto isIt = [&](const Job& job) { return job.recording.lock().get() == &recording; };
  const auto found = std::find_if(_jobs.begin(), _jobs.end(), isIt);
  if (found != _jobs.end()) std::rotate(_jobs.begin(), found, found + 1);
}

void Studio::Work(std::stop_token stop) {
  std::unique_lock lock(_mutex);
  while (_hasWork.wait(lock, stop, [this] { return !_jobs.empty(); }) && !stop.stop_requested()) {
    Job job = std::move(_jobs.front());
    _jobs.pop_front();
    lock.unlock();
    if (auto recording = job.recording.lock()) recording->Fill(job.recipe(stop));
    job = {};
    lock.lock();
  }
}
