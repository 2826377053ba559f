// The sound system as the tools show it: samples, banks, streams and voices with whole-number settings, one reverb with
// presets, and the volumes and the compressor of the output. A thin layer: there is no second mixer.
//
// The game frees its sounds at any time. Keep a name, or a use of your own, and not a pointer from one pass to the next.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "sound/sound.h"

struct t_Window;
struct T_FILE_SELECTOR;

constexpr int32_t  FULL_VOLUME = 0x3FFF;
constexpr int32_t  UNITY_PITCH = 0x1000;
constexpr int32_t  FIXED_ONE   = 0x4000;        // of filters and feedback
constexpr uint32_t SPU_RATE    = 44100;         // frames a second
constexpr uint32_t SPU_VOICES  = 32;

bool IsSpuAvailable();

// --- What there is
std::vector<cSoundSample*> ListSamples();
std::vector<cSoundBank*>   ListSampleBanks();
std::vector<cSoundStream*> ListStreams();
cSound*                    SoundOnVoice(uint32_t voice);        // null for a free one

enum T_SAMPLE_FLAGS : uint32_t
{
    SAMPLE_REVERB = 0x8,            // has a reverb level: all have
    SAMPLE_FILTER = 0x20,           // has a filter: all have
    SAMPLE_LOOP   = 0x200,
    SAMPLE_PLAY   = 0x10000,
    SAMPLE_PAUSE  = 0x20000,
};

// Of a sample or a stream, at one moment.
struct t_Sample
{
    uint32_t       flags;           // T_SAMPLE_FLAGS
    int32_t        left, right;     // volumes, 0 to FULL_VOLUME
    int32_t        pitch;
    int32_t        reverb;          // 0 to FULL_VOLUME
    uint32_t       filter;          // Hz
    T_SOUND_FORMAT format;
    const uint8_t* data;            // 16-bit; null for a stream
    uint32_t       position;        // frames that are played
};
t_Sample ReadSample(const cSound* sound);

// --- Playing and setting. Samples, banks and streams alike; a bank hands everything on to its members.
void KeyOnSample(cSound* sound, bool looped);       // from its beginning
void KeyOffSample(cSound* sound);

enum T_SAMPLE_ATTR : uint32_t
{
    SAMPLE_LEFT_VOLUME,             // the sign of a volume has no effect
    SAMPLE_RIGHT_VOLUME,
    SAMPLE_PITCH,
    SAMPLE_REVERB_LEVEL,
    SAMPLE_FILTER_FREQUENCY,        // Hz, of a low pass with one pole
};
void SetSampleAttr(cSound* sound, T_SAMPLE_ATTR attribute, int32_t value);

// --- The reverb
enum T_REVERB_MASK : uint32_t
{
    REVERB_MODE          = 0x1,     // set alone, it brings its own values
    REVERB_VOLUMES       = 0x6,
    REVERB_DELAY         = 0x8,
    REVERB_TIME          = 0x10,    // and feedback
    REVERB_ROOM_SIZE     = 0x20,
    REVERB_FILTER        = 0x40,
    REVERB_OUTPUT_FILTER = 0x80,
    REVERB_ALL           = 0xFF,
};

struct T_REVERB_PARAMS
{
    uint32_t mask;                  // T_REVERB_MASK: what is set
    uint32_t mode;                  // in reverb_names; 0: off
    int16_t  volume[2];
    int32_t  delay;                 // frames at SPU_RATE
    int32_t  feedback;              // of FIXED_ONE; counts in place of the time in the two echo modes
    int32_t  time;                  // ms
    int32_t  roomSize;              // metres
    int32_t  reverbFilter;          // 0 to FIXED_ONE: how much sooner high frequencies die
    int32_t  outputFilter;          // 0 to -FIXED_ONE: how much of them is taken away
};

constexpr uint32_t REVERB_MODE_ECHO = 7, REVERB_MODE_DELAY = 8;
extern const std::array<const char*, 11> reverb_names;

// A tool's reverb. It takes the place of the game's with the first mode that isn't off, and gives it back when it is switched off
// or released.
class cSpuReverb
{
public:
    ~cSpuReverb() { Release(); }

    const T_REVERB_PARAMS& SpuGetReverbModeParam() const { return m_params; }
    void                   SpuSetReverbModeParam(const T_REVERB_PARAMS& params);
    void                   Release();

private:
    void Apply();

    T_REVERB_PARAMS    m_params{};
    T_SOUND_ACOUSTICS* m_preset = nullptr;
    T_SOUND_ACOUSTICS* m_former = nullptr;      // may be gone by now: only compared
};

// --- The output. Its compressor is that of sound/output.h.
int32_t dBToId(int32_t decibels);       // 0 to 128: a step is 99/2560 of a natural logarithm
int32_t IdToVolume(int32_t index);      // 128: 128 * 127
int32_t VolTodB(int32_t volume);        // 0 at FULL_VOLUME, down to -99

// --- Choosing a sample. The owner hears what it hears of a file selector.
struct T_SNDSEL_INIT
{
    t_Window*   owner;
    uint32_t    id;
    const char* title;
    const char* okText;
    const char* folder;
    uint32_t    filterIndex;        // the last choice: 1 is "*.wav", anything else all files
};
t_Window* NewSoundSelector(const T_SNDSEL_INIT& init);

// Each gives a use, for RemoveResource; null for what is no sample.
cSoundSample* OpenSample(const std::string& path);
cSoundSample* LoadSampleFromSelector(const T_FILE_SELECTOR* selector);
