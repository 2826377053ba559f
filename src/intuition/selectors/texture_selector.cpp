/*
 * Extends a file selector with a preview of the picture and, unless bitmaps are opened, with drop
 * boxes for the pixel mode and the mip levels. A change in a box goes through
 * TextureSelectorCallback into the T_TEXSEL, from there to the conversion settings, and then asks
 * for a new preview. The owner answers by loading with LoadTextureFromSelector and passing the
 * result to SetSelectorPreviewTexture. The conversion settings are shared with other users of the
 * converter, so they are set again before each load.
 */
#include "intuition/selectors/texture_selector.h"

#include <algorithm>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "intuition/dialog/requester.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/gadget/texture_view.h"
#include "intuition/selectors/file_selector_internal.h"
#include "intuition/selectors/selector_texts.h"
#include "intuition/window/window.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/text/text.h"
#include "picasso/texture/texture.h"
#include "picasso/texture/texture_convert.h"

// The callback tells the two boxes apart by these codes, so they must differ from the items of the
// file selector.
constexpr uint32_t ITEM_MODE    = 0x9010;
constexpr uint32_t ITEM_LEVELS  = 0x9011;
constexpr uint32_t ITEM_PREVIEW = 0x300;        // the owner's

constexpr int16_t  PREVIEW_SIZE = 128;          // pixels
constexpr uint32_t MOST_LEVELS  = 9;

// --- Pixel modes. The list leaves out the two that have no meaning and ends with the last one that textures are made in.

constexpr uint32_t FIRST_RESERVED = 6;
// Modes 6 and 7 are skipped, so the list is two shorter than the range from 0 to MODE_ARGB_8888.
constexpr uint32_t RESERVED       = 2;
constexpr uint32_t LISTED_MODES   = MODE_ARGB_8888 + 1 - RESERVED;

// Entries 0 to 5 are the modes of the same number; entry 6 is mode 8, entry 7 is mode 9.
static uint32_t ModeOfEntry(uint32_t entry)
{
    return entry < FIRST_RESERVED ? entry : entry + RESERVED;
}

// Of a mode that isn't listed: the last one.
static uint32_t EntryOfMode(uint32_t mode)
{
    // Mode 8 gives entry 6. The max lifts 6 and 7 to 8 first, otherwise they would land on entries
    // 4 and 5, which belong to other modes. The min keeps larger modes inside the list.
    return std::min(mode < FIRST_RESERVED ? mode : std::max(mode, FIRST_RESERVED + RESERVED) - RESERVED, LISTED_MODES - 1);
}

// Has to run before a picture is loaded, since the load takes no conversion values of its own.
static void UseConversion(const T_TEXSEL* selector)
{
    SetTextureConversionFormat(selector->pixelMode);
    SetTextureConversionMipLevel(selector->mipLevels);
    SetTextureConversionScale(selector->scale);
}

static uint32_t TextureSelectorCallback(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // Not tested for null below: the two boxes are created only after the user data has been set.
    T_TEXSEL* selector = static_cast<T_TEXSEL*>(FileSelectorOf(window)->userData);
    if (message >= ACT_LOOSE_CONTEXT || (item != ITEM_MODE && item != ITEM_LEVELS))
        return 0;
    // The data is taken for a gadget only here, once the item is known to be one of the two boxes.
    const uint32_t entry = static_cast<uint32_t>(DropBoxOf(static_cast<t_gadget*>(data))->current);
    if (item == ITEM_MODE)
        selector->pixelMode = ModeOfEntry(entry);
    else
        selector->mipLevels = entry + 1;
    // The new settings come first, so that the preview asked for next is already converted with
    // them.
    UseConversion(selector);
    GenerateRequesterPreview(window);
    return 1;
}

// --- The preview

// As large as fits, in the picture's own proportions.
static void FitPreview(t_gadget* preview, const T_TEXTURE* texture)
{
    const int32_t w       = texture ? texture->width : 1;
    const int32_t h       = texture ? texture->height : 1;
    // A picture of 512 x 256 gets 128 x 64, and one of 32 x 16 is enlarged to the same size. With
    // 1024 x 4 the height would round down to 0, so it is raised to 1. Without a texture the
    // preview is a square of 128. The 1 in the list guards the division against an empty picture.
    const int32_t longest = std::max({w, h, 1});
    ResizeGadget(preview, std::max(w * PREVIEW_SIZE / longest, 1), std::max(h * PREVIEW_SIZE / longest, 1));
}

void SetSelectorPreviewTexture(T_TEXSEL* selector, T_TEXTURE* texture)
{
    // The new use is taken before the old one is given back. If the same texture is set again, it
    // would otherwise lose its last use in between.
    if (texture)
        ++texture->useCount;
    if (selector->texture)
        RemoveResource(selector->texture);
    selector->texture                         = texture;
    // The view gets the bare pointer; the use counted above keeps the texture alive for it. Both
    // pointers must therefore change together.
    TextureViewOf(selector->preview)->texture = texture;
    FitPreview(selector->preview, texture);
    RecalcUserSize(selector->window);
}

T_TEXTURE* LoadTextureFromSelector(const T_TEXSEL* selector)
{
    // RES_SHARE is absent, unlike in the font selector: after a change of mode or levels the same
    // file has to be converted anew.
    constexpr uint32_t NEW_BY_PATH = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_ACTIVATE | RES_FULL_PATH;

    // Without a name the path would be that of the folder alone.
    if (selector->selector->fileName[0] == 0)
        return nullptr;

    // Another conversion may have changed it.
    UseConversion(selector);
    return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures,
                                     MakeFilename(selector->selector->folder, selector->selector->fileName)->text, NEW_BY_PATH);
}

// --- Creation

static uintptr_t TextureSelectorCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS*)
{
    // Gives back the use that SetSelectorPreviewTexture took for the last texture shown.
    T_TEXSEL* selector = static_cast<T_TEXSEL*>(handler);
    if (command == HANDLER_KILL && selector->texture)
        RemoveResource(selector->texture);
    return 0;
}

// Puts a label and its drop box left of x, which counts from the right edge. Returns where the next one goes.
static int16_t AddSetting(t_Window* window, const char* label, uint32_t item, const char* widest, int16_t x, t_gadget** box)
{
    constexpr int16_t LABEL_OFFSET = 2;     // to stand level with the text in the box

    t_Gaget_Handler* gadgets = FindGadgetHandler(window);
    // The row height and three margins are added to the widest text, as room for the rest of the
    // box.
    const int16_t    width   = static_cast<int16_t>(GetFontStringWidth(_IntBase.prefs.gadgetFont, widest) +
                                                    SelectorRowHeight() + 3 * SELECTOR_MARGIN);
    *box                     = NewGadget(gadgets, "Dropbox",
                                         {.x = x, .y = SELECTOR_MARGIN, .type = GADGET_TYPE_DROP_BOX, .base_width = width,
                                          .item_code = item, .flags = GADGET_FLAGS_FROM_RIGHT});
    // With x = 4, a box 60 wide and a label 40 wide, the label goes to 68 and the next setting to
    // 68 + 40 + 12 = 120.
    x += static_cast<int16_t>(width + SELECTOR_MARGIN);
    const t_gadget* text = NewGadget(gadgets, label, {.x = x, .y = SELECTOR_MARGIN + LABEL_OFFSET, .type = GADGET_TYPE_TEXT,
                                                      .flags = GADGET_FLAGS_FROM_RIGHT});
    // A label that could not be made counts as 0 wide, and the box still works.
    return static_cast<int16_t>(x + (text ? text->rect.w : 0) + 3 * SELECTOR_MARGIN);
}

static void AddEntry(t_Window* window, t_gadget* box, const char* text)
{
    NewListEntry(FindGadgetHandler(window), text, {.type = GADGET_TYPE_DROP_BOX, .entry_list = &DropBoxOf(box)->entries});
}

static void AddSettings(t_Window* window, const T_TEXSEL* selector)
{
    t_gadget*     levels;
    t_gadget*     modes;
    // The levels stand at the right edge, so they are placed first and their result tells where
    // the modes go.
    const int16_t x = AddSetting(window, SelectorText(SELECTOR_TEXTURE, 1), ITEM_LEVELS, "9", SELECTOR_MARGIN, &levels);
    AddSetting(window, SelectorText(SELECTOR_TEXTURE, 2), ITEM_MODE, format_names[MODE_ARGB_8888], x, &modes);
    // AddSetting has written both pointers, null for a failure. The selector then works on with
    // the values it was opened with.
    if (!levels || !modes)
        return;
    // Entry 0 reads "1", which is why the callback adds 1 to the entry and the line below
    // subtracts it.
    for (uint32_t i = 1; i <= MOST_LEVELS; ++i)
        AddEntry(window, levels, FormatText("%u", i));
    UpdateDropBox(levels, static_cast<int32_t>(selector->mipLevels) - 1);

    for (uint32_t i = 0; i < LISTED_MODES; ++i)
        AddEntry(window, modes, format_names[ModeOfEntry(i)]);
    // Chosen after the entries are in, because it refers to one of them by position.
    UpdateDropBox(modes, static_cast<int32_t>(EntryOfMode(selector->pixelMode)));
}

// Starts below the top space, which holds the row of drop boxes when there is one.
static t_gadget* AddPreview(t_Window* window, const T_FILE_SELECTOR* files)
{
    const T_TEXTURE_VIEW view = {.flags = VIEW_SAMPLING_1 | VIEW_BORDER};
    return NewGadget(FindGadgetHandler(window), "Preview",
                     {.x = SELECTOR_MARGIN, .y = static_cast<int16_t>(files->topSpace + SELECTOR_MARGIN), .type = GADGET_TYPE_TEXTURE,
                      .base_height = PREVIEW_SIZE, .base_width = PREVIEW_SIZE, .item_code = ITEM_PREVIEW,
                      .flags = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_DISABLED,
                      .type_data = const_cast<T_TEXTURE_VIEW*>(&view)});
}

T_TEXSEL* NewTextureSelector(const T_TEXSEL_INIT* init)
{
    constexpr int16_t WIDTH  = 440;
    constexpr int16_t HEIGHT = 300;

    T_FILE_REQUESTER_INIT filesInit = init->files;
    // One row for the drop boxes, or nothing when they are not offered.
    filesInit.topSpace              = static_cast<int16_t>(init->opensBitmaps ? 0 : SelectorRowHeight() + SELECTOR_MARGIN);
    filesInit.callback              = TextureSelectorCallback;
    filesInit.userData              = nullptr;      // the texture selector itself, once there is one
    t_Window* window                = NewFileSelector(&filesInit);
    if (!window)
        return nullptr;

    T_FILE_SELECTOR* files    = FileSelectorOf(window);
    T_TEXSEL*        selector = static_cast<T_TEXSEL*>(
        NewHandler(&window->parts, TextureSelectorCommand, nullptr, "TexSel", 0, sizeof(T_TEXSEL), init->files.userData));
    t_gadget* preview = AddPreview(window, files);
    if (!selector || !preview)
    {
        CloseRequesterWindow(window);
        return nullptr;
    }
    selector->window    = window;
    selector->selector  = files;
    selector->preview   = preview;
    // There and back again, so that the value is one the list can show: mode 7 becomes entry 6 and
    // thus mode 8.
    selector->pixelMode = ModeOfEntry(EntryOfMode(init->pixelMode));
    // An init of zero bytes gives one level.
    selector->mipLevels = std::clamp(init->mipLevels, 1u, MOST_LEVELS);
    selector->scale     = init->scale;
    // Must precede AddSettings, since the callback reads the selector from here.
    files->userData     = selector;
    if (!init->opensBitmaps)
        AddSettings(window, selector);
    UseConversion(selector);
    ExtendFileSelector(window, PREVIEW_SIZE, WIDTH, HEIGHT);
    ActivateStringGadget(window, files->nameField);
    return selector;
}

void RemoveTextureSelector(T_TEXSEL* selector)
{
    // The selector is one of the window's parts and goes with it, so the pointer is not to be used
    // afterwards.
    CloseRequesterWindow(selector->window);
}
