// RIFF chunk files: "RIFF", the size of all that follows, the resource type's tag, then the chunks.
#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"

namespace
{
constexpr uint32_t CHUNK_HEADER_SIZE = 8;
constexpr uint32_t MOST_LEVELS       = 16;      // chunks within chunks

constexpr uint32_t ChunkId(char a, char b, char c, char d)
{
    return uint32_t(a) | uint32_t(b) << 8 | uint32_t(c) << 16 | uint32_t(d) << 24;
}

// Attached to a file that is being written.
struct T_CHUNK_STATE
{
    uint32_t start;         // file position at the open
    uint32_t expected;      // bytes that the file will hold
};

T_CHUNK_STATE* ChunkState(T_RFILE* file)
{
    return static_cast<T_CHUNK_STATE*>(file->attached);
}

void WriteChunkHeader(T_RFILE* file, uint32_t id, uint32_t size)
{
    WriteStruct(file, &id, sizeof(id));
    WriteStruct(file, &size, sizeof(size));
}

struct T_RIFF_WALK
{
    const uint8_t*  data;
    size_t          length;
    T_RIFF_FUNCTION function;
    void*           user;
};

// Moves the position behind the chunk and those inside it. False aborts the walk.
bool ParseChunk(const T_RIFF_WALK& walk, size_t* position, uint32_t level)
{
    cByteReader reader(walk.data, walk.length);
    reader.Seek(*position);
    const uint32_t id   = reader.Read<uint32_t>();
    const uint32_t size = reader.Read<uint32_t>();
    if (!reader.Good() || size > reader.Left() || level == MOST_LEVELS)
        return false;

    const uint32_t used = walk.function(id, size, walk.data + reader.Position(), walk.user);
    if (used == T_RIFF_ABORT || used > reader.Left())
        return false;

    const size_t end = reader.Position() + size;
    *position        = reader.Position() + used;
    while (*position < end)
    {
        // Other programs fill up odd sizes with a zero byte. No id begins with one.
        if (walk.data[*position] == 0)
            ++*position;
        else if (!ParseChunk(walk, position, level + 1))
            return false;
    }
    return true;
}
}

T_RFILE* OpenIffFile(const char* path, const char* mode, const T_IFF_INIT* init)
{
    const uint32_t size = init->dataSize + init->chunkCount * CHUNK_HEADER_SIZE;
    T_RFILE*       file = ROpen(path, mode, init->type, size + CHUNK_HEADER_SIZE);
    if (!file)
        return nullptr;

    T_CHUNK_STATE* state = AllocRecord<T_CHUNK_STATE>();
    file->attached       = state;
    state->start         = file->position;
    state->expected      = init->dataSize + CHUNK_HEADER_SIZE;
    WriteChunkHeader(file, ChunkId('R', 'I', 'F', 'F'), size);

    const T_RESOURCE_HANDLER* handler = GetResourceHandler(init->type);
    const uint32_t            tag     = handler ? handler->tag : 0;
    WriteStruct(file, &tag, sizeof(tag));
    return file;
}

uint32_t StartIffChunk(T_RFILE* file, uint32_t id, uint32_t size)
{
    WriteChunkHeader(file, id, size);
    ChunkState(file)->expected += CHUNK_HEADER_SIZE;
    return file->position;
}

bool CheckIffChunk(T_RFILE* file)
{
    const T_CHUNK_STATE* state   = ChunkState(file);
    const uint32_t       written = file->position - state->start;
    if (written < state->expected)
        ENGINE_FAULT("IFF Chunck size not reached : %s", file->path);
    if (written > state->expected)
        ENGINE_FAULT("IFF Chunck size superseded : %s", file->path);
    return written == state->expected;
}

bool CloseIffFile(T_RFILE* file)
{
    const bool complete = CheckIffChunk(file);
    RClose(file);
    return complete;
}

bool ParseRiffChunks(const void* data, size_t length, T_RIFF_FUNCTION function, void* user)
{
    size_t position = 0;
    return ParseChunk({static_cast<const uint8_t*>(data), length, function, user}, &position, 0);
}
