// A part of a window that gets mouse and keys by its priority, before the gadgets (above 0) or after them. Unlike the
// window's message function it also hears of a release outside the window. The object must last as long as the window.
#pragma once

#include "intuition/window/window.h"

class cWindowPart
{
public:
    cWindowPart() = default;
    cWindowPart(const cWindowPart&) = delete;
    cWindowPart& operator=(const cWindowPart&) = delete;

protected:
    ~cWindowPart() = default;

    t_Handler* AttachPart(t_Window* window, const char* name, int16_t priority);

    // True: taken, nobody else sees it.
    virtual bool OnMouse(const T_MOUSE_MSG&) { return false; }
    virtual bool OnKey(const T_KEY_MSG&) { return false; }
    virtual void OnLetGo() {}       // a menu opens or another window is chosen: a drag is over
    virtual void DrawPart() {}      // clipped to the user area

private:
    static uintptr_t Command(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args);
    static void      Refresh(t_Handler* part);
};
