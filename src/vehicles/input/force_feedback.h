// What the local player feels of a car in the steering wheel and in the motion seat.
#pragma once

#include <cstdint>

#include "vehicles/seat/motion_filters.h"
#include "vehicles/seat/motion_seat.h"
#include "vuzivov/matrix.h"

class cCar;
struct t_Script;
struct T_FORCE_INPUT;

struct T_FEEDBACK_GAINS
{
    float ffResistanceGain  = 1.0f;
    float ffVibrationGain   = 1.0f;
    float ffSpringGain      = 1.0f;
    float ffWheelTorqueGain = 1.0f;     // weights in the lateral force: of the front wheels' torque,
    float ffAeroFeelGain    = 1.0f;     // of the control surfaces
    float ffTyreForceGain   = 1.0f;     // and of the front tyres' force
    float ffBumpGain        = 1.0f;
};

class cForceFeedback : public T_FEEDBACK_GAINS
{
public:
    // The lines "ForceFeedback" and "Motion", in this order.
    void InitHandlers(t_Script* script);
    void WriteHandlers(t_Script* script);

    void Reset() { bumpCounter = 0; }

    // Last in every force step, for every car; it acts for the local player's. The feel is that of the control surfaces.
    void Update(cCar* car, const fvector2& feel);

    cMotionFilters motion;

private:
    void    SetForces(const cCar* car, const fvector2& feel);
    void    SetRoadForces(T_FORCE_INPUT* forces, const cCar* car, const fvector2& feel);
    int32_t CountBumps(const cCar* car);

    int32_t bumpCounter = 0;            // what is left of the last knock
};

// Both do nothing without a seat, or for a car that isn't a local player's.
void UpdateMotionFeed(cCar* car);
void SendMotionSeatEvent(const cCar* car, T_SEAT_EVENT event);
