// Requesters: windows that ask something on behalf of their owner and answer it with the ACT_REQUESTER_ messages.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/core/types.h"
#include "intuition/window/message.h"

// Item codes by which a button inside a requester answers.
enum T_REQUESTER_ITEM : uint32_t
{
    REQUESTER_ITEM_OK      = 0x8001,
    REQUESTER_ITEM_CANCEL  = 0x8002,
    REQUESTER_ITEM_PREVIEW = 0x8003,
    REQUESTER_ITEM_RETRY   = 0x8004,
    REQUESTER_ITEM_ABORT   = 0x8005,
    REQUESTER_ITEM_IGNORE  = 0x8006,
    REQUESTER_ITEM_FIELD1  = 0x8020,
    REQUESTER_ITEM_FIELD2  = 0x8021,        // activating this field means OK
};

enum T_REQUESTER_OPTIONS : uint32_t
{
    REQUESTER_MODAL        = 0x1,           // blocks the owner
    REQUESTER_FREESTANDING = 0x2,           // a top-level window, not a child of the owner
};

struct T_REQUESTER_INIT
{
    t_Window*       owner;
    T_RPOS          rect;
    uint32_t        windowFlags;
    uint32_t        id;                     // item code of every requester message
    const char*     name;
    void*           data;                   // data of every requester message
    t_WindowMessage callback;               // or null
    uint32_t        callbackMask;           // T_IDCMP
    uint32_t        options;                // T_REQUESTER_OPTIONS
};

struct T_REQUESTER                          // the requester window's user data
{
    char            tag[4];                 // "REQ"
    uint32_t        id;
    STRING          name;
    t_Window*       window;
    t_Window*       owner;                  // null once it is closed
    void*           data;
    t_WindowMessage callback;
    uint32_t        callbackMask;
    uint32_t        options;
};

T_REQUESTER* NewRequesterWindow(const T_REQUESTER_INIT* init);
void         CloseRequesterWindow(t_Window* window);
T_REQUESTER* RequesterOf(const t_Window* window);       // null for any other window
t_Window*    FindBlockingRequester(const t_Window* owner);      // the modal one that must be answered first, or null
t_Window*    FindQuestionIn(const t_Window* window);            // the same, also for a window inside it
void         ActivateOrItsQuestion(t_Window* window);           // the keyboard goes where it is waited for

// Runs display passes while the user answers whether a window may close. True once it is closed; false when its
// requester was cancelled or the engine stops. A session that is closing then hears of the refusal.
bool         WaitUntilClosed(t_Window* window);
void         RefuseClosingSession();        // does nothing unless a session is closing

// Asks every child to close, which may ask the user. True when no more than so many are left, none of them modified.
bool         WaitForNDependantWindowLeft(t_Window* window, uint32_t count);
bool         HasUnsavedWork(const t_Window* window);                // itself or one of its children
t_Window*    FindModifiedWindow(const t_List& windows);         // also among their children; null without one
