// What the sources of the controllers share.
#pragma once

#include <string>
#include <vector>

#include "exec/script/script.h"

void Game_InitMenuMapper();
void Game_InitControllerTexts();
void Game_FreeControllerTexts();

// --- The user's "Controllers_config.ini"
std::string Game_ControllerFilePath();
bool        Game_MayWriteControllerFile();

// Makes the file the local player's: writes his copy, when he has one and files may be written.
void Game_RestoreControllerFile();

// --- Which controllers the bindings of "Multiple" mean
void Game_PlaceMergedControllers();                             // before bindings are read: those that are here
const std::vector<std::string>& Game_MergedControllers();       // to be stored with the bindings

// From the fields behind the device's name; then an axis that was stored with them is found at its present place.
std::vector<std::string> Game_ReadMergedControllers(T_FIELD_CURSOR cursor);
uint16_t                 Game_PlaceMergedElement(uint16_t element, const std::vector<std::string>& names);
