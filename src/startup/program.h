// The program entry: one instance at a time, its main window, its settings, then the engine.
#pragma once

#include <cstdint>

// 1 after a normal run; -1 when another instance runs, or without a window or the engine. The caller closes the host's window.
int32_t WinMain(const char* commandLine);

struct t_Window;
t_Window* OpenCommandLineFile(const char* path);        // with the application that its extension names; null without one
