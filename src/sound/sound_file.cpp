/*
 * Picks the reader or writer for a sound by its file extension. LoadSound sets ExecFileError to a
 * failure first and to FILE_OK once it has a sound, so a reason set on the way survives a failed
 * load.
 */
#include "sound/sound_file.h"

#include <string>

#include "exec/core/text.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "sound/sound_errors.h"
#include "sound/sound_sample.h"
#include "sound/sound_stream.h"
#include "sound/wav_file.h"

static std::string CapitalExtension(const char* path)
{
    std::string extension = path;
    GetExtension(extension.data(), path);
    // Cuts the string at its terminator; with the path's length kept, the comparison with "WAV" in
    // SaveSound would fail.
    return extension.c_str();
}

static cSound* LoadWav(const char* path)
{
    uint8_t* file = LoadFile(path, ExecCryptMode);
    if (!file)
    {
        ExecFileError = FILE_NOT_READ;
        return nullptr;
    }
    T_SOUND_FORMAT format;
    uint8_t*       data = ReadWav(file, GetLoadFileSize(), path, &format);
    // The file goes before the data is used, so ReadWav must return a block of its own.
    FreeMem(file);
    ExecFileError = SOUND_NOT_LOADED;
    return data ? new cSoundSample(format, data) : nullptr;
}

cSound* LoadSound(const char* path)
{
    const std::string extension = CapitalExtension(path);
    ExecFileError               = SOUND_NOT_LOADED;

    cSound* sound = nullptr;
    if (extension.starts_with("OGG"))
        sound = cSoundStream::Open(path);
    else if (extension.starts_with("WAV"))
        sound = LoadWav(path);
    if (sound)
        ExecFileError = FILE_OK;
    return sound;
}

bool SaveSound(const cSound* sound)
{
    // A stream, a null sound and a sample without data all end as null data and aren't saved.
    const cSoundSample* sample = dynamic_cast<const cSoundSample*>(sound);
    const uint8_t*      data   = sample ? sample->GetData() : nullptr;
    if (!data)
        return false;
    const std::string extension = CapitalExtension(sound->name);
    if (extension == "WAV")
        return SaveWav(sound->name, sound->GetFormat(), data);
    return extension == "RAW" && SaveFile(sound->name, data, sound->GetFormat().size) == FILE_OK;
}
