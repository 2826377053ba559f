/*
 * Edits palettes through the palette tool and through its window inside another tool, then loads
 * the saved files again to see what they hold. Colours arrive by drops, from the selector or out
 * of a picture. Files are named and questions answered in advance, so those calls stand before the
 * action that needs them. Several steps close the tool and start it again, and go on with the
 * document that comes back.
 */
#include "media_desk.h"
#include "tools/palette/palette_window.h"
#include "tools/palette/swatches.h"

namespace
{
constexpr uint32_t NEW = 257, CLOSE = 259, SAVE = 260, EXPORT = 264, DELETE = 20481;

class Palettes : public cMediaTest
{
protected:
    // Send gets the address of this call's own copy, so the colour has to be taken over before it
    // returns.
    void DropColour(t_Window* window, T_RGBA colour) const { desk.Send(window, DROPPED_COLOUR, ACT_RECEIVE_OBJECT, &colour); }

    // Only the palette matters, so no pixels are set. The list needs an entry for each 8 bit
    // index, 256 in all.
    std::string WritePalettedPicture(const std::string& file, const std::vector<uint32_t>& palette) const
    {
        auto* bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, "picture", nullptr, RES_OWN_NAME));
        AllocRaster(&bitmap->raster, MODE_P_8, 4, 4);
        SetRasterPalette(&bitmap->raster, palette.data());
        EXPECT_TRUE(SaveResourceAs(bitmap, Path(file).c_str()));
        RemoveResource(bitmap);
        return Path(file);
    }

    // Empty if the file can't be opened, so a missing file shows as a wrong list of colours.
    std::vector<uint32_t> ColoursOf(const std::string& file) const
    {
        std::vector<uint32_t> colours;
        if (T_PALETTE* palette = OpenPalette(Path(file).c_str()))
        {
            for (const T_PALETTE_ENTRY& entry : palette->entries)
                colours.push_back(GetConstantTRGBA(&entry.colour));
            RemoveResource(palette);
        }
        return colours;
    }
};
}

TEST_F(Palettes, AreEditedSavedExportedAndComeBackWithTheTool)
{
    t_Window* tool = desk.Start("Palette");
    desk.Choose(tool, NEW);
    t_Window* document = desk.Find("Untitled-1");
    for (const T_RGBA& colour : {T_RGBA{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}})
        DropColour(document, colour);
    Click(document, 70, 8);             // a fourth one, black
    Click(document, 19, 8);             // no fifth one in the gap between two
    // The entries are 18 apart, at 8, 26, 44 and 62. Going 54 to the right from the first
    // therefore ends on the fourth.
    Drag(document, {8, 8, 54, 0});      // red onto it

    // The selector edits the entry that is deleted.
    DoubleClick(document, 26, 8);
    EXPECT_TRUE(desk.Find("Edit colour"));
    desk.Picture("palette");
    desk.Choose(tool, DELETE);
    EXPECT_FALSE(desk.Find("Edit colour"));

    desk.WillChooseFile(Path("warm"));
    desk.Choose(tool, SAVE);
    // Green, the second entry, was deleted, and the black one has become red.
    EXPECT_THAT(ColoursOf("warm.pal"), ElementsAre(0xFFFF0000, 0xFF0000FF, 0xFFFF0000));
    desk.Choose(tool, EXPORT);
    EXPECT_EQ(Read("System/Resources/Palettes/warm.txt"), "0xffff0000\r\n0xff0000ff\r\n0xffff0000\r\n");
    // The text is replaced so that the next export finds a file in its way. Refusing must leave it
    // as it is.
    Write("System/Resources/Palettes/warm.txt", "notes");
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    desk.Choose(tool, EXPORT);
    EXPECT_EQ(Read("System/Resources/Palettes/warm.txt"), "notes");

    const std::string saved = Read("warm.pal");
    desk.Close(tool);
    tool = desk.Start("Palette");
    ASSERT_TRUE(desk.Find("warm"));
    // A new font makes the windows lay themselves out again, which must not count as a change of
    // the palette.
    SendFontChangedMessage(_IntBase.displayHandlers);
    EXPECT_FALSE(IsModified(desk.Find("warm")));
    desk.Choose(tool, SAVE);
    EXPECT_EQ(Read("warm.pal"), saved);

    // A colour that its selector still shows is a change, too.
    const T_RGBA green = {0, 255, 0, 255};
    DoubleClick(desk.Find("warm"), 8, 8);
    // The colour goes to the selector and not to the palette window. Closing the tool must still
    // ask, and save it.
    DropColour(desk.Find("Edit colour"), green);
    desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.Close(tool);
    EXPECT_THAT(ColoursOf("warm.pal"), ElementsAre(0xFF00FF00, 0xFF0000FF, 0xFFFF0000));
    tool = desk.Start("Palette");

    // So is a comment.
    DoubleClick(desk.Find("warm"), 8, 8);
    desk.Pass();
    desk.ClickOn(desk.Find("Edit colour"), SWATCH_COMMENT);
    // Typed behind the comment that is already there, which ends in "colour", as the check below
    // shows.
    desk.Type(" of leaves");
    ISetActiveWindow(tool);
    desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.Close(tool);
    EXPECT_THAT(Read("warm.pal"), HasSubstr("colour of leaves"));
    tool = desk.Start("Palette");

    desk.Drop(tool, Write("cut.pal", saved.substr(0, 60)));
    EXPECT_THAT(desk.BoxText(), HasSubstr("damaged"));
    // A file that ends too early must not leave a half read document behind.
    EXPECT_FALSE(desk.Find("cut"));
}

TEST_F(Palettes, TakenFromAPictureHaveOneBlackAndAreAskedAbout)
{
    t_Window* tool = desk.Start("Palette");
    desk.Drop(tool, WritePicture("leaf.tga", 16, 16, 0xFF218442));
    desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.WillChooseFile(Path("leaf.pal"));
    desk.Choose(tool, CLOSE);
    EXPECT_FALSE(desk.Find("leaf"));
    // The picture has one colour. The second entry is the added black, with an alpha of 0.
    EXPECT_THAT(ColoursOf("leaf.pal"), ElementsAre(0xFF218442, 0));

    // One with a palette keeps that, in its order.
    std::vector<uint32_t> palette(256, 0x102030);
    palette[0] = 0x604020;
    palette[1] = 0x604021;
    desk.Drop(tool, WritePalettedPicture("bark.bmp", palette));
    desk.WillChooseFile(Path("bark.pal"));
    desk.Choose(tool, SAVE);
    // The palette's alpha isn't kept: 0x102030 comes back opaque, as 0xFF102030.
    for (uint32_t& colour : palette)
        colour |= 0xFF000000;
    EXPECT_EQ(ColoursOf("bark.pal"), palette);

    desk.Drop(tool, Path("HVN/Resources/Textures/Ridge/RidgeGrass.tex"));
    EXPECT_THAT(desk.BoxText(), HasSubstr("has no palette"));
}

TEST_F(Palettes, InsideAnotherToolAreFilledUpAndSavedWhenTheyClose)
{
    // The file doesn't exist yet, nor does its folder. The window starts with 32 grey entries, so
    // the dropped colour becomes the 33rd.
    t_Window* window = OpenPaletteWindow(desk.Start("NoteBook"), Path("own/skin.pal").c_str(), {100, 100, 200, 80}, 32);
    DropColour(window, {1, 2, 3, 255});
    // No answer is queued: here closing saves without asking.
    desk.Close(window);
    const std::vector<uint32_t> colours = ColoursOf("own/skin.pal");
    // Stops the test on a wrong size, as front() and back() need at least one entry.
    ASSERT_EQ(colours.size(), 33u);
    EXPECT_EQ(colours.front(), 0xFF606060);
    EXPECT_EQ(colours.back(), 0xFF010203);
}
