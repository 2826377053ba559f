/*
 * Draws pages in the window designer with mouse and keys, and checks the gadgets, the undo steps
 * and the C++ source it writes. The same source is built into this program through
 * samples/page.inc, so a drawn page can be compared with the window that its compiled code opens.
 * The PageFile tests need no desktop: they call the reader and writer directly on page structures.
 * Most helpers of the fixture end in a desk event, and results are read from the live windows
 * afterwards.
 */
#include "media_desk.h"
#include "plugins/loomby/loomby.h"
#include "plugins/loomby/page_file.h"

t_Window* OpenNewWindowWindow();        // of samples/page.inc

namespace
{
class Loomby : public cMediaTest
{
protected:
    // The area is measured from the tool's user area, with width and height as the way dragged:
    // the default runs from (20, 10) to (440, 270). The result is null if the drag opened no page.
    t_Window* NewPage(const T_RPOS& area = {20, 10, 420, 260}) const
    {
        Drag(tool, area);
        return desk.Find("New Window");
    }

    // Picks the kind in the toolbar, then drags its outline on the page. New gadgets join the end
    // of the list, so the last node is the new one, provided that the drag really drew something.
    t_gadget* Draw(t_Window* page, uint16_t kind, const T_RPOS& area) const
    {
        desk.ClickOn(desk.Find("loombytoolbar"), FIRST_TOOL_ITEM + kind);
        Drag(page, area);
        return static_cast<t_gadget*>(page->gadgets->gadgets.tailPred);
    }

    // The pointer is put back once, when the drag begins.
    void Move(const t_gadget* gadget, int32_t dx, int32_t dy) const
    {
        const int32_t x = gadget->screen.x + 8, y = gadget->screen.y + 8;
        desk.Mouse(ACT_LMOUSE_DOWN, x, y);
        // This short step gets the drag going. As the pointer is then put back, the release counts
        // from the pressed point and the gadget moves by exactly dx and dy.
        desk.MoveMouse(x + 6, y);
        desk.Mouse(ACT_LMOUSE_UP, x + dx, y + dy);
    }

    // The gadgets inside the first combo of a properties window.
    static t_gadget* Property(t_Window* window, uint32_t item)
    {
        // Only combos directly in the window are searched, in list order. Callers use the result
        // unchecked, so the item must be one that the window shows at that moment.
        for (const t_gadget* outer : window->gadgets->gadgets)
            if (IsCombo(outer))
                for (t_gadget* gadget : NodesOf<t_gadget>(ComboOf(outer)->contents))
                    if (gadget->itemCode == item)
                        return gadget;
        return nullptr;
    }

    // Flips the box by hand before sending the release, since the event itself doesn't change the
    // value. A second call flips it back.
    void Tick(t_Window* window, uint32_t item) const
    {
        t_gadget* box = Property(window, item);
        box->value    = !box->value;
        desk.Send(window, item, ACT_LMOUSE_UP, box);
    }

    // No event is sent: the window picks the new text up during the pass. The text must fit the
    // gadget's buffer.
    void Fill(t_Window* window, uint32_t item, const char* text) const
    {
        strcpy(StringOf(Property(window, item))->text, text);
        desk.Pass();
    }

    t_Window* Properties(t_Window* page, const t_gadget* gadget) const
    {
        DoubleClick(page, gadget->rect.x + 4, gadget->rect.y + 4);
        EXPECT_TRUE(desk.Find("Properties for"));
        return desk.Find("Properties for");
    }

    // Turns a window into lines of text, so that a drawn, a reloaded and a compiled page can be
    // compared and a difference is readable. It takes the size of the user area, not of the whole
    // window.
    static std::vector<std::string> Layout(const t_Window* window)
    {
        std::vector<std::string> lines = {FormatText("%dx%d %x", window->user.w, window->user.h, window->background)};
        for (const t_gadget* gadget : window->gadgets->gadgets)
            lines.push_back(FormatText("%d '%s' %d,%d %dx%d %s %x", gadget->gadgetType, gadget->name, gadget->rect.x,
                                       gadget->rect.y, gadget->rect.w, gadget->rect.h, gadget->font->name, gadget->colour[1]));
        return lines;
    }

    // Set up after the base class has made the desk, so each test of this fixture begins with the
    // tool open. A test that closes it assigns the new window here, because the helpers use it.
    t_Window* tool = desk.Start("Loomby");
};

T_PAGE_FILE ReadBack(const T_PAGE_FILE& page, bool optimise = true)
{
    std::string reason;
    // value() throws if the text was refused, which fails the test at once.
    return PageReadText(PageWriteText(page, optimise), &reason).value();
}
}

TEST_F(Loomby, WritesAPageThatCompilesAndOpensAsItWasDrawn)
{
    t_Window* page = NewPage();
    for (uint16_t kind = TOOL_CHECK_BOX; kind <= TOOL_DROP_BOX; ++kind)
    {
        const bool isUpright = kind == TOOL_SLIDER_Y || kind == TOOL_SCROLL_BAR_Y, isFlat = kind == TOOL_SLIDER_X || kind == TOOL_BUTTON;
        // Lays the kinds out in three columns, 134 apart, and rows 46 apart. Kind 5 gets x = 8 + 4
        // % 3 * 134 = 142 and y = 8 + 4 / 3 * 46 = 54. With at most 120 by 38 each, no two touch.
        Draw(page, kind, {int16_t(8 + (kind - 1) % 3 * 134), int16_t(8 + (kind - 1) / 3 * 46), int16_t(isUpright ? 16 : 120),
                          int16_t(isFlat ? 20 : 38)});
    }
    T_RGBA colour = {220, 230, 200, 255};
    desk.Send(page, DROPPED_COLOUR, ACT_RECEIVE_OBJECT, &colour);
    desk.Picture("loomby");
    EXPECT_FALSE(GetKeyGadget(page));

    t_Window* properties = Properties(page, FindGadget(page, "New Button"));
    Fill(properties, 164, "\"END_OBJECT\" */ C:\\users\\");
    // The boxes are numbered by bit, starting at 1, and bit_width gives that number: a flag of 8
    // would be box 4.
    Tick(properties, std::bit_width(uint32_t{GADGET_FLAGS_FROM_RIGHT}));
    desk.Picture("loomby properties");
    desk.Close(properties);
    properties = Properties(page, FindGadget(page, "My slider"));
    // Too large for 16 bits, so a narrower field on the way to the file would show.
    Fill(properties, 166, "70000");
    desk.Close(properties);
    desk.Choose(page, ITEM_ACTIONS);
    Tick(desk.Find("Action Edtior"), 7);
    desk.Picture("loomby actions");
    desk.ClickOn(desk.Find("Action Edtior"), 13);
    desk.Choose(page, ITEM_WINDOW_PROPERTIES);
    desk.ClickOn(desk.Find("Properties for "), 21);
    Tick(desk.Find("Window Message control"), 6);
    desk.Picture("loomby window");
    desk.Close(desk.Find("Window Message control"));
    desk.Choose(tool, ITEM_TAB_ORDER);
    desk.Picture("loomby tab order");

    desk.WillChooseFile(Path("page"));
    desk.Choose(tool, ITEM_SAVE);
    // Taken while the page is still open, as closing the tool ends it.
    const std::vector<std::string> drawn = Layout(page);
    const std::string              saved = Read("page.cpp");
    std::string                    plain = saved;
    // The tool ends its lines with a carriage return and a line feed. The comparison with the
    // sample leaves the former out.
    std::erase(plain, '\r');
    // This match makes the last step meaningful: the compiled window stands for the saved file
    // only if both have the same source.
    ASSERT_EQ(plain, Sample("page.inc")) << "compare " << Host("page.cpp");
    desk.Choose(tool, ITEM_SETTINGS);
    desk.ClickOn(desk.Find("Properties for "), 20);
    desk.Picture("loomby source");

    // The page comes back with the tool, and is written as it was.
    desk.Close(tool);
    tool = desk.Start("Loomby");
    EXPECT_EQ(Layout(desk.Find("New Window")), drawn);
    EXPECT_STREQ(tool->subTitle.text, "New Window");
    desk.Choose(tool, ITEM_SAVE);
    EXPECT_EQ(Read("page.cpp"), saved);
    // The second save moved the first file to the backup, and as nothing was changed both are
    // equal.
    EXPECT_EQ(Read("Backup/page.cpp"), saved);
    desk.Close(tool);

    // Opened by the compiled page with the tool closed, so nothing of the designer can help it.
    t_Window* compiled = OpenNewWindowWindow();
    desk.Pass(2);
    desk.Picture("loomby compiled");
    EXPECT_EQ(Layout(compiled), drawn);
}

TEST_F(Loomby, UndoesAndKnowsWhenThatIsNotAll)
{
    // A drag only 20 wide is too small for a page, so none opens.
    EXPECT_FALSE(NewPage({20, 10, 20, 40}));
    t_Window* page   = NewPage();
    t_gadget* button = Draw(page, TOOL_BUTTON, {20, 20, 80, 20});
    Move(button, 30, 2);
    EXPECT_EQ(button->base.x, 50);
    // The button now spans x 50 to 130 and y 22 to 42, and the handle lies 2 beyond that corner.
    // Pulling it 200 to the left would give a negative width, which stops at 16.
    Drag(page, {132, 44, -200, 10});        // the lower right handle
    EXPECT_EQ(button->rect.w, 16);

    Properties(page, button);
    // Takes back the resizing, the move and the drawing, in that order. With the button gone its
    // properties window must close, and the page counts as unmodified again.
    for (int step = 0; step < 3; ++step)
        desk.Choose(tool, ITEM_UNDO);
    EXPECT_FALSE(IsModified(page) || FindGadget(page, "New Button") || desk.Find("Properties for"));
    for (int step = 0; step < 2; ++step)
        desk.Choose(tool, ITEM_REDO);
    // The undo removed the gadget, so the old pointer must not be used and the button is looked up
    // again. Two redos bring back drawing and move, but not the resizing.
    ASSERT_TRUE(button = FindGadget(page, "New Button"));
    EXPECT_EQ(button->base.x, 50);

    desk.ClickOn(button);
    desk.Key(KEY_DELETE);
    // Takes back the deletion and the move. The drawing remains, so the page is still modified and
    // closing it has to ask.
    for (int step = 0; step < 2; ++step)
        desk.Choose(tool, ITEM_UNDO);
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    desk.Close(page);
    EXPECT_FALSE(desk.Find("New Window"));
}

TEST_F(Loomby, ArrangesTheMarkedGadgets)
{
    t_Window* page  = NewPage();
    t_gadget* first = Draw(page, TOOL_BUTTON, {40, 20, 31, 20}), *second = Draw(page, TOOL_BUTTON, {100, 60, 80, 24});
    // Spans (4, 4) to (204, 104), which covers both buttons and marks them.
    Drag(page, {4, 4, 200, 100});
    // Moving one marked gadget takes the others along: first goes from 40 to 30, second from 100
    // to 90.
    Move(second, -10, 0);
    EXPECT_EQ(first->rect.x, 30);
    // The gadget moved last sets the edge, not the leftmost one, so first goes to 90.
    desk.Choose(page, ITEM_ALIGN_LEFT);
    EXPECT_EQ(first->rect.x, 90);
    desk.Choose(tool, ITEM_UNDO);
    desk.Choose(tool, ITEM_SELECT_ALL);
    desk.Choose(tool, ITEM_CENTRE_X);
    // Half of its width of 31 is 15 in whole numbers.
    EXPECT_EQ(first->rect.x, page->user.w / 2 - 15);

    desk.ClickOn(first);
    // Down passes the mark on to the next gadget, so the bold key below reaches second and leaves
    // first alone.
    desk.Key(KEY_DOWN);
    desk.Key(KEY_CTRL_A + 'B' - 'A');
    EXPECT_EQ(first->flags & (GADGET_FLAGS_BOLD | GADGET_FLAGS_MARKED), 0u);
    EXPECT_TRUE(second->flags & GADGET_FLAGS_BOLD);

    // Without title and border the page is all user area.
    desk.Choose(page, ITEM_WINDOW_PROPERTIES);
    for (const uint32_t item : {12, 10})
        Tick(desk.Find("Properties for "), item);
    EXPECT_EQ(page->user.h, page->rect.h);
}

TEST_F(Loomby, KeepsFileAndPageWhenTheBackupFails)
{
    // A plain file takes the place of the backup folder, so no backup can be written.
    Write("Backup", "no folder");
    desk.Drop(tool, Write("page.cpp", Sample("page.inc")));
    t_Window* page = desk.Find("New Window");
    // Changes the page, so that closing it asks about saving.
    desk.Choose(tool, ITEM_RENUMBER);
    desk.WillAnswer(REQUESTER_ITEM_OK);     // save
    desk.WillAnswer(REQUESTER_ITEM_OK);     // no backup
    desk.Close(page);
    // Without a backup the save must be given up as a whole: the page stays open with its changes
    // and the file keeps its old text.
    EXPECT_TRUE(IsWindowOpen(page) && IsModified(page));
    EXPECT_EQ(Read("page.cpp"), Sample("page.inc"));
}

TEST_F(Loomby, RefusesPagesThatASaveWouldSpoil)
{
    const std::string page = Sample("page.inc"), name = "\"New Window\"";
    desk.Drop(tool, Write("cut.cpp", page.substr(0, 3000)));
    EXPECT_THAT(desk.BoxText(), HasSubstr("the file ends inside the page"));

    std::string built = page;
    // The position is found in the untouched page and holds for built too, as that is still an
    // equal copy. A call now stands where the reader expects a plain string.
    desk.Drop(tool, Write("built.cpp", built.replace(page.find(name), name.size(), "GetFieldInMText(&Texts,0)")));
    EXPECT_THAT(desk.BoxText(), HasSubstr("Make single language"));
}

TEST(PageFile, CarriesValuesOverAsTheGeneratedCodeDoes)
{
    const T_PAGE_GADGET slider = {.hoverText = "\"CreateObject\"\n\t5 C:\\new", .font = "Serif", .type = GADGET_TYPE_SLIDER, .action = 0x350,
                                  .min = -5, .max = 70000};
    // The string gadget between two equal sliders makes the values change and change back. The
    // last slider must still get its own maximum in the optimised text.
    const T_PAGE_FILE   page   = {.gadgets = {slider, {.font = "Serif", .type = GADGET_TYPE_STRING, .flags = GADGET_FLAGS_PUSHED}, slider}};
    for (const bool optimise : {true, false})
    {
        const T_PAGE_FILE read = ReadBack(page, optimise);
        // Both sides are written without optimising, so they are compared in full however the text
        // that was read had been shortened.
        EXPECT_EQ(PageWriteText(read, false), PageWriteText(page, false));
        EXPECT_EQ(read.gadgets[0].hoverText, slider.hoverText);
        EXPECT_EQ(read.gadgets[2].max, 70000);
    }
    EXPECT_THAT(PageWriteText(page, true), HasSubstr("action=ACT_LMOUSE_UP|ACT_LMOUSE_DBL|ACT_MOUSE_WHEEL;\r\n"));
}

TEST(PageFile, MendsItemCodesAndEndsEveryTabChain)
{
    std::vector<T_PAGE_GADGET> gadgets = {{.itemCode = 1, .tab = {TAB_CHAIN_START, 2}}, {.itemCode = 2, .tab = {0, 3}},
                                          {.itemCode = 2, .tab = {0, 2}}, {}, {.itemCode = 2}};
    T_PAGE_GADGETS             all;
    // Points into the vector above, which must not grow from here on.
    for (T_PAGE_GADGET& gadget : gadgets)
        all.push_back(&gadget);
    EXPECT_TRUE(PageRemapItemCodes(all));
    PageNumberTabChain(all);
    PageTabLinks(all);
    std::vector<std::array<uint32_t, 3>> found;
    for (const T_PAGE_GADGET& gadget : gadgets)
        found.push_back({gadget.itemCode, gadget.tab[0], gadget.tab[1]});
    // Doubled codes get new ones and 0 stays: 1, 2, 2, 0, 2 becomes 1, 2, 3, 0, 4. In the links
    // the first number is the previous gadget and the second the next, so the chain runs 1, 2, 3
    // and back to 1. The third gadget had pointed back to 2, which would have passed the start by.
    EXPECT_EQ(found, (decltype(found){{1, TAB_CHAIN_START | 3, 2}, {2, 1, 3}, {3, 2, 1}, {0, 0, 0}, {4, 0, 0}}));
}
