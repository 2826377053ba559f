// Windows that move to another parent.
#include "intuition/intuition_base.h"
#include "intuition/parts/dock.h"
#include "intuition/window/window_pass.h"

static void LeaveOldParent(t_Window* window)
{
    t_Window* old = window->parent;
    // Unlinked before the old parent chooses again, so that ChooseMaximisedChild no longer meets
    // this window among the children and can't pick it.
    SubNode(window);
    window->parent = nullptr;
    if (!old)
        return;
    --old->childCount;
    ChooseMaximisedChild(old);
}

void SetWindowParent(t_Window* window, t_Window* parent)
{
    T_WINDOW_HANDLER*    handler = CurrentScreen()->windowHandler;
    const cSemaphoreLock lock(&handler->semaphore);
    // Kept because LeaveOldParent clears window->parent, while LeaveDock below still needs to know
    // the former one.
    t_Window*            old = window->parent;
    LeaveOldParent(window);

    window->parent = parent;
    if (parent)
    {
        window->flags |= WF_CHILD;
        ++parent->childCount;
    }
    else
        window->flags &= ~uint32_t{WF_CHILD | WF_CLIP_PARENT};
    QueueWindow(parent ? &parent->children : &handler->windows, window);
    if (old && (window->state & WINDOW_DOCKED))
        LeaveDock(window, old);
    RebuildScreenLayout();
}
