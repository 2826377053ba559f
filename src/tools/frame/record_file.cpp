/*
 * Wraps a record in a resource file: saving puts it behind a header of the given type, and loading
 * hands the bytes behind that header to a callback.
 */
#include "tools/frame/record_file.h"

#include "exec/file/file.h"
#include "exec/resource/resource_file.h"
#include "tools/frame/paths.h"

bool SaveRecord(const char* path, uint16_t type, const cRecordWriter& record)
{
    MakeEntireDirectory(FolderOf(path).c_str());
    T_RFILE* file = ROpen(path, "wh", type, record.Size());
    if (!file)
        return false;
    const bool written = WriteStruct(file, record.Data(), record.Size());
    RClose(file);
    // Read after RClose, so an error while closing counts as well.
    return written && ExecFileError == FILE_OK;
}

bool LoadRecord(const char* path, uint16_t type, const std::function<bool(cByteReader& reader)>& read)
{
    T_RFILE* file = ROpen(path, "rhc", type);
    if (!file)
        return false;
    cByteReader reader(file->data + file->position, BytesLeft(file));
    // The type is compared first, so the callback never sees another type's bytes. It runs before
    // RClose because its reader points into the file's data.
    const bool  loaded = ParseResourceHeader(file->data).type == type && read(reader);
    RClose(file);
    return loaded;
}
