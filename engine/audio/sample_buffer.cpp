#include "engine/audio/sample_buffer.h"

#include <algorithm>
#include <cmath>

void SampleBuffer::Fill(const Waveform& waveform) {
  if (waveform.channels.empty() || _length == 0) return FillWithSilence();
  _channels = static_cast<int>(waveform.channels.size());
  for (auto& channel : waveform.channels) {
    for (float sample : channel) _volume = std::max(_volume, std::fabs(sample));
  }
  const float scale = _volume > 0 ? 32767 / _volume : 0;
  _samples.resize(static_cast<size_t>((_length + 3) * _channels));
  for (int channel = 0; channel < _channels; ++channel) {
    const std::vector<float>& from = waveform.channels[channel];
    const auto count = static_cast<int64_t>(from.size());
    for (int64_t i = -1; i < _length + 2; ++i) {
      const int64_t at = (i + _length) % _length;
      if (at < count) _samples[(i + 1) * _channels + channel] = static_cast<int16_t>(std::lround(from[at] * scale));
    }
  }
  _isReady.store(true, std::memory_order_release);
}
