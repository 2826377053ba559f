// The colour selector: opening it, what its user does, what its owner is told.
#include "intuition/selectors/colour_selector.h"

#include <algorithm>
#include <cstring>

#include "exec/Platform/task.h"
#include "exec/core/log.h"
#include "intuition/dialog/requester.h"
#include "intuition/gadget/check_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/slider.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/selectors/colour_picker.h"
#include "intuition/selectors/colour_selector_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/raster/colour.h"

// Declared ahead because ColourHandlerOf recognises a colour selector by the address of this
// function.
static uint32_t ColourSelectorCallback(t_Window* window, uint32_t item, uint32_t message, void* data);

// Null for a window without a requester and for one whose requester has another callback, so it
// can be asked about any child of an owner. Torn-off windows share the callback and have a handler
// of their own, so they are found as well.
static T_COLOUR_HANDLER* ColourHandlerOf(const t_Window* window)
{
    const T_REQUESTER* requester = RequesterOf(window);
    return requester && requester->callback == ColourSelectorCallback ? static_cast<T_COLOUR_HANDLER*>(requester->data) : nullptr;
}

// --- What the owner is told

static void TellOwner(T_COLOUR_HANDLER* handler, uint32_t message)
{
    // The owner can be closed before the selector is, so it is checked before each message.
    if (IsWindowOpen(handler->owner))
        SendWindowMessage(handler->owner, handler->id, message, handler);
}

static bool HasNewColour(const T_COLOUR_HANDLER* handler)
{
    // Compares red, green, blue and alpha bit by bit. The HSI form isn't looked at: a hue that
    // moves without changing the RGB values is no new colour.
    return memcmp(handler->colour, &handler->savedColour, sizeof(T_RGBA)) != 0;
}

// The owner may close the selector. A drag reports in every display pass, also while the pointer rests.
static void NotifyColourChange(T_COLOUR_HANDLER* handler, uint32_t message)
{
    // Whatever isn't ACT_LMOUSE_DOWN ends a change. Such a message gets through even with an
    // unchanged colour, so a drag that has already reported its last colour still ends in
    // ACT_REQUESTER_SELECT.
    const bool isComplete = message != ACT_LMOUSE_DOWN;
    if (!isComplete && memcmp(&handler->reported, handler->colour, sizeof(T_RGBA)) == 0)
        return;
    // This and the window's flag are settled before the owner is told, so that it finds them up to
    // date when it reacts.
    handler->reported = *handler->colour;
    SetFlagsFromCondition(&handler->window->state, HasNewColour(handler), WINDOW_MODIFIED);
    TellOwner(handler, ACT_REQUESTER_PREVIEW);
    if (isComplete && IsWindowOpen(handler->window))
        TellOwner(handler, ACT_REQUESTER_SELECT);
}

// --- Changing the colour

static void TakeColour(T_COLOUR_HANDLER* handler, const T_RGBA& colour)
{
    // Alpha is left out on purpose: a picked colour comes as opaque and a dropped one has its own
    // alpha, and neither may replace the opacity that is set here.
    handler->colour->r = colour.r;
    handler->colour->g = colour.g;
    handler->colour->b = colour.b;
    RGBToHSI(handler->colour, handler->hsi);
}

static void SaveColour(T_COLOUR_HANDLER* handler)
{
    // The owner supplied this colour and knows it already. With it in reported, a press that
    // hasn't changed anything yet sends no preview.
    handler->savedColour = handler->reported = *handler->colour;
    handler->savedHsi                        = *handler->hsi;
}

// Writes through the caller's pointers, so the caller's own colour goes back too. In a torn-off
// window the saved colour is that of the moment of tearing off, not that of the selector's start.
static void RestoreColour(const T_COLOUR_HANDLER* handler)
{
    *handler->colour = handler->savedColour;
    *handler->hsi    = handler->savedHsi;
}

static void SetOpacity(const T_COLOUR_HANDLER* handler, float alpha)
{
    // Both forms hold an alpha; they are set together so that they can't disagree.
    handler->colour->a = handler->hsi->alpha = alpha;
}

// A number typed into a field; out of range it counts as the nearest value. The text it has already changes nothing:
// it may be rounded.
static void TakeTypedValue(T_COLOUR_HANDLER* handler, uint32_t text)
{
    // In the order of the texts: red, green, blue, hue in degrees, saturation, intensity, opacity
    // in percent.
    constexpr int32_t HIGHEST[COLOUR_TEXTS] = {255, 255, 255, 359, 255, 255, 100};

    const int32_t value = std::clamp(ParseLong(handler->texts[text]), 0, HIGHEST[text]);
    // A red of 127.6 shows as 127. Confirming that text compares 127 with 127 and returns, so the
    // fraction survives.
    if (value == ShownColourValue(handler, text))
        return;
    // The index is the number of the text. Opacity has no entry here, which is why it is dealt
    // with before the array is used.
    float* const channels[] = {&handler->colour->r, &handler->colour->g, &handler->colour->b,
                               &handler->hsi->hue, &handler->hsi->saturation, &handler->hsi->intensity};
    // For 50 percent this gives (12750 + 99) / 100 = 128, which ShownColourValue turns back into
    // 12800 / 255 = 50. An alpha of 127 would show as 49.
    if (text == OPACITY_TEXT)
    {
        // The lowest opacity that shows as this percentage.
        SetOpacity(handler, static_cast<float>((value * 255 + 99) / 100));
        return;
    }
    *channels[text] = static_cast<float>(value);
    // The form that was typed into is the source and the other one is derived from it. The wrong
    // direction would overwrite the value just entered.
    if (text < CHANNEL_HUE)
        RGBToHSI(handler->colour, handler->hsi);
    else
        HSIToRGB(handler->hsi, handler->colour);
}

// The new colour also becomes the saved one, so a cancel goes back to it and no longer to the
// former colour. Saving comes before binding because the swatch gets its colour from savedColour.
// Windows torn off earlier have handlers with their own pointers and go on editing the former
// colour.
void SetColourHandlerColour(T_COLOUR_HANDLER* handler, T_RGBA* colour, T_HSIA* hsi)
{
    handler->colour = colour;
    handler->hsi    = hsi;
    SaveColour(handler);
    BindColourGadgets(handler);
}

// Colour gadgets hold a copy of the channel, so they have to be bound again. Windows torn off
// earlier keep the channel in their own handler and don't follow.
void SetColourChannel(T_COLOUR_HANDLER* handler, uint16_t channel)
{
    handler->channel = channel;
    BindColourGadgets(handler);
}

// --- Tearing off

static uintptr_t ColourHandlerCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS*)
{
    // The menus are members of the handler, so their items must be given back before its memory
    // goes.
    if (command == HANDLER_KILL)
        FreeColourMenus(static_cast<T_COLOUR_HANDLER*>(handler));
    return 0;
}

// Texts follow whoever changes the colour: this selector, a gadget torn off from it, or the caller.
static void RefreshColourHandler(t_Handler* handler)
{
    UpdateColourStrings(static_cast<T_COLOUR_HANDLER*>(handler));
}

// Used for the selector and for torn-off windows alike. On failure it returns null and leaves the
// requester's window for the caller to close.
static T_COLOUR_HANDLER* NewColourHandler(T_REQUESTER* requester, const T_COLOURSEL_INIT* init)
{
    constexpr int16_t BEFORE_GADGETS = 1;

    T_COLOUR_HANDLER* handler =
        static_cast<T_COLOUR_HANDLER*>(NewHandler(&requester->window->parts, ColourHandlerCommand, RefreshColourHandler, "ColourSel",
                                                  BEFORE_GADGETS, sizeof(T_COLOUR_HANDLER), init->data));
    if (!handler)
        return nullptr;
    // From here on ColourHandlerOf finds the handler, and the callback can answer messages.
    requester->data  = handler;
    handler->colour  = init->colour;
    handler->hsi     = init->hsi;
    handler->channel = init->channel;
    handler->id      = init->id;
    handler->owner   = init->owner;
    handler->window  = requester->window;
    // Reads through the colour and HSI pointers, which must be set by now.
    SaveColour(handler);
    // Has to come before the first BindColourGadgets, which marks the current channel among the
    // menus' items.
    BuildColourMenus(handler);
    return handler;
}

// Meant for torn-off windows, whose single gadget takes the whole user area. A string gadget gets
// only the width and keeps its height.
static void FillWindow(const t_Window* window)
{
    if (t_gadget* gadget = FirstOf(window->gadgets->gadgets))
        ResizeGadget(gadget, window->user.w, gadget->gadgetType == GADGET_TYPE_STRING ? gadget->rect.h : window->user.h);
}

// Beside the selector and what was torn off before, at the height of the gadget.
static T_RPOS TornOffPlace(const t_Window* window, const t_gadget* gadget)
{
    constexpr int32_t FRAME_WIDTH  = 12;
    constexpr int32_t FRAME_HEIGHT = 28;
    constexpr int32_t LEAST_WIDTH  = 60;
    constexpr int32_t LEAST_HEIGHT = 45;

    // A bar 20 wide and 120 high gets a window of 60 by 148: 20 + 12 is below the least width, 120
    // + 28 is above the least height.
    const int32_t w = std::max(gadget->rect.w + FRAME_WIDTH, LEAST_WIDTH);
    const int32_t h = std::max(gadget->rect.h + FRAME_HEIGHT, LEAST_HEIGHT);
    const int32_t y = std::min(gadget->screen.y - FRAME_HEIGHT / 2, ScreenMaxY - h);
    // Starts at the selector's right edge and moves past the right edge of each child. For a
    // selector at x 20 with a width of 300 the first window lands at 320; if that is 60 wide, the
    // second lands at 380. Once the screen's edge is reached, they overlap there.
    int32_t       x = window->rect.x + window->rect.w;
    for (const t_Window* other : window->children)
        x = std::max<int32_t>(x, other->rect.x + other->rect.w);
    return {static_cast<int16_t>(std::min(x, ScreenMaxX - w)), static_cast<int16_t>(y), static_cast<int16_t>(w), static_cast<int16_t>(h)};
}

// Into a small window that closes with the selector.
static void DetachColourGadget(const T_COLOUR_HANDLER* source, t_gadget* gadget)
{
    // Resizing is listened for so that the gadget can follow its window. Drops and the captured
    // mouse are left to the selector itself.
    constexpr uint32_t LISTENS = IDCMP_TERMINATE | IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_REQUESTER_CANCEL;
    constexpr uint32_t PLACED  = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM;

    // The flat field gets a title of its own because, once torn off, it shows a kept colour
    // instead of the current one.
    const char*            name          = gadget->itemCode == COLOUR_ITEM_FIELD ? FormatText("%s backup", source->window->name)
                                                                                 : source->window->name;
    const T_REQUESTER_INIT requesterInit = {.owner = source->window, .rect = TornOffPlace(source->window, gadget),
                                            .windowFlags = WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE, .id = source->id, .name = name,
                                            .callback = ColourSelectorCallback, .callbackMask = LISTENS};
    T_REQUESTER*           requester     = NewRequesterWindow(&requesterInit);
    if (!requester)
        return;
    // The pointers are passed on, not the values, so the torn-off gadget edits the same colour.
    // The owner hears from it under the same id, but with the new handler as data.
    const T_COLOURSEL_INIT init    = {.owner = source->owner, .colour = source->colour, .hsi = source->hsi,
                                      .channel = source->channel, .id = source->id,
                                      .data = source->userData};
    T_COLOUR_HANDLER*      handler = NewColourHandler(requester, &init);
    t_gadget*              copy    = handler ? DuplicateGadget(gadget, FindGadgetHandler(requester->window)) : nullptr;
    // Covers a failed handler and a failed copy; either way no empty window stays behind.
    if (!copy)
    {
        CloseRequesterWindow(requester->window);
        return;
    }
    // Without these flags a place of 0, 0 is the top left corner, whichever edge the gadget was
    // placed from in the selector.
    copy->flags &= ~PLACED;
    copy->base.x = copy->base.y = 0;
    copy->actionMask            = gadget->actionMask;
    // Must be set before binding: it decides whether a flat field is bound to the saved colour or
    // to the current one.
    handler->isTornOff          = true;
    // Points the copy at this handler's texts, colours and menus instead of those of the source.
    BindColourGadgets(handler);
    FillWindow(requester->window);
}

// --- What the user does

static void PickColour(T_COLOUR_HANDLER* handler, const T_MOUSE_MSG* message)
{
    // The left button takes a colour and ends the picking. The right one takes a colour and goes
    // on, so several can be tried; other mouse messages are ignored.
    const bool isLast = message->action == ACT_LMOUSE_DOWN || message->action == ACT_LMOUSE_DBL;
    if (!isLast && message->action != ACT_RMOUSE_DOWN && message->action != ACT_RMOUSE_DBL)
        return;
    T_RGBA picked;
    IntToRGBA(ReadPickedColour(message), &picked);
    TakeColour(handler, picked);
    // The mouse is given back before the owner hears of the colour, since it may close the
    // selector in response.
    if (isLast)
        EndColourPicking(handler->window);
    // Passes as a complete change for either button, so each pick brings a preview and a select.
    NotifyColourChange(handler, ACT_LMOUSE_UP);
}

static void EditValue(T_COLOUR_HANDLER* handler, t_gadget* field, uint32_t text, uint32_t message)
{
    TakeTypedValue(handler, text);
    if (message == ACT_LMOUSE_DBL)
    {
        // UpdateColourStrings skips the field with the focus, so a 400 typed as hue would stay
        // there although 359 was taken. The text is therefore written here.
        WriteColourString(handler, text);
        ActivateStringGadget(handler->window, field);
    }
    NotifyColourChange(handler, message);
}

static void TurnBar(const t_Window* window, uint32_t direction)
{
    // The old direction is cleared first, or the bar could have both. A window without a bar is
    // left as it is.
    if (t_gadget* bar = FindGadgetByItemCode(const_cast<t_Window*>(window), COLOUR_ITEM_BAR))
        bar->flags = (bar->flags & ~uint32_t{GADGET_FLAGS_XY}) | direction;
}

// Returns 1 for an item it knows and 0 for others. Cases that end in break share the report to the
// owner at the end; those that return have reported already or have nothing to report.
static uint32_t GadgetMessage(T_COLOUR_HANDLER* handler, uint32_t item, uint32_t message, void* data)
{
    t_gadget* gadget = static_cast<t_gadget*>(data);        // a menu for the entries of menus
    if (item >= COLOUR_ITEM_FIRST_VALUE && item <= COLOUR_ITEM_LAST_VALUE)
    {
        EditValue(handler, gadget, item - COLOUR_ITEM_FIRST_VALUE, message);
        return 1;
    }
    if (item >= COLOUR_ITEM_FIRST_CHANNEL && item <= COLOUR_ITEM_LAST_CHANNEL)
    {
        SetColourChannel(handler, static_cast<uint16_t>(item - COLOUR_ITEM_FIRST_CHANNEL));
        // The colour is the same, but a complete message still reaches the owner, which can read
        // the new channel from the handler.
        NotifyColourChange(handler, message);
        return 1;
    }
    switch (item)
    {
    case COLOUR_ITEM_SWATCH:
        // The report that follows finds no new colour and clears the window's modified flag.
        RestoreColour(handler);
        break;
    case COLOUR_ITEM_FIELD:
        // A torn-off field is bound to the saved colour, so a drop on it concerns only that copy
        // and the owner isn't told.
        if (message != ACT_LMOUSE_DROP || handler->isTornOff)
            return 1;
        break;
    case COLOUR_ITEM_BAR:
    case COLOUR_ITEM_BOX:
        break;
    case COLOUR_ITEM_SLIDER:
        SetOpacity(handler, static_cast<float>(SliderOf(gadget)->value));
        break;
    case COLOUR_ITEM_CHANNEL:
        // Radio values count from one and channels from zero: a value of 4 chooses channel 3, hue.
        SetColourChannel(handler, static_cast<uint16_t>(gadget->value - 1));
        break;
    case COLOUR_ITEM_OPACITY:
        EditValue(handler, gadget, OPACITY_TEXT, message);
        return 1;
    case COLOUR_ITEM_VERTICAL:
        TurnBar(handler->window, GADGET_FLAGS_VERTICAL);
        return 1;
    case COLOUR_ITEM_HORIZONTAL:
        TurnBar(handler->window, GADGET_FLAGS_HORIZONTAL);
        return 1;
    case COLOUR_ITEM_PICK:
        StartColourPicking(handler->window);
        return 1;
    default:
        return 0;
    }
    NotifyColourChange(handler, message);
    return 1;
}

static uint32_t ColourSelectorCallback(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    constexpr uint32_t KIND_COLOUR    = 1;          // of a dropped object
    constexpr uint32_t FIRST_OWN_ITEM = 0x9000;     // the owner hears of the items below

    T_COLOUR_HANDLER* handler = ColourHandlerOf(window);
    if (!handler)
        return 0;
    switch (message)
    {
    case ACT_LOOSE_CONTEXT:
        EndColourPicking(window);
        return 1;
    // The item is the key here. Escape presses OK on the window, and the 1 counts the key as used
    // whatever the window answers.
    case ACT_KEY:
        // Keeps the colour.
        return item == KEY_ESCAPE ? SendWindowMessage(window, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr) | 1 : 0;
    case ACT_REQUESTER_CANCEL:
        RestoreColour(handler);
        return 1;
    case ACT_RECEIVE_OBJECT:
        // For a dropped object the item tells its kind; only with this kind is the data read as a
        // T_RGBA.
        if (item != KIND_COLOUR)
            return 0;
        TakeColour(handler, *static_cast<T_RGBA*>(data));
        NotifyColourChange(handler, ACT_LMOUSE_DROP);
        return 1;
    case ACT_CAPTURED_MOUSE:
        PickColour(handler, static_cast<T_MOUSE_MSG*>(data));
        return 1;
    case ACT_WINDOW_RESIZE:
        if (handler->isTornOff)
            FillWindow(window);
        return 1;
    default:
        break;
    }
    // What remains are messages of gadgets and menus, which number below ACT_LOOSE_CONTEXT and
    // carry an item.
    if (message >= ACT_LOOSE_CONTEXT || item == 0)
        return 0;
    // Has to be caught before GadgetMessage, which doesn't know this item.
    if (item == COLOUR_ITEM_DETACH)
    {
        if (t_gadget* gadget = GetCurrentGadget(window))
            DetachColourGadget(handler, gadget);
        return 1;
    }
    if (item >= FIRST_OWN_ITEM)
        return GadgetMessage(handler, item, message, data);
    return IsWindowOpen(handler->owner) ? SendWindowMessage(handler->owner, item, message, data) : 0;
}

// --- Opening

static t_Window* FindColourSelector(const T_COLOURSEL_INIT* init)
{
    for (t_Window* child : init->owner->children)
    {
        const T_COLOUR_HANDLER* handler = ColourHandlerOf(child);
        // Compares the address of the colour, not its value: two variables holding the same red
        // each get a selector of their own. Case doesn't matter in the title.
        if (handler && handler->colour == init->colour && CompareNoCase(child->name, init->title) == 0)
            return child;
    }
    return nullptr;
}

// A failure also returns null, so a caller can't tell it from a selector that was open already.
t_Window* AddColourSelector(const T_COLOURSEL_INIT* init)
{
    constexpr uint32_t LISTENS = IDCMP_LOOSE_CONTEXT | IDCMP_KEY | IDCMP_RECEIVE_OBJECT | IDCMP_CAPTURED_MOUSE | IDCMP_REQUESTER_CANCEL;
    // The size is provisional; BuildColourSelectorGadgets fits it to the font and the texts.
    constexpr T_RPOS   PLACE   = {20, 20, 240, 205};

    if (t_Window* open = FindColourSelector(init))
    {
        ISetActiveWindow(open);
        return nullptr;
    }
    const T_REQUESTER_INIT requesterInit = {.owner = init->owner, .rect = PLACE,
                                            .windowFlags = WF_CLOSE | WF_TITLE | WF_MOVE, .id = init->id,
                                            .name = init->title, .callback = ColourSelectorCallback, .callbackMask = LISTENS};
    T_REQUESTER*           requester     = NewRequesterWindow(&requesterInit);
    if (!requester)
        return nullptr;
    T_COLOUR_HANDLER* handler = NewColourHandler(requester, init);
    if (!handler)
    {
        CloseRequesterWindow(requester->window);
        return nullptr;
    }
    BuildColourSelectorGadgets(handler);
    // Must precede the activation. The other texts are filled in by the next display pass.
    WriteColourString(handler, CHANNEL_RED);        // the field that has the keyboard is never refreshed
    ActivateStringGadget(requester->window, FindGadgetByItemCode(requester->window, COLOUR_ITEM_FIRST_VALUE));
    return requester->window;
}

// --- Before its owner saves

void TakeShownColours(t_Window* window)
{
    // Children come first, since the OK below may close this window.
    for (t_Window* child : LiveNodesOf<t_Window>(window->children))
        TakeShownColours(child);
    const T_COLOUR_HANDLER* handler = ColourHandlerOf(window);
    // Torn-off windows are passed over because they edit the selector's colour, for which the
    // selector answers.
    if (handler && !handler->isTornOff && HasNewColour(handler))
        SendWindowMessage(window, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
}
