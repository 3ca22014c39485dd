#include "engine/audio/sound_emitter.h"

#include "engine/audio/sounds.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(SoundEmitter)

void SoundEmitter::Describe(Description& d) {
  d.Field("group", &SoundEmitter::_group)
      .Field("startEvent", &SoundEmitter::_startEvent)
      .Field("stopEvent", &SoundEmitter::_stopEvent)
      .Field("isEverywhere", &SoundEmitter::_isEverywhere)
      .Field("volume", &SoundEmitter::_volume)
      .Field("pause", &SoundEmitter::_pause);
}

void SoundEmitter::OnCreate() { GetApp().Part<Sounds>().onEvent.Add(this, &SoundEmitter::Hear); }

void SoundEmitter::OnDestroy() { GetApp().Part<Sounds>().onEvent.Remove(this, &SoundEmitter::Hear); }

void SoundEmitter::OnEnable() {
  if (GetApp().Part<Sounds>().IsLater(_startEvent, _stopEvent)) Begin();
}

void SoundEmitter::OnDisable() { End(); }

void SoundEmitter::Hear(std::string event) {
  if (event == _startEvent && IsActiveAndEnabled()) Begin();
  if (event == _stopEvent) End();
}

void SoundEmitter::Begin() {
  End();
  _playing = Start(PlayAgainAndAgain());
}

void SoundEmitter::End() {
  Stop(_playing);
  GetApp().Part<Sounds>().Stop(_group, GetTransform(), 0.5f);
}

Routine SoundEmitter::PlayAgainAndAgain() {
  while (true) {
    if (_pause.y > 0) co_await Seconds(GetApp().decoration.Range(_pause.x, _pause.y));
    SoundPlace place(GetTransform(), true);
    if (_isEverywhere) place.follows = false, place.point.reset();
    GetApp().Part<Sounds>().Play(_group, place, _volume);
    if (_pause.y <= 0) co_return;
  }
}
