// The sound of a hall round a piece of music.
#pragma once

#include "signal.h"

// What the hall gives back of a sound, as loud as that. It runs on from the end into the beginning.
T_SAMPLES Reverberate(const T_SAMPLES& sound, double seconds, double rate, cRandom* random);
