// Keeps the last seconds of what was on the screen, made small, and writes them as an animated image.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/render/animated_image.h"

class Description;

class FrameRecorder : public Component {
 public:
  static void Describe(Description& d);
  ~FrameRecorder() override;

  void Record() { _isRecording = true; }  // or goes on
  void Pause() { _isRecording = false; }
  bool IsRecording() const { return _isRecording; }
  float FrameRate() const { return _frameRate; }
  int Count() const { return static_cast<int>(_frames.size()); }
  int Capacity() const;

  void Keep();  // what is recorded now, in place of what was kept before
  void Forget() { _kept = std::make_shared<std::vector<ClipFrame>>(); }
  const std::vector<ClipFrame>& SavedFrames() const { return *_kept; }

  // Writes what is kept to the file while the game goes on. Only one at a time.
  void Save(const std::string& file);
  Callback<float> onProgress;  // 0 to 1
  Callback<bool> onSaved;      // false: it could not be written

  void OnFrame() override;

 private:
  struct Work;
  void TakeFrame();
  void Add(const Picture& frame);

  int _width = 300;  // pixels, in the screen's shape; with no more pixels than a square of that width has
  float _frameRate = 15, _seconds = 3;
  bool _isRecording = false;
  float _sinceLast = 0;
  std::deque<ClipFrame> _frames;
  std::shared_ptr<const std::vector<ClipFrame>> _kept = std::make_shared<std::vector<ClipFrame>>();
  std::unique_ptr<Work> _work;  // while it writes
};
