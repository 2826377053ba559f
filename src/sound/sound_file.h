// Sounds from files and back. The extension says what a file holds.
#pragma once

class cSound;

cSound* LoadSound(const char* path);            // null with an ExecFileError
bool    SaveSound(const cSound* sound);         // samples only; the sound's name is the path
