#include "game/effects/crown_spinner.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/world_text.h"
#include "engine/time/tween.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(CrownSpinner)

void CrownSpinner::Describe(Description& d) {
  FIELDS(d, CrownSpinner, _spinner, _car, _baseSpinRate, _maxDegreePerSecond, _accelerationPerPoint,
         _decelerationPerSecond, _rpmCounter, _showRPM);
}

void CrownSpinner::OnEnable() {
  if (!_rpmCounter) return;
  _rpmCounter->GetObject().SetActive(_showRPM);
  _rpmCounter->SetColour({1, 1, 1, 0});
}

void CrownSpinner::OnScored() {
  _velocity += _accelerationPerPoint;
  if (!_showRPM || !_rpmCounter) return;
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Kill(_rpmCounter.Get());
  WorldText& text = *_rpmCounter;
  text.SetColour(Colour::White);
  tweens
      .To(
          _rpmCounter, [&text] { return text.GetColour().a; },
          [&text](float opacity) {
            text.SetColour({1, 1, 1, opacity});
          },
          0, 5)
      .Ease(Ease::InQuint);
}

void CrownSpinner::OnFrame() {
  const float seconds = GetApp().clock.Delta();
  const int score = _car ? _car->Score() : _lastScore;
  if (score != _lastScore) {
    _lastScore = score;
    OnScored();
  }
  if (_spinner) _spinner->Rotate(Vector3::Forward, _velocity * seconds);
  if (_showRPM && _rpmCounter) _rpmCounter->SetText(std::to_string(RoundToInt(_velocity / 6)) + " rpm");
  _velocity = std::clamp(_velocity - _decelerationPerSecond * seconds, _baseSpinRate, _maxDegreePerSecond);
}
