// Seats that move the player with the vehicle. At most one exists at a time; the program's start makes it.
//
//     before a race   ApplySettings, Start, FadeIn
//     every frame     StepRamps; Update in every substep of the local player's car
//     after it        FadeOut, and Stop when the seat is to go back to rest
//
// A seat belongs to the control task: another task holds the control semaphore. One that didn't open does nothing.
#pragma once

#include <cstdint>

#include "exec/memory/memory.h"

class cByteReader;
class cByteWriter;
class cCar;
struct T_SEAT_FRAME;

enum T_SEAT_TYPE : uint32_t
{
    SEAT_NONE,
    SEAT_GENERIC_UDP,
    SEAT_FORCE_DYNAMICS,
    SEAT_DBOX,
    SEAT_SARVOK,
    SEAT_CUSTOM,
};

enum T_SEAT_EVENT : uint32_t
{
    SEAT_EVENT_CONFIGURATION = 1000,
    SEAT_EVENT_FRAME         = 1001,
    SEAT_EVENT_ENGINE_START  = 2000,
    SEAT_EVENT_ENGINE_STOP   = 2001,
    SEAT_EVENT_BOOST_START   = 2002,
    SEAT_EVENT_BOOST_STOP    = 2003,
    SEAT_EVENT_IMPACT        = 2004,    // with two values
};

enum T_MOTION_GAIN : uint32_t
{
    MOTION_GAIN_MASTER       = 0,
    MOTION_GAIN_DBOX_2       = 1,       // only the D-BOX platform's library knows what this one and its eighth do
    MOTION_GAIN_LATERAL      = 2,       // these three: of the generic UDP seat
    MOTION_GAIN_LONGITUDINAL = 3,
    MOTION_GAIN_HEAVE        = 4,
    MOTION_GAIN_ENGINE       = 5,
    MOTION_GAIN_SUSPENSION   = 6,
    MOTION_GAIN_DBOX_8       = 7,
    MOTION_GAIN_ROAD         = 9,
    MOTION_GAINS             = 11,
};

// What the player has chosen.
struct T_MOTION_SETTINGS
{
    int8_t gains[MOTION_GAINS] = {};    // g acts as the factor 10^(g/10)
    int8_t maximumAxisSpeed    = 127;   // tens of actuator units a frame
    float  rollLimit           = 120;   // Hz: no filter passes more
    float  pitchLimit          = 120;
    float  heaveLimit          = 120;
    float  yawLimit            = 120;
};

constexpr uint32_t MOTION_SETTINGS_SIZE = 28;       // as stored
void WriteMotionSettings(const T_MOTION_SETTINGS& settings, cByteWriter* writer);
void ReadMotionSettings(T_MOTION_SETTINGS* settings, cByteReader* reader);

// Runs between 0, where the seat is all there, and its maximum.
struct T_SEAT_RAMP
{
    int16_t value;
    int16_t maximum;
    int16_t step;       // a frame
};

class cMotionSeat : public cPoolObject
{
public:
    virtual ~cMotionSeat() = default;

    // Gives whether it is open. The value goes to the seat as it is; address and port are those of a seat on the network.
    virtual bool Init(const char* application, uint32_t value, const char* address, uint16_t port) = 0;
    virtual void ApplySettings(cCar* car, T_MOTION_SETTINGS* playerSettings) {}
    virtual bool HasSettings() const { return false; }      // else the platform has its own
    virtual void FadeIn();          // to the full gain in 60 frames
    virtual void FadeOut();         // to silence in 120
    virtual void Stop();
    virtual void Start();
    void         StepRamps();

    // Filters the car's acceleration at every call, and sends once a frame: in the substep SEAT_SUBSTEP.
    void Update(cCar* car);

    virtual void PostEventValues(T_SEAT_EVENT event, uint32_t first, uint32_t second) {}
    virtual void PostEventValue(T_SEAT_EVENT event, uint32_t value) {}
    virtual void PostEventPlain(T_SEAT_EVENT event) {}

    bool IsOpen() const { return opened; }
    bool IsSettled() const;         // nothing is left for a countdown to wait for

    float GetMotionFade() const;    // 0 silent to 1
    float GetMotionGain() const;    // the fade, by the master gain

protected:
    virtual void SendFrame(const T_SEAT_FRAME& frame) = 0;

    float GainFactor(T_MOTION_GAIN gain) const;

    // What the road and its suspension make a wheel lift its corner of the seat, without the master gain. Both once a frame.
    float WheelHeave(const T_SEAT_FRAME& frame, uint32_t slot);
    float EngineShake(const T_SEAT_FRAME& frame);

    bool              opened  = false;
    bool              started = false;
    T_MOTION_SETTINGS settings;

private:
    T_SEAT_RAMP fadeRamp  = {120, 120, 0};
    T_SEAT_RAMP startRamp = {120, 600, 0};      // the time that the platform takes to rise

    // Where their waves are, in turns.
    double kerbTurns[4] = {};       // by a wheel's slot
    double engineTurns  = 0;
};

constexpr uint32_t SEAT_SUBSTEP = 1;

extern cMotionSeat* MotionSeat;     // null when there is none

// In place of the present seat. SEAT_CUSTOM takes the given one over; an unknown type leaves none.
cMotionSeat* CreateMotionSeat(uint32_t type, cMotionSeat* custom);
void         ReleaseMotionSeat();      // brings it to rest first
