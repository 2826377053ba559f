#include "host/audio/audio.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <strings.h>

#include <algorithm>

namespace
{
AudioMachine machine = AudioMachine::Real;
ALCdevice*   device;
ALCcontext*  context;

template <class Function>
Function DeviceFunction(const char* name)
{
    return reinterpret_cast<Function>(alcGetProcAddress(nullptr, name));
}

void AddName(std::vector<std::string>* names, const char* name)
{
    const auto isSame = [name](const std::string& other) { return strcasecmp(other.c_str(), name) == 0; };
    if (name && *name && std::none_of(names->begin(), names->end(), isSame))
        names->push_back(name);
}

// The library gives one text after the other, with an empty one behind the last.
std::vector<std::string> ListNames(ALCenum preferred, ALCenum all)
{
    std::vector<std::string> names;
    if (machine != AudioMachine::Real)
        return names;
    AddName(&names, alcGetString(nullptr, preferred));
    for (const char* name = alcGetString(nullptr, all); name && *name; name += std::string(name).size() + 1)
        AddName(&names, name);
    return names;
}

ALCdevice* OpenDevice(const char* name)
{
    switch (machine)
    {
    case AudioMachine::Loopback:    return DeviceFunction<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
    case AudioMachine::WithoutCard: return nullptr;
    default:                        return alcOpenDevice(name);
    }
}

ALCcontext* CreateContext()
{
    static constexpr ALCint CARD[]     = {ALC_SYNC, ALC_TRUE, 0};
    static constexpr ALCint LOOPBACK[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                                          ALC_FREQUENCY, LOOPBACK_RATE, 0};
    return alcCreateContext(device, machine == AudioMachine::Loopback ? LOOPBACK : CARD);
}
}

std::vector<std::string> ListAudioOutputs()
{
    return ListNames(ALC_DEFAULT_ALL_DEVICES_SPECIFIER, ALC_ALL_DEVICES_SPECIFIER);
}

std::vector<std::string> ListAudioInputs()
{
    return ListNames(ALC_CAPTURE_DEFAULT_DEVICE_SPECIFIER, ALC_CAPTURE_DEVICE_SPECIFIER);
}

AudioOpen OpenAudioOutput(const char* name)
{
    device = OpenDevice(name);
    if (!device)
        return AudioOpen::NoDevice;
    context = CreateContext();
    if (context && alcMakeContextCurrent(context))
        return AudioOpen::Good;
    CloseAudioOutput();
    return AudioOpen::NoContext;
}

void CloseAudioOutput()
{
    alcMakeContextCurrent(nullptr);
    if (context)
        alcDestroyContext(context);
    if (device)
        alcCloseDevice(device);
    context = nullptr;
    device  = nullptr;
}

bool IsAudioOutputOpen()
{
    return context != nullptr;
}

std::string GetAudioOutputName()
{
    const char* name = device ? alcGetString(device, ALC_ALL_DEVICES_SPECIFIER) : nullptr;
    return name ? name : "";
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

void RenderAudio(float* frames, uint32_t count)
{
    static const auto render = DeviceFunction<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    render(device, frames, static_cast<ALCsizei>(count));
}
