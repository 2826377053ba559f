// The control panel's pages. Each edits the live settings; the session stores them.
#pragma once

#include "tools/frame/frame.h"
#include "tools/frame/page.h"

// Numbers in the setup "AppPrefs".
enum T_PREFS_PAGE : uint16_t
{
    PAGE_FONT = 1, PAGE_DISPLAY, PAGE_FRAME, PAGE_COLOUR, PAGE_KEYBOARD, PAGE_LANGUAGE, PAGE_SOUND, PAGE_MOUSE,
    PAGE_SERVOS,
};

void ShowFontPage(cTool* panel);
void ShowDisplayPage(cTool* panel);
void ShowFramePage(cTool* panel);
void ShowColourPage(cTool* panel);
void ShowKeyboardPage(cTool* panel);
void ShowMousePage(cTool* panel);
void ShowLanguagePage(cTool* panel);
void ShowSoundPage(cTool* panel);
void ShowServoPage(cTool* panel);

void ResetFonts();

struct T_WINCOLOURS;
void ShowNewColours(const T_WINCOLOURS& before);        // after a change of the scheme
