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
    bool     failed;    // a write was lost
};

T_HOST_FILE* OpenHostFile(const char* path, FileMode mode)
{
    const bool writes = mode == FileMode::Write;
    const int  file   = OpenOrdinaryFile(ToHostPath(path), writes ? O_WRONLY | O_CREAT | O_TRUNC : O_RDONLY);
    // From here on the stream owns the descriptor, and fclose closes it, too.
    return file < 0 ? nullptr : new T_HOST_FILE{fdopen(file, writes ? "w" : "r"), 0, false};
}

size_t ReadHostFile(T_HOST_FILE* file, void* out, size_t size)
{
    const size_t count = fread(out, 1, size, file->stream);
    file->position += count;
    return count;
}

size_t WriteHostFile(T_HOST_FILE* file, const void* data, size_t size)
{
    const size_t written = fwrite(data, 1, size, file->stream);
    file->position += written;
    // Stays set, so a loss that no caller noticed still shows in CloseHostFile.
    file->failed |= written != size;
    return written;
}

bool SeekHostFile(T_HOST_FILE* file, uint64_t position)
{
    // After 100 bytes read from the start, going to 100 costs nothing. At the end of the file the
    // seek is made even to the same place, since it clears the stream's end mark.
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
    // Bytes still in the buffer would be missing from fstat's size.
    fflush(file->stream);
    return fstat(fileno(file->stream), &entry) == 0 ? static_cast<uint64_t>(entry.st_size) : 0;
}

bool CloseHostFile(T_HOST_FILE* file)
{
    // Asked before fclose, which frees the stream. fclose writes the last of the buffer and may be
    // the first to meet a full disk.
    const bool complete = !ferror(file->stream) && !file->failed;
    const bool closed   = fclose(file->stream) == 0;
    delete file;
    return complete && closed;
}
