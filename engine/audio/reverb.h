// Schroeder reverb: comb filters, then all-pass filters. Stereo.
#pragma once

#include <array>
#include <vector>

class Reverb {
 public:
  Reverb();
  // Adds the reverb of the input to the output.
  void Process(const float* left, const float* right, float* outLeft, float* outRight, int count);

 private:
  struct Delay {
    std::vector<float> line;
    size_t at = 0;
    float damped = 0;
  };
  static float Comb(Delay& delay, float in);
  static float AllPass(Delay& delay, float in);

  std::array<std::array<Delay, 8>, 2> _combs;
  std::array<std::array<Delay, 4>, 2> _allPasses;
};
