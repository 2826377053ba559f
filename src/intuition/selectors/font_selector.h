// The font selector: a file selector with samples of the chosen font beside the files.
#pragma once

#include "intuition/selectors/file_selector.h"

struct T_FONT;

// Zero bytes are a valid start. The owner hears what it hears of a file selector.
struct T_FONTSEL_INIT
{
    T_FILE_REQUESTER_INIT files;            // without callback and "Cancel", which are the selector's own
    const char*           sampleName;       // first line of the samples; null: a sentence in the current language
};

struct T_FONTSEL : t_Handler        // "FontSel" among the window's parts; the user data is the caller's own
{
    T_FONT*          font;          // loaded last; null when that failed. It goes with the selector
    t_Window*        window;
    T_FILE_SELECTOR* selector;
    t_gadget*        samples;
};

T_FONTSEL* NewFontSelector(const T_FONTSEL_INIT* init);

// Shows the samples in the chosen font, for the answer to ACT_REQUESTER_PREVIEW. By its path, else by its name among
// the installed fonts. Null, with a message, when it can't be opened.
T_FONT* LoadFontFromSelector(T_FONTSEL* selector, bool byFullPath);
