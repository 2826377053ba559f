// The colour selector: edits a colour of its caller by channels, on a bar and a box, by picking it from the screen or by
// dropping one on it.
//
// The owner hears, with the id as item code and the T_COLOUR_HANDLER as data: ACT_REQUESTER_PREVIEW on every change,
// ACT_REQUESTER_SELECT when a change is complete, and at last one of ACT_REQUESTER_OK, _CANCEL and _TERMINATE. After a
// cancel the colour is what it was at the start. While it is another one, the selector's window counts as modified.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "intuition/gadget/colour_gadget.h"
#include "intuition/menu/menu.h"
#include "picasso/raster/colour.h"

struct t_Window;

struct T_COLOURSEL_INIT
{
    t_Window*   owner;
    T_RGBA*     colour;             // the caller's, as the next one: both must outlive the selector
    T_HSIA*     hsi;                // the same colour
    uint16_t    channel;            // T_COLOUR_CHANNEL: that of the bar, which the box keeps fixed
    uint32_t    id;                 // item code of every requester message
    const char* title;
    void*       data;               // the caller's own
};

constexpr uint32_t COLOUR_TEXTS     = 7;        // the six channels and the opacity in percent
constexpr uint32_t COLOUR_TEXT_SIZE = 32;       // bytes

struct T_COLOUR_HANDLER : t_Handler             // "ColourSel" among the window's parts; the user data is the caller's own
{
    T_RGBA*   colour;
    T_HSIA*   hsi;
    T_RGBA    savedColour;                      // as it was at the start
    T_HSIA    savedHsi;
    T_RGBA    reported;                         // what the owner knows
    uint16_t  channel;                          // T_COLOUR_CHANNEL
    bool      isTornOff;                        // it has one gadget, torn off from a selector
    uint32_t  id;
    t_Window* owner;
    t_Window* window;
    t_Menu    barMenu;                          // "Mode"
    t_Menu    boxMenu;                          // "Mode 1"
    t_Menu    fieldMenu;                        // "Mode 2"
    char      texts[COLOUR_TEXTS][COLOUR_TEXT_SIZE];
};

// Null when the owner already has one of that title for that colour: it then comes to the front.
t_Window* AddColourSelector(const T_COLOURSEL_INIT* init);

// Answers those selectors in the window, and in its children, that show another colour than at the start: with "Ok". For whoever
// is about to save, or to ask whether there is anything to save.
void TakeShownColours(t_Window* window);

void SetColourHandlerColour(T_COLOUR_HANDLER* handler, T_RGBA* colour, T_HSIA* hsi);       // edits another colour from now on
void SetColourChannel(T_COLOUR_HANDLER* handler, uint16_t channel);
void UpdateColourStrings(T_COLOUR_HANDLER* handler);        // runs in every display pass; leaves the field that is being typed in alone
