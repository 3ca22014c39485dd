// Keeps the last seconds of what the player saw, so that the end screen can show and share his latest kill. Stands on
// the match camera.
#pragma once

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/render/texture.h"

class Description;

class HighlightRecorder : public Component {
 public:
  static void Describe(Description& d);

  void Record();                                   // a life begins
  void Stop();                                     // and ends
  void SaveHighlight(bool needFullScreenDisplay);  // the player has just destroyed somebody

  bool HasHighlight() const { return _hasHighlight; }
  bool NeedFullScreenDisplay() const { return _needFullScreenDisplay; }

  // The preview runs in a loop; the callback comes with each new picture.
  void LoadPreview(Callback<> onPreviewImage);
  void StopPreview();
  Texture* PreviewTexture();  // may be none

  // Tells the progress of writing the file, 0 to 1, then whether it was shared.
  void ShareHighlight(Callback<float> onSaveProgress, Callback<bool> onShareFinished);

 private:
  bool _hasHighlight = false, _needFullScreenDisplay = false;
};
