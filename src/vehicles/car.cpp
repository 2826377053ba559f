// A car's life, and what passes from its physics to its display.
#include "vehicles/car.h"

#include <algorithm>
#include <utility>

#include "dynamics/world.h"
#include "exec/core/log.h"
#include "vehicles/car_profile.h"
#include "vehicles/units.h"
#include "vision/scene/object.h"

// --- Making

static uint32_t CountVehicles(const T_DYNAMICS_SCENE* world)
{
    return world ? CountObjectsOfKind(&world->objects, OBJECT_KIND_VEHICLE) : 0;
}

// As heavy as a truck, for a script that doesn't say.
static T_RIGID_BODY* NewCarBody()
{
    constexpr float mass = 5000.0f;             // kg
    auto* body = new T_RIGID_BODY;
    InitRigidBody(body);
    SetBodyMass(body, mass);
    body->sleep.force = body->sleep.torque = 1.0f;
    return body;
}

cCar::cCar(const char* baseName, const char* setupFolder, uint32_t frontWheels, uint32_t rearWheels) : cVehicle(baseName, NewCarBody())
{
    // Counted before this car joins a world. With two vehicles there already the number is 2 and
    // the name ends in "_03".
    instanceNumber = CountVehicles(GameLink.storeWorld) + CountVehicles(GameLink.raceWorld);
    AllocString(&name, FormatText("%s_%02u", baseName, instanceNumber + 1));
    chassis.wheelCount = static_cast<uint16_t>(std::min(frontWheels + rearWheels, MAX_WHEELS));
    // Limited by the total, so that the rest, the rear wheels, can't be fewer than none.
    chassis.frontWheelCount = static_cast<uint16_t>(std::min<uint32_t>(frontWheels, chassis.wheelCount));
    InitEngineParams(&motor);
    InitJet(&jet);
    AddCarPhaseTimes();

    if (setupFolder)
        ReadScript((CarScriptFolder() + setupFolder).c_str(), CAR_SCRIPT_SETUP);
    ReadScript(CarScriptFolder().c_str(), CAR_SCRIPT_MAIN);
    if (!model)
        myprintf(0, "Could not open car model");
    // The order matters: the scripts come before the model is bound, the wheels are set up from
    // the bound model, and the car joins the store world only when all this is done.
    chassis.BindModel();
    SetupWheels();
    chassis.Reset();
    if (GameLink.storeWorld)
        LinkVehicle(GameLink.storeWorld);
}

cCar::~cCar()
{
    if (node)
        UnlinkObject(node);         // before any of its parts goes
    EndModelLink(this);
    // Told while the components still exist; they are destroyed after this body has run.
    if (player && GameLink.carFreed)
        GameLink.carFreed(player, this);
    // The components are held by value, so the size of the car covers their fields too.
    RemoveUserValuesIn(this, sizeof(*this));
}

void cCar::SetupWheels()
{
    // The setters get the values that the chassis already holds and derive the rest from them.
    // This is why it can be called again after a setting has changed.
    cAerodynamics& aero = chassis.aero;
    chassis.SetupWheelDimensions();
    chassis.SetCentreOfMass(chassis.comFraction, chassis.comHeight);
    chassis.SetTravelLength(chassis.travelLength);
    chassis.ApplyDamage();
    aero.SetAeroProfile(aero.drag, aero.sideLift, aero.bodyLift);
    aero.SetCarBalance(this, aero.balance, aero.controlArea);
}

// --- Its driver

void cCar::SetPlayer(T_PLAYER* newPlayer)
{
    // A null player is stored too; the driving helps then stay as they were.
    player = newPlayer;
    if (player && GameLink.drivingHelpsOf)
        SetDrivingHelps(GameLink.drivingHelpsOf(player));
}

void cCar::SetDrivingHelps(const T_DRIVING_HELPS& helps)
{
    chassis.mABS = helps.abs;
    chassis.mASR = helps.asr;
    chassis.mASC = helps.asc;
    // The new value is in place before the command is sent, and the command goes out only when the
    // value differs from the old one.
    if (std::exchange(chassis.mESP, helps.esp) != helps.esp)
        SendSerialDeviceCommand(this);
    SetDrivetrainFlags(&drivetrain.gearbox.mMode, helps.automaticGearbox, helps.automaticClutch);
}

// --- A new start

void cCar::Reset()
{
    resultMessage = deadlyGroundCount = roughGroundTime = pendingRespawn = 0;
    cVehicle::Reset();
    ResetAutoPilot(&autopilot);
    device.InitByType(this);
    ResetEngine(&motor);
    ResetEngine(&jet);
    jet.boostTimer = jet.jetThrottle = 0;
    drivetrain.gearbox.Reset();
    chassis.Reset();
    feedback.Reset();
    sound.ResetCarSound(this);
    effects.Reset(this);
    ResetRaceState(&race, this);
    encounters = {};
    dashboard.Reset();
}

void cCar::ResetWheels()
{
    chassis.ResetWheels();
    sound.ResetCarSound(this);
    effects.Reset(this);
}

// --- The display

void cCar::StorePosition()
{
    cVehicle::StorePosition();
    // Two poses are kept for each wheel. The one that isn't at the pose index is overwritten, and
    // the other remains as the start for Interpolate.
    T_WHEEL_POSE* pose = m_wheelPoses[1 - DynamicsWorld->poseIndex];
    for (const cWheel& wheel : chassis.Wheels())
        *pose++ = {wheel.body->worldMatrix, wheel.mRa};
    display.StorePosition(this);
    dashboard.StorePosition(this);
}

static void TurnAboutAxle(FMATRIX* wheel, float angle)
{
    FMATRIX turn = *GetIdentityMatrix();
    FMatMakeXRot(&turn, angle);
    MulFMatrix(wheel, &turn, wheel);
}

void cCar::Interpolate(uint32_t newest, float factor)
{
    // Motion blur smears a wheel from its place in the frame before, along straight lines: that place is kept near.
    constexpr float mostBlurred = 40.0f * RAD_PER_DEGREE;

    cVehicle::Interpolate(newest, factor);
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
    {
        const T_WHEEL_POSE& from = m_wheelPoses[1 - newest][slot];
        const T_WHEEL_POSE& to = m_wheelPoses[newest][slot];
        const float angle = from.angle + (to.angle - from.angle) * factor;
        t_object*   wheel = chassis.wheels[slot].model;
        // The orientation comes from the newer pose alone and only the position is blended. The
        // spin is added last, because the stored matrix is without it: from 1.0 to 1.4 rad, a
        // factor of 0.25 shows 1.1.
        wheel->relativeMatrix = to.matrix;
        LoadAverage(&PositionOf(from.matrix), &PositionOf(to.matrix), 1.0f - factor, factor, &PositionOf(wheel->relativeMatrix));
        TurnAboutAxle(&wheel->relativeMatrix, angle);

        // The shown angle is stored in every frame, paused or not, so that the next one measures
        // from what was really on display.
        const float turned = angle - std::exchange(m_shownAngles[slot], angle);
        // A wheel that turned by 100 degrees has its former place moved on by 60, which leaves 40
        // to blur; turning backwards by 100 it is moved by -60. In a pause that place is left
        // alone.
        if (std::fabs(turned) > mostBlurred && !(DynamicsWorld->flags & DYN_PAUSED))
            TurnAboutAxle(&wheel->absoluteMatrix, turned - std::copysign(mostBlurred, turned));
    }
}

void cCar::Display()
{
    display.Display();
    dashboard.Display();
}
