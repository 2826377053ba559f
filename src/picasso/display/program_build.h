// Program files for the card: what kind a file is, and its text built into code.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/core/text.h"

enum T_GPU_PROGRAM_KIND : uint32_t
{
    PROGRAM_NONE   = 0,
    PROGRAM_CPP    = 1,
    PROGRAM_CG     = 2,         // high-level source, for which there is no compiler here
    PROGRAM_A      = 16,
    PROGRAM_VS_1_1 = 64,
    PROGRAM_VS_2_0,
    PROGRAM_VS_3_0,
    PROGRAM_PS_1_1 = 67,
    PROGRAM_PS_1_2,
    PROGRAM_PS_1_3,
    PROGRAM_PS_1_4,             // never built
    PROGRAM_PS_2_0 = 71,
    PROGRAM_PS_2_X,
    PROGRAM_PS_3_0,
    PROGRAM_BUILT  = 128,       // added to the kind of a text: its code
};

constexpr uint32_t PROGRAM_CONSTANTS = 16;

struct T_GPU_PROGRAM
{
    uint32_t kind;              // T_GPU_PROGRAM_KIND
    STRING   text;              // or code
    uint32_t constantMap[PROGRAM_CONSTANTS];    // register of each named input plus 1; 0 when it is not used
};

uint32_t       ParseGpuProgramHeader(const char* fileName, const char* text, size_t length);
T_GPU_PROGRAM* LoadGpuProgram(T_GPU_PROGRAM* program, const char* path);       // null program: a new one. Null when missing.
void           FreeGpuProgram(T_GPU_PROGRAM* program);                         // its contents
void           GetShaderProfileName(uint32_t kind, char out[16]);
uint32_t       GetShaderVersion(uint32_t kind);                                // major << 8 | minor

// The code's size, or below 0 on failure. The report tells which.
int32_t BuildGpuProgram(const T_GPU_PROGRAM* source, T_GPU_PROGRAM* target, STRING* report);
void    ParseConstantRegisters(T_GPU_PROGRAM* target, const T_GPU_PROGRAM* source);

extern STRING ProgramBuildReport;       // of the last program resource that was activated
