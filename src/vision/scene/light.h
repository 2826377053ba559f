// Lights of a scene. The programs and the materials know two: the sky light, first in the list, and the sun light.
#pragma once

#include <cstdint>

#include "host/display/states.h"
#include "picasso/raster/colour.h"
#include "vision/scene/context.h"
#include "vision/sfx/lens_flare.h"

struct T_MATERIAL;
struct T_PROGRAM_RESOURCE;
struct T_TEXTURE;

constexpr uint32_t LIGHT_DARK = 0x4;        // beside the type: gives no light

struct T_LIGHT : T_SCENE_ITEM
{
    T_CAMERA          camera;               // its matrix looks the way that it shines
    uint32_t          type;                 // T_LIGHT_TYPE, LIGHT_DARK
    T_FCOLOUR         diffuse;
    T_FCOLOUR         specular;
    T_FCOLOUR         ambient;
    fvector           position;             // world
    fvector           direction;            // world, from the light
    float             range;                // metres
    float             falloff;              // from the inner to the outer cone
    float             attenuation[3];       // 1 / (a0 + a1 d + a2 d^2)
    float             innerCone, outerCone; // radians
    float             parameter;            // kept for the tools
    T_GLIMMET_CONTROL glimmet;              // of the background's sun light
    T_TEXTURE*        texture;              // owned, or null
};

struct T_LIGHT_INIT
{
    uint32_t  type;
    fvector   position;
    fvector   direction;
    T_FCOLOUR colour;
    float     parameter;
};

void InitLights();                          // the resource type
void KillLights();
void SetDefaultLight(T_LIGHT* light);
void SetCameraFromLight(T_CAMERA* camera, const T_LIGHT* light);

// --- For the programs
void SetLightConstants(const t_scene* scene);
void SetMaterialLightConstants(const T_MATERIAL* material, const T_PROGRAM_RESOURCE* fragmentProgram);

// --- For fixed-function drawing: the card's lights on and off again
void SetupSceneLights(const t_scene* scene);
void RestoreSceneLights();
extern T_FCOLOUR SkyLightColour;            // of the scene set up last

// --- Lookup textures of highlights
T_TEXTURE* OpenStepTexture(uint32_t size);
void       BuildMaterialLookupTexture(T_MATERIAL* material);
