/*
 * Writes nested chunks whose headers need sizes that are known only at their end. Writer carries
 * the sizes from the measuring pass to the writing pass by chunk number, so both must start the
 * same chunks in the same order. The writing pass fills a file beside the target, which takes the
 * target's place only if the sizes held and closing succeeded.
 */
#include "vision/file/chunk_file.h"

#include <string>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "host/files/files.h"

namespace
{
struct T_OPEN_CHUNK
{
    size_t   number;                // in the order in which the chunks start
    uint32_t start;                 // position of the header
};

struct T_CHUNK_WRITER
{
    std::vector<uint32_t>     sizes;        // measured, by number
    std::vector<T_OPEN_CHUNK> open;         // outermost first
    size_t                    started;
    bool                      failed;
    std::string               target;
};
T_CHUNK_WRITER Writer;

bool IsMeasuring(const T_RFILE* file)
{
    return file->flags & RFILE_COUNT_ONLY;
}

void WriteHeader(T_RFILE* file, uint16_t tag, uint32_t size)
{
    WriteStruct(file, &tag, sizeof(tag));
    WriteStruct(file, &size, sizeof(size));
}
}

T_RFILE* OpenChunkFile(const char* path, const char* mode, uint32_t bufferSize)
{
    const std::string beside = std::string(path) + ".new";
    T_RFILE* file = ROpen(beside.c_str(), mode, 0, bufferSize);
    if (!file)
    {
        myprintf(0, "Could not write %s", path);
        return nullptr;
    }
    // Only measuring starts afresh: the writing pass lives on the sizes found before.
    if (IsMeasuring(file))
        Writer.sizes.clear();
    Writer.open.clear();
    Writer.started = 0;
    Writer.failed = false;
    Writer.target = path;
    return file;
}

uint32_t StartChunk(T_RFILE* file, uint16_t tag)
{
    if (IsMeasuring(file))
        Writer.sizes.push_back(0);
    const size_t number = Writer.started++;
    Writer.open.push_back({number, file->position});
    WriteHeader(file, tag, number < Writer.sizes.size() ? Writer.sizes[number] : 0);
    return file->position;
}

bool EndChunk(T_RFILE* file)
{
    // Needs an open chunk, and closes the innermost.
    const T_OPEN_CHUNK chunk = Writer.open.back();
    Writer.open.pop_back();
    // Counted from the header on: a chunk with one 4-byte value has the size 6 + 4 = 10.
    const uint32_t size = file->position - chunk.start;
    if (IsMeasuring(file))
    {
        Writer.sizes[chunk.number] = size;
        return true;
    }
    // A chunk that measuring didn't meet counts as 0 here, so it fails as too large.
    const uint32_t measured = chunk.number < Writer.sizes.size() ? Writer.sizes[chunk.number] : 0;
    if (size == measured)
        return true;
    Writer.failed = true;
    if (size < measured)
        ENGINE_FAULT("Chunck size not reached : %s", Writer.target.c_str());
    else
        ENGINE_FAULT("Chunck size superseded : %s", Writer.target.c_str());
    return false;
}

void WriteEmptyChunk(T_RFILE* file, uint16_t tag)
{
    // Takes no number, as its size is known at once, and must not be ended with EndChunk.
    WriteHeader(file, tag, CHUNK_HEADER_SIZE);
}

uint32_t GetChunkFileSize()
{
    return Writer.sizes.empty() ? 0 : Writer.sizes[0];
}

bool CloseChunkFile(T_RFILE* file)
{
    // Flags and path are read before RClose, which ends the use of the file.
    const bool        measured = IsMeasuring(file);
    const std::string beside = file->path;
    ExecFileError = FILE_OK;
    RClose(file);
    if (measured)
        return true;

    Writer.sizes = {};
    if (!Writer.failed && ExecFileError == FILE_OK && FinishWholeFile(beside.c_str(), Writer.target.c_str()))
        return true;
    myprintf(0, "%s was not saved", Writer.target.c_str());
    DeleteHostFile(beside.c_str());
    return false;
}
