// A window full of gadgets, and a user who clicks and types.
#pragma once

#include "interface_context.h"

constexpr uint32_t ITEM = 42;

class cGadgetTest : public cInterfaceTest
{
protected:
    cGadgetTest()
    {
        m_window  = Open("window", {100, 100, 500, 400});
        m_gadgets = NewGadgetHandler(m_window);
        Pass();
        TakeSent();
    }

    t_gadget* Add(const char* text, T_GADGETOBJECTINIT init)
    {
        t_gadget* gadget = NewGadget(m_gadgets, text, init);
        Pass();
        return gadget;
    }

    // Messages of gadgets since the last call, those of the windowing layer left out.
    static std::vector<std::pair<uint32_t, uint32_t>> Reports()
    {
        std::vector<std::pair<uint32_t, uint32_t>> reports;
        for (const T_SENT& sent : TakeSent())
            if (sent.item != 0 && sent.message < ACT_LOOSE_CONTEXT)
                reports.emplace_back(sent.item, sent.message);
        return reports;
    }

    // --- The user, at a place inside a gadget
    static void MouseOn(const t_gadget* gadget, uint16_t action, int32_t x, int32_t y)
    {
        Mouse(action, gadget->screen.x + x, gadget->screen.y + y);
    }
    static void ClickOn(const t_gadget* gadget, int32_t x, int32_t y) { Click(gadget->screen.x + x, gadget->screen.y + y); }
    static void ClickOn(const t_gadget* gadget) { ClickOn(gadget, gadget->screen.w / 2, gadget->screen.h / 2); }

    // The host turns the second press into one event of its own.
    static void DoubleClickOn(const t_gadget* gadget, int32_t x, int32_t y)
    {
        ClickOn(gadget, x, y);
        MouseOn(gadget, ACT_LMOUSE_DBL, x, y);
        MouseOn(gadget, ACT_LMOUSE_UP, x, y);
    }

    static void KeyUp(uint16_t key)
    {
        PostKeyMessage(key, QUALIFIER_KEYBOARD | QUALIFIER_UP);
        Pass();
    }

    // Byte by byte, as the host window posts them.
    static void Type(const char* text)
    {
        for (const char* at = text; *at; ++at)
        {
            const auto isStart = [](char c) { return (static_cast<uint8_t>(c) & 0xC0) != 0x80; };
            uint16_t   flags   = QUALIFIER_KEYBOARD | QUALIFIER_DOWN | QUALIFIER_CHARACTER;
            flags |= isStart(*at) ? QUALIFIER_FIRST_BYTE : 0;
            flags |= isStart(at[1]) ? QUALIFIER_LAST_BYTE : 0;
            PostKeyMessage(static_cast<uint8_t>(*at), flags);
        }
        Pass();
    }

    t_Window*        m_window;
    t_Gaget_Handler* m_gadgets;
};
