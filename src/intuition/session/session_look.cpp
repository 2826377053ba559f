// Colours and preferences of the interface in a session's file.
#include <algorithm>
#include <array>
#include <cmath>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/session/session_file.h"
#include "intuition/session/task_bar.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// --- Colours, in the order in which they are written

static constexpr const char* COLOUR_SECTION = "Colour Scheme";

// The id of each entry is an index into prefs.colours.colour, so one table serves both reading and
// writing. The empty entry must stay last, since WriteColours runs until it meets a command
// without a name.
static constexpr T_SCRIPT_COMMAND COLOUR_COMMANDS[] = {
    {"EDGE_HI", COLOUR_EDGE_HI, 1},
    {"EDGE_LO", COLOUR_EDGE_LO, 1},
    {"WORK_AREA", COLOUR_WORK_AREA, 1},
    {"WORK_TEXT", COLOUR_WORK_TEXT, 1},
    {"SYSTEM_AREA", COLOUR_SYSTEM_AREA, 1},
    {"SYSTEM_BACK", COLOUR_SYSTEM_BACK, 1},
    {"SYSTEM_TEXT", COLOUR_SYSTEM_TEXT, 1},
    {"TITLE_ACTIVE", COLOUR_TITLE_ACTIVE, 1},
    {"TITLE_INACTIVE", COLOUR_TITLE_INACTIVE, 1},
    {"TITLETEXT_ACTIVE", COLOUR_TITLETEXT_ACTIVE, 1},
    {"TITLETEXT_INACTIVE", COLOUR_TITLETEXT_INACTIVE, 1},
    {"MENU_TEXTAPPLICATIONBACK", COLOUR_MENU_TEXTAPPLICATIONBACK, 1},
    {"MENU_HI", COLOUR_MENU_HI, 1},
    {"MENU_TEXTLO", COLOUR_MENU_TEXTLO, 1},
    {"MENU_TEXTHI", COLOUR_MENU_TEXTHI, 1},
    {"MENU_TEXTDISABLED", COLOUR_MENU_TEXTDISABLED, 1},
    {"MENU_TEXTINACTIVE", COLOUR_MENU_TEXTINACTIVE, 1},
    {"DESKTOP", COLOUR_DESKTOP, 1},
    {"HOVER_BACK", COLOUR_HOVER_BACK, 1},
    {"HOVER_TEXT", COLOUR_HOVER_TEXT, 1},
    {},
};

// Called back with the id of a command as the slot. A colour that the file doesn't mention keeps
// the value it had.
static void ReadColour(uint16_t slot, t_sList* fields)
{
    T_FIELD_CURSOR cursor                = FirstField(fields);
    _IntBase.prefs.colours.colour[slot] = static_cast<uint32_t>(GetScriptNumber(&cursor));
}

// Puts the colours of the named session straight into the prefs in use. The current session keeps
// everything else, but its next save writes these colours into its own file.
void ReadColourScheme(const char* session)
{
    GenericReadScript(SessionFilePath(session), COLOUR_SECTION, COLOUR_COMMANDS, ReadColour);
}

bool ReadColours(t_Script* script)
{
    return ReadScriptCommands(script, COLOUR_SECTION, COLOUR_COMMANDS, ReadColour);
}

void WriteColours(t_Script* script)
{
    t_sList* list = StartWriteScript(script, COLOUR_SECTION);
    // Eight hexadecimal digits with leading zeros: 0xff8000 is written as "0x00ff8000".
    for (const T_SCRIPT_COMMAND* command = COLOUR_COMMANDS; command->name; ++command)
        WriteScriptData(WriteScriptCommandName(list, command->name), FormatText("0x%08x", _IntBase.prefs.colours.colour[command->id]));
    FinishWriteScript(script);
}

// --- Preferences

namespace
{
constexpr const char* PREFS_SECTION = "IntuitionPrefs";

// Values outside of these limits come from a damaged file and would leave nothing to work with.
struct T_NUMBER_PREF
{
    // The pointer to member lets reading and writing reach a preference through its row instead of
    // through a case of its own. Both limits are inclusive.
    const char* name;
    uint16_t T_INTUITION_PREFS::*value;
    uint16_t least, most;
};

// The position of a row is the id of its command, by which ReadPreference finds the row again. The
// file holds names and not ids, so rows can move without harm to old files. SCROLLBAR_WIDTH has
// the one lower limit above 0: a stored 2 is read as 4, and 300 as 100.
constexpr T_NUMBER_PREF NUMBERS[] = {
    {"HOVER_DELAY", &T_INTUITION_PREFS::hoverDelay, 0, UINT16_MAX},
    {"TITLEBAR_HEIGHT", &T_INTUITION_PREFS::titleBarHeight, 0, 100},
    {"BORDER_WIDTH", &T_INTUITION_PREFS::borderWidth, 0, 32},
    {"KEY_DELAY", &T_INTUITION_PREFS::keyDelay, 0, UINT16_MAX},
    {"KEY_REPEAT", &T_INTUITION_PREFS::keyRepeat, 0, UINT16_MAX},
    {"BLINK_RATE", &T_INTUITION_PREFS::blinkRate, 0, UINT16_MAX},
    {"SCROLLBAR_WIDTH", &T_INTUITION_PREFS::scrollBarWidth, 4, 100},
    {"MENUDRAG_HEIGHT", &T_INTUITION_PREFS::menuDragHeight, 0, 100},
    {"STICKY_DISTANCE", &T_INTUITION_PREFS::stickyDistance, 0, 100},
    {"POPUP_MENU_DELAY", &T_INTUITION_PREFS::popupMenuDelay, 0, UINT16_MAX},
    {"VIDEO_SYNC", &T_INTUITION_PREFS::videoSync, 0, UINT16_MAX},
    {"DBL_CLICK", &T_INTUITION_PREFS::doubleClick, 0, UINT16_MAX},
    {"READING_SPEED", &T_INTUITION_PREFS::readingSpeed, 0, UINT16_MAX},
    {"SCREENSHOT_QUALITY", &T_INTUITION_PREFS::screenshotQuality, 0, 100},
    {"SCREENSHOT_WIDTH", &T_INTUITION_PREFS::screenshotWidth, 0, UINT16_MAX},
    {"SCREENSHOT_FORMAT", &T_INTUITION_PREFS::screenshotFormat, 0, UINT16_MAX},
    {"THUMBNAIL_QUALITY", &T_INTUITION_PREFS::thumbnailQuality, 0, 100},
    {"THUMBNAIL_WIDTH", &T_INTUITION_PREFS::thumbnailWidth, 0, 4096},
    {"VIDEO_QUALITY", &T_INTUITION_PREFS::videoQuality, 0, UINT16_MAX},
    {"VIDEO_WIDTH", &T_INTUITION_PREFS::videoWidth, 0, UINT16_MAX},
    {"VIDEO_FORMAT", &T_INTUITION_PREFS::videoFormat, 0, UINT16_MAX},
    {"VIDEO_FPS", &T_INTUITION_PREFS::videoFps, 0, UINT16_MAX},
};

struct T_FONT_PREF
{
    const char* name;
    T_FONT* T_INTUITION_PREFS::*font;
};

constexpr T_FONT_PREF FONTS[] = {
    {"MENU_FONT", &T_INTUITION_PREFS::menuFont},
    {"TITLE_FONT", &T_INTUITION_PREFS::titleFont},
    {"GADGET_FONT", &T_INTUITION_PREFS::gadgetFont},
    {"HOVER_FONT", &T_INTUITION_PREFS::hoverFont},
};

// Commands count through numbers and fonts; these follow.
constexpr uint16_t FIRST_FONT   = std::size(NUMBERS);
// With 22 numbers and 4 fonts, the fonts have the ids 22 to 25, TASKBAR is 26 and GLOBAL_SCALE 27.
// ReadPreference tests the ranges in this order.
constexpr uint16_t TASKBAR      = FIRST_FONT + std::size(FONTS);
constexpr uint16_t GLOBAL_SCALE = TASKBAR + 1;

constexpr auto MakePrefsCommands()
{
    // Two more than the last id: one because ids start at 0, one for the empty entry that ends the
    // table. The braces clear all entries, and nothing below fills number 28.
    std::array<T_SCRIPT_COMMAND, GLOBAL_SCALE + 2> commands{};
    for (uint16_t i = 0; i < FIRST_FONT; ++i)
        commands[i] = {NUMBERS[i].name, i, 1};
    for (uint16_t i = 0; i < std::size(FONTS); ++i)
        commands[FIRST_FONT + i] = {FONTS[i].name, static_cast<uint16_t>(FIRST_FONT + i), 1};
    commands[TASKBAR]      = {"TASKBAR", TASKBAR, 1};
    commands[GLOBAL_SCALE] = {"GLOBAL_SCALE", GLOBAL_SCALE, 1};
    return commands;
}
constexpr auto PREFS_COMMANDS = MakePrefsCommands();

// Opened before the old one goes: often they are the same.
void ChangeFont(T_FONT** font, const char* name)
{
    T_FONT* old = *font;
    *font       = OpenInterfaceFont(name);
    // A slot that held no font has nothing to give back.
    if (old)
        RemoveResource(old);
}

void SetGlobalScale(float scale)
{
    constexpr float LEAST = 0.25f;
    constexpr float MOST  = 8.0f;

    // 0, a negative number and NaN all fail the comparison and give 1. Other values are brought
    // into the range: 0.1 becomes 0.25, and 20 becomes 8. The fonts get the corrected value, so
    // that they agree with the prefs.
    _IntBase.prefs.globalScale = scale > 0.0f ? std::clamp(scale, LEAST, MOST) : 1.0f;
    SetFontScale(_IntBase.prefs.globalScale);
}

void ReadPreference(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    // A command without a field changes nothing.
    if (!cursor->succ)
        return;
    // The address that ReadPreferences left in user1; only TASKBAR writes through it.
    auto* taskBar = UserOf<uint16_t>(cursor);
    // The number is clamped while it is still signed and 32 bits wide. Cast first, -1 would turn
    // into 65535 and pass as a large value.
    if (id < FIRST_FONT)
        _IntBase.prefs.*NUMBERS[id].value =
            static_cast<uint16_t>(std::clamp<int32_t>(GetScriptNumber(&cursor), NUMBERS[id].least, NUMBERS[id].most));
    else if (id < TASKBAR)
        ChangeFont(&(_IntBase.prefs.*FONTS[id - FIRST_FONT].font), GetScriptString(&cursor));
    else if (id == TASKBAR)
        *taskBar = static_cast<uint16_t>(GetScriptNumber(&cursor));
    else
        SetGlobalScale(GetScriptFloat(&cursor));
}
}

// The placement goes back to the caller instead of into the prefs, because the task bar is built
// later. 0 stands for a file that names no place and becomes the bottom. This is done even when
// the section is missing, so the caller can use the placement whatever the result.
bool ReadPreferences(t_Script* script, uint16_t* taskBar)
{
    *taskBar        = 0;
    script->user1   = reinterpret_cast<uintptr_t>(taskBar);
    const bool read = ReadScriptCommands(script, PREFS_SECTION, PREFS_COMMANDS.data(), ReadPreference);
    if (*taskBar == 0)
        *taskBar = TASKBAR_BOTTOM;
    return read;
}

void ResetLook()
{
    InitDefaultIntuitionPrefs(&_IntBase.prefs);
    // Fonts are resources that must be given back, so each slot goes through ChangeFont.
    for (const T_FONT_PREF& font : FONTS)
        ChangeFont(&(_IntBase.prefs.*font.font), DEFAULT_FONT);
}

void WritePreferences(t_Script* script)
{
    const T_INTUITION_PREFS& prefs = _IntBase.prefs;
    t_sList*                 list  = StartWriteScript(script, PREFS_SECTION);
    for (const T_NUMBER_PREF& number : NUMBERS)
        WriteScriptUWord(WriteScriptCommandName(list, number.name), prefs.*number.value);
    // The language belongs to _ExecBase and not to the prefs. PREFS_COMMANDS has no entry for it,
    // so ReadPreference never gets to see it.
    WriteScriptULong(WriteScriptCommandName(list, "LANGUAGE"), _ExecBase.language);
    // An empty slot is left out; reading such a file leaves that font as it is.
    for (const T_FONT_PREF& font : FONTS)
        if (prefs.*font.font)
            WriteScriptString(WriteScriptCommandName(list, font.name), (prefs.*font.font)->name);
    WriteScriptString(WriteScriptCommandName(list, "INTERNAL_LINK"), "");
    // ReadPreferences doesn't store the placement in the prefs, so it has to be asked for here.
    WriteScriptUWord(WriteScriptCommandName(list, "TASKBAR"), GetTaskBarPlacement());
    WriteScriptFloat(WriteScriptCommandName(list, "GLOBAL_SCALE"), prefs.globalScale);
    FinishWriteScript(script);
}
