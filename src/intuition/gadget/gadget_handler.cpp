// The window part of the gadgets: its commands, and gadgets as they come and go.
#include "intuition/gadget/gadget_handler.h"

#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "intuition/gadget/button.h"
#include "intuition/gadget/colour_gadget.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/slider.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/text/font.h"

// Manages a window's gadgets as one of the window's parts, with GadgetHandlerCommand passing on
// the commands that arrive. Creation takes two steps: AllocObject makes the node with its font and
// sounds, then InitObject has the type complete it and places it. Removal passes the focus on,
// gives the resources back and releases the node. The handler's current list decides where new
// gadgets go and what several commands act on; it is the window's own list or, for a time, a
// container's.
constexpr uint16_t LIST_TYPE_GADGETS = 0x8000;

// --- Creation

static T_RESOURCE* OpenSoundBank(const char* name)
{
    // No name, or an empty one, means no sounds; the handler is then not even looked up.
    const T_RESOURCE_HANDLER* sounds = name && *name ? FindResourceHandler(RESOURCE_SOUND_BANK) : nullptr;
    if (!sounds || sounds->lists.count == 0)
        return nullptr;
    return OpenResource(sounds->lists[0], name, RES_SHARE);
}

// Appends to the current list, so a container's gadgets are created while its list is current. The
// gadget takes over the font, which FreeGadgetContents removes.
t_gadget* AllocGadget(t_Gaget_Handler* handler, const T_GADGETOBJECTINIT* init, T_FONT* font)
{
    t_gadget* gadget = NewTailOf<t_gadget>(handler->lists.current, "");
    if (!gadget)
        return nullptr;
    gadget->font        = font;
    gadget->flags       = init->flags;
    gadget->contextMenu = init->context_menu;
    gadget->iconBank    = init->icon_bank;
    gadget->icon        = init->icon_bank ? init->icon : uint16_t{0};
    gadget->tab[0]      = init->tab[0];
    gadget->tab[1]      = init->tab[1];
    gadget->itemCode    = init->item_code;
    if (init->flags & GADGET_FLAGS_CURSOR)
        gadget->pointer = init->cursor;

    // In the order of t_gadget::colour: background, text, selected text, selection.
    constexpr T_COLOUR_SLOT SLOTS[] = {COLOUR_WORK_AREA, COLOUR_WORK_TEXT, COLOUR_MENU_TEXTHI, COLOUR_MENU_HI};
    for (size_t i = 0; i < std::size(SLOTS); ++i)
        gadget->colour[i] = SchemeColour(SLOTS[i]);

    // The table holds pointers, and its first entry points to the gadget's own screen rectangle,
    // so that one follows when the gadget moves.
    InitTable(&gadget->collision, sizeof(T_RPOS*));
    AddGadgetCollisionRect(gadget, &gadget->screen);
    return gadget;
}

static const T_GADGET_TYPE* TypeOf(const T_GADGETOBJECTINIT* init)
{
    const T_TABLE& types = _IntBase.gadgetTypes;
    // The number comes from the init record; one beyond the table gives null, and nothing is
    // created.
    return init->type < types.count ? &EntriesOf<T_GADGET_TYPE>(types)[init->type] : nullptr;
}

static t_Node* AllocObject(t_Gaget_Handler* handler, const T_GADGETOBJECTINIT* init)
{
    const T_GADGET_TYPE* type = TypeOf(init);
    if (!type)
        return nullptr;
    if (init->entry_list)
        return type->newEntry ? type->newEntry(init, init->entry_list) : nullptr;
    // Refused here, before anything is allocated, so that InitGadget can call the function without
    // a test.
    if (!type->init)
        return nullptr;

    const T_FONT* usual  = _IntBase.prefs.gadgetFont;
    // A font named in the record comes first, then the preferred gadget font; with neither, null
    // is passed on.
    t_gadget*     gadget = AllocGadget(handler, init, OpenInterfaceFont(init->font || !usual ? init->font : usual->name));
    if (gadget)
    {
        gadget->soundBank   = OpenSoundBank(init->sound_bank);
        gadget->soundNumber = init->sound_number;
    }
    return gadget;
}

static t_Node* InitGadget(t_Gaget_Handler* handler, t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    SetGadgetText(gadget, gadget->name);
    AllocString(&gadget->hoverText, init->hover_text);
    AllocString(&gadget->secondText, init->second_text);
    // The rectangle takes width before height, while the init record declares them the other way
    // round.
    gadget->rect       = {init->x, init->y, init->base_width, init->base_height};
    gadget->gadgetType = init->type;
    gadget->userWord   = init->user_word;
    gadget->type       = NODE_GADGET;

    t_Node* result;
    {
        // The gadget's font is active during the type's init function, which may measure text for
        // the size, and is reset at the end of this block.
        const cGadgetFont font(gadget);
        result = TypeOf(init)->init(gadget, init);
    }
    // An input function that uses nothing, so callers need no test for null; display, in contrast,
    // may stay null.
    if (!gadget->input)
        gadget->input = [](t_Window*, t_gadget*, T_MOUSE_MSG*) { return uint32_t{0}; };
    // Copied after init, which may have set the size, and before PlaceGadget, because rect holds
    // the anchored position afterwards.
    gadget->base = gadget->rect;
    PlaceGadget(handler, gadget);
    // Each new gadget that is not passive becomes the current one of its list, so the last one
    // created ends up with the focus.
    GiveFocus(handler, gadget);
    AskForLayout();
    // A type may hand out another node in place of the gadget, and CreateObject gets that one.
    return result ? result : gadget;
}

static t_Node* InitObject(t_Gaget_Handler* handler, const T_HANDLER_ARGS* args)
{
    t_Node*                   object = reinterpret_cast<t_Node*>(args->object);
    const T_GADGETOBJECTINIT* init   = reinterpret_cast<const T_GADGETOBJECTINIT*>(args->value);
    // The first step failed, so there is nothing to complete.
    if (!object)
        return nullptr;
    if (!init->entry_list)
        return InitGadget(handler, static_cast<t_gadget*>(object), init);
    // Not null here: AllocObject made the entry from the same record through this type.
    const T_GADGET_TYPE* type = TypeOf(init);
    return type->entryText ? type->entryText(object, init->icon_bank, init->icon) : object;
}

t_gadget* NewGadget(t_Gaget_Handler* handler, const char* text, const T_GADGETOBJECTINIT& init)
{
    return static_cast<t_gadget*>(CreateObject(handler, text, &init));
}

t_Node* NewListEntry(t_Gaget_Handler* handler, const char* text, const T_GADGETOBJECTINIT& init)
{
    return CreateObject(handler, text, &init);
}

t_gadget* DuplicateGadget(t_gadget* gadget, t_Gaget_Handler* handler)
{
    constexpr int16_t X = 2;
    constexpr int16_t Y = 4;

    // The copy starts from the size in base, at a fixed position near the corner. It shares the
    // item code, so in the same list FindGadgetByItemCode finds whichever comes first.
    T_GADGETOBJECTINIT init = {.x = X, .y = Y, .type = gadget->gadgetType, .base_height = gadget->base.h, .base_width = gadget->base.w,
                               .item_code = gadget->itemCode, .flags = gadget->flags, .context_menu = gadget->contextMenu};
    CopySliderInit(gadget, &init);
    CopyStringInit(gadget, &init);
    CopyColourInit(gadget, &init);
    return NewGadget(handler, gadget->name, init);
}

// --- Removal

static void FreeTextLater(const STRING& text)
{
    if (text.size != 0)
        FreeLater(text.text);
}

// Has to run while the gadget is still in its list, because FindNextGadget searches from it. Does
// nothing unless the gadget is the current one of that list.
static void PassFocusOn(t_Gaget_Handler* handler, t_gadget* gadget)
{
    t_gadget** slot = FocusSlotOf(handler, gadget);
    if (*slot != gadget)
        return;

    // The application may have named a neighbour in another list, which keeps a focus of its own.
    t_gadget*  next       = FindNextGadget(WindowOf(handler), gadget, FOCUS_NEXT);
    // Getting the gadget itself back means that no other one takes the focus.
    const bool isInReach  = next != gadget && FindListFromNode(next) == FindListFromNode(gadget);
    *slot                 = isInReach ? next : nullptr;
    if (*slot)
        SetGadgetFlag(*slot, GADGET_FLAGS_CURRENT, true);
}

// Ends the focus and the held state before the type's data goes, so that no callback runs on freed
// data. The node itself stays; releasing it is up to the caller.
void FreeGadgetContents(t_gadget* gadget, t_Gaget_Handler* handler)
{
    t_Window* window = WindowOf(handler);
    PassFocusOn(handler, gadget);
    LetGadgetGo(window, gadget);
    if (gadget->free)
        gadget->free(window, gadget);
    if (gadget->font)
        RemoveResource(gadget->font);
    if (gadget->soundBank)
        RemoveResource(gadget->soundBank);
    SubTable(&gadget->collision);

    // The gadget may be reporting right now.
    FreeTextLater(gadget->text);
    FreeTextLater(gadget->hoverText);
    FreeTextLater(gadget->secondText);
}

static void DeleteGadget(t_Gaget_Handler* handler, t_gadget* gadget)
{
    // Already removed, perhaps by its own report: a second pass would give font and sound bank
    // back twice.
    if (gadget->type == NODE_RELEASED)
        return;
    FreeGadgetContents(gadget, handler);
    ReleaseNode(gadget);
}

void RemoveGadget(t_Window* window, t_gadget* gadget)
{
    if (!gadget || !window->gadgets)
        return;
    DeleteGadget(window->gadgets, gadget);
    AskForLayout();
}

void RemoveGadgetRange(t_Window* window, uint32_t firstItemCode, uint32_t count)
{
    // Covers firstItemCode up to firstItemCode + count - 1: 100 and 3 remove 100, 101 and 102. The
    // inner loop is there because several gadgets may share a code, also as their second one.
    for (uint32_t i = 0; i < count; ++i)
        while (t_gadget* gadget = FindGadgetByItemCode(window, firstItemCode + i))
            RemoveGadget(window, gadget);
}

static void FreeGadgetList(t_Gaget_Handler* handler, t_List* gadgets)
{
    // Begins at the head each time, which still works when freeing one gadget removes others as
    // well; a remembered successor might be gone.
    while (t_gadget* gadget = FirstOf<t_gadget>(*gadgets))
        DeleteGadget(handler, gadget);
}

void FreeContents(t_Window* window, t_List* gadgets)
{
    FreeGadgetList(window->gadgets, gadgets);
}

// Empties only the current list, unless the window is going away. The slot is cleared first, or
// the focus would move from gadget to gadget as each one is deleted.
static void FreeAllGadgets(t_Gaget_Handler* handler)
{
    // The window's end takes all gadgets with it, also when one in a container has closed it.
    if (handler->type == NODE_RELEASED)
        handler->lists = {.current = &handler->gadgets};
    *CurrentSlot(handler) = nullptr;
    FreeGadgetList(handler, handler->lists.current);
    AskForLayout();
}

// --- Commands

static uintptr_t RemoveOneGadget(t_Gaget_Handler* handler, t_gadget* gadget)
{
    RemoveGadget(WindowOf(handler), gadget);
    *CurrentSlot(handler) = nullptr;
    return 0;
}

static uintptr_t SelectGadget(t_Gaget_Handler* handler, const T_HANDLER_ARGS* args)
{
    constexpr uintptr_t KIND_MASK = 0xFFFF;
    // Only a kind of 0 in the low 16 bits selects by position in the current list; other kinds
    // change nothing and still return 1.
    if ((args->object & KIND_MASK) == 0 && !IsListEmpty(handler->lists.current))
        *CurrentSlot(handler) = static_cast<t_gadget*>(StepListEntries(handler->lists.current, static_cast<uint32_t>(args->value)));
    return 1;
}

// Another window gets the input, or a menu opens: nothing stays held down.
static uintptr_t LooseContext(t_Gaget_Handler* handler)
{
    LeaveStringGadget(WindowOf(handler));
    // Asked for after the text field was left, since that may change the focus. Only the flag
    // goes: the slots stay, so the window still knows its key gadget when it becomes active again.
    if (t_gadget* gadget = GetKeyGadget(WindowOf(handler)))
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    // Null lets go of whichever gadget is held.
    LetGadgetGo(WindowOf(handler), nullptr);
    return 0;
}

static uintptr_t OfferDrop(t_Gaget_Handler* handler, void* message)
{
    const T_WINDOW_HANDLER* windows = CurrentScreen()->windowHandler;
    if (windows->dropHook)
        windows->dropHook(handler->lists.current, message);
    return 0;
}

static uintptr_t GadgetHandlerCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    t_Gaget_Handler* handler = static_cast<t_Gaget_Handler*>(part);
    // What the value is depends on the command: an init record, a gadget or a message; the casts
    // below have to match what the sender passed.
    void*            value   = reinterpret_cast<void*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:        return reinterpret_cast<uintptr_t>(AllocObject(handler, static_cast<T_GADGETOBJECTINIT*>(value)));
    case HANDLER_INIT:          return reinterpret_cast<uintptr_t>(InitObject(handler, args));
    case HANDLER_KILL:          FreeAllGadgets(handler); return 0;
    case HANDLER_REMOVE:        return RemoveOneGadget(handler, static_cast<t_gadget*>(value));
    case HANDLER_SET:           return SelectGadget(handler, args);
    case COMMAND_MOUSE:         return GiveMouseToGadgets(handler, static_cast<T_MOUSE_MSG*>(value));
    case COMMAND_LOOSE_CONTEXT: return LooseContext(handler);
    case COMMAND_LAYOUT:        ReconstructGadgets(handler); return 0;
    case COMMAND_KEY:           return GiveKeyToGadgets(handler, static_cast<T_KEY_MSG*>(value));
    case COMMAND_KEY_UP:        return GiveKeyUpToGadgets(handler, static_cast<T_KEY_MSG*>(value));
    case COMMAND_HOVER:         return ShowGadgetHover(handler, static_cast<T_MOUSE_MSG*>(value));
    case COMMAND_DROP:          return OfferDrop(handler, value);
    default:                    return 0;
    }
}

// --- The part

t_Gaget_Handler* NewGadgetHandler(t_Window* window)
{
    // A window has one gadget handler, so asking again is harmless and gives the same one.
    if (window->gadgets)
        return window->gadgets;
    t_Gaget_Handler* handler = static_cast<t_Gaget_Handler*>(
        NewHandler(&window->parts, GadgetHandlerCommand, DisplayGadgets, "Gadget", 0, sizeof(t_Gaget_Handler), window));
    if (!handler)
        return nullptr;
    // The list is set up before the window points to the handler, because users of window->gadgets
    // read lists.current without a test.
    InitList(&handler->gadgets, "Gadget", nullptr, LIST_TYPE_GADGETS);
    handler->lists.current = &handler->gadgets;
    window->gadgets        = handler;
    return handler;
}

t_Gaget_Handler* FindGadgetHandler(const t_Window* window)
{
    return window->gadgets;
}

// --- The stack of lists

void SaveGadgetList(t_Gaget_Handler* handler)
{
    T_GADGET_LIST_STACK& lists = handler->lists;
    // The first save notes the display pass; cCurrentList compares it to tell whether the saved
    // lists belong to the pass that is running.
    if (lists.savedCount == 0)
        lists.displayPass = DisplayPassDepth();
    if (lists.savedCount < SAVED_GADGET_LISTS)
        lists.saved[lists.savedCount++] = lists.current;
}

void SaveSetGadgetList(t_Gaget_Handler* handler, t_List* list)
{
    SaveGadgetList(handler);
    handler->lists.current = list;
}

void RestoreGadgetList(t_Gaget_Handler* handler)
{
    T_GADGET_LIST_STACK& lists = handler->lists;
    // With nothing saved, the current list stays as it is.
    if (lists.savedCount > 0)
        lists.current = lists.saved[--lists.savedCount];
}

// m_lists copies the whole stack before the switch and the destructor puts it back, so saves and
// restores in between need not balance.
cCurrentList::cCurrentList(t_Gaget_Handler* handler, t_List* gadgets) : m_handler(handler), m_lists(handler->lists)
{
    SaveSetGadgetList(handler, gadgets);
}

// Lists saved in another display pass do not concern this one. If the first save was at depth 1
// and the pass is now at depth 2, the window's own list is used until the destructor brings the
// saved state back.
cCurrentList::cCurrentList(t_Gaget_Handler* handler) : m_handler(handler), m_lists(handler->lists)
{
    if (m_lists.savedCount > 0 && m_lists.displayPass != DisplayPassDepth())
        handler->lists = {.current = &handler->gadgets};
}

cCurrentList::~cCurrentList()
{
    // A window that was closed meanwhile has no gadgets any more.
    if (m_handler->type != NODE_RELEASED)
        m_handler->lists = m_lists;
}
