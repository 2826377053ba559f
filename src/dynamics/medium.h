// What surrounds the bodies: air and water, by their physical constants. All values 0 make a medium without effect.
#pragma once

#include "vuzivov/vector.h"

struct cFluid
{
    float temperature;              // K
    float pressure;                 // Pa
    float conductivity;             // heat exchange, W/(m K)
    float viscosity;                // dynamic, Pa s
    float density;                  // kg/m^3
    float inverseViscosity;
    float densityOverViscosity;

    // Drag for Reynolds numbers below 30, below 1000, and from there on
    float linearDrag;
    float intermediateDrag;
    float quadraticDrag;
};

// Air
struct cGas : cFluid
{
    cGas();
};

// Water
struct cLiquid : cFluid
{
    cLiquid();
};

// The direction scaled by the drag on a body of that size (m) and speed (m/s). Fast flow turns the direction round.
fvector FluidDrag(const cFluid& medium, const fvector& direction, float speed, float size);
