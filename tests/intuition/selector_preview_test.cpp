/*
 * Checks the selectors for fonts and textures, which are built around a file selector and add a
 * preview of the chosen file. The chosen font is given to the sample gadget, and the chosen
 * texture is held for as long as it is shown. Both tests look at use counts once the selector has
 * closed, where a use not given back would show.
 */
#include "exec/file/file.h"
#include "picasso/text/text.h"
#include "picasso/texture/texture_convert.h"
#include "selector_context.h"

namespace
{
class cPreviewSelectorTest : public cSelectorTest
{
protected:
    static constexpr uint32_t ITEM_MODE   = 0x9010;
    static constexpr uint32_t ITEM_LEVELS = 0x9011;
};

using testing::ElementsAre;
}

TEST_F(cPreviewSelectorTest, FontSelectorShowsSamplesInTheChosenFont)
{
    const std::string    folder   = MakePathFromSystem("Resources\\Fonts")->text;
    // Noted before the selector exists, as the samples fall back on this font and must give up
    // their use of it.
    const uint32_t       uses     = _IntBase.prefs.gadgetFont->useCount;
    const T_FONTSEL_INIT init     = {.files = {.owner = m_window, .id = ID, .title = "Font", .okText = "Open", .folder = folder.c_str(),
                                               .fileName = "MS Sans Serif8.fnt"}};
    T_FONTSEL*           selector = NewFontSelector(&init);
    Pass(2);
    EXPECT_EQ(GetKeyGadget(selector->window), selector->selector->nameField);
    T_FONT* font = LoadFontFromSelector(selector, true);
    ASSERT_NE(font, nullptr);
    EXPECT_EQ(selector->samples->font, font);

    // What can't be opened leaves the usual font, with a message.
    for (const bool byFullPath : {true, false})
    {
        strcpy(selector->selector->fileName, "NOTICE.txt");
        EXPECT_EQ(LoadFontFromSelector(selector, byFullPath), nullptr);
        EXPECT_EQ(selector->samples->font, _IntBase.prefs.gadgetFont);
        Pass();
        EXPECT_THAT(Names(selector->window->children), ElementsAre("Font error"));
        // Enter has to close the message alone and not reach the selector behind it.
        Key(KEY_ENTER);
        EXPECT_TRUE(IsWindowOpen(selector->window));
    }
    // The file name is still NOTICE.txt, so this fails too, and the selector closes while the
    // samples have the usual font.
    LoadFontFromSelector(selector, true);
    SendWindowMessage(selector->window, 0, ACT_TERMINATE, nullptr);
    Pass();
    EXPECT_EQ(_IntBase.prefs.gadgetFont->useCount, uses) << "all uses of the font went with the selector";
}

TEST_F(cPreviewSelectorTest, TextureSelectorSetsTheConversion)
{
    const std::string   folder   = MakePathFromSystem("Resources\\Fonts")->text;
    const T_TEXSEL_INIT init     = {.files     = {.owner = m_window, .id = ID, .title = "Texture", .okText = "Open", .cancelText = "Cancel",
                                                  .folder = folder.c_str(), .defaultPattern = "*.tex"},
                                    .mipLevels = 1, .pixelMode = MODE_ARGB_8888, .scale = 1.0f};
    T_TEXSEL*           selector = NewTextureSelector(&init);
    Pass(2);
    EXPECT_EQ(LoadTextureFromSelector(selector), nullptr) << "nothing is chosen yet";
    TakeSent();

    const auto choose = [selector](uint32_t item, int32_t entry)
    {
        t_gadget* box = Find(selector->window, item);
        // Sets the entry before the wanted one, which the owner doesn't hear of, and lets a key
        // press make the last step. For entry 8 that is 7 and one down. Entries count from 0, so
        // entry 2 of the levels reads "3".
        UpdateDropBox(box, entry - 1);
        SetCurrentGadget(selector->window, box);
        Key(KEY_DOWN);
        return std::string(GetDropBoxEntry(box)->name);
    };
    EXPECT_EQ(choose(ITEM_MODE, 8), "RGB_565");
    EXPECT_EQ(TextureConversion.mode, uint32_t{MODE_RGB_565});
    EXPECT_EQ(choose(ITEM_LEVELS, 2), "3");
    EXPECT_EQ(TextureConversion.levelsBuilt, 3u);
    EXPECT_EQ(TextureConversion.levelsUsed, 3u);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW, ACT_REQUESTER_PREVIEW));

    // The selector holds a use of the picture that it shows.
    ClickOn(selector->selector->fileList, 30, 8);
    T_TEXTURE* texture = LoadTextureFromSelector(selector);
    ASSERT_NE(texture, nullptr);
    // One use is the test's own from loading, the second the selector's. Closing the selector
    // gives back just its own, so the test still has to release the texture.
    SetSelectorPreviewTexture(selector, texture);
    EXPECT_EQ(texture->useCount, 2u);
    Pass();
    RemoveTextureSelector(selector);
    Pass();
    EXPECT_EQ(texture->useCount, 1u);
    RemoveResource(texture);
}
