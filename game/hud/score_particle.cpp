#include "game/hud/score_particle.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/render/world_text.h"
#include "engine/ui/canvas.h"

void ScoreParticle::Describe(Description& d) {
  FIELDS(d, ScoreParticle, _bestScoreText, _newBestText, _scoreIndicatorText, _crownItem, _view);
}
REGISTER_TYPE(ScoreParticle)

// As large as the screens' own letters, however large those are on this screen.
void ScoreParticle::OnEnable() {
  constexpr float UsualUnit = 10.0f / 640;  // of the canvas, in metres
  const Canvas* canvas = GetApp().Objects().FindFirst<Canvas>();
  if (canvas) _view->SetLocalScale(canvas->GetTransform().Scale() / UsualUnit);
}
