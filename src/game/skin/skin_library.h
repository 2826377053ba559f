// The skins that players have made, as files. Nothing here destroys another skin or a picture that came with the game.
#pragma once

#include <string>
#include <vector>

#include "game/skin/skin_set.h"

struct T_SKIN_FILE
{
    std::string               path;
    std::string               skin;         // its name
    std::vector<T_SKIN_LAYER> layers;
};

std::vector<T_SKIN_FILE> ListSkinFiles(const char* vehicle);                        // without damaged and nameless ones
std::string              ScanVehicleSkins(const char* vehicle, const char* skin);   // its file; empty: it has none
std::string              FindFreeSkinFileName(const char* vehicle);                 // empty when all are taken
std::string              BakedSkinPath(const char* vehicle, const char* skin);
bool                     IsSkinBaked(const char* vehicle, const T_SKIN_FILE& file);     // since its file was written

// A name is taken when a skin of any vehicle has the picture that it would get.
bool        IsSkinNameTaken(const char* vehicle, const char* skin);
bool        IsShippedSkinName(const char* vehicle, const char* skin);
std::string FreeSkinName(const char* vehicle, const std::string& wanted);       // with a number while it is taken

// The copy's path, or empty. Like a renamed skin it has the picture that was baked before.
std::string DuplicateSkinFile(const char* vehicle, const T_SKIN_FILE& file);
bool        RenameSkinFile(const char* vehicle, const T_SKIN_FILE& file, const std::string& name);      // false for a taken or unsafe one

// With its entry and pictures; a file of the same skin name must then be baked again. A player who wore the skin gets the vehicle's first
// one.
bool DeleteSkinFiles(const char* vehicle, const T_SKIN_FILE& file);

void ForgetOpenSkinPicture(const char* vehicle, const char* skin);      // its file has changed: the next truck loads it anew
