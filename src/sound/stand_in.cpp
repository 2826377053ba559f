// Stands in for the sound system until it is there: it is silent.
#include "sound/sound.h"

void InitSoundSystem(uint64_t, uint32_t) {}
void KillSoundSystem() {}
void UpdateSoundSystem(t_Handler*) {}

std::vector<std::string> GetSoundDeviceList() { return {}; }
