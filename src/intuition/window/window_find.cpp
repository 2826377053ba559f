// Windows by name, by point and by their place in the hierarchy.
#include <cstdio>
#include <cstring>

#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "intuition/window/window_pass.h"

// Between the names of a hierarchy name.
constexpr char NAME_SEPARATOR = '\xAC';

// The name travels to the window handler of the current screen as a plain number, and the answer
// comes back as one that holds the window's address.
t_Window* IFindWindow(const char* name)
{
    return reinterpret_cast<t_Window*>(QueryHandler(CurrentScreen()->windowHandler, reinterpret_cast<uintptr_t>(name)));
}

// Searches depth first. If the list holds A and B, and A has a child also called B, the child is
// returned; the names of this list are compared only after all children have failed.
t_Window* FindWindowInList(t_List* windows, const char* name)
{
    for (t_Window* window : NodesOf<t_Window>(*windows))
        if (t_Window* child = FindWindowInList(&window->children, name))
            return child;
    return static_cast<t_Window*>(FindNode(windows->head, name));
}

// --- Under a point

static bool IsHit(const t_Window* window, int16_t x, int16_t y)
{
    if (!PointBoxColl(&window->rect, x, y))
        return false;
    // A child can reach beyond its parent's user area, but that part is cut off on screen and
    // mustn't catch the mouse either. The point has to lie in the user area of each parent that
    // confines the window.
    for (; IsInParent(window); window = window->parent)
        if (!PointBoxColl(&window->parent->user, x, y))
            return false;
    return true;
}

t_Window* FindWindowAtPoint(t_List* windows, int16_t x, int16_t y)
{
    for (t_Window* window : NodesOf<t_Window>(*windows))
    {
        // Skipping a window here skips its children as well.
        if (window->type != NODE_WINDOW || (window->state & WINDOW_HIDDEN) || (window->flags & WF_NO_HIT))
            continue;
        // Children come first since they lie over their parent. They are asked without testing the
        // parent's own rectangle, so a child that isn't confined to it can be hit outside.
        if (t_Window* child = FindWindowAtPoint(&window->children, x, y))
            return child;
        if (IsHit(window, x, y))
            return window;
    }
    return nullptr;
}

// --- Hierarchy names

void MakeWindowHierarchyName(const t_Window* window, char* text, uint32_t size)
{
    // Each level empties the text, lets its parent write first and then appends itself, so the
    // outermost name leads. The buffer needs room for at least the terminator; names that don't
    // fit are cut off.
    text[0] = 0;
    if (window->parent)
        MakeWindowHierarchyName(window->parent, text, size);
    const size_t length = strlen(text);
    if (length > 0)
        snprintf(text + length, size - length, "%c%s", NAME_SEPARATOR, window->name);
    else
        snprintf(text, size, "%s", window->name);
}

// The separator also occurs inside letters, so names are matched whole.
static t_Window* MatchWindowName(const t_List& windows, const char** text)
{
    for (t_Window* window : NodesOf<t_Window>(windows))
    {
        const size_t length = strlen(window->name);
        const char*  end    = *text + length;
        // The character after the name is read only once the name has matched, so it lies within
        // the text. "Edit" doesn't match "Editor", because an "o" follows instead of a separator
        // or the end.
        if (strncasecmp(window->name, *text, length) != 0 || (*end != NAME_SEPARATOR && *end != 0))
            continue;
        *text = *end ? end + 1 : end;
        return window;
    }
    return nullptr;
}

// Goes down one level per matched name and returns the deepest window reached, even if the rest of
// the text matches nothing. Null means that the first name failed or the text was empty.
t_Window* FindWindowByHierarchy(const char* text)
{
    t_Window* found = nullptr;
    t_List*   level = &CurrentScreen()->windowHandler->windows;
    while (*text)
    {
        t_Window* window = MatchWindowName(*level, &text);
        if (!window)
            break;
        found = window;
        level = &window->children;
    }
    return found;
}
