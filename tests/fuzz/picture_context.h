// The 2D layer without a screen, and a file that each input is written to.
#pragma once

#include <unistd.h>

#include <string>

#include "fuzz_context.h"
#include "picasso/display/device.h"
#include "picasso/picasso.h"

inline std::string InputPath(const char* extension)
{
    return ToEnginePath((std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + extension)).c_str());
}

inline void StartPictures()
{
    StartFuzzing();
    DeviceBackend = DisplayBackend::Null;
    InitPicasso(nullptr);
    OpenDisplay(0, true, 0, 0, 0, 0);
    InitImageFormats();
}
