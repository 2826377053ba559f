// What the gadget handler shares with the gadget types.
#pragma once

#include <algorithm>

#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/window/window.h"

inline void SetGadgetFlag(t_gadget* gadget, uint32_t flag, bool on)
{
    gadget->flags = on ? gadget->flags | flag : gadget->flags & ~flag;
}

inline T_RPOS AreaAt(int32_t x, int32_t y, int32_t w, int32_t h)
{
    return {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(std::max(w, 0)), static_cast<int16_t>(std::max(h, 0))};
}

inline bool IsSecret(const t_gadget* gadget)
{
    return (gadget->flags & GADGET_FLAGS_SECRET) != 0;
}

// The type's own record, cleared; it goes with the gadget. Null when no memory is left: the gadget then shows nothing.
void FreeTypeData(t_Window* window, t_gadget* gadget);
template <class T>
T* NewTypeData(t_gadget* gadget)
{
    T* data      = AllocRecord<T>();
    gadget->data = data;
    gadget->free = FreeTypeData;
    return data;
}

// --- Gadgets with gadgets inside: combos and tabs
struct T_CONTENTS
{
    T_GADGET_LIST* gadgets;     // those that are shown
    T_RPOS         view;        // what of them is, on the screen
    int32_t        scrollX, scrollY;
};
bool           GetContents(const t_gadget* gadget, T_CONTENTS* contents);      // false for a gadget that holds none
bool           GetComboContents(const t_gadget* gadget, T_CONTENTS* contents);
bool           GetTabContents(const t_gadget* gadget, T_CONTENTS* contents);
void           InitContents(T_GADGET_LIST* gadgets, const char* name, t_gadget* container, t_WindowMessage message);
T_GADGET_LIST* ContentsWith(const t_gadget* gadget);                           // that it lies in; null for one of the window's own
t_gadget*      ContainerOf(const t_gadget* gadget);                            // the same

uint32_t GiveMouseToContents(t_Window* window, t_gadget* container, T_MOUSE_MSG* message);
uint32_t GiveKeyToContents(t_Window* window, t_gadget* container, T_MOUSE_MSG* message);
void     DisplayContents(t_Window* window, t_gadget* container);
void     FreeContents(t_Window* window, t_List* gadgets);

// --- The handler's own commands
uint32_t GiveMouseToGadgets(t_Gaget_Handler* handler, T_MOUSE_MSG* message);
uint32_t GiveKeyToGadgets(t_Gaget_Handler* handler, const T_KEY_MSG* key);
uint32_t GiveKeyUpToGadgets(t_Gaget_Handler* handler, const T_KEY_MSG* key);
uint32_t ShowGadgetHover(t_Gaget_Handler* handler, const T_MOUSE_MSG* message);

// --- Focus
t_gadget** CurrentSlot(t_Gaget_Handler* handler);                              // the current gadget of the current list
t_gadget** FocusSlotOf(t_Gaget_Handler* handler, const t_gadget* gadget);      // of the list that the gadget is in
void       GiveFocus(t_Gaget_Handler* handler, t_gadget* gadget);              // and to the containers around it
bool       TakesFocus(const t_gadget* gadget);
uint32_t   EnterGadgetsByTab(t_Gaget_Handler* handler, const T_MOUSE_MSG* message);    // when none has it yet

// --- Place
T_RPOS GetGadgetArea(const t_Gaget_Handler* handler, const t_gadget* gadget);  // that the gadget's position counts from
void   PlaceGadget(const t_Gaget_Handler* handler, t_gadget* gadget);          // in its area, by its base rectangle
void   UpdateScreenRect(const t_Gaget_Handler* handler, t_gadget* gadget);     // by its position in the area
void   ScrollToGadget(t_Window* window, t_gadget* gadget);                     // in the containers around it
bool   IsPointerOver(t_Window* window, t_gadget* gadget);                      // as of this display pass
bool   GadgetMeetsArea(const t_gadget* gadget, const T_RPOS* area);
bool   IsGroupGadget(const t_gadget* gadget);                                  // only its edges count

// --- Input
uint32_t GiveToGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);

// The gadget's font and style are active meanwhile. A font is shared: its style must not stay.
class cGadgetFont
{
public:
    explicit cGadgetFont(const t_gadget* gadget);
    ~cGadgetFont();
    cGadgetFont(const cGadgetFont&)            = delete;
    cGadgetFont& operator=(const cGadgetFont&) = delete;

private:
    const t_gadget* m_gadget;
};

// Works on another list of gadgets meanwhile.
class cCurrentList
{
public:
    cCurrentList(t_Gaget_Handler* handler, t_List* gadgets);

    // The window's own, when this is a display pass that a message function runs while a container's list is current.
    explicit cCurrentList(t_Gaget_Handler* handler);

    ~cCurrentList();
    cCurrentList(const cCurrentList&)            = delete;
    cCurrentList& operator=(const cCurrentList&) = delete;

private:
    t_Gaget_Handler*    m_handler;
    T_GADGET_LIST_STACK m_lists;
};
