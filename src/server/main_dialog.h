// What the main dialog of a mode and the tray icon do. On the main thread, but for the refresh.
#pragma once

#include "server/options.h"
#include "server/server_windows.h"

T_SERVER_ICON GetModeIcon(ServerRunMode mode, bool alert);

void InitMainDialog(MarvaneApp& app);           // once it exists
void OnServerCommand(MarvaneApp& app, T_SERVER_CONTROL command);
void OnMainDialogMinimised(MarvaneApp& app, bool minimised);
void OnMainDialogClose(MarvaneApp& app);        // ends the program, unless the operator thinks better of it

// The timer's work, with or without windows.
void RefreshServerPage(MarvaneApp& app);
