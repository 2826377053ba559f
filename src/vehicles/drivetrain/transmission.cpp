/*
 * Splits the torque between left and right and between the axles, and evens out the wheels' spins.
 * cTransmission::Step runs the differentials of the driven axles, with the centre one last when
 * all wheels drive, and leaves the wheels' shares in mTransCoef, where DriveShare finds them.
 * Those shares hold until the next step, so they are also the state that is saved.
 */
#include "vehicles/drivetrain/transmission.h"

#include <algorithm>
#include <cmath>

#include "dynamics/described_fields.h"
#include "vehicles/script_line.h"

// --- A differential

namespace
{

struct T_LOCKING
{
    float shift;        // share of the torque that goes from side B to side A
    float lock;         // 0 to 1
};

}

static float Within(float value, float limit)
{
    return std::max(-limit, std::min(value, limit));
}

// Friction between the two shafts always moves torque to the slower one. The types differ in what presses their plates together.
static T_LOCKING LockingOf(const cDifferential& of, float torque, float spinDifference)
{
    // Positive when side B is faster, which moves torque to side A. With a scale of 50, B ahead by
    // 5 rad/s gives 0.1: an open differential with a lockFactor of 0.2 then shares 0.6 to 0.4. A
    // scale of 0 switches this part off.
    const float slip = of.speedScale != 0.0f ? spinDifference / of.speedScale : 0.0f;
    const float byTorque = of.lockFactor * std::max(torque, 0.0f);
    switch (of.type)
    {
    case DIFFERENTIAL_LOCKED:
        // The lock stays 0 here because Step sets both spins to the mean by itself.
        return {of.bias, 0.0f};
    case DIFFERENTIAL_OPEN:
        return {Within(slip, of.lockFactor), 0.0f};
    case DIFFERENTIAL_VISCOUS:
    {
        const float lock = std::min(std::fabs(slip), of.maxLock);
        // More than 0.5 would leave one side a negative share.
        return {Within(slip, std::min(of.lockFactor + lock, 0.5f)), lock};
    }
    case DIFFERENTIAL_CLUTCH_PACK:
    {
        const float lock = std::min(std::fabs(slip) + byTorque, of.maxLock);
        return {Within(slip, 0.5f * lock), lock};
    }
    case DIFFERENTIAL_WORM_GEAR:
    {
        const float lock = std::min(byTorque, of.maxLock);
        // Under drive the bias tilts the split; without drive lockFactor itself, here a share, is
        // the limit.
        return {torque > 0.0f ? Within(slip + of.bias, 0.5f * lock) : Within(slip, of.lockFactor), lock};
    }
    default:
        return {};
    }
}

float cDifferential::Step(float torque, float* spinA, float* spinB)
{
    const float     mean = 0.5f * (*spinA + *spinB);
    const T_LOCKING locking = LockingOf(*this, torque, *spinB - *spinA);
    mTransCoef[0] = 0.5f + locking.shift;
    mTransCoef[1] = 0.5f - locking.shift;
    lock = locking.lock;

    // Both sides move equally, so the mean stays: 10 and 14 rad/s with a lock of 0.5 become 11 and
    // 13.
    const float pull = (*spinB - mean) * lock;
    *spinA = type == DIFFERENTIAL_LOCKED ? mean : *spinA + pull;
    *spinB = type == DIFFERENTIAL_LOCKED ? mean : *spinB - pull;
    return mean;
}

void cDifferential::Scale(float share)
{
    mTransCoef[0] *= share;
    mTransCoef[1] *= share;
}

void cDifferential::Clear()
{
    mTransCoef[0] = mTransCoef[1] = lock = 0.0f;
}

void ShiftDifferentialShares(cDifferential* differential, float amount)
{
    float* shares = differential->mTransCoef;
    // Neither share falls below 0 and their sum stays: of 0.7 and 0.3, an amount of 0.5 moves just
    // 0.3.
    const float moved = amount >= 0.0f ? std::min(amount, shares[1]) : std::max(amount, -shares[0]);
    shares[0] += moved;
    shares[1] -= moved;
}

// --- The three together

void cTransmission::Clear()
{
    for (cDifferential* differential : {&front, &rear, &centre})
        differential->Clear();
}

float cTransmission::Step(float torque, float spins[4])
{
    if (layout == DRIVE_FRONT)
    {
        // The undriven axle must not keep old shares, since DriveShare reads them whatever the
        // layout.
        rear.Clear();
        return front.Step(torque, &spins[0], &spins[1]);
    }
    if (layout == DRIVE_REAR)
    {
        front.Clear();
        return rear.Step(torque, &spins[2], &spins[3]);
    }

    // The centre shares the torque, but its lock doesn't reach the wheels.
    float       frontSpin = front.Step(torque, &spins[0], &spins[1]);
    float       rearSpin = rear.Step(torque, &spins[2], &spins[3]);
    const float mean = centre.Step(torque, &frontSpin, &rearSpin);
    // Each axle's shares were worked out for the whole torque and now shrink to its part: with 0.4
    // for the front, halves of 0.5 become 0.2, and the four add up to 1.
    front.Scale(centre.mTransCoef[0]);
    rear.Scale(centre.mTransCoef[1]);
    return mean;
}

// --- Script

constexpr char LINE[] = "TRANSMISSION";

static void TransmissionFields(cTransmission* transmission, cScriptLine& line)
{
    line.Field(&transmission->layout, {DRIVE_FRONT, DRIVE_ALL});
    for (cDifferential* differential : {&transmission->front, &transmission->rear, &transmission->centre})
    {
        // Any number will do: LockingOf treats those it doesn't know as an even split.
        line.Field(&differential->type, ANY_NUMBER);
        line.Field(&differential->speedScale, ANY_FACTOR);
        line.Field(&differential->maxLock, ANY_SHARE);
        line.Field(&differential->lockFactor, ANY_SHARE);
        line.Field(&differential->bias, {-1, 1});
    }
}

void cTransmission::Read(t_Script* script)
{
    ReadScriptLine(script, LINE, std::bind_front(TransmissionFields, this));
}

void cTransmission::Write(t_Script* script)
{
    WriteScriptLine(script, LINE, std::bind_front(TransmissionFields, this));
}

// --- State

static constexpr T_FIELD_DESC TRANSMISSION_FIELDS[] = {
    {"rear.mTransCoef", DESCRIBE_FIELD(cTransmission, rear.mTransCoef, FIELD_FLOAT)},
    {"centre.mTransCoef", DESCRIBE_FIELD(cTransmission, centre.mTransCoef, FIELD_FLOAT)},
    {"front.mTransCoef", DESCRIBE_FIELD(cTransmission, front.mTransCoef, FIELD_FLOAT)},
};
static constexpr T_FIELD_TABLE TRANSMISSION_TABLE = {TRANSMISSION_FIELDS, std::size(TRANSMISSION_FIELDS)};

uint32_t cTransmission::GetStateSize()
{
    return DescribedFieldsSize(TRANSMISSION_TABLE);
}

void cTransmission::SaveState(cByteWriter& stream) const
{
    SaveDescribedFields(TRANSMISSION_TABLE, this, stream);
}

void cTransmission::LoadState(cByteReader& stream)
{
    LoadDescribedFields(TRANSMISSION_TABLE, this, stream);
}
