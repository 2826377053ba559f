// The materials of a truck's scene.
#pragma once

#include <cstdint>
#include <string>

struct T_MODEL_SCENE;

struct T_TRUCK_MATERIALS
{
    uint16_t body, glass, black, chrome, parts, cabin, white, shadow, rim, tyre;
    uint16_t blur[4];           // of the wheels' rims
};

T_TRUCK_MATERIALS AddTruckMaterials(T_MODEL_SCENE* scene, const std::string& truck);
