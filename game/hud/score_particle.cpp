#include "game/hud/score_particle.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/world_text.h"

void ScoreParticle::Describe(Description& d) {
  using T = ScoreParticle;
  d.Field("_bestScoreText", &T::_bestScoreText).Field("_newBestText", &T::_newBestText);
  d.Field("_scoreIndicatorText", &T::_scoreIndicatorText).Field("_crownItem", &T::_crownItem);
}
REGISTER_TYPE(ScoreParticle)
