// The editor of the driving lines. It is a page of the built-in Ferwick, below "Track Info".
#pragma once

struct t_Window;
struct T_CREATE_APPLICATION;

t_Window* OpenTrackWalkerWindow(T_CREATE_APPLICATION* create);      // the Ferwick, with that page
