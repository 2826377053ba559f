// What lives on the graphics card, as texture and geometry records hold it.
#pragma once

#include <cstdint>

#include "host/display/resources.h"

// A texture record's card pointer after a release or a failed download.
inline T_CARD_TEXTURE* const NO_CARD_TEXTURE = reinterpret_cast<T_CARD_TEXTURE*>(intptr_t{-1});

inline bool HasCardTexture(const T_CARD_TEXTURE* texture)
{
    return texture && texture != NO_CARD_TEXTURE;
}
