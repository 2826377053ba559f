// Dialogs in the middle of the screen: rows of captions and fields, and buttons along the bottom.
#pragma once

#include <initializer_list>

#include "intuition/gadget/gadget_handler.h"
#include "intuition/window/window.h"

t_Window* NewDialog(const char* title, T_WINDOWOBJINIT init);                                       // with a gadget handler
t_gadget* AddDialogButton(t_Window* window, const char* text, T_GADGETOBJECTINIT init);     // at the bottom

class cDialogForm
{
public:
    // The fields begin behind the widest caption.
    cDialogForm(t_Window* window, std::initializer_list<const char*> captions);

    void      StartGroup(const char* title);
    void      EndGroup();
    t_gadget* Add(const char* caption, T_GADGETOBJECTINIT field);
    void      AddCaption(const char* caption);
    int32_t   NextRow() const { return m_y; }

private:
    t_Window*   m_window;
    int32_t     m_left;             // of the captions
    int32_t     m_fields;           // left end of the fields
    int32_t     m_y;                // of the next row
    const char* m_group = nullptr;
    int32_t     m_groupTop = 0;
};
