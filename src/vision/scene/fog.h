// Fog of a scene or of one view.
#pragma once

#include <cstdint>

struct t_scene;

enum T_FOG_KIND : uint32_t
{
    FOG_KIND_NONE    = 0,
    FOG_KIND_DENSITY = 1,           // 2 too
    FOG_KIND_RANGE   = 3,
};

struct T_FOG
{
    uint32_t kind;                  // T_FOG_KIND
    float    density;
    float    end;                   // metres
    uint32_t colour;                // 0xAARRGGBB
};

T_FOG* NewFog();                    // white, of density 0; freed with FreeMem
void   GenerateFog(T_FOG* fog, uint8_t maximum, float density);     // of FOG_KIND_RANGE: its end + 1 metre
float  GetFogDensity(const T_FOG* fog);     // all kinds are drawn as density fogs; null: 0
void   ApplySceneFog(T_FOG* fog);   // for what is drawn next; null: none
void   EnableSceneFog(t_scene* scene);      // marks all its tables and materials
