// The truck. It owns its components and calls them in a fixed order; each has a folder or file of its own.
//
//     substep   autopilot; device, motor and jet, drivetrain, chassis forces, race state
//     step      sound, effects, dashboard; poses for the display
//     frame     display model, dashboard (display task)
//
// Its axes: +x left, +y back, +z up, with the origin on the road. Wheels: 0 front left, 1 front right, 2 back left, 3 back right.
#pragma once

#include "vehicles/autopilot/autopilot.h"
#include "vehicles/chassis/chassis.h"
#include "vehicles/drivetrain/drivetrain.h"
#include "vehicles/engines.h"
#include "vehicles/game_link.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/force_feedback.h"
#include "vehicles/race/race_state.h"
#include "vehicles/show/car_display.h"
#include "vehicles/show/car_effects.h"
#include "vehicles/show/car_sound.h"
#include "vehicles/show/dashboard.h"
#include "vehicles/vehicle.h"

class cCar : public cVehicle
{
public:
    // Reads the set-up script from that folder, which may be null, then the main script.
    cCar(const char* name, const char* setupFolder, uint32_t frontWheels, uint32_t rearWheels);

    cAutoPilot     autopilot;
    cCarDevice     device;
    T_ENGINE       motor;
    T_JET          jet;
    cDrivetrain    drivetrain;
    cChassis       chassis;
    cCarSound      sound;
    cCarEffects    effects;
    cRaceState     race;
    cCarDisplay    display;
    cDashboard     dashboard;
    cForceFeedback feedback;                // its gains and the filters of the motion seat

    uint32_t resultMessage = 0;             // why its race has ended; 0 while it races
    uint32_t deadlyGroundCount = 0;         // substeps in a row
    uint32_t roughGroundTime = 0;           // milliseconds with two or more wheels on it
    uint32_t firstWheelGeom = 0;            // in its collision aggregate
    uint32_t pendingRespawn = 0;            // the reason; 0 for none
    bool     autopilotDrives = false;       // in the last substep
};
