// What a program file for Windows says about itself: names and version, in its version block.
#pragma once

#include <cstdint>
#include <string>

struct T_PROGRAM_INFO
{
    std::string productName;        // empty when the block lacks it
    std::string internalName;
    uint32_t    version;            // major << 24 | minor << 16 | build << 8 | revision
};

bool ReadProgramInfo(const char* path, T_PROGRAM_INFO* info);       // false without a file or a sound version block in it
