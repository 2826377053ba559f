// Low-pass filters and the one reverb of the open output, where it has them; else the calls do nothing.
#pragma once

#include <cstdint>

void InitAudioEffects();            // after the output was opened
void KillAudioEffects();            // before it is closed, and after its sources were deleted

// What a source sends to the speakers and to the reverb. Gains lie between 0 and 1; the second is that of high frequencies.
void SetSourceDirectFilter(uint32_t source, float gain, float gainHF);
void SetSourceReverbSend(uint32_t source, float gain, float gainHF);

void SetReverbValue(int32_t parameter, float value);    // an AL_REVERB_ parameter; heard from the next LoadReverb on
void LoadReverb();
void UnloadReverb();
