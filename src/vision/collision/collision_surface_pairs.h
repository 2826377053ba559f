// What happens where two surfaces touch: springs for the contact solver, grip for the tyres, shaking, sounds and
// particles. Read from "Material_Props.ini" and changed by the surface editor.
#pragma once

#include "exec/core/text.h"
#include "vision/collision/collision_surface.h"

struct T_SURFACE_PAIR
{
    float    k_damp;            // contact spring, N/m
    float    c_damp;            // damping, N s/m
    float    k_lat;             // friction: 10000 is a coefficient of 1
    float    g_uR;              // rolling resistance, as a factor
    float    g_uR_HighSpeed;
    float    g_cs;              // cornering stiffness, as a factor
    float    g_uC;              // grip, as a factor
    float    turn_friction;
    float    vib_ampl;          // even shaking, by load
    float    vib_freq;          // factor of its frequency
    float    vib_rnd;           // irregular shaking, by load
    uint32_t slipSound;
    uint32_t rollSound;
    uint32_t particles;         // system of the particle script
    uint32_t particleFlags;
};

// The first index is the surface of the shape that feels the contact, the second what it touches.
extern T_SURFACE_PAIR SurfacePairs[SURFACE_TYPES][SURFACE_TYPES];
extern STRING         SurfaceParticleScript;        // path of the script with the contacts' particles

// Without the file every pair is 0, and nothing carries anything.
void LoadSurfaceProps();
bool SaveSurfaceProps();
void KillSurfaceProps();

// Codes beyond the table count as SURFACE_UNDEFINED.
const T_SURFACE_PAIR* GetSurfacePairProps(uint32_t first, uint32_t second);
