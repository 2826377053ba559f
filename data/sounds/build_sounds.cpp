// Makes the sounds of the installation: build_sounds INSTALLATION DESCRIPTION ...
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "exec/exec.h"
#include "host/files/files.h"
#include "sound/sound_parts.h"
#include "sound/wav_file.h"
#include "synthesis.h"

namespace
{
void SaveSound(const T_SAMPLES& samples, const std::filesystem::path& path)
{
    constexpr double LARGEST_SAMPLE = 32767;

    std::vector<int16_t> data;
    for (const double sample : samples)
        data.push_back(static_cast<int16_t>(std::lround(sample * LARGEST_SAMPLE)));

    const T_SOUND_FORMAT format = {.size = static_cast<uint32_t>(data.size() * sizeof(int16_t)), .rate = FILE_RATE, .frameBytes = 2};
    std::filesystem::create_directories(path.parent_path());
    if (!SaveWav(ToEnginePath(path.c_str()).c_str(), format, reinterpret_cast<const uint8_t*>(data.data())))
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
    AddSoundResources();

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
    KillSoundResources();
    KillExec();
    return result;
}
