/*
 * Turns the motor's torque into torque on the wheels, and the wheels' spin into the motor's speed.
 * In a substep Update works the automatic clutch and gears, and Couple joins the engine to the
 * wheels in the gear that is in. A shift changes mGear at once and, as a rule, starts two
 * counters: the engine's mCutCnt, during which Couple passes no torque, and mCnt, during which the
 * automatic leaves the gear alone. Scripts and snapshots use one list of fields for both
 * directions, so what is written can be read again.
 */
#include "vehicles/drivetrain/gearbox.h"

#include <algorithm>

#include "dynamics/described_fields.h"
#include "dynamics/timing.h"
#include "vehicles/script_line.h"
#include "vehicles/units.h"

cGearBox::cGearBox()
{
    ratio[GEAR_REVERSE] = -1.0f;
    ratio[GEAR_NEUTRAL] = 0.0f;
    // Gears count from GEAR_FIRST, which is 2: first gets 1/2, the next 1/3 and the last of the
    // table 1/15.
    for (int32_t gear = GEAR_FIRST; gear < GEARS; ++gear)
        ratio[gear] = 1.0f / static_cast<float>(gear);
}

void cGearBox::Reset()
{
    mGear = GEAR_FIRST;
    mCnt = 0;
    mMode &= ~GEARBOX_PEDALS_SWAPPED;
    clutch.Lock();
}

static void SetFlag(uint32_t* mode, uint32_t flag, bool isSet)
{
    *mode = isSet ? *mode | flag : *mode & ~flag;
}

uint32_t SetDrivetrainFlags(uint32_t* mode, bool automaticGearbox, bool automaticClutch)
{
    SetFlag(mode, GEARBOX_AUTOMATIC, automaticGearbox);
    SetFlag(mode, GEARBOX_AUTOMATIC_CLUTCH, automaticClutch);
    if (!automaticGearbox)
        *mode &= ~GEARBOX_PEDALS_SWAPPED;       // only the automatic backs up by the brake
    return *mode;
}

// --- Shifting

void cGearBox::StartShift(T_ENGINE* engine, uint32_t time)
{
    engine->mCutCnt = static_cast<int16_t>(SUBSTEPS * time);
    // The automatic waits twice as long as the ignition is cut: a shift time of 20 cuts it for 20
    // * SUBSTEPS substeps and bars the next shift for 40 * SUBSTEPS, counted down in Update.
    mCnt = 2 * engine->mCutCnt;
}

void cGearBox::Shift(T_ENGINE* engine, T_SHIFT direction)
{
    constexpr int32_t nearIdle = 200;           // rpm; only so slowly may it leave first gear downwards
    const bool isUp = direction == SHIFT_UP;
    // A downshift out of first leads to neutral or reverse, so it takes a gearbox that has one of
    // them and an engine near idle.
    const bool mayLeaveFirst = mMode & (GEARBOX_HAS_NEUTRAL | GEARBOX_HAS_REVERSE) && engine->mRpm <= engine->idleRpm + nearIdle;
    const bool hasRoom = isUp ? mGear < mMaxGear : mGear > GEAR_REVERSE && (mGear != GEAR_FIRST || mayLeaveFirst);
    if (hasRoom && !(mMode & GEARBOX_AUTOMATIC))
    {
        mGear += isUp ? 1 : -1;
        StartShift(engine, shiftTime);
    }
    // A gearbox without a neutral position steps over it: one down from first lands in reverse,
    // one up from reverse in first.
    if (mGear != GEAR_NEUTRAL || mMode & GEARBOX_HAS_NEUTRAL)
        return;
    if (isUp)
        mGear = GEAR_FIRST;
    else if (mMode & GEARBOX_HAS_REVERSE)
        mGear = GEAR_REVERSE;
}

// To pull away it lets the clutch slip, and engages it as the engine and the car gain speed.
static uint8_t AutomaticClutchPedal(const cGearBox& box, const T_ENGINE& engine, float speed, uint8_t accelerator, uint8_t brake)
{
    const bool pullsAway = (box.mGear <= GEAR_FIRST && accelerator > 0) || (box.mMode & GEARBOX_PEDALS_SWAPPED && brake > 0);
    if (!pullsAway || speed >= box.autoClutchMaxSpeed || box.mGear == GEAR_NEUTRAL)
        return 0;
    const float highest = static_cast<float>(engine.maxRpm);
    const float lacking = box.autoClutchRpm + highest - static_cast<float>(engine.mRpm);
    // With the default settings, a highest rpm of 8000 and an engine at 1000, the pedal is 8000 *
    // 200 / 8000 = 200 at rest and 180 at 5 m/s. It falls towards 0 as either speed rises.
    const float pedal = lacking * box.autoClutchGain / highest - box.autoClutchSpeedFactor * speed;
    return static_cast<uint8_t>(std::clamp(WholePart(pedal), 0, UINT8_MAX));
}

// Kick-down: the accelerator lifts both shift points.
static void ShiftByRpm(cGearBox* box, T_ENGINE* engine, uint8_t accelerator, uint8_t clutchPedal)
{
    constexpr float upGain = 0.001f, mostUp = 1.1f;
    constexpr float downGain = 0.0007f, mostDown = 1.2f;
    // A full pedal of 255 would raise the upper point by 25.5 %, but 10 % is the limit: 9838
    // becomes about 10822 rpm. The lower rises by 17.85 %, from 4260 to about 5020.
    const int32_t up = WholePart(std::min(1.0f + upGain * accelerator, mostUp) * static_cast<float>(box->upshiftRpm));
    const int32_t down = WholePart(std::min(1.0f + downGain * accelerator, mostDown) * static_cast<float>(box->downshiftRpm));

    const bool pulls = accelerator > 0 && clutchPedal == 0;
    // The gear changes inside the condition, as its last test, so a test that fails before leaves
    // it alone. Going from neutral to first needs no cut, hence the comparison with the new gear.
    if (pulls && engine->mRpm > up && box->mGear >= GEAR_NEUTRAL && box->mGear < box->mMaxGear && ++box->mGear > GEAR_FIRST)
        box->StartShift(engine, box->shiftTime);
    if (engine->mRpm >= 0 && engine->mRpm < down && box->mGear > GEAR_FIRST && --box->mGear > GEAR_FIRST)
        box->StartShift(engine, box->shiftTime / 2);
}

// A driver who keeps braking at a standstill backs up, for as long as the pedal is down.
static void ReverseByBrake(cGearBox* box, float speed, uint8_t accelerator, uint8_t brake)
{
    constexpr float standstill = 0.1f;          // m/s
    const bool hasDriver = box->mMode & GEARBOX_DRIVER;
    if (hasDriver && brake > 0)
    {
        if (speed < standstill)
        {
            box->mMode |= GEARBOX_PEDALS_SWAPPED;
            box->mGear = GEAR_REVERSE;
        }
        return;
    }
    // Letting go of the brake after backing up, or pressing the accelerator at a standstill,
    // brings back first gear.
    if (box->mMode & GEARBOX_PEDALS_SWAPPED || (hasDriver && accelerator > 0 && speed < standstill))
        box->mGear = GEAR_FIRST;
    box->mMode &= ~GEARBOX_PEDALS_SWAPPED;
}

void cGearBox::Update(T_ENGINE* engine, float speed, uint8_t accelerator, uint8_t brake, uint8_t* clutchPedal)
{
    // The autopilot uses neither the lever nor the clutch, whatever the driver has chosen.
    const auto isAutomatic = [this](uint32_t part) { return mMode & part || !(mMode & GEARBOX_DRIVER); };
    // The clutch comes first, because ShiftByRpm shifts up only when its pedal is fully released.
    if (isAutomatic(GEARBOX_AUTOMATIC_CLUTCH))
        *clutchPedal = AutomaticClutchPedal(*this, *engine, speed, accelerator, brake);
    if (isAutomatic(GEARBOX_AUTOMATIC) && mMode & GEARBOX_WHEELS_GRIP && mCnt == 0)
    {
        ShiftByRpm(this, engine, accelerator, *clutchPedal);
        ReverseByBrake(this, speed, accelerator, brake);
    }
    if (mCnt > 0)
        --mCnt;
}

// --- Driving

// The engine against a slipping clutch. The clutch can drag it down to the gearbox's speed, but not through it.
static void SlipEngine(T_ENGINE* engine, float netTorque, int32_t gearboxRpm)
{
    const int32_t before = engine->mRpm;
    AccelerateEngine(engine, netTorque);
    // An engine that falls from 3000 to 2900 rpm in one substep, past a gearbox at 2950, ends at
    // 2950.
    const bool hasCrossed = (before > gearboxRpm && engine->mRpm < gearboxRpm) || (before < gearboxRpm && engine->mRpm > gearboxRpm);
    if (netTorque < 0.0f && hasCrossed)
        UpdateEngineCutoff(engine, gearboxRpm);
}

// Works in three phases. In neutral or early in a cut the engine turns freely. In the last
// substeps of a cut the clutch passes nothing yet, but a locked one already brings the engine to
// the new gear's speed. After the cut, Transmit decides what gets through.
float cGearBox::Couple(T_ENGINE* engine, float wheelSpin, uint8_t clutchPedal)
{
    constexpr int16_t synchronising = 6;        // substeps before the end of a cut in which the new gear takes hold

    float demand = engine->mTorque;
    float passed = 0.0f;
    if (mGear == GEAR_NEUTRAL || engine->mCutCnt >= synchronising)
        AccelerateEngine(engine, demand);
    else
    {
        // A running engine never stalls: below its idle speed the clutch sees that speed on both sides.
        const int32_t gearboxRpm = WholePart(TotalRatio() * wheelSpin * RPM_PER_RAD_S);
        const int32_t seenRpm = std::max(gearboxRpm, engine->mState == ENGINE_RUNNING ? engine->idleRpm : 0);
        if (mGear == mMaxGear && engine->mRpm > topGearLimitRpm)
            demand = EngineTorque(engine, 0, engine->mRpm, engine->mBoost);
        if (engine->mCutCnt == 0)
            passed = clutch.Transmit(1.0f - clutchPedal / PEDAL_TRAVEL, demand, static_cast<float>(engine->mRpm) / RPM_PER_RAD_S,
                                     static_cast<float>(seenRpm) / RPM_PER_RAD_S);
        if (clutch.state == CLUTCH_LOCKED)
            UpdateEngineCutoff(engine, gearboxRpm);
        else
            SlipEngine(engine, demand - passed, gearboxRpm);
    }
    torqueIn = WholePart(demand);
    torqueOut = WholePart(passed);
    torqueDiff = torqueIn - torqueOut;
    // The ratio multiplies the torque as it divides the speed; reverse, being negative, turns it
    // round.
    return passed * TotalRatio();
}

// --- Scripts

constexpr char          LINE[] = "GEARBOX";
constexpr T_FIELD_RANGE RPM = {0, 1e6};

static void KeepGearsInTable(cGearBox* box)
{
    // mGear indexes ratio, so a number from a script or a snapshot must stay within 0 to 15.
    box->mGear = std::clamp<int16_t>(box->mGear, GEAR_REVERSE, GEARS - 1);
    box->mMaxGear = std::clamp<int16_t>(box->mMaxGear, GEAR_REVERSE, GEARS - 1);
}

static void RatioFields(cGearBox* box, cScriptLine& line)
{
    line.Field(&box->shiftTime, ANY_NUMBER);
    line.Field(&box->mMaxGear, {INT16_MIN, INT16_MAX});
    line.Field(&box->downshiftRpm, RPM);
    line.Field(&box->upshiftRpm, RPM);
    line.Field(&box->finalRatio, ANY_FACTOR);
    for (float& ratio : box->ratio)
        if (line.HasMore())
            line.Field(&ratio, ANY_FACTOR);
    // Keeps the low eight bits, not the nearest allowed value: 300 becomes 44.
    box->shiftTime &= UINT8_MAX;
    KeepGearsInTable(box);

    float spare = 0.0f;
    if (!line.IsReading())
        line.Field(&spare, ANY_FACTOR);
}

static void SettingFields(cGearBox* box, cScriptLine& line)
{
    constexpr uint32_t positions = GEARBOX_HAS_NEUTRAL | GEARBOX_HAS_REVERSE;
    // Just the two position bits go to the script; the running flags in mMode stay out of it and
    // survive a reading.
    uint32_t mode = box->mMode & positions;
    line.Field(&box->topGearLimitRpm, RPM);
    line.Field(&box->autoClutchGain, ANY_FACTOR);
    line.Field(&box->autoClutchSpeedFactor, ANY_FACTOR);
    line.Field(&box->autoClutchMaxSpeed, ANY_FACTOR);
    line.Field(&box->autoClutchRpm, {-1e6, 1e6});
    line.Field(&mode, ANY_BYTE);
    box->mMode = (box->mMode & ~positions) | mode;
}

static void ClutchFields(cClutch* clutch, cScriptLine& line)
{
    line.Field(&clutch->radius, {0, 10});
    line.Field(&clutch->force, {0, 1e8});
    line.Field(&clutch->staticFriction, {0, 100});
    line.Field(&clutch->dynamicFriction, {0, 100});
}

void cGearBox::ReadRatios(t_Script* script)
{
    ReadScriptLine(script, LINE, std::bind_front(RatioFields, this));
    Reset();
}

void cGearBox::WriteRatios(t_Script* script)
{
    WriteScriptLine(script, LINE, std::bind_front(RatioFields, this));
}

// This line bears the same name as the one of ReadRatios but holds other fields, so the two belong
// in different scripts.
void cGearBox::ReadSettings(t_Script* script)
{
    ReadScriptLine(script, LINE, std::bind_front(SettingFields, this));
    ReadScriptLine(script, "CLUTCH", std::bind_front(ClutchFields, &clutch));
    Reset();
}

void cGearBox::WriteSettings(t_Script* script)
{
    WriteScriptLine(script, LINE, std::bind_front(SettingFields, this));
    WriteScriptLine(script, "CLUTCH", std::bind_front(ClutchFields, &clutch));
}

// --- State

static constexpr T_FIELD_DESC GEARBOX_FIELDS[] = {
    {"mGear", DESCRIBE_FIELD(cGearBox, mGear, FIELD_S16)},
    {"mMaxGear", DESCRIBE_FIELD(cGearBox, mMaxGear, FIELD_S16)},
    {"mCnt", DESCRIBE_FIELD(cGearBox, mCnt, FIELD_S32)},
    {"mMode", DESCRIBE_FIELD(cGearBox, mMode, FIELD_S32)},
    {"clutch", DESCRIBE_FIELD(cGearBox, clutch.state, FIELD_S32)},
};
// The gear, its limit, the wait, the mode and the clutch's state are what a snapshot restores; the
// ratios and other settings must already be there.
static constexpr T_FIELD_TABLE GEARBOX_TABLE = {GEARBOX_FIELDS, std::size(GEARBOX_FIELDS)};

uint32_t cGearBox::GetStateSize()
{
    return DescribedFieldsSize(GEARBOX_TABLE);
}

void cGearBox::SaveState(cByteWriter& stream) const
{
    SaveDescribedFields(GEARBOX_TABLE, this, stream);
}

void cGearBox::LoadState(cByteReader& stream)
{
    LoadDescribedFields(GEARBOX_TABLE, this, stream);
    KeepGearsInTable(this);
}
