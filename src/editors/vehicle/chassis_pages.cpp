// The pages of what carries a car: body, steering, air, suspension and tyres.
#include "editors/vehicle/characteristics.h"
#include "editors/vehicle/pages.h"
#include "editors/vehicle/value_texts.h"
#include "tools/frame/texts.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

// --- One slider for several wheels

namespace
{
// Wheel slots, from the first up to before the end.
struct T_SLOTS
{
    // The end is one past the last slot, so equal numbers mean no wheels.
    uint32_t first, end;
};

// MIRRORED gives every slot after the first the opposite sign, for angles that must be symmetrical
// across an axle.
enum T_SIDES { ALIKE, MIRRORED };
}

static T_SLOTS FrontOf(const cChassis& chassis) { return {0, chassis.frontWheelCount}; }
// WheelValue reads the first slot even when the range is empty, so the first is held within the
// wheel arrays, also when every slot is a front wheel.
static T_SLOTS RearOf(const cChassis& chassis) { return {std::min<uint32_t>(chassis.frontWheelCount, MAX_WHEELS - 1), chassis.wheelCount}; }
static T_SLOTS AllOf(const cChassis& chassis) { return {0, chassis.wheelCount}; }

// Shows the first wheel's value, and writes that of all.
static T_ROW_VALUE WheelValue(T_SLOTS slots, const std::function<float&(uint32_t slot)>& valueOf, T_SIDES sides = ALIKE)
{
    // Capturing by value copies valueOf as well, so the row can still write after the caller's
    // temporary function has gone. With slots 0 to 2 and MIRRORED, 0.02 puts 0.02 in slot 0 and
    // -0.02 in slot 1.
    return {valueOf(slots.first), [=](double value)
    {
        for (uint32_t slot = slots.first; slot < slots.end; ++slot)
            valueOf(slot) = static_cast<float>(sides == MIRRORED && slot != slots.first ? -value : value);
    }};
}

static T_ROW_VALUE SuspensionValue(cChassis& chassis, T_SLOTS slots, float cSuspension::*value, T_SIDES sides = ALIKE)
{
    // The pointer to member picks the field, so one helper serves all suspension settings. The
    // chassis is held by reference and must outlive the row.
    return WheelValue(slots, [&chassis, value](uint32_t slot) -> float& { return chassis.suspensions[slot].*value; }, sides);
}

static T_ROW_VALUE TyreValue(cChassis& chassis, T_SLOTS slots, float cTire::*value)
{
    return WheelValue(slots, [&chassis, value](uint32_t slot) -> float& { return chassis.wheels[slot].tire.*value; });
}

// --- Chassis

static T_ROW_RANGE MassRange(float mass)
{
    // The range grows with the mass that the car has when the page is built: 800 gets a top of
    // 1000, 1000 already gets 10000. The least is 1, never 0, because SetMass divides by the mass.
    const int32_t most = mass < 1000 ? 1000 : mass < 10000 ? 10000 : mass < 100000 ? 100000 : 1000000;
    return {1, most, most <= 10000 ? 10 : 1000};
}

// The springs follow, as they do when the car is built from its script.
static void SetMass(cCar& car, float mass)
{
    T_RIGID_BODY* body    = car.body;
    // Inertia scales with mass, as for the same shape at another density: from 5000 to 10000 it
    // doubles. This has to be worked out before body->mass is overwritten, and the old mass must
    // not be 0.
    const fvector inertia = body->inertia * (mass / body->mass);
    body->mass        = mass;
    // The inverse is stored separately and has to change together with the mass.
    body->inverseMass = 1.0f / mass;
    SetBodyInertia(body, inertia.x, inertia.y, inertia.z);
    // Comes last, so that the rates are set with the new mass in place.
    car.chassis.SetSuspensionRates();
}

// The wings keep their place beside the centre of mass.
static void SetWeightShare(cCar& car, float frontShare)
{
    cChassis& chassis = car.chassis;
    // Moves the wing balance by as much as the weight share moves: a balance of 0.50 with the
    // share going from 0.45 to 0.48 becomes 0.53. It needs the old comFraction, so it must run
    // before SetCentreOfMass.
    chassis.aero.SetCarBalance(&car, chassis.aero.balance + frontShare - chassis.comFraction, chassis.aero.controlArea);
    chassis.SetCentreOfMass(frontShare, chassis.comHeight);
}

static T_EDITOR_ROW YawGainRow(cCar& car)
{
    float* gain = &car.chassis.esp.yawRateGain;
    // Both rows edit the same gain. With a serial link the slider covers 0 to 1 and each change is
    // also sent to the device; otherwise the gain is only set here, up to 0.5.
    if (car.device.link.type == LINK_SERIAL)
        return SliderRow(239, "RemoteESP", {0, 100}, gain, 100).Then([&car] { SendSerialDeviceCommand(&car); });
    return FloatRow(238, "Rot Coeff", 0, 0.5, 0.01, gain);
}

T_EDITOR_ROWS ChassisPage(const T_VEHICLE_PAGE& page)
{
    cCar&             car     = page.car;
    cChassis&         chassis = car.chassis;
    T_ESP_SETTINGS&   esp     = chassis.esp;
    T_SLEEP_SETTINGS& sleep   = car.body->sleep;
    // Sliders hold whole positions, 100 to the metre here, so the usual range is 1 m either way. A
    // car whose centre already lies further out gets 10 m, or its value would fall outside the
    // slider.
    const T_ROW_RANGE heights = std::fabs(chassis.comHeight) > 1.0f ? T_ROW_RANGE{-1000, 1000, 10} : T_ROW_RANGE{-100, 100};
    // Mass and weight share are written through functions, not through a pointer to the field,
    // because inertia, springs or wings have to change with them.
    const T_ROW_VALUE mass(car.body->mass, [&car](double value) { SetMass(car, static_cast<float>(value)); });
    const T_ROW_VALUE share(chassis.comFraction, [&car](double value) { SetWeightShare(car, static_cast<float>(value)); });
    // The number after a slider's field is its count of positions per unit: "Angle Thr." runs to
    // 1570 at 1000, which is 1.57 rad. COG Height writes its field first and then calls
    // SetCentreOfMass with it, so that whatever depends on the height follows.
    return {
        SliderRow(300, "Mass", MassRange(car.body->mass), mass).Text(MassText),
        GroupRow("COG"),
        SliderRow(306, "COG Height", heights, &chassis.comHeight, 100).Text(LengthText)
            .Then([&chassis] { chassis.SetCentreOfMass(chassis.comFraction, chassis.comHeight); }),
        SliderRow(307, "COG Pos", {0, 100}, share, 100).Text(BalanceText),
        GroupRow("Brakes"),
        SliderRow(221, "Brake Repart", {0, 100}, &chassis.brakeBalance, 100).Text(BalanceText),
        SliderRow(220, "Brake Power", {0, 1000}, &chassis.brakeFactor, 100).Text(HundredthsText),
        GroupRow("ESP"),
        SliderRow(235, "Angle Thr.", {0, 1570}, &esp.betaThreshold, 1000).Text(MilliradianText),
        FloatRow(236, "Turn Coef", 0, 0.01, 0.0001, &esp.turnGain),
        FloatRow(237, "Turn Brake", 0, 0.05, 0.001, &esp.turnBrakeGain),
        YawGainRow(car),
        FloatRow(247, "Beta Coeff", 0, 1, 0.01, &esp.betaGain),
        FloatRow(248, "DBeta Coeff", 0, 5, 0.05, &esp.betaChangeGain),
        GroupRow("AutoIdle"),
        FloatRow(243, "Linear Thr.", 0.001, 1, 0.001, &sleep.speed),
        FloatRow(244, "Angular Thr.", 0.001, 1, 0.001, &sleep.angularSpeed),
        FloatRow(245, "Force Thr.", 1, 50, 1, &sleep.force),
        FloatRow(246, "Moment Thr.", 1, 50, 1, &sleep.torque),
        GapRow(),
        PanelRow(406, 27, SteeringCharacteristicsText(car)),
    };
}

// --- Steering

// The wheels of a rigid axle lean as the axle does, whatever is set.
static T_EDITOR_ROW CamberRow(uint32_t item, const char* label, cChassis& chassis, T_SLOTS axle)
{
    // The negative scale shows a negative camber as a positive position: 50 writes -0.05 rad to
    // the axle's first wheel and, mirrored, 0.05 to the others. The kind of the first wheel's
    // suspension decides for the whole axle.
    return SliderRow(item, label, {0, 200}, SuspensionValue(chassis, axle, &cSuspension::mCamber, MIRRORED), -1000)
        .EnabledIf(chassis.suspensions[axle.first].kind != SUSPENSION_RIGID_AXLE);
}

T_EDITOR_ROWS SteeringPage(const T_VEHICLE_PAGE& page)
{
    cChassis&     chassis = page.car.chassis;
    const T_SLOTS front = FrontOf(chassis), rear = RearOf(chassis);
    const auto    lockOf = [&chassis](uint32_t slot) -> float& { return chassis.steeringGain[slot]; };
    // Toe is kept once for each axle, so after a change it has to be applied to the wheels one by
    // one. Both axles are done, whichever slider moved.
    const auto    setToes = [&chassis]
    {
        for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
            chassis.SetWheelToe(slot);
    };
    // Camber and bump steer are mirrored across the axle, while caster and lock are the same on
    // both sides. The rear lock runs from -1000 to 0, so rear wheels either stay straight or take
    // a gain of the opposite sign to the front.
    T_EDITOR_ROWS rows = {
        CamberRow(208, "Front Camber", chassis, front),
        SliderRow(230, "Front toe", {-200, 200}, &chassis.front.toe, 1000).Then(setToes),
        SliderRow(232, "Front bump steer", {-1000, 1000}, SuspensionValue(chassis, front, &cSuspension::bumpSteerGain, MIRRORED), 1000),
        CamberRow(209, "Rear Camber", chassis, rear),
        SliderRow(231, "Rear toe", {-200, 200}, &chassis.rear.toe, 1000).Then(setToes),
        SliderRow(233, "Rear bump steer", {-1000, 1000}, SuspensionValue(chassis, rear, &cSuspension::bumpSteerGain, MIRRORED), 1000),
        SliderRow(210, "Caster", {0, 500}, SuspensionValue(chassis, front, &cSuspension::mCaster), 1000),
        SliderRow(217, "Front Steering", {0, 1000}, WheelValue(front, lockOf), 1000),
        SliderRow(218, "Rear Steering", {-1000, 0}, WheelValue(rear, lockOf), 1000),
    };
    // One text fits every row because all of them have 1000 positions to the radian, apart from
    // the sign.
    for (T_EDITOR_ROW& row : rows)
        row.Text(MilliradianText);
    return rows;
}

// --- Aerodynamics

T_EDITOR_ROWS AerodynamicsPage(const T_VEHICLE_PAGE& page)
{
    // Indexed by page.state.wing, so the order must match the names in the "Wing" choice below.
    // The left elevon stands for the front wings.
    constexpr T_AERO_SURFACE wings[] = {AERO_BODY, AERO_LEFT_ELEVON, AERO_ELEVATOR, AERO_RUDDER};
    cCar&                    car  = page.car;
    cAerodynamics&           aero = car.chassis.aero;
    const T_ROW_ACTION       curves   = RedrawsGraph(page);
    // The sliders write balance and area straight into the fields; this passes them back in, so
    // that the surfaces are set up from them. setBody does the same for the body's three
    // coefficients.
    const T_ROW_ACTION       setWings = [&car, &aero] { aero.SetCarBalance(&car, aero.balance, aero.controlArea); };
    const T_ROW_ACTION       setBody  = [&aero] { aero.SetAeroProfile(aero.drag, aero.sideLift, aero.bodyLift); };
    // Wings Repart is shown relative to the centre of mass: the position is 50 + 500 * (balance -
    // comFraction), so a balance 0.04 ahead of the fraction stands at 70. The body's coefficients
    // have a negative scale, so a drag of -0.3 stands at 300. Drag and Cz redraw the graph after
    // the new profile is set; Cy doesn't, as the graph shows only drag and lift.
    return {
        SliderRow(322, "Wings Repart", {0, 100}, &aero.balance, 500).Offset(50 - 500.0 * car.chassis.comFraction).Text(BalanceText)
            .Then(setWings),
        SliderRow(323, "Wings Surface", {1, 500}, &aero.controlArea, 100).Text(HundredthsText).Then(setWings),
        SliderRow(324, "Flaps X", {0, 100}, &aero.airBrakeDrag, 100).Text(HundredthsText),
        SliderRow(325, "Flaps Z", {0, 100}, &aero.airBrakeSpoiling, 100).Text(HundredthsText),
        SliderRow(201, "Drag", {0, 5000}, &aero.drag, -1000).Text(HundredthsText).Then(setBody).Then(curves),
        SliderRow(202, "Body Cy", {0, 100}, &aero.sideLift, -1000).Text(HundredthsText).Then(setBody),
        SliderRow(203, "Body Cz", {0, 100}, &aero.bodyLift, -1000).Text(HundredthsText).Then(setBody).Then(curves),
        FloatRow(270, "Ground Effect", 0, 1, 0.01, &aero.groundEffect),
        FloatRow(271, "Pitch Trim", -100, 100, 1, &aero.pitchTrim),
        FloatRow(510, "Pitch Gain", 0, 1, 0.001, &aero.pitchGain),
        FloatRow(511, "Pitch Stab", 0, 2, 0.01, &aero.pitchHelp),
        FloatRow(512, "Pitch Damp", 0, 1, 0.01, &aero.pitchDamping),
        FloatRow(513, "Pitch up max", 0, 1, 0.01, &aero.pitchUpGain),
        FloatRow(514, "Pitch down max", 0, 1, 0.01, &aero.pitchDownGain),
        FloatRow(520, "Turn Gain", 0, 1, 0.01, &aero.rudderArea),
        FloatRow(530, "Roll Gain", 0, 0.002, 0.00001, &aero.rollGain),
        FloatRow(531, "Roll Stab", 0, 100, 1, &aero.rollHelp),
        FloatRow(532, "Roll Damp", 0, 20, 0.1, &aero.rollDamping),
        ChoiceRow(550, "Wing", {"Body", "Front Wing", "Depth Wing", "Turn Wing"}, &page.state.wing).Then(curves),
        GapRow(),
        PageGraphRow(page, [&] { return AeroCurves(aero.surfaces[wings[page.state.wing]]); }),
        PanelRow(407, 8, AeroText(car)),
    };
}

// --- Suspensions

T_EDITOR_ROWS SuspensionsPage(const T_VEHICLE_PAGE& page)
{
    cChassis&          chassis   = page.car.chassis;
    const T_SLOTS      all       = AllOf(chassis);
    const T_ROW_ACTION setTravel = [&chassis] { chassis.SetTravelLength(chassis.travelLength); };
    const T_ROW_ACTION setRates  = [&chassis] { chassis.SetSuspensionRates(); };
    const T_ROW_ACTION spreadLinearity = [&chassis]
    {
        // The slider edits only the first spring. This copies its value to the springs and dampers
        // of all slots, the first damper included, whether or not a wheel uses them.
        for (cSuspension& suspension : chassis.suspensions)
            suspension.spring.progression = suspension.damper.progression = chassis.suspensions[0].spring.progression;
    };
    // The spring factors have no scale, so position 150 is stored as 150, while the damping factor
    // is stored as 1.5. Springs and damping need setRates after a change; the anti-roll bars are
    // written directly.
    return {
        SliderRow(204, "Height", {1, 500}, &chassis.travelLength, 1000).Text(MillimetreText).Then(setTravel),
        SliderRow(206, "High Limit", {-500, 1000}, &chassis.suspensions[0].highTravel, 1000).Text(MillimetreText).Then(setTravel),
        SliderRow(207, "Front Springs", {0, 400}, &chassis.front.springFactor).Text(HundredthsText).Then(setRates),
        SliderRow(213, "Front Anti roll bar", {0, 300000, 100}, &chassis.front.antiRoll),
        SliderRow(212, "Rear Springs", {0, 400}, &chassis.rear.springFactor).Text(HundredthsText).Then(setRates),
        SliderRow(214, "Rear Anti roll bar", {0, 300000, 100}, &chassis.rear.antiRoll),
        SliderRow(215, "Damping factor", {-400, 400}, &chassis.dampingRatio, 100).Text(HundredthsText).Then(setRates),
        SliderRow(216, "Stiffness Linearity", {0, 600}, &chassis.suspensions[0].spring.progression, 100).Text(HundredthsText)
            .Then(spreadLinearity),
        SliderRow(224, "Scrub Low", {0, 100}, SuspensionValue(chassis, all, &cSuspension::ratioExtended), 100),
        SliderRow(225, "Scrub High", {0, 100}, SuspensionValue(chassis, all, &cSuspension::ratioCompressed), 100),
    };
}

// --- Tyres

// Where a patch of 18 by 18 cm under 2500 N would begin to slide.
static std::string SlipAngleText(int32_t stiffness, float friction)
{
    // The stiffness is a slider position, worth 1000 each. The factors 100000 * 0.0018 * 0.18
    // equal 1000 * 0.18 * 0.18, the unit times the patch's area. Position 2000 with a friction of
    // 1 gives atan(2500 / 64800), or 2.2 degrees.
    return Formatted("%1.1f °", std::atan2(friction * 2500.0, stiffness * 100000.0 * 0.0018 * 0.18) / RAD_PER_DEGREE);
}

T_EDITOR_ROWS TyresPage(const T_VEHICLE_PAGE& page)
{
    cChassis&   chassis  = page.car.chassis;
    // The first wheel's friction stands for all, as the Mu row shows that one and writes the same
    // to every wheel.
    const float friction = chassis.wheels[0].tire.UC0;
    // Pressures are stored in pascals with 1000 to a position, so 250 is 250000 and reads as 2.50
    // bar. The order of the graph types must match the kinds that TyreCurves takes, since the
    // chosen index is passed on as it is.
    return {
        SliderRow(450, "Front Pressure", {0, 1200}, TyreValue(chassis, FrontOf(chassis), &cTire::pressure), 0.001).Text(HundredthsText),
        SliderRow(451, "Rear Pressure", {0, 1200}, TyreValue(chassis, RearOf(chassis), &cTire::pressure), 0.001).Text(HundredthsText),
        SliderRow(401, "Cs", {100, 50000}, TyreValue(chassis, AllOf(chassis), &cTire::C0), 0.001)
            .Text([friction](int32_t position) { return SlipAngleText(position, friction); }),
        SliderRow(402, "Mu", {0, 250}, TyreValue(chassis, AllOf(chassis), &cTire::UC0), 100).Text(HundredthsText),
        ChoiceRow(410, "Graph type", {"Fy=f(a) + Mz=f(a)", "Fy=f(a,load)", "Fy=f(a,sr)", "Fy=f(sr,a)", "Fx=f(sr)"}, &page.state.tyreGraph)
            .Then(RedrawsGraph(page)),
        GapRow(),
        PageGraphRow(page, [&page] { return TyreCurves(page.car, page.state.tyreGraph); }),
        PanelRow(406, 4 * MAX_WHEELS, WheelsText(page.car)),
    };
}
