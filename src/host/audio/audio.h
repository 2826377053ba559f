// The sound card: its names and the one output that is open. While it is open, the OpenAL calls play on it; without
// one they do nothing, so that a machine without a card is silent.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Each name once, without regard to case; the one that the system prefers comes first. Empty without a card.
std::vector<std::string> ListAudioOutputs();
std::vector<std::string> ListAudioInputs();

enum class AudioOpen
{
    Good,
    NoDevice,
    NoContext,
};
AudioOpen   OpenAudioOutput(const char* name);          // null: the one that the system prefers
void        CloseAudioOutput();
bool        IsAudioOutputOpen();
std::string GetAudioOutputName();                       // of the open one
int32_t     GetAudioOutputInteger(int32_t attribute);   // an ALC_ attribute of the open one; 0 without one
bool        HasAudioInputs();                           // the open one can record

// All that plays is mixed in memory. Before the card gets a block of it, this function may change it, on the card's own thread.
// Set it while no output is open.
struct T_AUDIO_BLOCK
{
    float*   samples;       // those of a frame lie side by side
    uint32_t frames;
    uint32_t channels;      // 2: left, right; 6: then centre, bass, and both behind
    uint32_t rate;          // frames a second
};
void SetAudioFinish(void (*finish)(const T_AUDIO_BLOCK& block));

// --- For tests: what the next open finds in place of the machine's cards
enum class AudioMachine
{
    Real,
    Loopback,       // plays only into RenderAudio, as fast as that is called
    WithoutCard,
};
constexpr uint32_t LOOPBACK_RATE = 44100;       // Hz
void SetAudioMachine(AudioMachine machine);
void RenderAudio(float* samples, uint32_t frames);      // pairs of left and right
