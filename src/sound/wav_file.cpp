/*
 * Turns WAV files into 16-bit mono samples and writes 16-bit samples back as WAV. For reading, a
 * callback collects the format and the place of the samples while the chunks are parsed; only then
 * are the values checked and the samples converted, as the conversion relies on that check. The
 * collected data pointer leads into the caller's file content, so nothing is copied before the
 * output is allocated.
 */
#include "sound/wav_file.h"

#include <algorithm>
#include <iterator>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"

namespace
{
// Packs the first letter into the lowest byte, as a little-endian read of the four letters gives
// it: "RIFF" becomes 0x46464952.
constexpr uint32_t Id(const char (&name)[5])
{
    return uint32_t(name[0]) | uint32_t(name[1]) << 8 | uint32_t(name[2]) << 16 | uint32_t(name[3]) << 24;
}

// Chunks that say nothing about how the file sounds.
constexpr uint32_t SKIPPED[] = {Id("PAD "), Id("cue "), Id("ICRD"), Id("IENG"), Id("ISFT"), Id("LIST"), Id("fact"),
                                Id("note"), Id("labl"), Id("smpl"), Id("plst"), Id("inst"), Id("ltxt")};

constexpr uint32_t FORMAT_SIZE       = 16;      // of the "fmt " chunk; some programs write more behind it
constexpr uint16_t FORMAT_PCM        = 1;
constexpr uint16_t FORMAT_EXTENSIBLE = 0xFFFE;

struct T_WAV
{
    uint16_t tag;
    uint16_t channels;
    uint32_t rate;
    uint16_t blockAlign;        // bytes of a frame
    uint16_t bits;
    const uint8_t* data;
    uint32_t       size;
    uint32_t       unknownChunk;    // its id, where one ended the reading
};

void ReadFormat(T_WAV* wav, const uint8_t* payload, uint32_t size)
{
    cByteReader reader(payload, size);
    wav->tag      = reader.Read<uint16_t>();
    wav->channels = reader.Read<uint16_t>();
    wav->rate     = reader.Read<uint32_t>();
    reader.Skip(sizeof(uint32_t));              // bytes a second
    wav->blockAlign = reader.Read<uint16_t>();
    wav->bits       = reader.Read<uint16_t>();
}

// Returns how much of the payload is done with. For "RIFF" that is only the form type, so that the
// parsing goes on with the chunks inside it; the others are passed over whole. An id that is
// neither used nor listed in SKIPPED ends the reading and is kept for the log.
uint32_t ReadChunk(uint32_t id, uint32_t size, const uint8_t* payload, void* user)
{
    constexpr uint32_t FORM_SIZE = sizeof(uint32_t);

    T_WAV* wav = static_cast<T_WAV*>(user);
    switch (id)
    {
    case Id("RIFF"):
        return size >= FORM_SIZE && cByteReader(payload, size).Read<uint32_t>() == Id("WAVE") ? FORM_SIZE : T_RIFF_ABORT;
    case Id("fmt "):
        ReadFormat(wav, payload, size);
        return size;
    case Id("data"):
        wav->data = payload;
        wav->size = size;
        return size;
    default:
        if (std::find(std::begin(SKIPPED), std::end(SKIPPED), id) != std::end(SKIPPED))
            return size;
        wav->unknownChunk = id;
        return T_RIFF_ABORT;
    }
}

bool IsPlayable(const T_WAV& wav)
{
    // A missing "fmt " chunk leaves the tag at 0, and missing data the size at 0, so both fail
    // here. The block size must match, 2 * 16 / 8 = 4 for 16-bit stereo, which also keeps it from
    // being 0 when ReadWav divides by it.
    return (wav.tag == FORMAT_PCM || wav.tag == FORMAT_EXTENSIBLE) && (wav.channels == 1 || wav.channels == 2) &&
           (wav.bits == 8 || wav.bits == 16) && wav.blockAlign == wav.channels * wav.bits / 8 && wav.rate > 0 &&
           wav.size >= wav.blockAlign;
}

// The next sample as 16 bits.
int32_t ReadSample(cByteReader* reader, uint16_t bits)
{
    constexpr int32_t MIDDLE_OF_8_BITS = 128;
    // Samples of 8 bits are unsigned with silence at 128: 0 becomes -32768, 128 becomes 0 and 255
    // becomes 32512.
    return bits == 8 ? (reader->Read<uint8_t>() - MIDDLE_OF_8_BITS) * 256 : reader->Read<int16_t>();
}

void ConvertToMono16(const T_WAV& wav, int16_t* out, uint32_t frames)
{
    cByteReader reader(wav.data, wav.size);
    for (uint32_t i = 0; i < frames; ++i)
    {
        const int32_t left = ReadSample(&reader, wav.bits);
        // The sum is taken in 32 bits, so two samples of 32767 make 65534 and then 32767 again,
        // without overflow.
        out[i] = static_cast<int16_t>(wav.channels == 2 ? (left + ReadSample(&reader, wav.bits)) >> 1 : left);
    }
}
}

uint8_t* ReadWav(const uint8_t* file, size_t size, const char* path, T_SOUND_FORMAT* format)
{
    T_WAV wav{};
    if (!ParseRiffChunks(file, size, ReadChunk, &wav))
    {
        if (wav.unknownChunk)
            myprintf(0, "Unknown chunk \"%.4s\" in WAV file: %s", reinterpret_cast<const char*>(&wav.unknownChunk), path);
        else
            myprintf(0, "No WAV file, or cut short of the sizes that it states: %s", path);
        return nullptr;
    }
    if (!IsPlayable(wav))
    {
        myprintf(0, "No WAV of one or two channels with 8 or 16 bits: %s", path);
        return nullptr;
    }
    if (wav.channels == 2)
        myprintf(1, "Converting %s from stereo to mono", path);

    // Rounds down, so an incomplete last frame is dropped: 10 bytes of 16-bit stereo are 2 frames,
    // and 4 bytes of output.
    const uint32_t frames = wav.size / wav.blockAlign;
    *format               = {.size = frames * 2, .rate = wav.rate, .frameBytes = 2};
    uint8_t* data         = static_cast<uint8_t*>(AllocMem(format->size));
    if (data)
        ConvertToMono16(wav, reinterpret_cast<int16_t*>(data), frames);
    return data;
}

bool SaveWav(const char* path, const T_SOUND_FORMAT& format, const uint8_t* data)
{
    constexpr uint32_t FORM_SIZE = sizeof(uint32_t);
    constexpr uint32_t CHUNKS    = 2;

    // The size covers the form type and both payloads. The chunk headers are not in it; just their
    // number is passed along.
    const T_IFF_INIT init = {.type = RESOURCE_SOUND, .dataSize = FORM_SIZE + FORMAT_SIZE + format.size, .chunkCount = CHUNKS};
    T_RFILE*         file = OpenIffFile(path, "w", &init);
    if (!file)
        return false;

    uint8_t     header[FORMAT_SIZE];
    cByteWriter writer(header, sizeof(header));
    // The same order and widths as in ReadFormat: 2 + 2 + 4 + 4 + 2 + 2 bytes fill the 16 of the
    // header, hence the casts. Samples are taken to have 16 bits, so a frame of 4 bytes means 2
    // channels.
    writer.Write(FORMAT_PCM);
    writer.Write(static_cast<uint16_t>(format.frameBytes / 2));
    writer.Write(format.rate);
    writer.Write(format.frameBytes * format.rate);
    writer.Write(static_cast<uint16_t>(format.frameBytes));
    writer.Write(uint16_t{16});

    StartIffChunk(file, Id("fmt "), sizeof(header));
    WriteStruct(file, header, sizeof(header));
    StartIffChunk(file, Id("data"), format.size);
    WriteStruct(file, data, format.size);

    ExecFileError = FILE_OK;
    return CloseIffFile(file) && ExecFileError == FILE_OK;
}
