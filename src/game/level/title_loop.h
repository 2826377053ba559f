// What is shown while nobody plays: the splash screens, and replays after a while without input.
#pragma once

struct t_List;
struct t_Window;

void Game_DoSplashScreen(const t_List* names);      // returns when the last has faded, or at a key or a click

void Game_AttractIdle(t_Window* window);            // once a frame, with the page that waits for input
void Game_ResetAttractTimer();
void Game_NextAttractReplay();                      // or a race in its place, as long as there is no such file
void Game_BeginAttract();                           // the level that runs now is watched by nobody in particular
void Game_RunAttract();                             // once a frame while a level runs: any touch ends it
