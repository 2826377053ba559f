// The designs of a page, and the live gadgets that show them.
#include <algorithm>
#include <utility>

#include "exec/exec.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition.h"
#include "picasso/text/font.h"
#include "plugins/loomby/page.h"

namespace
{
// Makes designs, shows them as live gadgets and takes the gadgets away again. NewDesign and
// AdoptDesign just fill an entry of m_designs; MakeLive then adds the gadget to the window, with
// the design's address in its user word, by which Gadgets finds the way back. After that a change
// goes into the design first, and Show carries it over to the gadget. Remove drops the gadget but
// leaves the design in the list with a null live.
struct T_TOOL
{
    uint16_t    type;
    const char* name;
    uint32_t    flags = 0;
    bool        isNamed = true;     // the user may give it another name
};

// By T_PAGE_TOOL.
const T_TOOL TOOLS[] = {
    {},
    {GADGET_TYPE_CHECK_BOX, "New Checkbox"},
    {GADGET_TYPE_LIST_BOX, "My Listbox", 0, false},
    {GADGET_TYPE_RADIOBUTTON, "New Radio button"},
    {GADGET_TYPE_SLIDER, "My slider", GADGET_FLAGS_HORIZONTAL, false},
    {GADGET_TYPE_SLIDER, "My slider", GADGET_FLAGS_VERTICAL, false},
    {GADGET_TYPE_TEXT, "New Text", GADGET_FLAGS_NO_BORDER},
    {GADGET_TYPE_STRING, "My String", 0, false},
    {GADGET_TYPE_TREE, "My Tree", 0, false},
    {GADGET_TYPE_SCROLLBAR, "My ScrollBar", GADGET_FLAGS_VERTICAL, false},
    {GADGET_TYPE_SCROLLBAR, "My ScrollBar", GADGET_FLAGS_HORIZONTAL, false},
    {GADGET_TYPE_GROUP, "New Group", GADGET_FLAGS_NO_BORDER},
    {GADGET_TYPE_BUTTON, "New Button"},
    {GADGET_TYPE_DROP_BOX, "My DropBox", 0, false},
    {GADGET_TYPE_COLOUR_FLAT, "New Flat Colour"},
    {GADGET_TYPE_TEXTURE, "New Texture gadget"},
    {GADGET_TYPE_SCENE, "New Scene gadget"},
    {GADGET_TYPE_USER, "New User gadget"},
};

// Of the designer and of the layout: they are no part of a design.
constexpr uint32_t LIVE_FLAGS =
    GADGET_FLAGS_MARKED | GADGET_FLAGS_MOVED | GADGET_FLAGS_WAS_MARKED | GADGET_FLAGS_CLIPPED | GADGET_FLAGS_BARE;

void AddExampleEntries(cPage* page, t_gadget* box, const char* kind, int32_t count)
{
    for (int32_t i = 0; i < count; ++i)
        page->AddEntry(box, FormatText("Example %s box entry %d", kind, i));
}

// Three levels of eight: 8 branches, 64 leaves and 512 subleaves. Where NewBranch returns null,
// the level below it is skipped.
void AddExampleBranches(t_List* root)
{
    constexpr int32_t COUNT = 8;
    for (int32_t i = 0; i < COUNT; ++i)
    {
        T_TREE_ENTRY* branch = NewBranch(root, nullptr, FormatText("Branch %d", i), 0);
        for (int32_t j = 0; branch && j < COUNT; ++j)
        {
            T_TREE_ENTRY* leaf = NewBranch(&branch->children, nullptr, FormatText("Leaf %d Entry %d", i, j), 0);
            for (int32_t k = 0; leaf && k < COUNT; ++k)
                NewBranch(&leaf->children, nullptr, FormatText("Subleaf %d Entry %d", j, k), 0);
        }
    }
}

void AddExamples(cPage* page, t_gadget* gadget)
{
    switch (gadget->gadgetType)
    {
    case GADGET_TYPE_LIST_BOX: return AddExampleEntries(page, gadget, "List", 16);
    case GADGET_TYPE_DROP_BOX: return AddExampleEntries(page, gadget, "Drop", 10);
    case GADGET_TYPE_TREE:     return AddExampleBranches(&TreeOf(gadget)->root);
    }
}

// The ranges are forced into order in the live slider; the design keeps its numbers as they are.
// This reads the live rect, so Show has to resize the gadget first.
void ShowSlider(const T_DESIGN& gadget)
{
    T_SLIDER* slider    = SliderOf(gadget.live);
    slider->min         = gadget.min;
    // std::clamp below needs an upper bound that isn't under the lower one: min 10 with max 5
    // gives 10 for both.
    slider->max         = std::max(gadget.max, gadget.min);
    slider->step        = std::max(gadget.step, 1);
    slider->value       = int32_t(std::clamp<int64_t>((int64_t{gadget.max} - gadget.min) / 2, slider->min, slider->max));
    slider->trackWidth  = uint16_t(gadget.live->rect.w);
    slider->trackHeight = uint16_t(gadget.live->rect.h);
    slider->knobWidth   = int16_t(std::clamp<int32_t>(gadget.markWidth, 0, slider->trackWidth));
    slider->knobHeight  = int16_t(std::clamp<int32_t>(gadget.markHeight, 0, slider->trackHeight));
}
}

void T_DESIGN::Mark(bool marked)
{
    SetBits(&live->flags, GADGET_FLAGS_MARKED, marked);
}

// Reads the window's own list, so a design whose gadget is gone doesn't appear. It relies on the
// user word that MakeLive sets for each gadget.
std::vector<T_DESIGN*> cPage::Gadgets() const
{
    std::vector<T_DESIGN*> gadgets;
    for (const t_gadget* live : Window()->gadgets->gadgets)
        gadgets.push_back(reinterpret_cast<T_DESIGN*>(live->userWord));
    return gadgets;
}

T_PAGE_GADGETS cPage::Designs() const
{
    const std::vector<T_DESIGN*> gadgets = Gadgets();
    return {gadgets.begin(), gadgets.end()};
}

// --- Coming and going

T_DESIGN* cPage::NewDesign(uint16_t tool, const T_RPOS& box)
{
    const bool isGroup = tool == TOOL_GROUP;
    T_DESIGN*  gadget  = &m_designs.emplace_back();
    gadget->name       = TOOLS[tool].name;
    gadget->type       = TOOLS[tool].type;
    gadget->flags      = TOOLS[tool].flags;
    gadget->box        = box;
    // The new design has no live gadget yet, so Designs leaves it out and its own code isn't
    // counted. Groups keep 0, which also keeps them out of the tab order.
    gadget->itemCode   = isGroup ? 0 : PageCountItems(Designs());
    gadget->action     = isGroup ? 0 : ACT_LMOUSE_UP | ACT_LMOUSE_DBL;
    gadget->max        = gadget->type == GADGET_TYPE_SCROLLBAR ? 64 : 100;
    gadget->step       = 1;

    // Only a horizontal slider is measured by its height. At 200 by 20 it starts with a knob of 16
    // by 18.
    const int32_t thickness = tool == TOOL_SLIDER_X ? box.h : box.w;
    gadget->markWidth       = thickness - 4;
    gadget->markHeight      = thickness - 2;
    return gadget;
}

T_DESIGN* cPage::AdoptDesign(const T_PAGE_GADGET& read)
{
    // Entry 0 is skipped, as it would match a type of 0 and has no name to give.
    const T_TOOL* tool = std::ranges::find(TOOLS + 1, std::end(TOOLS), read.type, &T_TOOL::type);
    if (tool == std::end(TOOLS))
        return nullptr;
    T_DESIGN* gadget = &m_designs.emplace_back(T_DESIGN{read});
    if (!tool->isNamed)
        gadget->name = tool->name;
    // A slider or scrollbar read without a direction becomes vertical, whichever of its two tools
    // was found.
    if (!(gadget->flags & GADGET_FLAGS_XY))
        gadget->flags |= tool->flags & GADGET_FLAGS_XY ? uint32_t{GADGET_FLAGS_VERTICAL} : 0;
    return gadget;
}

// A type may choose another size than was drawn. What has been through here before, or comes from a file, keeps its own.
bool cPage::MakeLive(T_DESIGN* gadget)
{
    constexpr int16_t SCROLL_PAGE = 4;

    T_COLOUR_GADGET    colour = {.rgb = &gadget->rgb, .hsi = &gadget->hsi};
    T_TEXTURE_VIEW     view   = {.flags = VIEW_BORDER};
    // The user word holds the address of the design, which must not move while the gadget lives; a
    // std::list keeps its elements in place.
    T_GADGETOBJECTINIT init   = {.mark_width = SCROLL_PAGE, .init_val = gadget->value, .min = gadget->min,
                                 .max = gadget->max, .flags = gadget->flags,
                                 .icon_bank = _IntBase.prefs.iconBank, .user_word = reinterpret_cast<uintptr_t>(gadget)};
    switch (gadget->type)
    {
    case GADGET_TYPE_COLOUR_FLAT: init.type_data = &colour; break;
    case GADGET_TYPE_TEXTURE:     init.type_data = &view; break;
    case GADGET_TYPE_STRING:
        init.type_data = gadget->text;
        init.max       = int32_t(init.data_size = sizeof(gadget->text));
    }
    t_gadget* live = gadget->live = Add(uint16_t(gadget->type), gadget->name.c_str(), 1, gadget->box, init);
    if (!live)
        return false;
    SetCurrentGadget(Window(), nullptr);        // the frame of the focus would look like a mark
    AddExamples(this, live);
    // Show writes the whole flags word, so what the type added by itself is kept aside here. A
    // flag that the design has too is left out, so that switching it off in the design takes
    // effect.
    gadget->ownFlags = live->flags & (GADGET_FLAGS_SOLID | GADGET_FLAGS_CURSOR) & ~gadget->flags;
    // Without hasColours the design is here for the first time and takes the size that its type
    // chose. This test must come before the exchange below sets it.
    if (!gadget->hasColours || gadget->box.w <= 0 || gadget->box.h <= 0)
        gadget->box = live->base;
    // On the first pass the design takes over the type's colours; otherwise Show would give the
    // gadget the zeros of a new design.
    if (!std::exchange(gadget->hasColours, true))
        std::copy_n(live->colour, std::size(gadget->colour), gadget->colour);
    Show(gadget);
    return true;
}

void cPage::Remove(T_DESIGN* gadget)
{
    for (cDesignWindow* window : ToolsIn<cDesignWindow>(Window()->children))
        if (window->Design() == gadget)
            RemoveWindow(window->Window());
    if (m_current == gadget)
    {
        OnLetGo();
        m_current = nullptr;
    }
    RemoveGadget(Window(), std::exchange(gadget->live, nullptr));
}

// --- Showing

void cPage::ShowFont(T_DESIGN* gadget, const std::string& font)
{
    t_gadget*   live = gadget->live;
    const char* name = font.empty() ? _IntBase.prefs.gadgetFont->name : font.c_str();
    // The old font is released only when the new one is in place. If that can't be opened, the
    // gadget keeps what it has.
    if (T_FONT* opened = CompareNoCase(live->font->name, name) == 0 ? nullptr : OpenInterfaceFont(name))
        RemoveResource(std::exchange(live->font, opened));
}

void cPage::Show(T_DESIGN* gadget)
{
    t_gadget* live = gadget->live;
    // A mark survives through LIVE_FLAGS; live bits that are in none of these sets are dropped.
    // Passive is set again each time, which Navigate counts on.
    live->flags    = gadget->flags | gadget->ownFlags | (live->flags & LIVE_FLAGS) | GADGET_FLAGS_PASSIVE;
    live->base     = gadget->box;
    if (gadget->flags & GADGET_FLAGS_CURSOR)
        live->pointer = uint8_t(gadget->cursor);
    ResizeGadget(live, gadget->box.w, gadget->box.h);
    SetGadgetText(live, gadget->name.c_str());
    AllocString(&live->hoverText, gadget->hoverText.c_str());
    SetGadgetColours(live, gadget->colour[0], gadget->colour[1]);
    ShowFont(gadget, gadget->font);
    if (gadget->type == GADGET_TYPE_SLIDER)
        ShowSlider(*gadget);
    else if (gadget->type == GADGET_TYPE_LIST_BOX)
        ResetListBoxWidth(live);
    else if (gadget->type == GADGET_TYPE_TREE)
        TreeOf(live)->flags |= TREE_RECOUNT;
    PlaceGadget(Window()->gadgets, live);
    RecalcUserSize(Window());
}

// In a user area 400 wide, a box at x 300 with a width of 80 is stored with x 20 when it keeps to
// the right edge.
void cPage::PlaceAt(T_DESIGN* gadget, const T_RPOS& area)
{
    const T_RPOS& user = Window()->user;
    gadget->box        = Area(gadget->flags & GADGET_FLAGS_FROM_RIGHT ? user.w - area.x - area.w : area.x,
                              gadget->flags & GADGET_FLAGS_FROM_BOTTOM ? user.h - area.y - area.h : area.y, area.w, area.h);
    Show(gadget);
}
