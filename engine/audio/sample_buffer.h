// Finished sound as the mixer plays it: 16 bit, 44100 samples a second, one or two channels.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

// While it is being made: each channel by itself, at any loudness.
struct Waveform {
  std::vector<std::vector<float>> channels;
};

class SampleBuffer {
 public:
  static constexpr int Rate = 44100;  // samples a second, of all sound

  explicit SampleBuffer(int64_t length) : _length(length) {}
  SampleBuffer(const SampleBuffer&) = delete;

  int64_t Length() const { return _length; }  // in samples; known before there are any
  // It can be played. One without samples plays silence of its length: that does where nobody listens.
  bool IsReady() const { return _isReady.load(std::memory_order_acquire); }
  int Channels() const { return _channels; }
  float Volume() const { return _volume; }  // of the highest that a sample can hold; above 1 for what is very loud
  // Sample 0 of the first channel, channels side by side. Before it stands the last sample, after the last the first
  // two, so that a curve can be drawn through any place and its neighbours. None for silence.
  const int16_t* Samples() const { return _samples.empty() ? nullptr : _samples.data() + _channels; }

  // Once, by whoever makes it.
  void Fill(const Waveform& waveform);
  void FillWithSilence() { _isReady.store(true, std::memory_order_release); }

 private:
  int64_t _length;
  int _channels = 1;
  float _volume = 0;
  std::vector<int16_t> _samples;
  std::atomic<bool> _isReady{false};
};
