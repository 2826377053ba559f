// Drawing a window's gadgets.
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// Draws the gadgets of the handler's current list one after another. For each one DisplayGadgets
// sets the clip, then DisplayGadget passes over what is hidden or clipped, updates the screen
// rectangle and calls the type's display function with the gadget's font active; the focus frame
// comes last. A display function may release its own gadget, so the node type is tested before the
// gadget is used again.
cGadgetFont::cGadgetFont(const t_gadget* gadget) : m_gadget(gadget)
{
    // GADGET_FLAGS_BOLD (0x8000) shifted by 15 gives 1 and GADGET_FLAGS_ITALICS (0x10000) gives 2;
    // the mask drops the flags above them.
    constexpr uint16_t STYLES = FONT_BOLD | FONT_ITALIC;
    _FontBase.activeFont      = gadget->font;
    SetFontStyle(gadget->flags >> GADGET_STYLE_SHIFT & STYLES);
}

cGadgetFont::~cGadgetFont()
{
    // A gadget that was released meanwhile has given its font back.
    if (m_gadget->type == NODE_RELEASED)
        return;
    _FontBase.activeFont = m_gadget->font;
    SetFontStyle(0);
}

static void DrawFocusFrame(const t_Window* window, const t_gadget* gadget)
{
    if ((gadget->flags & (GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_NO_DISPLAY | GADGET_FLAGS_CLIPPED)) || !HasFocus(window, gadget))
        return;
    // One pixel outside the gadget on each side: x 10 and width 50 give x 9 and width 52. The clip
    // still ends at the gadget's edge, so it has to be set anew.
    const T_RPOS frame = AreaAt(gadget->screen.x - 1, gadget->screen.y - 1, gadget->screen.w + 2, gadget->screen.h + 2);
    ClipInsideWindowRect(&frame);
    DrawDottedBox(frame.x, frame.y, frame.w, frame.h, COLOUR_BLACK, 0);
}

static void DisplayGadget(t_Gaget_Handler* handler, t_Window* window, t_gadget* gadget)
{
    if (gadget->flags & GADGET_FLAGS_NO_DISPLAY)
    {
        // Hidden since the last layout: the window's background has a hole there.
        if (gadget->flags & GADGET_FLAGS_BARE)
            AskForLayout();
        return;
    }
    if (gadget->flags & GADGET_FLAGS_CLIPPED)
        return;
    // Comes before the clip and the display function, which both read the screen rectangle.
    UpdateScreenRect(handler, gadget);
    if (!gadget->display)
        return;
    const cGadgetFont font(gadget);
    ClipInsideWindowRect(&gadget->screen);
    gadget->display(window, gadget);
}

void DisplayGadgets(t_Handler* part)
{
    t_Gaget_Handler*   handler = static_cast<t_Gaget_Handler*>(part);
    t_Window*          window  = WindowOf(handler);
    const cCurrentList own(handler);
    const bool         isOwn = handler->lists.current == &handler->gadgets;
    for (t_gadget* gadget : LiveNodesOf<t_gadget>(*handler->lists.current))
    {
        // A caller that draws another list has set its clip.
        const T_RPOS area = GetGadgetArea(handler, gadget);
        if (isOwn)
            ClipWindow(area.x, area.y, area.x + area.w, area.y + area.h);
        DisplayGadget(handler, window, gadget);
        if (gadget->type != NODE_RELEASED)
            DrawFocusFrame(window, gadget);
    }
}
