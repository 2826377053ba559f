// The table of gadget types, and what every type does the same way.
#include "intuition/gadget/button.h"
#include "intuition/gadget/check_box.h"
#include "intuition/gadget/colour_gadget.h"
#include "intuition/gadget/combo.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/label.h"
#include "intuition/gadget/level_meter.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/sample_graph.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/slider.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/gadget/tabs.h"
#include "intuition/gadget/text_editor.h"
#include "intuition/gadget/texture_view.h"
#include "intuition/gadget/tree.h"
#include "intuition/hooks.h"
#include "intuition/intuition_base.h"
#include "intuition/window/release.h"

// --- Types

static constexpr struct
{
    // The index in the table of gadget types. Rows are stored by this number, so their order here
    // does not matter.
    uint16_t      number;
    T_GADGET_TYPE type;
} TYPES[] = {
    {GADGET_TYPE_BUTTON, {.init = InitButton}},
    {GADGET_TYPE_SLIDER, {.init = InitSlider}},
    {GADGET_TYPE_VU_16, {.init = InitLevelMeter}},
    {GADGET_TYPE_VU_32, {.init = InitLevelMeter}},
    {GADGET_TYPE_CHECK_BOX, {.init = InitCheckBox}},
    {GADGET_TYPE_DROP_BOX, {InitDropBox, NewDropBoxEntry, InitDropBoxEntry}},
    {GADGET_TYPE_TEXT, {.init = InitTextGadget}},
    {GADGET_TYPE_LIST_BOX, {InitListBox, AddListBoxEntry, InitListBoxEntry}},
    {GADGET_TYPE_GROUP, {.init = InitGroupGadget}},
    {GADGET_TYPE_STRING, {.init = InitStringGadget}},
    {GADGET_TYPE_RADIOBUTTON, {.init = InitRadioButton}},
    {GADGET_TYPE_COLOUR_FLAT, {.init = InitColourFlat}},
    {GADGET_TYPE_COLOUR_BAR, {.init = InitColourBar}},
    {GADGET_TYPE_COLOUR_BOX, {.init = InitColourBox}},
    {GADGET_TYPE_USER, {.init = InitUserGadget}},
    {GADGET_TYPE_TREE, {.init = InitTree}},
    {GADGET_TYPE_TEXTURE, {.init = InitTextureView}},
    {GADGET_TYPE_SCROLLBAR, {.init = InitScrollBarGadget}},
    {GADGET_TYPE_COMBO, {.init = InitCombo}},
    {GADGET_TYPE_SAMPLE_GRAPH, {.init = InitSampleGraph}},
    {GADGET_TYPE_TABS, {.init = InitTabs}},
    {GADGET_TYPE_IMAGE_BUTTON, {.init = InitImageButton}},
    {GADGET_TYPE_TEXT_EDITOR, {.init = InitTextEditor}},
};
// Compares counts only: a forgotten row stops the build, but a number entered twice in place of
// another does not.
static_assert(std::size(TYPES) == GADGET_TYPES - 2,     // not 0, and the 3D view comes with the scenes
              "A new type needs its row, and GADGET_TYPES in gadget.h counts it");

// Overwrites whatever the number had, which also lets a type without a row above be supplied
// later. The table must have been filled by InitGadgetTypes; numbers beyond it are ignored.
void SetGadgetType(uint16_t number, const T_GADGET_TYPE& type)
{
    if (number < GADGET_TYPES)
        _IntBase.gadgetTypes[number] = type;
}

void InitGadgetTypes()
{
    SubTable(&_IntBase.gadgetTypes);
    AddTable(&_IntBase.gadgetTypes, sizeof(T_GADGET_TYPE), GADGET_TYPES + 1);
    const T_GADGET_TYPE none{};
    // Every number gets an empty row first, as SetGadgetType only writes to existing entries. A
    // type that nobody supplies keeps null functions.
    for (uint32_t i = 0; i < GADGET_TYPES; ++i)
        AddTableEntry(&_IntBase.gadgetTypes, &none);
    for (const auto& entry : TYPES)
        SetGadgetType(entry.number, entry.type);
}

// Hands over the data block alone. Whatever the block itself points to is not released here.
void FreeTypeData(t_Window*, t_gadget* gadget)
{
    // Not yet: the gadget may be reporting right now.
    FreeLater(gadget->data);
}

// --- Appearance

void SetGadgetColours(t_gadget* gadget, uint32_t background, uint32_t text)
{
    gadget->colour[0] = background;
    gadget->colour[1] = text;
}

// Null counts as an empty text. The name is fetched again after the allocation, since the former
// pointer may no longer belong to the text.
void SetGadgetText(t_gadget* gadget, const char* text)
{
    AllocString(&gadget->text, text ? text : "");
    gadget->name = TextOf(gadget->text);
}

void PlayGadgetSound(t_gadget* gadget, uint32_t number)
{
    // Higher numbers wrap round within the bank, so 258 plays sound 2. Without a bank or a sound
    // hook the call does nothing.
    constexpr uint32_t SOUNDS = 256;
    if (gadget->soundBank && IntuitionHooks.playSound)
        IntuitionHooks.playSound(gadget->soundBank, number % SOUNDS);
}

// --- Reports

void SetGadgetActionMask(t_gadget* gadget, const T_GADGETOBJECTINIT* init, uint16_t defaultMask)
{
    // An action of 0 means no wish and takes the default of the type. To hear nothing at all, the
    // creator has to pass REPORT_NOTHING, which becomes an empty mask.
    gadget->actionMask = init->action == 0 ? defaultMask : init->action == REPORT_NOTHING ? 0 : init->action;
}

// A tab page may have a message function of its own for the gadgets on it, however deep they lie.
static t_WindowMessage ListenerOf(const t_Window* window, const t_gadget* gadget)
{
    // Goes from the innermost container outwards, and the first message function found wins. A
    // container without one passes the question on, at last to the window.
    for (const T_GADGET_LIST* contents = ContentsWith(gadget); contents; contents = ContentsWith(contents->container))
        if (contents->message)
            return contents->message;
    return window->message;
}

// Sends without looking at the action mask or the options; ReportGadgetAction and ReportGadgetKey
// do that before they come here. The listener's answer is returned.
uint32_t SendGadgetMessage(t_Window* window, t_gadget* gadget, uint32_t message)
{
    return SendWindowMessageTo(ListenerOf(window, gadget), window, gadget->itemCode, message, gadget);
}

uint32_t ReportGadgetAction(t_Window* window, t_gadget* gadget, uint16_t action)
{
    // The mask has mouse actions only; ACT_GAIN_CONTEXT would pass as one of them.
    const bool isAction = action < ACT_LOOSE_CONTEXT;
    // The result 0 can mean that the action is not wanted or that the listener did not use it;
    // callers cannot tell the two apart.
    return isAction && (gadget->actionMask & action) ? SendGadgetMessage(window, gadget, action) : 0;
}

// The listener gets the key code in place of an action; the qualifiers are not passed on.
uint32_t ReportGadgetKey(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    return gadget->options & GADGET_OPTION_REPORT_KEYS ? SendGadgetMessage(window, gadget, message->action) : 0;
}

// --- Held gadgets

void HoldGadget(t_Window* window, t_gadget* gadget, void (*callback)(t_Window* window, void* gadget))
{
    // Another gadget's hold is ended first, along with what its drag did to the pointer. For a
    // gadget that holds already only the callback is renewed, and the pointer stays as it is.
    if (window->held != gadget)
        LetGadgetGo(window, nullptr);
    SetHeldCallback(window, callback, gadget);
}

// Null stands for whichever gadget holds the window; a given gadget ends only its own hold.
void LetGadgetGo(t_Window* window, const t_gadget* gadget)
{
    // Other parts of the window share the slot.
    const t_Node* held = static_cast<t_Node*>(window->held);
    // The node type tells a gadget from other holders, which are left alone. A gadget must
    // therefore be let go while its type is still NODE_GADGET: once marked as released it is no
    // longer recognised here.
    if (!held || held->type != NODE_GADGET || (gadget && held != gadget))
        return;
    ClearHeldCallback(window);

    // Whatever the drag has done to the pointer.
    UnLockMouseImage();
    UnHideMouse();
    SetMouseDisplayExtra(nullptr, nullptr);
}

// Both are needed: a gadget may still be held after it has lost the current flag, and it then no
// longer counts as down.
bool IsHeldDown(const t_Window* window, const t_gadget* gadget)
{
    return window->held == gadget && (gadget->flags & GADGET_FLAGS_CURRENT);
}
