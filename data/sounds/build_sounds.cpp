// Makes the sounds of the installation: build_sounds INSTALLATION DESCRIPTION ...
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "exec/exec.h"
#include "host/audio/audio.h"
#include "host/files/files.h"
#include "sound/sound.h"
#include "synthesis.h"

namespace
{
void SaveSound(const T_SAMPLES& samples, const std::filesystem::path& path)
{
    constexpr double LARGEST_SAMPLE = 32767;

    const uint32_t size        = static_cast<uint32_t>(samples.size() * sizeof(int16_t));
    T_SOUND_DESC   description = {{.size = size, .rate = FILE_RATE, .frameBytes = 2}, static_cast<uint8_t*>(AllocMem(size))};
    for (size_t i = 0; i < samples.size(); ++i)
        reinterpret_cast<int16_t*>(description.data)[i] = static_cast<int16_t>(std::lround(samples[i] * LARGEST_SAMPLE));

    std::filesystem::create_directories(path.parent_path());
    T_RESOURCE* resource = CreateResource(&SoundManager.sounds, path.stem().c_str(), &description, 0);
    const bool  saved    = SaveResourceAs(resource, ToEnginePath(path.c_str()).c_str()) != 0;
    RemoveResource(resource);
    if (!saved)
        throw std::runtime_error("can't write " + path.string());
}

void BuildSounds(const std::filesystem::path& installation, const std::string& description)
{
    for (const T_SOUND& sound : ReadDescription(description))
    {
        try
        {
            const T_SAMPLES samples = MakeSound(sound);
            for (const std::string& folder : sound.folders)
                SaveSound(samples, installation / folder / (sound.name + ".wav"));
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(sound.name + ": " + failure.what());
        }
    }
}
}

int main(int count, char** words)
{
    const T_EXEC_INIT options = {.mainMemory = 32 << 20, .debugMemory = 1 << 20};
    if (count < 3 || !InitExec(&options))
        return EXIT_FAILURE;
    SetAudioMachine(AudioMachine::Loopback);
    InitSoundSystem(0, 0);

    int result = EXIT_SUCCESS;
    try
    {
        for (char** description = words + 2; description < words + count; ++description)
            BuildSounds(std::filesystem::absolute(words[1]), *description);
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_sounds: %s\n", failure.what());
        result = EXIT_FAILURE;
    }
    KillSoundSystem();
    KillExec();
    return result;
}
