// Players: their choices, their stored form, their rewards, their cars, and the computer's drivers.
#include <gmock/gmock.h>

#include <set>
#include <thread>

#include "support/game_scope.h"
#include "vehicles/car.h"

namespace
{
// Notes the career first, so that the form holds its latest state. The buffer has exactly the size
// that was announced, and the writer has to end at its last byte, so a size that does not fit what
// is written fails here.
std::vector<uint8_t> StoredForm(T_PLAYER* player)
{
    Game_NoteCareer(player);
    std::vector<uint8_t> bytes(Game_PlayerStoredSize(player));
    cByteWriter          writer(bytes.data(), bytes.size());
    Game_WritePlayerStoredForm(player, &writer);
    EXPECT_TRUE(writer.Good() && writer.Position() == bytes.size());
    return bytes;
}

// The player joins the network list if the form is accepted; otherwise the result is null.
T_PLAYER* Restore(std::span<const uint8_t> bytes)
{
    cByteReader reader(bytes.data(), bytes.size());
    return Game_RestorePlayerFromConfig(&_GameBase.players.network, &reader);
}

class Players : public testing::Test
{
protected:
    const cGameInstallation installation;
};
}

TEST_F(Players, EachCategoryRemembersItsChoices)
{
    const cGameScope game(installation);
    T_PLAYER*        player = Game_LocalPlayer();
    const auto       choice = [&] { return std::string(player->objConfig->name) + " " + TextOf(player->objConfig->skin); };
    EXPECT_EQ(choice(), "Anvil Red");
    Game_SetPlayerCar(player, "Badger");
    // Badger has no skin of that name, so it is refused. The next one is found although its case
    // differs, and the choice then shows the name as "Orange".
    EXPECT_FALSE(Game_SetPlayerSkinByName(player, "Red"));
    EXPECT_TRUE(Game_SetPlayerSkinByName(player, "orange"));

    Game_SelectPlayerCategory(player, 2, true);
    Game_SetPlayerGameMode(player, GAME_MODE_CHAMPIONSHIP);
    // Category 2 still has its own first choice, untouched by the Badger of the other one. It has
    // no championship, so the mode falls back to arcade.
    EXPECT_EQ(std::tuple(choice(), player->mode), std::tuple("Anvil Red", GAME_MODE_ARCADE));

    // There is no category 99. The player lands in category 4 and finds there what he chose
    // before.
    Game_SelectPlayerCategory(player, 99, true);
    EXPECT_EQ(std::tuple(choice(), player->categoryId), std::tuple("Badger Orange", 4u));
    for (const auto& [mode, event] : {std::pair{GAME_MODE_CHAMPIONSHIP, "RidgeCup"}, {GAME_MODE_DUEL, "Ridge"}})
    {
        Game_SetPlayerGameMode(player, mode);
        Game_ValidatePlayerLevel(player);
        EXPECT_STREQ(TextOf(player->categoryConfig->event), event);
    }
}

TEST_F(Players, TheStoredFormComesBackWholeOrNotAtAll)
{
    const cGameScope game(installation);
    T_PLAYER*        player = Game_LocalPlayer();
    Game_SetPlayerCar(player, "Badger");
    Game_GivePlayerReward(player, "Black");
    Game_SetPlayerDevice(player, "A wheel");
    ASSERT_TRUE(Game_SaveControllerScript());
    player->deviceConfig->forces.level                  = -4000;
    player->categoryConfig->trophies[GAME_MODE_DUEL][2] = 7;
    player->helps.esp                                   = 1;
    player->totalPoints                                 = 123;

    const std::vector<uint8_t> stored = StoredForm(player);
    T_PLAYER*                  copy   = Restore(stored);
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(std::tuple(Game_UpdatePlayerDeviceConfig(copy)->forces.level, copy->categoryConfig->trophies[GAME_MODE_DUEL][2],
                         copy->helps.esp, copy->totalPoints, std::string(copy->objConfig->name), Game_IsItemAvailable(copy, "Black")),
              std::tuple(-4000, 7, 1, 123u, "Badger", true));
    // Covers the fields that are not compared one by one: the copy has to write the same bytes as
    // the player it came from.
    EXPECT_EQ(StoredForm(copy), stored);

    // Cuts the form at each 37th byte, beginning with an empty one. None may be accepted, and the
    // count below shows that the failed attempts leave no half-made player in the list beside the
    // copy.
    for (size_t size = 0; size < stored.size(); size += 37)
        ASSERT_EQ(Restore(std::span(stored).first(size)), nullptr) << size << " bytes";
    EXPECT_EQ(CountListEntries(&_GameBase.players.network), 1u);
}

// The files of all who have ever played hold them there.
TEST_F(Players, StoredNumbersKeepTheirPlaces)
{
    const cGameScope game(installation);
    T_PLAYER*        player = Game_LocalPlayer();
    const auto       before = StoredForm(player);
    player->graphics.brightness = 5;
    // Only the brightness differs, so the first byte that differs is its place. Another number
    // here means that something before it has changed in size or order, and that forms already
    // stored would be read wrongly.
    EXPECT_EQ(std::ranges::mismatch(before, StoredForm(player)).in1 - before.begin(), 116);
}

TEST_F(Players, ACareerOutlastsASlipInTheGameScript)
{
    const auto career = [] { return Game_FindPlayerCategoryConfig(Game_LocalPlayer(), 2); };
    const auto edit   = [&](const char* text, const char* newText) { installation.Edit("Scripts/Games/HVN.ini", text, newText); };
    {
        const cGameScope game(installation);
        career()->racesWon = 5;
        AllocString(&career()->car, "Badger");
    }
    // The misspelt key makes category 2 unknown for one whole session. The player's career in it
    // has to get through that session's start and end, to be there again once the script is
    // mended.
    edit("MODES = 2", "MODSE = 2");
    {
        const cGameScope game(installation);
        EXPECT_EQ(Game_FindCategory(2), nullptr);
    }
    edit("MODSE = 2", "MODES = 2");
    const cGameScope game(installation);
    EXPECT_EQ(std::tuple(career()->racesWon, std::string(TextOf(career()->car))), std::tuple(5u, "Badger"));
}

TEST_F(Players, AForgedProfileIsKeptWithinWhatTheGameHas)
{
    const cGameScope game(installation);
    T_PLAYER*        forged = Game_CreateNewPlayer(&_GameBase.players.networkComputer, "Eve", 4, 0);
    Game_SetPlayerCar(forged, "..\\..\\secret");
    AllocString(&forged->categoryConfig->event, "C:\\secret");
    Game_UpdatePlayerObjConfig(forged, "Anvil", "..\\skin");
    forged->categoryId          = 77;
    forged->localPlayers        = 9;
    forged->flags               = PLAYER_NOT_RACING;
    forged->graphics.shadowSize = 0x7FFFFFFF;

    // Writing takes the values as they are; it is the restoring that limits them. The unknown
    // category 77 becomes 4, 9 local players become 4, the flag is dropped, the shadow size stops
    // at 8192, and names that the game does not have give way to the defaults.
    const T_PLAYER* player = Restore(StoredForm(forged));
    EXPECT_STREQ(FormatText("%s %s %s", player->objConfig->name, TextOf(player->objConfig->skin), TextOf(player->categoryConfig->event)),
                 "Anvil Red Ridge");
    EXPECT_EQ(std::tuple(player->categoryId, player->localPlayers, player->flags, player->graphics.shadowSize),
              std::tuple(4u, 4, 0u, 8192u));
}

TEST_F(Players, AChampionshipNamesItsEventsAndUnlocksItsRewards)
{
    // Two lines of levels add up to 2 + 1 = 3 events. Equal rewards both stay in the set, while
    // "a" counts as the bitmap "A" that is already there. Of the access numbers 3, 5 and 7 are
    // left: the second 3 and the 9 are not taken.
    installation.Replace("Scripts/Levels/RidgeCup.ini",
                         "[Event]\nLEVELS=Ridge,Ridge\nLEVELS=Ridge\n[Rewards]\nREWARDS=Black,Black\nBITMAPS=A,B,a\nACCESS=3,5,3,7,9\n");
    const cGameScope    game(installation);
    T_PLAYER*           player  = Game_LocalPlayer();
    const T_REWARD_SET& rewards = _GameBase.players.championship.rewards;
    EXPECT_EQ(Game_ReadChampionship("RidgeCup"), 3u);
    EXPECT_EQ(std::tuple(CountListEntries(&rewards.elements), CountListEntries(&rewards.bitmaps)), std::tuple(2u, 2u));
    EXPECT_THAT(rewards.access, testing::ElementsAre(3, 5, 7));

    EXPECT_FALSE(Game_IsItemAvailable(player, "Black"));
    EXPECT_TRUE(Game_IsItemAvailable(player, "Red"));
    Game_GiveRewards(&rewards, player);
    EXPECT_TRUE(Game_IsItemAvailable(player, "Black"));
    // The set names "Black" twice, but the player holds it once.
    EXPECT_EQ(CountListEntries(&player->rewards.elements), 1u);

    // The set is shared and each reading replaces it, so after a failed one no bitmap of the
    // championship before may be left.
    EXPECT_EQ(Game_ReadChampionship("Missing"), 0u);
    EXPECT_EQ(Game_GetRewardBitmap(&rewards, 0), nullptr);
}

TEST_F(Players, ComputerDriversKeepTheirPointsAndShareOutWhatTheTableLeavesOpen)
{
    {
        const cGameScope game(installation);
        EXPECT_EQ(CountListEntries(&_GameBase.players.computer), 32u);
        GetPlayerByNetID(64 + 1)->totalPoints = 50;
    }
    std::string table;
    // The empty name ends the table: eight drivers come before it, and the one behind it is not
    // read.
    for (const char* name : {"Teo Brancal", "B", "C", "D", "E", "F", "G", "H", "", "Behind the end"})
        table += FormatText("<Row><Cell><Data>%s</Data></Cell><Cell><Data>A plate that is too long</Data></Cell></Row>", name);
    installation.Replace("Scripts/Games/HVN_AutoPilots.xml", table);

    const cGameScope      game(installation);
    // As many different looks as drivers means that no two of them share both car and skin.
    std::set<std::string> looks;
    for (const T_PLAYER* driver : _GameBase.players.computer)
        looks.insert(std::string(driver->objConfig->name) + TextOf(driver->objConfig->skin));
    EXPECT_EQ(std::tuple(CountListEntries(&_GameBase.players.computer), looks.size()), std::tuple(8u, 8u));
    // The 50 points were given to number 65 and are now found at 64. They follow the driver's
    // name, which the new table lists first, and not his number.
    EXPECT_EQ(std::tuple(GetPlayerByNetID(64)->totalPoints, GetPlayerByNetID(65)->totalPoints), std::tuple(50u, 0u));

    InstallAutopilots("Missing");
    EXPECT_TRUE(IsListEmpty(&_GameBase.players.computer));
}

TEST_F(Players, ACarGoesToTheAutopilotAndBack)
{
    cGameScope game(installation, "-TRACK 1 -MODE 0 -AGB 1");
    T_PLAYER*  player = Game_LocalPlayer();
    // Keeps the pointer to the car from before the switches, so it is the same car that changes
    // hands. The autopilot brings an automatic gearbox with it, and the driver gets his manual one
    // back.
    const auto state  = [car = player->car] {
        return std::tuple(car->autopilotDrives, bool(car->drivetrain.gearbox.mMode & GEARBOX_AUTOMATIC));
    };
    Game_SwitchCarToAutopilot(player, true);
    game.Drive(240);
    EXPECT_EQ(state(), std::tuple(true, true));
    EXPECT_GT(player->car->ForwardSpeed(), 3);

    Game_SwitchCarToDriver(player, true);
    // The brake at 255 proves that the driver's own keys reach the truck again.
    game.Hold(SCAN_DOWN);
    game.Drive(10);
    EXPECT_EQ(state(), std::tuple(false, false));
    EXPECT_EQ(player->car->device.record.mBrake, 255);

    T_PLAYER* watcher = Game_CreateNewPlayer(&_GameBase.players.network, "Watcher", 4, 0);
    Game_SwitchCarToAutopilot(watcher, true);
    Game_SwitchCarToDriver(watcher, true);
    EXPECT_FALSE(Game_IsCarFinished(watcher));
    // 5 is beyond the last place and is brought back to 3. Deleting the player has to clear that
    // place, or it would keep a pointer to somebody who is gone.
    Game_SetActivePlayer(watcher, 5);
    EXPECT_EQ(_GameBase.players.active[3], watcher);
    Game_DeletePlayer(watcher);
    EXPECT_EQ(_GameBase.players.active[3], nullptr);
}

// The control task holds its lock when it needs the trucks. A player who is deleted then must not keep them from it.
TEST_F(Players, OneWhoIsDeletedNeverHoldsUpTheRace)
{
    const cGameScope game(installation);
    T_PLAYER*        player  = Game_CreateNewPlayer(&_GameBase.players.network, "Guest", 4, 0);
    t_Semaphore&     control = _ExecBase.control;
    t_Semaphore&     trucks  = DynamicsWorld->lock;

    // Stands outside the block because the lock has to be released before the join; the other
    // thread waits for it and could not end otherwise.
    std::thread other;
    {
        const cSemaphoreLock lock(&control);
        other = std::thread([player] { Game_DeletePlayer(player); });
        // Waits until the other thread is queued for the control lock. If it already held the
        // trucks' lock by then, a control task that needs the trucks would wait for it while it
        // waits for the control task, and neither would go on.
        while (control.waiting == 0)
            std::this_thread::yield();
        // Expects and does not assert: leaving the test here would destroy a thread that has not
        // been joined, which ends the whole program.
        EXPECT_EQ(trucks.nesting, 0u);
    }
    other.join();
}
