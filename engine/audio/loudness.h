// Perceived loudness in decibels relative to full scale, by the standard ITU-R BS.1770. It measures only the loudest
// sixth of a second, so that a shot compares with an engine.
#pragma once

#include "engine/audio/sample_buffer.h"

float LoudnessOf(const Waveform& waveform);
// Scales the samples to this loudness.
void SetLoudness(Waveform& waveform, float decibels);

// Converts decibels to an amplitude; -80 and less is silence.
float FromDecibels(float decibels);
