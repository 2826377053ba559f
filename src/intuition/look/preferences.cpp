/*
 * Fills the preferences in _IntBase and opens the fonts and the icon bank that belong to them.
 * ApplyIntuitionPrefs runs at the start: it takes the caller's record or the defaults, then puts
 * the opened resources into it. KillIntuition gives these resources back, so the record must keep
 * its pointers until then.
 */
#include "intuition/look/preferences.h"

#include "exec/resource/resource.h"
#include "intuition/intuition_base.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

// The values go by position, and SchemeColour picks them by T_COLOUR_SLOT, so their order must
// match that enumeration. A colour inserted in the middle shifts all that follow.
void InitDefaultColourScheme(T_WINCOLOURS* colours)
{
    *colours = {{
        0xFFFFFFFF,     // EDGE_HI
        0xFF7F7F7F,     // EDGE_LO
        0xFFFFF8EF,     // WORK_AREA
        0xFF000000,     // WORK_TEXT
        0xFFBFBFBF,     // SYSTEM_AREA
        0xFFDFDFDF,     // SYSTEM_BACK
        0xFF000000,     // SYSTEM_TEXT
        0xFF00007F,     // TITLE_ACTIVE
        0xFF404040,     // TITLE_INACTIVE
        0xFFFFFFFF,     // TITLETEXT_ACTIVE
        0xFFA0A0A0,     // TITLETEXT_INACTIVE
        0xFF800000,     // MENU_HI
        0xFF000000,     // MENU_TEXTLO
        0xFFFFFFFF,     // MENU_TEXTHI
        0xFFA0A0A0,     // MENU_TEXTDISABLED
        0xFF000000,     // MENU_TEXTINACTIVE
        0xFF7F7F7F,     // MENU_TEXTAPPLICATIONBACK
        0xFFA0A0A0,     // HOVER_BACK
        0xFF000000,     // HOVER_TEXT
        0xFF008080,     // DESKTOP
    }};
}

void InitDefaultIntuitionPrefs(T_INTUITION_PREFS* prefs)
{
    // The assignment below replaces the whole record. The copy carries the open fonts and the icon
    // bank across, so a reset while the interface runs does not lose them.
    const T_INTUITION_PREFS old = *prefs;
    *prefs = {
        .screenSaverDelay  = 240,
        .menuFont          = old.menuFont,
        .titleFont         = old.titleFont,
        .gadgetFont        = old.gadgetFont,
        .hoverFont         = old.hoverFont,
        .iconBank          = old.iconBank,
        .globalScale       = 1.0f,
        .hoverDelay        = 500,
        .borderWidth       = 4,
        .titleBarHeight    = 14,
        .keyDelay          = 500,
        .keyRepeat         = 50,
        .blinkRate         = 500,
        .scrollBarWidth    = 16,
        .menuDragHeight    = 10,
        .stickyDistance    = 4,
        .popupMenuDelay    = 500,
        .doubleClick       = 500,
        .readingSpeed      = 200,
        .screenshotQuality = 100,
        .screenshotWidth   = 800,
        .thumbnailQuality  = 100,
        .thumbnailWidth    = 80,
        .videoQuality      = 2,
        .videoWidth        = 800,
        .videoFps          = 1,
    };
    // Has to follow the assignment, which does not name the colours and so wipes them.
    InitDefaultColourScheme(&prefs->colours);
    SetFontScale(prefs->globalScale);
}

T_FONT* OpenInterfaceFont(const char* name)
{
    // A null or empty name goes straight to the default font, and so does a name that cannot be
    // opened. The result is null only if DEFAULT_FONT fails as well.
    T_FONT* font = name && *name ? OpenResourceAs<T_FONT>(&_FontBase.fonts, name, RES_SHARE) : nullptr;
    return font ? font : OpenResourceAs<T_FONT>(&_FontBase.fonts, DEFAULT_FONT, RES_SHARE);
}

T_TEXTURE_BANK* OpenIconBank(const char* name)
{
    // The pictures go to the card and leave no copy behind.
    constexpr uint32_t FLAGS = RES_SHARE | RES_OWN_NAME | RES_ACTIVATE | RES_ON_CARD | RES_CARD_ONLY;
    // There is no second choice as there is for the fonts. DrawIconResize and DrawIconResizeXY
    // draw nothing when the bank is null.
    return OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, name, FLAGS);
}

void ApplyIntuitionPrefs(const T_INTUITION_INIT* init)
{
    T_INTUITION_PREFS& prefs = _IntBase.prefs;
    if (init->prefs)
        prefs = *init->prefs;
    else
        InitDefaultIntuitionPrefs(&prefs);

    // Comes after the record is filled, as the fonts and the bank in the caller's preferences are
    // replaced by those named in init.
    prefs.menuFont   = OpenInterfaceFont(init->menuFont);
    prefs.titleFont  = OpenInterfaceFont(init->titleFont);
    prefs.gadgetFont = OpenInterfaceFont(init->gadgetFont);
    prefs.hoverFont  = OpenInterfaceFont(init->hoverFont);
    prefs.iconBank   = OpenIconBank(init->iconBank);
}
