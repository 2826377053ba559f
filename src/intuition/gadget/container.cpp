// What combos and tabs have in common: gadgets inside, which the handler places, draws and drives like its own.
#include "intuition/gadget/combo.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/tabs.h"
#include "intuition/window/clip.h"

// The tabs are asked only if the gadget is not a combo; false means that it holds no contents.
bool GetContents(const t_gadget* gadget, T_CONTENTS* contents)
{
    return GetComboContents(gadget, contents) || GetTabContents(gadget, contents);
}

void InitContents(T_GADGET_LIST* gadgets, const char* name, t_gadget* container, t_WindowMessage message)
{
    // The list type is what lets ContentsWith cast a plain list back to T_GADGET_LIST, and the
    // container is what ContainerOf later returns.
    InitList(gadgets, name, nullptr, LIST_TYPE_CONTENTS);
    gadgets->container = container;
    gadgets->message   = message;
}

T_GADGET_LIST* ContentsWith(const t_gadget* gadget)
{
    // A scroll bar that is part of another gadget is in no list.
    t_List* list = gadget->succ ? FindListFromNode(gadget) : nullptr;
    return list && list->listType == LIST_TYPE_CONTENTS ? static_cast<T_GADGET_LIST*>(list) : nullptr;
}

// Null for a gadget that lies directly in a window, which ends a walk outwards such as the one in
// ScrollToGadget.
t_gadget* ContainerOf(const t_gadget* gadget)
{
    const T_GADGET_LIST* contents = ContentsWith(gadget);
    return contents ? contents->container : nullptr;
}

uint32_t GiveMouseToContents(t_Window* window, t_gadget* container, T_MOUSE_MSG* message)
{
    T_CONTENTS contents;
    if (!GetContents(container, &contents))
        return 0;
    // GadgetCollision is handed the window's handler, not the contents, so the inner list must be
    // current during the call.
    const cCurrentList inside(window->gadgets, contents.gadgets);
    return GadgetCollision(window->gadgets, message);
}

uint32_t GiveKeyToContents(t_Window* window, t_gadget* container, T_MOUSE_MSG* message)
{
    T_CONTENTS contents;
    // The order matters: contents is filled only if GetContents succeeds, and keyChild must be
    // non-null before TakesFocus sees it.
    if (!GetContents(container, &contents) || !contents.gadgets->keyChild || !TakesFocus(contents.gadgets->keyChild))
        return 0;
    const cCurrentList inside(window->gadgets, contents.gadgets);
    return GiveToGadget(window, contents.gadgets->keyChild, message);
}

void DisplayContents(t_Window* window, t_gadget* container)
{
    T_CONTENTS contents;
    if (!GetContents(container, &contents))
        return;
    // A copy, because ClipWindow changes the clip and the last line needs the old corners to put
    // it back.
    const T_RECT outer = WindowClip.window;
    T_RPOS       view;
    ReduceRectangleClip(&contents.view, &outer, &view);
    // A view wholly outside the clip ends here, before the clip is touched, so there is nothing to
    // restore.
    if (view.w <= 0 || view.h <= 0)
        return;

    const cCurrentList inside(window->gadgets, contents.gadgets);
    ClipWindow(view.x, view.y, view.x + view.w, view.y + view.h);
    DisplayGadgets(window->gadgets);
    ClipWindow(outer.x0, outer.y0, outer.x1, outer.y1);
}
