// The objects of the physics: those that race, and the trucks that are only loaded. A value that today's physics doesn't have
// shows as 0, so that every truck's description has the same lines.
#include "dynamics/device/device.h"
#include "dynamics/world.h"
#include "picasso/texture/bank.h"
#include "tools/walker/branches.h"
#include "vehicles/car.h"
#include "vision/follow/follow_value.h"
#include "vision/scene/animation.h"

namespace
{
// --- A truck, column by column

std::string DescribeDevice(const cCarDevice& device, uint32_t entity)
{
    // Holds the commands as the device record has them; the steering angle below comes from the
    // device itself.
    const T_DEVICE_RECORD& record = device.record;
    // Headings have no tab and so don't affect where the values stand. Without a controller the
    // old buttons show as 0. The steering command is in radians and is divided to show degrees,
    // and the two pitch inputs are merged into one signed value.
    return "Device :\n" + Line("  Player", device.playerKind) + Line("  Entity", entity) + Line("  Type", device.mode)
         + Line("  Old Type", device.initialMode)
         + Line("  Old Buttons", Formatted("%x", device.device ? device.device->previousButtons : 0))
         + Line("  Steering ang", device.steerCommand / RAD_PER_DEGREE, 1) + Line("  Buttons", record.mButtons)
         + Line("  Accelerator", record.mAccel) + Line("  Brake", record.mBrake) + Line("  Turn", record.mTurn)
         + Line("  Clutch", record.mClutch) + Line("  Depth", record.mPitchUp - record.mPitchDown) + "\n";
}

std::string DescribeAutoPilot(const cAutoPilot& pilot)
{
    // The format "%3.0f m" rounds to whole metres and pads to three places, so 7.4 becomes "  7
    // m". The wanted speed is converted from metres per second to km/h.
    return "AutoPilot :\n" + Line("  Current TI", pilot.mCurrentTi) + Line("  S", Formatted("%3.0f m", pilot.mS))
         + Line("  T", Formatted("%3.0f m", pilot.mT)) + Line("  Target t", pilot.targetT, 1) + Line("  Total len", pilot.mTotLen, 1)
         + Line("  Wanted spd", pilot.mWSpeed * KMH_PER_M_S, 0) + Line("  Skill", pilot.mSkill) + Line("  Start cnt", pilot.mScnt, 1)
         + Line("  Scnt_spd", pilot.mScntSpd, 1) + Line("  Lane", pilot.view.bestLane) + Line("  Freeze cnt", pilot.mFreezeCnt)
         + Line("  State_cnt", pilot.mStateCnt) + "\n";
}

std::string DescribeMotor(const T_ENGINE& motor)
{
    // Values passed without a number of decimals must be integers, enums or strings: the
    // two-argument Line() takes nothing else, and a float there doesn't compile.
    return "Motor :\n" + Line("  Type", motor.type) + Line("  State", motor.mState) + Line("  Igni cnt", motor.mIgniCnt)
         + Line("  Boost", motor.mBoost, 2) + Line("  Boost cmd", motor.boostRequest, 2) + Line("  Boost left", motor.boostReserve.value)
         + Line("  Boost max", motor.boostReserve.refill) + Line("  RPM", motor.mRpm) + Line("  Turbo rpm", motor.mTurboRpm)
         + Line("  Torque", motor.mTorque, 0) + Line("  RPM min", motor.idleRpm) + Line("  RPM max", motor.maxRpm)
         + Line("  Const a", motor.frictionConstant, 0) + Line("  Const b", motor.frictionQuadratic, 0) + "\n";
}

std::string DescribeGearBox(const cGearBox& box)
{
    // The comparison with 0 turns the masked bit into a bool, which prints as 0 or 1 wherever the
    // bit lies in the mode.
    std::string text = "Gear Box :\n" + Line("  Gear", box.mGear) + Line("  Max Gear", box.mMaxGear) + Line("  Mode", box.mMode)
                     + Line("  Clutch Mode", (box.mMode & GEARBOX_AUTOMATIC_CLUTCH) != 0) + Line("  Counter", box.mCnt)
                     + Line("  Global Ratio", box.finalRatio, 2);
    // mMaxGear is included, so a value of 5 gives six lines, unless GEARS ends the loop earlier.
    // Gear 0 alone carries the label; the others have an empty one, and their values line up below
    // the first.
    for (int32_t gear = 0; gear <= box.mMaxGear && gear < GEARS; ++gear)
        text += Line(gear == 0 ? "  Ratios" : "", box.ratio[gear], 2);
    return text;
}

// Describes at most two wheels, from slot first on, so that each pair fills a column of its own.
// With three wheels, first = 2 gives slot 2 alone; with two wheels, that column keeps just its
// heading.
std::string DescribeWheels(const cChassis& chassis, uint32_t first)
{
    constexpr const char* names[MAX_WHEELS] = {"Front Left", "Front Right", "Rear Left", "Rear Right"};
    std::string           text = "Force :\n";
    for (uint32_t slot = first; slot < std::min<uint32_t>(first + 2, chassis.wheelCount); ++slot)
    {
        const cWheel&      wheel = chassis.wheels[slot];
        const cTire&       tire = wheel.tire;
        const cSuspension& suspension = chassis.suspensions[slot];
        // Alpha is the slip angle in degrees. fabs() keeps it between -90 and 90 when the truck
        // rolls backwards: a lateral speed of 1 and a longitudinal one of -1 give 45, not 135. At
        // standstill atan2(0, 0) gives 0, where a division would fail.
        text += Formatted("  Wheel %u (%s):\n", slot, names[slot]) + Line("    Rot spd", wheel.Spin(), 3)
              + Line("    Slip ratio", tire.mSr, 2) + Line("    K", tire.longitudinalForce, 0) + Line("    Lat", tire.lateralForce, 0)
              + Line("    Alpha", std::atan2(tire.latVelocity, std::fabs(tire.longVelocity)) / RAD_PER_DEGREE, 1)
              + Line("    K damp", suspension.spring.stiffness, 0) + Line("    C damp", suspension.damper.bumpRate, 0)
              + Line("    T coef", wheel.driveTorque, 0) + Line("    B coef", wheel.brakeTorque, 0)
              + Line("    H", suspension.spring.compression, 3) + "\n";
    }
    return text;
}

std::string DescribeContacts(const cCar* car)
{
    const cChassis&      chassis = car->chassis;
    // The first suspension stands for all of them in the offset and travel lines below.
    const cSuspension&   suspension = chassis.suspensions[0];
    const cTransmission& transmission = car->drivetrain.transmission;
    // The three aerodynamic values are packed into an fvector just so that VectorText() can print
    // them on one line.
    return "Force :\n" + Line("  N colli", chassis.mNbContact) + Line("  N ext colli", 0) + Line("  N contact", chassis.mNbWheelContact)
         + Line("  Contact cnt", 0) + Line("  Hand brake", chassis.handbrake) + Line("  N points", HullPointsOf(car).size())
         + Line("  Height", chassis.comHeight, 2) + Line("  H offset", suspension.mount.z, 1) + Line("  H Max", suspension.highTravel, 1)
         + Line("  H Min", suspension.lowTravel, 1) + Line("  Wheel rad", chassis.wheelRadiusRef, 1)
         + Line("  Trans Mode", transmission.layout) + Line("  Trans Front", transmission.front.type)
         + Line("  Trans Rear", transmission.rear.type) + Line("  G pos", chassis.comFraction, 2)
         + Line("  Aerodynamic", VectorText({chassis.aero.drag, chassis.aero.sideLift, chassis.aero.bodyLift}, 1))
         + Line("  Damp", chassis.dampingRatio, 2) + Line("  Damp Mode", 0) + "\n";
}

std::string DescribeMotion(const cCar* car)
{
    const T_RIGID_BODY& body = *car->body;
    const auto          vector = [](const char* label, const fvector& v) { return Line(label, VectorText(v, 1)); };
    // The inverse mass needs its five decimals: a value of 0.0002 would read 0.00 with two.
    return "Dynamic :\n" + vector("  q", body.mQ) + vector("  dq", body.mDQ) + vector("  ddq", body.mDDQ) + vector("  g", body.centreOfMass)
         + vector("  rot_vel", body.mLocalRotVel) + vector("  drot", body.mLocalDRotVel)
         + Line("  Speed", car->ForwardSpeed() * KMH_PER_M_S, 0)
         + Line("  M", body.mass, 0) + Line("  M inv", body.inverseMass, 5) + "\n";
}

std::string DescribeEvents(const cRaceState& race)
{
    // The shift binds tighter than the &, so the flags are moved right by TRIGGER_LAP and the
    // lowest bit is kept: TRIGGER_LAP is a bit number, not a mask. For the two triggers, the lines
    // say whether there is one, not which.
    return "Events :\n" + Line("  Lap", race.touched.mFlags >> TRIGGER_LAP & 1) + Line("  Shadow", race.mShadowTrigger != nullptr)
         + Line("  Reverb", race.mReverbTrigger != nullptr) + Line("  On Lap", race.mOnLap) + Line("  Current Lap", race.mCurrentLap)
         + Line("  Best Lap", static_cast<int32_t>(race.mLapBest)) + "\n";
}

std::string DescribeController(const t_device* device)
{
    if (!device)
        return "";
    // The first axis is read only when the device has axes; otherwise its gain shows as 0.
    return "Device Config :\n" + Line("  Name", NameOrNone(device)) + Line("  X Gain", device->axisCount ? device->axes[0].factor : 0, 2)
         + Line("  Force Gain", device->forceSettings.level);
}

// --- Other objects

std::string DescribeAnimation(const cObject* object)
{
    const t_object* model = object->model;
    const T_ANIM*   anim = model ? model->animation : nullptr;
    // Tested from the outside in, as an object may lack a model and a model an animation. The kind
    // must be ANIM_KEYFRAMES before its data may be cast to T_KEYFRAMES below; for other kinds the
    // description ends after the head.
    if (!anim || anim->kind->kind != ANIM_KEYFRAMES)
        return "";
    const auto* keys = static_cast<const T_KEYFRAMES*>(anim->kind->data);
    // Both tracks show the same flag word; they differ in key count, cursor and frame count.
    return Line("3D Object", NameOrNone(model)) + Line("Flags", model->objectFlags) + Line("Dyn Flags", object->flags) + "\n"
         + Line("Pos flags", anim->flags) + Line("N pos key", keys->position.keyCount) + Line("Current pkey", anim->cursors[TRACK_POSITION])
         + Line("Pos frame cnt", keys->position.frameCount) + "\n" + Line("Ros flags", anim->flags)
         + Line("N rot key", keys->rotation.keyCount) + Line("Current rkey", anim->cursors[TRACK_ROTATION])
         + Line("Rot frame cnt", keys->rotation.frameCount);
}

// The object's real class decides: a cCar gets six columns, another object a single one with its
// animation. The text is built anew at each call, so it shows the values of that moment.
T_COLUMNS Describe(const T_OBJECT_NODE* node)
{
    const std::string head = Formatted("%s\nFlags :%x\n\n", node->name, node->object->flags);
    const auto*       car = dynamic_cast<const cCar*>(node->object);
    if (!car)
        return {head + DescribeAnimation(node->object)};
    return {head + DescribeDevice(car->device, car->instanceNumber) + DescribeAutoPilot(car->autopilot),
            DescribeMotor(car->motor) + DescribeGearBox(car->drivetrain.gearbox),
            DescribeWheels(car->chassis, 0),
            DescribeWheels(car->chassis, 2),
            DescribeContacts(car),
            DescribeMotion(car) + Line("HUD bank", NameOrNone(car->dashboard.hud)) + "\n" + DescribeEvents(car->race)
                + DescribeController(car->device.device)};
}

// What moves on its model and dashboard: needles, lamps, digits.
void AddFollowValues(const cBranch& parent, const cCar* car)
{
    // The lambda copies the pointer, because the loop variable is gone when the description is
    // asked for. The value is evaluated at each call, so the line follows the needle or lamp.
    for (const T_FOLLOW_VALUE_LIST* values : car->dashboard.Values())
        for (T_FOLLOW_VALUE* value : NamedNodesOf<T_FOLLOW_VALUE>(values->sources))
            parent.AddNode(values->sources, value, {}, {.describe = [value]
            {
                return T_COLUMNS{Line("Value", EvaluateFollowValue(value), 2) + Line("From", value->inputLow, 2)
                                 + Line("To", value->inputHigh, 2) + Line("Moves", NameOrNone(value->object))};
            }});
}

// link refers to the pointer variable itself, not to a copy, so that isThere can read it again
// later. That variable must therefore outlive the branch.
void AddWorld(const cBranch& parent, const char* name, T_DYNAMICS_SCENE* const& link)
{
    const T_DYNAMICS_SCENE* world = link;
    if (!world)
        return;
    const auto    describe = [name]
    {
        const uint32_t flags = DynamicsWorld->flags;
        return T_COLUMNS{Formatted("%s\nFlags :%x\n\nControl Handlers :\n    None\n\nDisplay Handlers :\n    None\n", name, flags)};
    };
    // The branch counts as there while the link still leads to the world it was built from. When
    // the link has become null or leads to another world, the comparison fails, and world itself
    // is never followed for the test.
    const cBranch branch = parent.Add(name, {WALKER_ICON_HANDLER},
                                      {.isThere = [&link, world] { return link == world; }, .describe = describe});
    for (T_OBJECT_NODE* node : NamedNodesOf<T_OBJECT_NODE>(world->objects))
    {
        const cBranch object = branch.AddNode(world->objects, node, {}, {.describe = [node] { return Describe(node); }});
        // Other objects stay without entries below them, as follow values are reached through a
        // truck's dashboard.
        if (const auto* car = dynamic_cast<const cCar*>(node->object))
            AddFollowValues(object, car);
    }
    branch.Sort();
}
}

// The list entry is added in either case, but a world whose pointer is null at this moment gets no
// branch.
void AddObjectBranch(const cBranch& top)
{
    const cBranch handlers = top.Add("Object Handlers", {WALKER_ICON_LIST});
    AddWorld(handlers, "Race", GameLink.raceWorld);
    AddWorld(handlers, "Store", GameLink.storeWorld);
}
