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
#include "vehicles/damage.h"
#include "vehicles/drivetrain/drivetrain.h"
#include "vehicles/engines.h"
#include "vehicles/game_link.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/force_feedback.h"
#include "vehicles/race/encounter.h"
#include "vehicles/race/race_state.h"
#include "vehicles/show/car_display.h"
#include "vehicles/show/car_effects.h"
#include "vehicles/show/car_sound.h"
#include "vehicles/show/dashboard.h"
#include "vehicles/vehicle.h"

enum T_CAR_SCRIPT : uint32_t
{
    CAR_SCRIPT_MAIN,
    CAR_SCRIPT_SETUP,       // what a driver may tune, for one level or as the default
};

// A wheel at the end of a step, for the display.
struct T_WHEEL_POSE
{
    FMATRIX matrix;         // in the car's axes, without its spin
    float   angle;          // rad about its axle
};

class cCar : public cVehicle
{
public:
    // Reads the set-up script from that folder below CarScriptFolder, which may be null, then the main script, and joins the
    // store world if there is one. Without its model it has no wheels and no shape.
    cCar(const char* name, const char* setupFolder, uint32_t frontWheels, uint32_t rearWheels);
    ~cCar() override;

    void Reset() override;
    void ResetWheels() override;
    void SetupWheels() override;            // derives all that follows from its settings and its model; may be repeated
    void BindDeviceMapper(t_device* controller) override;
    void SetPlayer(T_PLAYER* newPlayer) override;
    void SetSkill(uint32_t skill) override { SetAutoPilotSkill(&autopilot, skill); }
    void SetDrivingHelps(const T_DRIVING_HELPS& helps);

    // --- Scripts. The mode is a T_CAR_SCRIPT.
    void LoadScript(const char* folder, uint32_t mode) override;    // from the folder "Default" when it isn't in this one
    bool SaveScript(const char* folder, uint32_t mode) override;
    void InitHandlers(t_Script* script) override;                   // these two: on an editor's script
    void WriteHandlers(t_Script* script) override;

    // --- The physics' calls
    void AutoPilot() override;
    void Control() override;
    void OnContact(const T_CONTACT& contact, const fvector& velocity, fvector* force, const T_SURFACE_PAIR& pair) override;
    void Refresh() override;
    void StorePosition() override;
    void Interpolate(uint32_t newest, float factor) override;
    void Display() override;
    void UpdateEffectsBudget() override { effects.UpdateBudget(this); }

    uint32_t CheckRaceStatus() override;    // gives its T_RACE_MESSAGE, and takes a car that has one out of the race

    // --- What replays and network states keep of it
    uint32_t GetStateSize() override;
    void     SaveState(cByteWriter& stream) override;
    void     LoadState(cByteReader& stream) override;

    // What else one substep leaves to the next. With it, loaded after the state, a run repeats to the last bit.
    uint32_t GetCarriedStateSize();
    void     SaveCarriedState(cByteWriter& stream);
    void     LoadCarriedState(cByteReader& stream);

    float ForwardSpeed() const { return -body->localVelocity.y; }      // m/s

    cAutoPilot     autopilot;
    cCarDevice     device;
    T_ENGINE       motor;
    T_JET          jet;
    cDrivetrain    drivetrain;
    cChassis       chassis{this};
    cCarSound      sound;
    cCarEffects    effects;
    cRaceState     race;
    cEncounters    encounters;
    cCarDisplay    display;
    cDashboard     dashboard;
    cForceFeedback feedback;                // its gains and the filters of the motion seat

    uint32_t resultMessage = 0;             // why its race has ended; 0 while it races
    uint32_t deadlyGroundCount = 0;         // substeps in a row
    uint32_t roughGroundTime = 0;           // milliseconds with two or more wheels on it
    uint32_t pendingRespawn = 0;            // the reason; 0 for none
    bool     autopilotDrives = false;       // in the last substep

private:
    void ReadScript(const char* folder, uint32_t mode);

    T_WHEEL_POSE m_wheelPoses[2][MAX_WHEELS] = {};      // by the world's pose index
    float        m_shownAngles[MAX_WHEELS] = {};        // of the wheels in the frame before; the display task's
};

std::string VehicleFolder(const char* folder);  // below the game's own, with a "\" at its end
std::string CarScriptFolder();                  // that of the main scripts
std::string CarScriptName(const cCar* car);     // "Anvil.ini" for the car "Anvil_01"
