// Buttons, check boxes, radio buttons, sliders, scroll bars, colour fields and sample graphs.
#include "gadget_context.h"

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace
{
class cButtonTest : public cGadgetTest
{
protected:
    t_gadget* AddButton(uint32_t flags = 0)
    {
        return Add("OK", {.x = 10, .y = 10, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60, .item_code = ITEM,
                          .flags = flags});
    }

    // Every button is placed 20 pixels below the one before, by the number of gadgets already
    // there: 0, 20, 40. The chosen value is the place in the group, counted from 1, and is the
    // same for all buttons of it.
    t_gadget* AddRadio(int32_t chosen)
    {
        const int16_t y = static_cast<int16_t>(20 * CountListEntries(&m_gadgets->gadgets));
        return Add("Choice", {.x = 10, .y = y, .type = GADGET_TYPE_RADIOBUTTON, .item_code = 7, .init_val = chosen});
    }
};

TEST_F(cButtonTest, ClicksWhenReleasedOnItself)
{
    t_gadget* button = AddButton();
    MouseOn(button, ACT_LMOUSE_DOWN, 5, 5);
    EXPECT_TRUE(IsHeldDown(m_window, button));
    // Leaving the button releases it on screen while the mouse button is still down. Let go out
    // there, it reports nothing.
    MoveMouse(button->screen.x + 200, button->screen.y);
    EXPECT_FALSE(IsHeldDown(m_window, button));
    MouseOn(button, ACT_LMOUSE_UP, 200, 0);
    EXPECT_THAT(Reports(), IsEmpty());
    ClickOn(button);
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP)));
}

TEST_F(cButtonTest, RepeatsWhileHeld)
{
    t_gadget* button = AddButton(GADGET_FLAGS_REPORT_DRAG);
    MouseOn(button, ACT_LMOUSE_DOWN, 5, 5);
    Pass(3);
    MouseOn(button, ACT_LMOUSE_UP, 200, 0);
    auto reports = Reports();
    // Three passes and the release make at least four reports. The exact number is left open, as
    // the press itself may report too.
    EXPECT_GE(reports.size(), 4u);
    EXPECT_EQ(reports.back(), std::pair(ITEM, uint32_t{ACT_LMOUSE_UP}));
    reports.pop_back();
    EXPECT_THAT(reports, Each(Pair(ITEM, ACT_LMOUSE_DOWN)));
}

TEST_F(cButtonTest, SpaceClicksWhenItComesUp)
{
    t_gadget* button = AddButton();
    Type(" ");
    Type(" ");                                      // the host repeats held keys
    EXPECT_TRUE(IsHeldDown(m_window, button));
    EXPECT_THAT(Reports(), IsEmpty());
    KeyUp(KEY_SPACE);
    EXPECT_FALSE(IsHeldDown(m_window, button));
    // A key that comes up without having gone down must not click a second time.
    KeyUp(KEY_SPACE);
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP)));
    Type("b");                                      // its code is that of another Enter key
    EXPECT_THAT(Reports(), IsEmpty());
}

TEST_F(cButtonTest, AHeldEnterClicksOnce)
{
    t_gadget* textured = Add("Textured", {.x = 10, .y = 60, .type = GADGET_TYPE_IMAGE_BUTTON, .base_height = 20, .base_width = 60,
                                          .item_code = ITEM});
    // Both kinds of button go through the same check. Reports() hands over what has gathered and
    // empties it, so the second round starts from nothing.
    for (t_gadget* button : {AddButton(), textured})
    {
        SetCurrentGadget(m_window, button);
        Key(KEY_ENTER);
        Key(KEY_ENTER, QUALIFIER_REPEATED);
        EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP))) << button->name;
    }
}

// Without a mask a button reports its release. REPORT_NOTHING silences it, and a mask of
// ACT_LMOUSE_DOWN reports the press and leaves out the release.
TEST_F(cButtonTest, ActionMaskDecidesWhatIsReported)
{
    t_gadget* silent = Add("Silent", {.x = 10, .y = 10, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60,
                                      .item_code = 1, .action = REPORT_NOTHING});
    t_gadget* press  = Add("Press", {.x = 10, .y = 40, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60, .item_code = 2,
                                     .action = ACT_LMOUSE_DOWN});
    ClickOn(silent);
    ClickOn(press);
    EXPECT_THAT(Reports(), ElementsAre(Pair(2, ACT_LMOUSE_DOWN)));
}

TEST_F(cButtonTest, CheckBoxTogglesByMouseAndKeyboard)
{
    t_gadget* box = Add("Box", {.x = 10, .y = 10, .type = GADGET_TYPE_CHECK_BOX, .item_code = ITEM, .init_val = 1});
    ClickOn(box);
    EXPECT_EQ(box->value, 0);
    Key(KEY_ENTER);
    // The repeated key must not toggle the box back: one Enter takes it from 0 to 1.
    Key(KEY_ENTER, QUALIFIER_REPEATED);
    EXPECT_EQ(box->value, 1);
    // Unlike a button, a check box acts when Space goes down, so no KeyUp() is needed.
    Type(" ");
    EXPECT_EQ(box->value, 0);
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP), Pair(ITEM, ACT_LMOUSE_UP), Pair(ITEM, ACT_LMOUSE_UP)));
}

TEST_F(cButtonTest, OneRadioButtonOfAGroupIsChosen)
{
    // A chosen button holds its own number and the others hold 0, so with 2 chosen the values are
    // 0, 2, 0. The elements of the braces are evaluated in order, which puts the buttons below
    // each other in the order of their numbers.
    t_gadget* buttons[] = {AddRadio(2), AddRadio(2), AddRadio(2)};
    // Groups are told apart by their item code. This button has another one and must keep its
    // value through all the clicks.
    Add("Other group", {.x = 100, .y = 10, .type = GADGET_TYPE_RADIOBUTTON, .item_code = 8, .init_val = 1});
    const auto values = [&] { return std::vector{buttons[0]->value, buttons[1]->value, buttons[2]->value}; };
    EXPECT_THAT(values(), ElementsAre(0, 2, 0));
    ClickOn(buttons[2]);
    EXPECT_THAT(values(), ElementsAre(0, 0, 3));
    SetCurrentGadget(m_window, buttons[0]);
    Type(" ");
    KeyUp(KEY_SPACE);
    EXPECT_THAT(values(), ElementsAre(1, 0, 0));
    EXPECT_EQ(FindGadgetByItemCode(m_window, 8)->value, 1);
    EXPECT_THAT(Reports(), ElementsAre(Pair(7, ACT_LMOUSE_UP), Pair(7, ACT_LMOUSE_UP)));
}

// --- Values

TEST_F(cButtonTest, SliderStepsAndDragsWithinItsRange)
{
    t_gadget* gadget = Add("", {.x = 10, .y = 10, .type = GADGET_TYPE_SLIDER, .base_height = 6, .base_width = 112, .mark_height = 16,
                                .mark_width = 10,
                                .item_code = ITEM, .init_val = 50, .max = 100, .step = 10, .flags = GADGET_FLAGS_HORIZONTAL});
    const T_SLIDER* slider = SliderOf(gadget);
    // Left of the knob, one step of 10 down from 50. The next click, right of it, goes one step up
    // again.
    ClickOn(gadget, 5, 8);
    EXPECT_EQ(slider->value, 40);
    ClickOn(gadget, 105, 8);
    EXPECT_EQ(slider->value, 50);
    ClickOn(gadget, 55, 8);                         // on the knob: nothing moves
    EXPECT_EQ(slider->value, 50);
    // Ten pixels change the value by 10, so one pixel is worth one unit here. The drag after it
    // goes far beyond the end and stops at 100.
    Drag(gadget->screen.x + 55, gadget->screen.y + 8, gadget->screen.x + 65, gadget->screen.y + 8);
    EXPECT_EQ(slider->value, 60);
    Drag(gadget->screen.x + 65, gadget->screen.y + 8, gadget->screen.x + 400, gadget->screen.y + 8);
    EXPECT_EQ(slider->value, 100);
    // With Shift a key moves two steps, from 100 to 80.
    Key(KEY_LEFT, QUALIFIER_SHIFT);
    EXPECT_EQ(slider->value, 80);
    Key(KEY_HOME);
    Key(KEY_LEFT);
    EXPECT_EQ(slider->value, 0);

    // Also where the value lies between two pixels.
    SliderOf(gadget)->max   = 10000;
    // Now a pixel is worth about 100 units, and 5042 lies between two of them. A click on the knob
    // that computed the value anew from the mouse would round it.
    SliderOf(gadget)->value = 5042;
    Pass();
    ClickOn(gadget, 55, 8);
    EXPECT_EQ(slider->value, 5042);
}

class cScrollBarTest : public cGadgetTest
{
protected:
    // The page, which is the visible part, is handed over as the width of the mark. The position
    // can reach max less one page, so 80 for 100 and 20.
    t_gadget* AddBar(int32_t max, int16_t page, int32_t position = 0)
    {
        return Add("", {.x = 10, .y = 10, .type = GADGET_TYPE_SCROLLBAR, .base_width = 132, .mark_width = page, .item_code = ITEM,
                        .init_val = position,
                        .max = max, .step = 5, .flags = GADGET_FLAGS_HORIZONTAL});
    }
};

TEST_F(cScrollBarTest, ArrowsPagesAndKnobMoveThePosition)
{
    t_gadget*          gadget = AddBar(100, 20);        // a track of 100 pixels between two arrows of 16
    const T_SCROLLBAR* bar    = ScrollBarOf(gadget);
    // From 0: the right arrow adds a step of 5, the track behind the knob a page of 20, which
    // makes 25. The knob then begins at 16 + 25 = 41, so a click at 20 lies before it and goes a
    // page back to 5. The left arrow leads to 0, and once more changes nothing.
    const std::pair<int32_t, int32_t> clicks[] = {{125, 5}, {100, 25}, {20, 5}, {5, 0}, {5, 0}};
    for (const auto& [x, position] : clicks)
    {
        ClickOn(gadget, x, 8);
        EXPECT_EQ(bar->position, position);
    }
    // The knob is back at the left end, from 16 on. One pixel is one unit, so 40 pixels lead to
    // 40.
    Drag(gadget->screen.x + 20, gadget->screen.y + 8, gadget->screen.x + 60, gadget->screen.y + 8);
    EXPECT_EQ(bar->position, 40);
    Key(KEY_END);
    EXPECT_EQ(bar->position, 80);
    EXPECT_THAT(Reports(), Contains(Pair(ITEM, ACT_LMOUSE_UP)));
}

TEST_F(cScrollBarTest, OddRangesStayInRange)
{
    // A page larger than the whole leaves nothing to scroll, so the starting position of 50 falls
    // back to 0. The knob keeps a length that can still be grasped.
    const T_SCROLLBAR* large = ScrollBarOf(AddBar(100, 300, 50));
    EXPECT_EQ(large->position, 0);
    EXPECT_GE(large->knobLength, 10);

    t_gadget* empty = AddBar(0, 20);
    ClickOn(empty);
    EXPECT_EQ(ScrollBarOf(empty)->position, 0);

    t_gadget* round = AddBar(100, 20);
    // With wrapping, a step below 0 goes to the last position, 100 - 20 = 80, and a step beyond
    // that back to 0.
    ScrollBarOf(round)->state |= SCROLL_STATE_WRAP;
    Key(KEY_LEFT);
    EXPECT_EQ(ScrollBarOf(round)->position, 80);
    Key(KEY_RIGHT);
    EXPECT_EQ(ScrollBarOf(round)->position, 0);
}

// --- Colours

class cColourTest : public cGadgetTest
{
protected:
    // One colour in three forms. The gadget gets pointers to all of them, so a test sees here
    // whether a change to one form reached the others.
    struct T_EDITED
    {
        T_RGBA   rgb    = {255, 0, 0, 255};
        T_HSIA   hsi    = {0, 255, 255, 255};
        uint32_t packed = 0;
    };

    t_gadget* AddColour(uint16_t type, T_EDITED* edited, uint16_t channel, int16_t x, uint32_t flags = 0,
                        t_Gaget_Handler* gadgets = nullptr)
    {
        T_COLOUR_GADGET data   = {&edited->rgb, &edited->hsi, &edited->packed, channel, 0};
        t_gadget*       gadget = NewGadget(gadgets ? gadgets : m_gadgets, "Colour",
                                           {.x = x, .y = 10, .type = type, .base_height = 101, .base_width = 20, .item_code = ITEM,
                                                                                    .flags = flags, .type_data = &data});
        Pass();
        return gadget;
    }
};

TEST_F(cColourTest, BarSetsOneChannelAndTheOtherForm)
{
    T_EDITED  edited;
    t_gadget* bar = AddColour(GADGET_TYPE_COLOUR_BAR, &edited, CHANNEL_HUE, 10, GADGET_FLAGS_VERTICAL);
    ClickOn(bar, 5, 0);
    EXPECT_EQ(edited.hsi.hue, 360.0f);
    // The bar is 101 pixels high, so row 0 is 360 degrees and row 100 is 0. Row 67 is 33 steps up,
    // about 119 degrees, just short of pure green at 120. That leaves a red of about 5, hence the
    // wider tolerance for it.
    ClickOn(bar, 5, 101 - 34);                      // a third up: green
    EXPECT_NEAR(edited.rgb.g, 255.0f, 3.0f);
    EXPECT_NEAR(edited.rgb.r, 0.0f, 6.0f);
    EXPECT_EQ(edited.packed >> 8 & 0xFF, static_cast<uint32_t>(edited.rgb.g));
}

TEST_F(cColourTest, SwatchIsDroppedOnAnotherWindow)
{
    T_EDITED  source, target;
    target.rgb              = {1, 2, 3, 255};
    t_gadget*        swatch = AddColour(GADGET_TYPE_COLOUR_FLAT, &source, 0, 10, GADGET_FLAGS_REPORT_DRAG);
    t_Window*        other  = Open("other", {650, 100, 200, 200});
    const t_gadget*  box    = AddColour(GADGET_TYPE_COLOUR_BOX, &target, CHANNEL_RED, 10, 0, NewGadgetHandler(other));
    // Takes the swatch, moves it and lets go, then returns the messages sent since the last call.
    const auto       drop   = [&](int32_t x, int32_t y)
    {
        MouseOn(swatch, ACT_LMOUSE_DOWN, 5, 5);
        MoveMouse(x, y);
        Mouse(ACT_LMOUSE_UP, x, y);
        return TakeSent();
    };
    TakeSent();
    EXPECT_THAT(drop(box->screen.x + 5, box->screen.y + 5), Contains(T_SENT{"other", ITEM, ACT_LMOUSE_DROP}));
    EXPECT_EQ(target.rgb.r, 255.0f);
    // The box is 20 pixels wide, so this point lies beside it. The window itself now gets the
    // object instead of a gadget.
    EXPECT_THAT(drop(box->screen.x + 100, box->screen.y + 5), Contains(T_SENT{"other", 1, ACT_RECEIVE_OBJECT}));
    EXPECT_EQ(CurrentScreen()->mouseDisplay->extra, nullptr);
}

// --- Sample graphs

class cGraphTest : public cGadgetTest
{
protected:
    // A ramp; without scales the waveform takes the whole width of 200 pixels.
    cGraphTest()
    {
        // Each sample holds its own index, so a value read from the graph tells which sample was
        // drawn there.
        for (size_t i = 0; i < std::size(m_samples); ++i)
            m_samples[i] = static_cast<int16_t>(i);
        m_gadget = Add("Graph", {.x = 10, .y = 10, .type = GADGET_TYPE_SAMPLE_GRAPH, .base_height = 100, .base_width = 200,
                                 .max = 2000, .step = 2,
                                 .type_data = m_samples, .data_size = sizeof(m_samples), .data_type = SAMPLE_S16});
        m_graph  = SampleGraphOf(m_gadget);
    }

    // The lowest value in the leftmost column of the first channel. On the ramp this is the number
    // of the first sample shown.
    int32_t First() const { return m_graph->columns[0][0].lowest; }

    int16_t         m_samples[2000];
    t_gadget*       m_gadget;
    T_SAMPLE_GRAPH* m_graph;
};

TEST_F(cGraphTest, ZoomsToTheSelectionAndBack)
{
    ZoomExtendGraph(m_gadget);
    Pass();
    // 2000 samples on 200 pixels. The last column covers 1990 to 1999.
    EXPECT_EQ(m_graph->samplesPerPixel, 10u);
    EXPECT_EQ(m_graph->columns[0][199].highest, 1999);
    Drag(m_gadget->screen.x + 100, m_gadget->screen.y + 20, m_gadget->screen.x + 140, m_gadget->screen.y + 20);
    // The drag goes from pixel 100 to 140, at 10 samples each.
    EXPECT_EQ(std::pair(m_graph->selectionStart, m_graph->selectionEnd), std::pair(1000, 1400));
    ZoomInGraph(m_gadget);
    Pass();
    // The 400 selected samples fill 200 pixels, 2 to each. Zooming out doubles that to 4 and keeps
    // the start, as 1000 + 800 still lies within the samples.
    EXPECT_EQ(m_graph->samplesPerPixel, 2u);
    EXPECT_EQ(First(), 1000);
    ZoomOutGraph(m_gadget);
    Pass();
    EXPECT_EQ(m_graph->samplesPerPixel, 4u);
    EXPECT_EQ(First(), 1000);
}

TEST_F(cGraphTest, ReadsNothingBehindItsBuffer)
{
    // 301 bytes are 150 whole samples and half of another, which must not be read. A column
    // without samples is recognised by a lowest value above its highest.
    m_graph->size = 150 * sizeof(int16_t) + 1;
    m_graph->flags |= GRAPH_REDRAW;
    Pass();
    EXPECT_EQ(m_graph->columns[0][149].highest, 149);
    EXPECT_GT(m_graph->columns[0][150].lowest, m_graph->columns[0][150].highest);
    EXPECT_EQ(m_graph->peak, 149);
    SetGraphChannels(m_gadget, 2);                  // the second one begins behind the first
    Pass();
    // The channels alternate in the buffer, so the second one starts with sample 1. Each has only
    // 75 samples, and column 149 stays empty.
    EXPECT_EQ(m_graph->columns[1][0].highest, 1);
    EXPECT_GT(m_graph->columns[1][149].lowest, m_graph->columns[1][149].highest);
}

TEST_F(cGraphTest, TriggerStartsAtAZeroCrossing)
{
    for (size_t i = 0; i < std::size(m_samples); ++i)
        m_samples[i] = static_cast<int16_t>(i % 100 < 50 ? -100 + int(i % 100) : 100);
    m_graph->flags |= GRAPH_TRIGGER | GRAPH_REDRAW;
    Pass();
    EXPECT_EQ(First(), 100);
    m_graph->flags |= GRAPH_TRIGGER_FALLING | GRAPH_REDRAW;
    Pass();
    EXPECT_EQ(First(), -100);
}
}
