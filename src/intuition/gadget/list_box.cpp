// List boxes: creation, look, and what applications do with the entries. Mouse and keyboard are in list_box_input.cpp.
#include "intuition/gadget/list_box.h"

#include <algorithm>
#include <cstring>

#include "exec/core/text.h"
#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/line_view.h"
#include "intuition/gadget/list_box_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

constexpr int32_t TEXT_X = 2;
constexpr int32_t MARGIN = 6;       // behind the widest text

// --- Entries

static void NoteChange(const t_List* entries, int32_t added)
{
    // The list's user word leads back to its box, as InitListBox sets it. A list without a box has
    // zero there, and its entries need no bookkeeping.
    T_LIST_BOX* box = reinterpret_cast<T_LIST_BOX*>(entries->user);
    if (!box)
        return;
    box->flags |= LIST_CHANGED;
    box->count += added;
}

static void FreeEntry(t_Node* node)
{
    T_LISTBOX_ENTRY* entry = static_cast<T_LISTBOX_ENTRY*>(node);
    // The whole mask must be set for a text to count as borrowed. Such a text belongs to the
    // application and is left alone.
    if ((entry->flags & ENTRY_BORROWED) != ENTRY_BORROWED)
        FreeLater(entry->text);
    ReleaseNode(entry);
}

t_Node* AddListBoxEntry(const T_GADGETOBJECTINIT* init, t_List* entries)
{
    // The entry starts with an empty name; the callers here give it a text afterwards.
    T_LISTBOX_ENTRY* entry = NewTailOf<T_LISTBOX_ENTRY>(entries, "");
    if (!entry)
        return nullptr;
    entry->type     = NODE_GADGET;
    entry->iconBank = init->icon_bank;
    entry->icon     = init->icon;
    entry->userWord = init->user_word;
    NoteChange(entries, 1);
    return entry;
}

void SetListBoxEntryText(T_LISTBOX_ENTRY* entry, const char* text)
{
    constexpr size_t ROOM = 4;

    const size_t size = strlen(text) + ROOM;
    char*        copy = static_cast<char*>(AllocMemC(size));
    if (!copy)
        return;
    // Line breaks are dropped, as an entry takes one line: "a\r\nb" becomes "ab". No terminating
    // zero is written, so the end of the text depends on a block that arrives cleared.
    std::copy_if(text, text + strlen(text), copy, [](char c) { return c != '\r' && c != '\n'; });
    // The old text goes only after the copy is made, so the caller may pass the entry's present
    // name. If memory runs out, the entry keeps what it had.
    if ((entry->flags & ENTRY_BORROWED) != ENTRY_BORROWED)
        FreeLater(entry->text);
    entry->flags &= static_cast<uint16_t>(~ENTRY_BORROWED);
    entry->text     = copy;
    entry->textSize = static_cast<uint16_t>(size);
    entry->name     = copy;
    // No entry is added, but the widest text must be measured again. The list found here is read
    // at once, so the entry must already be in one.
    NoteChange(FindListFromNode(entry), 0);
}

t_Node* InitListBoxEntry(t_Node* node, T_TEXTURE_BANK* iconBank, uint16_t icon)
{
    T_LISTBOX_ENTRY* entry = static_cast<T_LISTBOX_ENTRY*>(node);
    entry->type            = NODE_GADGET;
    entry->iconBank        = iconBank;
    entry->icon            = icon;
    // Replaces the name the node came with by a copy that the entry owns.
    SetListBoxEntryText(entry, entry->name ? entry->name : "");
    return entry;
}

T_LISTBOX_ENTRY* AddBorrowedListEntry(t_gadget* gadget, const char* text, T_TEXTURE_BANK* iconBank, uint16_t icon)
{
    const T_GADGETOBJECTINIT init  = {.icon = icon, .icon_bank = iconBank};
    T_LISTBOX_ENTRY*         entry = static_cast<T_LISTBOX_ENTRY*>(AddListBoxEntry(&init, &ListBoxOf(gadget)->entries));
    if (!entry)
        return nullptr;
    // Only the pointer is kept, so the string must outlive the entry or its use of it.
    // SetListBoxEntryText later swaps it for an owned copy and clears the flag.
    entry->name = text;
    entry->text = const_cast<char*>(text);
    entry->flags |= ENTRY_BORROWED;
    return entry;
}

void EmptyListBox(t_gadget* gadget)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    EmptyList(&box->entries, 0);
    box->top = 0;
    // Adding the negative count brings it to zero. The current index is not reset, so after a
    // refill it points at whatever entry then has that number.
    NoteChange(&box->entries, -box->count);
}

void RefreshListBoxEntries(t_List* names, t_gadget* gadget)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    EmptyListBox(gadget);
    for (t_Node* node : NodesOf<t_Node>(*names))
    {
        // Each entry carries the address of the node it was made from, which lets an application
        // get from a chosen entry back to its own data.
        const T_GADGETOBJECTINIT init  = {.icon = box->defaultIcon, .icon_bank = gadget->iconBank,
                                          .user_word = reinterpret_cast<uintptr_t>(node)};
        T_LISTBOX_ENTRY*         entry = static_cast<T_LISTBOX_ENTRY*>(AddListBoxEntry(&init, &box->entries));
        if (entry)
            SetListBoxEntryText(entry, node->name ? node->name : "");
    }
}

T_LISTBOX_ENTRY* GetListBoxEntry(t_gadget* gadget, int32_t index)
{
    const T_LIST_BOX* box = ListBoxOf(gadget);
    // An index of -1 or one past the end gives null, which callers use as "no current entry".
    if (index < 0 || index >= static_cast<int32_t>(CountListEntries(&box->entries)))
        return nullptr;
    return static_cast<T_LISTBOX_ENTRY*>(StepListEntries(&box->entries, static_cast<uint32_t>(index)));
}

T_LISTBOX_ENTRY* GetListBoxCurrentEntry(t_gadget* gadget)
{
    return GetListBoxEntry(gadget, ListBoxOf(gadget)->current);
}

// --- Selection

void SetListBoxFlags(T_LIST_BOX* box, uint16_t flags)
{
    // Replaces the whole word, LIST_CHANGED included.
    box->flags = flags;
}

void SetListBoxEntry(t_gadget* gadget, int32_t index)
{
    // The index is stored unchecked; one out of range simply leaves no entry selected.
    ListBoxOf(gadget)->current = index;
    SetListBoxCurrentEntry(gadget);
}

int32_t SetListBoxCurrentEntry(t_gadget* gadget)
{
    T_LIST_BOX*      box     = ListBoxOf(gadget);
    T_LISTBOX_ENTRY* current = GetListBoxCurrentEntry(gadget);
    // Leaves the current entry as the only selected one, ending a selection of several.
    for (T_LISTBOX_ENTRY* entry : box->entries)
        SelectListEntry(entry, entry == current);
    if (!current)
        return 0;
    // Scrolls only if the entry is out of view, going by the number of lines that the last display
    // found room for, or by the estimate from creation before that.
    box->top = TopToShowLine(box->current, box->top, static_cast<int32_t>(CountListEntries(&box->entries)), box->visibleLines);
    return box->top;
}

void SelectListBoxEntriesByPrefix(t_gadget* gadget, const char* text)
{
    T_LIST_BOX*   box    = ListBoxOf(gadget);
    const size_t  length = strlen(text);
    int32_t       index  = 0;
    int32_t       first  = -1;
    for (T_LISTBOX_ENTRY* entry : box->entries)
    {
        // Letter case is ignored. Limiting the name to the length of the text makes a shorter name
        // fail: "ab" matches "Abacus", but "abacus" does not match "Ab". An empty text matches
        // nothing.
        const bool begins = length > 0 && std::equal(text, text + length, entry->name, entry->name + strnlen(entry->name, length),
                                                     [](char a, char b) { return ToLowerChar(a) == ToLowerChar(b); });
        SelectListEntry(entry, begins);
        if (begins && first < 0)
            first = index;
        ++index;
    }
    // Several entries may be selected, but the first match becomes current. Without a match the
    // old index stays, although its entry is no longer selected.
    if (first >= 0)
        box->current = first;
    box->flags |= LIST_CHANGED;
}

// --- Look

uint16_t GetListBoxMaxWidth(T_LIST_BOX* box)
{
    int32_t widest = 0;
    for (const T_LISTBOX_ENTRY* entry : box->entries)
        widest = std::max<int32_t>(widest, entry->indent + GetStringWidth(entry->name));
    return static_cast<uint16_t>(widest);
}

void ResetListBoxWidth(t_gadget* gadget)
{
    // Zero is the mark for "not measured", so TakeOverChanges measures at the next display.
    ListBoxOf(gadget)->widest = 0;
}

int32_t ListLineHeight(const t_gadget* gadget)
{
    return GetFontHeight(gadget->font) + ListBoxOf(gadget)->lineSpacing;
}

static void TakeOverChanges(T_LIST_BOX* box)
{
    const int32_t count = static_cast<int32_t>(CountListEntries(&box->entries));
    // Comparing the counts also catches entries that were put into or taken out of the list
    // without NoteChange.
    if ((box->flags & LIST_CHANGED) || count != box->count)
        box->widest = 0;
    box->count = count;
    box->flags &= static_cast<uint16_t>(~LIST_CHANGED);
    if (box->widest == 0)
        box->widest = GetListBoxMaxWidth(box);
}

static void DrawSwatch(const T_LISTBOX_ENTRY* entry, int32_t x, int32_t y, int32_t size)
{
    const uint32_t transparent = 0x00FFFFFF;
    // A colour whose top byte is zero would be invisible and gets no swatch: 0x00FF0000 is
    // skipped, 0xFFFF0000 is drawn.
    if (entry->colour <= transparent)
        return;
    DrawRectangle(x, y, size, size, entry->colour);
    DrawWorkBorder(x, y, size, size, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

static void DrawEntry(const t_gadget* gadget, const T_LISTBOX_ENTRY* entry, const T_RPOS& line, int32_t x, bool isCurrent)
{
    const int32_t fontHeight = GetActiveFontHeight();
    const bool    selected   = (entry->flags & ENTRY_SELECTED) != 0;
    // Back to front: the selection bar, the outline of the current entry, the icon and then the
    // text. An entry can be selected without being current, and the other way round.
    if (selected)
        DrawRectangle(line.x, line.y, line.w, line.h, gadget->colour[3]);
    if (isCurrent)
        DrawOutLineBox(line.x, line.y, line.w - 1, line.h - 1, SchemeColour(COLOUR_EDGE_LO));
    if (gadget->flags & GADGET_FLAGS_ICON)
    {
        const int32_t size = line.h - 2;
        if (entry->icon != NO_ICON)
            DrawIconResize(entry->iconBank, entry->icon, x, line.y + 1, size);
        else
            DrawSwatch(entry, x, line.y + 2, size - 3);
        // The text moves on even if neither icon nor swatch was drawn, so that all names at one
        // indent line up.
        x += size + TEXT_X;
    }
    SetConsoleXY(x, line.y + (line.h - fontHeight) / 2);
    SetConsoleColour(gadget->colour[selected ? 2 : 1]);
    DisplayTextDisabled(entry->name, gadget->flags & GADGET_FLAGS_DISABLED);
}

static void DisplayListBox(t_Window* window, t_gadget* gadget)
{
    T_LIST_BOX*   box   = ListBoxOf(gadget);
    const T_RPOS& r     = gadget->screen;
    const int32_t line  = ListLineHeight(gadget);
    // Must come before the layout, which needs the count and the widest text.
    TakeOverChanges(box);
    DrawFillBox(r.x, r.y, r.w, r.h, gadget->colour[0]);
    if (!IsOpaque(gadget->colour[0]))
        FlushDrawBuffers(nullptr, nullptr, true);

    // An icon and its gap take line - 2 + TEXT_X pixels, exactly one line height.
    const int32_t     width = box->widest + MARGIN + (gadget->flags & GADGET_FLAGS_ICON ? line : 0);
    const T_LINE_VIEW view  = ShowLineBars(window, gadget, &box->vertical, &box->horizontal, line, box->count, width, &box->top);
    box->visibleLines       = static_cast<uint16_t>(view.lines);

    // Set after the bars are drawn, so that long or scrolled text cannot run over them. It also
    // cuts the last line where only part of it fits.
    ClipInsideWindowRect(&view.area);
    // Horizontal scrolling shifts icons and text only; the selection bar keeps the full width of
    // the area.
    const int32_t x     = view.area.x + TEXT_X - ScrollBarOf(&box->horizontal)->position;
    T_RPOS        place = AreaAt(view.area.x, view.area.y, view.area.w, line);
    int32_t       index = box->top;
    // In an empty list the head is already the end node without a successor, so the loop does not
    // start.
    for (t_Node* node = box->count > 0 ? StepListEntries(&box->entries, static_cast<uint32_t>(index)) : box->entries.head;
         node->succ && place.y < view.area.y + view.area.h; node = node->succ)
    {
        const T_LISTBOX_ENTRY* entry = static_cast<T_LISTBOX_ENTRY*>(node);
        DrawEntry(gadget, entry, place, x + entry->indent, index++ == box->current);
        place.y += place.h;
    }
}

// --- Creation

static void FollowBars(t_Window*, t_gadget* gadget)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    // Serves both bars, but only the vertical one moves the lines; the horizontal position is read
    // directly when drawing.
    box->top        = ScrollBarOf(&box->vertical)->position;
}

static void FreeListBox(t_Window* window, t_gadget* gadget)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    // Entries and bars are reached through the box's record, so that record is released last.
    EmptyList(&box->entries, 0);
    FreeOwnScrollBar(window, &box->vertical);
    FreeOwnScrollBar(window, &box->horizontal);
    FreeTypeData(window, gadget);
}

t_Node* InitListBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int16_t LINE_SPACING = 4;

    T_LIST_BOX* box = NewTypeData<T_LIST_BOX>(gadget);
    // Each bar is made only if the step before succeeded. On failure the gadget keeps FreeTypeData
    // as its free function and gets no display or input here.
    if (!box || !InitOwnScrollBar(&box->vertical, gadget, GADGET_FLAGS_VERTICAL, FollowBars)
        || !InitOwnScrollBar(&box->horizontal, gadget, GADGET_FLAGS_HORIZONTAL, FollowBars))
        return nullptr;
    InitList(&box->entries, "ListBox contents", FreeEntry, 0);
    box->entries.user                     = reinterpret_cast<uintptr_t>(box);
    box->lineSpacing                      = LINE_SPACING;
    box->current                          = init->init_val;
    // A negative start value means no current entry, but the first visible line cannot be
    // negative.
    box->top                              = std::max(init->init_val, 0);
    box->defaultIcon                      = init->icon;
    // An estimate until the first display, and at least 1. The line spacing must be set before
    // this, as ListLineHeight adds it.
    box->visibleLines                     = static_cast<uint16_t>(std::max(gadget->rect.h / ListLineHeight(gadget), 1));
    ScrollBarOf(&box->horizontal)->step   = ListLineHeight(gadget);

    gadget->display = DisplayListBox;
    gadget->input   = ControlListBox;
    // Replaces the function set by NewTypeData, which knows nothing of the entries and bars.
    gadget->free    = FreeListBox;
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID, true);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}
