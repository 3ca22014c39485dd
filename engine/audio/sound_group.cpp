#include "engine/audio/sound_group.h"

#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/time/random.h"

REGISTER_TYPE(SoundGroup)

void SoundGroup::Describe(Description& d) {
  AudioClip::Describe(d);
  d.Field("bus", &SoundGroup::_bus)
      .Field("variations", &SoundGroup::_count)
      .Field("pitch", &SoundGroup::_pitch)
      .Field("variety", &SoundGroup::_variety)
      .Field("most", &SoundGroup::_most);
}

void SoundGroup::Prepare() {
  for (int i = 0; i < _count; ++i) GetVariation(i);
}

std::shared_ptr<const Recording> SoundGroup::Choose(Random& random) {
  auto recording = GetVariation(random.Range(0, _count));
  GetApp().Part<Studio>().Hurry(*recording);
  return recording;
}

float SoundGroup::ChoosePitch(Random& random) const {
  return _pitch * std::exp2(random.Range(-_variety, _variety) / 12);
}

std::shared_ptr<const Recording> SoundGroup::GetVariation(int index) {
  _variations.resize(static_cast<size_t>(std::max(1, _count)));
  if (!_variations[index]) _variations[index] = Record(static_cast<uint64_t>(index + 1));
  return _variations[index];
}
