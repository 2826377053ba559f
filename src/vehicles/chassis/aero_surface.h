// A flat plate in a flow, with tables of drag and lift over the whole circle of attack. Its first axis is its chord, its
// second its span, its third its normal.
#pragma once

#include <cstdint>

#include "vuzivov/matrix.h"

struct cFluid;

constexpr float FLAT_PLATE_DRAG = -1.18f;       // coefficient of a square plate, flat on

// Drag is negative: it is counted along the plate's motion.
struct T_AERO_COEFFICIENTS
{
    float drag;
    float lift;
};

struct T_AERO_FORCE
{
    fvector force;          // N, in the car's axes
    float   flapLift;       // N: the part that the flap makes
};

class cAeroSurface
{
public:
    cAeroSurface();

    void BuildDragTable(float edgeOn, float flatOn);
    void BuildLiftTable(float base, float peak, float stallAngle);      // degrees, 1 to 80
    void SetRotation(const FMATRIX& base, float angle);                 // about its span; it keeps its position

    T_AERO_COEFFICIENTS CoefficientsAt(float degrees) const;            // 0 to 360
    T_AERO_FORCE        Force(const cFluid& medium, const fvector& velocity) const;     // its own, in the car's axes

    FMATRIX orientation = *GetIdentityMatrix();     // and position, in the car's axes
    float   area = 1.0f;                // m^2
    float   flap = 0.0f;                // -1 to 1
    float   flapGain = 0.5f;            // lift coefficient of the full flap
    float   flowFactor = 0.0f;          // how far its air brake is out, 0 to 1
    float   dragReduction = 0.2f;       // drag coefficient of the air brake
    float   liftReduction = 0.2f;       // share of the lift that it spoils

private:
    T_AERO_COEFFICIENTS m_table[362] = {};      // for each degree from 0 to 360, and one to interpolate to
};
