// A truck's scripts: saved and read again, and damaged.
#include <regex>

#include "car_test_tools.h"
#include "support/game_installation.h"

// The ground takes its root from m_installation, so a file replaced through Write is the one the
// next truck loads. Trucks already made keep what they have read.
class CarScripts : public testing::Test
{
protected:
    std::string Read(const std::string& file) const { return cGameInstallation::Read(m_installation.Resource("Scripts/" + file)); }
    void        Write(const std::string& file, const std::string& text) const { m_installation.Replace("Scripts/" + file, text); }

    // Where a new Anvil is after some hard driving, in metres from its start.
    fvector DriveNewTruck(float seconds)
    {
        cCar* truck = m_ground.AddTruck();
        SetCarSpeed(truck, 15);
        // Assigning the whole record also resets the controls that are not named, so the braking
        // below starts with the accelerator and the steering let go.
        truck->device.record = {.mAccel = 255, .mTurn = 40};
        m_ground.Run(seconds);
        truck->device.record = {.mBrake = 255};
        m_ground.Run(seconds);
        // A state that is no longer finite comes back as NaN in all three coordinates. Comparisons
        // with NaN are false, so a caller's EXPECT_LT fails on it too.
        const fvector place = IsFinite(truck) ? truck->body->mQ : fvector{NAN, NAN, NAN};
        delete truck;
        return place;
    }

    void SaveNewTruck()
    {
        cCar* truck = m_ground.AddTruck();
        // SaveScript is given a folder and adds the file name itself; the two calls write the
        // files that MAIN and SETUP name.
        EXPECT_TRUE(truck->SaveScript(CarScriptFolder().c_str(), CAR_SCRIPT_MAIN));
        EXPECT_TRUE(truck->SaveScript((CarScriptFolder() + "Default").c_str(), CAR_SCRIPT_SETUP));
        delete truck;
    }

    static constexpr char MAIN[] = "Vehicules/Anvil.ini", SETUP[] = "Vehicules/Default/Anvil.ini";

    // Must stay above m_ground, whose initialiser reads its path: members are built in the order
    // of their declaration.
    const cGameInstallation m_installation;
    cProvingGround          m_ground{{.engine = {.root = m_installation.Path(), .backend = DisplayBackend::Null}}};
};

TEST_F(CarScripts, SavedAndLoadedTheyStayTheSameAndDriveTheSame)
{
    GameLink.jetInertiaFactor = 0.3f;
    const cLogLines log;
    // This drive uses the scripts as installed, the one further down those written by
    // SaveNewTruck. Each lasts four seconds, two driving and two braking.
    const fvector   before = DriveNewTruck(2);
    SaveNewTruck();
    const std::string main = Read(MAIN), setup = Read(SETUP);
    // The first save may lay the installed text out anew. This second one comes from a truck that
    // has read the first, so it has to match it character by character.
    SaveNewTruck();
    EXPECT_EQ(Read(MAIN), main);
    EXPECT_EQ(Read(SETUP), setup);
    EXPECT_THAT(main, testing::HasSubstr("[SKINS]"));
    const fvector after = DriveNewTruck(2);
    EXPECT_LT(FDist(&before, &after), 0.001f);
    // "field" occurs in the complaints about missing fields and values out of range, so a saved
    // script must cause neither.
    EXPECT_THAT(log.text, testing::Not(testing::HasSubstr("field")));
}

TEST_F(CarScripts, ALevelsSetUpHidesTheDefaultOne)
{
    cCar* tuned = m_ground.AddTruck();
    tuned->chassis.suspensions[0].bumpSteerGain = 0.25f;
    tuned->chassis.front.toe = 0.01f;
    tuned->drivetrain.gearbox.ratio[15] = 5;
    ASSERT_TRUE(tuned->SaveScript((CarScriptFolder() + "Ridge").c_str(), CAR_SCRIPT_SETUP));

    cCar* truck = m_ground.AddTruck("Anvil", *GetIdentityMatrix(), "Ridge");
    // The value was set on suspension 0 and is read on suspension 1, where the sign is turned
    // round: one number in the script serves both sides. The toe behaves the same way.
    EXPECT_EQ(truck->chassis.suspensions[1].bumpSteerGain, -0.25f);
    EXPECT_EQ(truck->chassis.suspensions[1].mToe, -0.01f);
    EXPECT_EQ(truck->drivetrain.gearbox.ratio[15], 5);
    truck->LoadScript((CarScriptFolder() + "Default").c_str(), CAR_SCRIPT_SETUP);
    EXPECT_EQ(truck->chassis.suspensions[1].mToe, 0);
    EXPECT_EQ(truck->drivetrain.gearbox.ratio[15], 5);      // a short line keeps the rest
}

TEST_F(CarScripts, AnEditorsScriptCarriesTheSetUpFromOneTruckToAnother)
{
    cCar* tuned = m_ground.AddTruck();
    tuned->chassis.comFraction = 0.25f;
    t_Script* script = OpenScriptToWrite((CarScriptFolder() + "Edited.ini").c_str());
    StartWriteScript(script, "Handlers");
    tuned->WriteHandlers(script);
    // The script has to be finished before it is removed, and the result tells whether it was
    // written.
    ASSERT_TRUE(FinishWriteScript(script));
    RemoveResource(script);

    cCar* truck = m_ground.AddTruck();
    script = OpenScript((CarScriptFolder() + "Edited.ini").c_str());
    truck->InitHandlers(script);
    RemoveResource(script);
    // The centre of mass is derived from comFraction, so this shows that InitHandlers also applies
    // what it reads to the body.
    EXPECT_EQ(truck->body->centreOfMass.y, truck->chassis.PlaceBetweenAxles(0.25f));
}

TEST_F(CarScripts, AFileThatCannotBeWrittenIsNotSaved)
{
    // The folder given here is the path of the truck's own main script, a file, so nothing can be
    // created beneath it.
    EXPECT_FALSE(m_ground.AddTruck()->SaveScript((CarScriptFolder() + "Anvil.ini").c_str(), CAR_SCRIPT_SETUP));
}

TEST_F(CarScripts, WhatIsWrongIsNamed)
{
    // The column "from" is a regular expression: ".*" takes the rest of the line. In the third row
    // the first number goes with its comma, which leaves 6 of the 7 fields.
    const struct { const char *file, *from, *to, *message; } cases[] = {
        {MAIN, "BODY = 5300", "BODY = inf", "BODY is not usable"},
        {MAIN, "BODY = 5300", "BODY = 0", "Anvil.ini: BODY has mass 0"},
        {MAIN, "BODY = 5300, ", "BODY = ", "Anvil.ini: BODY needs 7 fields, not 6"},
        {MAIN, "1500, 2600", "1500, 0", "MOTOR is not usable"},
        {MAIN, "TRANSMISSION = 1", "TRANSMISSION = 3", "field 1 of TRANSMISSION is 3, not 0 to 2"},
        {SETUP, "0, 0, 0.3, 0.344.*", "0", "SUSPENSION ends before its field 6"},
        {SETUP, "TruckRearTyre", "Slick", "Slick.ini"},
        {"Tires/TruckTyre.ini", "FV0 = 13000", "FV0 = 0", "field 1 of FV0 is 0"},
    };
    for (const auto& each : cases)
    {
        const std::string whole = Read(each.file);
        const cLogLines   log;
        Write(each.file, std::regex_replace(whole, std::regex(each.from), each.to));
        const fvector place = DriveNewTruck(0.5f);
        EXPECT_THAT(log.text, testing::HasSubstr(each.message));
        // Forward is -y. At 15 m/s, half a second of throttle and half a second of braking cover
        // more than 10 m, so the truck must still drive in spite of the damage.
        EXPECT_LT(place.y, -10) << each.to;
        // Put back at once, or the next case would start from a damaged file.
        Write(each.file, whole);
    }
}

TEST_F(CarScripts, NoNonsenseInThemMakesATruckNoNumber)
{
    // Group 1 keeps the "= " or ", " before a number. The replacements call it $01 with two
    // digits, so that the digits after it are not read as part of the group: "$010" writes the
    // separator and 0. The line break keeps no group and cuts the line short.
    const std::regex number("([=,] )-?[0-9.]+");
    for (const char* file : {MAIN, SETUP, "Tires/TruckRearTyre.ini", "Rims/TruckRim.ini"})
    {
        const std::string whole = Read(file);
        for (const char* nonsense : {"$010", "$01-1", "$01nan", "$011e38", "$012147483647", "\n"})
        {
            Write(file, std::regex_replace(whole, number, nonsense));
            EXPECT_FALSE(std::isnan(DriveNewTruck(0.25f).x)) << file << ": " << nonsense;
        }
        Write(file, whole);
    }
}
