// The sound of a hall: echoes that grow dense and die away. Stereo.
#pragma once

#include <array>
#include <vector>

class Reverb {
 public:
  Reverb();
  // Adds the hall's answer to what is heard.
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
