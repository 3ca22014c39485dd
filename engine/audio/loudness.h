// How loud a sound is to the ear, in decibels below the loudest that can be played: by the standard ITU-R BS.1770, but
// of the loudest sixth of a second alone, so that a shot compares with an engine.
#pragma once

#include "engine/audio/sample_buffer.h"

float LoudnessOf(const Waveform& waveform);
// Makes it as loud as that.
void SetLoudness(Waveform& waveform, float decibels);

// Amplitude of a volume in decibels; -80 and less is silence.
float FromDecibels(float decibels);
