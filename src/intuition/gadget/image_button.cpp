// Buttons that show a texture in place of a face.
#include "intuition/gadget/button.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/texture/texture.h"

static T_IMAGE_BUTTON* ImageButtonOf(const t_gadget* gadget)
{
    return static_cast<T_IMAGE_BUTTON*>(gadget->data);
}

void SetImageButtonTexture(t_gadget* gadget, T_RESOURCE* texture)
{
    ImageButtonOf(gadget)->texture = texture;
}

static void DisplayImageButton(t_Window*, t_gadget* gadget)
{
    // Without a texture nothing is drawn, yet the button still takes input.
    if (T_RESOURCE* texture = ImageButtonOf(gadget)->texture)
        DrawTexture(static_cast<T_TEXTURE*>(texture), gadget->screen.x, gadget->screen.y);
}

static uint32_t ControlImageButton(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    // Keys leave here, so the position test and the switch below deal with mouse messages alone.
    if (IsKeyMessage(message))
        return ClickByKey(window, gadget, message, HoldWhileOver);

    const bool isOver = GadgetCollisionCheck(window, gadget, message->x, message->y, false);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        if (isOver)
            ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_RMOUSE_UP:
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DBL:
        // The flag goes even when the pointer has left the button, but the message is sent only
        // over it. Dragging off before the release thus cancels the click.
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
        if (isOver)
            SendGadgetMessage(window, gadget, message->action);
        return 1;
    default:
        return 0;
    }
}

t_Node* InitImageButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    // The result is null on success as well, so it does not tell a caller about failure. Without
    // the record, neither the display nor the input function is set here.
    if (!NewTypeData<T_IMAGE_BUTTON>(gadget))
        return nullptr;
    gadget->display   = DisplayImageButton;
    gadget->input     = ControlImageButton;
    gadget->colour[0] = SchemeColour(COLOUR_SYSTEM_AREA);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}
