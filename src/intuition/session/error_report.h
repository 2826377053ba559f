// What the error screen says about an error.
#pragma once

#include <cstdint>

struct T_ENGINE_ERROR
{
    uint32_t    module;             // T_ERROR_MODULE
    uint32_t    code;
    const void* data;               // a block's size word, or a node
    char        handler[64];        // that was running
    char        window[64];         // that was being drawn; empty: none
};

// At the text position, in the active font.
const char* ErrorText(uint32_t number);
void        PrintErrorReport(const T_ENGINE_ERROR& error);
void        PrintMemoryError(const T_ENGINE_ERROR& error);
void        PrintErrorPlace(const T_ENGINE_ERROR& error);
