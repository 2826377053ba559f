// A file holds the number of entries, the window's place, and for each entry four floats and its counted comment.
#include "tools/palette/palette.h"

#include <algorithm>
#include <array>
#include <memory>

#include "tools/frame/record_file.h"

namespace
{
// Keeps palettes as a resource type of the engine, with their list, file format and editing calls.
// PaletteList registers the type at its first use, and NewPalette and OpenPalette go through it,
// so the handler exists before a palette is asked for. The engine then calls PaletteHandler, which
// creates, loads, saves and frees. WritePalette and ReadPalette must agree field by field.
t_List s_palettes;

bool IsChannel(float value)
{
    return value > -1 && value < 256;       // what a selector's rounding leaves, but no NaN
}

bool WritePalette(const T_PALETTE* palette)
{
    constexpr size_t PADDING = 140;         // behind the last entry; readers ignore it

    cRecordWriter record;
    record.Write(uint32_t(palette->entries.size()));
    for (const int16_t value : {palette->place.x, palette->place.y, palette->place.w, palette->place.h})
        record.Write(value);
    for (const T_PALETTE_ENTRY& entry : palette->entries)
    {
        for (const float channel : {entry.colour.r, entry.colour.g, entry.colour.b, entry.colour.a})
            record.Write(channel);
        // Counts the end zero and one byte more: "Red" is stored with size 5. The longest comment,
        // PALETTE_COMMENT_SIZE - 1 characters, thus gives the limit that ReadPalette accepts.
        const uint32_t size = uint32_t(strlen(entry.comment)) + 2;
        record.Write(size);
        record.Field(entry.comment, size);
    }
    record.Zeros(PADDING);
    return SaveRecord(palette->name, RESOURCE_PALETTE, record);
}

T_PALETTE* LoadPalette(const char* path)
{
    auto       palette = std::make_unique<T_PALETTE>();
    // When reading fails, the pointer still owns the half-filled palette and deletes it.
    const bool read    = LoadRecord(path, RESOURCE_PALETTE, [&palette](cByteReader& reader) { return ReadPalette(reader, palette.get()); });
    return read ? palette.release() : nullptr;
}

void FreePalette(t_Node* node)
{
    SubNode(node);
    delete static_cast<T_PALETTE*>(node);
}

uintptr_t PaletteHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Only meaningful for the commands that pass a palette; with RESOURCE_COMMAND_OPEN the same
    // value is a path.
    auto* palette = reinterpret_cast<T_PALETTE*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:        return reinterpret_cast<uintptr_t>(new T_PALETTE{});
    case HANDLER_INIT:          return args->object;
    case HANDLER_KILL:          SubResourceList(&s_palettes, 0); return 0;
    case RESOURCE_COMMAND_FREE: delete palette; return 0;
    case RESOURCE_COMMAND_SAVE: return WritePalette(palette);
    case RESOURCE_COMMAND_OPEN: return reinterpret_cast<uintptr_t>(LoadPalette(reinterpret_cast<const char*>(args->value)));
    default:                    return 0;
    }
}
}

t_List* PaletteList()
{
    constexpr uint32_t TAG = 0x0050414C;        // "PAL"
    if (!FindResourceHandler(RESOURCE_PALETTE))
    {
        const T_RESOURCEH_INIT init = {.type = RESOURCE_PALETTE, .version = 1, .tag = TAG, .command = PaletteHandler, .name = "Palettes",
                                       .folder = "Resources\\Palettes\\", .extension = ".pal", .priority = -10};
        NewResourceHandler(&init);
        AddResourceList(&s_palettes, "Palettes", FreePalette, RESOURCE_PALETTE);
    }
    return &s_palettes;
}

T_PALETTE* NewPalette(const char* name)
{
    return static_cast<T_PALETTE*>(CreateResource(PaletteList(), name, nullptr, RES_OWN_NAME));
}

T_PALETTE* OpenPalette(const char* name)
{
    return OpenResourceAs<T_PALETTE>(PaletteList(), name, RES_OWN_NAME);
}

void SetPaletteColour(T_PALETTE_ENTRY* entry, const T_RGBA& colour)
{
    // Other code should set colours through here, or the HSI values no longer match them.
    entry->colour = colour;
    RGBToHSI(&colour, &entry->hsi);
}

T_PALETTE_ENTRY* AddPaletteEntry(T_PALETTE* palette, const T_RGBA& colour, const char* comment)
{
    T_PALETTE_ENTRY* entry = &palette->entries.emplace_back();
    SetPaletteColour(entry, colour);
    // Longer comments are cut to leave room for the end zero.
    strncpy(entry->comment, comment, PALETTE_COMMENT_SIZE - 1);
    return entry;
}

bool ReadPalette(cByteReader& reader, T_PALETTE* palette)
{
    const uint32_t count = reader.Read<uint32_t>();
    palette->place       = {reader.Read<int16_t>(), reader.Read<int16_t>(), reader.Read<int16_t>(), reader.Read<int16_t>()};
    // The count comes from the file, so the loop also ends when the data runs out. Entries read
    // before a failure stay in the palette, and the caller has to discard it.
    for (uint32_t i = 0; i < count && reader.Good(); ++i)
    {
        const T_RGBA   colour = {reader.Read<float>(), reader.Read<float>(), reader.Read<float>(), reader.Read<float>()};
        const uint32_t size   = reader.Read<uint32_t>();
        // The size is checked before the read, because it decides how much goes into the fixed
        // buffer below.
        if (size > PALETTE_COMMENT_SIZE + 1 || !std::ranges::all_of(std::array{colour.r, colour.g, colour.b, colour.a}, IsChannel))
            return false;
        char comment[PALETTE_COMMENT_SIZE + 2] = {};
        reader.Read(comment, size);
        AddPaletteEntry(palette, colour, comment);
    }
    return reader.Good();
}
