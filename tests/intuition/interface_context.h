// A screen with all display handlers of the interface, a mouse and a keyboard that tests move.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "exec/exec_base.h"
#include "exec/main_thread.h"
#include "exec/memory.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "host/window/window.h"
#include "intuition/intuition.h"
#include "picasso/device.h"
#include "picasso/picasso.h"

inline bool operator==(const T_RPOS& a, const T_RPOS& b)
{
    return a.x == b.x && a.y == b.y && a.w == b.w && a.h == b.h;
}

inline void PrintTo(const T_RPOS& r, std::ostream* out)
{
    *out << "{" << r.x << ", " << r.y << ", " << r.w << ", " << r.h << "}";
}

// One call of a window's message function.
struct T_SENT
{
    std::string window;
    uint32_t    item;
    uint32_t    message;

    bool operator==(const T_SENT&) const = default;
};

inline void PrintTo(const T_SENT& sent, std::ostream* out)
{
    *out << sent.window << "(" << sent.item << ", " << std::hex << sent.message << std::dec << ")";
}

class cInterfaceTest : public testing::Test
{
protected:
    explicit cInterfaceTest(DisplayBackend backend = DisplayBackend::Null)
    {
        s_sent.clear();
        s_answers.clear();
        SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return MessageAnswer::Cancel; });

        T_EXEC_INIT options = {};
        snprintf(options.systemPath, sizeof(options.systemPath), "%s\\", ToEnginePath(HVN_INSTALLATION).c_str());
        options.mainMemory  = 256 << 20;
        options.debugMemory = 1 << 20;
        options.memoryFlags = MEM_THREAD_SAFE;
        EXPECT_TRUE(InitExec(&options));
        MainLoop.starting = 1;
        MainLoop.running  = 1;

        DeviceBackend = backend;
        OpenHostWindow("test");
        EXPECT_TRUE(InitPicasso(GetHostWindowHandle()));

        T_INTUITION_INIT init = {.menuFont = DEFAULT_FONT, .titleFont = DEFAULT_FONT, .gadgetFont = DEFAULT_FONT, .hoverFont = DEFAULT_FONT,
                                 .iconBank = "IntuitionIcons", .screenCount = 1};
        init.screens[0] = {.mode = static_cast<uint16_t>(FindScreenModeIndex("1024x768x32", 0, 0)), .windowed = 1};
        EXPECT_EQ(InitIntuition(&init), 1u);
        InitGadgetTypes();

        t_List* display = _IntBase.displayHandlers;
        NewKeyboardHandler(display);
        NewScreenSwapHandler(display);
        NewMenuBoxHandler(display);
        NewHoverHandler(display);
        NewWindowHandler(display);
        NewMouseDisplayHandler(display, "MousePointers");
        NewMouseReadHandler(&_IntBase.controlHandlers);
        MoveMouse(1, 1);
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { ADD_FAILURE() << text; return MessageAnswer::Cancel; });
    }

    ~cInterfaceTest() override
    {
        EmptyList(_IntBase.displayHandlers, 0);
        EmptyList(&_IntBase.controlHandlers, 0);
        KillIntuition();
        KillPicasso();
        CloseHostWindow();
        DeviceBackend = DisplayBackend::Automatic;
        KillExec();
        SetMessageBoxFunction(nullptr);
    }

    // --- Windows

    // A window that records what it is told; an answer set for a message is called and gives the result.
    t_Window* Open(const char* name, T_RPOS rect, uint32_t flags = WF_TITLE | WF_BORDER | WF_MOVE, t_Window* parent = nullptr)
    {
        return NewWindow(name, {.rect = rect, .flags = flags | (parent ? WF_CHILD : 0u), .mask = 0xFFFFFFFF & ~IDCMP_EXTERNAL_REBUILD,
                                .message = Record, .parent = parent});
    }

    using T_ANSWER = std::function<uint32_t(t_Window* window, uint32_t item, void* data)>;
    static void Answer(uint32_t message, T_ANSWER answer) { s_answers[message] = std::move(answer); }

    static uint32_t Record(t_Window* window, uint32_t item, uint32_t message, void* data)
    {
        s_sent.push_back({window->name, item, message});
        const auto answer = s_answers.find(message);
        return answer == s_answers.end() ? 0 : answer->second(window, item, data);
    }

    // What was sent since the last call.
    static std::vector<T_SENT> TakeSent() { return std::exchange(s_sent, {}); }

    static std::vector<std::string> Names(const t_List& windows)
    {
        std::vector<std::string> names;
        for (const t_Window* window : NodesOf<t_Window>(windows))
            names.push_back(window->name);
        return names;
    }
    static t_List& TopWindows() { return CurrentScreen()->windowHandler->windows; }

    // --- The user

    static void Pass(uint32_t count = 1)
    {
        while (count-- > 0)
        {
            RefreshHandlers(_IntBase.controlHandlers.head);
            RefreshDisplay();
        }
    }

    static void MoveMouse(int32_t x, int32_t y)
    {
        SetHostMousePosition(static_cast<int16_t>(x), static_cast<int16_t>(y));
        Pass();
    }

    static void Mouse(uint16_t action, int32_t x, int32_t y)
    {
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
        Mouse(ACT_LMOUSE_DOWN, x0, y0);
        MoveMouse(x1, y1);
        Mouse(ACT_LMOUSE_UP, x1, y1);
    }

    static void Key(uint16_t key, uint16_t qualifiers = 0)
    {
        PostKeyMessage(key, static_cast<uint16_t>(qualifiers | QUALIFIER_KEYBOARD | QUALIFIER_DOWN));
        Pass();
    }

private:
    inline static std::vector<T_SENT>          s_sent;
    inline static std::map<uint32_t, T_ANSWER> s_answers;
};
