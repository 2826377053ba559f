// The objects of the physics: those that race, and the trucks that are only loaded.
#include "tools/walker/branches.h"
#include "vehicles/car.h"
#include "vision/scene/animation.h"

namespace
{
std::string DescribeDriver(const cCar* car)
{
    const T_DEVICE_RECORD& record = car->device.record;
    const cAutoPilot&      pilot = car->autopilot;
    return Formatted("Device :\n  Player\t: %u\n  Entity\t: %u\n  Type\t: %u\n  Old Type\t: %u\n  Steering ang\t: %3.1f\n  Buttons\t: %u\n"
                     "  Accelerator\t: %d\n  Brake\t: %d\n  Turn\t: %d\n  Clutch\t: %d\n\n",
                     car->device.playerKind, car->instanceNumber, car->device.mode, car->device.initialMode,
                     car->device.steerCommand / RAD_PER_DEGREE, record.mButtons, record.mAccel, record.mBrake, record.mTurn, record.mClutch)
         + Formatted("AutoPilot :\n  Current TI\t: %d\n  S\t: %3.0f m\n  T\t: %3.0f m\n  Target t\t: %3.1f\n  Total len\t: %3.1f\n  Wanted spd\t: %.0f\n"
                     "  Skill\t: %d\n  Start cnt\t: %3.1f\n  Scnt_spd\t: %3.1f\n  Lane\t: %d\n  Freeze cnt\t: %d\n  State_cnt\t: %d\n\n",
                     pilot.mCurrentTi, pilot.mS, pilot.mT, pilot.targetT, pilot.mTotLen, pilot.mWSpeed * KMH_PER_M_S, pilot.mSkill, pilot.mScnt,
                     pilot.mScntSpd, pilot.view.bestLane, pilot.mFreezeCnt, pilot.mStateCnt);
}

std::string DescribeDrive(const cCar* car)
{
    const T_ENGINE& motor = car->motor;
    const cGearBox& box = car->drivetrain.gearbox;
    std::string     text =
        Formatted("Motor :\n  Type\t: %d\n  State\t: %d\n  Igni cnt\t: %d\n  Boost\t: %.2f\n  Boost cmd\t: %.2f\n  Boost left\t: %d\n  Boost max\t: %d\n"
                  "  RPM\t: %d\n  Turbo rpm\t: %d\n  Torque\t: %.0f\n  RPM min\t: %d\n  RPM max\t: %d\n  Const a\t: %.0f\n  Const b\t: %.0f\n\n",
                  motor.type, motor.mState, motor.mIgniCnt, motor.mBoost, motor.boostRequest, motor.boostReserve.value, motor.boostReserve.refill,
                  motor.mRpm, motor.mTurboRpm, motor.mTorque, motor.idleRpm, motor.maxRpm, motor.frictionConstant, motor.frictionQuadratic)
      + Formatted("Gear Box :\n  Gear\t: %d\n  Max Gear\t: %d\n  Mode\t: %u\n  Clutch Mode\t: %d\n  Counter\t: %d\n  Global Ratio\t: %.2f\n  Ratios",
                  box.mGear, box.mMaxGear, box.mMode, (box.mMode & GEARBOX_AUTOMATIC_CLUTCH) != 0, box.mCnt, box.finalRatio);
    for (int32_t gear = 0; gear <= box.mMaxGear && gear < GEARS; ++gear)
        text += Formatted("\t: %.2f\n", box.ratio[gear]);
    return text;
}

std::string DescribeWheels(const cChassis& chassis)
{
    constexpr const char* names[MAX_WHEELS] = {"Front Left", "Front Right", "Rear Left", "Rear Right"};
    std::string           text = "Force :\n";
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
    {
        const cWheel&      wheel = chassis.wheels[slot];
        const cSuspension& suspension = chassis.suspensions[slot];
        text += Formatted("  Wheel %u (%s):\n    Rot spd\t:%2.3f\n    Slip ratio\t:%.2f\n    Lat\t:%.0f\n    K damp\t:%.0f\n    C damp\t:%.0f\n"
                          "    T coef\t:%.0f\n    B coef\t:%.0f\n    H\t:%.3f\n",
                          slot, names[slot], wheel.Spin(), wheel.tire.mSr, wheel.tire.lateralForce, suspension.spring.stiffness,
                          suspension.damper.bumpRate, wheel.driveTorque, wheel.brakeTorque, suspension.spring.compression);
    }
    return text;
}

std::string DescribeBody(const cCar* car)
{
    const cChassis&     chassis = car->chassis;
    const T_RIGID_BODY& body = *car->body;
    const cRaceState&   race = car->race;
    const auto          vector = [](const char* label, const fvector& v) { return Formatted("  %s\t: %s\n", label, VectorText(v, 1).c_str()); };
    return Formatted("Force :\n  N colli\t: %d\n  N contact\t: %d\n  Hand brake\t: %d\n  N points\t: %zu\n  Height\t: %.2f\n  Wheel rad\t: %3.2f\n"
                     "  Trans Mode\t: %u\n  Trans Front\t: %u\n  Trans Rear\t: %u\n  G pos\t: %.2f\n  Damp\t: %.2f\n",
                     chassis.mNbContact, chassis.mNbWheelContact, chassis.handbrake, HullPointsOf(car).size(), chassis.comHeight,
                     chassis.wheelRadiusRef, car->drivetrain.transmission.layout, car->drivetrain.transmission.front.type,
                     car->drivetrain.transmission.rear.type, chassis.comFraction, chassis.dampingRatio)
         + vector("Aerodynamic", {chassis.aero.drag, chassis.aero.sideLift, chassis.aero.bodyLift}) + "\nDynamic :\n" + vector("q", body.mQ)
         + vector("dq", body.mDQ) + vector("ddq", body.mDDQ) + vector("g", body.centreOfMass) + vector("rot_vel", body.mLocalRotVel)
         + vector("drot", body.mLocalDRotVel)
         + Formatted("  Speed\t: %3.0f\n  M\t: %3.0f\n  M inv\t: %0.5f\n\nEvents :\n  Shadow\t: %d\n  Reverb\t: %d\n  On Lap\t: %d\n"
                     "  Current Lap\t: %u\n  Best Lap\t: %d\n",
                     car->ForwardSpeed() * KMH_PER_M_S, body.mass, body.inverseMass, race.mShadowTrigger != nullptr, race.mReverbTrigger != nullptr,
                     race.mOnLap, race.mCurrentLap, static_cast<int32_t>(race.mLapBest));
}

std::string DescribeAnimation(const t_object* model)
{
    const T_ANIM* anim = model ? model->animation : nullptr;
    if (!anim || anim->kind->kind != ANIM_KEYFRAMES)
        return "";
    const auto* keys = static_cast<const T_KEYFRAMES*>(anim->kind->data);
    return Formatted("3D Object\t: %s\nFlags\t: %u\n\nN pos key\t: %u\nCurrent pkey\t: %u\nPos frame cnt\t: %u\n\nN rot key\t: %u\n"
                     "Current rkey\t: %u\nRot frame cnt\t: %u\n", NameOrNone(model), anim->flags, keys->position.keyCount,
                     anim->cursors[TRACK_POSITION], keys->position.frameCount, keys->rotation.keyCount, anim->cursors[TRACK_ROTATION],
                     keys->rotation.frameCount);
}

T_COLUMNS Describe(const T_OBJECT_NODE* node)
{
    const std::string head = Formatted("%s\nFlags :%x\n\n", node->name, node->object->flags);
    if (const auto* car = dynamic_cast<const cCar*>(node->object))
        return {head + DescribeDriver(car), DescribeDrive(car), DescribeWheels(car->chassis), DescribeBody(car)};
    return {head + DescribeAnimation(node->object->model)};
}

void AddWorld(const cBranch& parent, const char* name, T_DYNAMICS_SCENE* const& link)
{
    const T_DYNAMICS_SCENE* world = link;
    if (!world)
        return;
    const cBranch branch = parent.Add(name, {WALKER_ICON_HANDLER},
        {.isThere = [&link, world] { return link == world; },
         .describe = [=] { return T_COLUMNS{Formatted("%s\nObjects\t:%u\nGravity\t:%s\n", name, CountListEntries(&world->objects),
                                                      VectorText(world->gravity, 2).c_str())}; }});
    for (T_OBJECT_NODE* node : NamedNodesOf<T_OBJECT_NODE>(world->objects))
        branch.AddNode(world->objects, node, {}, {.describe = [node] { return Describe(node); }});
    branch.Sort();
}
}

void AddObjectBranch(const cBranch& top)
{
    const cBranch handlers = top.Add("Object Handlers", {WALKER_ICON_LIST});
    AddWorld(handlers, "Race", GameLink.raceWorld);
    AddWorld(handlers, "Store", GameLink.storeWorld);
}
