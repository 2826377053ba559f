/*
 * Translates between the sound system's float settings and the whole numbers that tools work with.
 * ReadSample turns gain, position and filter gain into volumes and hertz, and SetSampleAttr
 * converts the other way; a change to one volume first reads the other side through ReadSample.
 * The reverb keeps its settings in m_params and writes them to one acoustics preset, which it
 * makes active in SoundManager in place of the former one. Queries and swaps of the active
 * acoustics hold a cSoundLock while they work. The rest converts loudness scales and opens wave
 * files.
 */
#include "tools/sound/sound_interface.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "exec/exec.h"
#include "host/audio/audio.h"
#include "intuition/selectors/file_selector.h"
#include "sound/output.h"
#include "tools/frame/paths.h"
#include "tools/frame/texts.h"

bool IsSpuAvailable()
{
    return IsAudioOutputOpen();
}

// --- What there is

template <class T>
static std::vector<T*> SoundsOf(const t_List& list)
{
    // The lock covers the walk through the list and ends on return, so the pointers in the result
    // are good only as long as the sounds themselves.
    const cSoundLock lock;
    std::vector<T*>  sounds;
    for (T_RESOURCE* resource : NodesOf<T_RESOURCE>(list))
        if (T* sound = dynamic_cast<T*>(static_cast<cSound*>(resource)))
            sounds.push_back(sound);
    return sounds;
}

// Samples and streams share SoundManager.sounds; the dynamic_cast in SoundsOf is what separates
// them.
std::vector<cSoundSample*> ListSamples() { return SoundsOf<cSoundSample>(SoundManager.sounds); }
std::vector<cSoundBank*>   ListSampleBanks() { return SoundsOf<cSoundBank>(SoundManager.banks); }
std::vector<cSoundStream*> ListStreams() { return SoundsOf<cSoundStream>(SoundManager.sounds); }

// The device has hundreds of voices and uses them in turn: those that play are counted from 0.
cSound* SoundOnVoice(uint32_t voice)
{
    const cSoundLock lock;
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
    {
        // A bank takes one voice for each member. With a sample, a bank of three and another
        // sample playing, voice 3 becomes 2 after the first sample and gives the bank's last
        // member. An empty bank takes no voice.
        const auto*    bank  = dynamic_cast<const cSoundBank*>(playing->sound);
        const uint32_t count = bank ? bank->CountMembers() : 1;
        if (voice < count)
            return bank ? bank->GetMember(voice) : playing->sound;
        voice -= count;
    }
    return nullptr;
}

// --- Settings

static int32_t ToFixed(float value, int32_t one)
{
    // Rounds to nearest, halves away from zero: a gain of 0.5 at FULL_VOLUME is 8191.5 and becomes
    // 8192.
    return static_cast<int32_t>(std::lround(value * static_cast<float>(one)));
}

static float FromFixed(int32_t value, int32_t one)
{
    return static_cast<float>(value) / static_cast<float>(one);
}

// What a low pass with one pole leaves of 5 kHz, where the device's own filter is measured.
static float HighFrequencyGain(uint32_t hertz)
{
    constexpr double PER_HERTZ = 2.0 * std::numbers::pi / SPU_RATE;

    if (hertz >= SPU_RATE / 2)
        return 1.0f;
    // Solves for the pole that leaves half the power at the given frequency, so 5000 Hz yields
    // about 0.707. At 0 Hz the pole is 1 and the gain 0.
    const double t    = 2.0 - std::cos(PER_HERTZ * hertz);
    const double pole = t - std::sqrt(t * t - 1.0);
    return static_cast<float>((1.0 - pole) / std::sqrt(1.0 - 2.0 * pole * std::cos(PER_HERTZ * 5000.0) + pole * pole));
}

// Inverts HighFrequencyGain by bisection, which works because that gain rises with the frequency.
// The result is the lowest whole hertz that reaches the gain: 0 for a gain of 0, and SPU_RATE / 2
// for anything above about 0.944, the most that a lower frequency gives.
static uint32_t FilterFrequency(float highFrequencyGain)
{
    uint32_t low = 0, high = SPU_RATE / 2;
    while (low < high)
    {
        const uint32_t middle = (low + high) / 2;
        if (HighFrequencyGain(middle) < highFrequencyGain)
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

t_Sample ReadSample(const cSound* sound)
{
    const cSoundLock lock;
    const auto*      sample = dynamic_cast<const cSoundSample*>(sound);
    const float      gain   = sound->GetValue(SOUND_GAIN);
    // Only x of a source-relative sound makes a difference between the sides, and it lowers the
    // far side alone. A gain of 1 at x = 0.5 reads as left 8192, right 16383.
    const float      side   = sound->IsSourceRelative() ? std::clamp(sound->GetPosition().x, -1.0f, 1.0f) : 0.0f;

    // What a bank plays has a voice, though only the bank counts as playing.
    return {.flags    = SAMPLE_REVERB | SAMPLE_FILTER | (sound->IsLooping() ? SAMPLE_LOOP : 0u) | (sound->IsStopped() ? 0u : SAMPLE_PLAY)
                      | (sound->IsPaused() ? SAMPLE_PAUSE : 0u),
            .left     = ToFixed(gain * std::min(1.0f - side, 1.0f), FULL_VOLUME),
            .right    = ToFixed(gain * std::min(1.0f + side, 1.0f), FULL_VOLUME),
            .pitch    = ToFixed(sound->GetValue(SOUND_PITCH), UNITY_PITCH),
            .reverb   = ToFixed(sound->GetValue(SOUND_SEND_GAIN), FULL_VOLUME),
            .filter   = FilterFrequency(sound->GetValue(SOUND_DIRECT_GAIN_HF)),
            .format   = sound->GetFormat(),
            .data     = sample ? sample->GetData() : nullptr,
            .position = sample ? sample->GetPlayedFrames() : 0};
}

// A sound has one gain and a place: the louder side gives the first, and the two together how far to one side it stands.
// One that stands in the world has no sides to set. A bank is as its first member, which may have been set alone.
static void SetVolume(cSound* sound, T_SAMPLE_ATTR side, int32_t volume)
{
    const auto*   bank  = dynamic_cast<const cSoundBank*>(sound);
    const cSound* heard = bank && bank->CountMembers() > 0 ? bank->GetMember(0) : sound;
    if (!heard->IsSourceRelative())
        return sound->SetGain(FromFixed(volume, FULL_VOLUME));
    const t_Sample before = ReadSample(heard);
    const int32_t  left   = side == SAMPLE_LEFT_VOLUME ? volume : before.left;
    const int32_t  right  = side == SAMPLE_RIGHT_VOLUME ? volume : before.right;
    const int32_t  louder = std::max(left, right);
    // The reverse of ReadSample: left 8192 and right 16383 give x of about 0.5. With both sides at
    // 0 there is no ratio, so the sound goes to the middle.
    const float    x      = louder > 0 ? FromFixed(right - left, louder) : 0.0f;
    sound->SetGain(FromFixed(louder, FULL_VOLUME));
    // The z part keeps the sound at distance 1 whatever x is, so moving it sideways doesn't change
    // its distance. As x is at most 1 in size for volumes of 0 and up, the root stays real.
    sound->SetPosition({x, 0.0f, -std::sqrt(1.0f - x * x)});
}

void SetSampleAttr(cSound* sound, T_SAMPLE_ATTR attribute, int32_t value)
{
    switch (attribute)
    {
    case SAMPLE_LEFT_VOLUME:
    case SAMPLE_RIGHT_VOLUME:     SetVolume(sound, attribute, std::abs(value)); break;
    case SAMPLE_PITCH:            sound->SetPitch(FromFixed(value, UNITY_PITCH)); break;
    case SAMPLE_REVERB_LEVEL:     sound->SetSendGain(FromFixed(value, FULL_VOLUME)); break;
    // Negative hertz become 0 before the cast; as unsigned, -1 would be a huge frequency and open
    // the filter fully.
    case SAMPLE_FILTER_FREQUENCY: sound->SetDirectGainHF(HighFrequencyGain(static_cast<uint32_t>(std::max(value, 0)))); break;
    }
}

void KeyOnSample(cSound* sound, bool looped)
{
    // Stopping first makes a sound that already plays start again, and the loop setting is in
    // place before Play.
    sound->Stop();
    sound->SetLooping(looped);
    sound->Play();
}

void KeyOffSample(cSound* sound)
{
    sound->SetLooping(false);
    sound->Stop();
}

// --- The reverb

const std::array<const char*, 11> reverb_names = {"Off", "Room", "Small studio", "Studio", "Large studio", "Hall", "Space", "Echo", "Delay",
                                                  "Pipe", "Cave"};

// The mode must be below the size of PRESETS, as nothing is checked here. Columns follow
// reverb_names; the one time value fills both time and feedback, so either kind of mode finds its
// decay.
static T_REVERB_PARAMS PresetOf(uint32_t mode)
{
    static constexpr struct
    {
        int32_t delay, time, roomSize, reverbFilter;
    } PRESETS[] = {{1, 100, 1, 0},       {130, 400, 3, 2816},    {180, 700, 4, 4096},    {440, 1100, 7, 4096},
                   {880, 1600, 12, 3072}, {1320, 2900, 20, 4864}, {4000, 12000, 30, 1024}, {4400, 3000, 100, 2048},
                   {4400, 300, 100, 0},   {220, 2800, 2, 12288},  {970, 5000, 15, 0}};
    static_assert(std::size(PRESETS) == reverb_names.size());

    const auto& preset = PRESETS[mode];
    return {.mode = mode, .volume = {FULL_VOLUME / 2, FULL_VOLUME / 2}, .delay = preset.delay, .feedback = preset.time, .time = preset.time,
            .roomSize = preset.roomSize, .reverbFilter = preset.reverbFilter};
}

void cSpuReverb::SpuSetReverbModeParam(const T_REVERB_PARAMS& params)
{
    static constexpr std::pair<uint32_t, int32_t T_REVERB_PARAMS::*> FIELDS[] = {
        {REVERB_DELAY, &T_REVERB_PARAMS::delay},         {REVERB_TIME, &T_REVERB_PARAMS::feedback},
        {REVERB_TIME, &T_REVERB_PARAMS::time},           {REVERB_ROOM_SIZE, &T_REVERB_PARAMS::roomSize},
        {REVERB_FILTER, &T_REVERB_PARAMS::reverbFilter}, {REVERB_OUTPUT_FILTER, &T_REVERB_PARAMS::outputFilter}};

    // The mode goes first because its preset replaces the whole of m_params; fields in the same
    // call then override it. Hall with a delay of 2205 keeps its 2900 ms but starts late reverb
    // after 0.05 s instead of 0.03 s. An unknown mode is ignored, while the other fields still
    // count.
    if ((params.mask & REVERB_MODE) && params.mode < reverb_names.size())
        m_params = PresetOf(params.mode);
    if (params.mask & REVERB_VOLUMES)
        std::ranges::copy(params.volume, m_params.volume);
    for (const auto& [bit, field] : FIELDS)
        if (params.mask & bit)
            m_params.*field = params.*field;
    // With every bit set, what SpuGetReverbModeParam returns can be handed back whole.
    m_params.mask = REVERB_ALL;
    if (m_params.mode == 0)
        Release();
    else
        Apply();
}

void cSpuReverb::Apply()
{
    constexpr float EVERYWHERE     = 1e6f;
    constexpr float SPEED_OF_SOUND = 343.0f;        // metres a second

    // The preset is created on first use and kept for later changes. If that fails, m_params still
    // holds the new settings and the next call tries again.
    if (!m_preset && !(m_preset = NewSoundAcoustics("Tool reverb")))
        return;
    const bool echoes = m_params.mode == REVERB_MODE_ECHO || m_params.mode == REVERB_MODE_DELAY;
    SetAcousticZoneSize(m_preset, EVERYWHERE, EVERYWHERE, EVERYWHERE);
    SetAcousticDiffusion(m_preset, echoes ? 0.0f : 1.0f);
    SetAcousticReflectionsGain(m_preset, echoes ? 1.0f : 0.2f);
    SetAcousticDecayTime(m_preset, FromFixed(echoes ? m_params.feedback : m_params.time, 1000));
    // Room size becomes the time sound needs to cross it: 20 metres give about 0.058 s.
    SetAcousticReflectionsDelay(m_preset, static_cast<float>(m_params.roomSize) / SPEED_OF_SOUND);
    SetAcousticLateReverbDelay(m_preset, FromFixed(m_params.delay, SPU_RATE));
    SetAcousticDecayHFRatio(m_preset, 1.0f - FromFixed(m_params.reverbFilter, FIXED_ONE));
    SetAcousticGainHF(m_preset, 1.0f + FromFixed(m_params.outputFilter, FIXED_ONE));
    // The preset has one gain for both sides, so the louder volume decides.
    SetAcousticGain(m_preset, FromFixed(std::max(m_params.volume[0], m_params.volume[1]), FULL_VOLUME));
    SetAcousticEnable(m_preset, 1);

    const cSoundLock lock;
    // Without this test a second Apply would store the tool's own preset as the former one, and
    // Release could not give the game's back.
    if (SoundManager.activeAcoustics != m_preset)
        m_former = SoundManager.activeAcoustics;
    SetActiveAcoustics(m_preset);
}

void cSpuReverb::Release()
{
    if (!m_preset)
        return;
    {
        const cSoundLock lock;
        // The former acoustics return only if ours are still active, so a later choice by the game
        // stands. m_former is looked up in the list by address first, since it may have been
        // freed.
        if (SoundManager.activeAcoustics == m_preset && m_former && GetNodePosition(&SoundManager.acoustics, m_former) >= 0)
            SetActiveAcoustics(m_former);
    }
    RemoveResource(m_preset);
    m_preset = m_former = nullptr;
}

// --- The output

constexpr int32_t LOUDEST_ID     = 128;
// One step is about 0.336 dB, so the 128 steps span about 43 dB. From -6 dB, dBToId gets 128 - 18
// = 110, and IdToVolume makes that 63 * 127 = 8001.
constexpr double  NEPERS_PER_ID  = 99.0 / 2560.0;
constexpr double  DB_PER_NEPER   = 20.0 / std::numbers::ln10;

int32_t dBToId(int32_t decibels)
{
    return std::clamp(LOUDEST_ID + static_cast<int32_t>(std::lround(decibels / DB_PER_NEPER / NEPERS_PER_ID)), 0, LOUDEST_ID);
}

int32_t IdToVolume(int32_t index)
{
    return 127 * static_cast<int32_t>(128.0 * std::exp((index - LOUDEST_ID) * NEPERS_PER_ID));
}

int32_t VolTodB(int32_t volume)
{
    // The logarithm of 0 has no finite value to round. The smallest volume above it, 1, gives -84.
    if (volume <= 0)
        return QUIETEST_DB;
    return std::clamp(static_cast<int32_t>(std::lround(DB_PER_NEPER * std::log(double{FromFixed(volume, FULL_VOLUME)}))), QUIETEST_DB, 0);
}

// --- Choosing a sample

t_Window* NewSoundSelector(const T_SNDSEL_INIT& init)
{
    constexpr uint32_t TEXT_CANCEL = 3;

    const cTexts texts("Tools", "Document");
    t_List       patterns;
    // This is the only pattern offered. Title and OK text come from the caller, the cancel text
    // from the tools' own texts.
    t_Node       waves{.name = "*.wav"};
    InitList(&patterns, "Patterns", nullptr, 0);
    AddTail(&patterns, &waves);
    const T_FILE_REQUESTER_INIT selector = {.owner = init.owner, .id = init.id, .filterIndex = init.filterIndex, .filterList = &patterns,
                                            .title = init.title, .okText = init.okText,
                                            .cancelText = texts[TEXT_CANCEL], .folder = init.folder};
    return NewFileSelector(&selector);
}

cSoundSample* OpenSample(const std::string& path)
{
    // Other extensions and absent files end here, before OpenSound is asked. A null from OpenSound
    // passes through the cast as null.
    if (ExtensionOf(path) != "wav" || !FileExists(path.c_str()))
        return nullptr;
    cSound* sound = OpenSound(path.c_str(), uint32_t{SOUND_READY} | RES_FULL_PATH | RES_OWN_NAME | RES_QUIET);
    return static_cast<cSoundSample*>(sound);
}

cSoundSample* LoadSampleFromSelector(const T_FILE_SELECTOR* selector)
{
    return OpenSample(JoinPath(selector->folder, selector->fileName));
}
