// The gearbox with its clutch, shifted by the driver or by itself. A gear change cuts the ignition for the time that it takes.
#pragma once

#include <cstdint>

#include "dynamics/vehicle_engine.h"
#include "vehicles/drivetrain/clutch.h"

enum T_GEARBOX_MODE : uint32_t
{
    GEARBOX_HAS_NEUTRAL      = 0x1,     // shifting stops there
    GEARBOX_HAS_REVERSE      = 0x2,     // below first gear
    GEARBOX_DRIVER           = 0x4,     // not the autopilot
    GEARBOX_AUTOMATIC        = 0x8,
    GEARBOX_WHEELS_GRIP      = 0x10,    // the automatic shifts only then
    GEARBOX_AUTOMATIC_CLUTCH = 0x20,
    GEARBOX_PEDALS_SWAPPED   = 0x80,    // reverse was taken by braking at a standstill: the brake pedal drives
};

enum T_GEAR : int16_t
{
    GEAR_REVERSE,
    GEAR_NEUTRAL,
    GEAR_FIRST,
    GEARS = 16,
};

enum T_SHIFT : uint32_t
{
    SHIFT_DOWN,
    SHIFT_UP,
};

struct cGearBox
{
    cGearBox();
    void Reset();       // first gear

    // Engine turns for one turn of the wheels; negative in reverse.
    float TotalRatio(int32_t gear) const { return ratio[gear] * finalRatio; }
    float TotalRatio() const { return TotalRatio(mGear); }

    void Shift(T_ENGINE* engine, T_SHIFT direction);        // the driver's command
    void StartShift(T_ENGINE* engine, uint32_t time);       // in steps of 1/60 s

    // --- Once a substep. Pedals go from 0 to 255.
    // The automatic gearbox, and the automatic clutch, which overwrites its pedal. The speed is in m/s and not negative.
    void Update(T_ENGINE* engine, float speed, uint8_t accelerator, uint8_t brake, uint8_t* clutchPedal);

    // Joins the engine to wheels that spin so fast, in rad/s. Changes its rpm and returns the torque on the wheels in N m.
    float Couple(T_ENGINE* engine, float wheelSpin, uint8_t clutchPedal);

    // --- Its lines in a script's section "Handlers": the ratios are the set-up's, the rest and "CLUTCH" the main script's.
    void ReadRatios(t_Script* script);
    void WriteRatios(t_Script* script);
    void ReadSettings(t_Script* script);
    void WriteSettings(t_Script* script);

    static uint32_t GetStateSize();
    void            SaveState(cByteWriter& stream) const;
    void            LoadState(cByteReader& stream);

    // Settings
    int16_t  mMaxGear = GEAR_FIRST + 5;
    uint32_t shiftTime = 20;                // steps of 1/60 s, at most 255
    int32_t  downshiftRpm = 4260;           // of the automatic
    int32_t  upshiftRpm = 9838;
    int32_t  topGearLimitRpm = 100000;      // the speed limiter: in the highest gear no drive above it
    float    finalRatio = 1.0f;
    float    ratio[GEARS];                  // by T_GEAR
    cClutch  clutch;
    float    autoClutchRpm = 1000.0f;       // above the engine's highest, where the automatic clutch would be fully engaged
    float    autoClutchGain = 200.0f;       // pedal for an engine that lacks its whole range to that
    float    autoClutchMaxSpeed = 14.0f;    // m/s; faster it is always engaged
    float    autoClutchSpeedFactor = 4.0f;  // pedal released for each m/s

    // Running state
    uint32_t mMode = GEARBOX_DRIVER | GEARBOX_AUTOMATIC | GEARBOX_WHEELS_GRIP | GEARBOX_AUTOMATIC_CLUTCH;
    int16_t  mGear = GEAR_FIRST;
    int32_t  mCnt = 0;                      // substeps until the automatic may shift again

    // For the tools' list of watched values: whole N m at the clutch in the last substep
    int32_t torqueIn = 0, torqueOut = 0, torqueDiff = 0;
};

// The driver's two choices. Returns the new mode.
uint32_t SetDrivetrainFlags(uint32_t* mode, bool automaticGearbox, bool automaticClutch);
