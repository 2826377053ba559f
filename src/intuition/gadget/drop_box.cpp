/*
 * Shows one entry of a list in a field and lets the user change it by keys or in a popup window
 * holding a list box. A press or Enter goes to OpenPopup, which places and fills the popup; its
 * messages come back through PopupMessage, and a choice passes to Pick, which stores it, closes
 * the popup and informs the drop box's window. The popup finds its gadget through userData, while
 * the drop box remembers popup, popupList and window from opening until ClosePopup clears them.
 * The popup's list borrows the entries' names, so the popup must be gone before the entries are.
 */
#include "intuition/gadget/drop_box.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/list_box_internal.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

constexpr uint32_t ITEM_LIST = 1;       // in the popup

// --- Entries

static void FreeEntry(t_Node* node)
{
    // The text is reached through the node, so it has to be handed over before the node is
    // released.
    FreeLater(static_cast<T_DROP_BOX_ENTRY*>(node)->text.text);
    ReleaseNode(node);
}

t_Node* NewDropBoxEntry(const T_GADGETOBJECTINIT*, t_List* entries)
{
    t_Node* entry = NewTailOf<T_DROP_BOX_ENTRY>(entries, "");
    if (entry)
        entry->type = NODE_GADGET;
    return entry;
}

t_Node* InitDropBoxEntry(t_Node* node, T_TEXTURE_BANK* iconBank, uint16_t icon)
{
    T_DROP_BOX_ENTRY* entry = static_cast<T_DROP_BOX_ENTRY*>(node);
    AllocString(&entry->text, entry->name ? entry->name : "");
    // From here on the name is the entry's own text; a null name has become an empty string.
    entry->name     = TextOf(entry->text);
    entry->type     = NODE_GADGET;
    entry->iconBank = iconBank;
    entry->icon     = icon;
    return entry;
}

T_DROP_BOX_ENTRY* GetDropBoxEntry(const t_gadget* gadget)
{
    const T_DROP_BOX* box = DropBoxOf(gadget);
    if (IsListEmpty(&box->entries))
        return nullptr;
    // A negative index means the first entry; cast as it is, -1 would turn into a huge unsigned
    // step count.
    return static_cast<T_DROP_BOX_ENTRY*>(StepListEntries(&box->entries, static_cast<uint32_t>(std::max(box->current, 0))));
}

// GetDropBoxEntry looks up box->current, so the wanted index is stored first and then replaced by
// the position of the entry really found. With no entries it returns null, and the index stays as
// requested.
T_DROP_BOX_ENTRY* UpdateDropBox(t_gadget* gadget, int32_t index)
{
    T_DROP_BOX* box         = DropBoxOf(gadget);
    box->current            = index;
    T_DROP_BOX_ENTRY* entry = GetDropBoxEntry(gadget);
    if (!entry)
        return nullptr;
    box->current = GetNodePosition(&box->entries, entry);
    gadget->icon = entry->icon;
    return entry;
}

// --- Popup

// The popup may have the focus: then the drop box's window gets it back.
static void ClosePopup(t_gadget* gadget)
{
    T_DROP_BOX* box    = DropBoxOf(gadget);
    t_Window*   popup  = box->popup;
    t_Window*   window = box->window;
    if (!popup)
        return;
    // Cleared before the windows are touched: a message that the popup still gets while losing the
    // focus or being removed then fails the box->popup test in PopupMessage, and closing does not
    // start twice.
    box->popup     = nullptr;
    box->popupList = nullptr;
    box->window    = nullptr;
    window->state &= ~uint32_t{WINDOW_TITLE_ACTIVE};
    // The focus goes back only if the popup has it; if another window took it, that one keeps it.
    if (popup == _IntBase.activeWindow && IsWindowOpen(window))
        SetActiveWindow1(window);
    RemoveWindow(popup);
}

void EmptyDropBox(t_gadget* gadget)
{
    // The popup goes first, because its list box still shows names that belong to these entries.
    ClosePopup(gadget);
    EmptyList(&DropBoxOf(gadget)->entries, 0);
}

// A press on the field that closes the popup must not open it again.
static bool IsPressedOnField(const t_gadget* gadget)
{
    int16_t x, y;
    GetMouseClickXY(&x, &y);
    return (GetMouseButtons() & ACT_LMOUSE_DOWN) && CurrentScreen()->windowHandler->underMouse == DropBoxOf(gadget)->window
        && PointBoxColl(&gadget->screen, x, y);
}

// Both the window and the list's choice are read before ClosePopup, which clears the pointers to
// them. The choice is stored before the message goes out, so the receiver already finds the new
// entry.
static uint32_t Pick(t_gadget* gadget, uint32_t action)
{
    const T_DROP_BOX* box    = DropBoxOf(gadget);
    t_Window*         window = box->window;
    UpdateDropBox(gadget, ListBoxOf(box->popupList)->current);
    ClosePopup(gadget);
    return IsWindowOpen(window) ? SendGadgetMessage(window, gadget, action) : 0;
}

static uint32_t PopupMessage(t_Window* popup, uint32_t item, uint32_t message, void*)
{
    t_gadget*   gadget = static_cast<t_gadget*>(popup->userData);
    T_DROP_BOX* box    = gadget ? DropBoxOf(gadget) : nullptr;
    // Rejects messages that come before OpenPopup has tied the popup to its gadget, or after
    // ClosePopup has cut that tie.
    if (!box || box->popup != popup)
        return 0;
    if (message == ACT_LOOSE_CONTEXT)
    {
        // Must be asked before ClosePopup, which clears the window it compares with. The flag
        // makes ControlDropBox skip one opening, so a press on the field of an open drop box just
        // closes it.
        if (IsPressedOnField(gadget))
            box->flags |= DROP_IGNORE_OPENING;
        ClosePopup(gadget);
        return 1;
    }
    if (message == ACT_KEY && (item == KEY_ESCAPE || item == KEY_TAB))
    {
        ClosePopup(gadget);
        return 1;
    }
    // What the list sends before the popup has started does not count as a choice.
    if (item != ITEM_LIST || !(popup->state & WINDOW_STARTED))
        return 0;

    // The arrow keys only move the cursor; Enter takes what is under it.
    const bool byKey = (box->popupList->flags & GADGET_FLAGS_FROM_KEYBOARD) != 0;
    // Tested without regard to byKey, so this is the one way for a key to choose. It is passed on
    // as ACT_LMOUSE_UP, like an ordinary release.
    if (message == ACT_LMOUSE_DBL)
        return Pick(gadget, ACT_LMOUSE_UP);
    return !byKey && (message == ACT_LMOUSE_UP || message == ACT_LMOUSE_DOWN) ? Pick(gadget, message) : 0;
}

static T_RPOS PlacePopup(const t_gadget* gadget)
{
    constexpr int32_t MARGIN = 2;       // above and below the lines together

    T_RPOS free;        // the task bar stays in front
    GetMaximiseArea(&free);
    const T_DROP_BOX* box    = DropBoxOf(gadget);
    const T_RPOS&     field  = gadget->screen;
    const int32_t     line   = GetFontHeight(gadget->font) + 4;
    const int32_t     count  = static_cast<int32_t>(CountListEntries(&box->entries));
    const int32_t     width  = field.w;
    // With a font 12 high a line takes 16, so 25 entries and a limit of 10 lines give 10 * 16 + 2
    // = 162. The lower bound of 1 keeps room for a line.
    const int32_t     height = std::clamp<int32_t>(count, 1, box->popupLines) * line + MARGIN;
    const int32_t     below  = field.y + field.h;
    const int32_t     x      = std::max<int32_t>(std::min<int32_t>(field.x, ScreenMaxX - width), ScreenMinX);
    // Opens upwards if it would pass the end of the free area: for a field at 700, 20 high, a
    // popup of 162 would end at 882, so with a free area down to 760 it starts at 538.
    const int32_t     y      = below + height > free.y + free.h ? std::max<int32_t>(field.y - height, ScreenMinY) : below;
    return AreaAt(x, y, width, height);
}

static t_gadget* FillPopup(const t_gadget* gadget, t_Window* popup)
{
    const T_DROP_BOX*        box  = DropBoxOf(gadget);
    const T_GADGETOBJECTINIT init = {.type = GADGET_TYPE_LIST_BOX, .base_height = popup->user.h, .base_width = popup->user.w,
                                     .icon = gadget->icon, .item_code = ITEM_LIST,
                                     .flags = (gadget->flags & GADGET_FLAGS_ICON) | GADGET_FLAGS_NO_BORDER,
                                     .action = ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL, .icon_bank = gadget->iconBank,
                                     .font = gadget->font ? gadget->font->name : nullptr};
    t_gadget* list = NewGadget(NewGadgetHandler(popup), "Listbox", init);
    if (!list)
        return nullptr;
    list->options |= GADGET_OPTION_NO_NAVIGATION;
    SetListBoxFlags(ListBoxOf(list), LIST_FOLLOW_POINTER | LIST_CHANGED);
    // Only the names are lent to the list, so the entries have to outlive it.
    for (const T_DROP_BOX_ENTRY* entry : box->entries)
        AddBorrowedListEntry(list, entry->name, entry->iconBank, entry->icon);
    list->userWord = reinterpret_cast<uintptr_t>(gadget);
    // Holds the index within the lines the list really has, since box->current may come unchecked
    // from the init record.
    SetListBoxEntry(list, std::min(std::max(box->current, 0), ListBoxOf(list)->count - 1));
    return list;
}

static void OpenPopup(t_Window* window, t_gadget* gadget, bool byMouse)
{
    T_DROP_BOX* box = DropBoxOf(gadget);
    if (box->popup || IsListEmpty(&box->entries))
        return;
    window->state |= WINDOW_TITLE_ACTIVE;
    t_Window* popup = NewWindow("Popup gad", {.rect = PlacePopup(gadget), .flags = WF_IN_FRONT, .mask = IDCMP_LOOSE_CONTEXT | IDCMP_KEY,
                                              .message = PopupMessage});
    if (!popup)
        return;
    // These are set before the list is made, so that ClosePopup can undo everything if FillPopup
    // fails.
    popup->userData = gadget;
    box->popup      = popup;
    box->window     = window;
    box->popupList  = FillPopup(gadget, popup);
    if (!box->popupList)
    {
        ClosePopup(gadget);
        return;
    }

    // The button may stay down until it is over the choice.
    FollowPointerInList(popup, box->popupList);
    // The press went to the drop box's window, so the popup's handler has to be told that the
    // button is down. Enter opens the popup with no button held.
    if (byMouse)
        popup->gadgets->pressed = ACT_LMOUSE_DOWN;
}

// --- Look

static void DisplayDropBox(t_Window*, t_gadget* gadget)
{
    constexpr int32_t MARGIN = 2;

    const T_RPOS&           r        = gadget->screen;
    const bool              disabled = (gadget->flags & GADGET_FLAGS_DISABLED) != 0;
    const T_DROP_BOX_ENTRY* entry    = GetDropBoxEntry(gadget);
    // The arrow sits in a square as wide as the field is high: a field at 10, 100 wide and 20 high
    // has it from 90 on.
    const int32_t           button   = r.x + r.w - r.h;
    DrawRectangle(r.x, r.y, r.w, r.h, SchemeColour(disabled ? COLOUR_SYSTEM_AREA : COLOUR_WORK_AREA));
    DrawInverseWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    DrawDownArrow(button + 1, r.y + MARGIN, r.h - MARGIN, r.h - 2 * MARGIN, DropBoxOf(gadget)->popup != nullptr);
    if (!entry)
        return;

    // Keeps a long name or an icon from running over the arrow.
    ClipInsideWindow(r.x + MARGIN, r.y, button - MARGIN, r.y + r.h);
    int32_t x = r.x + MARGIN + 1;
    if (gadget->flags & GADGET_FLAGS_ICON)
    {
        DrawIconResize(entry->iconBank, entry->icon, x, r.y + MARGIN, r.h - 2 * MARGIN);
        x = r.x + r.h;
    }
    SetConsoleXY(x, r.y + (r.h - GetActiveFontHeight()) / 2);
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    DisplayDDTextDisabled(entry->name, disabled, button - MARGIN - x);
}

// --- Input

static int32_t ChoiceByKey(const t_gadget* gadget, uint16_t key)
{
    // Keys without a meaning here return the current index, which the caller takes as no change.
    // An empty list makes last -1, and KeyOnDropBox refuses negative choices. With DROP_LEFT_RIGHT
    // the left and right arrows replace up and down.
    const T_DROP_BOX* box  = DropBoxOf(gadget);
    const int32_t     last = static_cast<int32_t>(CountListEntries(&box->entries)) - 1;
    const bool        flat = (box->flags & DROP_LEFT_RIGHT) != 0;
    switch (key)
    {
    case KEY_HOME: return 0;
    case KEY_END:  return last;
    default:       break;
    }
    if (key == (flat ? KEY_LEFT : KEY_UP))
        return std::max(box->current - 1, 0);
    if (key == (flat ? KEY_RIGHT : KEY_DOWN))
        return std::min(box->current + 1, last);
    return box->current;
}

static uint32_t KeyOnDropBox(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    if (message->action == KEY_ENTER)
    {
        OpenPopup(window, gadget, false);
        return 1;
    }
    const int32_t choice = ChoiceByKey(gadget, message->action);
    // Returning 0 leaves the key unused, for example Down on the last entry.
    if (choice == DropBoxOf(gadget)->current || choice < 0)
        return 0;
    UpdateDropBox(gadget, choice);
    SendGadgetMessage(window, gadget, ACT_LMOUSE_UP);
    return 1;
}

static uint32_t ControlDropBox(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnDropBox(window, gadget, message);
    // Other mouse actions are taken without effect, but the wheel is declined with 0.
    if (message->action != ACT_LMOUSE_DOWN && message->action != ACT_LMOUSE_DBL)
        return (message->action & ACT_MOUSE_WHEEL) == 0;
    T_DROP_BOX* box = DropBoxOf(gadget);
    if (!(box->flags & DROP_IGNORE_OPENING))
        OpenPopup(window, gadget, true);
    // Cleared at each press, so the flag holds back a single opening and the next press opens the
    // popup again.
    box->flags &= static_cast<uint16_t>(~DROP_IGNORE_OPENING);
    return 1;
}

// --- Creation

static void FreeDropBox(t_Window* window, t_gadget* gadget)
{
    // Closes the popup as well, whose userData would otherwise point to a freed gadget. The list
    // head is part of the type data and must be emptied before that goes.
    EmptyDropBox(gadget);
    FreeTypeData(window, gadget);
}

t_Node* InitDropBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr uint16_t POPUP_LINES = 10;
    constexpr int16_t  MARGIN      = 4;

    T_DROP_BOX* box = NewTypeData<T_DROP_BOX>(gadget);
    if (!box)
        return nullptr;
    InitList(&box->entries, "DropBox contents", FreeEntry, 0);
    // Stored unchecked, as there are no entries yet to compare it with; the lookups correct a
    // negative value.
    box->current    = init->init_val;
    box->popupLines = POPUP_LINES;
    // The height follows the font whatever the init record asks for: a font 12 high gives 16.
    gadget->rect.h  = static_cast<int16_t>(GetActiveFontHeight() + MARGIN);
    gadget->display = DisplayDropBox;
    gadget->input   = ControlDropBox;
    gadget->free    = FreeDropBox;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);
    return nullptr;
}
