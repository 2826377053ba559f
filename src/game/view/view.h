// Looking at a race.
#pragma once

struct T_GAME_VIEWS
{
};
