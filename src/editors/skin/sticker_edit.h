// Finding and changing stickers. Points are in skin coordinates.
#pragma once

#include "game/skin/sticker_shape.h"

struct T_STICKER_HIT
{
    T_SKIN_STICKER* sticker = nullptr;
    uint8_t         mirror  = 0;        // of the copy that was hit
};

// From below the given one down, and then on from the top: repeated clicks go through all that overlap.
T_STICKER_HIT FindStickerAt(const T_SKIN* skin, const fvector2& point, const T_SKIN_STICKER* above = nullptr);

// On top, or with the values, width and place in the list of the one that it replaces. Null when the picture is missing.
T_SKIN_STICKER* DropSticker(T_SKIN* skin, const char* picture, const fvector2& point, T_SKIN_STICKER* replaced = nullptr);

void MoveStickerTo(T_STICKER_VALUES* sticker, const fvector2& point);       // but not off the skin
void ToggleStickerFlag(T_STICKER_VALUES* sticker, uint8_t flag);            // one mirror takes the place of the other
bool ApplyStickerKey(T_STICKER_VALUES* sticker, uint16_t key, bool shift, bool ctrl);      // false: it means nothing here
