// The font selector as tools open it: with the interface's fonts, and once for each window. And what they do with its answer.
#pragma once

#include "intuition/selectors/font_selector.h"

void       OpenFontChoice(t_Window* owner, uint32_t id, const char* title);
T_FONTSEL* FontChoiceOf(const t_Window* owner);         // null when none is open
void       ChangeFont(T_FONT*& font, const char* name); // the old one goes after this pass: something may still be drawn with it
