// A palette inside the window of another tool, without title or frame. What the user changes is saved when it closes.
#pragma once

#include "tools/palette/palette.h"

struct t_Window;

constexpr int32_t PALETTE_COLUMNS = 8;      // they fill the window's width

// The place is on the screen. Grey fills the palette up to so many colours; a file that is missing will be made.
// Null for a damaged file.
t_Window* OpenPaletteWindow(t_Window* owner, const char* path, const T_RPOS& place, uint32_t colours);

// The palette in the window; null for any other window. Code that changes it sets the window's WINDOW_MODIFIED.
T_PALETTE* PaletteOfWindow(const t_Window* window);

// Writes the changes, if there are any. A failure is shown to the user. ACT_TERMINATE does the same, and closes only after success.
bool SavePaletteWindow(t_Window* window);
