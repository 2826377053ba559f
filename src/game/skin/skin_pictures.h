// The pictures that a skin is composed of. They lie below "Resources\Bitmaps\Skins"; only painting and baking load them.
#pragma once

#include <string>

#include "game/skin/skin.h"

struct T_RASTER;

enum class SkinPicture
{
    Base, LightMap, Motif,      // in the folder of a vehicle
    Grain, Sticker,
    Thumbnail,
};

std::string SkinPictureFolder(SkinPicture kind, const T_SKIN* skin);        // ends in "\"

// The picture's longer side gets that many pixels. The raster becomes ARGB_8888.
void ScalePicture(T_RASTER* picture, uint32_t longerSide);

// One use of the picture's texture, which is shared by its path; null when it can't be had. Where the file is missing, one of the same name
// in another format serves. A sticker may fill only the upper left of its texture.
T_TEXTURE* LoadSkinTexture(SkinPicture kind, const std::string& folder, const std::string& name);

// A motif, grain or sticker whose picture is missing stays, unseen, for the day that it is back.
void LoadSkinPictures(T_SKIN* skin);
bool HasSkinPictures(const T_SKIN* skin);       // all their files are there

// With their pictures; an empty name gives none.
void            SetSkinMotif(T_SKIN* skin, const std::string& name);
void            SetSkinGrain(T_SKIN* skin, const std::string& name);
T_SKIN_STICKER* AddSticker(T_SKIN* skin, const char* name, const T_STICKER_VALUES& values);     // on top; null without its picture

// --- From one skin to another. Without load the target gets the names of the pictures alone.
void CopyColours(T_SKIN* target, const T_SKIN* source, bool load);      // layers and motif
void CopyGrain(T_SKIN* target, const T_SKIN* source, bool load);        // and the shine of the body
void CopyStickers(T_SKIN* target, const T_SKIN* source, bool load);     // in place of its own
