// Shared libraries that are loaded by path at run time.
#pragma once

#include <string>

struct T_HOST_LIBRARY;

T_HOST_LIBRARY* OpenHostLibrary(const char* path);      // engine path; null when it can't be loaded
void*           FindInLibrary(T_HOST_LIBRARY* library, const char* name);
std::string     GetLibraryFailure();                    // why the last of these two gave null
void            CloseHostLibrary(T_HOST_LIBRARY* library);

std::string GetProgramFolder();         // engine path of the folder that the running program's file lies in
