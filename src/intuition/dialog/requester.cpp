/*
 * Opens windows that put a question to the user on behalf of an owner window, and delivers the
 * answers. RequesterMessage turns a click or a close into an answer, and Dispatch gives it to the
 * owner and the requester's callback and closes the window if the answer asks for it. Window and
 * T_REQUESTER point to each other, and the owner's state carries WINDOW_BLOCKED and
 * WINDOW_CANCELLED. The last functions use these marks to wait for windows to close and to find
 * unsaved work.
 */
#include "intuition/dialog/requester.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "exec/Platform/main_thread.h"
#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"

constexpr char REQUESTER_TAG[4] = {'R', 'E', 'Q', 0};

static uint32_t RequesterMessage(t_Window* window, uint32_t item, uint32_t message, void* data);

// The message function marks a window as a requester. The result is also null once
// ForgetRequesterWindow has cleared userData.
T_REQUESTER* RequesterOf(const t_Window* window)
{
    return window->message == RequesterMessage ? static_cast<T_REQUESTER*>(window->userData) : nullptr;
}

// --- Owners

static t_Window* FindModalRequester(const t_List& windows, const t_Window* owner)
{
    // Searches the whole tree, since a freestanding requester need not be among its owner's
    // children. Requesters that are not modal are passed over.
    for (t_Window* window : NodesOf<t_Window>(windows))
    {
        const T_REQUESTER* requester = RequesterOf(window);
        if (requester && requester->owner == owner && (requester->options & REQUESTER_MODAL))
            return window;
        if (t_Window* inner = FindModalRequester(window->children, owner))
            return inner;
    }
    return nullptr;
}

// Follows the chain to its end: if a window waits for a box, and that box for another, the result
// is the last one, which the user has to answer first. Null when nothing blocks the owner.
t_Window* FindBlockingRequester(const t_Window* owner)
{
    t_Window* requester = FindModalRequester(CurrentScreen()->windowHandler->windows, owner);
    t_Window* its       = requester ? FindBlockingRequester(requester) : nullptr;
    return its ? its : requester;
}

// The window's own question comes before those of its children, which are searched in depth.
t_Window* FindQuestionIn(const t_Window* window)
{
    t_Window* question = FindBlockingRequester(window);
    for (const t_Window* child : window->children)
        if (!question)
            question = FindQuestionIn(child);
    return question;
}

// The window comes to the front, but its question gets the input, as the window itself cannot go
// on before the answer.
void ActivateOrItsQuestion(t_Window* window)
{
    if (t_Window* question = window ? FindQuestionIn(window) : nullptr)
    {
        WindowToFront(window);
        ISetActiveWindow(question);
    }
    else
        ISetActiveWindow(window);
}

// Requesters can outlive their owner, so their pointers to it are cleared throughout the tree.
// Their answers then go to the callback alone.
static void ForgetOwner(const t_List& windows, const t_Window* owner)
{
    for (const t_Window* window : NodesOf<t_Window>(windows))
    {
        T_REQUESTER* requester = RequesterOf(window);
        if (requester && requester->owner == owner)
            requester->owner = nullptr;
        ForgetOwner(window->children, owner);
    }
}

// Freed later, because Dispatch still reads the requester after a callback that may have closed
// its window.
static void FreeRequester(T_REQUESTER* requester)
{
    FreeLater(requester->name.text);
    FreeLater(requester);
}

// A closing window leaves the requesters that it owns; a closing requester gives its owner free.
void ForgetRequesterWindow(t_Window* window)
{
    const T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    ForgetOwner(handler->windows, window);

    T_REQUESTER* requester = RequesterOf(window);
    if (!requester)
        return;
    // Must come before the search below, which would otherwise find this very requester and leave
    // the owner blocked.
    window->userData = nullptr;
    t_Window* owner  = requester->owner;
    // With two modal requesters open, closing the first leaves the owner blocked until the second
    // is gone, too.
    if (owner && (requester->options & REQUESTER_MODAL) && !FindBlockingRequester(owner))
        owner->state &= ~uint32_t{WINDOW_BLOCKED};
    FreeRequester(requester);
}

// --- Answers

namespace
{
// How an answer is delivered.
enum T_DISPATCH : uint32_t
{
    DISPATCH_CLOSE          = 1,    // the requester afterwards
    DISPATCH_CALLBACK_FIRST = 2,    // before the owner
    DISPATCH_NOT_TO_OWNER   = 4,
};

// The message to deliver, which can differ from the one that came in, and the T_DISPATCH bits for
// it.
struct T_ANSWER
{
    uint32_t message;
    uint32_t mode;
};
}

static T_ANSWER TranslateMessage(uint32_t item, uint32_t message)
{
    if (message == ACT_TERMINATE)
        return {ACT_REQUESTER_TERMINATE, DISPATCH_CLOSE | DISPATCH_CALLBACK_FIRST};
    // Passed on before the item is looked at, so that a number in such a message cannot be
    // mistaken for a button.
    if (message >= ACT_LOOSE_CONTEXT)
        return {message, DISPATCH_NOT_TO_OWNER};
    // OK, Retry and Abort go to the owner first, Cancel and Preview to the callback first. Preview
    // leaves the window open, and so does an item without a case, which goes to the callback alone
    // with its message unchanged.
    switch (item)
    {
    case REQUESTER_ITEM_OK:      return {ACT_REQUESTER_OK, DISPATCH_CLOSE};
    case REQUESTER_ITEM_CANCEL:  return {ACT_REQUESTER_CANCEL, DISPATCH_CLOSE | DISPATCH_CALLBACK_FIRST};
    case REQUESTER_ITEM_PREVIEW: return {ACT_REQUESTER_PREVIEW, DISPATCH_CALLBACK_FIRST};
    case REQUESTER_ITEM_RETRY:   return {ACT_REQUESTER_RETRY, DISPATCH_CLOSE};
    case REQUESTER_ITEM_ABORT:   return {ACT_REQUESTER_ABORT, DISPATCH_CLOSE};
    case REQUESTER_ITEM_FIELD2:
        // A double click on this item counts as OK; other messages of it go to the callback only.
        if (message == ACT_LMOUSE_DBL)
            return {ACT_REQUESTER_OK, DISPATCH_CLOSE};
        break;
    }
    return {message, DISPATCH_NOT_TO_OWNER};
}

// The mask filters only messages from ACT_LOOSE_CONTEXT on. Those below reach the callback without
// being asked for.
static uint32_t CallBack(const T_REQUESTER* requester, t_Window* window, uint32_t item, uint32_t message, void* data)
{
    if (!requester->callback || (message >= ACT_LOOSE_CONTEXT && !(requester->callbackMask & MaskOf(message))))
        return 0;
    return requester->callback(window, item, message, data);
}

// An owner that is gone, perhaps closed by the callback just before, is not told.
static void TellOwner(const T_REQUESTER* requester, uint32_t item, uint32_t message, void* data)
{
    if (IsWindowOpen(requester->owner))
        SendWindowMessage(requester->owner, item, message, data);
}

static uint32_t Dispatch(T_REQUESTER* requester, t_Window* window, uint32_t item, T_ANSWER answer, void* data)
{
    const uint32_t message = answer.message;
    // Answers carry the requester's id and data instead of the gadget's: OK in a requester with id
    // 7 reaches the owner as item 7 with ACT_REQUESTER_OK.
    if (message >= ACT_REQUESTER_OK && message <= ACT_REQUESTER_TERMINATE)
    {
        item = requester->id;
        data = requester->data;
    }

    uint32_t result = 0;
    if (answer.mode & DISPATCH_CALLBACK_FIRST)
    {
        result = CallBack(requester, window, item, message, data);
        TellOwner(requester, item, message, data);
    }
    else
    {
        if (!(answer.mode & DISPATCH_NOT_TO_OWNER))
            TellOwner(requester, item, message, data);
        // The owner may have closed the requester while handling the answer, so each further step
        // first asks whether the window is still open.
        if (IsWindowOpen(window))
            result = CallBack(requester, window, item, message, data);
    }
    if (!IsWindowOpen(window) || !(answer.mode & DISPATCH_CLOSE))
        return result;

    // A callback that asked for it hears of the end after any closing answer, for instance to
    // clean up in one place. If the answer was the termination itself, it has heard already.
    if (message != ACT_REQUESTER_TERMINATE && (requester->callbackMask & IDCMP_REQUESTER_TERMINATE))
        CallBack(requester, window, requester->id, ACT_REQUESTER_TERMINATE, requester->data);
    if (IsWindowOpen(window))
        CloseRequesterWindow(window);
    return result;
}

// The mark on the owner is set before the answer is delivered, so that callback and owner can
// already see it. It also ends a WaitUntilClosed on the owner.
static uint32_t RequesterMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    T_REQUESTER* requester = RequesterOf(window);
    if (!requester)
        return 0;
    const T_ANSWER answer = TranslateMessage(item, message);
    if (requester->owner && (answer.message == ACT_REQUESTER_CANCEL || answer.message == ACT_REQUESTER_TERMINATE))
        requester->owner->state |= WINDOW_CANCELLED;
    return Dispatch(requester, window, item, answer, data);
}

// --- Opening and closing

static uint32_t RequesterFlags(const T_REQUESTER_INIT* init)
{
    // A freestanding requester loses WF_CHILD and WF_BACKDROP, even if the caller gave them;
    // WF_IN_FRONT and WF_BORDER are put back.
    constexpr uint32_t PLACE = WF_CHILD | WF_IN_FRONT | WF_BORDER | WF_BACKDROP;
    if (init->options & REQUESTER_FREESTANDING)
        return (init->windowFlags & ~PLACE) | WF_IN_FRONT | WF_BORDER;
    return init->windowFlags | WF_IN_FRONT | WF_CHILD | WF_BORDER;
}

// Null when the record or the window cannot be made; the owner's state is then untouched. The
// window takes its name from the requester's string, not from the caller's.
T_REQUESTER* NewRequesterWindow(const T_REQUESTER_INIT* init)
{
    constexpr uint32_t MASK = IDCMP_LOOSE_CONTEXT | IDCMP_TERMINATE | IDCMP_KEY | IDCMP_WINDOW_MOVE | IDCMP_WINDOW_RESIZE
                            | IDCMP_RECEIVE_OBJECT;

    T_REQUESTER* requester = AllocRecord<T_REQUESTER>();
    if (!requester)
        return nullptr;
    memcpy(requester->tag, REQUESTER_TAG, sizeof(requester->tag));
    AllocString(&requester->name, init->name);
    requester->id           = init->id;
    requester->owner        = init->owner;
    requester->data         = init->data;
    requester->callback     = init->callback;
    requester->callbackMask = init->callbackMask;
    requester->options      = init->options;

    t_Window* window = NewWindow(TextOf(requester->name), {.rect = init->rect, .flags = RequesterFlags(init), .mask = MASK,
                                                           .message = RequesterMessage, .parent = init->owner});
    if (!window)
    {
        FreeRequester(requester);
        return nullptr;
    }
    window->userData  = requester;
    requester->window = window;
    if (init->owner)
    {
        // A mark from an earlier question would look like a cancelling of this one.
        init->owner->state &= ~uint32_t{WINDOW_CANCELLED};
        if (init->options & REQUESTER_MODAL)
            init->owner->state |= WINDOW_BLOCKED;
    }
    // Made here so that callers can add gadgets as soon as they have the requester.
    NewGadgetHandler(window);
    return requester;
}

// Also takes a window that is no requester, which is then just removed. Owner and active state are
// read first, because the removal changes both.
void CloseRequesterWindow(t_Window* window)
{
    const T_REQUESTER* requester = RequesterOf(window);
    t_Window*          owner     = requester ? requester->owner : nullptr;
    const bool         wasActive = window == _IntBase.activeWindow;
    RemoveWindow(window);

    // The user goes on where the question came from.
    if (wasActive && IsWindowOpen(owner) && !(owner->state & WINDOW_HIDDEN))
        SetActiveWindow1(owner);
}

bool WaitUntilClosed(t_Window* window)
{
    // The outer pass keeps the closed window readable.
    EnterDisplayPass();
    // Cancelling a question that belongs to this window marks the window and ends the wait while
    // it is still open. The end of the main loop does the same.
    while (MainLoop.running && IsWindowOpen(window) && !(window->state & WINDOW_CANCELLED))
        RefreshWhileWaiting();
    const bool closed = !IsWindowOpen(window);
    LeaveDisplayPass();

    // A window that stays open also stops a session that is closing.
    if (!closed)
        RefuseClosingSession();
    return closed;
}

// Changes only a session that is closing, so it can be called at other times without effect.
void RefuseClosingSession()
{
    if (_SessionBase.state == SESSION_CLOSING)
        _SessionBase.state = SESSION_REFUSED;
}

bool HasUnsavedWork(const t_Window* window)
{
    return (window->state & WINDOW_MODIFIED) || FindModifiedWindow(window->children);
}

// A modified window is found before its children, and the search ends at the first one.
t_Window* FindModifiedWindow(const t_List& windows)
{
    for (t_Window* window : NodesOf<t_Window>(windows))
        if (t_Window* modified = window->state & WINDOW_MODIFIED ? window : FindModifiedWindow(window->children))
            return modified;
    return nullptr;
}

// Asks the children to close, and is true if at most count of them remain and none has unsaved
// work. With count 1, a single unmodified child may stay.
bool WaitForNDependantWindowLeft(t_Window* window, uint32_t count)
{
    // Windows with unsaved work are asked first: a user who then changes his mind keeps the others, too.
    std::vector<t_Window*> children = WindowsIn(window->children);
    // Works on a copy, as the list changes while windows close. Within the two groups the order
    // stays the same.
    std::stable_partition(children.begin(), children.end(), HasUnsavedWork);

    EnterDisplayPass();
    for (t_Window* child : children)
    {
        // Closing one child may have closed others that are still in the copy.
        if (IsWindowOpen(child))
            SendWindowMessage(child, 0, ACT_TERMINATE, child);
        // Unsaved work that is still open means the user refused, so the rest is not asked. A
        // child that stays open without such work does not stop the round.
        if (_SessionBase.state == SESSION_REFUSED || (IsWindowOpen(child) && HasUnsavedWork(child)))
            break;
    }
    const bool left = CountListEntries(&window->children) <= count && !FindModifiedWindow(window->children);
    LeaveDisplayPass();
    return left;
}
