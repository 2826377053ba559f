// The stack of pages.
#pragma once

struct T_GAME_MENU
{
};
