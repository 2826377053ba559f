// An interface of its own for every test, and windows that record what they are told.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "support/interface.h"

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

// The fixture is itself the interface, so constructing a test builds one and destroying it takes
// it down. Windows made by Open report to Record, which has no object behind it; the log and the
// answers are therefore static.
class cInterfaceTest : public testing::Test, protected cInterface
{
protected:
    explicit cInterfaceTest(DisplayBackend backend = DisplayBackend::Null) : cInterface(INSTALLATION_FOLDER, backend)
    {
        // The static log and answers outlive a fixture; without this a test would start with what
        // the previous one left.
        s_sent.clear();
        s_answers.clear();
        // A message box would wait for a user, so its text becomes a test failure and Cancel is
        // the answer.
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { ADD_FAILURE() << text; return MessageAnswer::Cancel; });
    }

    // A window that records what it is told; an answer set for a message is called and gives the result.
    t_Window* Open(const char* name, T_RPOS rect, uint32_t flags = WF_TITLE | WF_BORDER | WF_MOVE, t_Window* parent = nullptr)
    {
        // A set mask bit lets a message in, so the window hears about everything but external
        // rebuilds.
        return NewWindow(name, {.rect = rect, .flags = flags | (parent ? WF_CHILD : 0u), .mask = 0xFFFFFFFF & ~IDCMP_EXTERNAL_REBUILD,
                                .message = Record, .parent = parent});
    }

    using T_ANSWER = std::function<uint32_t(t_Window* window, uint32_t item, void* data)>;
    static void Answer(uint32_t message, T_ANSWER answer) { s_answers[message] = std::move(answer); }

    static uint32_t Record(t_Window* window, uint32_t item, uint32_t message, void* data)
    {
        // Logged before the answer runs, because an answer may remove the window whose name is
        // read here.
        s_sent.push_back({window->name, item, message});
        const auto answer = s_answers.find(message);
        // Without an answer the result is 0.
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

private:
    inline static std::vector<T_SENT>          s_sent;
    inline static std::map<uint32_t, T_ANSWER> s_answers;
};
