#include "game/hud/score_particle.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/screen.h"
#include "engine/render/world_text.h"

void ScoreParticle::Describe(Description& d) {
  using T = ScoreParticle;
  d.Field("_bestScoreText", &T::_bestScoreText).Field("_newBestText", &T::_newBestText);
  d.Field("_scoreIndicatorText", &T::_scoreIndicatorText).Field("_crownItem", &T::_crownItem);
  d.Field("_view", &T::_view);
}
REGISTER_TYPE(ScoreParticle)

// As large as the screens' own letters, which are smaller for its height where the screen is held upright.
void ScoreParticle::OnEnable() {
  const Screen& screen = GetApp().Part<Screen>();
  const float aspect = static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
  _view->SetLocalScale(Vector3::One * std::min(aspect, 1.0f));
}
