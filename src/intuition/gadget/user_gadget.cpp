// Areas that the application draws itself and whose mouse events it gets.
#include "intuition/gadget/button.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/keyboard.h"

t_Node* InitUserGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    gadget->data    = init->type_data;
    gadget->display = init->user_display;
    gadget->input   = ControlUserGadget;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}

static uint32_t KeyOnUserGadget(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    switch (message->action)
    {
    case KEY_ENTER:
        LetGadgetGo(window, gadget);
        ReportGadgetAction(window, gadget, ACT_LMOUSE_DBL);
        return 1;
    case KEY_LEFT:
    case KEY_RIGHT:
    {
        T_KEY_MSG key{message->action, message->qualifiers};
        LetGadgetGo(window, gadget);
        SendWindowMessage(window, key.key, ACT_KEY, &key);
        return 1;
    }
    default:
        return 0;
    }
}

static uint32_t PressUserGadget(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message, T_HELD_CALLBACK callback)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, callback);
    ReportGadgetAction(window, gadget, message->action);
    return 1;
}

uint32_t ControlUserGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnUserGadget(window, gadget, message);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN: return PressUserGadget(window, gadget, message, HoldAndReport<ACT_LMOUSE_DOWN>);
    case ACT_RMOUSE_DOWN: return PressUserGadget(window, gadget, message, HoldAndReport<ACT_RMOUSE_DOWN>);
    case ACT_MMOUSE_DOWN: return PressUserGadget(window, gadget, message, HoldAndReport<ACT_MMOUSE_DOWN>);
    case ACT_RMOUSE_UP:
    case ACT_RMOUSE_DBL:
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DBL:
    case ACT_MMOUSE_UP:
    case ACT_WHEEL_UP:
    case ACT_WHEEL_DOWN:
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
        LetGadgetGo(window, gadget);
        if (!GadgetCollisionCheck(window, gadget, message->x, message->y, false))
            return 0;
        return ReportGadgetAction(window, gadget, message->action);
    default:
        return 0;
    }
}
