/*
 * Works the colour selector with clicks, typed keys and window messages, then checks the colour it
 * edits, what its gadgets show and what its owner hears. The first fixture owns the colour in two
 * forms and hands the selector pointers to both, so results are read straight from the fixture.
 * Messages pile up until they are taken, so tests drain them before a step whose answers they
 * compare. The last test has a fixture of its own, on a display backend that draws, and picks
 * colours from windows.
 */
#include "intuition/selectors/colour_selector_internal.h"
#include "selector_context.h"

namespace
{
class cColourSelectorTest : public cSelectorTest
{
protected:
    cColourSelectorTest()
    {
        // Both forms must agree before the selector opens, as it gets both. Whatever opening sends
        // is dropped, so that each test starts with an empty record.
        RGBToHSI(&m_colour, &m_hsi);
        m_selector = AddSelector();
        Pass(2);
        TakeSent();
    }

    t_Window* AddSelector()
    {
        const T_COLOURSEL_INIT init = {.owner = m_window, .colour = &m_colour, .hsi = &m_hsi, .channel = CHANNEL_HUE,
                                       .id = ID, .title = "Colour"};
        return AddColourSelector(&init);
    }

    std::string Shown(uint32_t item) const { return StringOf(Find(m_selector, item))->text; }
    // Alpha is in the top byte, then red, green and blue: {200, 100, 50, 255} gives 0xFFC86432,
    // the value expected wherever the first colour is back.
    uint32_t    Packed() const { return GetConstantTRGBA(&m_colour); }

    T_RGBA    m_colour = {200, 100, 50, 255};
    T_HSIA    m_hsi    = {};
    t_Window* m_selector;
};

using testing::ElementsAre;
using testing::IsEmpty;
}

TEST_F(cColourSelectorTest, TypedValuesChangeTheColour)
{
    // Each row starts from 200, 100, 50. A typed 300 is held to 255. Saturation 0 raises all three
    // components to the largest, 200 or 0xC8. Intensity 100 halves them to 100, 50, 25. Opacity is
    // typed in percent: 50 is 127.5 of 255 and comes out as 0x80.
    const struct
    {
        uint32_t    item;
        const char* typed;
        uint32_t    colour;
        const char* shown;
    } cases[] = {
        {COLOUR_ITEM_FIRST_VALUE, "20", 0xFF146432, "20"},
        {COLOUR_ITEM_FIRST_VALUE, "300", 0xFFFF6432, "255"},
        {COLOUR_ITEM_FIRST_VALUE + 0u + CHANNEL_SATURATION, "0", 0xFFC8C8C8, "0"},
        {COLOUR_ITEM_FIRST_VALUE + 0u + CHANNEL_INTENSITY, "100", 0xFF643219, "100"},
        {COLOUR_ITEM_OPACITY, "50", 0x80C86432, "50"},
        {COLOUR_ITEM_OPACITY, "0", 0x00C86432, "0"},
        {COLOUR_ITEM_OPACITY, "100", 0xFFC86432, "100"},
    };
    EXPECT_EQ(Shown(COLOUR_ITEM_FIRST_VALUE), "200") << "also the field that has the keyboard from the start";
    for (const auto& each : cases)
    {
        SCOPED_TRACE(std::string(each.typed) + " in " + std::to_string(each.item));
        // The colour follows the typing before Enter is pressed. The previews of the typing are
        // then dropped, so the answers compared below are those of Enter.
        TypeInto(m_selector, Find(m_selector, each.item), each.typed);
        EXPECT_EQ(Packed(), each.colour) << "while it is typed";
        TakeSent();
        Key(KEY_ENTER);
        EXPECT_EQ(Shown(each.item), each.shown);
        EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW, ACT_REQUESTER_SELECT));
        // This also resets the colour for the next row, and the TakeSent after it keeps its
        // messages out of that row.
        ClickOn(Find(m_selector, COLOUR_ITEM_SWATCH));
        EXPECT_EQ(Packed(), 0xFFC86432) << "the swatch brings the first colour back";
        TakeSent();
    }
}

TEST_F(cColourSelectorTest, CancelRestoresAndEscapeKeeps)
{
    EXPECT_EQ(AddSelector(), nullptr) << "one selector a colour";
    ClickOn(Find(m_selector, COLOUR_ITEM_BOX), 20, 20);
    EXPECT_NE(Packed(), 0xFFC86432);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW, ACT_REQUESTER_PREVIEW, ACT_REQUESTER_SELECT));
    ClickOn(Find(m_selector, REQUESTER_ITEM_CANCEL));
    EXPECT_EQ(Packed(), 0xFFC86432);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_CANCEL));

    // Cancelling closed the first selector, so m_selector is out of date and the colour is free
    // for a new one.
    m_selector = AddSelector();
    Pass(2);
    ClickOn(Find(m_selector, COLOUR_ITEM_BAR), 10, 20);
    // Noted before Escape, which answers OK here: it closes the selector but leaves this colour,
    // unlike the Cancel button above.
    const uint32_t chosen = Packed();
    TakeSent();
    Key(KEY_ESCAPE);
    EXPECT_NE(chosen, 0xFFC86432);
    EXPECT_EQ(Packed(), chosen);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_OK));
    EXPECT_THAT(Names(m_window->children), IsEmpty());
}

TEST_F(cColourSelectorTest, SliderShowsItsOpacityInPercent)
{
    t_gadget* slider = Find(m_selector, COLOUR_ITEM_SLIDER);
    SetCurrentGadget(m_selector, slider);
    // Slider and colour are both set to 129, so one step to the left gives 128 in both forms. In
    // percent that is 128 * 100 / 255 = 50.2, shown as 50.
    SliderOf(slider)->value = 129;
    m_colour.a              = 129;
    Key(KEY_LEFT);
    Pass();
    EXPECT_EQ(m_colour.a, 128.0f);
    EXPECT_EQ(m_hsi.alpha, 128.0f);
    EXPECT_EQ(Shown(COLOUR_ITEM_OPACITY), "50");
}

TEST_F(cColourSelectorTest, ChannelFollowsRadioButtonsAndMenus)
{
    const auto barChannel = [this] { return static_cast<T_COLOUR_GADGET*>(Find(m_selector, COLOUR_ITEM_BAR)->data)->channel; };
    SendWindowMessage(m_selector, COLOUR_ITEM_FIRST_CHANNEL + 0u + CHANNEL_GREEN, ACT_LMOUSE_UP, nullptr);
    EXPECT_EQ(barChannel(), CHANNEL_GREEN);

    t_gadget* radio = Find(m_selector, COLOUR_ITEM_CHANNEL);
    SetCurrentGadget(m_selector, radio);
    Key(KEY_SPACE);
    KeyUp(KEY_SPACE);
    EXPECT_EQ(barChannel(), CHANNEL_RED);
}

TEST_F(cColourSelectorTest, TakesADroppedColour)
{
    T_RGBA dropped = {1, 2, 3, 4};
    // Only red, green and blue come from the dropped colour. Its alpha of 4 is ignored and the 255
    // stays.
    SendWindowMessage(m_selector, 1, ACT_RECEIVE_OBJECT, &dropped);
    EXPECT_EQ(Packed(), 0xFF010203);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW, ACT_REQUESTER_SELECT));
}

// A torn-off gadget edits the same colour, except that a torn-off swatch keeps the colour of that moment.
TEST_F(cColourSelectorTest, GadgetsCanBeTornOff)
{
    // Detaching works on the current gadget, so that is set first. Two passes later the torn-off
    // window is the active one, which is how the caller gets hold of it.
    const auto tearOff = [this](uint32_t item)
    {
        SetCurrentGadget(m_selector, Find(m_selector, item));
        SendWindowMessage(m_selector, COLOUR_ITEM_DETACH, ACT_LMOUSE_UP, nullptr);
        Pass(2);
        return IGetActiveWindow();
    };
    t_Window* field  = tearOff(COLOUR_ITEM_FIRST_VALUE);
    // Torn off before anything is typed, so it still holds 200, 100, 50 for the drag below.
    t_Window* backup = tearOff(COLOUR_ITEM_FIELD);
    EXPECT_STREQ(backup->name, "Colour backup");
    ISetActiveWindow(field);
    TypeInto(field, FirstOf(field->gadgets->gadgets), "7");
    EXPECT_EQ(Packed(), 0xFF076432);
    EXPECT_THAT(Answers(ID), testing::Contains(ACT_REQUESTER_PREVIEW));
    EXPECT_EQ(Shown(COLOUR_ITEM_FIRST_VALUE), "7");

    // Drags the kept swatch from the backup window onto the selector's own field, which brings red
    // back from 7 to 200.
    const t_gadget* kept = FirstOf(backup->gadgets->gadgets);
    const t_gadget* now  = Find(m_selector, COLOUR_ITEM_FIELD);
    ISetActiveWindow(backup);
    Mouse(ACT_LMOUSE_DOWN, kept->screen.x + 8, kept->screen.y + 8);
    MoveMouse(now->screen.x + 5, now->screen.y + 5);
    Mouse(ACT_LMOUSE_UP, now->screen.x + 5, now->screen.y + 5);
    EXPECT_EQ(Packed(), 0xFFC86432);

    // The selector's own windows close without a word to the owner, at the latest with the selector.
    TakeSent();
    SendWindowMessage(field, 0, ACT_TERMINATE, nullptr);
    EXPECT_THAT(Answers(ID), IsEmpty());
    SendWindowMessage(m_selector, 0, ACT_TERMINATE, nullptr);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_TERMINATE));
    EXPECT_FALSE(IsWindowOpen(backup));
}

TEST_F(cColourSelectorTest, EscapeEndsThePicking)
{
    ClickOn(Find(m_selector, COLOUR_ITEM_PICK));
    EXPECT_TRUE(IsPickingColour(m_selector));
    // An ordinary key doesn't end the picking. The first Escape ends just that and leaves the
    // selector open, so a second one is needed to close it.
    Key('x');
    Key(KEY_ESCAPE);
    EXPECT_FALSE(IsPickingColour(m_selector));
    EXPECT_EQ(Packed(), 0xFFC86432);
    EXPECT_THAT(Names(m_window->children), ElementsAre("Colour"));
    Key(KEY_ESCAPE);
    EXPECT_THAT(Names(m_window->children), IsEmpty()) << "the keyboard is the windows' again";

    // Also when the window goes meanwhile.
    m_selector = AddSelector();
    Pass(2);
    ClickOn(Find(m_selector, COLOUR_ITEM_PICK));
    // Picking captures the input and locks the pointer's image. Removing the window midway has to
    // release both, or they would outlast it.
    RemoveWindow(m_selector);
    Pass();
    EXPECT_EQ(CurrentScreen()->windowHandler->capture, nullptr);
    EXPECT_FALSE(CurrentScreen()->mouseDisplay->flags & MOUSE_IMAGE_LOCKED);
}

// --- On a card that draws

namespace
{
// Picking is compared with the backgrounds of two windows, so these have to be really drawn.
class cColourPickingTest : public cInterfaceTest
{
protected:
    cColourPickingTest() : cInterfaceTest(DisplayBackend::Card) {}
};
}

TEST_F(cColourPickingTest, TakesWhatThePointerPointsAt)
{
    t_Window* owner   = Open("owner", {500, 100, 200, 200});
    t_Window* red     = Open("red", {500, 400, 100, 100}, WF_MOVE);
    t_Window* green   = Open("green", {600, 400, 100, 100}, WF_MOVE);
    red->background   = 0xFFE01020;
    green->background = 0xFF20D030;
    T_RGBA                 colour = {};
    T_HSIA                 hsi    = {};
    const T_COLOURSEL_INIT init   = {.owner = owner, .colour = &colour, .hsi = &hsi, .id = ID, .title = "Colour"};
    t_Window*              window = AddColourSelector(&init);
    Pass(2);
    const t_gadget* pick = FindGadgetByItemCode(window, COLOUR_ITEM_PICK);
    Click(pick->screen.x + 5, pick->screen.y + 5);

    // The middle of the red window, which spans 500 to 600 across and 400 to 500 down.
    MoveMouse(550, 450);
    Pass();
    Mouse(ACT_RMOUSE_DOWN, 550, 450);
    EXPECT_EQ(GetConstantTRGBA(&colour) & 0xFFFFFF, 0xE01020u);
    EXPECT_TRUE(IsPickingColour(window)) << "the right button goes on";
    MoveMouse(650, 450);
    Pass();
    Mouse(ACT_LMOUSE_DOWN, 650, 450);
    EXPECT_EQ(GetConstantTRGBA(&colour) & 0xFFFFFF, 0x20D030u);
    EXPECT_FALSE(IsPickingColour(window));
}
