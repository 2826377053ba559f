// Stands in for the built-in tools until they are there: none opens.
#include "tools/tools.h"

t_Window* OpenConsoleWindow(T_CREATE_APPLICATION*) { return nullptr; }
t_Window* OpenPrefrencesWindow(T_CREATE_APPLICATION*) { return nullptr; }
t_Window* OpenWalkerWindow(T_CREATE_APPLICATION*) { return nullptr; }
t_Window* OpenFinderWindow(T_CREATE_APPLICATION*) { return nullptr; }
t_Window* OpenMagnifyWindow(T_CREATE_APPLICATION*) { return nullptr; }
t_Window* OpenKortalWindow(T_CREATE_APPLICATION*) { return nullptr; }
