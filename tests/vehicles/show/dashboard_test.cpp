// Messages, lamps and the values that instruments follow.
#include <gtest/gtest.h>

#include "support/proving_ground.h"

namespace
{
// Takes a truck's dashboard by hand through the stages that a value passes on its way to the
// driver. Refresh and StorePosition take it from the truck, Display brings it into shown, and
// ShowInstruments puts it on the nodes of the dashboard's scene. A test that changes the truck
// directly has to go through these stages in that order, or it reads the values from before.
class Dashboard : public testing::Test
{
protected:
    // After(0) displays without moving the world. The result refers to the dashboard's own member,
    // so the next Display changes it.
    const T_CAR_READINGS& After(int steps)
    {
        while (steps-- > 0)
            ground.Step();
        dashboard.Display();
        return dashboard.shown;
    }

    // The three glyphs of the speed, as they are drawn.
    std::string ShownSpeed()
    {
        dashboard.ShowInstruments();
        std::string digits;
        const auto* speed = static_cast<t_object*>(FindNode(truck->dashboardScene->root.subResources.head, "Speed"));
        // Hundreds come first. The digit is the fourth character of the material's name.
        for (const char* place : {"Num2", "Num1", "Num0"})
            digits += static_cast<t_vt*>(FindNode(speed->vertexTables->head, place))->material->name[3];
        return digits;
    }

    cProvingGround ground;
    cCar*          truck = ground.AddRollingTruck(100.8f);
    cDashboard&    dashboard = truck->dashboard;
};

TEST_F(Dashboard, ShowsItsOwnTrucksSpeedInThePlayersUnit)
{
    cDashboard& other = ground.AddTruck("Anvil", fvector{10, 0, 0})->dashboard;
    After(1);
    // Digits are cut, not rounded: 100.8 km/h shows 100, and its 62.6 mph show 062.
    EXPECT_EQ(ShownSpeed(), "100");
    other.Display();
    other.ShowInstruments();
    dashboard.SetSpeedUnit(SPEED_MPH);
    EXPECT_EQ(ShownSpeed(), "062");
}

TEST_F(Dashboard, WritesTheUnitInThePlayersLanguage)
{
    constexpr uint8_t RUSSIAN = 3;
    const auto*       unit    = static_cast<t_object*>(FindNode(truck->dashboardScene->root.subResources.head, "Kmh"));
    _ExecBase.language        = RUSSIAN;
    dashboard.ShowInstruments();
    EXPECT_STREQ(FirstOf(*unit->vertexTables)->material->slots[SLOT_DIFFUSE]->name, "DashKmhRussian");
}

// A truck may have more than ours.
TEST_F(Dashboard, EachGearHasItsOwnPicture)
{
    const auto* shown = static_cast<t_object*>(FindNode(truck->dashboardScene->root.subResources.head, "Gear"));
    for (int16_t gear = GEAR_REVERSE; gear < GEAR_FIRST + 8; ++gear)
    {
        truck->drivetrain.gearbox.mGear = gear;
        dashboard.StorePosition(truck);
        After(0);
        dashboard.ShowInstruments();
        EXPECT_EQ(FirstOf(*shown->vertexTables)->material->name, "Gear" + std::to_string(gear));
    }
}

// How much longer they can burn.
TEST_F(Dashboard, OnlyATruckWithJetsHasABarForThem)
{
    const auto barOf = [](const cCar* car) { return static_cast<t_object*>(FindNode(car->dashboardScene->root.subResources.head, "Boost")); };
    EXPECT_EQ(barOf(truck), nullptr);
    cCar* cinder = ground.AddTruck("Cinder", fvector{10, 0, 0});
    // The bar shrinks evenly from 293: 333 leaves half, which puts its end at 373, and at 400 it
    // stays at 0 instead of turning negative.
    for (const auto& [kelvin, length] : {std::pair{293.0f, 1.0f}, {333.0f, 0.5f}, {400.0f, 0.0f}})
    {
        cinder->jet.temperature = kelvin;
        cinder->dashboard.StorePosition(cinder);
        cinder->dashboard.Display();
        cinder->dashboard.ShowInstruments();
        EXPECT_NEAR(AxisOf(barOf(cinder)->relativeMatrix, 0).x, length, 0.01f) << kelvin;
    }
}

TEST_F(Dashboard, AMessageGivesWayOnlyToAMoreImportantOne)
{
    dashboard.ShowMessage(MESSAGE_BEST_LAP, 1);
    dashboard.ShowMessage(MESSAGE_LAST_LAP, 5);
    EXPECT_EQ(After(1).message.id, MESSAGE_BEST_LAP);
    dashboard.ShowMessage(MESSAGE_LAP_RECORD, 1);
    dashboard.ShowMessage(MESSAGE_BEST_LAP, 0);
    // The message still stands after 62 steps and is gone with the 63rd. Only then is the last lap
    // accepted, which was refused while the best lap stood.
    EXPECT_EQ(After(62).message.id, MESSAGE_LAP_RECORD);
    EXPECT_EQ(After(1).message.id, 0);
    dashboard.ShowMessage(MESSAGE_LAST_LAP, 5);
    EXPECT_EQ(After(1).message.id, MESSAGE_LAST_LAP);
}

TEST_F(Dashboard, TheWrongWayIsShownForAsLongAsItIsDriven)
{
    for (const auto& [milliseconds, id] : {std::pair<int16_t, int>{900, 0}, {1100, MESSAGE_WRONG_WAY}, {0, 0}})
    {
        truck->autopilot.mWrongWayCnt = milliseconds;
        dashboard.Refresh(truck);
        dashboard.StorePosition(truck);
        EXPECT_EQ(After(0).message.id, id) << milliseconds;
    }
}

TEST_F(Dashboard, LampsBlinkFasterTheWorseThingsAre)
{
    GameLink.raceOptions = RACE_DAMAGE;
    const auto refresh = [this](int times)
    {
        truck->jet.temperature = 403;
        truck->chassis.damage[DAMAGE_TOTAL] = 3.5f;
        while (times-- > 0)
            dashboard.Refresh(truck);
        dashboard.StorePosition(truck);
        return std::pair{After(0).waterTempLight, After(0).damageLight};
    };
    EXPECT_EQ(refresh(1), std::pair(255 - 14, 255 - 12));
    // The damage lamp loses 12 with each refresh: 21 of them leave 255 - 252 = 3, and the 22nd
    // would fall below zero, so it starts again at 255.
    EXPECT_EQ(refresh(21).second, 255);

    dashboard.Reset();
    dashboard.FlashDamage(DAMAGE_CHASSIS, 0.1f);
    dashboard.FlashDamage(DAMAGE_TOTAL, 1);
    refresh(1);
    // The total gets no bit of its own, though it was flashed for longer than the chassis.
    EXPECT_EQ(dashboard.shown.flashing, 1u << DAMAGE_CHASSIS);
    refresh(3);
    EXPECT_EQ(dashboard.shown.flashing, 0u);
}
}
