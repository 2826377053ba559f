// Message boxes: an icon, a text, buttons and up to two text fields. The answer goes to the parent as a requester
// message and stays in _IntBase.messageBoxResult.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/text.h"

struct t_Window;
struct T_FONT;
struct T_TEXTURE_BANK;

// The buttons, from left to right.
enum T_MESSAGE_BOX_TYPE : uint32_t
{
    BOX_OK                 = 0,
    BOX_OK_CANCEL          = 1,
    BOX_ABORT_RETRY_IGNORE = 2,
    BOX_YES_NO_CANCEL      = 3,
    BOX_YES_NO             = 4,
    BOX_RETRY_CANCEL       = 5,
    BOX_YES_NO_OTHER       = 6,         // as BOX_YES_NO_CANCEL with another text for cancel
    BOX_TWO_FIELDS         = 7,         // two text fields, the second one hidden, then OK and Cancel
    BOX_ONE_FIELD          = 8,
    BOX_TYPE               = 0xF,

    BOX_ICON_ERROR         = 0x00,
    BOX_ICON_QUESTION      = 0x20,
    BOX_ICON_WARNING       = 0x30,
    BOX_ICON_INFORMATION   = 0x40,
    BOX_ICON               = 0xF0,

    BOX_DEFAULT_1          = 0x100,     // the current gadget: fields first, then buttons from the right
    BOX_DEFAULT_2          = 0x200,
    BOX_DEFAULT_3          = 0x300,
    BOX_DEFAULT            = 0xF00,

    BOX_MODAL              = 0x1000,
    BOX_FREESTANDING       = 0x2000,
    BOX_WIDE               = 0x4000,
    BOX_KEEPS_KEYS         = 0x8000,    // until it is answered, also when a game below it opens its next page
};

struct T_MESSAGE_BOX_FIELD
{
    char*    text;                      // the caller's buffer
    uint32_t maxCharacters;
    uint32_t size;                      // bytes of the buffer; 0: 4 a character
};

struct T_MESSAGE_BOX : t_Handler        // "MsgBox" among the window's parts
{
    STRING              text;
    T_TEXTURE_BANK*     iconBank;
    T_FONT*             font;
    int16_t             textX, textY;
    uint16_t            icon;
    uint32_t            textColour;
    T_MESSAGE_BOX_FIELD fields[2];
};

// Null without a parent, and when a box of that title is open: that one then comes to the front.
t_Window* NewMsgBoxEx(t_Window* parent, const char* title, const char* text, uint32_t flags, uint32_t id,
                      const T_MESSAGE_BOX_FIELD* field1, const T_MESSAGE_BOX_FIELD* field2, T_FONT* font);
t_Window* NewMsgBox(t_Window* parent, const char* title, const char* text, uint32_t flags, uint32_t id, T_FONT* font = nullptr);

void SetMessageBoxIcon(t_Window* box, T_TEXTURE_BANK* iconBank, uint16_t icon);
void SetMessageBoxTextPos(t_Window* box, int16_t x, int16_t y);
void SetMessageBoxTextColour(t_Window* box, uint32_t colour);
