/*
 * Opens a file selector, puts a list box with sample lines beside its files and shows those lines
 * in the font that was chosen. NewFontSelector opens the window first, then hangs the T_FONTSEL
 * into its parts and writes it to the file selector's user data, where FontSelectorCallback finds
 * it again. The lines are filled in once. After that LoadFontFromSelector only exchanges the font
 * of the list box, which holds the use of whatever font it shows.
 */
#include "intuition/selectors/font_selector.h"

#include <string>

#include "exec/core/utf8.h"
#include "exec/file/file.h"
#include "intuition/dialog/message_box.h"
#include "intuition/dialog/requester.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/selectors/file_selector_internal.h"
#include "intuition/selectors/selector_texts.h"
#include "intuition/window/window.h"
#include "picasso/card_options.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// --- The samples

static void AddSample(t_gadget* samples, const std::string& line)
{
    // When no entry can be made, the line is left out and the others still appear.
    constexpr T_GADGETOBJECTINIT NOTHING{};
    if (t_Node* entry = AddListBoxEntry(&NOTHING, &ListBoxOf(samples)->entries))
        SetListBoxEntryText(static_cast<T_LISTBOX_ENTRY*>(entry), line.c_str());
}

// Counts on the 26 letters having consecutive codes: 'a' gives "abcdefghijklmnopqrstuvwxyz".
static std::string Letters(char first)
{
    std::string letters;
    for (char letter = first; letter < first + 26; ++letter)
        letters += letter;
    return letters;
}

static void FillSamples(t_gadget* samples, const char* first)
{
    // Code points, not bytes: 0xA1 to 0xFE are 94 characters, and each takes two bytes in UTF-8.
    constexpr uint32_t FIRST_ACCENTED = 0xA1;
    constexpr uint32_t LAST_ACCENTED  = 0xFE;

    const std::string capitals = Letters('A');
    const std::string small    = Letters('a');
    std::string       pairs, accented;
    // Gives "AaBbCc" and so on, so both strings must be equally long.
    for (size_t i = 0; i < capitals.size(); ++i)
        pairs += {capitals[i], small[i]};
    for (uint32_t code = FIRST_ACCENTED; code <= LAST_ACCENTED; ++code)
        accented += Utf8Encode(code);
    for (const std::string& line : {std::string(first), pairs, capitals, small, std::string("01234567890!@#$%^&*()_+|?<>,.=-"), accented})
        AddSample(samples, line);
}

// The font's use goes over to the gadget.
static void ShowSamplesIn(const T_FONTSEL* selector, T_FONT* font)
{
    // Gives back the gadget's use of the old font. The caller has opened the new one by then, so
    // the list box is not left without a font.
    RemoveResource(selector->samples->font);
    selector->samples->font = font;
    ResetListBoxWidth(selector->samples);
}

// As high as the files.
static void LayoutSamples(const T_FONTSEL* selector)
{
    // The width stays; the height runs from the top of the samples to the space below the files.
    // With a user area 300 high, 60 kept free at the bottom and the samples at 4, it is 236.
    t_gadget* samples = selector->samples;
    ResizeGadget(samples, samples->rect.w, selector->window->user.h - selector->selector->bottomSpace - samples->base.y);
}

static uint32_t FontSelectorCallback(t_Window* window, uint32_t, uint32_t message, void*)
{
    // Null while NewFileSelector is still at work, since the user data is filled in only after it
    // returns.
    const T_FONTSEL* selector = static_cast<T_FONTSEL*>(FileSelectorOf(window)->userData);
    if (selector && message == ACT_WINDOW_RESIZE)
        LayoutSamples(selector);
    return 0;
}

// --- The font

T_FONT* LoadFontFromSelector(T_FONTSEL* selector, bool byFullPath)
{
    constexpr uint32_t NAMED   = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE;
    constexpr uint32_t BY_PATH = NAMED | RES_FULL_PATH;

    // The folder and the name are read from the file selector at the time of the call, so nothing
    // has to be handed over.
    const T_FILE_SELECTOR* choice = selector->selector;
    if (byFullPath)
        selector->font = OpenResourceAs<T_FONT>(&_FontBase.fonts, MakeFilename(choice->folder, choice->fileName)->text, BY_PATH, 1);
    else
        selector->font = OpenResourceAs<T_FONT>(&_FontBase.fonts, choice->fileName, NAMED);
    // After a failure the samples fall back to the interface font, while selector->font stays null
    // to tell the owner. The use belongs to the list box, so selector->font is a borrowed pointer
    // that the next load may make stale.
    ShowSamplesIn(selector, selector->font ? selector->font : OpenInterfaceFont(_IntBase.prefs.gadgetFont->name));
    if (!selector->font)
        NewMsgBox(selector->window, SelectorText(SELECTOR_FONT, 1), SelectorText(SELECTOR_FONT, 2), BOX_OK | BOX_ICON_ERROR, 0);
    return selector->font;
}

// --- Creation

T_FONTSEL* NewFontSelector(const T_FONTSEL_INIT* init)
{
    constexpr uint32_t ITEM_SAMPLES  = 0x9010;
    constexpr int16_t  SAMPLES_WIDTH = 200;
    constexpr int16_t  WIDTH         = 520;
    constexpr int16_t  HEIGHT        = 300;

    // A copy, because callback, user data and cancel text are replaced. The caller's own user data
    // goes to the T_FONTSEL below instead.
    T_FILE_REQUESTER_INIT files = init->files;
    files.cancelText            = SelectorText(SELECTOR_FONT, 3);
    files.callback              = FontSelectorCallback;
    files.userData              = nullptr;      // the font selector itself, once there is one
    t_Window* window            = NewFileSelector(&files);
    if (!window)
        return nullptr;
    T_FONTSEL* selector = static_cast<T_FONTSEL*>(
        NewHandler(&window->parts, nullptr, nullptr, "FontSel", 0, sizeof(T_FONTSEL), init->files.userData));
    t_gadget*  samples  = NewGadget(FindGadgetHandler(window), "font example lb",
                                    {.x = SELECTOR_MARGIN, .y = SELECTOR_MARGIN, .type = GADGET_TYPE_LIST_BOX, .base_height = HEIGHT,
                                     .base_width = SAMPLES_WIDTH, .item_code = ITEM_SAMPLES, .init_val = -1,
                                     .flags = GADGET_FLAGS_FROM_RIGHT});
    // Either one may be missing, and closing the window ends the whole attempt.
    if (!selector || !samples)
    {
        CloseRequesterWindow(window);
        return nullptr;
    }
    // Filled in before ExtendFileSelector: if the new size is reported as ACT_WINDOW_RESIZE,
    // LayoutSamples needs these pointers.
    selector->window             = window;
    selector->selector           = FileSelectorOf(window);
    selector->selector->userData = selector;
    selector->samples            = samples;
    FillSamples(samples, init->sampleName ? init->sampleName : SelectorText(SELECTOR_FONT, 0));
    ExtendFileSelector(window, SAMPLES_WIDTH, WIDTH, HEIGHT);
    ActivateStringGadget(window, selector->selector->nameField);
    return selector;
}
