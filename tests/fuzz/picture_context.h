// The 2D layer without a screen, and a file that each input is written to.
#pragma once

#include <string>

#include "fuzz_context.h"
#include "picasso/display/device.h"
#include "picasso/picasso.h"

inline std::string InputPath(const char* extension)
{
    return ToEnginePath(ScratchPath(extension).c_str());
}

inline void StartPictures()
{
    StartFuzzing();
    DeviceBackend = DisplayBackend::Null;
    InitPicasso(nullptr);
    OpenDisplay(0, true, 0, 0, 0, 0);
    InitImageFormats();
}
