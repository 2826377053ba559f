// The stored form: 84 bytes of values and text sizes, the five texts, and the documents.
#include "plugins/pixolt/settings.h"

#include <algorithm>

#include "exec/file/file.h"

// A record with another number is read as the defaults, so a change of the layout needs a new one.
constexpr uint32_t VERSION = 6 << 16;       // behind a word of 0

using T_TEXT_FIELD = std::string T_TEXTURE_TOOL_CONFIG::*;
using T_CONFIG     = T_TEXTURE_TOOL_CONFIG;

// In the order of their sizes. The texts themselves begin with the second.
constexpr T_TEXT_FIELD TEXT_FIELDS[] = {&T_CONFIG::texturesFolder, &T_CONFIG::banksFolder, &T_CONFIG::fontsFolder, &T_CONFIG::bitmapsFolder,
                                        &T_CONFIG::application};
// Sizes stand as textures, banks, fonts, bitmaps, application; the texts begin with banks, then
// textures. Reader and writer both go through this table, or those two folders would change
// places.
constexpr size_t       TEXT_ORDER[]  = {1, 0, 2, 3, 4};

T_TEXTURE_TOOL_CONFIG::T_TEXTURE_TOOL_CONFIG()
    : texturesFolder(MakePathFromResources("Textures")->text), banksFolder(MakePathFromResources("TextureBanks")->text),
      fontsFolder(MakePathFromResources("Fonts")->text), bitmapsFolder(MakePathFromResources("Bitmaps")->text)
{
}

static T_DOCUMENT_STATE ReadDocument(cByteReader& reader)
{
    T_DOCUMENT_STATE document;
    document.shown = reader.Read<uint32_t>();
    document.id    = reader.Read<uint32_t>();
    // The type has to be known before the next value, which is the entry for a bank and the level
    // count for other kinds. A bank at entry 7 stores 7, and its levels read back as the default
    // 1.
    document.type  = reader.Read<uint8_t>();
    (document.type == DOCUMENT_BANK ? document.entry : document.levels) = reader.Read<uint32_t>();
    document.mode = reader.Read<uint32_t>();
    reader.Skip(4);
    // The path has no stored size and ends at its 0, which WriteDocument includes by adding 1 to
    // the length.
    while (const char character = reader.Read<char>())
        document.path += character;
    return document;
}

static void WriteDocument(cRecordWriter& record, const T_DOCUMENT_STATE& document)
{
    record.Write(document.shown);
    record.Write(document.id);
    record.Write(document.type);
    record.Write(document.type == DOCUMENT_BANK ? document.entry : document.levels);
    record.Write(document.mode);
    record.Zeros(4);
    record.Write(document.path.c_str(), document.path.size() + 1);
}

T_TEXTURE_TOOL_CONFIG ReadTextureToolConfig(cByteReader reader)
{
    T_CONFIG config;
    if (reader.Read<uint32_t>() != VERSION)
        return {};
    // Reads and skips from here on mirror WriteTextureToolConfig step by step; the skips cover its
    // fixed fillers.
    reader.Skip(4);
    config.levels = std::clamp(reader.Read<uint32_t>(), 1u, MOST_MIP_LEVELS);
    config.mode   = reader.Read<uint32_t>();
    reader.Skip(4);
    config.bankOwnHotSpots = reader.Read<uint32_t>() & 1;
    config.bankFiltered    = reader.Read<uint32_t>() & 1;
    reader.Skip(8);
    config.bankHotX     = reader.Read<int16_t>();
    config.bankHotY     = reader.Read<int16_t>();
    config.bankLevels   = reader.Read<uint16_t>();
    config.patternIndex = reader.Read<uint16_t>();

    uint32_t sizes[std::size(TEXT_FIELDS)];
    // The sizes come in full before the first text, and they count the terminating 0.
    for (uint32_t& size : sizes)
    {
        reader.Skip(4);
        size = reader.Read<uint32_t>();
    }
    for (const size_t i : TEXT_ORDER)
        config.*TEXT_FIELDS[i] = ReadTextField(reader, sizes[i]);
    // A damaged count can be huge; Good ends the loop once the data has run out.
    for (uint32_t left = reader.Read<uint32_t>(); left > 0 && reader.Good(); --left)
        config.documents.push_back(ReadDocument(reader));
    // One failed read or an unknown mode discards the whole record, so half-read settings don't
    // come into use.
    return reader.Good() && config.mode < RASTER_MODES ? config : T_CONFIG{};
}

void WriteTextureToolConfig(cRecordWriter& record, const T_TEXTURE_TOOL_CONFIG& config)
{
    constexpr uint32_t UNUSED_SIZE = 32 << 16 | 32;

    // Nine words, four 16-bit values and five pairs of filler and size make 36 + 8 + 40 = 84
    // bytes.
    for (const uint32_t value : {VERSION, 0u, config.levels, config.mode, 0u, uint32_t{config.bankOwnHotSpots},
                                 uint32_t{config.bankFiltered}, 0u, UNUSED_SIZE})
        record.Write(value);
    record.Write(config.bankHotX);
    record.Write(config.bankHotY);
    record.Write(config.bankLevels);
    record.Write(config.patternIndex);
    for (const T_TEXT_FIELD field : TEXT_FIELDS)
    {
        record.Zeros(4);
        record.Write(uint32_t((config.*field).size() + 1));
    }
    for (const size_t i : TEXT_ORDER)
        record.Field(config.*TEXT_FIELDS[i], (config.*TEXT_FIELDS[i]).size() + 1);
    record.Write(uint32_t(config.documents.size()));
    for (const T_DOCUMENT_STATE& document : config.documents)
        WriteDocument(record, document);
}
