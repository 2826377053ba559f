// Saving resources through their handlers.
#include <string>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"
#include "exec/resource/resource_path.h"

// The handler finds the path in the resource's name.
static uintptr_t SaveUnderPath(T_RESOURCE_HANDLER* handler, T_RESOURCE* resource, const char* path, uint32_t command)
{
    // The path stands in for the name during this one call. The old pointer goes back whatever the
    // result, because the path belongs to the caller and may be gone soon afterwards.
    const char* name       = resource->name;
    resource->name         = path;
    const uintptr_t result = ResourceCommand(handler, command, resource);
    resource->name         = name;
    return result;
}

uintptr_t GenericSave(T_RESOURCE* resource, const char* path, uint32_t flags, uint32_t command)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(resource->type);
    if (!handler)
    {
        ResourceError("Generic Save", path);
        return 0;
    }
    // The string must live until the save returns, since the resource's name points into it
    // meanwhile.
    const std::string target = flags & RES_FULL_PATH ? path : ResourcePath(handler, path, flags);
    return SaveUnderPath(handler, resource, target.c_str(), command);
}

uintptr_t SaveResource(T_RESOURCE* resource)
{
    const T_RESOURCE_HANDLER* handler = FindResourceHandler(resource->type);
    // A file named by the handler is a full path already, so it must not go through ResourcePath.
    if (const char* file = handler && handler->fileOf ? handler->fileOf(resource) : nullptr)
        return SaveResourceAs(resource, file);
    return GenericSave(resource, resource->name, 0, RESOURCE_COMMAND_SAVE);
}

uintptr_t SaveResourceAs(T_RESOURCE* resource, const char* path)
{
    return GenericSave(resource, path, RES_FULL_PATH, RESOURCE_COMMAND_SAVE);
}

uintptr_t SaveResourceSafe(T_RESOURCE* resource, const char* path)
{
    if (!FileExists(path))
        return SaveResourceAs(resource, path);

    // One whole copy exists at every moment: the old file until the new one lies beside it, that one until the end.
    const std::string copy = std::string(path) + ".tmp";
    // Cleared first, because the tests below go by this variable and an error left from earlier
    // would look like a failed save.
    ExecFileError          = FILE_OK;
    uintptr_t result       = SaveResourceAs(resource, copy.c_str());
    if (ExecFileError == FILE_OK)
        result = SaveResourceAs(resource, path);
    // When the second save fails, the return comes before RemoveFile, so the whole copy stays on
    // disk under path plus ".tmp".
    if (ExecFileError != FILE_OK)
        return 0;
    RemoveFile(copy.c_str());
    return result;
}

uint16_t GetResourceFileVersion(const char* path)
{
    T_RFILE* file = ROpen(path, "rp");
    if (!file)
        return 0;
    uint8_t    bytes[RESOURCE_HEADER_SIZE];
    const bool read = ReadStruct(file, bytes, sizeof(bytes));
    RClose(file);
    // A version of 0 can also come from the header itself; this error marks the header that was
    // too short.
    if (!read)
        ExecFileError = FILE_NOT_READ;
    return read ? ParseResourceHeader(bytes).version : 0;
}
