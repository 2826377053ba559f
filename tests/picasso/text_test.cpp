// Fonts and text: files, measures, wrapping and the letters on the screen.
#include "picasso_context.h"

#include <sstream>

#include "exec/core/utf8.h"
#include "exec/file/file.h"
#include "support/folders.h"

namespace
{
// Font files by hand, with what a test wants to be wrong.
class cFontFile
{
public:
    // Appends the raw bytes of each value in the order given. The argument's type sets the field's
    // width, which is why callers spell out uint16_t or uint32_t.
    template <class... Values>
    cFontFile& Write(Values... values)
    {
        (m_bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
        return *this;
    }

    // A block is a type byte, a four-byte size and the data. The size is always the true one here,
    // so tests that need a false size write the header themselves.
    cFontFile& Block(uint8_t type, const cFontFile& data)
    {
        Write(type, uint32_t(data.m_bytes.size()));
        m_bytes += data.m_bytes;
        return *this;
    }

    // Adds no closing zero: a text that needs one must bring it along.
    cFontFile& Text(const std::string& text)
    {
        m_bytes += text;
        return *this;
    }

    // A glyph of 4 x 6 pixels in the top-left corner of the sheet, one pixel to the right and two down.
    cFontFile& Character(uint32_t code, int16_t advance)
    {
        // A record is 20 bytes: the code, place and size on the sheet, the offset, the advance and
        // a closing field.
        return Write(code, uint16_t{0}, uint16_t{0}, uint16_t{4}, uint16_t{6}, int16_t{1}, int16_t{2}, advance, uint16_t{0});
    }

    std::string m_bytes;
};

// The first number is the line height, which the tests see as steps of 12 per line.
cFontFile Common() { return cFontFile().Write(uint16_t{12}, uint16_t{9}); }
// Length 9 takes in the literal's closing zero, which the font reader needs to find the end of the
// name.
cFontFile Pages() { return cFontFile().Text(std::string("tiny.tex", 9)); }
// The question mark stands in for characters the font lacks, the space among them, so those are 3
// wide.
cFontFile Characters()
{
    return cFontFile().Character('?', 3).Character('A', 7).Character('V', 6).Character('.', 2).Character(0x416, 9);
}
// Pairs are ordered: A before V moves 2 closer, while V before A has no entry and keeps its full
// width.
cFontFile Kerning()
{
    return cFontFile().Write(uint32_t{'A'}, uint32_t{'V'}, int16_t{-2}, uint32_t{'A'}, uint32_t{'A'}, int16_t{-1});
}

class cTextTest : public cPicassoTest
{
protected:
    cTextTest()
    {
        // An open texture of that name serves as the sheet.
        m_sheet = MakeTexture("tiny", 16, 16, std::vector<uint32_t>(256, 0xFFFFFFFF), TEXTURE_ALPHA);
        // Has to come after the sheet is made, because opening the font looks for its texture.
        _FontBase.activeFont =
            Load(cFontFile().Text("BMF\3").Block(2, Common()).Block(3, Pages()).Block(4, Characters()).Block(5, Kerning()));
        SetFontMode(0);
        SetConsoleColour(0xFFFFFF);
    }

    ~cTextTest() override
    {
        // The font goes before the sheet it draws from. It may be null when loading failed in the
        // constructor.
        if (_FontBase.activeFont)
            RemoveResource(_FontBase.activeFont);
        RemoveResource(m_sheet);
    }

    // Replaces tiny.fnt on disk each time, then opens it by name. Returns null for a file that is
    // refused, and the caller has to remove a font that was opened.
    T_FONT* Load(const cFontFile& file)
    {
        std::ofstream(m_folder / "System/Resources/Fonts/tiny.fnt", std::ios::binary) << file.m_bytes;
        return OpenResourceAs<T_FONT>(&_FontBase.fonts, "tiny", RES_OWN_NAME | RES_QUIET);
    }

    static std::pair<int, int> Position()
    {
        int16_t x, y;
        GetConsoleXY(&x, &y);
        return {x, y};
    }

    T_TEXTURE* m_sheet;
};

TEST_F(cTextTest, WidthsCountKerningStyleAndScaleOnce)
{
    ASSERT_TRUE(_FontBase.activeFont);
    // AV is 7 - 2 + 6 = 11. Bold adds one pixel per letter, which makes 13, and scale 1.5 turns 11
    // into 16.5, given as 16.
    const struct { const char* text; uint16_t style; float scale; uint16_t width; } cases[] = {
        {"A", 0, 1, 7}, {"AV", 0, 1, 11}, {"AA", 0, 1, 13}, {"VA", 0, 1, 13}, {" ", 0, 1, 3}, {"Ж", 0, 1, 9}, {"x", 0, 1, 3}, {"", 0, 1, 0},
        {"AV", FONT_BOLD, 1, 13}, {"AV", 0, 2, 22}, {"AV", 0, 1.5f, 16},
    };
    for (const auto& entry : cases)
    {
        SetFontStyle(entry.style);
        SetFontScale(entry.scale);
        EXPECT_EQ(GetStringWidth(entry.text), entry.width) << entry.text << " style " << entry.style << " scale " << entry.scale;

        // The next text begins where this one was measured to end.
        SetConsoleXY(100, 50);
        Print("%s", entry.text);
        EXPECT_EQ(Position().first, 100 + entry.width) << entry.text;
    }
    // Style and scale are shared state that outlasts a call, so they are put back to plain.
    SetFontStyle(0);
    SetFontScale(1);
}

TEST_F(cTextTest, ControlCharactersMoveThePosition)
{
    // Start is (10, 20), tab stops lie 16 apart counted from that x, and a line is 12 high. AVA is
    // 18 wide and ends at 28, past the stop at 26, so its tab goes to 42.
    const struct { const char* text; std::pair<int, int> end; } cases[] = {
        {"\t", {26, 20}}, {"AVA\t", {42, 20}}, {"A\nV", {16, 32}}, {"A\rV", {16, 20}}, {"\n\n", {10, 44}},
    };
    for (const auto& entry : cases)
    {
        // Also sets the left margin: line feed and carriage return go back to x = 10, not to 0.
        SetConsoleXY(10, 20);
        Print("%s", entry.text);
        EXPECT_EQ(Position(), entry.end);
    }
    // Both checks rely on the margin of 10 left by the loop above. Left of the margin the first
    // stop is 26, not the margin itself.
    EXPECT_EQ(TabStop(10 + 16), 10 + 32) << "a position on a stop moves on";
    EXPECT_EQ(TabStop(10 - 4), 10 + 16);
}

TEST_F(cTextTest, LettersAppearWhereTheyAreMeasured)
{
    Draw([]
    {
        SetConsoleXY(10, 20);
        Print("A V");
    });
    // A is drawn one right and two down from the position, so it covers 11 to 15 and 22 to 28. V
    // starts at 10 + 7 + 3 and ends at 25. The right and bottom sides are exclusive.
    EXPECT_EQ(DrawnArea(), (T_RECT{11, 22, 25, 28}));
    EXPECT_EQ(PixelAt(11, 22), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(15, 22), 0u);

    // Cut letters show their part, letters outside nothing, and all still take their room.
    Draw([]
    {
        SetClip(13, 0, 22, 480);
        SetConsoleXY(10, 20);
        Print("A V");
    });
    // The clip outlasts the drawing and is opened again to the full screen.
    SetClip(0, 0, SCREEN_WIDTH, SCREEN_HEIGHT);
    EXPECT_EQ(DrawnArea(), (T_RECT{13, 22, 22, 28}));
    // 10 + 7 + 3 + 6: the advance counts in full even where a letter is cut.
    EXPECT_EQ(Position().first, 26);
}

TEST_F(cTextTest, TextKeepsTheStateItWasPrintedWith)
{
    // The letters are drawn after the function returns, so each text must carry its own colour and
    // scale instead of reading the current ones.
    Draw([]
    {
        SetConsoleXY(10, 20);
        SetConsoleColour(0xFF00FF00);
        SetFontScale(2);
        Print("A");
        SetConsoleColour(0xFF0000);
        SetFontScale(1);
        SetConsoleXY(50, 20);
        Print("A");
    });
    EXPECT_EQ(PixelAt(12, 24), 0x00FF00u);
    // The last pixel of the doubled letter: it begins at (12, 24), because the offset is scaled
    // too, and is 8 x 12 pixels large.
    EXPECT_EQ(PixelAt(19, 35), 0x00FF00u);
    EXPECT_EQ(PixelAt(51, 22), 0xFF0000u);
}

// More text than the store holds at first: the entries follow their texts.
TEST_F(cTextTest, LongFramesKeepTheirTexts)
{
    Draw([]
    {
        // Twenty texts to a row, alternating two letters and one, so that a text mixed up with its
        // neighbour shows at once.
        for (int i = 0; i < 200; ++i)
        {
            SetConsoleXY(i % 20 * 30, i / 20 * 14);
            Print("%s", i % 2 ? "A" : "AA");
        }
    });
    EXPECT_EQ(PixelAt(1, 2), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(7, 2), 0xFFFFFFu) << "the second letter of the first text";
    // The second text begins at 30 and has one letter. A second letter would light this pixel.
    EXPECT_EQ(PixelAt(37, 2), 0u);
    // The last text, number 199, stands in column 19 of row 9.
    EXPECT_EQ(PixelAt(19 * 30 + 1, 9 * 14 + 2), 0xFFFFFFu);
}

TEST_F(cTextTest, BlocksWrapAtSpacesAndNeverHang)
{
    // At width 20 three A fit, 7 + 6 + 6 = 19, so ten need four lines. An empty text still has one
    // line. The last case fits a break after the dot: "A.", then six letters of 37 pixels, then
    // one.
    const struct { const char* text; int32_t width; int16_t height; } cases[] = {
        {"AA AA", 100, 12}, {"AA AA", 20, 24}, {"AA\nAA", 100, 24}, {" AAAAAAAAAA", 20, 48}, {"", 20, 12}, {"A 100% A", 20, 36},
        {"A.AAAAAAA", 41, 36},
    };
    for (const auto& entry : cases)
    {
        int16_t size[2];
        GetFormatStringDimensions(entry.text, size, entry.width);
        // The width comes back as it was given, even when the text is narrower.
        EXPECT_EQ(size[0], entry.width);
        EXPECT_EQ(size[1], entry.height) << entry.text;

        PrintBlock(entry.text, 100, 0, entry.width, false);
        // Printing must break lines just as measuring did: for a height of 24 the last line starts
        // at 12.
        EXPECT_LT(Position().second, entry.height) << entry.text;
    }

    // The loop printed texts without drawing them. They must be dropped here, or they would widen
    // the area measured next.
    PrepareTextBuffer();
    Draw([] { PrintBlock("AA AA", 100, 0, 20, false); });
    EXPECT_EQ(DrawnArea(), (T_RECT{101, 2, 111, 20}));
    Draw([] { PrintBlock("A", 100, 0, 27, true); });
    // The letter is 7 wide in 27, so centring moves it by 10, and its own offset adds one more.
    EXPECT_EQ(DrawnArea().x0, 111);
}

// Whatever is wrong with a font file: no font, no fault, and the fonts in use go on.
TEST_F(cTextTest, DamagedFontsAreRefused)
{
    const cFontFile good = cFontFile().Text("BMF\3").Block(2, Common()).Block(3, Pages()).Block(4, Characters());
    // Each file breaks one thing, from the letters at the start to the sheet that the page names.
    // The size of 4000 promises far more bytes than follow it.
    const struct { const char* what; cFontFile file; } cases[] = {
        {"empty", {}},
        {"other letters", cFontFile().Text("XYZ\3").Block(2, Common()).Block(3, Pages())},
        {"a block longer than the file", cFontFile().Text("BMF\3").Block(2, Common()).Write(uint8_t{3}, uint32_t{4000}).Text("tiny.tex")},
        {"old version, block without room for its size", cFontFile().Text("BMF\2").Write(uint8_t{2}, uint32_t{1})},
        {"no metrics", cFontFile().Text("BMF\3").Block(3, Pages())},
        {"no page", cFontFile().Text("BMF\3").Block(2, Common()).Block(4, Characters())},
        {"page name without end", cFontFile().Text("BMF\3").Block(2, Common()).Block(3, cFontFile().Text("tiny.tex"))},
        {"missing sheet", cFontFile().Text("BMF\3").Block(2, Common()).Block(3, cFontFile().Text(std::string("none.tex", 9)))},
    };
    for (const auto& entry : cases)
        EXPECT_FALSE(Load(entry.file)) << entry.what;

    // Characters before the page, a last record cut short, and no question mark: a font all the same.
    cFontFile cut = cFontFile().Character('A', 7).Write(uint32_t{'V'});
    // The blocks come in another order and the letters at the start are small. V has just its
    // code, 4 of 20 bytes, so it is dropped. With no question mark to replace it, it adds nothing
    // to the width of 7.
    T_FONT*   font = Load(cFontFile().Text("bmf\3").Block(4, cut).Block(2, Common()).Block(3, Pages()));
    ASSERT_TRUE(font);
    EXPECT_EQ(GetFontStringWidth(font, "AV"), 7);
    RemoveResource(font);
}

// What the font tool saves is another layout: it may not replace the font.
TEST_F(cTextTest, FontFilesAreNotOverwritten)
{
    const std::filesystem::path path = m_folder / "System/Resources/Fonts/tiny.fnt";
    // Taken before the attempt, because a save that fails after opening the file could already
    // have emptied it.
    const auto                  size = file_size(path);
    EXPECT_FALSE(SaveResourceAs(_FontBase.activeFont, ToEnginePath(path.c_str()).c_str()));
    EXPECT_EQ(file_size(path), size);
}

// The built installation's interface font.
class cInterfaceFontTest : public cPicassoTest
{
protected:
    cInterfaceFontTest()
    {
        const auto options = std::filesystem::copy_options::recursive;
        // The fixture starts with an empty fonts folder, so the real files are copied into it
        // before the font can be opened by name.
        std::filesystem::copy(INSTALLATION_FOLDER + "/System/Resources/Fonts", m_folder / "System/Resources/Fonts", options);
        m_font = OpenResourceAs<T_FONT>(&_FontBase.fonts, "MS Sans Serif8", RES_OWN_NAME | RES_ACTIVATE);
    }

    ~cInterfaceFontTest() override
    {
        if (m_font)
            RemoveResource(m_font);
    }

    T_FONT* m_font;
};

TEST_F(cInterfaceFontTest, HasEveryCharacterOfTheTexts)
{
    ASSERT_TRUE(m_font);
    std::string missing;
    for (const auto& table : std::filesystem::directory_iterator(SOURCE_FOLDER + "/data/texts"))
    {
        if (table.path().extension() != ".table")
            continue;
        std::ostringstream text;
        text << std::ifstream(table.path()).rdbuf();
        const std::string characters = text.str();
        uint16_t          code;
        for (const char* at = characters.c_str(); *at;)
        {
            // Returns where the next character begins, so the bytes from at to next are exactly
            // one character and can be listed as they are.
            const char* next = Utf8Decode(at, &code);
            // A character is missing when it gets the same glyph as 0xFFFF, which stands for a
            // code the font doesn't have. Spaces and control characters aren't checked.
            if (code > ' ' && GetGlyph(m_font, code) == GetGlyph(m_font, 0xFFFF))
                missing.append(at, next);
            at = next;
        }
    }
    // The question mark is itself the replacement glyph, so the comparison above reports it even
    // when the font has it.
    std::erase(missing, '?');
    EXPECT_EQ(missing, "");
}

// Windows are laid out for these sizes and grow with a larger font.
TEST_F(cInterfaceFontTest, FitsTheInterface)
{
    ASSERT_TRUE(m_font);
    EXPECT_EQ(GetFontHeight(m_font), 13);
    // Allows 4 pixels either way, while the height must match exactly.
    EXPECT_NEAR(GetFontStringWidth(m_font, "TEST T_STRING"), 72, 4);
}

TEST(Fonts, OpenFromAnEncryptedCopy)
{
    // Without a fixture the test holds both scopes itself, the exec scope first, as the screen is
    // opened and closed within it.
    const cExecScope   exec;
    const cScreenScope screen(DisplayBackend::Null, "640x480x32");
    const std::string  path = ToEnginePath((std::filesystem::current_path() / "secret.fnt").c_str());
    std::vector<uint8_t> font;
    ASSERT_TRUE(ReadWholeFile(ToEnginePath((INSTALLATION_FOLDER + "/System/Resources/Fonts/MS Sans Serif8.fnt").c_str()).c_str(), &font));
    // The last argument selects the encrypted form, which isn't stored as a plain file of this
    // name.
    ASSERT_EQ(SaveFile(path.c_str(), font.data(), font.size(), 1), FILE_OK);
    // Makes sure that the font opened below can't come from a plain copy.
    ASSERT_FALSE(PlainFileExists(path.c_str()));
    EXPECT_TRUE(OpenResource(&_FontBase.fonts, path.c_str(), RES_FULL_PATH | RES_OWN_NAME));
}
}
