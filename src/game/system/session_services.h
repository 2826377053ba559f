// What the game says to the master browser and to the launch manager of a venue, outside any session.
#pragma once

#include <cstdint>

void Game_SendAliveToMasterBrowser();           // its answer sets GAME_BROWSER_ALIVE
void Game_SendToLaunchManager(uint32_t id);     // a message without fields; nothing when none has started the game
