// The game as an application of the interface.
#pragma once

struct T_CREATE_APPLICATION;
struct t_Window;

t_Window* OpenGameWindow(T_CREATE_APPLICATION* create);
