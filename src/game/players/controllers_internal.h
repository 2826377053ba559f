// What the sources of the controllers share.
#pragma once

#include <string>

void Game_InitMenuMapper();
void Game_InitControllerTexts();
void Game_FreeControllerTexts();

// --- The user's "Controllers_config.ini"
std::string Game_ControllerFilePath();
bool        Game_MayWriteControllerFile();

// Makes the file the local player's: writes his copy, when he has one and files may be written.
void Game_RestoreControllerFile();
