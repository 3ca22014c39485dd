// Records the last seconds of what the player saw, so that the end screen can show and share the latest kill: as an
// animation, or as a screenshot on devices with little memory. On the match camera.
#pragma once

#include <string>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/render/texture.h"

class Description;
class FrameRecorder;
class HighlightCapture;

class HighlightRecorder : public Component {
 public:
  static void Describe(Description& d);
  enum class CaptureKind { Gif, ScreenShot };
  static constexpr const char* GIF_FILENAME = "gifCapture";

  void Record();                                   // call when the player spawns
  void Stop();                                     // and when the player dies
  void SaveHighlight(bool needFullScreenDisplay);  // call after a kill by the player

  CaptureKind CaptureType() const;
  bool HasHighlight() const { return _hasHighlight; }
  bool NeedFullScreenDisplay() const { return _needFullScreenDisplay; }

  // The preview loops; the callback comes with each new frame.
  void LoadPreview(Callback<> onPreviewImage);
  void StopPreview();
  Texture* PreviewTexture();  // may be null

  // Reports the progress of writing the file, 0 to 1, then whether it was shared.
  void ShareHighlight(Callback<float> onSaveProgress, Callback<bool> onShareFinished);

  void OnCreate() override;
  void OnFrame() override;

 private:
  Routine CaptureLater();
  void OnSaved(bool isGood);
  void Share(const std::string& file);
  void OnShared(bool isGood);
  std::string FileOf(const char* extension) const;

  Ref<HighlightCapture> _highlighCapture;
  Ref<FrameRecorder> _recorder;
  float _delay = 0.5f;  // seconds from a kill to the end of the clip
  float _playTime = 0;
  int _playIndex = 0;
  bool _inPreViewing = false, _inSaving = false, _hasHighlight = false, _needFullScreenDisplay = false;
  bool _gifAlreadySaved = false;
  Texture _preview;
  Callback<> _onPreviewImage;
  Callback<float> _onSaveProgress;
  Callback<bool> _onShareFinished;
};
