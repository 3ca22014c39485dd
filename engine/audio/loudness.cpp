#include "engine/audio/loudness.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Window = SampleBuffer::Rate / 6;

// The standard's K-weighting filter at 44100 Hz: a shelf that lifts high tones, then a high-pass filter.
struct KWeighting {
  struct Stage {
    double b0, b1, b2, a1, a2, first = 0, second = 0;
    double operator()(double in) {
      const double out = b0 * in + first;
      first = b1 * in - a1 * out + second;
      second = b2 * in - a2 * out;
      return out;
    }
  };
  Stage head{1.5308412300, -2.6509799952, 1.1690790799, -1.6636551133, 0.7125954281};
  Stage low{1, -2, 1, -1.9891696736, 0.9891990357};
  double operator()(double in) { return low(head(in)); }
};

}  // namespace

float LoudnessOf(const Waveform& waveform) {
  if (waveform.channels.empty()) return -100;
  const size_t length = waveform.channels[0].size(), hop = Window / 4;
  std::vector<double> energy(length / hop + 1);  // of each quarter of a window
  for (auto& channel : waveform.channels) {
    KWeighting filter;
    for (size_t i = 0; i < length; ++i) {
      const double heard = filter(channel[i]);
      energy[i / hop] += heard * heard;
    }
  }
  // A mono sound is played on both sides.
  const double scale = (waveform.channels.size() == 1 ? 2.0 : 1.0) / Window;
  double most = 0;
  for (size_t i = 0; i < energy.size(); ++i) {
    double sum = 0;
    for (size_t j = i; j < std::min(i + 4, energy.size()); ++j) sum += energy[j];
    most = std::max(most, sum);
  }
  return static_cast<float>(-0.691 + 10 * std::log10(most * scale + 1e-10));
}

float FromDecibels(float decibels) { return decibels > -80 ? std::pow(10.0f, decibels / 20) : 0; }

void SetLoudness(Waveform& waveform, float decibels) {
  const float factor = FromDecibels(decibels - LoudnessOf(waveform));
  for (auto& channel : waveform.channels) {
    for (float& sample : channel) sample *= factor;
  }
}
