// Baking: the composed skin becomes the compressed picture that races use. Only the display task may.
#pragma once

#include "game/skin/skin_composition.h"
#include "game/skin/skin_library.h"

// For another program: "Creation\Skins\<vehicle>_<skin>.png".
std::string ExportedSkinPath(const char* vehicle, const char* skin);
bool        ExportSkinPicture(cSkinComposer* composer, const char* vehicle, T_SKIN* skin);

// Writes "Resources\Textures\Skins\<vehicle>_<skin>.tex", and the skin's file. False when something wasn't written, and for the name of a
// shipped skin: the old picture stays.
bool BakeSkinTexture(cSkinComposer* composer, const char* vehicle, T_SKIN* skin);
bool BakeSkinFile(cSkinComposer* composer, const char* vehicle, const char* path);

// A friend's skin came with its picture, but without those of its stickers: what we can bake shows less. False for all others.
bool KeepFriendsPicture(const char* vehicle, const T_SKIN_FILE& file);

void BakeOutdatedSkins(const char* vehicle);        // those whose file is newer than their picture
