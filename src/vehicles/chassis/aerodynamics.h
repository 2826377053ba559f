// The air around a car: drag and lift of its body, the suction under its floor, the slipstream of the car ahead, and four
// control surfaces that its driver steers while it flies.
#pragma once

#include "vehicles/chassis/aero_surface.h"

class cCar;
struct t_Script;
struct T_PROBE;

enum T_AERO_SURFACE : uint32_t
{
    AERO_BODY,              // lies flat
    AERO_BODY_SIDE,         // stands upright
    AERO_LEFT_ELEVON,
    AERO_RIGHT_ELEVON,
    AERO_ELEVATOR,
    AERO_RUDDER,
    AERO_SURFACES,
};

// The line "AERODYNAMICS", in its order.
struct T_AERO_SETTINGS
{
    float balance = 0.5f;           // where the control surfaces lift: 0 at the rear axle, 1 at the front
    float controlArea = 3.0f;       // m^2 of elevons and elevator together
    float drag = 0.0f;              // coefficient of the body, head on; negative
    float sideLift = 0.0f;          // peak lift coefficients of the two body surfaces
    float bodyLift = 0.0f;
    float groundEffect = 0.0f;      // downforce coefficient with the wheels just touching
    float airBrakeDrag = 0.0f;      // coefficient
    float airBrakeSpoiling = 0.0f;  // share of the body's lift
    float pitchTrim = 0.0f;         // in steps of the pitch control
    float pitchGain = 0.0f;         // rad of elevator for each rad of attack that is missing
    float rollGain = 0.0f;          // rad of elevon for a hundredth of a step of steering
    float rudderArea = 0.0f;        // m^2
    float pitchHelp = 0.0f;         // ASC: how much of the pitch control a lean takes away
    float rollHelp = 0.0f;          // ASC: rad of elevon for the sine of the lean
    float yawHelp = 0.0f;           // only read and written
    float pitchDamping = 0.0f;      // rad for each rad/s, as the next
    float rollDamping = 0.0f;
    float yawDamping = 0.0f;        // only read and written
    float pitchUpGain = 0.0f;       // attack asked for by the full control, about in rad
    float pitchDownGain = 0.0f;
};

class cAerodynamics : public T_AERO_SETTINGS
{
public:
    cAerodynamics();

    void Read(t_Script* script);
    void Write(t_Script* script);
    void SetAeroProfile(float newDrag, float newSideLift, float newBodyLift);
    void SetCarBalance(cCar* car, float fraction, float area);      // shares the area among elevons and elevator

    // Once a substep. Returns the flaps' lift as the driver feels it: x in the steering, y in the pitch control.
    fvector2 AeroStep(cCar* car);

    cAeroSurface   surfaces[AERO_SURFACES];
    FMATRIX        bases[AERO_SURFACES];                // their places while they aren't turned; from the model
    const T_PROBE* hullPoints[AERO_SURFACES] = {};      // of a car without wheels: under water there, the surface is too
    float          slipstream = 0.0f;                   // 0 to 1

private:
    void SetBoatSurfaces(const cCar* car);
    void SlipstreamStep(const cCar* car);
    void TurnControlSurfaces(const cCar* car, float speed);
};
