// A car's controls in one frame, from its driver or its autopilot. A replay keeps one for each car and frame.
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"

enum T_CAR_BUTTONS : uint32_t
{
    // For the game, through the controls event
    CAR_BUTTON_START      = 0x1,
    CAR_BUTTON_CAMERA     = 0x2,
    CAR_BUTTON_LOOK_LEFT  = 0x4,
    CAR_BUTTON_LOOK_RIGHT = 0x8,
    CAR_BUTTON_REAR_VIEW  = 0x2000,
    CAR_BUTTON_MUSIC      = 0x80000,
    CAR_BUTTONS_FOR_GAME  = CAR_BUTTON_START | CAR_BUTTON_CAMERA | CAR_BUTTON_LOOK_LEFT | CAR_BUTTON_LOOK_RIGHT | CAR_BUTTON_REAR_VIEW |
                            CAR_BUTTON_MUSIC,

    // For the car
    CAR_BUTTON_GEAR_UP    = 0x100,
    CAR_BUTTON_GEAR_DOWN  = 0x200,
    CAR_BUTTON_HAND_BRAKE = 0x400,
    CAR_BUTTON_HORN       = 0x800,
    CAR_BUTTON_BOOST      = 0x1000,
    CAR_BUTTON_RESPAWN    = 0x40000,
    CAR_BUTTON_FLAPS      = 0x100000,
};

struct T_DEVICE_RECORD
{
    uint32_t mButtons;          // T_CAR_BUTTONS
    uint8_t  mAccel;
    uint8_t  mBrake;
    uint8_t  mPitchUp;
    uint8_t  mPitchDown;
    int8_t   mTurn;             // -127 left to 127 right
    uint8_t  mClutch;
    uint8_t  mDrivingHelps;     // no control sets it
    int8_t   mRoll;             // -127 to 127
};

// In a stream the fields have another order than in memory.
constexpr uint32_t DEVICE_RECORD_SIZE = 12;
void SaveDeviceRecord(const T_DEVICE_RECORD* record, cByteWriter& stream);
void LoadDeviceRecord(T_DEVICE_RECORD* record, cByteReader& stream);
