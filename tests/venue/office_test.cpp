// The files, the director's changes, the reports and the passwords.
#include "exec/file/file.h"
#include "server/launch_manager/director.h"
#include "server/launch_manager/passwords.h"
#include "venue/context.h"

namespace
{
// A file that can't be loaded gives an empty text. The bytes are read up to the first zero and
// copied before they are freed.
std::string Decrypted(const char* path)
{
    uint8_t*          bytes = LoadFile(path, 2);
    const std::string text  = bytes ? reinterpret_cast<char*>(bytes) : "";
    FreeMem(bytes);
    return text;
}

// Uses the same mode 2 as Decrypted, so that each can read what the other, or the server, has
// written.
void Encrypt(const char* path, const std::string& text)
{
    SaveFile(path, text.data(), text.size(), 2);
}

// In September 2001, where the scene's clock starts on the 9th at 01:46.
uint32_t At(uint32_t day, uint32_t hour, uint32_t minute = 0)
{
    // The constant is midnight of the 9th, UTC. At(12, 23, 59) adds 3 * 24 + 23 = 95 hours and 59
    // minutes. For the 8th, day - 9 wraps around, and the unsigned sum still comes out right:
    // At(8, 14) is ten hours before that midnight.
    return 999'993'600 + ((day - 9) * 24 + hour) * 3600 + minute * 60;
}
}

TEST(Files, AreWrittenAsTheyAreRead)
{
    cVenueScene       scene;
    // Written exactly as the manager writes it, since the test compares texts and not values.
    // Quotes, commas and brackets within a name must come back unchanged.
    const std::string head = "[ADMIN]\r\nSimType=\"Jo's, [b]//\",2,9\r\nSessionM=\"\",7,0,60,1,0,2,0,3,0,4,0,5,0,6,0,7,5\r\n"
                             "Cabinet=SimA,4294967295,1,2,3,4,5,255,2,63\r\nCabinet=SimB,0,0,0,0,0,0,0\r\nHOURS=14,2\r\nDEMO=10,3\r\n"
                             "SimOption=0,0,1,1,7,2,0,19,3,0,1,0,0,2,1,1,0,1,1,4\r\nSIM_AUTO_DEMO=0,1\r\n";
    const std::string tail = "SimPlayer=0,0\r\nNB_SESSSIONS=1\r\nNB_CREDIT=1\r\nCASHIER=4104\r\nController=\"My wheel\"\r\n";
    const std::string log  = "[SESSIONS]\r\nSESSION_LAUNCHED=1,0,4000000000,200,6\r\nPLAYER_CREDITED=0,0,1234,7,\"Zoé B\"\r\n";
    const std::string bob  = "[PLAYERS]\r\nPlayerM=Bob,3,0,600,1,0,2,0,3,0,4,0,5,0,6,0,7,9\r\n";
    Encrypt("config.ini", head + tail);
    Encrypt("Logs\\Activity.ini", log);
    Encrypt("players.ini", bob);
    scene.Open();
    scene.venue->locks[SIM_MOTION] = 4;
    ASSERT_TRUE(SaveVenue(scene) && SaveCategories(scene));

    // Only one panel has its options in the text above. The save adds lines for the others up to
    // panel 16, so just the beginning and the end can be compared.
    EXPECT_THAT(Decrypted("config.ini"), AllOf(testing::StartsWith(head), testing::EndsWith("SIM_AUTO_DEMO=16,0\r\n" + tail)));
    // The players go into both files: the log gets their section appended, although it was read
    // without one.
    EXPECT_EQ(Decrypted("Logs\\Activity.ini"), log + bob);
    EXPECT_EQ(Decrypted("players.ini"), bob);
    EXPECT_THAT(scene.folder.Read("players.ini.crf"), Not(HasSubstr("Bob")));

    const std::string categories = Decrypted("category.ini");
    // The category file has to survive its own round trip: what was saved is loaded, saved again
    // and compared.
    scene.Open();
    SaveCategories(scene);
    EXPECT_EQ(Decrypted("category.ini"), categories);
    EXPECT_THAT(categories, AllOf(HasSubstr("Event=Closed,0\r\nEvent=Ridge,1"), testing::EndsWith(",0,4\r\n")));
}

TEST(Files, OlderAndWrongLinesDoNoHarm)
{
    cVenueScene scene;
    // Short lines, a key in small letters, panels 17 and 99 where the last one is 16, and option
    // values far out of range. None of them may stop the loading or write past a table.
    std::string config = "[ADMIN]\nSESSION=a,1,2\nsimtype=A,1\nSimType=B,2\nCabinet=SimA,200,0,0,0,0,0,0,64,-1,2\nSimOption=17,1\n"
                         "SimOption=0,9,9,9,99,9,9,99,99,9\nSIM_AUTO_DEMO=99,1\n";
    // With the two types above this makes eleven, of which eight are kept.
    for (int type = 0; type < 9; ++type)
        config += "SimType=More,0,0\n";
    Encrypt("config.ini", config);
    Encrypt("players.ini", "[PLAYERS]\nPlayer=Old,5,600\nEvent=Lost,1\n");
    scene.Open();
    const T_CATALOGUE& catalogue = scene.venue->catalogue;
    EXPECT_EQ(catalogue.simulatorTypes.size(), 8u);
    // One number checks both types: 7 for the first and 4 for the second give 7 * 10 + 4.
    EXPECT_EQ(catalogue.TypeAt(0).demoIntensity * 10 + catalogue.TypeAt(1).demoIntensity, 74u);
    EXPECT_EQ(scene.Credit("Old"), 0u);

    ChoosePlayer(scene, scene[0], FindPlayer(scene, "Old"));
    scene.agrees = false;
    LaunchSolo(scene, scene[0]);
    // The options of panel 0 were read from nines and 99s. The command line shows that they were
    // brought into range before a game gets them.
    EXPECT_THAT(scene.Heard(0), ElementsAre(HasSubstr("-conf 1 2 2 3 2 16 20 15 0 -NoCheckPoint -NoRespawn -Time 0")));
}

TEST(Files, OneThatCannotBeReadIsKeptAndAFailedSaveIsTold)
{
    cVenueScene scene;
    scene.folder.Write("players.ini.crf", "damaged");
    // The first name for a kept file is already taken. The damaged one must move on to the next
    // number instead of overwriting it.
    scene.folder.Write("players.ini.crf.unreadable1", "older");
    scene.folder.Write("logs/Activity.ini.crf", "");
    scene.Open();
    scene.Sell(0, "Ann");
    SaveVenue(scene);
    SaveVenue(scene);
    // Two saves, but one message for each file. The empty log counts as unreadable too and isn't
    // taken for a log without entries.
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("Activity.ini.crf.unreadable1"), HasSubstr("kept as players.ini.crf.unreadable2")));
    EXPECT_EQ(scene.folder.Read("players.ini.crf.unreadable1") + scene.folder.Read("players.ini.crf.unreadable2"), "olderdamaged");

    std::filesystem::remove_all(scene.folder.path / "logs");
    // A plain file in the folder's place makes every save below logs fail, while the files next to
    // it can still be written.
    scene.folder.Write("logs", "no folder");
    scene.Sell(2, "Eve");
    WriteCreditDayReport(scene);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("Activity.ini.crf could not be saved"), HasSubstr("CreditDay.html could not")));
    // A report that couldn't be written isn't shown either.
    EXPECT_EQ(scene.shownReport, "");
    CloseLaunchManager(scene, true);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("could not be saved"), HasSubstr("want to quit")));

    // The operator makes room, and sells nothing more before the power fails.
    scene.Pass(20);
    std::filesystem::remove(scene.folder.path / "logs");
    // Nobody saves or sells here. The manager has to try the failed save again by itself within
    // these seconds, or Eve's 900 would be missing after the opening.
    scene.Pass(10);
    scene.Open();
    EXPECT_THAT(scene.Told(), IsEmpty());
    EXPECT_EQ(scene.Credit("Eve", 1), 900u);
}

TEST(Director, DetectsMachinesAndKeepsTheirAddresses)
{
    cVenueScene scene;
    std::vector<cCabinet>& cabinets = scene.venue->catalogue.cabinets;
    // Two cabinets with the same hardware address, so an answer can't be matched by the old
    // address. It has to go to the cabinet of the machine that sent it.
    cabinets[0].macAddress = cabinets[1].macAddress = {1, 2, 3, 4, 5, 6};
    scene.venue->launches.push_back({2, 0, At(9, 12), 60});
    scene.machines[1].name = "simb";
    scene.machines[2].isOn = false;
    // The name tries to end its quotes and to begin a line of its own in the configuration.
    scene.machines.push_back({"A\"\r\nCASHIER=8", 0x0A000004});
    scene.hosts.Clear();
    // The function is called while the search waits, and it is what lets time pass and the answers
    // arrive.
    DetectSimulators(scene, [&](uint32_t)
    {
        scene.Pass(1);
        scene.Receive(scene.machines[1].address, Datagram(NET_ANSWER_MB_MAC_ADDR, 0x09090909, uint8_t{9}, uint8_t{9}));
    });
    // Three and the new one: "simb" is recognised as SimB in spite of its small letters and isn't
    // added again.
    ASSERT_EQ(cabinets.size(), 4u);
    EXPECT_THAT((std::array{cabinets[0].detected, cabinets[2].detected, cabinets[3].detected}), ElementsAre(true, false, true));
    EXPECT_THAT((std::array{cabinets[0].macAddress[5], cabinets[1].macAddress[5]}), ElementsAre(6, 9));

    // Three seats, all taken.
    EXPECT_TRUE(MayOfferCategory(scene, cabinets[0], scene.venue->catalogue.categories[0]));
    EXPECT_FALSE(MayOfferCategory(scene, cabinets[3], scene.venue->catalogue.categories[0]));

    ASSERT_TRUE(SaveAdministration(scene, "", ""));
    scene.Open();
    // The quote has become an apostrophe, and the line break two spaces. Saving has also put the
    // new cabinet first.
    EXPECT_EQ(scene[0].name, "A'  CASHIER=8");
    EXPECT_TRUE(scene[2].IsActive());
    WriteActivityReports(scene, REPORT_RECORDS);
    // The launch was recorded for cabinet 2. SimC has since moved behind the new cabinet, so the
    // record must have been renumbered along with it.
    EXPECT_THAT(scene.Report()[1], HasSubstr("SimC"));
}

// Each panel begins with a skin of its own, by which its options are known again.
TEST(Director, EachSimulatorKeepsItsPanelsOptions)
{
    cVenueScene scene;
    scene[0].autoDemo = true;
    scene.machines.push_back({"Sim2", 0x0A000004});
    scene.machines.push_back({"Sim1", 0x0A000005});
    DetectSimulators(scene, [&](uint32_t) { scene.Pass(1); });
    SaveAdministration(scene, "", "");
    // The save has sorted the cabinets into Sim1, Sim2, SimA, SimB, SimC, so number 3 is now SimB.
    RemoveCabinet(scene, 3);
    SaveAdministration(scene, "", "");
    scene.Open();

    std::vector<uint32_t> skins;
    for (const cSimulatorSlot& slot : scene.venue->slots)
    {
        skins.push_back(slot.options[SIM_SKIN]);
        EXPECT_EQ(slot.autoDemo, slot.name == "SimA") << slot.number;
    }
    // Sim1 and Sim2 took the free panels with skins 3 and 4, SimA and SimC kept 0 and 2. The 1 of
    // the removed SimB went behind the other free panels, and the last panel stayed where it was.
    EXPECT_THAT(skins, ElementsAre(3, 4, 0, 2, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 1, 15));
}

TEST(Director, WhatIsRemovedTakesNothingElseWithIt)
{
    cVenueScene scene(CASHIER_MULTIPLE_SESSIONS);
    // Formula 2: nothing on type 0 and 120 seconds on type 1, for 30.
    scene.venue->catalogue.AddSessionType({"Rig only", 30, {0, 120}});
    scene.Sell(0, "Ann", scene.ONE_MINUTE);
    scene.Race(0, 70);
    scene.Sell(2, "Bob", 2);
    scene.Race(2, 130);
    // Ten minutes for Bob, who still has the panel: 600 seconds on type 0 and 900 on type 1. The
    // 600 are what the operator is asked about.
    scene.Sell(2, "");

    scene.agrees = false;
    RemoveSimulatorType(scene, 0);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("time left will be lost")));
    scene.agrees = true;
    RemoveSimulatorType(scene, 0);
    RemoveCabinet(scene, 0);
    ASSERT_TRUE(SaveAdministration(scene, "", ""));
    scene.Open();
    // Big rig has moved from type 1 to type 0, and Bob's 900 seconds have moved with it.
    EXPECT_EQ(scene.Credit("Bob", 0), 900u);
    EXPECT_EQ(scene.venue->catalogue.TypeAt(scene[1].type).name, "Big rig");
    EXPECT_EQ(scene[0].type, NO_POSITION);
    WriteActivityReports(scene, REPORT_RECORDS);
    // Ann's launch has lost both its cabinet and its type but keeps its line and its minute. Bob's
    // must not slip to a neighbour when the numbers move up.
    EXPECT_THAT(scene.Report(), ElementsAre(testing::_, "Unknown|Unknown|09/09/2001|01:46|1 mn", "SimC|Big rig|09/09/2001|01:47|2 mn"));
    WriteCreditReports(scene, REPORT_DETAILED_SUMMARY);
    // The one-minute formula is gone with the type, yet its 2 $ still count.
    EXPECT_THAT(scene.Report(), ElementsAre(testing::_, "09/09/2001|1|Ten|10 $", "09/09/2001|1|Rig only|30 $", "09/09/2001|1|Unknown|2 $"));

    ResetActivityLog(scene);
    scene.Open();
    EXPECT_THAT(scene.venue->launches, IsEmpty());
    // Resetting the activity clears the launches only. The three sales are money and stay.
    EXPECT_EQ(scene.venue->sales.size(), 3u);
}

TEST(Director, TakesNobodyHisTimeAfterACrash)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    scene.Sell(1, "Bob");
    scene.Race(0, 100);
    scene.Race(1, 100);
    scene.Open();

    // Ann may still be driving there.
    scene.venue->catalogue.cabinets[0].detected = true;
    RemoveCabinet(scene, 0);
    EXPECT_THAT(scene.Told(), ElementsAre("The player 'Ann' hasn't finished his session on simulator 'SimA'"));
    scene.venue->catalogue.cabinets[0].detected = false;
    RemoveCabinet(scene, 0);
    ResetActivityLog(scene);
    scene.machines[1].isOn = false;
    scene.Open();
    // 209 of her 600 seconds are gone: her own hundred, and the time that Bob's launch and race
    // took while her game went on.
    EXPECT_EQ(scene.Credit("Ann"), 391u);
    EXPECT_EQ(scene[0].player, FindPlayer(scene, "Bob"));
    EXPECT_EQ(PaidTime(scene[0]), 497u);
    // Bob's launch outlives the reset, as his session still has time waiting on the panel.
    EXPECT_EQ(scene.venue->launches.size(), 1u);
}

// The log of a few years needs more room than the configuration.
TEST(Director, RemovesNothingWhileTheDiskIsFull)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    RemoveSimulatorType(scene, 0);
    const auto logs = scene.folder.path / "logs", kept = scene.folder.path / "kept";
    std::filesystem::rename(logs, kept);
    scene.folder.Write("logs", "no folder");
    // The configuration alone could be saved here, but players and launches know a type by its
    // number. With new types and old records, Ann's 900 seconds would belong to a type that no
    // longer exists.
    EXPECT_FALSE(SaveAdministration(scene, "", ""));
    std::filesystem::remove(logs);
    std::filesystem::rename(kept, logs);

    scene.Open();
    EXPECT_EQ(scene.venue->catalogue.simulatorTypes.size(), 2u);
    EXPECT_EQ(scene.Credit("Ann", 1), 900u);
}

TEST(Director, IsCorrected)
{
    cVenueScene scene;
    NewSimulatorType(scene, {"SEAT 2"});
    SetDemo(scene, 5, 4);
    EXPECT_THAT(scene.Told(), ElementsAre("Simulator type already created", HasSubstr("automatically corrected")));
    EXPECT_EQ(scene.venue->catalogue.simulatorTypes.size(), 2u);
    EXPECT_EQ(scene.venue->settings.demoDuration, 3u);
}

TEST(Reports, CountByBusinessDay)
{
    // The finishing hour counts to its end: with 2, a sale at 02:59 still belongs to the 12th and
    // one at 03:00 doesn't. The last case is the same date a year later.
    const struct { uint32_t finishHour, time; bool sameDay; } cases[] = {
        {2, At(12, 23, 59), true}, {2, At(13, 1, 30), true},   {2, At(13, 2, 59), true},    {2, At(13, 3), false},
        {2, At(19, 1, 30), false}, {22, At(13, 10), false},    {2, At(12 + 365, 20), false},
    };
    cVenueScene scene;
    for (const auto& [finishHour, time, sameDay] : cases)
    {
        scene.venue->settings.finishHour = finishHour;
        scene.venue->sales               = {{0, At(12, 20), 40'000, "Ann"}, {0, time, 30'000, "Bob"}};
        WriteCreditReports(scene, REPORT_SUMMARY);
        EXPECT_EQ(scene.Report()[1], sameDay ? "12/09/2001|70000 $" : "12/09/2001|40000 $") << time;
        WriteCreditReports(scene, REPORT_RECORDS);
        // The records have a table for each business day and "-" between them, so one day gives no
        // such row and two days give one.
        EXPECT_EQ(std::ranges::count(scene.Report(), "-"), sameDay ? 0 : 1) << time;
    }
}

// A customer who comes after midnight may be the first of the evening.
TEST(Reports, ANightWithoutAnEveningCountsForTheDayBefore)
{
    cVenueScene scene;
    scene.venue->settings.finishHour = 3;
    // 00:30 on the 13th counts for the 12th, although nothing was sold that evening. 03:59 on the
    // 14th still counts for the 13th: 8 + 9 = 17.
    scene.venue->sales               = {{0, At(13, 0, 30), 7, "Ann"}, {0, At(13, 14), 8, "Bob"}, {0, At(14, 3, 59), 9, "Eva"}};
    WriteCreditReports(scene, REPORT_SUMMARY);
    EXPECT_THAT(scene.Report(), ElementsAre("Date|Daily Total ($)", "12/09/2001|7 $", "13/09/2001|17 $"));
}

TEST(Reports, ADateHasOneTotalAlthoughTheClockWasWrongForAWhile)
{
    cVenueScene scene;
    // The 12th comes up twice with another date in between. Its sales have to be gathered by date,
    // 7 + 9 = 16, and not just from neighbouring records.
    scene.venue->sales = {{0, At(12, 14), 7, "Ann"}, {0, At(19, 14), 8, "Bob"}, {0, At(12, 15), 9, "Eva"}};
    WriteCreditReports(scene, REPORT_SUMMARY);
    EXPECT_THAT(scene.Report(), ElementsAre("Date|Daily Total ($)", "12/09/2001|16 $", "19/09/2001|8 $"));
}

TEST(Reports, TheCashiersDayBeganWhenTheVenueOpened)
{
    cVenueScene scene;
    SetServerLanguage(LANGUAGE_ID_FRENCH);
    scene.venue->settings.startHour = 14;
    // The clock stands at 01:46 on the 9th, so the day began at 14:00 on the 8th. The sale a
    // minute earlier is left out, and so is the one still in the future.
    scene.venue->sales = {{0, At(8, 13, 59), 10, "Early"}, {0, At(8, 14), 10, "<b>Zoé&"}, {0, At(9, 1), 12, "Bob"},
                          {0, At(9, 14), 10, "while the clock was ahead"}};
    WriteCreditDayReport(scene);
    EXPECT_THAT(scene.Report(), ElementsAre("Player|Date|Hour|Session Type|Amount ($)",
                                            "&#60;b&#62;Zo&#233;&#38;|08/09/2001|14:00|Ten|10 &#8364;",
                                            "Bob|09/09/2001|01:00|Ten|12 &#8364;",
                                            "-", "Date|Nb Session|Session Type|Amount ($)", "08/09/2001|2|Ten|22 &#8364;",
                                            "-", "Date|Daily Total ($)", "08/09/2001|22 &#8364;"));
}

TEST(Passwords, OpenOnlyTheirOwnZone)
{
    cVenueScene scene;
    EXPECT_FALSE(CheckZonePassword(DIRECTOR_ZONE, ""));
    // The first check has stored the zone's default digest in the settings.
    EXPECT_THAT(scene.folder.Read("Software-Pelomir-LaunchManager.settings"), HasSubstr(DIRECTOR_ZONE.defaultDigest));

    SaveAdministration(scene, "boss", "fitter");
    // The director's argument is left empty, which keeps "boss" and changes the other zone only.
    SaveAdministration(scene, "", "other");
    EXPECT_TRUE(CheckZonePassword(DIRECTOR_ZONE, "boss") && CheckZonePassword(ADMIN_ZONE, "other"));
    EXPECT_FALSE(CheckZonePassword(ADMIN_ZONE, "boss") || CheckZonePassword(ADMIN_ZONE, "fitter"));
    EXPECT_THAT(scene.folder.Read("Software-Pelomir-LaunchManager.settings"), Not(HasSubstr("boss")));
}
