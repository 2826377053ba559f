// The texts of the selectors, by table and number.
#pragma once

#include <cstdint>

enum T_SELECTOR_TABLE : uint32_t
{
    SELECTOR_COLOUR,
    SELECTOR_FILE,
    SELECTOR_FONT,
    SELECTOR_SOUND,
    SELECTOR_TEXTURE,
    SELECTOR_TABLES,
};

void        InitSelectorTexts();
void        KillSelectorTexts();
const char* SelectorText(T_SELECTOR_TABLE table, uint32_t number);      // in the current language; never null
