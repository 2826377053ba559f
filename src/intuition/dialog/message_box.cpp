/*
 * Builds a question window on top of a requester. NewMsgBoxEx looks up the type's buttons and
 * fields in LAYOUTS, opens the requester with a width from PlaceBox and then adds text, fields and
 * buttons. Only then is the height known, so FitBoxHeight resizes the window before tab order and
 * default gadget are chosen. Icon and text are not gadgets but one handler among the window's
 * parts, which the SetMessageBox functions find by its name. Answers arrive in BoxMessage, which
 * stores them in _IntBase.messageBoxResult, a single value that the boxes share.
 */
#include "intuition/dialog/message_box.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "intuition/dialog/requester.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

constexpr const char* PART_NAME = "MsgBox";

// The icon covers 8 to 40 in both directions, so a text at 48 leaves another 8 free beside it.
constexpr int16_t ICON_PLACE   = 8;         // from the user area's corner
constexpr int32_t ICON_SIZE    = 32;
constexpr int16_t TEXT_X       = 48;
constexpr int16_t TEXT_MARGIN  = 16;        // right of the text
constexpr int32_t BUTTON_WIDTH = 64;
constexpr int16_t BUTTON_GAP   = 4;
constexpr int32_t FIELD_GAP    = 6;

constexpr uint32_t DEFAULT_SHIFT = 8;
// Shifted down by 12, BOX_MODAL and BOX_FREESTANDING become 1 and 2 in the requester's options.
// The mask cuts off BOX_WIDE and BOX_KEEPS_KEYS, which only concern the box itself.
constexpr uint32_t OPTION_SHIFT  = 12;
constexpr uint32_t OPTION_MASK   = 3;

// --- Buttons and fields

namespace
{
// The item decides what the requester makes of a click; the text is only the label. Text 0 is a
// real label, so an unused entry is known by its item 0.
struct T_BOX_BUTTON
{
    uint32_t item;
    uint32_t text;                  // of the catalog "MsgBox"
};

// Buttons must stand without a gap: AddButtons stops at the first item 0, while WidthOfButtons
// would still count one behind it.
struct T_BOX_LAYOUT
{
    T_BOX_BUTTON buttons[3];        // from the right; item 0 ends them
    T_BOX_BUTTON fields[2];
};

constexpr uint32_t TEXT_CANCEL = 1;

constexpr T_BOX_BUTTON BUTTON_OK     = {REQUESTER_ITEM_OK, 0};
constexpr T_BOX_BUTTON BUTTON_CANCEL = {REQUESTER_ITEM_CANCEL, TEXT_CANCEL};
// Yes shares its item with OK, and No shares its item with Abort. The owner therefore gets the
// same messages for both kinds of box and tells its questions apart by the id.
constexpr T_BOX_BUTTON BUTTON_YES    = {REQUESTER_ITEM_OK, 5};
constexpr T_BOX_BUTTON BUTTON_NO     = {REQUESTER_ITEM_ABORT, 6};
constexpr T_BOX_BUTTON BUTTON_RETRY  = {REQUESTER_ITEM_RETRY, 3};

constexpr T_BOX_BUTTON FIELD_USER     = {REQUESTER_ITEM_FIELD1, 8};
constexpr T_BOX_BUTTON FIELD_PASSWORD = {REQUESTER_ITEM_FIELD2, 9};

// Indexed by the BOX_TYPE value, so the order must follow the enum. Type 4, BOX_YES_NO, lists No
// first, which puts it at the right edge with Yes to its left.
constexpr T_BOX_LAYOUT LAYOUTS[] = {
    {{BUTTON_OK}, {}},
    {{BUTTON_CANCEL, BUTTON_OK}, {}},
    {{{REQUESTER_ITEM_IGNORE, 4}, BUTTON_RETRY, {REQUESTER_ITEM_ABORT, 2}}, {}},
    {{BUTTON_CANCEL, BUTTON_NO, BUTTON_YES}, {}},
    {{BUTTON_NO, BUTTON_YES}, {}},
    {{BUTTON_CANCEL, BUTTON_RETRY}, {}},
    {{{REQUESTER_ITEM_CANCEL, 7}, BUTTON_NO, BUTTON_YES}, {}},
    {{BUTTON_CANCEL, BUTTON_OK}, {FIELD_USER, FIELD_PASSWORD}},
    {{BUTTON_CANCEL, BUTTON_OK}, {FIELD_PASSWORD}},
};
}

// A number without a text gives an empty string instead of null, so measuring and making gadgets
// can go on. Such a button still gets the least width.
static const char* BoxText(uint32_t number)
{
    const char* text = GetFieldInMText(&_IntBase.messageBoxTexts, number);
    return text ? text : "";
}

// BOX_TYPE lets 0 to 15 through, but the table ends at 8; higher types get a box without buttons
// and fields. NOTHING is static because a reference to it is returned.
static const T_BOX_LAYOUT& LayoutOf(uint32_t flags)
{
    static constexpr T_BOX_LAYOUT NOTHING{};
    const uint32_t type = flags & BOX_TYPE;
    return type < std::size(LAYOUTS) ? LAYOUTS[type] : NOTHING;
}

// --- The part that draws icon and text

static void DrawMessage(t_Handler* part)
{
    const T_MESSAGE_BOX* box  = static_cast<T_MESSAGE_BOX*>(part);
    const T_RPOS&        user = WindowOf(box)->user;
    // A text that is too long, or was moved by SetMessageBoxTextPos, must not run over the border.
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    if (box->iconBank)
        DrawImage(box->iconBank, box->icon, static_cast<float>(user.x + ICON_PLACE), static_cast<float>(user.y + ICON_PLACE));
    _FontBase.activeFont = box->font;
    SetFontStyle(0);
    SetConsoleColour(box->textColour);
    // In a user area 300 wide with textX 48 the lines are 300 - 48 - 16 = 236 wide. TextBottom has
    // to measure with the same width, or the lines would break elsewhere and the height would not
    // fit.
    PrintBlock(TextOf(box->text), user.x + box->textX, user.y + box->textY, user.w - box->textX - TEXT_MARGIN, false);
}

// The string belongs to the part and goes with it. Font and icon bank are borrowed and are not
// freed here.
static uintptr_t MessagePartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS*)
{
    if (command == HANDLER_KILL)
        FreeString(&static_cast<T_MESSAGE_BOX*>(part)->text);
    return 0;
}

// Null for a window without such a part; the setters then do nothing.
static T_MESSAGE_BOX* FindMessagePart(t_Window* window)
{
    return static_cast<T_MESSAGE_BOX*>(FindNode(window->parts.head, PART_NAME));
}

// A null bank takes the icon away, and the text keeps its place.
void SetMessageBoxIcon(t_Window* window, T_TEXTURE_BANK* iconBank, uint16_t icon)
{
    if (T_MESSAGE_BOX* box = FindMessagePart(window))
    {
        box->iconBank = iconBank;
        box->icon     = icon;
    }
}

// Moves the text only. The box was fitted to a text at 48, 8 and is not fitted again, so a larger
// x makes the lines narrower and may need more height than there is.
void SetMessageBoxTextPos(t_Window* window, int16_t x, int16_t y)
{
    if (T_MESSAGE_BOX* box = FindMessagePart(window))
    {
        box->textX = x;
        box->textY = y;
    }
}

void SetMessageBoxTextColour(t_Window* window, uint32_t colour)
{
    if (T_MESSAGE_BOX* box = FindMessagePart(window))
        box->textColour = colour;
}

// The result is an image number in the icon bank of the preferences. BOX_OK_CANCEL with
// BOX_ICON_WARNING is 0x31, which the mask turns into 0x30 and so image 1. Flags without an icon
// end at image 0, as BOX_ICON_ERROR does.
static uint16_t IconOf(uint32_t flags)
{
    switch (flags & BOX_ICON)
    {
    case BOX_ICON_QUESTION:    return 4;
    case BOX_ICON_WARNING:     return 1;
    case BOX_ICON_INFORMATION: return 3;
    default:                   return 0;
    }
}

// If the part cannot be made, the box still opens with its fields and buttons, but without icon
// and text.
static void AddMessagePart(t_Window* window, const char* text, uint32_t flags, T_FONT* font)
{
    T_MESSAGE_BOX* box = static_cast<T_MESSAGE_BOX*>(
        NewHandler(&window->parts, MessagePartCommand, DrawMessage, PART_NAME, 0, sizeof(T_MESSAGE_BOX), window));
    if (!box)
        return;
    AllocString(&box->text, text);
    box->font       = font;
    box->iconBank   = _IntBase.prefs.iconBank;
    box->icon       = IconOf(flags);
    box->textX      = TEXT_X;
    box->textY      = ICON_PLACE;
    box->textColour = SchemeColour(COLOUR_WORK_TEXT);
}

// --- Answers

static uint32_t BoxMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    // Escape is answered here and not by the requester's own translation, so the owner's mark and
    // the result are set by hand. Both come before the close, which gives up the requester. The
    // owner may be null because it can close before its box.
    if (message == ACT_KEY && item == KEY_ESCAPE)
    {
        T_REQUESTER* requester = static_cast<T_REQUESTER*>(window->userData);
        if (requester->owner)
            requester->owner->state |= WINDOW_CANCELLED;
        _IntBase.messageBoxResult = ACT_REQUESTER_CANCEL;
        CloseRequesterWindow(window);
        return 1;
    }
    if (message == ACT_LOOSE_CONTEXT)       // heard only with BOX_KEEPS_KEYS
        return SetActiveWindow1(window);
    // For OK and Abort the requester tells the owner before this callback, so the result is not
    // yet stored while the owner handles that message.
    if (message >= ACT_REQUESTER_OK && message <= ACT_REQUESTER_TERMINATE)
        _IntBase.messageBoxResult = message;
    return 0;
}

// --- Opening

static int32_t WidthOfText(uint32_t number)
{
    return GetFontStringWidth(_IntBase.prefs.gadgetFont, BoxText(number));
}

// Reckons the width before there are gadgets: 64 for a short text, otherwise text plus font height
// plus 4. Two short buttons need 4 + 68 + 68 = 140.
static int32_t WidthOfButtons(const T_BOX_LAYOUT& layout)
{
    const int32_t f     = GetFontHeight(_IntBase.prefs.gadgetFont);
    int32_t       width = BUTTON_GAP;
    for (const T_BOX_BUTTON& button : layout.buttons)
        if (button.item != 0)
            width += std::max(BUTTON_WIDTH, WidthOfText(button.text) + f + 4) + BUTTON_GAP;
    return width;
}

static int32_t WidthOfLabels(const T_BOX_LAYOUT& layout)
{
    int32_t width = 0;
    for (const T_BOX_BUTTON& field : layout.fields)
        if (field.item != 0)
            width = std::max(width, WidthOfText(field.text));
    return width;
}

// With labels 60 wide this is 48 + 60 + 6 + 128 + 8 = 250. A layout without labels asks for
// nothing.
static int32_t WidthOfFields(const T_BOX_LAYOUT& layout)
{
    constexpr int32_t FIELD_WIDTH = 128;        // at least
    const int32_t     labels      = WidthOfLabels(layout);
    return labels == 0 ? 0 : TEXT_X + labels + FIELD_GAP + FIELD_WIDTH + ICON_PLACE;
}

// As wide as the text asks for, but all buttons and fields fit. The height follows from what the box then holds.
static T_RPOS PlaceBox(uint32_t flags)
{
    const T_BOX_LAYOUT& layout = LayoutOf(flags);
    // On a screen 1920 wide this starts with 320, or 640 with BOX_WIDE, before the font adjusts
    // it.
    int16_t             width  = static_cast<int16_t>(ScreenMaxX / (flags & BOX_WIDE ? 3 : 6));
    int16_t             height = 0;
    AdjustSizeFromFont(&width, &height, _IntBase.prefs.gadgetFont);
    const int32_t needed = std::max(WidthOfButtons(layout), WidthOfFields(layout)) + 2 * _IntBase.prefs.borderWidth;
    width                = static_cast<int16_t>(std::max<int32_t>(width, needed));
    // The top edge lies at the middle of the screen for now; FitBoxHeight centres the box once its
    // height is known.
    return {static_cast<int16_t>(ScreenMaxX / 2 - width / 2), static_cast<int16_t>(ScreenMaxY / 2), width, height};
}

static int32_t TextBottom(const t_Window* window, const char* text, const T_FONT* font)
{
    int16_t size[2];
    GetFormatStringDimensions(text, size, window->user.w - TEXT_X - TEXT_MARGIN, font);
    return ICON_PLACE + size[1];
}

// Each field below the text, with its label on the left. The result is where they end.
static int32_t AddFields(t_Window* window, const T_BOX_LAYOUT& layout, const T_MESSAGE_BOX_FIELD* const fields[2], int32_t y)
{
    t_Gaget_Handler* handler = FindGadgetHandler(window);
    // Fields start behind the widest label, so they line up below each other.
    const int32_t    x       = TEXT_X + WidthOfLabels(layout) + FIELD_GAP;
    for (uint32_t i = 0; i < std::size(layout.fields); ++i)
    {
        // A field needs a place in the layout and a description from the caller. BOX_ONE_FIELD
        // takes field1, though its item is REQUESTER_ITEM_FIELD2 and its text is therefore secret.
        if (layout.fields[i].item == 0 || !fields[i])
            continue;
        const char* label = BoxText(layout.fields[i].text);
        NewGadget(handler, label, {.x = TEXT_X, .y = static_cast<int16_t>(y + FIELD_GAP + 1), .type = GADGET_TYPE_TEXT});

        const uint32_t  secret = layout.fields[i].item == REQUESTER_ITEM_FIELD2 ? GADGET_FLAGS_SECRET : 0u;
        const t_gadget* gadget = NewGadget(handler, "",
                                           {.x = static_cast<int16_t>(x), .y = static_cast<int16_t>(y + FIELD_GAP),
                                            .type = GADGET_TYPE_STRING,
                                            .base_width = static_cast<int16_t>(window->user.w - x - ICON_PLACE),
                                            .item_code = layout.fields[i].item,
                                            .max = static_cast<int32_t>(fields[i]->maxCharacters), .flags = secret,
                                            .type_data = fields[i]->text,
                                            .data_size = fields[i]->size});
        y += (gadget ? gadget->rect.h : 0) + FIELD_GAP;
    }
    return y;
}

// The result is how much room they take at the bottom.
static int32_t AddButtons(t_Window* window, const T_BOX_LAYOUT& layout)
{
    t_Gaget_Handler* handler = FindGadgetHandler(window);
    // x is a distance from the right edge. It grows by the width the gadget really got, since a
    // long label can make it wider than BUTTON_WIDTH.
    int16_t          x       = BUTTON_GAP;
    int32_t          room    = 0;
    for (const T_BOX_BUTTON& button : layout.buttons)
    {
        if (button.item == 0)
            break;
        const t_gadget* gadget = NewGadget(handler, BoxText(button.text),
                                           {.x = x, .y = BUTTON_GAP, .type = GADGET_TYPE_BUTTON, .base_width = BUTTON_WIDTH,
                                            .item_code = button.item,
                                            .flags = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM});
        if (!gadget)
            continue;
        x += static_cast<int16_t>(gadget->rect.w + BUTTON_GAP);
        room = std::max(room, gadget->rect.h + 2 * BUTTON_GAP);
    }
    return room;
}

// Tab goes through the fields, then through the buttons from the left, though these were added from the right.
static void SetTabOrder(t_Window* window, const T_BOX_LAYOUT& layout)
{
    // Parts whose gadget was not made are left out, so that no link leads to a missing one.
    std::vector<t_gadget*> order;
    const auto             add = [&](const T_BOX_BUTTON& part)
    {
        if (t_gadget* gadget = part.item != 0 ? FindGadgetByItemCode(window, part.item) : nullptr)
            order.push_back(gadget);
    };
    std::ranges::for_each(layout.fields, add);
    std::for_each(std::rbegin(layout.buttons), std::rend(layout.buttons), add);

    // Starting with the last gadget as the previous one closes the ring. For Yes, No and Cancel,
    // tab[1] leads from Yes to No to Cancel and back to Yes, and tab[0] the other way. A single
    // gadget links to itself.
    for (t_gadget* previous = order.empty() ? nullptr : order.back(); t_gadget* gadget : order)
    {
        previous->tab[1] = gadget->itemCode;
        gadget->tab[0]   = previous->itemCode;
        previous         = gadget;
    }
}

// Centred, as high as its contents.
static void FitBoxHeight(t_Window* window, int32_t userHeight)
{
    // The frame keeps its height: with a window of 100, a user area of 70 and contents of 90, the
    // new height is 90 + 100 - 70 = 120. Width and x stay as PlaceBox chose them.
    T_RPOS rect = window->rect;
    rect.h      = static_cast<int16_t>(userHeight + window->rect.h - window->user.h);
    rect.y      = static_cast<int16_t>(ScreenMaxY / 2 - rect.h / 2);
    ResizeWindow(window, &rect);
}

static void ActivateField(t_Window* window, uint32_t item)
{
    if (t_gadget* field = SetCurrentGadget(window, FindGadgetByItemCode(window, item)))
        ActivateStringGadget(window, field);
}

// Fields win over BOX_DEFAULT. The number counts from 1 and 0 means none was given, so
// BOX_DEFAULT_2 is index 1, which is Yes in a BOX_YES_NO box. Without a number the OK item is
// taken; layouts that lack one get no choice here.
static void ChooseDefaultGadget(t_Window* window, uint32_t flags)
{
    const uint32_t type = flags & BOX_TYPE;
    if (type == BOX_TWO_FIELDS || type == BOX_ONE_FIELD)
        ActivateField(window, type == BOX_TWO_FIELDS ? REQUESTER_ITEM_FIELD1 : REQUESTER_ITEM_FIELD2);
    else if (const uint32_t number = (flags & BOX_DEFAULT) >> DEFAULT_SHIFT)
        SetCurrentGadgetI(window, number - 1);
    else if (t_gadget* yes = FindGadgetByItemCode(window, REQUESTER_ITEM_OK))
        SetCurrentGadget(window, yes);
}

// The whole chain is shown, because a parent made visible inside a hidden window would still not
// show the question.
static void ShowWithAncestors(t_Window* window)
{
    for (; window; window = window->parent)
        window->state &= ~uint32_t{WINDOW_HIDDEN};
}

t_Window* NewMsgBoxEx(t_Window* parent, const char* title, const char* text, uint32_t flags, uint32_t id,
                      const T_MESSAGE_BOX_FIELD* field1, const T_MESSAGE_BOX_FIELD* field2, T_FONT* font)
{
    // IDCMP_REQUESTER_TERMINATE is left out on purpose of the result: with it, the requester would
    // send a last terminate message on closing, and BoxMessage would overwrite the stored answer.
    constexpr uint32_t LISTENS = IDCMP_KEY | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_ABORT;

    if (!parent)
        return nullptr;
    ShowWithAncestors(parent);
    // A freestanding box is looked for by title among the windows at large, others only among the
    // parent's children, so two parents may each have a box of the same title.
    if (t_Window* old = flags & BOX_FREESTANDING ? IFindWindow(title) : FindWindowInList(&parent->children, title))
    {
        ISetActiveWindow(old);
        return nullptr;
    }

    if (!font)
        font = _IntBase.prefs.gadgetFont;
    // Cleared before opening, so that the answer to an earlier box is not taken for this one's.
    _IntBase.messageBoxResult = 0;
    const T_REQUESTER_INIT init = {.owner = parent, .rect = PlaceBox(flags), .windowFlags = WF_MOVE | WF_TITLE | WF_CLOSE,
                                   .id = id, .name = title, .callback = BoxMessage,
                                   .callbackMask = flags & BOX_KEEPS_KEYS ? LISTENS | IDCMP_LOOSE_CONTEXT : LISTENS,
                                   .options = flags >> OPTION_SHIFT & OPTION_MASK};
    const T_REQUESTER* requester = NewRequesterWindow(&init);
    if (!requester)
        return nullptr;

    t_Window*                  window    = requester->window;
    const T_BOX_LAYOUT&        layout    = LayoutOf(flags);
    const T_MESSAGE_BOX_FIELD* fields[2] = {field1, field2};
    AddMessagePart(window, text, flags, font);
    // The icon sets the least height. A text 16 high ends at 24, but the contents end at 8 + 32 =
    // 40; with buttons 20 high, which take 28, the user area becomes 40 + 8 + 28 = 76.
    const int32_t bottom = std::max(AddFields(window, layout, fields, TextBottom(window, text, font)), ICON_PLACE + ICON_SIZE);
    FitBoxHeight(window, bottom + ICON_PLACE + AddButtons(window, layout));
    SetTabOrder(window, layout);
    ChooseDefaultGadget(window, flags);
    return window;
}

// Without field descriptions AddFields makes no fields, whatever the type.
t_Window* NewMsgBox(t_Window* parent, const char* title, const char* text, uint32_t flags, uint32_t id, T_FONT* font)
{
    return NewMsgBoxEx(parent, title, text, flags, id, nullptr, nullptr, font);
}
