// The words that a generated page uses. Include this, then the page:
//
//     #include "plugins/loomby/page_source.h"
//     #include "settings_page.cpp"
//
// It takes the names T_WINDOWOBJINIT and T_GADGETOBJECTINIT over, so it comes after all other headers.
#pragma once

#include <cstddef>

#include "exec/memory/memory.h"
#include "intuition/gadget/colour_gadget.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/intuition_base.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/raster/colour.h"

using u32              = uint32_t;
using T_WINDOW         = t_Window;
using T_GADGET         = t_gadget;
using T_GADGET_HANDLER = t_Gaget_Handler;

constexpr int32_t STRINGS_MAX_SIZE = 250;

// What a page names as a gadget's data. Each gadget gets its own in their place: find it with StringOf and the like.
inline char PutStringName, cb, tg, sg;

struct T_PAGE_WINDOW_INIT : T_WINDOWOBJINIT
{
    int16_t         x, y, w, h;
    uint32_t        idcmp;
    T_TEXTURE_BANK* icon_bank;
};

struct T_PAGE_GADGET_INIT : T_GADGETOBJECTINIT
{
    void* data;
};

// Pages are drawn inside the designer's window, and open as windows of their own.
inline t_Window* NewPageWindow(T_WINDOW_HANDLER* handler, const char* name, T_PAGE_WINDOW_INIT init)
{
    init.rect     = {init.x, init.y, init.w, init.h};
    init.mask     = init.idcmp;
    init.iconBank = init.icon_bank;
    init.flags &= ~uint32_t{WF_CHILD | WF_CLIP_PARENT};
    return static_cast<t_Window*>(CreateObject(handler, name, static_cast<T_WINDOWOBJINIT*>(&init)));
}

// A gadget's text or colour lives in a part of its window, and goes with that.
struct T_PAGE_GADGET_DATA : t_Handler
{
    char            text[4 * STRINGS_MAX_SIZE + 1];
    T_RGBA          rgb;
    T_HSIA          hsi;
    T_COLOUR_GADGET colour;
};

inline t_gadget* NewPageGadget(t_Gaget_Handler* handler, const char* name, T_GADGETOBJECTINIT init)
{
    if (init.type == GADGET_TYPE_STRING || init.type == GADGET_TYPE_COLOUR_FLAT)
    {
        t_List* parts  = &WindowOf(handler)->parts;
        auto*   own    =
            static_cast<T_PAGE_GADGET_DATA*>(NewHandler(parts, nullptr, nullptr, "Gadget data", 0, sizeof(T_PAGE_GADGET_DATA)));
        own->colour    = {.rgb = &own->rgb, .hsi = &own->hsi};
        init.type_data = init.type == GADGET_TYPE_STRING ? static_cast<void*>(own->text) : &own->colour;
    }
    t_gadget* gadget = NewGadget(handler, name, init);

    // Some types choose a size of their own; the drawn one holds.
    if (gadget && init.base_width > 0 && init.base_height > 0)
        ResizeGadget(gadget, init.base_width, init.base_height);
    return gadget;
}

#define T_WINDOWOBJINIT     T_PAGE_WINDOW_INIT
#define T_GADGETOBJECTINIT  T_PAGE_GADGET_INIT
#define ClearWinInit        win_init = {}
#define ClearGadInit        gadinit = {}, gh = nullptr, gad = nullptr, void(gadinit), void(gh), void(gad)
#define FindWindowHandler() CurrentScreen()->windowHandler
#define ICreateWindow(name) NewPageWindow(wh, name, win_init)
#define CreateGadget(name)  NewPageGadget(gh, name, gadinit)
#define UserAreaColour      background
