// What every fuzz program stands on: the resource and script systems without an installation, and no message boxes.
#pragma once

#include <unistd.h>

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "exec/exec.h"
#include "host/files/files.h"
#include "host/process/process.h"

inline void StartFuzzing()
{
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return MessageAnswer::Cancel; });
    SetPrintfPipe([](const char*) {});
    InitResources(ToEnginePath(std::filesystem::temp_directory_path().c_str()).c_str());
    InitScripts();
}

// A file or folder that no other run uses.
inline std::filesystem::path ScratchPath(const std::string& ending)
{
    return std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + ending);
}

// The input as a block of its own, so that a read past its end is seen.
inline uint8_t* CopyInput(const uint8_t* data, size_t size)
{
    uint8_t* copy = static_cast<uint8_t*>(AllocMem(size));
    if (size > 0)
        memcpy(copy, data, size);
    return copy;
}
