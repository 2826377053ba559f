// The font selector as tools open it: with the interface's fonts, and once for each window.
#pragma once

#include "intuition/selectors/font_selector.h"

void       OpenFontChoice(t_Window* owner, uint32_t id, const char* title);
T_FONTSEL* FontChoiceOf(const t_Window* owner);         // null when none is open
