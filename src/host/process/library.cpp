#include "host/process/library.h"

#include <dlfcn.h>

#include "host/files/files.h"

// The loader's own handle is what the caller holds.
T_HOST_LIBRARY* OpenHostLibrary(const char* path)
{
    return static_cast<T_HOST_LIBRARY*>(dlopen(ToHostPath(path).c_str(), RTLD_NOW | RTLD_LOCAL));
}

void* FindInLibrary(T_HOST_LIBRARY* library, const char* name)
{
    return dlsym(library, name);
}

void CloseHostLibrary(T_HOST_LIBRARY* library)
{
    dlclose(library);
}
