// The interface's colours, fonts, sizes and delays. A session changes them key by key.
#pragma once

#include <cstdint>

struct T_FONT;
struct T_TEXTURE_BANK;

enum T_COLOUR_SLOT : uint32_t
{
    COLOUR_EDGE_HI,                 // light edge of raised frames
    COLOUR_EDGE_LO,                 // dark edge of raised frames
    COLOUR_WORK_AREA,               // fields
    COLOUR_WORK_TEXT,
    COLOUR_SYSTEM_AREA,             // window backgrounds, buttons, bars
    COLOUR_SYSTEM_BACK,             // highlighted faces, tracks
    COLOUR_SYSTEM_TEXT,             // also glyphs of buttons and arrows
    COLOUR_TITLE_ACTIVE,
    COLOUR_TITLE_INACTIVE,
    COLOUR_TITLETEXT_ACTIVE,
    COLOUR_TITLETEXT_INACTIVE,
    COLOUR_MENU_HI,                 // background of the highlighted item, of selections
    COLOUR_MENU_TEXTLO,
    COLOUR_MENU_TEXTHI,             // highlighted text, shadow of disabled text
    COLOUR_MENU_TEXTDISABLED,
    COLOUR_MENU_TEXTINACTIVE,
    COLOUR_MENU_TEXTAPPLICATIONBACK,
    COLOUR_HOVER_BACK,
    COLOUR_HOVER_TEXT,
    COLOUR_DESKTOP,
    COLOUR_SLOTS,
};

struct T_WINCOLOURS
{
    uint32_t colour[COLOUR_SLOTS];  // 0xAARRGGBB
};

enum T_SCREENSHOT_FORMAT : uint16_t
{
    SCREENSHOT_JPG = 0,
    SCREENSHOT_BMP = 1,
    SCREENSHOT_TGA = 2,
    SCREENSHOT_PNG = 3,
};

struct T_INTUITION_PREFS
{
    T_WINCOLOURS    colours;
    uint32_t        screenSaverDelay;
    T_FONT*         menuFont;
    T_FONT*         titleFont;
    T_FONT*         gadgetFont;         // also of message boxes and progress bars
    T_FONT*         hoverFont;
    T_TEXTURE_BANK* iconBank;           // "IntuitionIcons"
    float           globalScale;        // of all fonts; never 0
    uint16_t        hoverDelay;         // ms of rest before a hover
    uint16_t        borderWidth;        // pixels
    uint16_t        titleBarHeight;     // least one, pixels
    uint16_t        keyDelay;           // ms until a held key or button repeats
    uint16_t        keyRepeat;          // ms between repeats
    uint16_t        blinkRate;          // ms
    uint16_t        scrollBarWidth;     // pixels
    uint16_t        menuDragHeight;     // strip by which a menu box is torn off, pixels
    uint16_t        taskBar;
    uint16_t        stickyDistance;     // pixels within which dragged windows snap; 0: never
    uint16_t        popupMenuDelay;     // ms until a sub-menu opens
    uint16_t        videoSync;
    uint16_t        doubleClick;        // ms
    uint16_t        readingSpeed;       // ms a word of a hover text stays
    uint16_t        screenshotQuality;  // percent
    uint16_t        screenshotWidth;    // pixels
    uint16_t        screenshotFormat;   // T_SCREENSHOT_FORMAT
    uint16_t        thumbnailQuality;   // percent
    uint16_t        thumbnailWidth;     // pixels
    uint16_t        videoQuality;
    uint16_t        videoWidth;         // pixels
    uint16_t        videoFormat;
    uint16_t        videoFps;
};

struct T_INTUITION_INIT;

// Of every text of the interface, and in place of a font that is missing.
constexpr const char* DEFAULT_FONT = "MS Sans Serif8";
T_FONT* OpenInterfaceFont(const char* name);

// Ready to be drawn; null when it is missing. Given back with RemoveResource.
T_TEXTURE_BANK* OpenIconBank(const char* name);

void InitDefaultColourScheme(T_WINCOLOURS* colours);
void InitDefaultIntuitionPrefs(T_INTUITION_PREFS* prefs);       // leaves the fonts and the icon bank alone
void ApplyIntuitionPrefs(const T_INTUITION_INIT* init);
