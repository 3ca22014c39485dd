#include "engine/audio/studio.h"

#include "engine/object/app.h"

Studio::Studio(App& app) : _isHeadless(app.Settings().headless), _isListening(!_isHeadless) {}

Studio::~Studio() = default;

std::shared_ptr<const Recording> Studio::Record(int64_t length, Recipe recipe, Order order) {
  auto recording = std::make_shared<Recording>(length);
  if (!_isListening) {
    recording->FillWithSilence();
  } else if (_isHeadless) {
    recording->Fill(recipe({}));
  } else {
    std::lock_guard lock(_mutex);
    _jobs.insert(order == Order::Next ? _jobs.begin() : _jobs.end(), {recording, std::move(recipe)});
    if (!_worker.joinable()) _worker = std::jthread([this](std::stop_token stop) { Work(stop); });
    _hasWork.notify_one();
  }
  return recording;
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
