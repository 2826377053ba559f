// The window part that owns a window's gadgets: it creates, places and draws them, gives them mouse and keys, and keeps
// the keyboard focus. Combo and tab gadgets hold lists of their own: such a list is made the current one, on a stack,
// while their contents are worked on, also while one of them reports to the window.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/types.h"
#include "intuition/gadget/gadget.h"

constexpr int32_t SAVED_GADGET_LISTS = 8;

enum T_GADGET_HANDLER_OPTIONS : uint8_t
{
    GADGETS_NO_AREAS    = 0x2,      // register no solid and pointer areas
    GADGETS_WINDOW_RECT = 0x4,      // placed in the whole window
};

struct T_GADGET_LIST_STACK
{
    t_List*  current;               // on which every operation works
    t_List*  saved[SAVED_GADGET_LISTS];
    int32_t  savedCount;
    uint32_t displayPass;           // in which the first of them was saved
};

struct t_Gaget_Handler : t_Handler  // "Gadget"; the user data is the window
{
    T_LIST_OF<t_gadget> gadgets;        // the window's own
    T_GADGET_LIST_STACK lists;
    t_gadget*           currentGadget;  // of the window's own, with the keyboard; may be null
    t_Window*           tabWindow;      // where Tab goes on past the last or first gadget; may be null or closed by now
    uint16_t            pressed;        // buttons whose press went to a gadget; their releases will too
    uint8_t             options;        // T_GADGET_HANDLER_OPTIONS
};

// The gadgets inside a combo or on a tab page.
constexpr uint16_t LIST_TYPE_CONTENTS = 0x8001;
struct T_GADGET_LIST : t_List
{
    t_gadget*       container;      // the combo or tab gadget
    t_gadget*       keyChild;       // took the last press and gets the keys; may be null
    t_WindowMessage message;        // hears of these gadgets; null: whoever hears of the container
};

t_Gaget_Handler* NewGadgetHandler(t_Window* window);
t_Gaget_Handler* FindGadgetHandler(const t_Window* window);         // null without one

t_gadget* NewGadget(t_Gaget_Handler* handler, const char* text, const T_GADGETOBJECTINIT& init);       // null for an unknown type
t_Node*   NewListEntry(t_Gaget_Handler* handler, const char* text, const T_GADGETOBJECTINIT& init);    // with entry_list
void      RemoveGadget(t_Window* window, t_gadget* gadget);
void      RemoveGadgetRange(t_Window* window, uint32_t firstItemCode, uint32_t count);
t_gadget* DuplicateGadget(t_gadget* gadget, t_Gaget_Handler* handler);      // shares the text buffer

// For those that make gadgets without CreateObject, or hold them by value.
t_gadget* AllocGadget(t_Gaget_Handler* handler, const T_GADGETOBJECTINIT* init, T_FONT* font);
void      FreeGadgetContents(t_gadget* gadget, t_Gaget_Handler* handler);

// --- Containers
void SaveSetGadgetList(t_Gaget_Handler* handler, t_List* list);
void SaveGadgetList(t_Gaget_Handler* handler);
void RestoreGadgetList(t_Gaget_Handler* handler);
void ApplyToAllGadgets(t_Window* window, void (*function)(t_Window* window, t_gadget* gadget));

// --- Finding
t_gadget* FindGadgetByItemCode(t_Window* window, uint32_t itemCode);        // also in the saved lists
t_gadget* FindGadget(t_Window* window, const char* name);
int16_t   GetLargestGadgetWidth(t_Window* window, uint16_t type);           // type 0: any

// --- Focus
t_gadget* GetCurrentGadget(t_Window* window);                               // of the current list
t_gadget* SetCurrentGadget(t_Window* window, t_gadget* gadget);             // null: none
t_gadget* SetCurrentGadgetI(t_Window* window, uint32_t index);
t_gadget* GetKeyGadget(t_Window* window);                                   // the current one, in a container its child
bool      HasFocus(const t_Window* window, const t_gadget* gadget);         // what is typed now goes to it

enum T_FOCUS_DIRECTION : uint32_t
{
    FOCUS_PREVIOUS, FOCUS_NEXT, FOCUS_UP, FOCUS_DOWN, FOCUS_LEFT, FOCUS_RIGHT,
};
t_gadget* FindNextGadget(t_Window* window, t_gadget* gadget, uint32_t direction);       // itself when there is no other
uint32_t  DoDefaultGadgetKeys(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message);
void      JoinTabOrder(t_Window* window, t_Window* child);                  // Tab leads from the gadgets of one to those of the other

// --- Place
void      AddGadgetCollisionRect(t_gadget* gadget, const T_RPOS* rect);     // the caller's, relative to the gadget
bool      GadgetCollisionCheck(t_Window* window, t_gadget* gadget, int16_t x, int16_t y, bool passiveToo);
void      GetGadgetMaxPos(const t_gadget* gadget, int16_t* right, int16_t* bottom);
void      ResizeGadget(t_gadget* gadget, int32_t width, int32_t height);      // counts from the next layout
t_gadget* MoveGadgetByItemCode(t_Window* window, uint32_t itemCode, int16_t x, int16_t y, int16_t w, int16_t h);
void      GetMouseInGadFromBottom(t_Window* window, const t_gadget* gadget, int16_t* x, int16_t* y);
void      ReconstructGadgets(t_Gaget_Handler* handler);
void      DisplayGadgets(t_Handler* handler);
uint32_t  GadgetCollision(t_Gaget_Handler* handler, T_MOUSE_MSG* message);     // gives it to the gadget under the pointer

// --- Marks of the page editor, for the whole list of the given gadget
uint32_t CountMarkedGadgets(t_gadget* first);
uint32_t CountMovedGadgets(t_gadget* first);
void     ClearAllMarkedGadgets(t_gadget* first);
uint32_t MarkGadgetsInArea(t_gadget* first, const T_RPOS* area, bool firstCall);
