// What Pixolt keeps from one session to the next.
#pragma once

#include "picasso/raster/raster_mode.h"
#include "tools/frame/record.h"

constexpr uint32_t MOST_MIP_LEVELS = 9;

enum T_DOCUMENT_TYPE : uint8_t      // stored: the numbers are fixed
{
    DOCUMENT_BITMAP, DOCUMENT_TEXTURE, DOCUMENT_BANK, DOCUMENT_FONT, DOCUMENT_FILM,
};

enum T_SHOW_FLAGS : uint32_t        // stored as well
{
    SHOW_FILTERED   = 0x1,
    SHOW_HOT_SPOT   = 0x4,
    SHOW_LEVELS     = 0x8,          // side by side, in a window of their size
    SHOW_CHROMA_KEY = 0x10,         // no card has one
    SHOW_BLUE       = 0x20,
    SHOW_GREEN      = 0x40,
    SHOW_RED        = 0x80,
    SHOW_ALPHA      = 0x100,
    SHOW_COLOURS    = SHOW_RED | SHOW_GREEN | SHOW_BLUE,
};

// A document as it is asked for, and as it is stored.
struct T_DOCUMENT_STATE
{
    std::string path;
    uint8_t     type = DOCUMENT_TEXTURE;                // T_DOCUMENT_TYPE
    uint32_t    shown = SHOW_COLOURS | SHOW_ALPHA;      // T_SHOW_FLAGS
    uint32_t    id = 0;                                 // of its window in the tool's setup; 0: a new one
    uint32_t    levels = 1;                             // these two for a texture that is made from a picture
    uint32_t    mode = MODE_RGB_565;
    uint32_t    entry = 0;                              // the chosen one of a bank
};

struct T_TEXTURE_TOOL_CONFIG
{
    T_TEXTURE_TOOL_CONFIG();

    uint32_t levels = 1;                // with which pictures become textures, as the next
    uint32_t mode = MODE_RGB_565;       // T_RASTER_MODE
    uint16_t patternIndex = 0;          // chosen last in a selector

    bool     bankOwnHotSpots = false;   // these five as the last new bank had them
    bool     bankFiltered = false;
    int16_t  bankHotX = 0, bankHotY = 0;
    uint16_t bankLevels = 1;

    std::string texturesFolder, banksFolder, fontsFolder, bitmapsFolder;
    std::string application;            // folder below the root that is saved into; empty: none

    std::vector<T_DOCUMENT_STATE> documents;
};

T_TEXTURE_TOOL_CONFIG ReadTextureToolConfig(cByteReader reader);        // the defaults for a damaged record and another version
void                  WriteTextureToolConfig(cRecordWriter& record, const T_TEXTURE_TOOL_CONFIG& config);
