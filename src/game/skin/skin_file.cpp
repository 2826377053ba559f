// The ".skin" file: a version word, the layers, gains and colours, five names and the stickers. Version 3 is written; version 2,
// which has exactly three layers, and the layout from before there were versions are read too.
// A file that ends early leaves the defaults of a new skin in what it lacks.
#include <algorithm>
#include <string>
#include <vector>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "game/skin/skin_internal.h"

namespace
{
constexpr uint32_t FIXED_LAYERS_VERSION = 2;
// LAYER_SIZE and STICKER_SIZE only serve ReadCount as divisors. They have to follow the fields
// that ReadPaint and ReadSticker take: too large a size would cut off good entries at the end of a
// file.
constexpr size_t   LAYER_SIZE   = 12;
constexpr size_t   STICKER_SIZE = 19;       // without its name
constexpr uint32_t OPAQUE       = 0xFF000000;

// The layout without a version is the record as it once lay in memory.
constexpr size_t   LEGACY_NAMES_AT        = 72;
// Four name records of 8 bytes each end at 72 + 32 = 104, so the 12 bytes before the layers are
// passed over.
constexpr size_t   LEGACY_LAYERS_AT       = 116;
// The 19 bytes of values that a sticker still has, and 37 more: 4 for the length of its name, and
// 20, 4, 1 and 8 that are skipped.
constexpr size_t   LEGACY_STICKER_SIZE    = 56;
constexpr uint32_t LEGACY_LONGEST_NAME    = 128;
constexpr uint32_t LEGACY_LONGEST_PICTURE = 256;
constexpr uint32_t LAST_WITH_OLD_STICKERS = 1;      // first word of the file

// --- Reading

template <class... Values>
void ReadInto(cByteReader* reader, Values*... values)
{
    // The type of the target decides how many bytes are taken, so changing a field's type changes
    // the file format. The fold below runs from left to right: the order of the arguments is the
    // order in the file.
    const auto read = [reader](auto* value)
    {
        if (const uint8_t* bytes = reader->Take(sizeof(*value)))
            memcpy(value, bytes, sizeof(*value));
    };
    (read(values), ...);
}

// The detour through std::string puts a terminator behind the bytes, as the file may lack one; a
// zero within them ends the text early. If the bytes aren't there, the text stays as it was.
void ReadText(cByteReader* reader, STRING* text, uint32_t size)
{
    if (const uint8_t* bytes = reader->Take(size))
        AllocString(text, std::string(reinterpret_cast<const char*>(bytes), size).c_str());
}

void ReadCountedText(cByteReader* reader, STRING* text)
{
    ReadText(reader, text, reader->Read<uint32_t>());
}

// No more than the rest of the file can hold.
uint32_t ReadCount(cByteReader* reader, size_t entrySize)
{
    // Read in a statement of its own, because Left must be asked after these four bytes are gone.
    // A count of 1000 with 40 bytes left and entries of 19 gives 2, so a damaged count can't cause
    // a huge allocation.
    const uint32_t count = reader->Read<uint32_t>();
    return static_cast<uint32_t>(std::min<size_t>(count, reader->Left() / entrySize));
}

// Takes as many layers as the skin has by now, so the layer count must be set before. The order of
// the fields is that of WriteSkinFile.
void ReadPaint(cByteReader* reader, T_SKIN* skin)
{
    for (T_SKIN_LAYER* layer = skin->layers; layer < skin->layers + skin->layer_count; ++layer)
        ReadInto(reader, &layer->firstColour, &layer->secondColour, &layer->opacity, &layer->shininess, &layer->shininess_level,
                 &layer->env_strength);
    ReadInto(reader, &skin->rgb_gain, &skin->alpha_gain, &skin->third_gain, &skin->grain_flags, &skin->base_colour, &skin->grain_scale);
    // A scale of 2.5 becomes 1 and one below COARSEST_GRAIN is raised to it. A NaN fails the
    // comparison and so takes the branch that gives 1; std::max alone could let it through.
    skin->grain_scale = skin->grain_scale < 1 ? std::max(skin->grain_scale, COARSEST_GRAIN) : 1;       // also of a NaN
}

void ReadHeader(cByteReader* reader, T_SKIN* skin, uint32_t version)
{
    // Version 2 has no count: reading one would swallow the first colour. If not even the count is
    // there, the layers of a new skin stay, where a count of zero would remove them.
    if (version == SKIN_VERSION && reader->Left() >= sizeof(uint32_t))
        SetSkinLayerCount(skin, ReadCount(reader, LAYER_SIZE));
    ReadPaint(reader, skin);
    for (STRING* text : {&skin->bitmap_folder, &skin->skin_name, &skin->motif_name, &skin->spare_name, &skin->grain_name})
        ReadCountedText(reader, text);
}

// "...\Skins\Anvil\Skin01.skin" gives "Anvil".
std::string FolderBelowSkins(const char* path)
{
    std::vector<std::string> parts(1);
    for (; *path; ++path)
        if (*path == '\\' || *path == '/')
            parts.emplace_back();
        else
            parts.back() += *path;
    // Searched from the end, so the innermost "Skins" with a folder and a file below it wins:
    // "C:\Skins\Game\Skins\Anvil\Skin01.skin" has six parts, and i = 6 finds parts[3] and returns
    // parts[4]. Stopping at 2 keeps i - 3 from wrapping round.
    for (size_t i = parts.size(); i > 2; --i)
        if (CompareNoCase(parts[i - 3].c_str(), "Skins") == 0)
            return parts[i - 2];
    return "";
}

bool ReadLegacyHeader(cByteReader* reader, T_SKIN* skin, const char* path)
{
    STRING* const names[] = {&skin->skin_name, &skin->motif_name, &skin->spare_name, &skin->grain_name};
    uint32_t      sizes[std::size(names)];
    // The lengths lie before the layers and the texts behind them, so the lengths are kept until
    // the paint is read. After the last text the reader stands at the sticker count, where
    // ReadStickers goes on.
    reader->Seek(LEGACY_NAMES_AT);
    for (uint32_t& size : sizes)
    {
        reader->Skip(sizeof(uint32_t));
        size = reader->Read<uint32_t>();
    }

    reader->Seek(LEGACY_LAYERS_AT);
    ReadPaint(reader, skin);
    // The top byte is the alpha: 0x00336699 becomes 0xFF336699.
    for (uint32_t i = 0; i < skin->layer_count; ++i)
        skin->layers[i].firstColour |= OPAQUE;
    skin->base_colour |= OPAQUE;

    for (size_t i = 0; i < std::size(names); ++i)
        ReadText(reader, names[i], sizes[i]);
    // This layout doesn't store the folder, so it has to come from where the file lies.
    AllocString(&skin->bitmap_folder, FolderBelowSkins(path).c_str());
    return std::ranges::max(sizes) <= LEGACY_LONGEST_NAME;
}

bool ReadSticker(cByteReader* reader, T_SKIN_STICKER* sticker)
{
    ReadInto(reader, &sticker->x, &sticker->y, &sticker->angle, &sticker->size, &sticker->colour, &sticker->strength, &sticker->option,
             &sticker->stickerFlags);
    ReadCountedText(reader, &sticker->picture);
    return true;
}

// The length of the name stands in the middle of the record and its text behind the whole of it,
// hence the detour through nameSize.
bool ReadLegacySticker(cByteReader* reader, T_SKIN_STICKER* sticker)
{
    reader->Skip(20);
    const uint32_t nameSize = reader->Read<uint32_t>();
    ReadInto(reader, &sticker->x, &sticker->y);
    reader->Skip(4);
    ReadInto(reader, &sticker->angle, &sticker->size, &sticker->colour);
    reader->Skip(1);
    ReadInto(reader, &sticker->strength, &sticker->option, &sticker->stickerFlags);
    reader->Skip(8);
    ReadText(reader, &sticker->picture, nameSize);
    return nameSize <= LEGACY_LONGEST_PICTURE;
}

bool ReadStickers(cByteReader* reader, T_SKIN* skin, bool legacy)
{
    // The count is only an upper bound, since the names take bytes beyond the fixed part. The loop
    // therefore also ends when the data does.
    for (uint32_t left = ReadCount(reader, legacy ? LEGACY_STICKER_SIZE : STICKER_SIZE); left > 0 && reader->Left() > 0; --left)
    {
        auto* sticker = NewTailOf<T_SKIN_STICKER>(&skin->stickers, "");
        if (!sticker || !(legacy ? ReadLegacySticker : ReadSticker)(reader, sticker))
            return false;
        // The name is the text of the picture, so it can only be set once that has been read.
        sticker->name  = TextOf(sticker->picture);
        sticker->angle = WithinHalfTurn(sticker->angle);
        sticker->size  = std::clamp(sticker->size, 1, LARGEST_STICKER);
    }
    return true;
}

// These names become parts of paths that are read, written and deleted.
bool HasSafeNames(const T_SKIN* skin)
{
    // The folder may have several levels, so separators pass. What could lead out of the pictures'
    // folder, ".." or a drive's colon, and the wildcards make the file count as damaged.
    const std::string folder = TextOf(skin->bitmap_folder);
    if (folder.find("..") != std::string::npos || folder.find_first_of(":*?") != std::string::npos)
        return false;
    for (const T_SKIN_STICKER* sticker : skin->stickers)
        if (!IsSafeSkinName(sticker->name))
            return false;
    return IsSafeSkinName(TextOf(skin->skin_name)) && IsSafeSkinName(TextOf(skin->motif_name)) && IsSafeSkinName(TextOf(skin->grain_name));
}

// --- Writing

void WriteText(cGrowingWriter* file, const STRING& string)
{
    const char*    text = TextOf(string);
    // The terminator is counted: "Anvil" is written as 6 and six bytes, an empty text as a 0
    // alone.
    const uint32_t size = *text ? static_cast<uint32_t>(strlen(text)) + 1 : 0;
    file->Write(size);
    file->Write(text, size);
}
}

// The caller owns the result, which has names but no textures yet. The defaults go in before
// anything is read, as the readers leave alone what they can't fill.
T_SKIN* ReadSkinFile(const void* data, size_t size, const char* path)
{
    T_SKIN* skin = AllocRecord<T_SKIN>();
    if (!skin)
        return nullptr;
    InitNewSkin(skin);

    cByteReader    reader(data, size);
    const uint32_t version = reader.Read<uint32_t>();
    bool           good    = true;
    if (version == SKIN_VERSION || version == FIXED_LAYERS_VERSION)
        ReadHeader(&reader, skin, version);
    else
        good = ReadLegacyHeader(&reader, skin, path);

    // The order matters: the stickers begin where the header ended, and the names can be judged
    // only when both are read. The first word alone chooses the sticker layout: 0 and 1 mean the
    // old one, while a larger one has today's stickers even after a legacy header.
    if (!good || !ReadStickers(&reader, skin, version <= LAST_WITH_OLD_STICKERS) || !HasSafeNames(skin))
    {
        myprintf(1, "Skin %s is damaged", path);
        FreeSkin(skin);
        return nullptr;
    }
    NameSkinAfterFile(skin, path);
    return skin;
}

bool WriteSkinFile(T_SKIN* skin)
{
    if (!skin->name[0] || skin->name[1] != ':')
        ENGINE_FAULT("Wrong Skin file name (must have a path)");

    cGrowingWriter file;
    file.Write(SKIN_VERSION, skin->layer_count);
    for (const T_SKIN_LAYER* layer = skin->layers; layer < skin->layers + skin->layer_count; ++layer)
        file.Write(layer->firstColour, layer->secondColour, layer->opacity, layer->shininess, layer->shininess_level, layer->env_strength);
    file.Write(skin->rgb_gain, skin->alpha_gain, skin->third_gain, skin->grain_flags, skin->base_colour, skin->grain_scale);
    for (const STRING* text : {&skin->bitmap_folder, &skin->skin_name, &skin->motif_name, &skin->spare_name, &skin->grain_name})
        WriteText(&file, *text);

    file.Write(CountListEntries(&skin->stickers));
    for (const T_SKIN_STICKER* sticker : skin->stickers)
    {
        file.Write(sticker->x, sticker->y, sticker->angle, sticker->size, sticker->colour, sticker->strength, sticker->option,
                   sticker->stickerFlags);
        WriteText(&file, sticker->picture);
    }

    // The file is put together in memory and saved in one go. After a failure the skin stays
    // dirty, so the change still counts as unsaved.
    if (SaveFile(skin->name, file.Data(), file.Size()) != FILE_OK)
        return false;
    skin->dirty = false;
    return true;
}
