// Pictures of pages, splash screens and rewards, from the application's "Resources\Interface".
#pragma once

#include <cstdint>

#include "game/menu/interface_design.h"

struct T_TEXTURE;

constexpr const char* MENU_BACKGROUND = "Background";

// From the folder of the screen's aspect, else from "Common"; without an extension each known one is tried. Null when there is
// none. It is no larger than it takes to cover the game window, or the room. The caller gives it back with RemoveResource.
T_TEXTURE* LoadInterfaceImage(const char* name);
T_TEXTURE* LoadInterfaceImageFile(const char* path, const T_RPOS& room);

// The same, looked for once and kept until the interface closes.
T_TEXTURE* Game_InterfaceImage(const char* name, const T_RPOS& room = Game_InterfaceArea());
void       Game_DrawLevelImage(const char* level, const T_RPOS& rect);      // the menu background stands in for a missing one

enum T_TROPHY_KIND : uint32_t
{
    TROPHY_MEDAL,
    TROPHY_TIMER,
    TROPHY_DUEL_CUP,
    TROPHY_CHAMPIONSHIP_CUP,
    TROPHY_KINDS,
};
T_TEXTURE* Game_TrophyImage(T_TROPHY_KIND kind, uint32_t metal);    // 0 gold, 1 silver, 2 bronze, else grey; may be null

const char* Game_AspectFolder();                    // "aspect_4.3", "aspect_16.10" or "aspect_16.9"

// Neither stretches: the first fills the rectangle and loses what sticks out, the second shows all of the picture in its middle.
// A null image draws nothing.
void Game_DrawImageCovering(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint = 0xFFFFFFFF);
void Game_DrawImageWithin(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint = 0xFFFFFFFF);
