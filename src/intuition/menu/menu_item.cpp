// Menu items: making, measuring, finding and changing them.
#include <algorithm>
#include <cstring>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/window/release.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

// --- Sizes

void UseMenuFont(const t_Menu* item)
{
    // Bits 7 and 8 of the shown flags hold the font style, so the shift and the mask give 0 to 3:
    // flags 0x100 give style 2. A null item gives style 0.
    constexpr uint32_t STYLE_SHIFT = 7;
    // The active font is shared by the measuring and drawing calls that follow, so this has to run
    // before any of them.
    _FontBase.activeFont           = _IntBase.prefs.menuFont;
    SetFontStyle(item ? ShownMenuFlags(item) >> STYLE_SHIFT & 3 : 0);
}

// Where the hot key stands in the text, in bytes and in pixels.
static void FindHotKey(t_Menu* item)
{
    // Both are reset first, so that an item without a usable hot key keeps no place from an
    // earlier measure.
    item->hotKeyPosition = -1;
    item->underline      = -1;
    const char* text     = TextOf(item->text);
    const char* hotKey   = item->hotKey ? strchr(text, item->hotKey) : nullptr;
    // The search minds the case: 's' isn't found in "Save". A position above 127 doesn't fit the
    // int8_t field and counts as no hot key.
    if (!hotKey || hotKey - text > INT8_MAX)
        return;
    item->hotKeyPosition = static_cast<int8_t>(hotKey - text);
    // The underline starts where the text before the key ends: for 'a' in "Save" the position is 1
    // and this is the width of "S". It holds for the active font, so the caller must have chosen
    // that already.
    item->underline      = static_cast<int16_t>(GetStringWidth(FormatText("%.*s", item->hotKeyPosition, text)));
}

// Sets only the size of the item, its place stays. It has to run again whenever the text, the
// right text, the hot key or the menu font changes.
void MeasureMenuItem(t_Menu* item)
{
    constexpr int32_t MARGIN = 8;

    UseMenuFont(item);
    const int32_t height = GetActiveFontHeight();
    const int32_t right  = GetStringWidth(TextOf(item->rightText));
    const int32_t gap    = right > 0 ? height : 0;
    // With a font height of 16, a text of 60 and a right text of 30 this is 60 + 16 + 30 + 32 + 8
    // = 146. Without a right text the gap falls away too and leaves 100.
    item->rect.w         = static_cast<int16_t>(GetStringWidth(TextOf(item->text)) + gap + right + 2 * height + MARGIN);
    item->rect.h         = static_cast<int16_t>(height);
    FindHotKey(item);
    UseMenuFont(nullptr);
}

// Adds up the sizes that the items already have, so these must be measured first. Items of 100 x
// 16 and 146 x 16 give 146 x 32, and an empty menu gives 0 x 0.
void MeasureMenuBox(t_Menu* menu)
{
    menu->box.w = 0;
    menu->box.h = 0;
    for (const t_Menu* item : menu->items)
    {
        menu->box.w = std::max(menu->box.w, item->rect.w);
        menu->box.h += item->rect.h;
    }
}

// --- Copies of torn-off menus

// Flags that say nothing about a copy.
constexpr uint32_t SOURCE_ONLY = MENU_HIGHLIGHTED | MENU_CLIPPED | MENU_OPEN | MENU_OWNS_ICONS;

// A copy reads its source's flags at the moment of asking, so a mark set on the source shows in
// its copies without any update. Only the pressed state and the copy mark are its own.
uint16_t ShownMenuFlags(const t_Menu* item)
{
    constexpr uint32_t OWN = MENU_DRAGGED | MENU_COPY;
    return item->source ? static_cast<uint16_t>((item->source->flags & ~OWN) | (item->flags & OWN)) : item->flags;
}

static void LinkToSource(t_Menu* copy, t_Menu* source)
{
    copy->source   = source;
    // The old head must be taken over before the next line replaces it, or the other copies would
    // drop out of the chain.
    copy->nextCopy = source->copies;
    source->copies = copy;
}

static void UnlinkFromSource(t_Menu* copy)
{
    if (!copy->source)
        return;
    // The walk holds the address of the pointer that leads to each copy, so the head of the chain
    // and a later link are taken out in the same way.
    for (t_Menu** link = &copy->source->copies; *link; link = &(*link)->nextCopy)
    {
        if (*link != copy)
            continue;
        *link = copy->nextCopy;
        break;
    }
    copy->source = nullptr;
}

// Copies outlive their source with the name and the flags that it had last, but without what is freed with it.
static void SettleCopies(t_Menu* source)
{
    // Each turn takes the first copy out of the chain, which is what ends the loop.
    while (t_Menu* copy = source->copies)
    {
        copy->name  = AllocString(&copy->text, TextOf(source->text));
        // This reads the flags through copy->source, so it must come before the copy is unlinked.
        copy->flags = static_cast<uint16_t>(ShownMenuFlags(copy) & ~SOURCE_ONLY);
        if (source->flags & MENU_OWNS_ICONS)
            copy->iconBank = nullptr;
        // The draw function would read data that is freed with the source, so both go and the copy
        // is drawn as an ordinary item.
        if (source->ownsDrawData)
        {
            copy->draw     = nullptr;
            copy->drawData = nullptr;
        }
        UnlinkFromSource(copy);
    }
}

// --- Making and freeing

static void LinkMenuItem(t_Menu* item, t_List* list, const T_MENUOBJECTINIT& init)
{
    // MENU_INSERT without a node to insert before falls through to the head or the tail.
    if ((init.flags & MENU_INSERT) && init.before)
        InsertNodeBefore(item, init.before);
    else if (init.flags & MENU_ADD_HEAD)
        AddHead(list, item);
    else
        AddTail(list, item);
}

// Gives null when there is no memory, with nothing linked. Null texts become empty ones. Measuring
// comes last because it reads the texts, the hot key and the flags.
t_Menu* NewMenuItem(t_List* list, const char* text, const T_MENUOBJECTINIT& init)
{
    t_Menu* item = AllocRecord<t_Menu>();
    if (!item)
        return nullptr;
    LinkMenuItem(item, list, init);
    InitList(&item->items, "ItemList", FreeMenuItem, 0);
    AllocString(&item->rightText, init.rightText ? init.rightText : "");
    item->t_Node::name = AllocString(&item->text, text ? text : "");
    item->t_Node::type = NODE_MENU;
    item->iconBank     = init.iconBank;
    item->itemCode     = init.itemCode;
    item->menuType     = init.type;
    item->flags        = init.flags;
    item->radioGroup   = init.radioGroup;
    item->icon         = init.icon;
    item->hotKey       = init.hotKey;
    item->value        = init.value;
    MeasureMenuItem(item);
    return item;
}

t_Menu* AddMenuItem(t_Menu* menu, const char* text, const T_MENUOBJECTINIT& init)
{
    return NewMenuItem(&menu->items, text, init);
}

t_Menu* CopyMenuItem(t_List* list, t_Menu* source)
{
    // A copy of a copy is linked to the first source, so chains stay one step deep and
    // ShownMenuFlags needs to look only once.
    t_Menu* original = source->source ? source->source : source;
    t_Menu* copy     = NewMenuItem(list, TextOf(source->text),
                                   {.iconBank = source->iconBank, .rightText = TextOf(source->rightText), .itemCode = source->itemCode,
                                    .type = source->menuType, .radioGroup = source->radioGroup, .icon = source->icon,
                                    .hotKey = source->hotKey, .value = source->value});
    if (!copy)
        return nullptr;
    // Set only now, so that an insert or head flag of the source doesn't decide the place of the
    // copy, which goes to the tail. Without MENU_OWNS_ICONS the copy leaves the icon bank to its
    // source, which would otherwise be removed twice.
    copy->flags    = static_cast<uint16_t>((source->flags & ~(SOURCE_ONLY | MENU_DRAGGED)) | MENU_COPY);
    copy->draw     = source->draw;
    // The data is shared and ownsDrawData isn't taken over: the source stays the one that frees
    // it.
    copy->drawData = source->drawData;
    LinkToSource(copy, original);
    return copy;
}

t_Menu* CopyMenuTree(t_List* list, t_Menu* source)
{
    t_Menu* copy = CopyMenuItem(list, source);
    if (copy)
        for (t_Menu* child : source->items)
            CopyMenuTree(&copy->items, child);
    return copy;
}

// Frees the items below first, as their list has this same function. The copies are settled while
// the text and flags can still be read, and the open menu forgets the item before the node goes.
void FreeMenuItem(t_Node* node)
{
    t_Menu* item = static_cast<t_Menu*>(node);
    EmptyList(&item->items, 0);
    SettleCopies(item);
    UnlinkFromSource(item);
    ForgetOpenMenu(item);
    FreeLater(item->text.text);
    FreeLater(item->rightText.text);
    if (item->ownsDrawData)
        FreeLater(item->drawData);
    if ((item->flags & MENU_OWNS_ICONS) && item->iconBank)
        RemoveResource(item->iconBank);
    ReleaseNode(item);
}

// Works on storage of the caller and wipes it, so a menu that still has items must be emptied
// first. The title is kept as the pointer given, without the AllocString of NewMenuItem.
t_Menu* InitContextMenu(t_Menu* menu, const char* title)
{
    *menu            = {};
    menu->name       = title;
    menu->rect.h     = static_cast<int16_t>(GetFontHeight(_IntBase.prefs.menuFont));
    menu->icon       = -1;
    menu->t_Node::type = NODE_MENU;
    InitList(&menu->items, "ItemList", FreeMenuItem, 0);
    return menu;
}

// --- Finding and changing

static t_Menu* FindInMenus(const t_List& menus, uint32_t itemCode)
{
    for (t_Menu* item : NodesOf<t_Menu>(menus))
    {
        // An item is tested before those below it and those before its next sibling, so with a
        // code used twice the first in that order is found.
        if (item->itemCode == itemCode)
            return item;
        if (t_Menu* found = FindInMenus(item->items, itemCode))
            return found;
    }
    return nullptr;
}

t_Menu* FindMenuByItemCode(t_Menu* menu, uint32_t itemCode)
{
    return FindInMenus(menu->items, itemCode);
}

// Searches the menus of the strip, but not its list of torn-off roots.
t_Menu* FindMenuInHandler(T_MENU_HANDLER* handler, uint32_t itemCode)
{
    return FindInMenus(handler->menus, itemCode);
}

// Returns whether the flags were set; false can also mean that no item has this code.
bool FindModMenuFlags(t_Menu* menu, uint32_t itemCode, uint16_t flags, uint32_t value, uint32_t mask)
{
    t_Menu* item = FindMenuByItemCode(menu, itemCode);
    if (!item)
        return false;
    // All bits of the mask must stand in the value: value 6 with mask 2 sets the flags, value 4
    // with mask 6 clears them, and so does a mask of 0.
    const bool set = mask != 0 && (value & mask) == mask;
    item->flags    = static_cast<uint16_t>(set ? item->flags | flags : item->flags & ~flags);
    return set;
}

// Reaches all levels below the menu, but leaves the flags of the menu itself alone.
void SetAllMenuItemFlags(t_Menu* menu, uint16_t flags, bool set)
{
    for (t_Menu* item : menu->items)
    {
        item->flags = static_cast<uint16_t>(set ? item->flags | flags : item->flags & ~flags);
        SetAllMenuItemFlags(item, flags, set);
    }
}

// Only the item is measured again; the box around it keeps its size until MeasureMenuBox runs.
void SetMenuItemRightText(t_Menu* item, const char* text)
{
    AllocString(&item->rightText, text ? text : "");
    MeasureMenuItem(item);
}

void SelectInRadioGroup(t_Menu* item)
{
    if (item->radioGroup == 0)
        return;
    // The mark belongs on the source, from where ShownMenuFlags shows it in the copies.
    if (item->source)
        item = item->source;
    // Runs over the siblings up to the end node of the list, whose succ is null. The same group
    // number in another list is another group.
    for (t_Node* node = FindFirstNode(item); node->succ; node = node->succ)
    {
        t_Menu* other = static_cast<t_Menu*>(node);
        if (other->radioGroup == item->radioGroup)
            other->flags &= static_cast<uint16_t>(~MENU_RADIO);
    }
    item->flags |= MENU_RADIO;
}

// A disabled item counts as selectable here; ReleaseStrip and MenuStripKey test MENU_DISABLED
// themselves before they send a choice.
bool IsSelectable(const t_Menu* item)
{
    return item->menuType != MENU_SEPARATOR;
}
