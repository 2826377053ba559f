// The mouse: events wait in a ring of 16, the control handler "mouseread" follows the pointer, the display handler
// "mousedisplay" draws it and hands out one event a display pass.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "exec/core/types.h"
#include "intuition/window/message.h"

struct T_TEXTURE_BANK;

// Images of the bank "MousePointers".
enum T_POINTER_IMAGE : uint16_t
{
    POINTER_NORMAL          = 0,
    POINTER_HORIZONTAL      = 1,
    POINTER_DIAGONAL_RISING = 2,    // top-right and bottom-left corners
    POINTER_VERTICAL        = 3,
    POINTER_DIAGONAL_FALLING = 4,   // top-left and bottom-right corners
    POINTER_TEXT            = 5,
    POINTER_BLOCKED         = 6,    // over a window that waits for its requester
    POINTER_POINT           = 8,
    POINTER_MOVE            = 9,
    POINTER_DROP_REFUSED    = 10,
    POINTER_PICK            = 11,
    POINTER_COLUMN          = 15,
    POINTER_HAND            = 17,
    POINTER_COLOUR          = 18,
};

struct T_POINT
{
    int16_t x, y;
};

// Written by the host window, the control task and the display task.
struct T_MOUSE_READ : t_Handler
{
    T_TIMEUNIT            idle;             // since the pointer last moved
    bool                  idleReported;
    std::atomic<T_POINT>  position;
    std::atomic<T_POINT>  previous;
    std::atomic<T_POINT>  movement;         // of the last read
    std::atomic<T_POINT>  limitMin;
    std::atomic<T_POINT>  limitMax;         // inclusive
    std::atomic<T_POINT>  click;            // where the last press was
    std::atomic<uint16_t> buttons;          // held: ACT_RMOUSE_DOWN, ACT_LMOUSE_DOWN, ACT_MMOUSE_DOWN, ACT_MMOUSE_DBL
    std::atomic<uint16_t> lastAction;
};

enum T_MOUSE_DISPLAY_FLAGS : uint16_t
{
    MOUSE_HIDDEN          = 0x1,
    MOUSE_IMAGE_LOCKED    = 0x2,
    MOUSE_HOVER_REQUESTED = 0x4,
};

struct T_MOUSE_DISPLAY : t_Handler
{
    T_TEXTURE_BANK*       pointers;
    void                (*extra)(void* data);
    void*                 extraData;
    std::atomic<uint16_t> flags;            // T_MOUSE_DISPLAY_FLAGS
    uint16_t              image;            // T_POINTER_IMAGE; back to POINTER_NORMAL after each pass unless locked
};

t_Handler* NewMouseReadHandler(t_List* controlHandlers);
t_Handler* NewMouseDisplayHandler(t_List* displayHandlers, const char* pointerBank);

constexpr int32_t DOUBLE_CLICK_DISTANCE = 4;        // pixels that the second press may be off

// --- From the host window
void PostMouseEvent(uint16_t action, int16_t x, int16_t y, uint16_t qualifiers);
void SetHostMousePosition(int16_t x, int16_t y);
void SetMouseActive(bool active);       // an inactive host window freezes the pointer

// --- Position. The relative ones answer with a movement.
void     GetMouseXY(int16_t* x, int16_t* y);
void     SetMouseXY(int16_t x, int16_t y);
void     GetMouseClickXY(int16_t* x, int16_t* y);
void     SetMouseClickXY(int16_t x, int16_t y);
void     GetMouseRelClickXY(int16_t* dx, int16_t* dy);
void     GetMouseRelXY(int16_t* dx, int16_t* dy);
void     ResetMouseRelative();
void     SetMouseLimits(const T_RPOS* limits);
uint16_t GetMouseButtons();             // held ones

// --- Picture. Code that locks, hides or limits the pointer must undo it on COMMAND_LOOSE_CONTEXT too.
void SetMouseImage(uint16_t image);     // for this display pass; no effect while locked
void LockMouseImage();
void UnLockMouseImage();
void HideMouse(t_Window* window);
void UnHideMouse();
void FreeMousePointer();                // any picture, and the whole screen as its limits
void SetMouseDisplayExtra(void (*draw)(void* data), void* data);   // drawn above the windows, below menus and pointer

void CaptureMouse(t_Window* window);
void ReleaseMouse(t_Window* window);

void HoverAt(int16_t x, int16_t y);     // offers a hover to the display handlers

// Around work with another screen's mouse.
void SaveMouseState();
void RestoreMouseState();
