// Any bytes as a WAV file and as music that is played to its end.
#include <unistd.h>

#include <fstream>

#include "fuzz_context.h"
#include "sound/ogg_file.h"
#include "sound/wav_file.h"

// The whole music, as a stream reads it.
static void ReadMusic(const char* path)
{
    const std::unique_ptr<cOggFile> ogg = cOggFile::Open(path);
    if (!ogg)
        return;
    uint8_t block[8192];
    for (int i = 0; i < 200 && ogg->Read(block, sizeof(block)) > 0; ++i) {}
    ogg->Rewind();
    ogg->Read(block, sizeof(block));
}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const std::string path = "/dev/shm/fuzz_sounds_" + std::to_string(getpid());

    uint8_t*       input = CopyInput(data, size);
    T_SOUND_FORMAT format;
    if (uint8_t* samples = ReadWav(input, size, "input", &format))
        FreeMem(samples);
    FreeMem(input);

    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    ReadMusic(ToEnginePath(path.c_str()).c_str());
    return 0;
}
