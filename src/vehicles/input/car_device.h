// Turns what a driver does into a car's controls: reads the controller through the mapper "Car", or asks the autopilot, and
// applies the buttons to the car.
#pragma once

#include "exec/core/bytes.h"
#include "vehicles/input/device_record.h"
#include "vehicles/input/model_link.h"
#include "vehicles/vehicle.h"

struct T_DEVICE_BINDING;
struct t_Script;

constexpr char CAR_MAPPER[] = "Car";

// The game makes the mapper before its first car. Without it a car's controls stay as they are.
void InitCarDeviceMapper();
void FreeCarDeviceMapper();     // after the last car

// The steering angle goes with (turn / 128) to this power: 2.4 for keys, about 1 for a wheel.
float SteeringExponentOf(const T_DEVICE_BINDING* binding);

void ApplyHeldButtons(cCar* car, uint32_t held);       // what brakes, boosts and sounds for as long as its button is down

class cCarDevice : public cVehicleDevice
{
public:
    ~cCarDevice() override;

    uint32_t GetStateSize() override;
    void     SaveState(cByteWriter& stream) override;
    void     LoadState(cByteReader& stream) override;
    void     Attach(const char* name) override;         // null keeps the device; then as InitByType, and starts the link

    // The line "DEVICE"
    void InitHandlers(cCar* owner, t_Script* script);
    void WriteHandlers(t_Script* script);

    void InitByType(cCar* owner);       // its reset: clears the controls and binds them
    void Update(cCar* owner);           // in every substep; acts in a frame's first, and only with an attached device
    void CentreSteering() { steerFilter = 0; }
    void IgnoreHeldButtons() { ignoredButtons = ~0u; }      // each until it is let go

    T_DEVICE_RECORD record{};
    T_LINK_SETTINGS link;

    // SteeringExponentOf its controller, so a replay must keep it; during playback nothing here changes it.
    float steeringExponent = 1.0f;

    // Written by the car's force step
    float  steerCommand = 0;            // radians, after the steering curve
    int8_t appliedTurn  = 0;            // -127 to 127

    // Set by the autopilot while it holds the car; the count runs down here
    uint8_t autopilotHold      = 0;
    int16_t autopilotHoldCount = 0;     // frames

private:
    friend struct T_KEY_FILTERS;

    void BindControls();
    void ReadControls();
    void ReadController();
    uint32_t TakeGameButtons();
    void LetAutopilotDrive();
    void CoastInOvertime();
    void SetIdle(bool brakeBySpeed);

    // car_buttons.cpp
    void ApplyInput();

    cCar*    car             = nullptr;
    uint32_t previousButtons = 0;
    uint32_t ignoredButtons  = 0;
    float    steerFilter     = 0;       // where the keys have moved the axis to, -127 to 127
    float    rollFilter      = 0;
};
