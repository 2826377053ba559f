// The D-BOX platform. Its library is told once how each event is laid out, then gets the car's figures before a race and its
// motion in every frame. Its axes: y up, z forward.
#include <algorithm>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "vehicles/car.h"
#include "vehicles/seat/motion_kit.h"
#include "vehicles/seat/seat_drivers_internal.h"

namespace {

constexpr uint32_t VERSION            = 1001;
constexpr uint32_t CONFIGURATION_SIZE = 68;
constexpr uint32_t FRAME_SIZE         = 152;
constexpr uint32_t REPORTED_GAINS     = 8;
constexpr float    RED_LINE           = 0.83f;      // of the highest rpm
constexpr float    MUTED              = -90;        // decibels
constexpr float    NOISE_AMPLITUDE    = 0.02f;      // metres

// Each offset is the sum of the sizes before it, and must follow the order in which ApplySettings
// writes: three ints fill bytes 0 to 11, the torque 12 to 15, four travels 16 to 31, eight gains
// 32 to 63. The muted gain at 64 ends the block at 68, which is CONFIGURATION_SIZE.
constexpr T_MOTION_FIELD CONFIGURATION_FIELDS[] = {
    {MOTION_FIELD_INT, 2, 0},           // highest rpm
    {MOTION_FIELD_INT, 3, 4},           // red line
    {MOTION_FIELD_INT, 4, 8},           // idle rpm
    {MOTION_FIELD_FLOAT, 16, 12},       // highest torque
    {MOTION_FIELD_FLOAT_4, 19, 16},     // suspension travels
    {MOTION_FIELD_FLOAT, 105, 32},      // the player's gains
    {MOTION_FIELD_FLOAT, 106, 36},
    {MOTION_FIELD_FLOAT, 112, 40},
    {MOTION_FIELD_FLOAT, 113, 44},
    {MOTION_FIELD_FLOAT, 114, 48},
    {MOTION_FIELD_FLOAT, 115, 52},
    {MOTION_FIELD_FLOAT, 117, 56},
    {MOTION_FIELD_FLOAT, 118, 60},
    {MOTION_FIELD_FLOAT, 116, 64},      // a gain that stays muted
};

// The same bond holds between this table and SendFrame: a value added or moved in one must be in
// the other, and FRAME_SIZE with it. The last field starts at 136 and takes 16 bytes, hence 152.
constexpr T_MOTION_FIELD FRAME_FIELDS[] = {
    {MOTION_FIELD_INT, 1, 0},           // rpm
    {MOTION_FIELD_FLOAT, 18, 4},        // torque
    {MOTION_FIELD_INT, 5, 8},           // always 0
    {MOTION_FIELD_FLOAT_4, 13, 12},     // suspension deflections
    {MOTION_FIELD_FLOAT_3, 8, 28},      // acceleration
    {MOTION_FIELD_FLOAT_3, 9, 40},      // velocity
    {MOTION_FIELD_FLOAT, 22, 52},       // yaw
    {MOTION_FIELD_FLOAT, 21, 56},       // pitch
    {MOTION_FIELD_FLOAT, 23, 60},       // roll
    {MOTION_FIELD_FLOAT_3, 34, 64},     // angular acceleration
    {MOTION_FIELD_FLOAT_3, 35, 76},     // angular velocity
    {MOTION_FIELD_INT_4, 38, 88},       // surfaces under the wheels
    {MOTION_FIELD_INT_4, 39, 104},      // their vibrations: kinds
    {MOTION_FIELD_FLOAT_4, 40, 120},    // amplitudes
    {MOTION_FIELD_FLOAT_4, 41, 136},    // frequencies
};

constexpr T_MOTION_FIELD IMPACT_FIELDS[] = {{MOTION_FIELD_FLOAT, 24, 0}, {MOTION_FIELD_FLOAT, 25, 4}};

constexpr struct
{
    // Init registers the rows from the top down. An event with no fields is one that is posted
    // without data.
    T_SEAT_EVENT                    event;
    uint32_t                        meaning;
    std::span<const T_MOTION_FIELD> fields;
} EVENTS[] = {
    {SEAT_EVENT_CONFIGURATION, 1, CONFIGURATION_FIELDS},
    {SEAT_EVENT_FRAME,         2, FRAME_FIELDS},
    {SEAT_EVENT_ENGINE_START,  3, {}},
    {SEAT_EVENT_ENGINE_STOP,   4, {}},
    {SEAT_EVENT_BOOST_START,   5, {}},
    {SEAT_EVENT_BOOST_STOP,    6, {}},
    {SEAT_EVENT_IMPACT,        7, IMPACT_FIELDS},
};

constexpr struct
{
    T_KIT_RESULT result;
    const char*  text;
} ERRORS[] = {
    {KIT_NOT_FREED,       "FreeLibrary failed."},
    {KIT_NO_ENTRY,        "GetProcAddress failed."},
    {KIT_NOT_LOADED,      "LoadLibrary failed."},
    {KIT_NO_HANDLER,      "Initialize did not find an appropriate IEventHandler."},
    {KIT_ALREADY_OPEN,    "Once Open is called, Register cannot be called again."},
    {KIT_NOT_STARTED,     "Error when calling a method that requires Start."},
    {KIT_NOT_OPEN,        "Error when calling a method that requires Open."},
    {KIT_NOT_INITIALIZED, "Error when calling a method that requires Initialize."},
};

// Logs a result that the table knows and tells whether the call went well. Any negative result
// counts as a failure, also one that has no row here and so leaves no line in the log.
bool Succeeded(int32_t result)
{
    for (const auto& error : ERRORS)
        if (error.result == result)
            myprintf(0, "D-Box : %s", error.text);
    return result >= 0;
}

// Turns the car's axes into the platform's: {1, 2, 3} becomes {1, 3, -2}. For accelerations and
// velocities; rates of turn go through PlatformTurn.
fvector PlatformVector(const fvector& vector)
{
    return {vector.x, vector.z, -vector.y};
}

// Differs from PlatformVector in the sign of x alone: {1, 2, 3} becomes {-1, 3, -2}. The two can't
// stand in for each other.
fvector PlatformTurn(const fvector& turn)
{
    return {-turn.x, turn.z, -turn.y};
}

class cDBox : public cMotionSeat
{
public:
    bool Init(const char* application, uint32_t, const char*, uint16_t) override;
    void ApplySettings(cCar* car, T_MOTION_SETTINGS* playerSettings) override;
    bool HasSettings() const override { return true; }

    void FadeIn() override
    {
        // A second call does no harm: once started, the kit answers KIT_OK without calling the
        // library again.
        m_kit.Start();
        cMotionSeat::FadeIn();
    }
    void FadeOut() override
    {
        // This takes the kit back to its open stage, in which events can still be posted.
        m_kit.Stop();
        cMotionSeat::FadeOut();
    }

    void PostEventValues(T_SEAT_EVENT event, uint32_t first, uint32_t second) override
    {
        // The two words go out as they are, eight bytes in all. IMPACT_FIELDS would have such
        // bytes read as two floats, so for that event they must hold the bits of floats, not whole
        // numbers. The array lives only until the call returns.
        const uint32_t values[] = {first, second};
        m_kit.PostEvent(event, values, sizeof(values));
    }
    void PostEventValue(T_SEAT_EVENT event, uint32_t value) override { m_kit.PostEvent(event, &value, sizeof(value)); }
    void PostEventPlain(T_SEAT_EVENT event) override { m_kit.PostEvent(event, nullptr, 0); }

private:
    void  SendFrame(const T_SEAT_FRAME& frame) override;
    float Deflection(const T_SEAT_FRAME& frame, uint32_t slot, const T_WHEEL_VIBRATION& vibration) const;

    cMotionKit m_kit;
};

// Does nothing more once the platform is open. Otherwise the chain stops at its first failure, so
// Open is reached only when every event has been registered; after it the kit refuses to register
// more.
bool cDBox::Init(const char* application, uint32_t, const char*, uint16_t)
{
    const auto registers = [this](const auto& row) { return Succeeded(m_kit.RegisterEvent(row.event, row.meaning, row.fields)); };
    if (!opened)
        opened = Succeeded(m_kit.Initialize(application, VERSION)) && std::ranges::all_of(EVENTS, registers) && Succeeded(m_kit.Open());
    // The chain may have broken off at any stage. Terminate undoes just what was reached, so that
    // a later Init starts afresh.
    if (!opened)
        m_kit.Terminate();
    return opened;
}

// Clears what remains of earlier motion, in the platform and in the car's filters, before it sends
// the new figures. The settings are copied first because the gains below, and those of later
// frames, are read from the copy.
void cDBox::ApplySettings(cCar* car, T_MOTION_SETTINGS* playerSettings)
{
    if (!opened)
        return;
    m_kit.ResetState();
    settings = *playerSettings;
    car->feedback.motion.ResetMotionFilters();

    uint8_t     data[CONFIGURATION_SIZE];
    cByteWriter writer(data, sizeof(data));
    writer.Write(car->motor.maxRpm);
    // With a highest rpm of 8000 the red line is reported as 6640.
    writer.Write(int32_t(float(car->motor.maxRpm) * RED_LINE));
    writer.Write(car->motor.idleRpm);
    writer.Write(EngineMaxValue(&car->motor));
    for (const cSuspension& suspension : car->chassis.suspensions)
        writer.Write(suspension.Travel());
    // The position in the settings decides what a gain means to the platform: gains[2] lands at
    // offset 40, which CONFIGURATION_FIELDS gives the meaning 112.
    for (uint32_t gain = 0; gain < REPORTED_GAINS; ++gain)
        writer.Write(float(settings.gains[gain]));
    writer.Write(MUTED);
    m_kit.PostEvent(SEAT_EVENT_CONFIGURATION, data, sizeof(data));
}

// The platform makes regular vibrations itself; rough ground comes to it as movements of the suspension.
float cDBox::Deflection(const T_SEAT_FRAME& frame, uint32_t slot, const T_WHEEL_VIBRATION& vibration) const
{
    const cCar* car        = frame.car;
    // The filter is not run here, only its gain is used.
    const float deflection = SuspensionDeflection(car->chassis.suspensions[slot]) * car->feedback.motion.filters[MOTION_SUSPENSION].gain;
    // The amplitude already holds the road filter's gain, which SendFrame has multiplied in. Where
    // RoughGround gives 0.5, with an amplitude and a factor of 1, the wheel moves by 0.5 * 0.02 =
    // 0.01 m.
    return deflection + RoughGround(vibration, frame.Seconds()) * vibration.amplitude * GainFactor(MOTION_GAIN_ROAD) * NOISE_AMPLITUDE;
}

// Packs one frame in the order of FRAME_FIELDS and posts it. Only the motion is multiplied by the
// fade: rpm, torque and the wheels' vibrations are sent without it. While the world stands still
// nothing is posted.
void cDBox::SendFrame(const T_SEAT_FRAME& frame)
{
    if (!frame.worldRuns)
        return;
    const cCar*           car    = frame.car;
    const float           fade   = GetMotionFade();
    const T_MOTION_ANGLES angles = QuatToMotionAngles(car->body->mQuat);
    T_WHEEL_VIBRATION     ground[MAX_WHEELS];
    for (uint32_t slot = 0; slot < car->chassis.wheelCount; ++slot)
    {
        ground[slot] = GetWheelVibration(car, slot);
        // Done before anything is written, since the amplitude is used twice: in Deflection and as
        // a field of its own.
        ground[slot].amplitude *= car->feedback.motion.filters[MOTION_ROAD_VIBRATION].gain;
    }

    uint8_t     data[FRAME_SIZE];
    cByteWriter writer(data, sizeof(data));
    writer.Write(car->motor.mRpm);
    writer.Write(car->motor.mTorque);
    writer.Write(int32_t(0));
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
        writer.Write(Deflection(frame, slot, ground[slot]) * fade);
    WriteVector(&writer, PlatformVector(frame.acceleration) * fade);
    WriteVector(&writer, PlatformVector(car->body->localVelocity) * fade);
    // These are three single fields, in the order yaw, pitch, roll. They have signs of their own
    // and so bypass PlatformTurn: yaw and pitch are negated, roll is not.
    WriteVector(&writer, fvector{-angles.yaw, -angles.pitch, angles.roll} * fade);
    WriteVector(&writer, PlatformTurn(car->body->mLocalDRotVel) * fade);
    WriteVector(&writer, PlatformTurn(car->body->mLocalRotVel) * fade);
    // The platform takes four values of one kind at a time, so the wheels are walked once for each
    // kind instead of being written one after the other.
    for (const T_WHEEL_VIBRATION& wheel : ground)
        writer.Write(wheel.surface);
    for (const T_WHEEL_VIBRATION& wheel : ground)
        writer.Write(wheel.kind);
    for (const T_WHEEL_VIBRATION& wheel : ground)
        writer.Write(wheel.amplitude);
    for (const T_WHEEL_VIBRATION& wheel : ground)
        writer.Write(wheel.frequency);
    m_kit.PostEvent(SEAT_EVENT_FRAME, data, sizeof(data));
}

}

// The caller owns the seat. No library is loaded until Init is called.
cMotionSeat* NewDBoxSeat()
{
    return new cDBox;
}
