// What all tools stand on, built in or plug-in. A tool is a class over cTool, and its open function a row of steps:
//
//     t_Window* OpenPaintWindow(T_CREATE_APPLICATION* create)
//     {
//         if (ActivateRunning<cPaint>())
//             return nullptr;
//         return (new cPaint)->Open(create);
//     }
//
//     t_Window* cPaint::Open(const T_CREATE_APPLICATION* create)
//     {
//         if (!OpenTool(create, "Paint", IDCMP_KEY | IDCMP_RECEIVE_OBJECT))
//             return nullptr;
//         RegisterCommands(State(), "File", FILE_COMMANDS);
//         BuildMenus(Window(), MENUS, State());
//         ReadSettings(OpenSetup("AppPaint"));
//         RestoreWindows();
//         return Window();
//     }
#pragma once

#include "tools/frame/document.h"
#include "tools/frame/finder_drop.h"
#include "tools/frame/menus.h"
#include "tools/frame/paths.h"
#include "tools/frame/record.h"
#include "tools/frame/texts.h"
#include "tools/frame/tool.h"
#include "tools/frame/tool_window.h"
