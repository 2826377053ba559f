// What nobody can read or hit in a window: controls over each other or over its edge, and texts that are wider than their place.
#pragma once

#include <string>
#include <vector>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition.h"
#include "intuition/window/regions.h"
#include "picasso/text/text.h"

// A text counts with the width of its string, not of its field, because that is what covers its
// neighbours.
inline T_RPOS ShownArea(const t_gadget* gadget)
{
    T_RPOS area = gadget->screen;
    if (gadget->gadgetType == GADGET_TYPE_TEXT)
        area.w = static_cast<int16_t>(GetFontStringWidth(gadget->font, gadget->name));
    return area;
}

// Gives one line for each clash, or an empty string. Each pair is compared once, the later gadget
// against those before it.
inline std::string ClashesIn(const t_List& gadgets, const T_RPOS& room)
{
    std::string                  clashes;
    std::vector<const t_gadget*> before;
    for (const t_gadget* gadget : NodesOf<t_gadget>(gadgets))
    {
        if ((gadget->flags & GADGET_FLAGS_NO_DISPLAY) || gadget->gadgetType == GADGET_TYPE_GROUP)
            continue;
        const T_RPOS area = ShownArea(gadget);
        if (area.w <= 1 || area.h <= 1 || (gadget->gadgetType == GADGET_TYPE_TEXT && !*gadget->name))
            continue;
        for (const t_gadget* other : before)
        {
            T_RPOS       common;
            const T_RPOS otherArea = ShownArea(other);
            // Two pixels are tolerated: a common area of 2 by 20 passes, one of 3 by 3 is
            // reported.
            if (IntersectRectangles(&area, &otherArea, &common) && common.w > 2 && common.h > 2)
                clashes += std::string("'") + gadget->name + "' lies over '" + other->name + "'\n";
        }
        const int32_t right = room.x + room.w, bottom = room.y + room.h;
        // Only a gadget that begins inside the room can be cut. With the edge at 100, one at 90
        // may be 12 wide but not 13, and one at 100 is skipped.
        if (area.x < right && area.y < bottom && (area.x + area.w > right + 2 || area.y + area.h > bottom + 2))
            clashes += std::string("'") + gadget->name + "' is cut by the edge\n";
        if (gadget->gadgetType == GADGET_TYPE_BUTTON && !(gadget->flags & GADGET_FLAGS_PASSIVE) && GetFontStringWidth(gadget->font, gadget->name) > area.w)
            clashes += std::string("'") + gadget->name + "' is wider than its button\n";
        // The contents are compared among themselves, not with the gadgets around them.
        if (T_CONTENTS contents; GetContents(gadget, &contents))
            clashes += ClashesIn(*contents.gadgets, {0, 0, INT16_MAX, INT16_MAX});      // it scrolls
        before.push_back(gadget);
    }
    return clashes;
}

// A window without gadgets adds nothing itself, but its children are still visited, each under its
// own name.
inline std::string ClashesIn(const t_Window* window)
{
    std::string clashes = window->gadgets ? ClashesIn(window->gadgets->gadgets, window->user) : "";
    if (!clashes.empty())
        clashes = std::string(window->name) + ":\n" + clashes;
    for (const t_Window* child : window->children)
        clashes += ClashesIn(child);
    return clashes;
}

// Only prints to stderr and fails no test. It needs a current screen with a window handler, as
// neither is checked for null.
inline void ReportClashes(const std::string& picture)
{
    for (const t_Window* window : CurrentScreen()->windowHandler->windows)
        if (const std::string clashes = ClashesIn(window); !clashes.empty())
            fprintf(stderr, "In the picture '%s', %s", picture.c_str(), clashes.c_str());
}
