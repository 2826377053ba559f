// WAV files: what is loaded becomes 16-bit mono.
#pragma once

#include <cstddef>
#include <cstdint>

#include "sound/sound_object.h"

// Reads a file's content; the path is for the log. Null with a log line for anything but one or two channels of 8 or 16
// bits. The data comes from engine memory and is the caller's.
uint8_t* ReadWav(const uint8_t* file, size_t size, const char* path, T_SOUND_FORMAT* format);

// False with an ExecFileError when it could not be written.
bool SaveWav(const char* path, const T_SOUND_FORMAT& format, const uint8_t* data);
