// Makes the sounds and the music of the installation: build_sounds INSTALLATION FILE.sounds ... FILE.music ...
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <future>
#include <iterator>
#include <stdexcept>
#include <vector>

#include "exec/exec.h"
#include "host/files/files.h"
#include "music.h"
#include "ogg_writer.h"
#include "sound/sound_internal.h"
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

    // One channel of 16 bits makes a frame of 2 bytes, and the size counts bytes: 1000 samples
    // give 2000.
    const T_SOUND_FORMAT format = {.size = static_cast<uint32_t>(data.size() * sizeof(int16_t)), .rate = FILE_RATE, .frameBytes = 2};
    std::filesystem::create_directories(path.parent_path());
    if (!SaveWav(ToEnginePath(path.c_str()).c_str(), format, reinterpret_cast<const uint8_t*>(data.data())))
        throw std::runtime_error("can't write " + path.string());
}

// Runs on a thread of its own for each piece. It shares the instruments with the other threads, so
// it may only read them; what it makes goes back as a value.
std::vector<uint8_t> MakeMusic(const T_PIECE& piece, const std::vector<T_SOUND>& instruments)
{
    constexpr float QUALITY = 0.3f;

    const T_STEREO music = PlayPiece(piece, instruments);
    return EncodeOgg({{music.left.begin(), music.left.end()}, {music.right.begin(), music.right.end()}}, FILE_RATE, QUALITY);
}

void SaveMusic(const std::vector<uint8_t>& file, const std::filesystem::path& path)
{
    std::filesystem::create_directories(path.parent_path());
    if (SaveFile(ToEnginePath(path.c_str()).c_str(), file.data(), file.size()) != FILE_OK)
        throw std::runtime_error("can't write " + path.string());
}

// A mistake in one sound is reported with its name.
template <class Function>
void Build(const std::string& name, Function build)
{
    try
    {
        build();
    }
    catch (const std::exception& failure)
    {
        throw std::runtime_error(name + ": " + failure.what());
    }
}

void BuildSound(const T_SOUND& sound, const std::filesystem::path& installation)
{
    // A sound without a folder gets no file, but it stays in the list that BuildMusic receives and
    // can serve as an instrument there.
    if (sound.folders.empty())
        return;
    const T_SAMPLES samples = MakeSound(sound);
    for (const std::string& folder : sound.folders)
        SaveSound(samples, installation / folder / (sound.name + ".wav"));
}

// A piece takes its time, so that all are made at once.
void BuildMusic(const std::vector<T_PIECE>& pieces, const std::vector<T_SOUND>& instruments, const std::filesystem::path& installation)
{
    // Files stand in the order of the pieces, so that one index finds both. If saving one throws,
    // the destructors of the remaining futures wait for their threads, which therefore never
    // outlive the pieces and instruments they refer to.
    std::vector<std::future<std::vector<uint8_t>>> files;
    // Without std::cref each thread would get copies of its piece and of all instruments.
    for (const T_PIECE& piece : pieces)
        files.push_back(std::async(std::launch::async, MakeMusic, std::cref(piece), std::cref(instruments)));
    // What MakeMusic throws on its thread comes out of get() here, inside Build, and so gets the
    // piece's name. Files are written one after the other, in this thread.
    for (size_t i = 0; i < pieces.size(); ++i)
        Build(pieces[i].name, [&] { SaveMusic(files[i].get(), installation / pieces[i].folder / (pieces[i].name + ".ogg")); });
}

void BuildAll(const std::filesystem::path& installation, const std::vector<std::filesystem::path>& files)
{
    std::vector<T_SOUND> sounds;
    std::vector<T_PIECE> pieces;
    for (const std::filesystem::path& file : files)
    {
        // Only the extension decides: whatever isn't ".music" is read as a description of sounds.
        if (file.extension() == ".music")
            std::ranges::move(ReadMusic(file), std::back_inserter(pieces));
        else
            std::ranges::move(ReadDescription(file), std::back_inserter(sounds));
    }
    // All files are read by now, so a piece can use instruments from a file that stands behind its
    // own on the command line.
    for (const T_SOUND& sound : sounds)
        Build(sound.name, [&] { BuildSound(sound, installation); });
    BuildMusic(pieces, sounds, installation);
}
}

int main(int count, char** words)
{
    const T_EXEC_INIT options = {.mainMemory = 32 << 20, .debugMemory = 1 << 20};
    // Needs the installation and at least one file to build from.
    if (count < 3 || !InitExec(&options))
        return EXIT_FAILURE;
    AddSoundResources();

    int result = EXIT_SUCCESS;
    try
    {
        BuildAll(std::filesystem::absolute(words[1]), {words + 2, words + count});
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_sounds: %s\n", failure.what());
        result = EXIT_FAILURE;
    }
    // Reached after a failure too, since the exception ends above. The sound goes before the
    // memory it was set up after.
    KillSoundResources();
    KillExec();
    return result;
}
