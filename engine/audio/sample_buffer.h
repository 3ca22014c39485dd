// Finished samples as the mixer plays them: 16 bit, 44100 Hz, one or two channels.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

// Samples in the making: one list per channel, at any loudness.
struct Waveform {
  std::vector<std::vector<float>> channels;
};

class SampleBuffer {
 public:
  static constexpr int Rate = 44100;  // Hz, of all sound

  explicit SampleBuffer(int64_t length) : _length(length) {}
  SampleBuffer(const SampleBuffer&) = delete;

  int64_t Length() const { return _length; }  // in samples; known before they are ready
  // Whether it can be played. Without samples it plays silence of its length, for Apps without listeners.
  bool IsReady() const { return _isReady.load(std::memory_order_acquire); }
  int Channels() const { return _channels; }
  float Volume() const { return _volume; }  // peak amplitude, to which the samples are normalised; may be above 1
  // Points to the first sample; channels are interleaved. The last sample is repeated before it, and the first two
  // after the last, for interpolation in loops. Null for silence.
  const int16_t* Samples() const { return _samples.empty() ? nullptr : _samples.data() + _channels; }

  // Call only once.
  void Fill(const Waveform& waveform);
  void FillWithSilence() { _isReady.store(true, std::memory_order_release); }

 private:
  int64_t _length;
  int _channels = 1;
  float _volume = 0;
  std::vector<int16_t> _samples;
  std::atomic<bool> _isReady{false};
};
