// File extensions, what they stand for and the application that opens them.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"

struct T_APPLICATION;
struct T_TEXTURE_BANK;

constexpr uint32_t MAX_EXTENSION = 7;       // characters; longer ones are refused

struct T_EXTENSION : t_Node
{
    char            text[MAX_EXTENSION + 1];    // also the node's name
    STRING          description;
    T_APPLICATION*  application;                // may be null
    T_TEXTURE_BANK* iconBank;                   // opened when first looked up
    uint32_t        value;                      // the application's own
    uint16_t        icon;
};

void InitExtensions();
void KillExtensions();

T_EXTENSION* FindExtension(const char* text);
T_EXTENSION* AddExtension(const char* text, uint16_t icon, const char* description, T_APPLICATION* application);
T_EXTENSION* SetExtensionValue(const char* text, uint32_t value);
void         ReleaseExtensionIcons();
