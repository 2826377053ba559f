// What the files of the menu share.
#pragma once

#include <string>

#include "game/menu/menu.h"
#include "intuition/gadget/gadget_type.h"

std::string InterfaceFolder(const char* folder);        // below the application's; ends in "\"
T_FONT*     SmallerFont(const T_FONT* font);            // the next installed size of its face, or null
void        FreeInterfaceImages();

void DrawMenuBackground(t_Handler* part);
void DrawNotice();
void ForgetMenuWindow(t_Window* window);                // a page or a box that closes
