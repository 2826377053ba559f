// What the colour selector's gadgets and its messages share.
#pragma once

#include "intuition/selectors/colour_selector.h"

enum T_COLOUR_ITEM : uint32_t
{
    COLOUR_ITEM_DETACH        = 0x8007,
    COLOUR_ITEM_FIRST_VALUE   = 0x9001,     // to 0x9006: the channels' fields
    COLOUR_ITEM_LAST_VALUE    = 0x9006,
    COLOUR_ITEM_SWATCH        = 0x9007,     // the colour of the start: brings it back
    COLOUR_ITEM_FIELD         = 0x9008,     // the colour as it is now
    COLOUR_ITEM_BAR           = 0x9009,
    COLOUR_ITEM_BOX           = 0x900A,
    COLOUR_ITEM_VERTICAL      = 0x900B,
    COLOUR_ITEM_HORIZONTAL    = 0x900C,
    COLOUR_ITEM_PICK          = 0x900D,
    COLOUR_ITEM_SLIDER        = 0x900E,
    COLOUR_ITEM_OPACITY       = 0x900F,
    COLOUR_ITEM_CHANNEL       = 0x9020,     // radio buttons
    COLOUR_ITEM_FIRST_CHANNEL = 0x9040,     // to 0x9045: their menu entries
    COLOUR_ITEM_LAST_CHANNEL  = 0x9045,
};

constexpr uint32_t COLOUR_CHANNELS = 6;
constexpr uint32_t OPACITY_TEXT    = 6;     // among the texts

void    BuildColourMenus(T_COLOUR_HANDLER* handler);
void    FreeColourMenus(T_COLOUR_HANDLER* handler);
void    BuildColourSelectorGadgets(T_COLOUR_HANDLER* handler);     // and makes the window as large as they ask for
void    BindColourGadgets(T_COLOUR_HANDLER* handler);              // to what the handler edits, in its channel
int32_t ShownColourValue(const T_COLOUR_HANDLER* handler, uint32_t text);
void    WriteColourString(T_COLOUR_HANDLER* handler, uint32_t text);
