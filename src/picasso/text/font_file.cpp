// Font files: binary bitmap fonts that begin with "BMF", and the sheet of glyphs that they name.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_file.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/owned_block.h"
#include "picasso/text/font_internal.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "picasso/texture/texture_convert.h"

namespace
{
// Turns a font file in memory into a T_FONT, and writes a font back in another, fixed layout.
// LoadFont splits the file into blocks with ReadBlocks. BuildFont then opens the sheet, fills the
// glyph pages and links the kerning pairs, in that order, because glyph coordinates are divided by
// the sheet's size and kerning is hung on glyphs that exist. The blocks point into the loaded
// file, which lives until LoadFont returns, so the font takes its values by copy. SaveFont goes
// the other way, from the glyphs of page 0 and the raster of the sheet.
constexpr uint8_t  CURRENT_VERSION = 3;
// Tied to the split of a code into its high and low byte, here and in FindGlyph: a page has one
// entry for each value of the low byte.
constexpr uint32_t PAGE_GLYPHS = 256;
constexpr uint32_t SHEET_FLAGS = RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD | RES_CARD_ONLY;

// The values are the type bytes of the file and index T_FONT_FILE::blocks directly, so BLOCK_TYPES
// is 6, one past the last type.
enum T_BLOCK : uint8_t
{
    BLOCK_COMMON     = 2,
    BLOCK_PAGES      = 3,
    BLOCK_CHARACTERS = 4,
    BLOCK_KERNING    = 5,
    BLOCK_TYPES,
};

// A view into the loaded file that owns nothing. The size is that of the contents alone, whatever
// the version counts in the file.
struct T_BLOCK_DATA
{
    const uint8_t* data;
    uint32_t       size;        // bytes
};

// The blocks of a font file by type, in any order. Versions before 3 count the size word and have 16-bit codes.
struct T_FONT_FILE
{
    uint8_t      version;
    T_BLOCK_DATA blocks[BLOCK_TYPES];

    bool        IsCurrent() const { return version == CURRENT_VERSION; }
    cByteReader Reader(T_BLOCK block) const { return {blocks[block].data, blocks[block].size}; }
};

// False for other letters at the start, for an impossible block size or when the reader runs into
// an error. Blocks of unknown type are stepped over, and of two blocks with the same type the
// later one counts.
bool ReadBlocks(const uint8_t* data, size_t size, T_FONT_FILE* file)
{
    cByteReader reader(data, size);
    char        letters[4] = {};
    reader.Read(letters, 3);
    file->version = reader.Read<uint8_t>();
    if (CompareNoCase(letters, "BMF") != 0)
        return false;

    while (reader.Good() && reader.Left())
    {
        const auto     type = reader.Read<uint8_t>();
        const uint32_t counted = file->IsCurrent() ? 0 : sizeof(uint32_t);
        const auto     blockSize = reader.Read<uint32_t>();
        // Without this test the subtraction below would wrap around to a huge size. In an old file
        // a size word of 19 means 15 bytes of contents.
        if (blockSize < counted)
            return false;
        // Taken before the type is looked at, so that the reader stands at the next block even
        // when this one is ignored.
        const T_BLOCK_DATA block = {reader.Take(blockSize - counted), blockSize - counted};
        if (type < BLOCK_TYPES)
            file->blocks[type] = block;
    }
    return reader.Good();
}

T_TEXTURE* OpenSheet(const T_FONT_FILE& file, const std::string& fontPath)
{
    const T_BLOCK_DATA& pages = file.blocks[BLOCK_PAGES];
    // The name is read as a C string further down, so its closing zero has to lie inside the
    // block.
    if (!pages.size || !memchr(pages.data, 0, pages.size))
        return nullptr;

    // A sheet that is a picture becomes a texture of this mode, without smaller levels.
    SetTextureConversionFormat(file.IsCurrent() ? MODE_DXT5 : MODE_A_8);
    // Both conversion settings are global and stay as they are set here after the sheet is open.
    SetTextureConversionMipLevel(1);
    const std::string name   = reinterpret_cast<const char*>(pages.data);
    const std::string usual  = std::string(TextOf(*MakePathFromResources("Fonts\\"))) + name;
    const std::string beside = fontPath.substr(0, fontPath.find_last_of("\\/") + 1) + name;       // of another application's font
    // The folder beside the font is used if the sheet is there and not in the usual folder. With
    // neither, the usual path is tried and the open decides. A font path without a separator gives
    // an empty folder, so the bare name is tested.
    const std::string path   = !FileExists(usual.c_str()) && FileExists(beside.c_str()) ? beside : usual;
    return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), SHEET_FLAGS);
}

// Makes the page of a code on first use: code 0x0141 is entry 0x41 of page 1. Null means that the
// page could not be allocated.
T_GLYPH* TouchGlyph(T_FONT* font, uint16_t code)
{
    T_GLYPH*& page = font->pages[code >> 8];
    if (!page)
        page = static_cast<T_GLYPH*>(AllocMemC(PAGE_GLYPHS * sizeof(T_GLYPH)));
    return page ? &page[code & 0xFF] : nullptr;
}

void ReadCharacters(const T_FONT_FILE& file, T_FONT* font)
{
    // The code takes 4 or 2 bytes and the rest 16: four words for the place on the sheet, three
    // for offsets and advance, two single bytes. A shorter remainder at the end is ignored.
    const uint32_t recordSize = file.IsCurrent() ? 20 : 18;
    const float    pageWidth = font->texture->width, pageHeight = font->texture->height;
    cByteReader    reader = file.Reader(BLOCK_CHARACTERS);
    while (reader.Left() >= recordSize)
    {
        const auto code = static_cast<uint16_t>(file.IsCurrent() ? reader.Read<uint32_t>() : reader.Read<uint16_t>());
        T_GLYPH*   glyph = TouchGlyph(font, code);
        // Out of memory ends the reading, but the font stays usable with the glyphs read so far.
        if (!glyph)
            return;
        // Pixels become fractions of the sheet: x 64 on a sheet 256 wide gives 0.25. The reads
        // follow the order of the record and can't be rearranged.
        glyph->u = reader.Read<uint16_t>() / pageWidth;
        glyph->v = reader.Read<uint16_t>() / pageHeight;
        glyph->width = reader.Read<uint16_t>();
        glyph->height = reader.Read<uint16_t>();
        glyph->du = glyph->width / pageWidth;
        glyph->dv = glyph->height / pageHeight;
        glyph->xOffset = reader.Read<int16_t>();
        glyph->yOffset = reader.Read<int16_t>();
        glyph->advance = reader.Read<int16_t>();
        // FindGlyph goes by this mark, as a page also has entries for codes that the file doesn't
        // define.
        glyph->present = 1;
        reader.Skip(sizeof(uint8_t) * 2);       // page and channel
    }
}

void ReadKerning(const T_FONT_FILE& file, T_FONT* font)
{
    const uint32_t recordSize = file.IsCurrent() ? 10 : 6;
    const auto     readCode = [&](cByteReader& reader)
    { return static_cast<uint16_t>(file.IsCurrent() ? reader.Read<uint32_t>() : reader.Read<uint16_t>()); };

    cByteReader reader = file.Reader(BLOCK_KERNING);
    while (reader.Left() >= recordSize)
    {
        // Two declarators are evaluated from left to right. As arguments of one call the two reads
        // could happen in either order and swap the pair.
        const uint16_t first = readCode(reader), second = readCode(reader);
        AddKerningPair(&font->kerningPairs, first, second, reader.Read<int16_t>());
    }
    // A second pass, once the list is complete. A glyph points at the first pair of its character,
    // and FindKerning walks on from there until the first character changes, so the pairs of one
    // character have to stand together.
    for (T_KERNING_PAIR* pair : NodesOf<T_KERNING_PAIR>(font->kerningPairs))
    {
        T_GLYPH* glyph = FindGlyph(font, pair->first);
        if (!glyph)
            continue;
        if (!glyph->kerning)
            glyph->kerning = pair;
        // The same bit that FindKerning tests: a following "A", code 65, sets bit 1. Code 129
        // shares that bit, so a set bit still needs the walk, while a clear one rules the pair
        // out.
        glyph->kerningSeconds |= uint64_t{1} << (pair->second & 63);
    }
}

T_FONT* BuildFont(const T_FONT_FILE& file, const char* path)
{
    cByteReader    common = file.Reader(BLOCK_COMMON);
    const auto     lineHeight = static_cast<uint8_t>(common.Read<uint16_t>());
    const auto     base = static_cast<uint8_t>(common.Read<uint16_t>());
    // The sheet is opened once the common block has proved readable, so a damaged block leaves no
    // texture to release.
    T_TEXTURE*     sheet = common.Good() ? OpenSheet(file, path) : nullptr;
    T_FONT*        font = sheet ? AllocRecord<T_FONT>() : nullptr;
    if (!font)
    {
        myprintf(1, "Font %s has no glyph sheet", path);
        // The sheet is open but there is no font to hold it, so it is given back here.
        if (sheet)
            RemoveResource(sheet);
        return nullptr;
    }

    InitSList(&font->kerningPairs);
    font->texture = sheet;
    font->lineHeight = lineHeight;
    font->base = base;
    // Spaces use this width in place of a glyph's advance. The division is whole: a line height of
    // 18 gives 4.
    font->spaceWidth = lineHeight / 4;
    font->textureScale = float(lineHeight) / sheet->height;
    ReadCharacters(file, font);
    ReadKerning(file, font);
    return font;
}

using T_LOADED_FILE = T_OWNED_BLOCK<uint8_t>;

// A file that can't be loaded counts as no font file, so SaveFont may create it. The length is
// tested before the letters are compared.
bool IsFontFile(const char* path)
{
    const T_LOADED_FILE data(LoadFile(path));
    return data && GetLoadFileSize() >= 3 && strncasecmp(reinterpret_cast<const char*>(data.get()), "BMF", 3) == 0;
}

// The record of a glyph as saved fonts have it, with an empty link.
void WriteGlyph(cByteWriter& writer, const T_GLYPH& glyph)
{
    // The four floats take 16 bytes and the empty link 4. Width, height and kerning are not part
    // of the record.
    for (float value : {glyph.u, glyph.v, glyph.du, glyph.dv})
        writer.Write(value);
    writer.Write(glyph.xOffset);
    writer.Write(glyph.yOffset);
    writer.Write(uint32_t{0});
    writer.Write(glyph.advance);
    writer.Write(glyph.present);
}
}

T_FONT* LoadFont(const char* path)
{
    const T_LOADED_FILE data(ExecCryptMode ? LoadFile(path, ExecCryptMode) : LoadCryptFile(path));
    if (!data)
        return nullptr;

    // Zeroed, so a block that the file lacks has size 0: without pages there is no sheet, and
    // without characters or kerning the loops don't run.
    T_FONT_FILE file = {};
    if (!ReadBlocks(data.get(), GetLoadFileSize(), &file))
    {
        myprintf(1, "%s is no font file, or damaged", path);
        return nullptr;
    }
    return BuildFont(file, path);
}

bool SaveFont(const T_FONT* font)
{
    // The head is the line height and the base with 1 byte each, 4 bytes of texture flags and the
    // 1530 glyph bytes: 1536 together.
    constexpr uint32_t HEAD_SIZE = 1536, GLYPH_BYTES = 1530, SAVED_GLYPH = 28;

    // What is written here is no font file: it must not take the place of one.
    T_TEXTURE* sheet = font->texture;
    // The order matters: the raster is read back from the texture when it isn't in memory yet, and
    // the writing below relies on sheet->data.
    if (IsFontFile(font->name) || !sheet || (!sheet->data && !ReadTextureToRaster(sheet)))
    {
        myprintf(1, "Font %s can't be saved", font->name);
        return false;
    }

    uint8_t     glyphs[PAGE_GLYPHS * SAVED_GLYPH] = {};
    cByteWriter writer(glyphs, sizeof(glyphs));
    // Without page 0 the loop doesn't run and the glyph records are written as zeros.
    for (uint32_t i = 0; font->pages[0] && i < PAGE_GLYPHS; ++i)
        WriteGlyph(writer, font->pages[0][i]);

    T_RFILE* file = ROpen(font->name, "wh", RESOURCE_FONT, sheet->dataSize + HEAD_SIZE);
    if (!file)
        return false;
    const bool written = WriteStruct(file, &font->lineHeight, 1) && WriteStruct(file, &font->base, 1) &&
                         WriteStruct(file, &sheet->textureFlags, sizeof(uint32_t)) && WriteStruct(file, glyphs, GLYPH_BYTES) &&
                         WriteStruct(file, sheet->data, sheet->dataSize);
    RClose(file);
    // ExecFileError is looked at after the close, so an error noted by then also makes the save
    // fail.
    return written && ExecFileError == FILE_OK;
}
