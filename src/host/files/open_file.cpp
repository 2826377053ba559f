// Buffered files.
#include <fcntl.h>
#include <sys/stat.h>

#include <cstdio>

#include "host/files/files.h"
#include "host/files/ordinary_file.h"

struct T_HOST_FILE
{
    FILE*    stream;
    uint64_t position;  // of the next byte; the stream's seek writes its buffer out, so it is called only to go elsewhere
    bool     wrote;     // the last call was a write: reading on needs a seek between
    bool     failed;    // a write was lost
};

namespace
{
struct T_MODE
{
    int         flags;
    const char* stream;
};

T_MODE ModeOf(FileMode mode)
{
    switch (mode)
    {
    case FileMode::Read:      break;
    case FileMode::Write:     return {O_WRONLY | O_CREAT | O_TRUNC, "w"};
    case FileMode::ReadWrite: return {O_RDWR, "r+"};
    case FileMode::Append:    return {O_WRONLY | O_CREAT | O_APPEND, "a"};
    }
    return {O_RDONLY, "r"};
}

// A stream that changes between reading and writing must be positioned first.
void TurnTo(T_HOST_FILE* file, bool writing)
{
    if (file->wrote != writing)
        fseeko(file->stream, 0, SEEK_CUR);
    file->wrote = writing;
}
}

T_HOST_FILE* OpenHostFile(const char* path, FileMode mode)
{
    const T_MODE how  = ModeOf(mode);
    const int    file = OpenOrdinaryFile(ToHostPath(path), how.flags);
    if (file < 0)
        return nullptr;
    FILE* stream = fdopen(file, how.stream);
    return new T_HOST_FILE{stream, 0, mode == FileMode::Write || mode == FileMode::Append, false};
}

size_t ReadHostFile(T_HOST_FILE* file, void* out, size_t size)
{
    TurnTo(file, false);
    const size_t count = fread(out, 1, size, file->stream);
    file->position += count;
    return count;
}

size_t WriteHostFile(T_HOST_FILE* file, const void* data, size_t size)
{
    TurnTo(file, true);
    const size_t written = fwrite(data, 1, size, file->stream);
    file->position += written;
    file->failed |= written != size;
    return written;
}

bool SeekHostFile(T_HOST_FILE* file, uint64_t position)
{
    if (position == file->position && !feof(file->stream))
        return true;
    const bool moved = fseeko(file->stream, static_cast<off_t>(position), SEEK_SET) == 0;
    if (moved)
        file->position = position;
    return moved;
}

uint64_t GetHostFileSize(T_HOST_FILE* file)
{
    struct stat entry;
    if (file->wrote)
        fflush(file->stream);
    return fstat(fileno(file->stream), &entry) == 0 ? static_cast<uint64_t>(entry.st_size) : 0;
}

bool CloseHostFile(T_HOST_FILE* file)
{
    const bool complete = !ferror(file->stream) && !file->failed;
    const bool closed   = fclose(file->stream) == 0;
    delete file;
    return complete && closed;
}
