/*
 * Builds dialogs from top to bottom. NewDialog opens a centred window with a gadget handler, and
 * cDialogForm then places captions and fields in it, moving m_y down with each row. The rows must
 * be added in the order in which they are to appear, and each StartGroup needs its EndGroup before
 * the next group begins.
 */
#include "intuition/session/dialog_form.h"

#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/text/text.h"

constexpr int32_t MARGIN = 8;
constexpr int32_t GAP    = 4;

t_Window* NewDialog(const char* title, T_WINDOWOBJINIT init)
{
    constexpr int16_t WIDTH  = 320;
    constexpr int16_t HEIGHT = 200;

    // The least size applies before the font scales it. A position in the init is ignored: a width
    // of 320 with ScreenMaxX 1024 gives x = 352.
    int16_t width  = std::max(init.rect.w, WIDTH);
    int16_t height = std::max(init.rect.h, HEIGHT);
    AdjustSizeFromFont(&width, &height, _IntBase.prefs.gadgetFont);
    init.rect = {static_cast<int16_t>((ScreenMaxX - width) / 2), static_cast<int16_t>((ScreenMaxY - height) / 2), width, height};
    t_Window* window = NewWindow(title, init);
    if (window)
        NewGadgetHandler(window);
    return window;
}

t_gadget* AddDialogButton(t_Window* window, const char* text, T_GADGETOBJECTINIT init)
{
    constexpr int16_t LEAST_WIDTH = 64;

    init.type = GADGET_TYPE_BUTTON;
    // The caller's x counts from the margin, so the first button can pass 0.
    init.x += static_cast<int16_t>(MARGIN);
    init.y = static_cast<int16_t>(GAP);
    init.base_width = std::max(init.base_width, LEAST_WIDTH);
    init.flags |= GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_BOTTOM;
    return NewGadget(window->gadgets, text, init);
}

cDialogForm::cDialogForm(t_Window* window, std::initializer_list<const char*> captions)
    : m_window(window), m_left(MARGIN), m_fields(0), m_y(MARGIN)
{
    for (const char* caption : captions)
        m_fields = std::max<int32_t>(m_fields, GetFontStringWidth(_IntBase.prefs.gadgetFont, caption));
    // With a widest caption of 100 pixels the fields begin at 8 + 100 + 8 = 116.
    m_fields += m_left + MARGIN;
}

void cDialogForm::StartGroup(const char* title)
{
    // Only noted here, as the frame's height is known in EndGroup. The title must live until then,
    // and there is room for one open group.
    m_group    = title;
    m_groupTop = m_y;
    m_y += GetFontHeight(_IntBase.prefs.gadgetFont) + GAP;
    m_left += MARGIN;
    m_fields += MARGIN;
}

void cDialogForm::EndGroup()
{
    // The indent is taken back first, so that the frame starts at the outer margin.
    m_left -= MARGIN;
    m_fields -= MARGIN;
    NewGadget(m_window->gadgets, m_group,
              {.x = static_cast<int16_t>(m_left), .y = static_cast<int16_t>(m_groupTop), .type = GADGET_TYPE_GROUP,
               .base_height = static_cast<int16_t>(m_y + GAP - m_groupTop),
               .base_width = static_cast<int16_t>(m_window->user.w - 2 * MARGIN)});
    m_y += 2 * GAP;
}

void cDialogForm::AddCaption(const char* caption)
{
    NewGadget(m_window->gadgets, caption,
              {.x = static_cast<int16_t>(m_left), .y = static_cast<int16_t>(m_y + 1), .type = GADGET_TYPE_TEXT});
    m_y += GetFontHeight(_IntBase.prefs.gadgetFont) + GAP;
}

t_gadget* cDialogForm::Add(const char* caption, T_GADGETOBJECTINIT field)
{
    field.x          = static_cast<int16_t>(m_fields);
    field.y          = static_cast<int16_t>(m_y);
    // The right margin equals m_left: in a window 320 wide, fields from 116 are 196 wide, and 180
    // inside a group.
    field.base_width = static_cast<int16_t>(m_window->user.w - m_fields - m_left);
    // Moves m_y on, so the field's y had to be taken before.
    AddCaption(caption);
    t_gadget* gadget = NewGadget(m_window->gadgets, caption, field);
    if (gadget)
        m_y = std::max<int32_t>(m_y, field.y + gadget->rect.h + GAP);
    return gadget;
}
