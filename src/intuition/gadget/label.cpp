/*
 * Draws plain text and titled frames, two gadget kinds that share one input function and one way
 * to print their name. Their init functions choose the display function and then call
 * InitPassiveGadget for the rest. A label also takes its size from its text at that moment, with
 * the font then active, while a frame keeps the rectangle it was given.
 */
#include "intuition/gadget/label.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/text/text.h"

// Both are passive from the start; an application that wants clicks on them takes the flag away.
static uint32_t ControlPassiveGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    // Keys are left to others, while a mouse message counts as handled even when the switch has no
    // case for it.
    if (IsKeyMessage(message))
        return 0;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        // A press is reported without a position test, unlike the release below.
        LooseAllContext();
        ReportGadgetAction(window, gadget, message->action);
        break;
    case ACT_LMOUSE_UP:
        if (GadgetCollisionCheck(window, gadget, message->x, message->y, false))
            ReportGadgetAction(window, gadget, message->action);
        break;
    }
    return 1;
}

static void InitPassiveGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    gadget->input = ControlPassiveGadget;
    SetGadgetFlag(gadget, GADGET_FLAGS_PASSIVE, true);
    SetGadgetActionMask(gadget, init, 0);
}

static void DrawTextAt(const t_gadget* gadget, int32_t x)
{
    SetConsoleXY(x, gadget->screen.y);
    SetConsoleColour(gadget->colour[1]);
    DisplayTextDisabled(gadget->name, gadget->flags & GADGET_FLAGS_DISABLED);
}

// --- Labels

void DisplayTextGadget(t_Window*, t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    // With x 10, width 100 and a text of 60 pixels, right-justified text starts at 50. A text
    // wider than the gadget starts left of it.
    DrawTextAt(gadget, gadget->flags & GADGET_FLAGS_RIGHT_JUSTIFY ? r.x + r.w - GetStringWidth(gadget->name) : r.x);
}

t_Node* InitTextGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    // The width can only grow to hold the text, but the height given by the application is
    // replaced.
    gadget->rect.w  = static_cast<int16_t>(std::max<int32_t>(gadget->rect.w, GetStringWidth(gadget->name)));
    gadget->rect.h  = static_cast<int16_t>(GetActiveFontHeight());
    gadget->display = DisplayTextGadget;
    InitPassiveGadget(gadget, init);
    return nullptr;
}

// --- Groups

void DisplayGroupGadget(t_Window*, t_gadget* gadget)
{
    constexpr int32_t TITLE_X = 6;
    constexpr int32_t GAP     = 2;      // beside the title

    const T_RPOS&  r      = gadget->screen;
    const uint32_t light  = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t shade  = SchemeColour(COLOUR_EDGE_LO);
    const int32_t  top    = r.y + GetActiveFontHeight() / 2;
    const int32_t  width  = GetStringWidth(gadget->name);
    const int32_t  right  = r.x + r.w - 1;
    const int32_t  bottom = r.y + r.h - 2;
    // The top edge is broken for the title. With r.x at 10 and a title 40 wide, the first piece
    // ends at 14 and the second resumes at 58. Without a title it runs through from the corner.
    const int32_t  resume = width > 0 ? r.x + TITLE_X + width + GAP : r.x;
    if (width > 0)
        DrawWorkLine(r.x, top, std::min(r.x + TITLE_X - GAP, right), top, light, shade);
    // A title that reaches the right edge leaves no second piece.
    if (resume < right)
        DrawWorkLine(resume, top, right, top, light, shade);
    DrawWorkLineV(r.x, top, r.x, bottom, light, shade);
    DrawWorkLineV(right - 1, top, right - 1, bottom, light, shade);
    DrawWorkLine(r.x, bottom, right + 1, bottom, light, shade);
    DrawTextAt(gadget, r.x + TITLE_X);
}

t_Node* InitGroupGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    gadget->display = DisplayGroupGadget;
    InitPassiveGadget(gadget, init);
    return nullptr;
}
