// The interface on a screen of its own, with a mouse and a keyboard that the program moves.
#pragma once

#include <string>

#include "intuition/dialog/message_box.h"
#include "intuition/intuition.h"
#include "intuition/window/window.h"
#include "support/screen_scope.h"

// The constructor brings the interface up on one screen, and the static methods then play the
// user: they put an input in and run Pass, so the handlers have had their turn and the screen is
// redrawn when the call returns. They work on the global _IntBase, so they need a living
// cInterface, and there can be one at a time.
class cInterface
{
public:
    // In the built installation at that folder.
    explicit cInterface(const std::string& installation, DisplayBackend backend = DisplayBackend::Null, const char* mode = "1024x768x32")
        : m_exec(installation), m_screen(backend)
    {
        MainLoop.running = 1;
        T_INTUITION_INIT init = {.menuFont = DEFAULT_FONT, .titleFont = DEFAULT_FONT, .gadgetFont = DEFAULT_FONT, .hoverFont = DEFAULT_FONT,
                                 .iconBank = "IntuitionIcons", .screenCount = 1};
        init.screens[0] = {.mode = static_cast<uint16_t>(FindScreenModeIndex(mode, 0, 0)), .windowed = 1};
        InitIntuition(&init);
        InitGadgetTypes();
        SetFontMode(0);
        AddHandlers();
        // Runs the first pass as well, so a test starts with a drawn screen and the mouse at a
        // known place.
        MoveMouse(1, 1);
    }

    ~cInterface()
    {
        EmptyList(_IntBase.displayHandlers, 0);
        EmptyList(&_IntBase.controlHandlers, 0);
        KillIntuition();
        for (const std::string& box : cExecScope::boxes)
            fprintf(stderr, "%s\n", box.c_str());
    }

    static void Pass(uint32_t count = 1)
    {
        while (count-- > 0)
        {
            // Handlers come first, so that what they change is drawn in the same pass.
            RefreshHandlers(_IntBase.controlHandlers.head);
            RefreshDisplay();
        }
    }

    // --- The user

    static void MoveMouse(int32_t x, int32_t y)
    {
        SetHostMousePosition(static_cast<int16_t>(x), static_cast<int16_t>(y));
        Pass();
    }

    static void Mouse(uint16_t action, int32_t x, int32_t y)
    {
        // The pointer arrives in a pass of its own, before the button changes. A Click thus takes
        // four passes.
        MoveMouse(x, y);
        PostMouseEvent(action, static_cast<int16_t>(x), static_cast<int16_t>(y), GetKeyboardFlags());
        Pass();
    }

    static void Click(int32_t x, int32_t y)
    {
        Mouse(ACT_LMOUSE_DOWN, x, y);
        Mouse(ACT_LMOUSE_UP, x, y);
    }

    static void Drag(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
    {
        // One jump with the button held, with no places in between.
        Mouse(ACT_LMOUSE_DOWN, x0, y0);
        MoveMouse(x1, y1);
        Mouse(ACT_LMOUSE_UP, x1, y1);
    }

    static void Key(uint16_t key, uint16_t qualifiers = 0)
    {
        PostKeyMessage(key, static_cast<uint16_t>(qualifiers | QUALIFIER_KEYBOARD | QUALIFIER_DOWN));
        Pass();
    }

    // As the host window does it: a message a byte.
    static void Type(const char* text)
    {
        // The cast keeps a byte above 127 from turning negative where char is signed: 0xC3 would
        // be posted as 0xFFC3. One pass follows for the whole text.
        for (; *text; ++text)
            PostKeyMessage(static_cast<uint8_t>(*text), QUALIFIER_KEYBOARD | QUALIFIER_DOWN | QUALIFIER_CHARACTER | QUALIFIER_FIRST_BYTE | QUALIFIER_LAST_BYTE);
        Pass();
    }

    // Of the message box that is the active window; empty without one.
    static std::string BoxText()
    {
        const t_Window* box  = IGetActiveWindow();
        // The part is known by its name alone, and the cast below relies on that.
        const t_Node*   part = box ? FindNode(box->parts.head, "MsgBox") : nullptr;
        return part ? TextOf(static_cast<const T_MESSAGE_BOX*>(part)->text) : "";
    }

private:
    static void AddHandlers()
    {
        t_List* display = _IntBase.displayHandlers;
        NewKeyboardHandler(display);
        NewScreenSwapHandler(display);
        NewMenuBoxHandler(display);
        NewHoverHandler(display);
        NewWindowHandler(display);
        NewMouseDisplayHandler(display, "MousePointers");
        NewMouseReadHandler(&_IntBase.controlHandlers);
    }

    // Declared before the screen, so it is built first and destroyed last; both outlast
    // KillIntuition in the destructor.
    cExecScope   m_exec;
    cScreenScope m_screen;
};
