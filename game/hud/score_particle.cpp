#include "game/hud/score_particle.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/world_text.h"

void ScoreParticle::Describe(Description& d) {
  FIELDS(d, ScoreParticle, _bestScoreText, _newBestText, _scoreIndicatorText, _crownItem);
}
REGISTER_TYPE(ScoreParticle)
