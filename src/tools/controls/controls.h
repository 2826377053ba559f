// The usual controls of an editing window, each in one call. What a control shows is set apart from making it, so that
// one function can bring a whole window up to date.
#pragma once

#include <span>

#include "intuition/gadget/list_box.h"
#include "picasso/raster/colour.h"
#include "tools/frame/tool_window.h"

using T_TEXTS = std::initializer_list<const char*>;

// A control that has nothing to set.
struct T_FIXED_CONTROL
{
    uint16_t    type;       // T_GADGET_TYPE_NUMBER. All but texts and groups are made disabled
    const char* text;
    T_RPOS      area;
    uint32_t    item = 0;
};

void      AddFixedControls(cToolWindow& window, std::span<const T_FIXED_CONTROL> controls);
t_gadget* AddLabel(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area);
t_gadget* AddButton(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area);
t_gadget* AddIconButton(cToolWindow& window, const char* hint, uint32_t item, const T_RPOS& area, uint16_t icon, uint32_t flags = 0);
t_gadget* AddCheckBox(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area, bool checked = false);
void      AddRadioButtons(cToolWindow& window, T_TEXTS texts, uint32_t item, const T_RPOS& first);     // its height is their distance
t_gadget* AddSlider(cToolWindow& window, const char* hint, uint32_t item, const T_RPOS& area, int32_t min, int32_t max, int32_t step = 1);
t_gadget* AddTextField(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, std::span<char> text);
t_gadget* AddDropBox(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, T_TEXTS choices);
void      AddChoice(cToolWindow& window, t_gadget* dropBox, const char* text);
t_gadget* AddListBox(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, uint16_t flags = 0);     // T_LIST_BOX_FLAGS

// The icon is one of the window's bank; without one the text stands at the edge.
T_LISTBOX_ENTRY* AddListLine(cToolWindow& window, t_gadget* list, const char* text, uint16_t icon = NO_ICON, const void* data = nullptr);

// --- What they show
void     SetEnabled(t_gadget* gadget, bool enabled);
void     SetPressed(t_gadget* button, bool pressed);
void     SetMarked(T_LISTBOX_ENTRY* entry, bool marked);
void     SetSlider(t_gadget* slider, float position);                   // the nearest one in its range
void     SetFieldText(std::span<char> field, const std::string& text);
void     ChooseRadioButton(cToolWindow& window, uint32_t item, uint32_t number);       // from 0
uint32_t ChoiceOf(const t_gadget* gadget);                              // of a chosen radio button or a drop box, from 0

// --- Selectors that a window has opened, by their ids
t_Window* FindRequester(const t_Window* owner, uint32_t id);
void      CancelRequester(const t_Window* owner, uint32_t id);      // as its button does: the owner hears of it

constexpr uint32_t IDCMP_SELECTORS = IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW | IDCMP_REQUESTER_TERMINATE;

constexpr bool IsSelectorMessage(uint32_t message)
{
    return message >= ACT_LOOSE_CONTEXT && (MaskOf(message) & IDCMP_SELECTORS) != 0;
}

// A colour as swatches and the colour selector edit it. Both keep pointers: it must not move.
struct T_EDITED_COLOUR
{
    T_RGBA rgb = {};
    T_HSIA hsi = {};

    void     Set(const T_RGBA& colour);
    void     Set(uint32_t colour);
    uint32_t Packed() const { return GetConstantTRGBA(&rgb); }

    // A swatch reports a click, a right click, and ACT_LMOUSE_DROP once another one was dropped on it.
    t_gadget* AddSwatch(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area);
    t_Window* OpenSelector(const cToolWindow& owner, uint32_t id, const char* title);      // null when it is open already
};

// All of the window's, before they are added in another font.
void RemoveControls(const cToolWindow& window);

// For a window that opens too small for its work: as far as the screen allows, and moved to stay on it.
void GrowToAtLeast(const cToolWindow& window, int32_t width, int32_t height);
