// The materials of a truck's scene.
#pragma once

#include <cstdint>

#include "description.h"

struct T_MODEL_SCENE;

// How the paint shines, as the scene's material has it and as each skin sets it again. The numbers are those of the skins.
struct T_SHINE { int glossiness, level, mirror; };
constexpr T_SHINE  BODY_SHINE = {60, 50, 50};
constexpr uint32_t GLASS_TINT = 0x101418;

struct T_TRUCK_MATERIALS
{
    uint16_t body, glass, black, chrome, mirror, parts, plate, cabin, white, suit, brakeLight, shadow, rim, tyre;
    uint16_t blur[4];           // of the wheels' rims
};

T_TRUCK_MATERIALS AddTruckMaterials(T_MODEL_SCENE* scene, const T_TRUCK& truck);
