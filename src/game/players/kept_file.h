// Files that can't be read are never lost: other keys, or a later version of the game, may still read them.
#pragma once

#include <string>

bool Game_HasContent(const std::string& path);              // true for one that can't be read; an empty one counts as missing
void Game_TellOfUnreadableFile(const std::string& path);    // once the home page is there
bool Game_CopyFileAside(const std::string& path);           // to the first free name that ends in ".kept" and a number, and tells of that

// A tool setup that holds players, and that the next save replaces.
void Game_KeepDamagedSetup(const char* name);
