#include "vehicles/game_link.h"

#include <memory>

T_GAME_LINK GameLink;

void ResetGameLink()
{
    std::destroy_at(&GameLink);
    std::construct_at(&GameLink);
}
