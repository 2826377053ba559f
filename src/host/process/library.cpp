/*
 * Loads shared libraries through the system's loader and finds the program's own folder,
 * translating between engine and host paths.
 */
#include "host/process/library.h"

#include <dlfcn.h>

#include <filesystem>

#include "host/files/files.h"

// The loader's own handle is what the caller holds.
T_HOST_LIBRARY* OpenHostLibrary(const char* path)
{
    // RTLD_NOW makes a missing symbol fail here instead of at its first call.
    return static_cast<T_HOST_LIBRARY*>(dlopen(ToHostPath(path).c_str(), RTLD_NOW | RTLD_LOCAL));
}

void* FindInLibrary(T_HOST_LIBRARY* library, const char* name)
{
    return dlsym(library, name);
}

std::string GetLibraryFailure()
{
    const char* reason = dlerror();
    return reason ? reason : "";
}

void CloseHostLibrary(T_HOST_LIBRARY* library)
{
    dlclose(library);
}

std::string GetProgramFolder()
{
    std::error_code error;
    // With an error code to fill, an unreadable link gives an empty path, not an exception.
    return ToEnginePath(std::filesystem::read_symlink("/proc/self/exe", error).parent_path().c_str());
}
