#include "engine/audio/reverb.h"

namespace {

// Delays in samples, without common factors.
constexpr int CombDelays[] = {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
constexpr int AllPassDelays[] = {556, 441, 341, 225};
constexpr int Spread = 23;        // samples by which the right side's delays are longer
constexpr float Feedback = 0.8f;  // of the comb filters
constexpr float Damping = 0.3f;
constexpr float Input = 0.03f;

}  // namespace

Reverb::Reverb() {
  for (int side = 0; side < 2; ++side) {
    for (int i = 0; i < 8; ++i) _combs[side][i].line.resize(static_cast<size_t>(CombDelays[i] + side * Spread));
    for (int i = 0; i < 4; ++i) _allPasses[side][i].line.resize(static_cast<size_t>(AllPassDelays[i] + side * Spread));
  }
}

float Reverb::Comb(Delay& delay, float in) {
  float& cell = delay.line[delay.at];
  const float out = cell;
  delay.damped = out + (delay.damped - out) * Damping;
  cell = in + delay.damped * Feedback;
  if (++delay.at == delay.line.size()) delay.at = 0;
  return out;
}

float Reverb::AllPass(Delay& delay, float in) {
  float& cell = delay.line[delay.at];
  const float out = cell - in;
  cell = in + cell * 0.5f;
  if (++delay.at == delay.line.size()) delay.at = 0;
  return out;
}

void Reverb::Process(const float* left, const float* right, float* outLeft, float* outRight, int count) {
  for (int i = 0; i < count; ++i) {
    const float in = (left[i] + right[i]) * Input + 1e-18f;  // avoids denormal numbers, which are slow
    for (int side = 0; side < 2; ++side) {
      float sum = 0;
      for (Delay& comb : _combs[side]) sum += Comb(comb, in);
      for (Delay& allPass : _allPasses[side]) sum = AllPass(allPass, sum);
      (side ? outRight : outLeft)[i] += sum;
    }
  }
}
