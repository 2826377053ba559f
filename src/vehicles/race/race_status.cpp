// What takes a car out of the race: breakdowns and deadly ground. And what its contacts do to it.
#include <algorithm>
#include <cmath>

#include "dynamics/contact.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/race/race_internal.h"

// --- Leaving the race

static bool MayBeEliminated(const cCar* car)
{
    return !IsRaceOverFor(car) && HasRaceOption(RACE_ELIMINATION);
}

static void Eliminate(cCar* car, T_RACE_MESSAGE result)
{
    ReportCarOut(car, result, true);
    car->resultMessage = result;
}

// Wheels and body count on one counter. The wheels, which touch in every substep, have the higher limit.
static void TouchDeadlyGround(cCar* car, uint32_t limit)
{
    if (++car->deadlyGroundCount <= limit)
        return;
    car->deadlyGroundCount = 0;
    if (!MayBeEliminated(car))
        return;
    if (IsPutBack())
        RequestRespawn(car, RESPAWN_FORBIDDEN_PLACE);
    else
        Eliminate(car, RACE_MESSAGE_DEADLY_GROUND);
}

static T_RACE_MESSAGE FindBreakdown(const float* damage)
{
    const float* suspension = damage + DAMAGE_SUSPENSION;
    if (damage[DAMAGE_WHEEL] == 1.0f && damage[DAMAGE_WHEEL + 1] == 1.0f)
        return RACE_MESSAGE_FRONT_WHEELS;
    if (suspension[0] + suspension[1] + suspension[2] + suspension[3] == 4.0f)
        return RACE_MESSAGE_SUSPENSION;
    if (damage[DAMAGE_CHASSIS] == 1.0f)
        return RACE_MESSAGE_CHASSIS;
    return damage[DAMAGE_MOTOR] == 1.0f ? RACE_MESSAGE_MOTOR : RACE_MESSAGE_NONE;
}

static void CheckGround(cCar* car)
{
    constexpr uint32_t deadlyTouches = 20;
    constexpr uint32_t stuckTime = 1500;        // a whole frame's time is counted in each substep: 0.4 s
    uint32_t onBarrier = 0;
    bool     isDeadly = false;
    for (uint32_t slot = 0; slot < car->chassis.wheelCount && car->resultMessage == RACE_MESSAGE_NONE; ++slot)
    {
        if (!car->chassis.contacts[slot].triangle)
            continue;
        onBarrier += car->chassis.surfaceType[slot] == SURFACE_BARRIER;
        if (car->chassis.surfaceType[slot] == SURFACE_GAME_OVER)
        {
            isDeadly = true;
            TouchDeadlyGround(car, deadlyTouches);
        }
    }

    const bool isStuck = onBarrier >= 2 && car->resultMessage == RACE_MESSAGE_NONE;
    car->roughGroundTime = isStuck ? car->roughGroundTime + FRAME_PERIOD : 0;
    if (car->roughGroundTime > stuckTime)
        RequestRespawn(car, RESPAWN_ROUGH_GROUND);
    if (!isDeadly)
        car->deadlyGroundCount = 0;
}

uint32_t cCar::CheckRaceStatus()
{
    if (device.playerKind == PLAYER_NETWORK)        // its own machine decides
        return resultMessage;

    const T_RACE_MESSAGE breakdown = FindBreakdown(chassis.damage);
    if (resultMessage == RACE_MESSAGE_NONE && breakdown == RACE_MESSAGE_NONE)
        CheckGround(this);
    else
        deadlyGroundCount = 0;
    if (resultMessage == RACE_MESSAGE_NONE && breakdown != RACE_MESSAGE_NONE && MayBeEliminated(this))
        Eliminate(this, breakdown);

    if (resultMessage != RACE_MESSAGE_NONE)
        TakeCarOut(this);
    return resultMessage;
}

// --- Damage by contacts

static void AddDamage(cCar* car, uint32_t slot, float amount)
{
    car->chassis.damage[slot] = std::min(car->chassis.damage[slot] + amount, 1.0f);
    car->dashboard.FlashDamage(slot, amount);
}

static bool IsOutboardOf(const fvector& point, const fvector& wheel)
{
    return std::fabs(point.x) > std::fabs(wheel.x) && (point.x < 0.0f) == (wheel.x < 0.0f) && (point.y < 0.0f) == (wheel.y < 0.0f);
}

// Damage goes with the energy of the blow, the square of its speed: from the front or the back to the chassis, from the side to
// the wheel behind the point. Scraping along wears that wheel a little.
void ApplyContactDamage(cCar* car, const fvector& point, const fvector& velocity, const fvector& direction)
{
    constexpr float chassisRate = 0.00005f, wheelRate = 0.0001f;    // for each (m/s)^2
    constexpr float scrapeRate = 0.000001f;                         // for each m/s
    constexpr float worstBlow = 0.3f;
    const float     approach = std::min(velocity.z, 0.0f);          // what is pushed apart again takes no harm
    const float     energy = approach * approach;
    const float     lengthways = direction.y * direction.y * chassisRate * energy;
    const float     sideways = direction.x * direction.x;
    if (lengthways > 0.0f)
        AddDamage(car, DAMAGE_CHASSIS, std::min(lengthways, worstBlow));

    for (uint32_t slot = 0; slot < car->chassis.wheelCount; ++slot)
    {
        if (!IsOutboardOf(point, car->chassis.wheels[slot].body->mQ))
            continue;
        const float sliding = std::sqrt(velocity.x * velocity.x + velocity.y * velocity.y);
        AddDamage(car, DAMAGE_WHEEL + slot, sideways * (wheelRate * energy + scrapeRate * sliding));
        car->chassis.SetWheelToe(slot);
    }
}

// --- Contacts

static bool IsFirstParty(const cCar* car, const T_CONTACT& contact)
{
    return contact.firstKind == CONTACT_SHAPE && static_cast<const cGeom*>(contact.first)->owner == car;
}

// Null when the other party is no car.
static cCar* OtherCar(const cCar* car, const T_CONTACT& contact)
{
    if (contact.firstKind != CONTACT_SHAPE || contact.secondKind != CONTACT_SHAPE)
        return nullptr;
    const void* other = IsFirstParty(car, contact) ? contact.second : contact.first;
    return dynamic_cast<cCar*>(static_cast<const cGeom*>(other)->owner);
}

static bool PassesThrough(cCar* car, const cCar* other, const T_CONTACT& contact)
{
    constexpr int16_t untilApart = 10;      // substeps; renewed for as long as they overlap
    const auto        isHull = [](const void* shape) { return static_cast<const cGeom*>(shape)->type == GEOM_HULL; };
    if (car->chassis.contactOption && isHull(contact.first) && isHull(contact.second))
        return true;
    if (car->chassis.mNoColCnt <= 0 && other->chassis.mNoColCnt <= 0)
        return false;
    if (car->chassis.mNoColCnt < untilApart)
        car->chassis.mNoColCnt += untilApart;
    return true;
}

// Players may be favoured when they touch a computer driver.
static float ShareOfPush(const cCar* car, const cCar* other)
{
    const bool isComputer = car->device.playerKind == PLAYER_COMPUTER;
    if (GameLink.shootIA <= 0.0f || isComputer == (other->device.playerKind == PLAYER_COMPUTER))
        return 1.0f;
    return isComputer ? 1.0f + GameLink.shootIA : 1.0f / (1.0f + GameLink.shootIA);
}

static void NoteImpact(cCar* car, float speed, T_CRASH_SOUND sound)
{
    constexpr float levelPerSpeed = 1000.0f, fastest = 1e6f;
    if (!(speed > 0.0f))
        return;
    car->chassis.impact = std::max(car->chassis.impact, speed);
    const auto level = static_cast<int32_t>(std::min(speed, fastest) * levelPerSpeed);
    if (level > car->sound.crashLevel)
    {
        car->sound.crashLevel = level;
        car->sound.crashSound = sound;
    }
}

static void TakeDamage(cCar* car, const T_CONTACT& contact, const fvector& velocity)
{
    const FMATRIX& toCar = car->body->inverseMatrix;
    fvector        direction;
    ApplyFMatrixRotFV(&toCar, &AxisOf(contact.frame, 2), &direction);
    ApplyContactDamage(car, MovePoint(toCar, PositionOf(contact.frame)), velocity, direction);
}

// Stacks of tyres hold what slides along them, but whoever stands in them can drive away.
static void EaseGripOfTyres(const T_CONTACT& contact, const fvector& velocity, fvector* force)
{
    constexpr float holding = 4.0f, least = 0.05f;      // m/s from which they hold in full; share of the friction at rest
    const fvector   sliding = {velocity.x, velocity.y, 0};      // in the contact's frame
    const float     share = std::clamp(FVectorNorm(&sliding) / holding, least, 1.0f);
    const fvector   push = AxisOf(contact.frame, 2) * FDotProduct(*force, AxisOf(contact.frame, 2));
    *force = push + (*force - push) * share;
}

void cCar::OnContact(const T_CONTACT& contact, const fvector& relative, fvector* force, const T_SURFACE_PAIR&)
{
    constexpr uint32_t deadlyTouches = 4;
    fvector            velocity = relative;
    cCar*              other = OtherCar(this, contact);
    if (other)
    {
        if (PassesThrough(this, other, contact))
        {
            *force = {};
            return;
        }
        *force *= ShareOfPush(this, other);
        if (other->body->mFlags & ~body->mFlags & BODY_REMOTE)
            other->encounters.Limit(other, this, contact, &velocity, force);
        if (device.mode == DRIVING_OUT)
            chassis.handbrake = false;      // until the next frame: a driver who is wedged between wrecks pushes them away
    }
    NoteImpact(this, -velocity.z, other ? CRASH_INTO_CAR : CRASH_INTO_WORLD);
    ++chassis.mNbContact;

    const uint32_t surface = IsFirstParty(this, contact) ? GetContactOtherSurface(&contact) : GetContactSurface(&contact);
    if (contact.secondKind == CONTACT_TRIANGLE && surface == SURFACE_GAME_OVER)
    {
        if (device.playerKind != PLAYER_NETWORK)
            TouchDeadlyGround(this, deadlyTouches);
        return;
    }
    deadlyGroundCount = 0;
    if (surface == SURFACE_WALL_RUBBER)
        EaseGripOfTyres(contact, velocity, force);
    if (surface != SURFACE_BUSH && TakesDamage(this))
        TakeDamage(this, contact, velocity);
    effects.EmitCollisionParticles(contact, velocity, *force);
}
