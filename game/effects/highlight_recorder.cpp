#include "game/effects/highlight_recorder.h"

#include <filesystem>

#include "engine/device/device.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/frame_recorder.h"
#include "game/core/string_library.h"
#include "game/effects/highlight_capture.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/services/share_sheet.h"

REGISTER_TYPE(HighlightRecorder)

namespace {
constexpr int MemoryForMovingPictures = 769;  // MB
}

void HighlightRecorder::Describe(Description& d) { FIELDS(d, HighlightRecorder, _highlighCapture, _recorder, _delay); }

HighlightRecorder::CaptureKind HighlightRecorder::CaptureType() const {
  const int memory = GetApp().Part<Device>().Figures().systemMemory;
  return memory < MemoryForMovingPictures ? CaptureKind::ScreenShot : CaptureKind::Gif;
}

void HighlightRecorder::OnCreate() {
  _recorder->SetEnabled(CaptureType() == CaptureKind::Gif);
  _recorder->onProgress = {this, [this](float progress) { _onSaveProgress(progress); }};
  _recorder->onSaved = {this, &HighlightRecorder::OnSaved};
}

void HighlightRecorder::Record() {
  _hasHighlight = _needFullScreenDisplay = _gifAlreadySaved = false;
  if (CaptureType() != CaptureKind::Gif) return;
  _recorder->Forget();
  _recorder->Record();
}

void HighlightRecorder::Stop() { _recorder->Pause(); }

void HighlightRecorder::SaveHighlight(bool needFullScreenDisplay) {
  _needFullScreenDisplay = needFullScreenDisplay;
  Start(CaptureLater());
}

Routine HighlightRecorder::CaptureLater() {
  co_await Seconds(_delay);
  if (CaptureType() == CaptureKind::ScreenShot) {
    _highlighCapture->CaptureHighlight();
  } else if (_recorder->IsRecording() && _recorder->Count() >= _recorder->Capacity()) {
    _recorder->Keep();
    _gifAlreadySaved = false;
  } else {
    co_return;
  }
  _hasHighlight = true;
}

// ---- Preview

void HighlightRecorder::LoadPreview(Callback<> onPreviewImage) {
  if (CaptureType() == CaptureKind::ScreenShot) return onPreviewImage();
  _onPreviewImage = std::move(onPreviewImage);
  _inPreViewing = true;
  _playIndex = 0;
  _playTime = 0;
}

void HighlightRecorder::StopPreview() {
  _onPreviewImage = {};
  _inPreViewing = false;
}

Texture* HighlightRecorder::PreviewTexture() {
  if (CaptureType() == CaptureKind::ScreenShot) return &_highlighCapture->RenderTexture();
  const auto& frames = _recorder->SavedFrames();
  if (frames.empty()) return nullptr;
  _preview.SetPixels(frames[static_cast<size_t>(_playIndex) % frames.size()].Whole());
  return &_preview;
}

void HighlightRecorder::OnFrame() {
  const int count = static_cast<int>(_recorder->SavedFrames().size());
  if (!_inPreViewing || count == 0) return;
  const float frameTime = 1 / _recorder->FrameRate();
  _playTime += GetApp().clock.Delta();
  if (_playTime < frameTime) return;
  _playTime -= frameTime;
  _onPreviewImage();
  _playIndex = (_playIndex + 1) % count;
}

// ---- Sharing

std::string HighlightRecorder::FileOf(const char* extension) const {
  const std::string& own = GetApp().Settings().preferences;
  const std::filesystem::path folder =
      own.empty() ? std::filesystem::temp_directory_path() : std::filesystem::path(own);
  return folder / (std::string(GIF_FILENAME) + extension);
}

void HighlightRecorder::ShareHighlight(Callback<float> onSaveProgress, Callback<bool> onShareFinished) {
  if (!_hasHighlight || _inSaving) return;
  _onSaveProgress = std::move(onSaveProgress);
  _onShareFinished = std::move(onShareFinished);
  if (CaptureType() == CaptureKind::ScreenShot) {
    const std::string file = FileOf(".png");
    if (!_highlighCapture->RenderTexture().Pixels().SavePng(file)) return OnShared(false);
    return Share(file);
  }
  if (_gifAlreadySaved) return Share(FileOf(".gif"));
  _inSaving = true;
  _recorder->Save(FileOf(".gif"));
}

void HighlightRecorder::OnSaved(bool isGood) {
  _inSaving = false;
  _gifAlreadySaved = isGood;
  if (!isGood) return OnShared(false);
  Share(FileOf(".gif"));
}

void HighlightRecorder::Share(const std::string& file) {
  ShareSheet::Show(StringLibrary::GetString("share_message"), file, {this, &HighlightRecorder::OnShared});
}

void HighlightRecorder::OnShared(bool isGood) {
  if (isGood) AnalyticsTrackerNew::Instance().AddShare(ShareType::Highlight, "Unknown");
  _onShareFinished(isGood);
}
