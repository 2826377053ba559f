// The built-in tools as applications of the interface. Each returns its window, or null when nothing opens.
#pragma once

struct T_CREATE_APPLICATION;
struct t_Window;

t_Window* OpenConsoleWindow(T_CREATE_APPLICATION* create);
t_Window* OpenPrefrencesWindow(T_CREATE_APPLICATION* create);
t_Window* OpenFinderWindow(T_CREATE_APPLICATION* create);
t_Window* OpenMagnifyWindow(T_CREATE_APPLICATION* create);
t_Window* OpenKortalWindow(T_CREATE_APPLICATION* create);
