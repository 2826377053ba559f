/*
 * Builds a small folder, has the tool scan it, deletes one branch, then saves and opens the result
 * again. The tree's lines, read as paths below the dropped folder, must be the same before saving
 * and after loading.
 */
#include "media_desk.h"

using Hoardex = cMediaTest;

TEST_F(Hoardex, ScansAFolderAndKeepsWhatIsLeftOfItsTree)
{
    constexpr uint32_t NEW = 257, SAVE = 260;
    const auto         linesOf = [](t_Window* document) { return Branches(TreeOf(FindGadgetByItemCode(document, 1))->root); };
    for (const char* file : {"pack/a.txt", "pack/b.tex", "pack/gone/c.txt", "pack/kept/d.wav"})
        Write(file, "bytes");

    t_Window* tool = desk.Start("Hoardex");
    desk.Choose(tool, NEW);
    t_Window* document = desk.Find("Untitled-1");
    desk.Drop(document, Path("pack"));
    desk.Drop(document, Path("pack/a.txt"));        // no folder
    ChooseBranch(document, "gone");
    desk.Picture("hoardex");
    desk.Key(KEY_DELETE);
    // Folders come before files. Dropping a.txt by itself added no second line for it.
    EXPECT_THAT(linesOf(document), ElementsAre("kept", "kept/d.wav", "a.txt", "b.tex"));

    // The tool waits for its document.
    desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    desk.Close(tool);
    // Nothing can be created below a plain file, so this save fails and the document must stay
    // modified.
    desk.WillChooseFile(Path("pack/a.txt/no folder"));
    desk.Choose(tool, SAVE);
    EXPECT_TRUE(IsModified(document));
    desk.Close(IGetActiveWindow());

    desk.WillChooseFile(Path("all"));
    desk.Choose(tool, SAVE);
    desk.Close(tool);
    tool = desk.Start("Hoardex", Path("all.blk"));
    ASSERT_TRUE(desk.Find("all"));
    EXPECT_THAT(linesOf(desk.Find("all")), ElementsAre("kept", "kept/d.wav", "a.txt", "b.tex"));

    // Only the first 100 bytes are kept, so the load has to be refused with a message.
    desk.Drop(tool, Write("cut.blk", Read("all.blk").substr(0, 100)));
    EXPECT_THAT(desk.BoxText(), HasSubstr("damaged"));
}
