// What the game says to the master browser and to the launch manager of a venue, outside any session.
#pragma once

void Game_SendAliveToMasterBrowser();           // its answer sets GAME_BROWSER_ALIVE

// How this run is to be driven, and how its seat comes to rest. The question is repeated until the seat's level has come: a cable may be
// out, or the launch manager be starting anew.
void Game_AskForLaunchOptions();
void Game_AwaitLaunchOptions();
