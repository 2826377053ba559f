// What a start with "-CONF" sets of a player's choices comes from another program, and holds for this run. Stored is what stood there
// before, unless the player has chosen anew since.
#pragma once

#include <map>
#include <string>
#include <string_view>

using T_CHOICES = std::map<const void*, std::string>;       // the bytes of each, by its place

void        Game_KeepChoices(const T_CHOICES& own, const T_CHOICES& given);     // replaces what was kept before
std::string Game_ChoiceToStore(const void* place, std::string_view now);
