#include "engine/audio/audio_source.h"

#include <cmath>

#include "engine/audio/audio.h"
#include "engine/audio/audio_clip.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(AudioSource)

namespace {
int64_t ToSamples(double time) { return std::llround(time * SampleBuffer::Rate); }
}  // namespace

void AudioSource::Describe(Description& d) {
  d.Field("clip", &AudioSource::_clip).Field("bus", &AudioSource::_bus).Field("volume", &AudioSource::_volume);
}

void AudioSource::PlayAt(double time) {
  std::erase_if(_voices, [](auto& voice) { return voice->hasEnded.load(); });
  if (!_clip) return;
  Audio& audio = GetApp().Part<Audio>();
  auto voice = std::make_shared<Voice>();
  voice->sound = _clip->GetSamples();
  voice->loops = _clip->Loops();
  voice->bus = audio.FindBus(_bus);
  voice->start = ToSamples(time);
  voice->left = voice->right = _volume;
  audio.Play(voice);
  _voices.push_back(std::move(voice));
}

void AudioSource::EndAt(double time) {
  if (!_voices.empty()) _voices.back()->end = ToSamples(time);
}

void AudioSource::Stop() {
  for (auto& voice : _voices) voice->Stop();
  _voices.clear();
}

int64_t AudioSource::Position() const { return _voices.empty() ? 0 : _voices.back()->position.load(); }
