// A car's controls can also drive something real: a radio-controlled model or a drone.
//
// There is one such link for the whole program. A local player's car takes it for a race, and gives it back when it leaves the race.
// Only what he does right now counts: as soon as nobody drives the car, whatever the reason, the model hears neutral controls.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

class cCar;

enum T_LINK_TYPE : uint8_t
{
    LINK_NONE,
    LINK_SERIAL,        // a radio transmitter on a serial port
    LINK_DRONE,
    LINK_UDP,           // a drone, flown by the launch client on this machine
};

// A servo's pulse is its centre + (control + trim) x gain.
struct T_SERVO_CHANNEL
{
    int8_t trim;
    float  gain;
};

struct T_LINK_SETTINGS
{
    T_LINK_TYPE     type             = LINK_NONE;
    uint8_t         comPort          = 1;       // 1 to 31
    uint8_t         rfPower          = 7;       // 0 to 7
    uint8_t         throttleExponent = 50;      // the throttle curve's exponent is 0.7 + 0.03 x this
    T_SERVO_CHANNEL steering         = {0, 4.0f};
    T_SERVO_CHANNEL throttle         = {0, 3.0f};
    T_SERVO_CHANNEL roll             = {0, 3.0f};
    T_SERVO_CHANNEL pitch            = {0, 3.0f};
};

// What the radio-controlled model has reported last.
struct T_MODEL_TELEMETRY
{
    fvector  acceleration;      // m/s^2
    float    yaw;               // radians
    int32_t  current;           // of its motor, -128 to 127
    int32_t  battery;           // percent
    int32_t  battery2;          // this model has one battery: 0
    int32_t  rxRssi;            // signal strength at the receiver, 0 to 255
    int32_t  txRssi[4];         // at the transmitter; this one has one aerial
    uint32_t errorCount;        // frames without a reply since the link was started
};
extern T_MODEL_TELEMETRY ModelTelemetry;

void StartModelLink(cCar* car);                 // as its link settings say; again to use them anew
void SendLinkOutput(cCar* car);                 // in each frame in which its player drives. The answer sets the car's motor
void UpdateModelLink();                         // in every pass of the control task, whatever else stands still
void EndModelLink(const cCar* car);             // lands a drone. Nothing when the car hasn't the link, as the next
void SendSerialDeviceCommand(const cCar* car);  // after a change of the ESP's level or gain, or of the radio's power

bool FliesDrone(const cCar* car);
