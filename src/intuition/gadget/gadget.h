// Gadgets: the controls of a window. One init record creates any of them; its type number selects the type's own
// functions, the gadget handler does the rest.
//
//     NewGadget(NewGadgetHandler(window), "OK", {.x = 8, .y = 8, .type = GADGET_TYPE_BUTTON, .base_width = 64,
//                                                .item_code = ITEM_OK, .flags = GADGET_FLAGS_AUTOSIZE});
//
// What every type keeps to:
// - init sets the functions, the type data, the size and, with SetGadgetActionMask, what is reported;
// - display draws inside the screen rectangle; clip, font and style are set;
// - input asks IsKeyMessage first, and answers 0 to a key that it does not use, so that it can move the focus;
// - held state and callback are cleared before a report; after it neither gadget nor window are touched: the report
//   may have closed them. For the same reason free gives the type data back with FreeLater.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/core/types.h"
#include "exec/resource/resource.h"
#include "intuition/window/message.h"

struct T_FONT;
struct t_gadget;
struct t_Menu;
struct T_TEXTURE_BANK;
struct t_Window;

constexpr uint16_t NODE_GADGET = 35;        // also of list entries

enum T_GADGET_TYPE_NUMBER : uint16_t
{
    GADGET_TYPE_BUTTON       = 1,
    GADGET_TYPE_SLIDER       = 2,
    GADGET_TYPE_VU_16        = 3,
    GADGET_TYPE_VU_32        = 4,
    GADGET_TYPE_CHECK_BOX    = 5,
    GADGET_TYPE_DROP_BOX     = 6,
    GADGET_TYPE_TEXT         = 7,
    GADGET_TYPE_LIST_BOX     = 8,
    GADGET_TYPE_GROUP        = 9,
    GADGET_TYPE_STRING       = 10,
    GADGET_TYPE_RADIOBUTTON  = 11,
    GADGET_TYPE_COLOUR_FLAT  = 12,
    GADGET_TYPE_COLOUR_BAR   = 13,
    GADGET_TYPE_COLOUR_BOX   = 14,
    GADGET_TYPE_USER         = 15,
    GADGET_TYPE_TREE         = 16,
    GADGET_TYPE_TEXTURE      = 17,
    GADGET_TYPE_SCROLLBAR    = 18,
    GADGET_TYPE_COMBO        = 19,
    GADGET_TYPE_SAMPLE_GRAPH = 20,
    GADGET_TYPE_SCENE        = 21,
    GADGET_TYPE_TABS         = 22,
    GADGET_TYPE_IMAGE_BUTTON = 23,
    GADGET_TYPE_TEXT_EDITOR  = 24,          // its gadget then reads GADGET_TYPE_STRING
};
constexpr uint32_t GADGET_TYPES = 25;       // entries of the type table, the empty entry 0 included

enum T_GADGET_FLAGS : uint32_t
{
    GADGET_FLAGS_DISABLED      = 0x1,
    GADGET_FLAGS_NO_DISPLAY    = 0x2,
    GADGET_FLAGS_CURRENT       = 0x4,           // has the keyboard, or is held down
    GADGET_FLAGS_REPORT_DRAG   = 0x8,           // reports while held, not only on release
    GADGET_FLAGS_CLIPPED       = 0x10,          // nothing of it is visible
    GADGET_FLAGS_SOLID         = 0x20,          // covers its rectangle: the window draws no background there
    GADGET_FLAGS_PASSIVE       = 0x40,          // never hit, never current
    GADGET_FLAGS_FROM_KEYBOARD = 0x80,          // while a key is handled
    GADGET_FLAGS_CURSOR        = 0x100,         // has a pointer image of its own
    GADGET_FLAGS_AUTOSIZE      = 0x200,         // as large as its text
    GADGET_FLAGS_HORIZONTAL    = 0x400,         // orientation, or a horizontal scroll bar
    GADGET_FLAGS_VERTICAL      = 0x800,
    GADGET_FLAGS_XY            = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_VERTICAL,
    GADGET_FLAGS_LEFT_JUSTIFY  = 0x1000,
    GADGET_FLAGS_RIGHT_JUSTIFY = 0x2000,
    GADGET_FLAGS_HILIGHT       = 0x4000,
    GADGET_FLAGS_BOLD          = 0x8000,        // of a scroll bar: a fixed knob of 16 pixels and no page
    GADGET_FLAGS_ITALICS       = 0x10000,
    GADGET_FLAGS_PUSH          = 0x20000,       // the face moves while it is drawn sunken
    GADGET_FLAGS_NO_BORDER     = 0x40000,       // no focus frame
    GADGET_FLAGS_PUSHED        = 0x80000,       // drawn sunken
    GADGET_FLAGS_ICON          = 0x100000,
    GADGET_FLAGS_ALWAYS_HIT    = 0x200000,      // takes the mouse even when disabled
    GADGET_FLAGS_MOVED         = 0x400000,      // this and the next: marks of the page editor
    GADGET_FLAGS_MARKED        = 0x800000,
    GADGET_FLAGS_SECRET        = 0x1000000,     // every character shows as "*"
    GADGET_FLAGS_FROM_RIGHT    = 0x2000000,     // x counts from the right edge
    GADGET_FLAGS_FROM_BOTTOM   = 0x4000000,     // y counts from the bottom edge
    GADGET_FLAGS_NEVER_CLIP    = 0x8000000,
    GADGET_FLAGS_WAS_MARKED    = 0x10000000,    // before the rubber band
    GADGET_FLAGS_SCALES        = 0x20000000,    // of a sample graph
    GADGET_FLAGS_WRAP          = 0x40000000,    // the focus goes round at the end of a row
    GADGET_FLAGS_BARE          = 0x80000000,    // the window draws no background below it: set with SOLID by each layout
};
constexpr uint32_t GADGET_STYLE_SHIFT = 15;     // (flags >> shift) & 3 is the font style

enum T_GADGET_OPTIONS : uint32_t
{
    GADGET_OPTION_NO_HOVER      = 0x1,
    GADGET_OPTION_WINDOW_RECT   = 0x2,          // placed in the whole window, not in its user area
    GADGET_OPTION_NO_FRAME      = 0x4,
    GADGET_OPTION_NO_NAVIGATION = 0x8,          // keys never move the focus away
    GADGET_OPTION_REPORT_KEYS   = 0x10,         // keys that it does not use go to the window
    GADGET_OPTION_OWN_MENU      = 0x20,         // opens its context menu itself
    GADGET_OPTION_ONLY_TAB      = 0x40,         // of the keys, only Tab moves the focus away
};

constexpr uint16_t REPORT_NOTHING = 0x801B;     // as an init record's action

using t_GadgetFree    = void (*)(t_Window* window, t_gadget* gadget);
using t_GadgetDisplay = void (*)(t_Window* window, t_gadget* gadget);
using t_GadgetInput   = uint32_t (*)(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);    // non-zero: used
using t_GadgetRefresh = void (*)(void* data, t_gadget* gadget);                                     // before drawing

struct t_gadget : t_Node
{
    T_RPOS              rect;           // relative to its area, after anchoring
    T_RPOS              base;           // as asked for
    T_RPOS              screen;         // on the screen; the first collision rectangle
    T_TABLE_OF<T_RPOS*> collision;      // the further ones are the caller's and relative to the first
    STRING              text;           // also the node's name
    STRING              hoverText;
    STRING              secondText;
    t_Menu*             contextMenu;    // opens on a right click; may be null
    T_TEXTURE_BANK*     iconBank;
    T_FONT*             font;           // owned
    t_GadgetFree        free;           // may be null
    t_GadgetDisplay     display;
    t_GadgetInput       input;
    union
    {
        void*       data;           // the type's own record
        intptr_t    value;          // of check boxes and radio buttons
    };
    uintptr_t       userWord;       // the application's own
    uint32_t        tab[2];         // item codes of the previous and next gadget for Tab; 0: list order
    uint32_t        colour[4];      // background, text, selected text, selection
    uint32_t        itemCode;
    uint32_t        flags;          // T_GADGET_FLAGS
    uint32_t        options;        // T_GADGET_OPTIONS
    uint16_t        actionMask;     // T_MOUSE_ACTION bits that are reported
    uint16_t        gadgetType;     // T_GADGET_TYPE_NUMBER; of a user gadget any number
    uint16_t        pointer;        // T_POINTER_IMAGE, with GADGET_FLAGS_CURSOR
    uint16_t        icon;
    uint32_t        soundNumber;
    T_RESOURCE*     soundBank;      // may be null
    uint32_t        secondItemCode; // FindGadgetByItemCode finds it by this one too; 0: none
};

// Zero bytes are a valid start.
struct T_GADGETOBJECTINIT
{
    int16_t         x, y;           // in the user area; from the right or bottom edge with the flags for it
    uint16_t        type;           // T_GADGET_TYPE_NUMBER
    int16_t         base_height;
    int16_t         base_width;
    int16_t         mark_height;    // a slider's knob; the page of a scroll bar
    int16_t         mark_width;
    uint16_t        icon;
    uint16_t        value_count;    // level meters
    uint8_t         cursor;         // T_POINTER_IMAGE, with GADGET_FLAGS_CURSOR
    uint32_t        item_code;
    int32_t         init_val;
    int32_t         min, max;       // max is also a text field's most characters
    int32_t         step;
    uint32_t        flags;          // T_GADGET_FLAGS
    uint16_t        action;         // T_MOUSE_ACTION bits to report; 0: the type's default
    t_Menu*         context_menu;
    T_TEXTURE_BANK* icon_bank;
    uint32_t        tab[2];
    const char*     second_text;
    const char*     hover_text;
    void*           type_data;      // text buffer, colour record, samples ... as the type says
    uint32_t        data_size;      // bytes of that buffer; 0 for a text: 4 a character
    uint32_t        data_type;      // sample graphs: T_SAMPLE_TYPE
    t_GadgetRefresh refresh;        // level meters and sample graphs
    t_GadgetDisplay user_display;   // user gadgets: theirs; others: called beside their own
    uintptr_t       user_word;
    t_List*         entry_list;     // set: creates an entry of this list, not a gadget
    const char*     font;           // null: the gadget font
    const char*     sound_bank;
    uint32_t        bar_colour;     // level meters
    uint32_t        sound_number;
};

// One type: entry GADGET_TYPE_ of _IntBase.gadgetTypes. Only list and drop boxes have entries.
struct T_GADGET_TYPE
{
    t_Node* (*init)(t_gadget* gadget, const T_GADGETOBJECTINIT* init);             // null, or what CreateObject returns instead
    t_Node* (*newEntry)(const T_GADGETOBJECTINIT* init, t_List* entries);
    t_Node* (*entryText)(t_Node* entry, T_TEXTURE_BANK* iconBank, uint16_t icon);
};

void InitGadgetTypes();
void SetGadgetType(uint16_t number, const T_GADGET_TYPE& type);     // for types that live in higher modules

void     SetGadgetColours(t_gadget* gadget, uint32_t background, uint32_t text);
void     SetGadgetActionMask(t_gadget* gadget, const T_GADGETOBJECTINIT* init, uint16_t defaultMask);
void     SetGadgetText(t_gadget* gadget, const char* text);
void     PlayGadgetSound(t_gadget* gadget, uint32_t number);

// --- Reports: to the window's message function, or to that of the tab page that holds the gadget
uint32_t ReportGadgetAction(t_Window* window, t_gadget* gadget, uint16_t action);                   // if the action mask has it
uint32_t SendGadgetMessage(t_Window* window, t_gadget* gadget, uint32_t message);                  // whatever the mask says
uint32_t ReportGadgetKey(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message);          // with GADGET_OPTION_REPORT_KEYS

// --- Held gadgets: while a button or the space bar is down, the callback runs once a display pass
void HoldGadget(t_Window* window, t_gadget* gadget, void (*callback)(t_Window* window, void* gadget));
void LetGadgetGo(t_Window* window, const t_gadget* gadget);     // does nothing when another one is held; null: whichever it is
bool IsHeldDown(const t_Window* window, const t_gadget* gadget);    // held, with the pointer on it: drawn pressed
