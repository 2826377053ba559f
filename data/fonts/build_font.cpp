// Makes a font of the engine from an outline font.
//
//     build_font OUTLINE-FONT PIXEL-SIZE LINE-HEIGHT TARGET.fnt TEXT-FILE ...
//     build_font OUTLINE-FONT game - TARGET
//
// The second form makes a face of the game in all its sizes: TARGET12.fnt and so on.
// The font gets the characters of Western and Central Europe, Greek, Cyrillic, and all that the text files use.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "exec/core/bytes.h"
#include "exec/core/utf8.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "game/menu/interface_design.h"
#include "glyph_sheet.h"
#include "host/files/files.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"

namespace
{
// Both ends belong to the range.
struct T_RANGE
{
    uint32_t first, last;
};
constexpr T_RANGE RANGES[] = {
    {0x20, 0x7E},           // ASCII
    {0xA0, 0x17F},          // Latin with all accents
    {0x218, 0x21B},         // Romanian
    {0x384, 0x3CE},         // Greek
    {0x400, 0x45F},         // Cyrillic
    {0x490, 0x491},         // Ukrainian
    {0x2013, 0x2014},       // dashes
    {0x2018, 0x201E},       // quotation marks
    {0x2022, 0x2022},       // bullet
    {0x2026, 0x2026},       // ellipsis
    {0x2039, 0x203A},       // the arrows of a choice
    {0x20AC, 0x20AC},       // euro
    {0x2190, 0x2193},       // arrows
};

// The set drops characters found twice and keeps the codes ascending, which is also the order in
// which RenderGlyphs receives them. A text file that can't be opened reads as empty and adds
// nothing.
std::set<uint32_t> CollectCodes(int count, char** textFiles)
{
    std::set<uint32_t> codes;
    for (const T_RANGE& range : RANGES)
    {
        for (uint32_t code = range.first; code <= range.last; ++code)
            codes.insert(code);
    }
    for (char** file = textFiles; file < textFiles + count; ++file)
    {
        std::ifstream     stream(*file, std::ios::binary);
        const std::string text{std::istreambuf_iterator<char>(stream), {}};
        uint16_t          code;
        // The text ends at its first zero byte, which c_str() guarantees even for an empty file.
        // The decoder returns where the next character starts, and its 16-bit result limits these
        // codes to 0xFFFF.
        for (const char* at = text.c_str(); *at;)
        {
            at = Utf8Decode(at, &code);
            // Line breaks and other control characters have no picture.
            if (code >= ' ')
                codes.insert(code);
        }
    }
    return codes;
}

// --- The font file

class cFontWriter : public cGrowingWriter
{
public:
    // The size stands before the data, so a block has to be complete before it is written. That is
    // why FontFile gathers each block in a writer of its own.
    void Block(uint8_t type, const cFontWriter& block)
    {
        Write(type, block.Size());
        Write(block.Data(), block.Size());
    }
};

// The casts fix the width of the fields, and the order of the values is the file's layout, so
// neither can change without the reader. The position of a glyph is turned from "up from the base
// line" to "down from the top of the line": with a base of 20 and a top of 15 it starts 5 pixels
// down.
cFontWriter FontFile(const T_GLYPH_SHEET& sheet, uint32_t lineHeight, uint32_t base, const std::string& sheetName)
{
    constexpr uint8_t ALL_CHANNELS = 15;
    cFontWriter       common, pages, characters, kerning, file;
    common.Write(uint16_t(lineHeight), uint16_t(base), uint16_t(sheet.width), uint16_t(sheet.height), uint16_t{1}, uint8_t{0}, uint32_t{0});
    // One more than the length, to include the closing zero.
    pages.Write(sheetName.c_str(), sheetName.size() + 1);
    for (const T_SHEET_GLYPH& glyph : sheet.glyphs)
    {
        characters.Write(glyph.code, glyph.x, glyph.y, glyph.width, glyph.height, glyph.left, int16_t(base - glyph.top), glyph.advance,
                         uint8_t{0}, ALL_CHANNELS);
    }
    for (const T_KERNED_PAIR& pair : sheet.kerning)
        kerning.Write(pair.first, pair.second, pair.amount);

    file.Write("BMF\3", 4);
    file.Block(2, common);
    file.Block(3, pages);
    file.Block(4, characters);
    // A font without kerned pairs gets no kerning block at all, rather than an empty one.
    if (!sheet.kerning.empty())
        file.Block(5, kerning);
    return file;
}

// --- The sheet, as a texture that holds coverage alone

bool SaveSheet(const T_GLYPH_SHEET& sheet, const std::string& path)
{
    T_TEXTURE_INIT init = {};
    init.flags = TEXTURE_ALPHA;
    init.addressU = init.addressV = ADDRESS_CLAMP;
    init.mode = MODE_A_8;
    init.scale = 1.0f;
    CalcMipLevels(&init, sheet.width, sheet.height, 1);
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, path.c_str(), &init, RES_OWN_NAME | RES_FULL_PATH));
    // The sheet has one byte per pixel, and the copy below fills the texture without a further
    // check, so the two sizes must agree exactly.
    if (!texture || texture->dataSize != sheet.pixels.size())
        return false;
    std::ranges::copy(sheet.pixels, texture->data);
    // The result is kept so that the texture is removed whether or not saving worked.
    const bool saved = SaveResourceAs(texture, path.c_str()) != 0;
    RemoveResource(texture);
    return saved;
}

// Writes the font and, beside it under the same name with the ending .tex, its sheet. The font
// file records just the sheet's file name without a folder, so the two must stay together.
void SaveFontFiles(const T_GLYPH_SHEET& sheet, uint32_t lineHeight, uint32_t base, const std::filesystem::path& target)
{
    const std::filesystem::path sheetPath = std::filesystem::path(target).replace_extension(".tex");
    const cFontWriter           file = FontFile(sheet, lineHeight, base, sheetPath.filename().string());
    std::filesystem::create_directories(target.parent_path());
    if (SaveFile(ToEnginePath(target.c_str()).c_str(), file.Data(), file.Size()) != FILE_OK ||
        !SaveSheet(sheet, ToEnginePath(sheetPath.c_str())))
        throw std::runtime_error("can't write " + target.string());
}

// The code must be on the sheet, as the result of the search is not tested; the callers ask for
// 'H' and 'p'. The reference points into the sheet and lives no longer than it.
const T_SHEET_GLYPH& GlyphOf(const T_GLYPH_SHEET& sheet, uint32_t code)
{
    return *std::ranges::find(sheet.glyphs, code, &T_SHEET_GLYPH::code);
}

// Capitals stand in the middle of the line, so that a text centred in a box looks centred.
void BuildGameFace(const std::string& outline, const std::string& target, const std::set<uint32_t>& codes)
{
    for (const uint32_t size : FONT_SIZES)
    {
        const T_GLYPH_SHEET sheet = RenderGlyphs(outline, size, codes, HINT_HEIGHTS);
        // The margin is a quarter of the size, rounded to the nearest pixel, and goes both above
        // and below the capitals. At size 16 with capitals 12 high it is 4, which makes a line of
        // 20 with its base at 16.
        const uint32_t      capital = uint32_t(GlyphOf(sheet, 'H').top), margin = (size + 2) / 4;
        SaveFontFiles(sheet, capital + 2 * margin, capital + margin, target + std::to_string(size) + ".fnt");
    }
}

// The program's name counts as an argument, so 5 means that the four fixed ones are there and no
// text file follows. With "game" in place of the size, the line height is not read, and the target
// is a stem to which size and ending are added.
void BuildFont(int count, char** arguments)
{
    if (count < 5)
        throw std::runtime_error("usage: build_font OUTLINE-FONT PIXEL-SIZE LINE-HEIGHT TARGET.fnt TEXT-FILE ...");
    const std::filesystem::path target = std::filesystem::absolute(arguments[4]);
    const std::set<uint32_t>    codes = CollectCodes(count - 5, arguments + 5);
    if (arguments[2] == std::string("game"))
        return BuildGameFace(arguments[1], target, codes);

    // Letters that reach below the base line end with the line.
    const uint32_t       lineHeight = uint32_t(atoi(arguments[3]));
    const T_GLYPH_SHEET  sheet = RenderGlyphs(arguments[1], uint32_t(atoi(arguments[2])), codes, HINT_FULLY);
    const T_SHEET_GLYPH& lowest = GlyphOf(sheet, 'p');
    // Height less top is how far 'p' reaches below the base line: 14 high with a top of 10 gives
    // 4, so a line of 24 has its base at 20.
    SaveFontFiles(sheet, lineHeight, lineHeight - uint32_t(lowest.height - lowest.top), target);
}
}

int main(int count, char** arguments)
{
    T_EXEC_INIT options = {};
    options.mainMemory = 64 << 20;
    options.debugMemory = 1 << 20;
    if (!InitExec(&options))
        return EXIT_FAILURE;
    InitTextureSystem();

    int result = EXIT_SUCCESS;
    // Errors of the build end here as a message and an exit code, so that the shutdown below runs
    // in either case, in the reverse order of the start.
    try
    {
        BuildFont(count, arguments);
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_font: %s\n", failure.what());
        result = EXIT_FAILURE;
    }
    KillTextureSystem();
    KillExec();
    return result;
}
