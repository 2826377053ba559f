// What a driver can win.
#pragma once

#include "picture.h"

struct T_METAL
{
    uint32_t light, body, shade;
    bool     isWon;
};

// Gold, silver, bronze, and the grey of one that wasn't won.
constexpr T_METAL METALS[] = {
    {0xFFFFE9A0, 0xFFF2B824, 0xFFB87F0E, true},
    {0xFFFAFCFF, 0xFFBFC7D2, 0xFF848E9C, true},
    {0xFFF5BE92, 0xFFC67A3E, 0xFF8A4E22, true},
    {0xFF4A515C, 0xFF3A404A, 0xFF2C313A, false},
};

cPicture MedalPicture(const T_METAL& metal);
cPicture TimerPicture(const T_METAL& metal);
cPicture DuelCupPicture(const T_METAL& metal);
cPicture ChampionshipCupPicture(const T_METAL& metal);
