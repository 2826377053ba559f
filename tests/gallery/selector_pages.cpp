// The selectors as they open, and as their user leaves them.
#include "exec/file/file.h"
#include "gallery.h"

namespace
{
// Answers 0 to each message, so what a selector reports to its owner has no effect. The texture
// page puts PreviewTexture in its place.
uint32_t Ignore(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

t_Window* OpenOwner()
{
    return NewWindow("Tool", {.rect = {40, 40, 240, 160}, .flags = WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE,
                              .mask = 0xFFFFFFFF, .message = Ignore});
}

// The result points to the static folder, which therefore has to outlive the call. There is one
// such buffer, so another call writes over the folder of an earlier result. A path longer than 511
// bytes is cut.
T_FILE_REQUESTER_INIT FileInit(t_Window* owner)
{
    static char folder[512];
    snprintf(folder, sizeof(folder), "%s", MakePathFromSystem("Resources\\TextureBanks")->text);
    return {.owner = owner, .id = 1, .title = "Open bank", .okText = "Open", .cancelText = "Cancel", .folder = folder,
            .defaultPattern = "*.bnk"};
}

void ShowFileSelector()
{
    T_FILE_REQUESTER_INIT init     = FileInit(OpenOwner());
    t_Window*             selector = NewFileSelector(&init);
    cInterface::Pass(2);
    // The list is clicked after the passes, since the click is aimed with its screen position; 24
    // pixels down reaches past the top of the list.
    const t_gadget* list = FileSelectorOf(selector)->fileList;
    cInterface::Click(list->screen.x + 40, list->screen.y + 24);

    // Reuses init for a second selector. Owner, id, cancel text and pattern stay as they were; a
    // third button and a file name are new.
    init.title       = "Save bank";
    init.folder      = MakePathFromSystem("Resources")->text;
    init.okText      = "Save";
    init.thirdText   = "Preview";
    init.fileName    = "Icons.bnk";
    t_Window* second = NewFileSelector(&init);
    // Moved and resized so that both selectors can be seen: it covers 320 to 880 across and 360 to
    // 700 down, within the desktop of 1024 by 768.
    IMoveWindow(second, 320, 360, true);
    SizeWindow(second, 560, 340);
}

void ShowFontSelector()
{
    static char folder[512];
    snprintf(folder, sizeof(folder), "%s", MakePathFromSystem("Resources\\Fonts")->text);
    const T_FONTSEL_INIT init     =
        {.files = {.owner = OpenOwner(), .id = 1, .title = "Choose menu font", .okText = "Open", .folder = folder,
                   .defaultPattern = "*.fnt"}};
    T_FONTSEL*           selector = NewFontSelector(&init);
    cInterface::Pass(2);
    const t_gadget* list = selector->selector->fileList;
    cInterface::Click(list->screen.x + 40, list->screen.y + 8);
    // Loads what the click above has chosen, so the click has to come first.
    LoadFontFromSelector(selector, true);
}

// Shows the chosen picture, as the tools do.
uint32_t PreviewTexture(t_Window* owner, uint32_t, uint32_t message, void*)
{
    // The owner's userData must hold the selector by the time a preview is asked for;
    // ShowTextureSelector sees to that.
    T_TEXSEL*  selector = static_cast<T_TEXSEL*>(owner->userData);
    // Messages other than a preview request, and a texture that can't be loaded, leave this null
    // and are answered with 0.
    T_TEXTURE* texture  = message == ACT_REQUESTER_PREVIEW ? LoadTextureFromSelector(selector) : nullptr;
    if (!texture)
        return 0;
    SetSelectorPreviewTexture(selector, texture);
    // Gives up the hold that loading gave this function, once the selector has been handed the
    // texture.
    RemoveResource(texture);
    return 1;
}

void ShowTextureSelector()
{
    static char folder[512];
    snprintf(folder, sizeof(folder), "%s", MakePathFromSystem("Resources\\Fonts")->text);
    t_Window*           owner = OpenOwner();
    const T_TEXSEL_INIT init  = {.files     = {.owner = owner, .id = 1, .title = "Choose texture", .okText = "Open", .cancelText = "Cancel",
                                               .folder = folder, .defaultPattern = "*.tex"},
                                 .mipLevels = 3, .pixelMode = MODE_ARGB_8888, .scale = 1.0f};
    T_TEXSEL* selector = NewTextureSelector(&init);
    // Set before the handler is exchanged, because PreviewTexture reads the selector from here.
    // Until then the owner has Ignore, which doesn't look at userData, so messages sent while the
    // selector is being made do no harm.
    owner->userData    = selector;
    owner->message     = PreviewTexture;
    cInterface::Pass(2);
    const t_gadget* list = selector->selector->fileList;
    cInterface::Click(list->screen.x + 40, list->screen.y + 8);
}

void ShowColourSelector()
{
    // Both forms of the colour are passed by pointer and stay in use while the window is open,
    // hence static. The second is worked out from the first so that they agree.
    static T_RGBA colour = {200, 120, 40, 200};
    static T_HSIA hsi;
    RGBToHSI(&colour, &hsi);
    const T_COLOURSEL_INIT init = {.owner = OpenOwner(), .colour = &colour, .hsi = &hsi, .channel = CHANNEL_HUE,
                                   .id = 1, .title = "Ambient"};
    t_Window*              first = AddColourSelector(&init);
    IMoveWindow(first, 300, 40, true);
    cInterface::Pass(2);
    constexpr uint32_t BAR = 0x9009, BOX = 0x900A, FIELD = 0x9008, DETACH = 0x8007;
    // The message carries no gadget, just nullptr, so the gadget it is meant for has to be made
    // the current one first. This happens for the bar, the box and the field in turn.
    for (const uint32_t item : {BAR, BOX, FIELD})
    {
        SetCurrentGadget(first, FindGadgetByItemCode(first, item));
        SendWindowMessage(first, DETACH, ACT_LMOUSE_UP, nullptr);
    }
    const t_gadget* box = FindGadgetByItemCode(first, BOX);
    cInterface::Click(box->screen.x + 80, box->screen.y + 20);
}

// Longer words, and the menu of the colour bar.
void ShowOtherLanguages()
{
    constexpr uint8_t GERMAN = 2, RUSSIAN = 3;
    constexpr uint32_t BAR = 0x9009;

    // The language is set before each selector is made: German for the texture selector, then
    // Russian for the colour selector. Titles and button texts passed in init are written out in
    // that language here.
    SetCurrentLanguage(GERMAN);
    const T_TEXSEL_INIT texture = {.files     = {.owner = OpenOwner(), .title = "Textur", .okText = "Öffnen", .cancelText = "Abbrechen",
                                                 .thirdText = "Vorschau", .defaultPattern = "*.tex"},
                                   .mipLevels = 3, .pixelMode = MODE_RGB_565};
    NewTextureSelector(&texture);

    SetCurrentLanguage(RUSSIAN);
    static T_RGBA          colour   = {20, 120, 240, 255};
    static T_HSIA          hsi;
    RGBToHSI(&colour, &hsi);
    const T_COLOURSEL_INIT init     = {.owner = OpenOwner(), .colour = &colour, .hsi = &hsi, .channel = CHANNEL_RED, .title = "Цвет"};
    t_Window*              selector = AddColourSelector(&init);
    IMoveWindow(selector, 100, 360, true);
    cInterface::Pass(2);
    const t_gadget* bar = FindGadgetByItemCode(selector, BAR);
    // Press and release at the same point of the bar make the right click. It comes after the
    // passes, as it needs the bar's screen position.
    cInterface::Mouse(ACT_RMOUSE_DOWN, bar->screen.x + 10, bar->screen.y + 50);
    cInterface::Mouse(ACT_RMOUSE_UP, bar->screen.x + 10, bar->screen.y + 50);
}
}

// Main opens each of these in a new interface, so the language set by one page comes before a
// fresh start for the next.
const T_GALLERY_PAGE SelectorPages[] = {
    {"selector_file", ShowFileSelector},
    {"selector_font", ShowFontSelector},
    {"selector_colour", ShowColourSelector},
    {"selector_languages", ShowOtherLanguages},
    {"selector_texture", ShowTextureSelector},
    {},
};
