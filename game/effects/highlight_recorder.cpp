#include "game/effects/highlight_recorder.h"

#include "engine/object/describe.h"

REGISTER_TYPE(HighlightRecorder)

void HighlightRecorder::Describe(Description&) {}
void HighlightRecorder::Record() { _hasHighlight = _needFullScreenDisplay = false; }
void HighlightRecorder::Stop() {}
void HighlightRecorder::SaveHighlight(bool needFullScreenDisplay) { _needFullScreenDisplay = needFullScreenDisplay; }
void HighlightRecorder::LoadPreview(Callback<>) {}
void HighlightRecorder::StopPreview() {}
Texture* HighlightRecorder::PreviewTexture() { return nullptr; }
void HighlightRecorder::ShareHighlight(Callback<float>, Callback<bool>) {}
