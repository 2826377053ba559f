// Best times and scores: what is kept, in which file, and that no mishap costs one.
#include <gmock/gmock.h>

#include "game/frontend/pages.h"
#include "support/game_scope.h"

namespace
{
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

// Level and vehicle are fixed, so the tests vary only driver and time. The result is the stored
// entry, or null where the lap is not taken, so whoever uses it directly needs a time that will be
// accepted.
T_RECORD_ENTRY* StoreLap(const char* player, uint32_t time)
{
    return Game_StoreLapRecord({"Ridge", player, "Anvil", {.raceTime = time}});
}

// Nothing is sorted here, so comparing with ElementsAre checks the stored order as well as the
// content. A game must be running, as the list belongs to its record of Ridge.
std::vector<std::string> Times()
{
    std::vector<std::string> times;
    for (const T_RECORD_ENTRY* entry : Game_FindLevelRecord("Ridge")->times)
        times.push_back(FormatText("%s %u", TextOf(entry->player), entry->result.raceTime));
    return times;
}

// The installation outlives each cGameScope inside a test, so opening a second scope on it stands
// for starting the game again with the files the first one left.
class Records : public testing::Test
{
protected:
    fs::path File(const std::string& name) const { return installation.User("Default", "Sessions/Game") / name; }
    fs::path FileOf(const std::string& player) const { return File("AppQDLRecords_" + player + ".ini.crf"); }

    const cGameInstallation installation;
};
}

TEST_F(Records, EachDriverKeepsHisBestOfAKindInOrder)
{
    const cGameScope game(installation);
    // The limit is exclusive: 30000 is refused here, while Di's 30001 below is kept.
    EXPECT_EQ(StoreLap("Ada", 30000), nullptr);
    EXPECT_EQ(Game_StoreLapRecord({"Nowhere", "Ada", "Anvil", {.raceTime = 50000}}), nullptr);
    // Bo and Cy tie at 70000 and stay in the order of storing. Names are compared without regard
    // to case, so the 90000 of "ada" is a slower lap of Ada's and gets no line.
    for (const auto& [player, time] : {std::pair{"Ada", 80000}, {"Bo", 70000}, {"Cy", 70000}, {"ada", 90000}, {"Di", 30001}})
        StoreLap(player, time);
    // Modes are kept apart: in mode 1, 245000 replaces 250000, while the 240000 of mode 2 stays
    // beside it. With the lap that makes three lines for Ada.
    for (const auto& [mode, time] : {std::pair<uint8_t, uint32_t>{1, 250000}, {2, 240000}, {1, 245000}})
        Game_StoreRaceRecord({"Ridge", "Ada", "Badger", {.raceTime = time, .mode = mode, .laps = 3}});
    EXPECT_THAT(Times(), ElementsAre("Di 30001", "Bo 70000", "Cy 70000", "Ada 80000", "Ada 240000", "Ada 245000"));
    EXPECT_EQ(Game_FindBestRecord({"Ridge", nullptr, "Badger", RECORD_TIME, RECORD_KEY_MODE, 1})->result.raceTime, 245000u);

    EXPECT_EQ(Game_StoreScoreRecord({"Ridge", "Default", "Anvil", {.score = 700000}}), nullptr);
    Game_StoreScoreRecord({"Ridge", "Default", "Anvil", {.score = 5000}});
    Game_StoreScoreRecord({"RidgeCup", "Default", "Anvil", {.score = 699999}});
    EXPECT_STREQ(Game_FindPlayerBestScore(Game_LocalPlayer())->name, "RidgeCup");
}

TEST_F(Records, AFullListHasTheBestOfEachLengthAndTheDriversOwn)
{
    T_RECORD_ENTRY own = {};
    AllocString(&own.player, "Ada");
    const T_RECORD_ENTRY others[5] = {};
    const auto           keepThree = [&](const char* driver)
    {
        // The number ranks an entry. Equal ranks keep their order, so others[0] precedes
        // others[3], and others[1] gets the third place ahead of others[4].
        std::vector<T_RANKED_RECORD> all = {{1, &others[0]}, {2, &others[1]}, {3, &others[2]}, {4, &own}, {1, &others[3]}, {2, &others[4]}};
        KeepBestRecords(&all, 3, driver);
        return std::vector{all[0].entry, all[1].entry, all.back().entry};
    };
    EXPECT_THAT(keepThree("Bo"), ElementsAre(&others[0], &others[3], &others[1]));
    // Rank 4 would fall out, so for Ada her own entry takes the last of the three places from
    // others[1].
    EXPECT_THAT(keepThree("Ada"), ElementsAre(&others[0], &others[3], &own));
    FreeString(&own.player);
}

TEST_F(Records, ABlockHasItsLayoutAndOnlyImprovementsAreUploadedAgain)
{
    using namespace std::string_literals;
    const cGameScope game(installation);
    // Building such a block counts its entries as sent, so each call changes what the next one
    // holds.
    const auto       upload = [] {
        const std::vector<uint8_t> block = Game_BuildRecordsBlock(Game_LocalPlayer(), true);
        return std::string(block.begin(), block.end());
    };
    StoreLap("Default", 0x11223);
    StoreLap("Bo", 60000);
    const std::string first = upload();
    const std::string level = "\6\0\0\0Ridge\0\1\0\0\0\0\0\0\0"s, entry = "\x08\0\0\0Default\0\6\0\0\0Anvil\0\x23\x12\1\0"s;

    // The levels are counted, since the checkout of a developer who has made a track has more than the delivered ones.
    char   levels = 0;
    // Default's entry has 22 bytes of text: 4 + 8 for the player and 4 + 6 for the vehicle, each a
    // length, the characters and a closing zero. Bo's lap must not add to the size.
    size_t size   = 10000 + 22 + 24;
    for (const T_LEVEL_RECORD* record : _GameBase.players.levelRecords)
    {
        ++levels;
        size += strlen(record->name) + 5 + 120;
    }
    EXPECT_THAT(first, testing::StartsWith("\0\0\0\0"s + levels + "\0\x09\0"s));
    EXPECT_EQ(first.substr(12, level.size() + entry.size()), level + entry);
    EXPECT_EQ(first.size(), size);

    StoreLap("Default", 99999);
    EXPECT_EQ(upload().find(entry), std::string::npos);
    Game_MarkPlayerRecordsNew(Game_LocalPlayer());
    EXPECT_EQ(upload(), first);
}

TEST_F(Records, ACutBlockGivesNothing)
{
    const cGameScope game(installation);
    StoreLap("Default", 70000);
    // With a second level in the block, a cut may fall after the whole of Ridge's part, and even
    // then nothing of Ridge may be taken over.
    Game_StoreLapRecord({"RidgeCup", "Default", "Anvil", {.raceTime = 70000}});
    const std::vector<uint8_t> block = Game_BuildRecordsBlock(Game_LocalPlayer(), false);
    Game_ForgetPlayerRecords(Game_LocalPlayer());

    size_t size = 0;
    // Prefixes are tried from the empty one up to the first that is accepted, and a refused one
    // must leave the list empty.
    for (; !RestoreRecordsFromConfig(std::span(block).first(size), false, nullptr, true); ++size)
        ASSERT_THAT(Times(), ElementsAre()) << size << " bytes";
    EXPECT_THAT(Times(), ElementsAre("Default 70000"));
}

TEST_F(Records, LocalPlayersHaveEncryptedFilesAndTheWorldOneForAll)
{
    {
        const cGameScope game(installation);
        StoreLap(Game_CreateNewLocalPlayer("../A:d.a", 4, 0)->name, 71000);
        StoreLap("Default", 72000);
        StoreLap("Stranger", 70000);
    }
    EXPECT_THAT(installation.Read(File("AppHVNRecords.icfg")), testing::AllOf(HasSubstr("Stranger"), Not(HasSubstr("Default"))));
    // That the level's name cannot be found shows the encryption; the other condition keeps an
    // empty file from passing for an encrypted one.
    EXPECT_THAT(installation.Read(FileOf(".._A_d.a")), testing::AllOf(Not(testing::IsEmpty()), Not(HasSubstr("Ridge"))));

    const cGameScope game(installation);
    EXPECT_THAT(Times(), ElementsAre("Stranger 70000", "../A:d.a 71000", "Default 72000"));
    // Separators become underscores in the file name and case is ignored, so this name would share
    // the file of ../A:d.a.
    EXPECT_FALSE(Game_IsPlayerNameFree("..\\a/D.A", nullptr));
}

TEST_F(Records, TheyFollowARenameOrTheRenameIsRefused)
{
    {
        const cGameScope game(installation);
        T_PLAYER*        player = Game_LocalPlayer();
        StoreLap("Default", 72000);
        ASSERT_TRUE(Game_SaveRecords(player));

        // A folder with something in it stands where the new file would go, so the records cannot
        // be written there and the rename must fail as a whole.
        fs::create_directories(FileOf("Blocked") / "in the way");
        EXPECT_FALSE(Game_RenamePlayer(player, "Blocked", true));
        EXPECT_THAT(Times(), ElementsAre("Default 72000"));
        EXPECT_TRUE(fs::exists(FileOf("Default")));

        EXPECT_TRUE(Game_RenamePlayer(player, "Ada", true));
        EXPECT_TRUE(fs::exists(FileOf("Default"))) << "the stored configuration still names him";
        EXPECT_TRUE(Game_SaveGameConfig());
        EXPECT_FALSE(fs::exists(FileOf("Default")));
        // Only the case changes, so the old and the new name may mean one file; clearing up the
        // old one must not take the records with it.
        EXPECT_TRUE(Game_RenamePlayer(player, "ADA", true));
    }
    const cGameScope game(installation);
    EXPECT_THAT(Times(), ElementsAre("ADA 72000"));
}

TEST_F(Records, NobodyTakesThoseOfANamesakeInTheWorld)
{
    const cGameScope game(installation);
    StoreLap("Default", 72000);
    for (const char* name : {"Ada", "Bob", "Eve"})
        StoreLap(name, 70000)->type = RECORD_OF_WORLD;
    // The world's Bob has 70000. If that passed for this driver's own time, his 71000 would be
    // refused as slower; instead the namesake's entry goes.
    StoreLap(Game_CreateNewLocalPlayer("bob", 4, 0)->name, 71000);
    EXPECT_TRUE(Game_RenamePlayer(Game_FindPlayer("Default"), "Ada", true));
    EXPECT_THAT(Times(), ElementsAre("Eve 70000", "bob 71000", "Ada 72000"));
}

// As after a power cut: the session's folder is as it was in the middle of the run.
TEST_F(Records, ARunUnderAnotherNameThatIsKilledChangesNothing)
{
    {
        const cGameScope game(installation);
        StoreLap("Default", 72000);
    }
    const fs::path folder = installation.User("Default", "Sessions/Game"), kept = installation.User("Default", "Kept");
    {
        const cGameScope game(installation, "-PLAYERNAME Bob");
        EXPECT_THAT(Times(), ElementsAre("Bob 72000"));
        // The copy is taken while the game still runs under the other name; it later replaces the
        // files left by the orderly end.
        fs::copy(folder, kept, fs::copy_options::recursive);
    }
    EXPECT_FALSE(fs::exists(FileOf("Default")));
    EXPECT_TRUE(fs::exists(FileOf("Bob")));

    fs::remove_all(folder);
    fs::rename(kept, folder);
    const cGameScope game(installation);
    EXPECT_STREQ(Game_LocalPlayer()->name, "Default");
    EXPECT_THAT(Times(), ElementsAre("Default 72000"));
}

TEST_F(Records, AFileThatCannotBeReadIsKept)
{
    {
        const cGameScope game(installation);
    }
    const std::string foreign(512, 'x');
    installation.Write(FileOf("Default"), foreign);
    {
        const cGameScope game(installation);
        EXPECT_EQ(Game_LocalPlayer()->recordFile, RECORD_FILE_UNREADABLE);
    }
    EXPECT_EQ(installation.Read(FileOf("Default")), foreign);
    {
        const cGameScope game(installation);
        // Only now is there something to save, so the foreign file is moved aside before the new
        // one takes its name. The run without a lap has left it where it was.
        StoreLap("Default", 72000);
    }
    EXPECT_EQ(installation.Read(File("AppQDLRecords_Default.ini.crf.kept1")), foreign);
    const cGameScope game(installation);
    EXPECT_THAT(Times(), ElementsAre("Default 72000"));
}

// A power cut has left them: they hold nothing to keep or to tell of.
TEST_F(Records, AnEmptyFileCountsAsMissing)
{
    for (const fs::path& file : {FileOf("Default"), File("AppHVNRecords.icfg"), File("AppHVNConfig.icfg")})
        installation.Write(file, "");
    const cGameScope game(installation);
    EXPECT_EQ(_GameBase.menu.box, nullptr);
    EXPECT_FALSE(fs::exists(File("AppHVNConfig.icfg.kept1")));
}

TEST_F(Records, AVenueKeepsNone)
{
    {
        const cGameScope game(installation, "-STYLE 1");
        // A lap is offered so that the absence of the file cannot come from having nothing to
        // save.
        StoreLap("Default", 72000);
    }
    EXPECT_FALSE(fs::exists(FileOf("Default")));
}
