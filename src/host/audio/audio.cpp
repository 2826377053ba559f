/*
 * Plays OpenAL through a loopback device: the library mixes into memory, and the card's thread
 * fetches the result through RenderAudio. OpenAudioOutput settles the format, makes the device and
 * its context, and starts the card last; CloseAudioOutput takes them down beginning with the card.
 * The functions here share these handles, and a null context means that no output is open.
 * SetAudioMachine swaps the card for a bare loopback or for none, from the next listing or opening
 * on.
 */
#include "host/audio/audio.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <strings.h>

#include <algorithm>

#include "host/audio/card.h"

namespace
{
AudioMachine   machine = AudioMachine::Real;
std::string    cardName;
T_AUDIO_FORMAT format;
ALCdevice*     device;      // mixes into memory
ALCcontext*    context;
void (*finishMix)(const T_AUDIO_BLOCK& block);

template <class Function>
Function DeviceFunction(const char* name)
{
    return reinterpret_cast<Function>(alcGetProcAddress(nullptr, name));
}

// Skips null and empty names and those already there, whatever their case. ListCards puts the
// preferred card first and may name it again among the others; the second is dropped here, so that
// the first place stays its own.
void AddName(std::vector<std::string>* names, const char* name)
{
    const auto isSame = [name](const std::string& other) { return strcasecmp(other.c_str(), name) == 0; };
    if (name && *name && std::none_of(names->begin(), names->end(), isSame))
        names->push_back(name);
}

// Without the limiter, many sounds at once would be cut off at full scale.
ALCcontext* CreateContext()
{
    const ALCint layout       = format.channels == 6 ? ALC_5POINT1_SOFT : ALC_STEREO_SOFT;
    // The mix must have the card's shape, since RenderAudio hands its blocks on unconverted:
    // floats, at the card's rate and channels. The zero ends the list.
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT, layout, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY, static_cast<ALCint>(format.rate), ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    return alcCreateContext(device, attributes);
}
}

std::vector<std::string> ListAudioOutputs()
{
    std::vector<std::string> names;
    for (const std::string& name : machine == AudioMachine::Real ? ListCards() : std::vector<std::string>{})
        AddName(&names, name.c_str());
    return names;
}

std::vector<std::string> ListAudioInputs()
{
    std::vector<std::string> names;
    if (machine != AudioMachine::Real)
        return names;

    // One text after the other, with an empty one behind the last.
    AddName(&names, alcGetString(nullptr, ALC_CAPTURE_DEFAULT_DEVICE_SPECIFIER));
    // Each step goes past the closing zero: a one-letter name moves it on by 2 bytes, a two-letter
    // one by 3.
    for (const char* name = alcGetString(nullptr, ALC_CAPTURE_DEVICE_SPECIFIER); name && *name; name += std::string(name).size() + 1)
        AddName(&names, name);
    return names;
}

AudioOpen OpenAudioOutput(const char* name)
{
    if (machine == AudioMachine::WithoutCard)
        return AudioOpen::NoDevice;
    const bool hasCard = machine == AudioMachine::Real;
    format             = hasCard ? GetCardFormat(name) : T_AUDIO_FORMAT{LOOPBACK_RATE, 2};
    device             = DeviceFunction<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
    context            = device ? CreateContext() : nullptr;
    AudioOpen result   = context && alcMakeContextCurrent(context) ? AudioOpen::Good : AudioOpen::NoContext;
    // The card comes last, since OpenCard lets it ask for samples at once, and RenderAudio then
    // needs the device and its context.
    if (result == AudioOpen::Good && hasCard && !OpenCard(name, format, RenderAudio))
        result = AudioOpen::NoDevice;
    if (result == AudioOpen::Good)
        cardName = name ? name : "Default";
    else
        CloseAudioOutput();
    return result;
}

void CloseAudioOutput()
{
    // The card goes first, because its thread mixes from the device. A context is released before
    // it is destroyed, and destroyed before its device closes. After an opening that failed
    // halfway, what wasn't made is null and skipped.
    CloseCard();
    alcMakeContextCurrent(nullptr);
    if (context)
        alcDestroyContext(context);
    if (device)
        alcCloseDevice(device);
    context = nullptr;
    device  = nullptr;
    cardName.clear();
}

bool IsAudioOutputOpen()
{
    return context != nullptr;
}

std::string GetAudioOutputName()
{
    return cardName;
}

int32_t GetAudioOutputInteger(int32_t attribute)
{
    ALCint value = 0;       // a question that the device doesn't know leaves it
    if (device)
        alcGetIntegerv(device, attribute, 1, &value);
    return value;
}

bool HasAudioInputs()
{
    return device && alcIsExtensionPresent(device, "ALC_EXT_CAPTURE");
}

void SetAudioMachine(AudioMachine newMachine)
{
    machine = newMachine;
}

void SetAudioFinish(void (*finish)(const T_AUDIO_BLOCK& block))
{
    finishMix = finish;
}

void RenderAudio(float* samples, uint32_t frames)
{
    static const auto render = DeviceFunction<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    render(device, samples, static_cast<ALCsizei>(frames));
    if (finishMix)
        finishMix({samples, frames, format.channels, format.rate});
}
