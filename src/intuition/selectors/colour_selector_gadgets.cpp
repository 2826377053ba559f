// The colour selector's menus, gadgets and texts.
#include <algorithm>
#include <cstdio>

#include "intuition/dialog/requester.h"
#include "intuition/gadget/check_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/slider.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/selectors/colour_selector_internal.h"
#include "intuition/selectors/selector_texts.h"
#include "intuition/window/window.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

// Among the texts of the selector; the channels' names come first.
enum T_COLOUR_TEXT : uint32_t
{
    // Texts 0 to 5 are the channels' names, which are fetched by channel number, so the first of
    // the others is 6. The order has to match the stored texts.
    TEXT_HORIZONTAL = 6,
    TEXT_VERTICAL,
    TEXT_DETACH,
    TEXT_OK,
    TEXT_CANCEL,
    TEXT_PICK,
    TEXT_OPACITY,
};

static const char* Text(uint32_t number)
{
    return SelectorText(SELECTOR_COLOUR, number);
}

// --- Menus

constexpr uint16_t GROUP_CHANNEL   = 1;
// A group of its own, so that choosing a direction in the bar's menu doesn't unmark the channel
// there.
constexpr uint16_t GROUP_DIRECTION = 2;

static void AddChannelItems(t_Menu* menu)
{
    // One letter per channel, in the order of the channels, because the loop uses one index for
    // text, item code and key.
    constexpr char HOT_KEYS[] = "RGBHSI";
    for (uint32_t i = 0; i < COLOUR_CHANNELS; ++i)
        AddMenuItem(menu, Text(i), {.itemCode = COLOUR_ITEM_FIRST_CHANNEL + i, .type = MENU_ITEM, .radioGroup = GROUP_CHANNEL,
                                    .icon = -1, .hotKey = HOT_KEYS[i]});
}

static void AddDetachItem(t_Menu* menu)
{
    // The field menu is still empty at this point and gets no separator; in the other two it
    // divides the modes from tearing off.
    if (!IsListEmpty(&menu->items))
        AddMenuItem(menu, "", {.type = MENU_SEPARATOR, .icon = -1});
    AddMenuItem(menu, Text(TEXT_DETACH), {.itemCode = COLOUR_ITEM_DETACH, .type = MENU_ITEM, .icon = -1, .hotKey = 'D'});
}

// Fills the three menus inside the handler. Bar and box offer the channels, the bar also its
// direction, and tearing off is offered by all three. No channel is marked yet: ShowChannel does
// that when the gadgets are bound.
void BuildColourMenus(T_COLOUR_HANDLER* handler)
{
    InitContextMenu(&handler->barMenu, "Mode");
    InitContextMenu(&handler->boxMenu, "Mode 1");
    InitContextMenu(&handler->fieldMenu, "Mode 2");
    AddChannelItems(&handler->barMenu);
    // Marked from the start because AddColourAreas makes the bar vertical.
    AddMenuItem(&handler->barMenu, Text(TEXT_VERTICAL), {.itemCode = COLOUR_ITEM_VERTICAL, .type = MENU_ITEM, .flags = MENU_RADIO,
                                                         .radioGroup = GROUP_DIRECTION, .icon = -1, .hotKey = 'V'});
    // The key is an o because H already chooses hue in this menu.
    AddMenuItem(&handler->barMenu, Text(TEXT_HORIZONTAL),
                {.itemCode = COLOUR_ITEM_HORIZONTAL, .type = MENU_ITEM, .radioGroup = GROUP_DIRECTION,
                 .icon = -1, .hotKey = 'o'});
    AddChannelItems(&handler->boxMenu);
    for (t_Menu* menu : {&handler->barMenu, &handler->boxMenu, &handler->fieldMenu})
    {
        menu->flags |= MENU_NO_DRAG;
        AddDetachItem(menu);
    }
}

// Only the items are given back; the menus themselves are part of the handler and go with it.
void FreeColourMenus(T_COLOUR_HANDLER* handler)
{
    for (t_Menu* menu : {&handler->barMenu, &handler->boxMenu, &handler->fieldMenu})
        EmptyList(&menu->items, 0);
}

// --- Texts

int32_t ShownColourValue(const T_COLOUR_HANDLER* handler, uint32_t text)
{
    // The clamping concerns only what is shown: a stored hue of 359.7 reads as 359 and stays
    // 359.7. Red, green and blue aren't limited here, as UpdateColourStrings clamps them in the
    // colour itself.
    constexpr float HIGHEST_HUE = 359.0f;
    constexpr float FULL        = 255.0f;
    constexpr int32_t PERCENT   = 100;

    const float values[] = {handler->colour->r, handler->colour->g, handler->colour->b,
                            std::clamp(handler->hsi->hue, 0.0f, HIGHEST_HUE),
                            std::clamp(handler->hsi->saturation, 0.0f, FULL), std::clamp(handler->hsi->intensity, 0.0f, FULL)};
    // Fractions are cut off, not rounded: a red of 127.9 shows as 127, and an alpha of 128 as
    // 12800 / 255 = 50 percent. Opacity is tested first because the array ends with intensity.
    return text == OPACITY_TEXT ? static_cast<int32_t>(handler->colour->a * PERCENT) / static_cast<int32_t>(FULL)
                                : static_cast<int32_t>(values[text]);
}

// Overwrites whatever is in the text, also something half typed. Callers therefore decide whether
// the field may be touched.
void WriteColourString(T_COLOUR_HANDLER* handler, uint32_t text)
{
    snprintf(handler->texts[text], COLOUR_TEXT_SIZE, "%d", ShownColourValue(handler, text));
}

static uint32_t ItemOfText(uint32_t text)
{
    // The opacity field lies outside the run of value items, so its code can't be reached by
    // adding the text's number.
    return text == OPACITY_TEXT ? COLOUR_ITEM_OPACITY + 0u : COLOUR_ITEM_FIRST_VALUE + text;
}

void UpdateColourStrings(T_COLOUR_HANDLER* handler)
{
    // Changes the caller's colour in place, so a value out of range lasts no longer than until the
    // next display pass.
    ClampRGBA(handler->colour);
    for (uint32_t i = 0; i < COLOUR_TEXTS; ++i)
    {
        const t_gadget* field = FindGadgetByItemCode(handler->window, ItemOfText(i));
        // A torn-off window may lack the field. Its text is then written all the same, since
        // nobody can be typing in it.
        if (!field || !HasFocus(handler->window, field))
            WriteColourString(handler, i);
    }
    if (t_gadget* slider = FindGadgetByItemCode(handler->window, COLOUR_ITEM_SLIDER))
        SliderOf(slider)->value = std::max(static_cast<int32_t>(handler->colour->a), SliderOf(slider)->min);
}

// --- Gadgets

static void BindColourGadget(T_COLOUR_HANDLER* handler, t_gadget* gadget)
{
    // Gadgets are told apart by item code alone, so the same routine serves the selector's own and
    // torn-off copies. An unknown code leaves the gadget as it is.
    switch (gadget->itemCode)
    {
    case COLOUR_ITEM_OPACITY:
        StringOf(gadget)->text = handler->texts[OPACITY_TEXT];
        break;
    case COLOUR_ITEM_SWATCH:
        // This is a copy of the colour and not a pointer, so it is only right if savedColour was
        // set before binding. The swatch is drawn opaque whatever the saved opacity; its second
        // colour is kept.
        SetGadgetColours(gadget, ALPHA_OPAQUE | GetConstantTRGBA(&handler->savedColour), gadget->colour[1]);
        break;
    case COLOUR_ITEM_FIELD:
        // One that was torn off keeps the colour of that moment, to be dragged back.
        *static_cast<T_COLOUR_GADGET*>(gadget->data) = {.rgb     = handler->isTornOff ? &handler->savedColour : handler->colour,
                                                        .hsi     = handler->isTornOff ? &handler->savedHsi : handler->hsi,
                                                        .channel = handler->channel};
        break;
    case COLOUR_ITEM_BAR:
    // Both edit through the handler's pointers and differ only in the menu: the bar's also has the
    // directions.
    case COLOUR_ITEM_BOX:
        *static_cast<T_COLOUR_GADGET*>(gadget->data) = {.rgb = handler->colour, .hsi = handler->hsi, .channel = handler->channel};
        gadget->contextMenu                          = gadget->itemCode == COLOUR_ITEM_BAR ? &handler->barMenu : &handler->boxMenu;
        break;
    default:
        // The value fields share this case. Their distance from the first code is the number of
        // their text, so blue, the third field, gets texts[2].
        if (gadget->itemCode < COLOUR_ITEM_FIRST_VALUE || gadget->itemCode > COLOUR_ITEM_LAST_VALUE)
            return;
        StringOf(gadget)->text = handler->texts[gadget->itemCode - COLOUR_ITEM_FIRST_VALUE];
        gadget->contextMenu    = &handler->fieldMenu;
        break;
    }
}

static void ShowChannel(T_COLOUR_HANDLER* handler)
{
    // Each channel item is set or cleared, so exactly the current one stays marked. The field menu
    // has no channels and is left out.
    for (t_Menu* menu : {&handler->barMenu, &handler->boxMenu})
        for (uint32_t i = 0; i < COLOUR_CHANNELS; ++i)
            FindModMenuFlags(menu, COLOUR_ITEM_FIRST_CHANNEL + i, MENU_RADIO, i == handler->channel, 1);

    // The radio buttons share one item code and are told apart by their order in the list. For
    // channel 3 the buttons of red, green and blue pass as places 0 to 2, and the next one, hue,
    // is selected.
    uint16_t place = 0;
    for (t_gadget* gadget : handler->window->gadgets->gadgets)
        if (gadget->itemCode == COLOUR_ITEM_CHANNEL && place++ == handler->channel)
            SelectRadioButton(gadget);
}

// To be called after anything it hands out has changed: the colour's pointers, the saved colour,
// the channel or the gadgets themselves. Gadgets keep their old values until then.
void BindColourGadgets(T_COLOUR_HANDLER* handler)
{
    for (t_gadget* gadget : handler->window->gadgets->gadgets)
        BindColourGadget(handler, gadget);
    ShowChannel(handler);
}

namespace
{
constexpr int16_t MARGIN       = 6;         // pixels, as all that follow
constexpr int16_t BOX_WIDTH    = 130;
constexpr int16_t BAR_WIDTH    = 20;
constexpr int16_t SWATCH_WIDTH = 40;
constexpr int16_t BUTTON_WIDTH = 50;        // at least

// Where the rows and columns are; they follow from the font and the texts.
struct T_COLOUR_LAYOUT
{
    int16_t row;                // height of a button
    int16_t pitch;              // from one channel to the next
    // Left edge of the radio buttons, to the right of box and bar.
    int16_t channelX;
    // Widest radio button, its mark included.
    int16_t labelWidth;
    int16_t fieldWidth;
    int16_t width, height;      // of the user area
};
}

static int16_t TextWidth(uint32_t number)
{
    return static_cast<int16_t>(GetFontStringWidth(_IntBase.prefs.gadgetFont, Text(number)));
}

static T_COLOUR_LAYOUT MeasureLayout()
{
    constexpr int16_t PITCH = 20;           // at least

    T_COLOUR_LAYOUT layout;
    // The 4 leaves space above and below the text. A font 8 high gives a row of 12.
    layout.row        = static_cast<int16_t>(GetFontHeight(_IntBase.prefs.gadgetFont) + 4);
    // With a row of 12 the least pitch of 20 holds; with a row of 24 it grows to 26, so that
    // neighbouring rows never touch.
    layout.pitch      = std::max<int16_t>(PITCH, layout.row + 2);
    // Margin, box, margin, bar, margin and half a margin more: 18 + 130 + 20 + 3 = 171.
    layout.channelX   = 3 * MARGIN + BOX_WIDTH + BAR_WIDTH + MARGIN / 2;
    // Room for four digits, although the values have at most three.
    layout.fieldWidth = static_cast<int16_t>(GetFontStringWidth(_IntBase.prefs.gadgetFont, "0000") + MARGIN);
    layout.labelWidth = 0;
    for (uint32_t i = 0; i < COLOUR_CHANNELS; ++i)
        layout.labelWidth = std::max<int16_t>(layout.labelWidth, TextWidth(i) + layout.row);

    // Adds up the bottom row: two swatches, three buttons and five margins. If each button's text
    // is 30 wide and a row 12 high, 42 is below the least width of 50, so the sum is 80 + 12 + 3 *
    // 56 = 260.
    int32_t buttons = 2 * SWATCH_WIDTH + 2 * MARGIN;
    for (const uint32_t text : {TEXT_OK, TEXT_PICK, TEXT_CANCEL})
        buttons += std::max<int32_t>(TextWidth(text) + layout.row, BUTTON_WIDTH) + MARGIN;
    // The wider of the two parts decides. With labels of 62 and fields of 38, the upper part needs
    // 171 + 62 + 38 + 12 = 283 and wins over 260.
    layout.width  = static_cast<int16_t>(std::max(layout.channelX + layout.labelWidth + layout.fieldWidth + 2 * MARGIN, buttons));
    // Channels, opacity row and button row, with a margin above, below and between them: 120 + 24
    // + 24 = 168 for a pitch of 20 and a row of 12.
    layout.height = static_cast<int16_t>(COLOUR_CHANNELS * layout.pitch + 2 * layout.row + 4 * MARGIN);
    return layout;
}

static t_gadget* Add(const T_COLOUR_HANDLER* handler, const char* text, const T_GADGETOBJECTINIT& init)
{
    return NewGadget(FindGadgetHandler(handler->window), text, init);
}

// Fields stand against the right edge, so x is the distance from there. They ask for the two
// messages that EditValue tells apart. The longest input leaves a byte for the closing zero. Every
// field starts out on the first text; BindColourGadgets then gives each its own.
static void AddValueField(T_COLOUR_HANDLER* handler, const char* name, uint32_t item, int16_t y, int16_t width, uint32_t flags)
{
    Add(handler, name, {.x = MARGIN, .y = y, .type = GADGET_TYPE_STRING, .base_width = width, .item_code = item,
                        .max = COLOUR_TEXT_SIZE - 1,
                        .flags = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_REPORT_DRAG | flags, .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL,
                        .type_data = handler->texts[0], .data_size = COLOUR_TEXT_SIZE});
}

static void AddChannelRows(T_COLOUR_HANDLER* handler, const T_COLOUR_LAYOUT& layout)
{
    // The order matters: ShowChannel finds the button of a channel by counting.
    for (uint32_t i = 0; i < COLOUR_CHANNELS; ++i)
    {
        // Centres the row within its pitch. With a pitch of 20 and a row of 12, green is at 6 + 20
        // + 4 = 30.
        const int16_t y = static_cast<int16_t>(MARGIN + layout.pitch * i + (layout.pitch - layout.row) / 2);
        Add(handler, Text(i), {.x = layout.channelX, .y = y, .type = GADGET_TYPE_RADIOBUTTON, .item_code = COLOUR_ITEM_CHANNEL});
        AddValueField(handler, Text(i), COLOUR_ITEM_FIRST_VALUE + i, y, layout.fieldWidth, 0);
    }
}

static void AddColourAreas(T_COLOUR_HANDLER* handler, const T_COLOUR_LAYOUT& layout)
{
    T_COLOUR_GADGET colour = {.rgb = handler->colour, .hsi = handler->hsi, .channel = handler->channel};
    // As high as all channel rows together, so that box and bar end level with them.
    const int16_t   height = static_cast<int16_t>(COLOUR_CHANNELS * layout.pitch);
    Add(handler, "Colourbox", {.x = MARGIN, .y = MARGIN, .type = GADGET_TYPE_COLOUR_BOX, .base_height = height, .base_width = BOX_WIDTH,
                               .item_code = COLOUR_ITEM_BOX, .flags = GADGET_FLAGS_REPORT_DRAG, .type_data = &colour});
    Add(handler, "Colourbar",
        {.x = 2 * MARGIN + BOX_WIDTH, .y = MARGIN, .type = GADGET_TYPE_COLOUR_BAR, .base_height = height, .base_width = BAR_WIDTH,
         .item_code = COLOUR_ITEM_BAR, .flags = GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_VERTICAL, .type_data = &colour});
}

static void AddOpacityRow(T_COLOUR_HANDLER* handler, const T_COLOUR_LAYOUT& layout)
{
    constexpr int16_t KNOB_WIDTH   = 8;
    constexpr int16_t TRACK_HEIGHT = 6;

    // Counted from the bottom: a margin, the button row and another margin lie below.
    const int16_t   y     = static_cast<int16_t>(layout.row + 2 * MARGIN);
    const t_gadget* label = Add(handler, Text(TEXT_OPACITY), {.x = MARGIN, .y = static_cast<int16_t>(y + 2), .type = GADGET_TYPE_TEXT,
                                                              .flags = GADGET_FLAGS_FROM_BOTTOM});
    // Follows the width the label really got, which depends on the text. If the label couldn't be
    // made, the slider starts further left.
    const int16_t   x     = static_cast<int16_t>((label ? label->rect.w : 0) + 2 * MARGIN);
    // Takes what label and field leave over: in a width of 283, with x at 62 and a field of 38,
    // that is 283 - 62 - 38 - 12 = 171. The range starts at 1, so dragging can't make the colour
    // fully transparent; typing 0 percent can.
    Add(handler, "My slider", {.x = x, .y = static_cast<int16_t>(y + 1), .type = GADGET_TYPE_SLIDER, .base_height = TRACK_HEIGHT,
                               .base_width = static_cast<int16_t>(layout.width - x - layout.fieldWidth - 2 * MARGIN),
                               .mark_height = static_cast<int16_t>(layout.row - 2), .mark_width = KNOB_WIDTH,
                               .item_code = COLOUR_ITEM_SLIDER,
                               .init_val = static_cast<int32_t>(handler->colour->a), .min = 1, .max = 255, .step = 1,
                               .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_FROM_BOTTOM});
    AddValueField(handler, "Opacity", COLOUR_ITEM_OPACITY, static_cast<int16_t>(y + 1), layout.fieldWidth, GADGET_FLAGS_FROM_BOTTOM);
}

// The colour now and the one of the start, side by side, between the buttons.
static void AddButtonRow(T_COLOUR_HANDLER* handler, const T_COLOUR_LAYOUT& layout)
{
    constexpr uint32_t FLAGS = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_BOTTOM;

    T_COLOUR_GADGET colour = {.rgb = handler->colour, .hsi = handler->hsi, .channel = handler->channel};
    // Adds a button and returns where the next gadget may begin. Buttons grow with their text, so
    // the real width is used, or none if the button couldn't be made.
    const auto      button = [handler](uint32_t text, uint32_t item, int16_t x, uint32_t flags, t_Menu* menu)
    {
        const t_gadget* gadget = Add(handler, Text(text), {.x = x, .y = MARGIN, .type = GADGET_TYPE_BUTTON, .base_width = BUTTON_WIDTH,
                                                           .item_code = item, .flags = FLAGS | flags, .context_menu = menu});
        return static_cast<int16_t>(x + (gadget ? gadget->rect.w : 0) + MARGIN);
    };
    int16_t x = button(TEXT_OK, REQUESTER_ITEM_OK, MARGIN, 0, nullptr);
    // Gets its menu here because BindColourGadget sets none for this item.
    Add(handler, "Colour", {.x = x, .y = MARGIN, .type = GADGET_TYPE_COLOUR_FLAT, .base_height = layout.row, .base_width = SWATCH_WIDTH,
                            .item_code = COLOUR_ITEM_FIELD, .flags = GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_FROM_BOTTOM,
                            .context_menu = &handler->fieldMenu, .type_data = &colour});
    // No margin here: the current colour and that of the start touch, which makes them easy to
    // compare.
    x += SWATCH_WIDTH;
    // Has neither text nor colour yet; binding colours it from savedColour. A press on it brings
    // that colour back.
    Add(handler, "", {.x = x, .y = MARGIN, .type = GADGET_TYPE_BUTTON, .base_height = layout.row, .base_width = SWATCH_WIDTH,
                      .item_code = COLOUR_ITEM_SWATCH, .flags = GADGET_FLAGS_FROM_BOTTOM});
    x += SWATCH_WIDTH + MARGIN;
    button(TEXT_PICK, COLOUR_ITEM_PICK, x, 0, nullptr);
    // Placed from the right edge, so it stays in the corner when the window is wider than the row
    // needs. With the field menu it can be torn off like the flat field.
    button(TEXT_CANCEL, REQUESTER_ITEM_CANCEL, MARGIN, GADGET_FLAGS_FROM_RIGHT, &handler->fieldMenu);
}

// Runs once per selector, when the handler is complete and its menus are filled. Torn-off windows
// don't come through here; they get a duplicate of one gadget.
void BuildColourSelectorGadgets(T_COLOUR_HANDLER* handler)
{
    const T_COLOUR_LAYOUT layout = MeasureLayout();
    t_Window*             window = handler->window;
    T_RPOS                rect   = window->rect;
    // The layout measures the user area, so the frame is added: an outer width of 240 around an
    // inner one of 232 makes 8, and a layout of 283 gives 291.
    rect.w                       = static_cast<int16_t>(layout.width + rect.w - window->user.w);
    rect.h                       = static_cast<int16_t>(layout.height + rect.h - window->user.h);
    // Comes before the gadgets, so that places counted from the right and the bottom refer to the
    // final size.
    ResizeWindow(window, &rect);
    AddColourAreas(handler, layout);
    AddChannelRows(handler, layout);
    AddOpacityRow(handler, layout);
    AddButtonRow(handler, layout);
    // Comes last, as it only reaches gadgets that are in the list. Until then all fields share one
    // text and no channel is marked.
    BindColourGadgets(handler);
}
