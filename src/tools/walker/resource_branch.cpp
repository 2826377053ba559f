// The resource handlers with all that they have open.
#include <algorithm>

#include "intuition/look/draw.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "tools/palette/palette.h"
#include "tools/walker/branches.h"
#include "vision/vision_base.h"

namespace
{
struct T_TYPE_ICON
{
    uint16_t    firstType;      // up to the next row's
    const char* bank;
    uint16_t    icon;
};

// Must stay in rising order of firstType, as ResourceIcon() searches it by halving. A type without
// a row of its own gets the icon of the nearest row before it.
constexpr T_TYPE_ICON TYPE_ICONS[] = {
    {RESOURCE_FONT, "IntuitionIcons", 21},
    {RESOURCE_TEXTURE, "AppPixoltIcons", 0},
    {RESOURCE_PALETTE, "AppPaletteIcons", 0},
    {RESOURCE_TOOL_SETUP, "IntuitionIcons", 19},
    {RESOURCE_MODEL, "AppWorldIcons", 48},
    {RESOURCE_VERTEX_TABLE, "AppWorldIcons", 49},
    {RESOURCE_VIEW_CONTEXT, "AppWorldIcons", 51},
    {RESOURCE_MATERIAL, "AppWorldIcons", 4},
    {RESOURCE_LIGHT, "AppWorldIcons", 50},
    {RESOURCE_SCENE, "AppWorldIcons", 0},
    {RESOURCE_FINDER_OBJECT, "AppFinderIcons", 0},
    {RESOURCE_SCRIPT, "IntuitionIcons", 19},
    {RESOURCE_SESSION, "IntuitionIcons", 11},
    {RESOURCE_BLOCK, "AppHoardexIcons", 0},
    {RESOURCE_REPLAY, "IntuitionIcons", 18},
    {RESOURCE_SOUND, "AppAubrelIcons", 0},
};

// Both ranges rest on the order of the resource types. This one includes its last type, while the
// next stops short of RESOURCE_SCENE.
bool IsPicture(uint16_t type) { return type >= RESOURCE_FONT && type <= RESOURCE_BITMAP; }
bool LiesInScenes(uint16_t type) { return type >= RESOURCE_MODEL && type < RESOURCE_SCENE; }

T_COLUMNS Describe(const T_RESOURCE_HANDLER* handler, uint16_t type)
{
    // A handler may have no extension, and %s needs a string.
    const std::string text = Formatted("Path\t:%s\nExtension\t:%s\nType\t:%d\nOpen\t:%d\nVersion\t:%d\n\n", TextOf(handler->folder),
                                       handler->extension ? handler->extension : "", type, handler->registrations, handler->version);
    if (IsPicture(type))
        return {text + DescribeVideoMemory()};
    if (type == RESOURCE_SCENE)
        return {text + Formatted("LOD bias\t: %d\n", _VisionBase.lodBias)};
    return {type >= RESOURCE_SOUND ? text + DescribePlayList() : text};
}

// Swatches, under a line for the one that the mouse is on.
void DrawPalette(const T_PALETTE* palette, const t_Window* window, const T_RPOS& area)
{
    constexpr int32_t side = 16, step = 18;
    // At least one swatch in a row, or a narrow area would lead to a division by zero below.
    const int32_t     inRow = std::max(area.w / step, 1);
    int32_t           index = 0;
    for (const T_PALETTE_ENTRY& entry : palette->entries)
    {
        // The column is (index % inRow) * step. An area 100 wide holds 5 in a row, so index 7 lies
        // 36 pixels to the right and 36 down: column 2, and row 1 plus the line kept for the text.
        const int32_t x = area.x + index % inRow * step, y = area.y + (index / inRow + 1) * step;
        ++index;
        DrawRectangle(x, y, side, side, GetConstantTRGBA(&entry.colour) | ALPHA_OPAQUE);
        // Two pixels of each step are gap, so between swatches no entry is named.
        if (window->mouseX < x || window->mouseX >= x + side || window->mouseY < y || window->mouseY >= y + side)
            continue;
        SetConsoleXY(area.x, area.y);
        Print("%s (Rgb %.0f,%.0f,%.0f)", entry.comment, entry.colour.r, entry.colour.g, entry.colour.b);
    }
}

// Matches a type with its description and its page. A palette has no page but draws its swatches
// itself, and types that no test catches get an empty item. The lambdas keep the bare resource
// pointer, so they may run only while the resource exists; AddResources() adds the isThere test
// for that.
T_WALKER_ITEM ItemOf(cWalker& walker, const T_RESOURCE* resource)
{
    if (IsPicture(resource->type))
        return {.describe = [resource] { return DescribePicture(resource); }, .page = walker.texturePage};
    if (resource->type == RESOURCE_SCENE)
        return {.describe = [resource] { return DescribeSceneItem(resource); }, .page = walker.visionPage};
    if (resource->type == RESOURCE_SOUND || resource->type == RESOURCE_SOUND_BANK)
        return {.describe = [resource] { return DescribeSound(resource); }, .page = walker.soundPage};
    if (resource->type >= RESOURCE_SOUND_LISTENER)
        return {.describe = [resource] { return DescribeSpatial(resource); }, .page = walker.spatialPage};
    if (resource->type != RESOURCE_PALETTE)
        return {};
    const auto* palette = static_cast<const T_PALETTE*>(resource);
    return {.describe = [=] { return T_COLUMNS{Formatted("Name\t:%s\nN Open\t:%u\nNb entries\t:%zu\n", palette->name, palette->useCount,
                                                         palette->entries.size())}; },
            .draw = [&walker, palette](const T_RPOS& area) { DrawPalette(palette, walker.Window(), area); }};
}

void AddResources(cWalker& walker, const cBranch& parent, const T_RESOURCE_HANDLER* handler, const t_List* list)
{
    for (T_RESOURCE* resource : NamedNodesOf<T_RESOURCE>(*list))
    {
        T_WALKER_ITEM item = ItemOf(walker, resource);
        // The order matters: the list is looked for among the handler's lists first, by address,
        // and searched for the resource only when it is still one of them. Otherwise a list that
        // is gone would be read.
        item.isThere = [=] { return std::ranges::count(handler->lists, list) && GetNodePosition(list, resource) >= 0; };
        const cBranch branch = parent.AddNode(*list, resource, ResourceIcon(parent, resource->type), item);
        if (resource->type == RESOURCE_SCENE)
            AddSceneContents(walker, branch);
        else if (resource->type == RESOURCE_SOUND_GROUP)
            AddGroupSounds(walker, branch);
    }
}
}

T_ENTRY_ICON ResourceIcon(const cBranch& branch, uint16_t type)
{
    if (!IsResourceType(type))
        return {};
    // upper_bound() finds the first row that starts above the type, and the one before it covers
    // the type. With rows starting at 10, 20 and 30, type 25 finds 30 and steps back to 20. The
    // first row must not start above the lowest type, or the step would leave the table.
    const T_TYPE_ICON* row = std::ranges::upper_bound(TYPE_ICONS, type, {}, &T_TYPE_ICON::firstType) - 1;
    return branch.Icon(row->bank, row->icon);
}

void AddResourceBranch(cWalker& walker, const cBranch& top)
{
    const cBranch resources = top.Add("Resources", {WALKER_ICON_FOLDER});
    for (uint16_t type = FIRST_RESOURCE_TYPE; type <= LAST_RESOURCE_TYPE; ++type)
    {
        T_RESOURCE_HANDLER* handler = FindResourceHandler(type);
        // Types between RESOURCE_MODEL and RESOURCE_SCENE get no branch here, even when they have
        // a handler.
        if (!handler || LiesInScenes(type))
            continue;
        const cBranch branch = resources.AddNode(_ResourceBase.handlers, handler, ResourceIcon(top, type),
                                                 {.describe = [=] { return Describe(handler, type); }});
        // Entries of the handler's lists can be null. All the others go below the same branch, so
        // it is sorted once, after the last of them.
        for (const t_List* list : handler->lists)
            if (list)
                AddResources(walker, branch, handler, list);
        branch.Sort();
    }
    resources.Sort();
}
