/*
 * Decodes Ogg Vorbis with vorbisfile, which reaches the file through the callbacks here and hands
 * them the T_OGG_DECODER as data. Open returns a complete object or null; Read then gives PCM
 * until 0, and Rewind starts over. File handle and decoder share one position, so nothing else may
 * move the handle.
 */
#include "sound/ogg_file.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <cstdio>

#include "exec/core/log.h"
#include "host/files/files.h"

struct T_OGG_DECODER
{
    OggVorbis_File vorbis;
    T_HOST_FILE*   file;
    // TellBytes answers from this without asking the file, so it must follow reads and seeks.
    uint64_t       position;        // of the next byte
};

namespace
{
constexpr int SAMPLE_BYTES = 2;
constexpr int IS_SIGNED    = 1;
}

// --- How the decoder reaches the file

static size_t ReadBytes(void* out, size_t size, size_t count, void* data)
{
    T_OGG_DECODER* decoder = static_cast<T_OGG_DECODER*>(data);
    const size_t   read    = ReadHostFile(decoder->file, out, size * count);
    decoder->position += read;
    return read / size;
}

static int SeekBytes(void* data, ogg_int64_t offset, int whence)
{
    T_OGG_DECODER* decoder = static_cast<T_OGG_DECODER*>(data);
    // From the end, an offset of -100 in a file of 1000 bytes leads to 900. A target below 0 is
    // refused before the cast would make it huge.
    const int64_t  start   = whence == SEEK_CUR   ? static_cast<int64_t>(decoder->position)
                             : whence == SEEK_END ? static_cast<int64_t>(GetHostFileSize(decoder->file))
                                                  : 0;
    if (start + offset < 0 || !SeekHostFile(decoder->file, static_cast<uint64_t>(start + offset)))
        return -1;
    decoder->position = static_cast<uint64_t>(start + offset);
    return 0;
}

static long TellBytes(void* data)
{
    return static_cast<long>(static_cast<T_OGG_DECODER*>(data)->position);
}

// A file may be several pieces of music in a row, each with a format of its own.
static bool HasOnePlayableFormat(OggVorbis_File* vorbis)
{
    const vorbis_info* first = ov_info(vorbis, 0);
    if (!first || first->channels < 1 || first->channels > 2 || first->rate < 1)
        return false;
    // GetRate and GetChannels ask link 0 alone and Read ignores which link it got, so a later link
    // in another format would play wrongly.
    for (int i = 1; i < ov_streams(vorbis); ++i)
    {
        const vorbis_info* next = ov_info(vorbis, i);
        if (next->channels != first->channels || next->rate != first->rate)
            return false;
    }
    return true;
}

// make_unique zeroes the decoder, so the destructor can run ov_clear and test the file even if
// Open gave up early.
cOggFile::cOggFile(const char* path) : m_path(path), m_decoder(std::make_unique<T_OGG_DECODER>()) {}

cOggFile::~cOggFile()
{
    ov_clear(&m_decoder->vorbis);
    if (m_decoder->file)
        CloseHostFile(m_decoder->file);
}

std::unique_ptr<cOggFile> cOggFile::Open(const char* path)
{
    // No close callback: ov_clear leaves the file open, and the destructor closes it once, whether
    // or not the open worked.
    static constexpr ov_callbacks FILE_CALLS = {ReadBytes, SeekBytes, nullptr, TellBytes};

    std::unique_ptr<cOggFile> ogg(new cOggFile(path));
    T_OGG_DECODER*            decoder = ogg->m_decoder.get();
    decoder->file                     = OpenHostFile(path, FileMode::Read);
    if (!decoder->file)
        return nullptr;
    if (ov_open_callbacks(decoder, &decoder->vorbis, nullptr, 0, FILE_CALLS) != 0)
    {
        myprintf(0, "Input does not appear to be an Ogg bitstream.\n");
        return nullptr;
    }
    if (!HasOnePlayableFormat(&decoder->vorbis))
    {
        myprintf(0, "Music has one or two channels and one rate: %s", path);
        return nullptr;
    }
    return ogg;
}

uint32_t cOggFile::GetRate() const
{
    return static_cast<uint32_t>(ov_info(&m_decoder->vorbis, 0)->rate);
}

uint32_t cOggFile::GetChannels() const
{
    return static_cast<uint32_t>(ov_info(&m_decoder->vorbis, 0)->channels);
}

// ov_read may give less than asked for long before the end, so a full buffer can take several
// calls. Errors come back as 0 too, like the end.
uint32_t cOggFile::Read(uint8_t* data, uint32_t size)
{
    int  link;
    long read;
    do
        read = ov_read(&m_decoder->vorbis, reinterpret_cast<char*>(data), static_cast<int>(size), 0, SAMPLE_BYTES, IS_SIGNED, &link);
    while (read == OV_HOLE);        // a gap in the data: what follows it is sound
    return read > 0 ? static_cast<uint32_t>(read) : 0;
}

bool cOggFile::Rewind()
{
    return ov_raw_seek(&m_decoder->vorbis, 0) == 0;         // the search for a sample doesn't end in every damaged file
}
