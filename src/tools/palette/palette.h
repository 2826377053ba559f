// Palettes: ordered colours with a comment each, kept as ".pal" resources in "Resources\Palettes".
#pragma once

#include <list>

#include "exec/core/types.h"
#include "exec/resource/resource.h"
#include "picasso/raster/colour.h"

class cByteReader;

constexpr uint32_t PALETTE_COMMENT_SIZE = 132;      // bytes

struct T_PALETTE_ENTRY
{
    T_RGBA colour;
    T_HSIA hsi;                                     // the same colour; not in the file
    char   comment[PALETTE_COMMENT_SIZE];
};

struct T_PALETTE : T_RESOURCE
{
    T_RPOS                     place;               // of its window, in the user area of that window's parent
    std::list<T_PALETTE_ENTRY> entries;             // they stay where they are: a colour selector points at one
};

// The resource list. The type is registered at the first call, and stays while the resource system runs.
t_List* PaletteList();

// Both are given back with RemoveResource, and are saved with SaveResource or SaveResourceAs.
T_PALETTE* NewPalette(const char* name);
T_PALETTE* OpenPalette(const char* name);           // or a full path. Null when it is missing or damaged

T_PALETTE_ENTRY* AddPaletteEntry(T_PALETTE* palette, const T_RGBA& colour, const char* comment);
void             SetPaletteColour(T_PALETTE_ENTRY* entry, const T_RGBA& colour);

bool ReadPalette(cByteReader& reader, T_PALETTE* palette);        // behind the resource header
