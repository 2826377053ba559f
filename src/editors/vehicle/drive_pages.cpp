// The pages of what drives a car: its two engines and its transmission.
#include "editors/vehicle/characteristics.h"
#include "editors/vehicle/pages.h"
#include "editors/vehicle/value_texts.h"
#include "tools/frame/texts.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

// --- Engines

// An engine whose highest speed isn't above its idle speed would be refused when its script is read.
static T_EDITOR_ROWS EngineRows(const T_VEHICLE_PAGE& page, T_ENGINE& engine)
{
    const T_ROW_ACTION curves  = RedrawsGraph(page);
    // The three torque rows show what the engine gives at full boost, while the fields hold it
    // without: with a boost factor of 0.5, a stored 1000 stands at 1500, and setting 1500 writes
    // 1000 back.
    const double       boosted = engine.boostFactor + 1.0;
    // Idle and maximum speed hold each other apart: with a maximum of 2000, an idle speed set to
    // 2000 becomes 1999, and with an idle speed of 800, a maximum set to 500 becomes 801. The
    // limit is applied before the curves are redrawn, so the graph doesn't see the raw value. The
    // inertia row gives the chassis the motor's inertia on the jet's page too, so editing the jet
    // doesn't change what the chassis uses.
    return {
        SliderRow(40, "Inertia", {0, 30000, 10}, &engine.inertia, 1000)
            .Then([&car = page.car] { car.chassis.SetEngineInertia(car.motor.inertia); }),
        SliderRow(41, "Boost Inertia", {0, 200, 10}, &engine.boostResponse, 10),
        SliderRow(43, "Boost Factor", {0, 500}, &engine.boostFactor, 100).Text(PercentText).Then(curves),
        SliderRow(42, "Heat Factor", {0, 10000}, &engine.heatFactor, 1000),
        SliderRow(13, "Const A", {0, 200000}, &engine.frictionConstant, 100).Then(curves),
        SliderRow(14, "Const B", {0, 200000}, &engine.frictionQuadratic, 100).Then(curves),
        SliderRow(11, "Idle RPM", {0, 2000, 100}, &engine.idleRpm)
            .Then([&engine] { engine.idleRpm = std::min(engine.idleRpm, engine.maxRpm - 1); }).Then(curves),
        SliderRow(15, "Med Rpm", {1000, 20000, 1000}, &engine.middleRpm).Then(curves),
        SliderRow(12, "Max RPM", {0, 20000, 500}, &engine.maxRpm)
            .Then([&engine] { engine.maxRpm = std::max(engine.maxRpm, engine.idleRpm + 1); }).Then(curves),
        SliderRow(16, "Low T", {0, 5000, 10}, &engine.idleTorque, boosted).Text(TorqueText).Then(curves),
        SliderRow(17, "Med T", {0, 5000, 10}, &engine.middleTorque, boosted).Text(TorqueText).Then(curves),
        SliderRow(18, "High T", {0, 5000, 10}, &engine.maxTorque, boosted).Text(TorqueText).Then(curves),
        GapRow(),
        PageGraphRow(page, [&engine] { return EngineCurves(engine); }),
        PanelRow(407, 2, EnginePeakText(engine)),
    };
}

T_EDITOR_ROWS MotorPage(const T_VEHICLE_PAGE& page)
{
    T_EDITOR_ROWS rows = {ChoiceRow(10, "Motor", {"Atmospheric", "Turbo"}, &page.car.motor.type)};
    // The jet's page has the same rows without the choice of type, so a row added to EngineRows
    // appears on both pages.
    AppendRows(rows, EngineRows(page, page.car.motor));
    return rows;
}

T_EDITOR_ROWS JetPage(const T_VEHICLE_PAGE& page)
{
    return EngineRows(page, page.car.jet);
}

// --- Transmission

static T_EDITOR_ROWS DifferentialRows(uint32_t item, const char* label, cDifferential& differential, int32_t frictionScale)
{
    // Takes three item numbers in a row, which callers must keep free. frictionScale is both the
    // top of the range and the scale, so the lock factor runs from 0 to 1 in either case, in steps
    // of 0.01 for 100 and 0.0001 for 10000. The order of the names sets the number stored as the
    // type.
    return {
        ChoiceRow(item, label, {"Locked", "Open", "Viscous", "Dana", "Torsen", "Ideal"}, &differential.type),
        SliderRow(item + 1, "Friction", {0, frictionScale}, &differential.lockFactor, frictionScale).Text(HundredthsText),
        SliderRow(item + 2, "MaxSpeedDiff", {0, 100}, &differential.speedScale),
    };
}

static T_EDITOR_ROWS GearboxRows(cCar& car)
{
    cGearBox& box = car.drivetrain.gearbox;
    // Clutch Max Speed is set in km/h and stored in m/s, so 36 is stored as 10. A new clutch force
    // is followed by Lock, and a new wheel inertia by the chassis function that takes it. Global
    // Ratio has 10000 positions to the unit, so 2000 is a final ratio of 0.2.
    return {
        SliderRow(268, "Inertia", {0, 30000, 10}, &car.chassis.wheelInertia, 1000)
            .Then([&car] { car.chassis.SetChassisWheelInertia(car.chassis.wheelInertia); }),
        SliderRow(263, "Limiter", {0, 20000}, &box.topGearLimitRpm),
        SliderRow(267, "Clutch Spring", {0, 100000, 100}, &box.clutch.force).Then([&box] { box.clutch.Lock(); }),
        SliderRow(264, "Clutch Factor", {0, 1000}, &box.autoClutchGain),
        SliderRow(265, "Clutch Speed Factor", {0, 1000, 10}, &box.autoClutchSpeedFactor, 10),
        SliderRow(266, "Clutch Max Speed", {0, 100}, &box.autoClutchMaxSpeed, KMH_PER_M_S),
        SliderRow(100, "Gear timelag", {0, 200}, &box.shiftTime),
        SliderRow(101, "Max Gear", {0, 8}, &box.mMaxGear),
        SliderRow(121, "RPM Gear down", {0, 20000, 100}, &box.downshiftRpm),
        SliderRow(122, "RPM Gear up", {0, 20000, 100}, &box.upshiftRpm),
        SliderRow(102, "Global Ratio", {1000, 3000}, &box.finalRatio, 10000).Text(HundredthsText),
    };
}

static T_EDITOR_ROWS RatioRows(cCar& car)
{
    constexpr uint32_t forwardGears = 7;
    cGearBox&          box = car.drivetrain.gearbox;
    // Shows the whole reduction and the road speed at the motor's highest rpm. A final ratio of
    // 0.2 and a position of 150 give 1/30.0. Reverse has negative positions, so the size is taken
    // without its sign. Position 0 has no speed to work out and shows 0 without asking GearSpeed.
    const auto         gearText = [&car, &box](int32_t position)
    {
        const auto  ratio = static_cast<float>(abs(position));
        const float speed = position != 0 ? GearSpeed(&car, static_cast<float>(car.motor.maxRpm), ratio) : 0.0f;
        return Formatted("1/%2.1f (%2.0f Km/h)", std::fabs(box.finalRatio) * ratio, speed * KMH_PER_M_S);
    };

    T_EDITOR_ROWS rows = {GapRow(), SliderRow(103, "Reverse", {-1000, 0}, &box.ratio[GEAR_REVERSE]).Text(gearText)};
    // Gear 0 here is the first gear: item 104, the ordinal for 1 and the ratio at GEAR_FIRST. The
    // seven gears take items 104 to 110, next to reverse at 103.
    for (uint32_t gear = 0; gear < forwardGears; ++gear)
    {
        char              ordinal[64];
        const std::string label = Formatted("%s Gear", NominalUnit(gear + 1, ordinal));
        rows.push_back(SliderRow(104 + gear, label.c_str(), {0, 800}, &box.ratio[GEAR_FIRST + gear]).Text(gearText));
    }
    return rows;
}

T_EDITOR_ROWS TransmissionPage(const T_VEHICLE_PAGE& page)
{
    cTransmission& transmission = page.car.drivetrain.transmission;
    T_EDITOR_ROWS  rows = {ChoiceRow(200, "Transmission", {"Front Wheel", "Rear Wheel", "4x4"}, &transmission.layout)};
    // The differentials start at 240, 250 and 260 and use three numbers each, so 253 and 263 are
    // the next free ones for the torque bias and the limiter.
    AppendRows(rows, DifferentialRows(240, "Front Differential", transmission.front, 100));
    AppendRows(rows, DifferentialRows(250, "Central Differential", transmission.centre, 100));
    // The bias is stored around 0 and shown around 50: 0.1 stands at 60, and the slider covers
    // -0.5 to 0.5.
    rows.push_back(SliderRow(253, "Torque Bias", {0, 100}, &transmission.centre.bias, 100).Offset(50).Text(BalanceText));
    AppendRows(rows, DifferentialRows(260, "Rear Differential", transmission.rear, 10000));
    rows.push_back(SliderRow(269, "MaxLock", {0, 100}, &transmission.rear.maxLock, 100).Text(HundredthsText));
    AppendRows(rows, GearboxRows(page.car));
    AppendRows(rows, RatioRows(page.car));
    return rows;
}
