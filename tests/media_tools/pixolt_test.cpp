/*
 * Drives the texture tool as its user would, by dropped files, menus, keys and clicks on the desk,
 * and judges it by the files it leaves and the windows it shows. The fixture starts the tool for
 * each of its tests, and its helpers make pictures and textures, drop them on a window and read a
 * texture back as one pixel per level. Answers to questions and choices of files are queued on the
 * desk before the action that asks for them, so that order has to be kept. Two plain tests at the
 * end call the cutting grid and the raw decoder directly.
 */
#include "media_desk.h"
#include "plugins/pixolt/cuts.h"
#include "plugins/pixolt/levels.h"
#include "plugins/pixolt/pixolt.h"
#include "plugins/pixolt/raw_decode.h"

namespace
{
constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;

class Pixolt : public cMediaTest
{
protected:
    // The tool gets the whole path, but a document's window is found by the file name alone. The
    // result is null if no such window came up, so tests that depend on it check it first.
    t_Window* Open(const std::string& path) const
    {
        desk.Drop(tool, path);
        return desk.Find(NameOf(path).c_str());
    }

    // The codes of the menu items are a base plus the value, so a mode or a number of levels can
    // be added as it is.
    void Convert(t_Window* document, uint32_t mode, uint32_t levels) const
    {
        desk.Choose(document, ITEM_FORMAT + mode);
        desk.Choose(document, ITEM_LEVELS + levels);
    }

    // Where the mouse stands decides what the file is for: it may replace one level or one entry
    // of a bank, or be added as a new entry. The place counts from the document's user area, hence
    // the offsets.
    void DropAt(t_Window* document, int32_t x, int32_t y, const std::string& path) const
    {
        desk.MoveMouse(document->user.x + x, document->user.y + y);
        desk.Drop(document, path);
    }

    // Somebody who has used the tools has packed the installation's textures, which are delivered unpacked.
    std::string ReadUnpacked(const std::string& file) const
    {
        // The size is that of the latest load, so no other load may come between these two lines.
        // It is passed on because the bytes of a texture contain zeros, and a string made from the
        // bare pointer would end at the first of them.
        uint8_t*          bytes = LoadFile(Path(file).c_str());
        const std::string text(reinterpret_cast<const char*>(bytes), GetLoadFileSize());
        FreeMem(bytes);
        return text;
    }

    // Leaves a green DXT5 texture under the given name, and picture.png beside it in the test's
    // folder. The returned path is ready to be dropped.
    std::string WriteTexture(const std::string& file, uint32_t width, uint32_t height) const
    {
        const std::string       picture = WritePicture("picture.png", width, height, GREEN);
        // The opened source is a temporary that lives until the end of this statement, long enough
        // for the conversion to read it. Nine levels is a request that small pictures do not
        // reach: 32 x 4 ends after three.
        const T_HELD<T_TEXTURE> texture = ConvertTexture(OpenTextureSource(picture).get(), MODE_DXT5, 9);
        fs::create_directories(Host(file).parent_path());
        EXPECT_TRUE(SaveResourceAs(texture.get(), Path(file).c_str()));
        return Path(file);
    }

    // The first pixel of each level.
    static std::vector<uint32_t> Corners(const T_TEXTURE* texture)
    {
        std::vector<uint32_t> corners;
        // The number of pixels found so far is also the index of the next level. The loop ends at
        // the first level that cannot be read, so the length of the result is the number of
        // levels.
        for (T_OWN_RASTER colours; ReadLevel(texture, uint32_t(corners.size()), &colours);)
            corners.push_back(colours.Colours()[0]);
        return corners;
    }

    T_HELD<T_TEXTURE> Texture(const std::string& file) const { return OpenTextureSource(Path(file)); }

    // Not const, because a test that closes the tool starts another one and has to put its window
    // here.
    t_Window* tool = desk.Start("Pixolt");
};
}

TEST_F(Pixolt, WritesEveryTextureAndBankAsItWas)
{
    std::vector<std::string> files;
    // The names are gathered before anything is opened, since the loop below writes into the same
    // folders and a directory should not change while it is being walked.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(installation.Path()))
        if (entry.path().extension() == ".tex" || entry.path().extension() == ".bnk")
            files.push_back(entry.path().lexically_relative(installation.Path()));
    // Without this an empty installation would pass, as the loop below would have nothing to
    // compare.
    ASSERT_GT(files.size(), 50u);
    for (const std::string& file : files)
    {
        const std::string before   = ReadUnpacked(file);
        t_Window*         document = Open(Path(file));
        ASSERT_TRUE(document) << file;
        // One step right and one back leave the hot spot where it was, but the document still
        // counts as modified. So closing it asks to save, and a full write takes place with
        // contents that should equal the old ones.
        desk.Key(KEY_RIGHT);
        desk.Key(KEY_LEFT);
        ASSERT_TRUE(IsModified(document)) << file;
        desk.WillAnswer(REQUESTER_ITEM_OK);
        desk.Close(document);

        // Every load says of a format with alpha that it has some.
        EXPECT_TRUE(std::ranges::equal(Read(file), before,
                                       [](char now, char old) { return now == old || now == char(old | TEXTURE_ALPHA); })) << file;
    }
}

TEST_F(Pixolt, KeepsConversionHotSpotAndCutsInTheFile)
{
    // 512 x 256 in cells of 128 x 128 gives four columns and two rows, eight cuts.
    t_Window* document = Open(WriteTexture("meadow.tex", 512, 256));
    desk.Key(KEY_RIGHT);
    desk.Choose(document, ITEM_SHOW_HOT_SPOT);
    desk.Choose(tool, ITEM_CUT);
    t_Window* cutting = desk.Find("Cut Texture");
    for (const uint32_t item : {12, 4, 4, 8})       // 128 x 128, cut twice, centre
        desk.ClickOn(cutting, item);
    // This point lies in the first cut, which is then deleted. The next one takes its place as the
    // selected cut, and the key moves that cut's hot spot up by one.
    Click(document, 4, 6);
    desk.Key(KEY_DELETE);
    desk.Key(KEY_UP);
    desk.Picture("pixolt cuts");
    desk.ClickOn(cutting, 5);
    // The cuts have to survive a change of format and of the number of levels.
    Convert(document, MODE_ARGB_4444, 3);
    Click(document, 100, 100, ACT_RMOUSE_DOWN, ACT_RMOUSE_UP);
    desk.Picture("pixolt texture");
    desk.Key(KEY_ESCAPE);

    desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.Close(document);
    const T_HELD<T_TEXTURE> saved = Texture("meadow.tex");
    // The single step to the right at the beginning is the 1 in hotX. The mode constant is
    // converted so that both tuples have the same types.
    EXPECT_EQ(std::tuple(saved->mode, CountLevels(saved.get()), saved->hotX), std::tuple(uint32_t{MODE_ARGB_4444}, 3u, 1));
    const T_PIXEL_CUTS cuts = ReadCuts(saved.get());
    // 4 * 2 - 1 = 7: cutting a second time added nothing, because cells that are already cut are
    // left out, and one cut was deleted.
    ASSERT_EQ(cuts.size(), 512u / 128 * (256 / 128) - 1);
    // Left, top, right and bottom are inclusive, followed by the cut's own hot spot. The centre of
    // 128 pixels is 63 in both directions, and the key has made the vertical one 62.
    EXPECT_EQ(cuts[0], (T_PIXEL_CUT{128, 0, 255, 127, 63, 62}));
}

TEST_F(Pixolt, ConvertsToEveryOfferedFormatAndBack)
{
    // The levels are 32 x 4, 16 x 2 and 8 x 1, so three come out although nine are asked for.
    const T_HELD<T_TEXTURE> white = OpenTextureSource(WritePicture("white.png", 32, 4, 0xFFFFFFFF));
    for (const uint32_t mode : FORMATS)
    {
        const T_HELD<T_TEXTURE> converted = ConvertTexture(white.get(), mode, 9);
        ASSERT_TRUE(converted) << format_names[mode];
        EXPECT_EQ(converted->mode, mode);
        // Alpha is in the top byte, so this bound asks for its upper four bits to be set in each
        // level. The colour below may lose as much as the format demands.
        EXPECT_THAT(Corners(converted.get()),
                    testing::AllOf(testing::SizeIs(3), testing::Each(testing::Ge(0xF0000000)))) << format_names[mode];
    }
}

// A picture's texture goes to the application's resources: the picture itself stays.
TEST_F(Pixolt, PatchesLevelsAndTheirAlpha)
{
    t_Window*         document = Open(WritePicture("wall.png", 64, 64, RED));
    const std::string picture  = Read("wall.png");
    // An alpha format in between must not cost the colours: level 0 is still red after the next
    // conversion, which therefore does not start from the A_8 result.
    Convert(document, MODE_A_8, 1);
    Convert(document, MODE_ARGB_4444, 3);
    desk.Choose(document, ITEM_SHOW_LEVELS);
    // The levels stand side by side, 64, 32 and 16 pixels wide. So x = 70 is in the second level
    // and x = 100, further down, in the third.
    DropAt(document, 70, 10, WritePicture("second.png", 32, 32, GREEN));
    DropAt(document, 10, 10, Path("second.png"));      // not its size
    desk.Picture("pixolt levels");
    desk.Choose(document, ITEM_SHOW_COLOURS);
    // With the display switched over, a dropped picture supplies alpha instead of colour. Its grey
    // 0x88 is kept as 0x80 in four bits, and the red of the third level stays: 0x80F00000.
    DropAt(document, 100, 10, WritePicture("mask.png", 16, 16, 0xFF888888));
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_EQ(Read("wall.png"), picture);
    EXPECT_THAT(Corners(Texture("System/Resources/Textures/wall.tex").get()), ElementsAre(0xFFF00000, 0xFF00F000, 0x80F00000));

    // Edited pixels are what a conversion starts from.
    Convert(document, MODE_ARGB_8888, 2);
    // This format is refused with a message box, which has to be closed before the work goes on.
    // Further down the same command succeeds with ARGB_1555.
    desk.Choose(tool, ITEM_GENERATE_ALPHA);
    EXPECT_THAT(desk.BoxText(), HasSubstr("Cannot generate Alpha mask"));
    desk.Close(IGetActiveWindow());
    desk.WillChooseFile(Path("level.tex"));
    desk.Choose(document, ITEM_SAVE_LEVELS);
    // Each level goes to a file of its own, named after the chosen one; this is the green 32 x 32
    // level. Its green is 0xF0 and not 0xFF because the pixels had already been through four bits.
    EXPECT_THAT(Corners(Texture("level_5.tex").get()), ElementsAre(0xFF00F000));
    // Contents that no texture could have show whether the refusal below really spares the
    // existing file.
    Write("level_5.tex", "another");
    desk.WillChooseFile(Path("level.tex"));
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    desk.Choose(document, ITEM_SAVE_LEVELS);
    EXPECT_EQ(Read("level_5.tex"), "another");

    Convert(document, MODE_ARGB_1555, 2);
    // A black mask makes alpha zero everywhere. It is 8 x 8 against a texture of 64 x 64, and both
    // levels must still follow it.
    desk.WillChooseFile(WritePicture("black.bmp", 8, 8, 0xFF000000));
    desk.Choose(tool, ITEM_OPEN_ALPHA);
    desk.WillChooseFile(Path("masked"));
    desk.Choose(tool, ITEM_SAVE_AS);
    // Below 0x01000000 means that alpha is zero, above zero means that some colour is left beneath
    // it.
    EXPECT_THAT(Corners(Texture("masked.tex").get()), testing::Each(testing::AllOf(testing::Gt(0u), testing::Lt(0x01000000u))));
    // Generating alpha makes the pixels opaque again. The plain save then goes to masked.tex,
    // because saving under a new name has made that the document's file.
    desk.Choose(tool, ITEM_GENERATE_ALPHA);
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_THAT(Corners(Texture("masked.tex").get()), testing::Each(testing::Gt(0xFF000000)));
}

TEST_F(Pixolt, BringsAnOpenPictureBackFromAnotherProgram)
{
    t_Window* document = Open(WriteTexture("board.tex", 32, 32));
    desk.WillChooseFile(Path("board.png"));
    desk.Choose(tool, ITEM_SAVE_AS);
    // The document is now called board.png, so the dropped picture belongs to it and replaces its
    // green pixels. The return value is not needed, as the window stays the same.
    Open(WritePicture("board.png", 32, 32, RED));
    // Makes the document modified, so that the blue picture that follows must be turned away.
    desk.Key(KEY_RIGHT);
    Open(WritePicture("board.png", 32, 32, BLUE));      // not over unsaved changes
    EXPECT_TRUE(IsModified(document));
    desk.Choose(tool, ITEM_SAVE);
    // The save does not touch the picture, which keeps the blue that the other program wrote. The
    // texture goes to the application's resources.
    EXPECT_THAT(Corners(Texture("board.png").get()), ElementsAre(BLUE));
    const T_HELD<T_TEXTURE> saved = Texture("System/Resources/Textures/board.tex");
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->mode, MODE_DXT5);
    // The red picture has taken on the format of the document that it came back to, including more
    // than one level.
    EXPECT_THAT(Corners(saved.get()), testing::AllOf(testing::SizeIs(testing::Gt(1)), testing::Each(RED)));
}

// Each is opened, and becomes a texture, as often as its paint program has changed it.
TEST_F(Pixolt, APictureThatComesAgainLeavesNoOldStateToSave)
{
    for (const uint32_t colour : {RED, BLUE})
    {
        // The second round drops a changed picture of the same name while the first document is
        // still open.
        Open(WritePicture("sky.png", 32, 32, colour));
        if (colour == BLUE)
            desk.WillAnswer(REQUESTER_ITEM_OK);     // replace the texture
        desk.Choose(tool, ITEM_SAVE);
    }
    // No answer is queued here: after both saves nothing may be left that the tool would ask
    // about, so it must be gone at once.
    desk.Close(tool);
    EXPECT_FALSE(desk.Find("Pixolt"));
    EXPECT_THAT(Corners(Texture("System/Resources/Textures/sky.tex").get()), ElementsAre(BLUE));
}

TEST_F(Pixolt, AsksBeforeATextureTakesThePlaceOfItsPicture)
{
    Open(WritePicture("logo.png", 32, 32, 0xFF010203));
    const std::string picture = Read("logo.png");
    for (const uint32_t answer : {REQUESTER_ITEM_ABORT, REQUESTER_ITEM_OK})
    {
        desk.WillChooseFile(Path("logo.png"));
        desk.WillAnswer(answer);
        desk.Choose(tool, ITEM_SAVE_AS);
        // An answer that is left over would mean that the question was never asked.
        EXPECT_EQ(desk.AnswersLeft(), 0u);
        // After a refusal the picture must be as it was, after consent it must have changed; one
        // comparison covers both rounds.
        EXPECT_EQ(Read("logo.png") == picture, answer == REQUESTER_ITEM_ABORT);
    }
    desk.WillChooseFile(Path("logo.png"));      // the document's own from now on
    desk.Choose(tool, ITEM_SAVE_AS);
    EXPECT_FALSE(RequesterOf(IGetActiveWindow()));

    desk.WillChooseFile(WritePicture("other.png", 32, 32, RED));
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    // A refused name must not become the document's. The save after it still goes to logo.png,
    // which is why no texture of that name appears in the resources.
    desk.Choose(tool, ITEM_SAVE_AS);
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_FALSE(fs::exists(Host("System/Resources/Textures/logo.tex")));
}

TEST_F(Pixolt, MakesABankOfDroppedPicturesAndOpensItAgainWithTheTool)
{
    desk.Choose(tool, ITEM_NEW);
    desk.Picture("pixolt new bank");
    desk.ClickOn(desk.Find("New texture bank"), 1);
    t_Window* document = desk.Find("Untitled1");
    // One file is written over and over, so the bank has to take the pixels at the time of each
    // drop. Below the existing entries a drop appends.
    for (const uint32_t colour : {RED, RED, BLUE})
        DropAt(document, 10, 150, WritePicture("entry.png", 32, 32, colour));
    // This one falls on the second entry and replaces it, although its width differs: red, red,
    // blue becomes red, green, blue.
    DropAt(document, 50, 20, WritePicture("entry.png", 16, 32, GREEN));
    // Selects the third entry, the one with index 2; the key then moves the hot spot of the bank
    // down to 1.
    Click(document, 80, 20);
    desk.Key(KEY_DOWN);
    desk.WillChooseFile(Path("three"));
    desk.Choose(tool, ITEM_SAVE);

    const T_HELD<T_TEXTURE_BANK> bank(OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks,
                                                                     Path("three.bnk").c_str(), RES_FULL_PATH));
    std::vector<uint32_t>        colours;
    for (const T_TEXTURE& entry : bank->textures)
        colours.push_back(Corners(&entry)[0]);
    EXPECT_THAT(colours, ElementsAre(RED, GREEN, BLUE));
    EXPECT_EQ(bank->hotY, 1);

    Open(Path("System/Resources/Fonts/MS Sans Serif8.fnt"));
    desk.ClickOn(IGetActiveWindow(), 1);
    desk.Picture("pixolt font");
    ISetActiveWindow(desk.Find("three.bnk"));
    desk.Close(tool);
    EXPECT_TRUE(HasCardTexture(_IntBase.prefs.gadgetFont->texture->card));      // the sheet that both fonts had
    // The new tool has to open again what was open when the old one closed, with the same document
    // in front and the same entry selected.
    tool = desk.Start("Pixolt");
    ASSERT_TRUE(desk.Find("MS Sans Serif8.fnt") && desk.Find("three.bnk"));
    EXPECT_STREQ(tool->subTitle.text, "three");
    EXPECT_TRUE(FindGadget(desk.Find("three.bnk"), "Id :2 32x32 RGB_565, 1 level "));
    // The font comes to the front first, as otherwise the bank could be active without the key
    // having done anything.
    ISetActiveWindow(desk.Find("MS Sans Serif8.fnt"));
    desk.Key(KEY_F1 + 5);
    EXPECT_EQ(IGetActiveWindow(), desk.Find("three.bnk"));
    desk.Picture("pixolt bank");
    desk.Choose(tool, ITEM_WINDOWS);
    desk.Picture("pixolt windows");
    t_Window* windows = desk.Find("Windows");
    // The bank is hidden so that the double click on the selected entries of the list has
    // something to bring back.
    ToggleWindowHidden(desk.Find("three.bnk"));
    for (T_LISTBOX_ENTRY* entry : ListBoxOf(FindGadgetByItemCode(windows, 1))->entries)
        entry->flags |= ENTRY_SELECTED;
    desk.Send(windows, 1, ACT_LMOUSE_DBL);
    EXPECT_FALSE(desk.Find("three.bnk")->state & WINDOW_HIDDEN);
    desk.Choose(tool, ITEM_CLOSE_ALL);
    EXPECT_FALSE(desk.Find("three.bnk"));
}

// Four cells side by side, and the picture that they come from is painted anew.
TEST_F(Pixolt, CutsABankFromOnePictureAndFollowsIt)
{
    // Returns the path as well, so that painting and choosing the file can be one step.
    const auto paint = [this](uint32_t colour) { return WritePicture("icons.png", 128, 32, colour); };
    desk.WillChooseFile(paint(GREEN));
    desk.Choose(tool, ITEM_NEW);
    t_Window* dialog = desk.Find("New texture bank");
    // From here the dialog works with the queued picture. 128 x 32 in cells of 32 gives the four
    // entries with the numbers 0 to 3.
    desk.ClickOn(dialog, 14);
    desk.Pass();
    desk.Picture("pixolt cut bank");
    desk.ClickOn(dialog, 1);
    ASSERT_TRUE(desk.Find("Untitled1"));
    desk.Picture("pixolt bank that was cut");
    const std::string picture = Read("icons.png");
    // A bank cannot be written under the name of a picture. Two boxes follow, and the picture must
    // come through unharmed.
    desk.WillChooseFile(Path("icons.png"));
    for (int box = 0; box < 2; ++box)       // replace it; it could not be saved
        desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_EQ(Read("icons.png"), picture);
    desk.WillChooseFile(Path("icons"));
    desk.Choose(tool, ITEM_SAVE);
    desk.Choose(tool, ITEM_CLOSE_ALL);

    paint(BLUE);
    // Two seconds more than the bank make the picture newer even where file times are coarse.
    // Written right after each other, both could carry the same time.
    fs::last_write_time(Host("icons.png"), fs::last_write_time(Host("icons.bnk")) + std::chrono::seconds(2));
    t_Window* document = Open(Path("icons.bnk"));
    // Opening has cut the bank anew from the newer picture, so it differs from its file.
    EXPECT_TRUE(IsModified(document));
    // The pasted copy becomes the fifth entry, with the number 4, and must be blue like the
    // others.
    desk.Choose(tool, ITEM_COPY);
    desk.Choose(tool, ITEM_PASTE);
    EXPECT_TRUE(FindGadget(document, "Id :4 32x32 RGB_565, 1 level "));
    desk.Choose(tool, ITEM_SAVE);
    const T_HELD<T_TEXTURE_BANK> bank(OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks,
                                                                     Path("icons.bnk").c_str(), RES_FULL_PATH));
    ASSERT_EQ(bank->textures.count, 5u);
    for (const T_TEXTURE& entry : bank->textures)
        EXPECT_THAT(Corners(&entry), ElementsAre(BLUE));
}

TEST_F(Pixolt, ConvertsBitmapsAndPlaysFilms)
{
    // In both colours red and blue differ, 0x40 against 0xC0, so equal channels afterwards can
    // only come from the conversion to grey.
    for (const uint32_t colour : {0xFF4080C0, 0xFFC08040})     // as it comes back from another program
    {
        desk.WillChooseFile(WritePicture("photo.bmp", 200, 100, colour));
        desk.Choose(tool, ITEM_OPEN);
        for (const uint32_t item : {ITEM_GREY, ITEM_FILTER, ITEM_ROTATE, ITEM_SAVE})
            desk.Choose(tool, item);
        EXPECT_STREQ(desk.Find("photo.bmp")->subTitle.text, "@100.0% (Grey scale)");
        const uint32_t grey = Corners(Texture("photo.bmp").get())[0];
        EXPECT_EQ(grey >> 16 & 0xFF, grey & 0xFF);
    }
    fs::remove(Host("photo.bmp"));
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_TRUE(fs::exists(Host("photo.bmp"))) << "the window has the only copy";

    // The numbers have gaps, and a film must get across them.
    for (const char* frame : {"walk0001.bmp", "walk0003.bmp", "walk0006.bmp"})
        WritePicture(frame, 64, 32, GREEN);
    desk.WillChooseFile(Path("walk0006.bmp"));
    desk.Choose(tool, ITEM_OPEN_FILM);
    std::set<std::string> captions;
    // The caption is read before each pass, and the set drops repetitions. Which frames six passes
    // show depends on timing, so a subset is enough, but 0003 must be there to prove that the
    // missing 0002 was no end.
    for (int pass = 0; pass < 6; ++pass, desk.Pass())
        captions.insert(desk.Find("walk0006.bmp")->subTitle.text);
    EXPECT_THAT(captions, testing::IsSubsetOf({"Frame : 0000", "Frame : 0001", "Frame : 0003"}));
    EXPECT_THAT(captions, testing::Contains("Frame : 0003"));
    for (const char* frame : {"Frame000001.jpg", "Frame000002.jpg"})       // as the game writes them
        WritePicture(frame, 64, 32, GREEN);
    desk.WillChooseFile(Path("Frame000002.jpg"));
    desk.Choose(tool, ITEM_OPEN_FILM);
    desk.Pass();
    EXPECT_STRNE(desk.Find("Frame000002.jpg")->subTitle.text, "Frame : 0000");
    WritePicture("one, two.png", 32, 32, RED);
    WritePicture("three.png", 32, 32, RED);
    // The comma separates several chosen files, but the first name contains one itself and must
    // not be split there.
    desk.WillChooseFile(Path("one, two.png,three.png"));
    desk.Choose(tool, ITEM_OPEN);
    EXPECT_TRUE(desk.Find("one, two.png") && desk.Find("three.png"));

    desk.Choose(tool, ITEM_OPEN);
    desk.Picture("pixolt bitmaps");
}

TEST_F(Pixolt, MakesRoomForAllLevels)
{
    t_Window* document = Open(WritePicture("wide.png", 256, 128, RED));
    Convert(document, MODE_ARGB_4444, 4);
    desk.Choose(document, ITEM_SHOW_LEVELS);
    desk.Picture("pixolt wide levels");
    // The levels are 256 + 128 + 64 + 32 = 480 pixels wide together. The remaining 18, and 50
    // beyond the height of 128, belong to the window around them.
    EXPECT_EQ(std::pair(document->rect.w, document->rect.h), std::pair(int16_t{498}, int16_t{178}));
}

TEST_F(Pixolt, AsksAboutItsDocumentsInTheOrderOfTheirOpening)
{
    std::string asked;
    for (const char* name : {"a.png", "b.png", "c.png"})
    {
        Open(WritePicture(name, 256, 128, RED));
        desk.Key(KEY_RIGHT);
        // Instead of a fixed answer this one first notes the text of the box and then declines.
        // Declining one document must not end the round, or the later names would be missing.
        desk.WillAnswer([&asked](t_Window* box)
        {
            asked += cToolDesk::BoxText();
            SendWindowMessage(box, REQUESTER_ITEM_ABORT, ACT_LMOUSE_UP, nullptr);
        });
    }
    // Brings the oldest to the front, so that the order of the windows is no longer that of their
    // opening.
    ISetActiveWindow(desk.Find("a.png"));
    desk.Choose(tool, ITEM_CLOSE_ALL);
    EXPECT_THAT(asked, testing::MatchesRegex(".*'a'.*'b'.*'c'.*"));
}

TEST_F(Pixolt, SavesAllThatCanBeWritten)
{
    for (const char* file : {"gone/a.tex", "b.tex"})
    {
        Open(WriteTexture(file, 256, 128));
        desk.Key(KEY_RIGHT);
    }
    fs::remove_all(Host("gone"));
    // A file in the folder's place keeps the folder from being created again, so writing a.tex
    // must fail.
    std::ofstream(Host("gone")) << "no folder";
    desk.Choose(tool, ITEM_SAVE_ALL);
    EXPECT_THAT(desk.BoxText(), HasSubstr("could not be saved"));
    // The one that failed stays modified, so its changes can still be saved elsewhere, and it does
    // not keep the other from being saved.
    EXPECT_TRUE(IsModified(desk.Find("a.tex")));
    EXPECT_FALSE(IsModified(desk.Find("b.tex")));
}

TEST_F(Pixolt, SearchesAFileOfNoKnownKindWithoutChangingIt)
{
    WriteTexture("meadow.tex", 64, 64);
    const std::string bytes = Read("meadow.tex");
    desk.Drop(tool, Write("dump.bin", bytes));
    t_Window* search = desk.Find("Search raw file for images");
    ASSERT_TRUE(search);
    // The first width is taken. A negative and a far too large one must leave the view at the 100
    // from before.
    for (const char* width : {"100", "-3", "99999"})
    {
        strcpy(StringOf(FindGadgetByItemCode(search, 2))->text, width);
        desk.Send(search, 2, ACT_LMOUSE_DBL);
        EXPECT_EQ(TextureViewOf(FindGadgetByItemCode(search->parent, 0x300))->texture->width, 100);
    }
    desk.Picture("pixolt raw");
    ISetActiveWindow(search->parent);
    // With a change in the document a new search would throw it away, so the tool asks. Cancelling
    // keeps the change, and cancelling the save keeps the file.
    desk.Key(KEY_RIGHT);
    desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    desk.Send(search, 2, ACT_LMOUSE_DBL);
    EXPECT_TRUE(IsModified(search->parent));
    desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_EQ(Read("dump.bin"), bytes);

    // The name promises a texture but the contents stop after 200 bytes, which must lead to a
    // message and not to a raw search.
    desk.Drop(tool, Write("cut.tex", bytes.substr(0, 200)));
    EXPECT_THAT(desk.BoxText(), HasSubstr("damaged"));
}

TEST_F(Pixolt, RunsItsJobsOverTheChosenApplication)
{
    const std::string textures = "Game/Resources/Textures/";
    WriteTexture(textures + "Track/grass.tex", 256, 256);
    const std::string           grass   = Read(textures + "Track/grass.tex");
    const std::vector<uint32_t> corners = Corners(Texture(textures + "Track/grass.tex").get());
    const T_HELD<T_TEXTURE> glowing = ConvertTexture(OpenTextureSource(WritePicture("red.png", 64, 64, RED)).get(), MODE_P_8, 2);
    // The flag is not something that a picture could supply, so after the batch it shows what was
    // taken over from the old texture.
    glowing->textureFlags           = TEXTURE_ADDITIVE;
    for (const char* name : {"with.tex", "without.tex"})
        SaveResourceAs(glowing.get(), Path(textures + name).c_str());
    desk.Choose(tool, ITEM_APPLICATION);
    desk.Picture("pixolt application");
    t_Window* list = desk.Find("Set Application path");
    // Entry 1 has to be Game, since the jobs below are checked in its folders.
    SetListBoxEntry(FindGadgetByItemCode(list, 1), 1);
    desk.Send(list, 1, ACT_LMOUSE_UP);

    WritePicture("Game/Creation/Textures/with.jpg", 64, 64, BLUE);
    // Written with its extension and then robbed of it, the file is a real JPEG that the tool has
    // to recognise by its contents.
    fs::rename(Host("Game/Creation/Textures/with.jpg"), Host("Game/Creation/Textures/with"));
    // Here the extended name is already in use. Renaming would destroy the old file, so both must
    // stay as they are.
    Write("Game/Creation/Textures/taken", "new");
    Write("Game/Creation/Textures/taken.jpg", "old");
    desk.Choose(tool, ITEM_ADD_EXTENSIONS);
    EXPECT_EQ(Read("Game/Creation/Textures/taken.jpg") + Read("Game/Creation/Textures/taken"), "oldnew");

    desk.Choose(tool, ITEM_BATCH);
    // Two blue levels: the new texture has as many as the old one. The other texture has no
    // picture and is left alone.
    EXPECT_THAT(Corners(Texture(textures + "with.tex").get()), ElementsAre(BLUE, BLUE));
    EXPECT_EQ(Texture(textures + "with.tex")->textureFlags, TEXTURE_ADDITIVE);
    EXPECT_EQ(Texture(textures + "without.tex")->mode, MODE_P_8);

    desk.Choose(tool, ITEM_COMPRESS);
    const std::string packed = Read(textures + "Track/grass.tex");
    EXPECT_LT(packed.size(), grass.size());
    EXPECT_EQ(Corners(Texture(textures + "Track/grass.tex").get()), corners);
    // A second run must leave a packed file as it is, byte for byte.
    desk.Choose(tool, ITEM_COMPRESS);
    EXPECT_TRUE(Read(textures + "Track/grass.tex") == packed);
}

TEST(Cuts, AGridEndsAtTheEdgesAndLeavesOutWhatIsCut)
{
    // Cells begin at 0, 32, 64 and 96 across and at 0 and 32 down, eight in all. The cut from 40
    // to 70 touches the second and third of the upper row, so six are added. The empty cut lies in
    // the first cell but does not block it. The edges 100 and 40 are themselves the last
    // coordinates.
    T_PIXEL_CUTS cuts = {{40, 10, 70, 12}, {}};
    TextureToolCutGrid(&cuts, 100, 40, 32, 32);
    EXPECT_EQ(cuts, (T_PIXEL_CUTS{{40, 10, 70, 12}, {}, {0, 0, 31, 31}, {96, 0, 100, 31}, {0, 32, 31, 40}, {32, 32, 63, 40},
                                  {64, 32, 95, 40}, {96, 32, 100, 40}}));
}

TEST(RawSearch, DecodesEveryLayoutInsideTheFile)
{
    const std::vector<uint8_t> file = {0xE0, 0x07, 0x00, 0xF8, 0x00, 0x00, 0xFF, 0x00, 0x01};
    // The width is 1, so the two results are two rows. A modulo counts pixels: row 1 begins at 2 +
    // 2 * 2 = 6, giving 0x00FF. With swizzle 1 red and green change places unscaled, so red's 31
    // becomes 0x03E0. The palette lies 1024 bytes before the pixels plus its offset, 7 - 1024 +
    // 1017 = 0, with four bytes an entry: E0 07 00 gives 0x003C. What lies outside the file reads
    // as 0.
    const std::pair<T_RAW_LAYOUT, std::array<uint16_t, 2>> cases[] = {
        {{}, {0x07E0, 0xF800}},
        {{.swizzle = 1}, {0xF800, 0x03E0}},
        {{.modulo = 2}, {0x07E0, 0x00FF}},
        {{.offset = 4, .bytesPerPixel = 3, .modulo = 2048}, {0xF800, 0}},
        {{.offset = 7, .paletteOffset = 1017, .bytesPerPixel = 1}, {0x003C, 0xF800}},
        {{.paletteOffset = -5000, .bytesPerPixel = 1}, {0, 0}},
    };
    for (const auto& [layout, expected] : cases)
    {
        // Left without values on purpose of the check: the decoder has to write both pixels, also
        // those that lie outside the file.
        std::array<uint16_t, 2> pixels;
        DecodeRaw(file, layout, 1, pixels);
        EXPECT_EQ(pixels, expected) << layout.bytesPerPixel;
    }
}
