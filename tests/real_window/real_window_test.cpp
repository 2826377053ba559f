// The interface in a real window, with the mouse and the keyboard of a display server of its own.
#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <string>

#include "exec/Platform/time.h"
#include "support/interface.h"

namespace
{
// Opens the interface in a real window and drives it with xdotool, so that input takes the whole
// way from the display server through the host's events to the gadgets. After an action the
// display passes run on for a while, because events can arrive later than the command returns. The
// windows of the tests use this handler, which removes them when they are asked to end.
uint32_t CloseOnRequest(t_Window* window, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        RemoveWindow(window);
    return 0;
}

class cRealWindow : public testing::Test, protected cInterface
{
protected:
    cRealWindow() : cInterface(INSTALLATION_FOLDER, DisplayBackend::Card, "800x600x32")
    {
        // Key presses go to the window that has the focus, so no test may start before it is
        // active.
        Run([] { return MainLoop.windowActive != 0; });
    }

    // Display passes with the host's events, until the condition holds.
    static bool Run(const std::function<bool()>& condition)
    {
        T_TIMEUNIT watch;
        // The time limit keeps a condition that never comes true from hanging the test; the caller
        // then gets false.
        for (StartTimeUnit(&watch); StopTimeUnit(&watch) < 5'000'000;)
        {
            while (PumpWindowsMessage())
                ;
            Pass();
            if (condition())
                return true;
            ESleep(5);
        }
        return false;
    }

    // What the user does; positions are those of the interface.
    static void Do(const std::string& actions)
    {
        const std::string command = "xdotool search --name '^test$' " + actions;
        ASSERT_EQ(system(command.c_str()), 0) << command;
        // The counter lives in the lambda and exceeds 10 at the eleventh pass, so an action gets
        // eleven passes to arrive and be drawn.
        Run([passes = 0]() mutable { return ++passes > 10; });
    }

    static std::string To(int32_t x, int32_t y)
    {
        return "mousemove --window %1 " + std::to_string(x) + " " + std::to_string(y) + " ";
    }
};

TEST_F(cRealWindow, MenuOpensWindowMovesAndKeyboardClosesIt)
{
    t_Window* window = NewWindow("a", {.rect = {100, 100, 300, 200}, .flags = WF_TITLE | WF_BORDER | WF_MOVE | WF_ALTF4,
                                       .message = CloseOnRequest});
    T_MENU_HANDLER* strip = NewMenuHandler(window);
    t_Menu*         file  = static_cast<t_Menu*>(NewMenuObject(strip, "File", {.icon = -1, .hotKey = 'F'}));
    AddMenuItem(file, "Quit", {.itemCode = 1, .type = MENU_ITEM, .icon = -1});
    // The condition holds at once, so this is a single pass, made before the menu's rect is read
    // for the click.
    Run([] { return true; });

    Do(To(file->rect.x + 10, file->rect.y + 5) + "click 1");
    EXPECT_TRUE(file->flags & MENU_OPEN);
    Do("key Escape");
    EXPECT_FALSE(file->flags & MENU_OPEN);

    // The pointer goes from (200, 110) to (290, 170), 90 right and 60 down, which takes the window
    // from (100, 100) to (190, 160).
    Do(To(200, 110) + "mousedown 1");
    Do(To(240, 130));
    Do(To(290, 170) + "mouseup 1");
    EXPECT_EQ(window->rect.x, 190);
    EXPECT_EQ(window->rect.y, 160);

    Do("key alt+F4");
    EXPECT_TRUE(IsListEmpty(&CurrentScreen()->windowHandler->windows));
}

TEST_F(cRealWindow, FieldTakesAccentsAndDropBoxPicks)
{
    ASSERT_EQ(system("setxkbmap pl"), 0);       // its accents need AltGr

    t_Window*        window  = NewWindow("a", {.rect = {100, 100, 300, 200}, .flags = WF_TITLE | WF_BORDER, .message = CloseOnRequest});
    t_Gaget_Handler* gadgets = NewGadgetHandler(window);

    char            text[64] = "";
    const t_gadget* field = NewGadget(gadgets, "", {.x = 10, .y = 10, .type = GADGET_TYPE_STRING, .base_width = 200,
                                                    .max = 31, .type_data = text, .data_size = sizeof(text)});
    t_gadget*       box   = NewGadget(gadgets, "", {.x = 10, .y = 40, .type = GADGET_TYPE_DROP_BOX, .base_width = 200});
    for (const char* surface : {"Dirt", "Ice", "Asphalt"})
        NewListEntry(gadgets, surface, {.type = GADGET_TYPE_DROP_BOX, .entry_list = &DropBoxOf(box)->entries});
    Run([] { return true; });

    Do(To(field->screen.x + 20, field->screen.y + 8) + "click 1");
    Do("type 'Łódź'");
    Do("key BackSpace");
    EXPECT_STREQ(text, "Łód");

    const int32_t x = box->screen.x + 20;
    Do(To(x, box->screen.y + 8) + "click 1");
    const t_Window* popup = DropBoxOf(box)->popup;
    ASSERT_TRUE(popup);
    // The middle of a list of three lines is the second one, Ice.
    Do(To(x, popup->user.y + popup->user.h / 2) + "click 1");
    EXPECT_STREQ(GetDropBoxEntry(box)->name, "Ice");
    EXPECT_FALSE(DropBoxOf(box)->popup);
}
}
