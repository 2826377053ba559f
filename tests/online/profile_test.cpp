// Every request of the records service, against one that keeps what it is sent.
#include <future>
#include <map>
#include <mutex>
#include <thread>

#include "game/online/online_texts.h"
#include "game/online/profile_client.h"
#include "game/pages/page_player.h"
#include "support/other_computer.h"
#include "support/race_scope.h"
#include "support/records_service.h"

using testing::ElementsAre;

namespace
{
// Neither part contains '|' or '>', which divide the fields and the data of a request.
const T_ACCOUNT ACCOUNT = {"family", "open sesame"};

// Keeps profiles and records as the raw data of the uploads, by player. Answer works under the
// lock, but the tests reach the maps and strings without it, hence only while no request runs;
// Keeps is for the other times. The switches are atomic, so they may change during a request.
class cService
{
public:
    // A machine of its own, whose keys and online script lead to this service.
    void Equip(const cGameInstallation& installation, bool trusted = true) const
    {
        namespace fs             = std::filesystem;
        // The link's target is read before the link is removed. A folder with links to the same
        // entries takes its place, apart from Auth, which is copied: the keys and the script
        // written below then change this machine alone and not the built resources. A second call
        // for the same installation would fail, as there is no link left to read.
        const fs::path resources = installation.Path() + "/System/Resources", built = fs::read_symlink(resources);
        fs::remove(resources);
        fs::create_directory(resources);
        for (const fs::directory_entry& entry : fs::directory_iterator(built))
            if (entry.path().filename() == "Auth")
                fs::copy(entry, resources / "Auth");
            else
                fs::create_symlink(entry, resources / entry.path().filename());
        // Without this the copied keys stay as they were built, and the game finds a service that
        // they don't fit.
        if (trusted)
            m_server.EquipKeyFolder(resources / "Auth");
        installation.Write(resources / "Auth/Online.ini", "[SERVER]\nADRESS 127.0.0.1\nPORT " + std::to_string(m_server.Port()) + "\n");
    }

    // Since the last call, without their data and without the greetings.
    std::vector<std::string> TakeRequests()
    {
        // Each request is handed out once. Whoever calls this also uses up those he wasn't looking
        // for, so a test that wants two requests must look for them in the order of their arrival,
        // or in one list.
        const auto               exchanges = m_server.Exchanges();
        std::vector<std::string> requests;
        for (; m_taken < exchanges.size(); ++m_taken)
            if (const std::string& request = exchanges[m_taken].request; request != "GET_ADDRESS|GAME|")
                requests.push_back(request.substr(0, request.find('>')));
        return requests;
    }

    // Also while a request runs.
    bool Keeps(const char* player, const char* truck = "")
    {
        // An empty truck is found in any text, so then the profile alone decides. With a truck,
        // the player's records must name it too.
        const std::scoped_lock guard(m_lock);
        return profiles.contains(player) && records[player].find(truck) != std::string::npos;
    }

    // Needs at least one exchange, since the last of them is read.
    std::string LastClient() const { return m_server.Exchanges().back().client; }

    // Zero lets everything pass. Another number is the whole answer to the commands that begin
    // with the text below; "UPLOAD" covers both profiles and records.
    std::atomic<int> refusal = 0;
    std::string      refused = "UPLOAD";        // the beginning of those commands; while no request runs, the test's
    std::atomic<bool> isSilent = false;
    // Whoever clears this must also notify, or the waiting answer may sleep on.
    std::atomic<bool> isHeld = false;       // the answer to that command waits
    std::string       held = "DOWNLOAD_PROFILE";
    std::string       lost;                 // that command is done, but its answer doesn't arrive
    std::map<std::string, std::string> profiles, records;       // while no request runs, the test's

private:
    // Silence and refusal come first, so a refused command changes nothing. Then the change is
    // made, and after it the answer may be held or lost: in both cases the service has already
    // done what the game doesn't know of yet. No value means silence; otherwise the first byte is
    // the result and the data follow it.
    std::optional<std::string> Answer(const std::string& request)
    {
        const size_t             mark = request.find('>');
        const std::string        data = mark == std::string::npos ? "" : request.substr(mark + 1);
        std::vector<std::string> fields;
        std::istringstream       text(request.substr(0, mark));
        // The mark at the end of a request adds no empty field: "SCORE_RANKING|Ann|" gives two.
        for (std::string field; std::getline(text, field, '|');)
            fields.push_back(field);
        const std::string& command = fields[0];
        const std::string  done    = "\1";

        std::unique_lock guard(m_lock);
        if (isSilent)
            return std::nullopt;
        if (refusal != 0 && command.starts_with(refused))
            return std::string(1, static_cast<char>(refusal));
        // Returns at once, so neither the hold nor the loss below applies to this command.
        if (command == "CREATE")
            return "\5" + m_server.MakeBundle(fields[1], fields[2]);
        if (command == "UPLOAD_PROFILE")
            profiles[fields[1]] = data;
        // Records without the player's name are passed over, and what was kept for him before
        // remains.
        if (command == "UPLOAD_RECORDS" && data.find(fields[1]) != std::string::npos)      // else it has no entries
            records[fields[1]] = data;
        if (command == "DELETE_PROFILE")
            profiles.erase(fields[1]), records.erase(fields[1]);
        // For "RENAME_PROFILE|Ann|family|open sesame|Eve|" field 1 is the old name and field 4 the
        // new one. Both maps move together. An old name that isn't there leaves an empty entry
        // under the new one.
        if (command == "RENAME_PROFILE")
            for (auto* kept : {&profiles, &records})
                (*kept)[fields[4]] = std::exchange((*kept)[fields[1]], ""), kept->erase(fields[1]);
        // Unlocked while it waits, else Keeps would hang until the release. The change above is
        // already visible to it.
        guard.unlock();
        if (command == held)
            isHeld.wait(true);
        guard.lock();
        // Not even the byte for the result, so the game can't tell whether the command was done.
        if (command == lost)
            return "";
        // Read after the hold, so a held download brings what is kept at its release, not at its
        // request.
        if (command == "DOWNLOAD_PROFILE" || command == "DOWNLOAD_RECORDS")
            return done + (command == "DOWNLOAD_PROFILE" ? profiles : records)[fields[1]];
        if (command == "DOWNLOAD_WRECORDS")
            return done + records["world"];
        std::string names;
        for (const auto& profile : profiles)
            names += profile.first + "|";
        // The rankings are the same two rows whatever range is asked for: place, name and result.
        // Ann is third, Bob fourth.
        return done + (command == "GET_PROFILES_NAME" ? names : command.ends_with("RANKING") ? "3|Ann|70000|4|Bob|71000|" : "");
    }

    std::mutex      m_lock;
    // Declared behind the lock and the maps, so it is destroyed before them, and no answer can
    // reach for what is gone.
    cRecordsService m_server{[this](const std::string& request) { return Answer(request); }};
    size_t          m_taken = 0;
};

// Puts the result straight into the records without a race. The entry is returned so that a test
// can watch its type.
T_RECORD_ENTRY* DriveLap(const char* player, uint32_t time)
{
    return Game_StoreLapRecord({"Ridge", player, "Anvil", {.raceTime = time}});
}

// The best of his laps on that level, with no truck named. Null if he has none.
T_RECORD_ENTRY* LapOf(const char* player)
{
    return Game_FindBestRecord({.level = "Ridge", .player = player});
}
}

TEST(Profiles, AnAccountMadeOnOneMachineBringsItsPlayersToAnother)
{
    cService service;
    {
        const cGameInstallation first;
        service.Equip(first);
        cGameScope game(first, "-PLAYERNAME Ann");
        Game_LocalPlayer()->country = 3;
        DriveLap("Ann", 70000);
        Choose({PAGE_PLAYER, PAGE_ACCOUNT});
        // The space at the end must not reach the service: the requests below say "family" without
        // it.
        Fill(TEXT_NAME, ACCOUNT.name + " ");
        for (const std::string& typed : {std::string("misspelt"), ACCOUNT.password})       // replaced, since nobody sees its letters
            Fill(TEXT_PASSWORD, typed);
        Fill(TEXT_EMAIL, "ann@example.org");
        Choose({TEXT_CREATE_ACCOUNT, TEXT_SEND_PLAYERS});
        // One press of each button gives all this, in this order. The ranking comes last, which
        // HasExchanged relies on.
        EXPECT_THAT(service.TakeRequests(),
                    ElementsAre("CREATE|family|open sesame|ann@example.org|", "GET_PROFILES_NAME|family|open sesame|",
                                "UPLOAD_PROFILE|Ann|family|open sesame|", "UPLOAD_RECORDS|Ann|family|open sesame|", "SCORE_RANKING|Ann|"));
        // The place comes from the fixed ranking row, where Ann is third.
        EXPECT_EQ(Game_ProfileClient()->places["Ann"], 3u);
        EXPECT_EQ(service.LastClient(), "family");
        EXPECT_THAT(first.Read(first.User(_SessionBase.userName, "Auth/Enc_Pass.txt")),
                    testing::AllOf(testing::Not(testing::IsEmpty()), testing::Not(testing::HasSubstr("sesame"))));

        for (const char* name : {"Bob", "Eve", "Joe", "Max"})
            Game_CreateNewLocalPlayer(name, 4, 0);
        EXPECT_EQ(Game_UploadProfilesAndRecords(Game_ProfileClient(), ACCOUNT), PROFILE_DONE);
        EXPECT_EQ(service.profiles.size(), 5u);
    }
    // Dropped, so that the first request seen below is the second machine's.
    service.TakeRequests();

    const cGameInstallation second;
    service.Equip(second);
    {
        cGameScope game(second);
        // The account is set and the game opened again, because the fetching under test belongs to
        // the start.
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        game.CloseGame();
        game.OpenGame();
        service.isHeld = true;
        EXPECT_TRUE(Eventually([&] { return game.Pass(), !service.TakeRequests().empty(); }));
        // If the game waited for the held answer here, the test would never come to the release
        // below.
        game.Pass(3);       // the picture doesn't wait for the service
        service.isHeld = false;
        service.isHeld.notify_one();
        // As soon as there is more than one player, all five must be there: they come together,
        // not one by one.
        ASSERT_TRUE(Eventually([&] { return game.Pass(), Game_CountPlayers() > 1; }));
        EXPECT_EQ(Game_CountPlayers(), service.profiles.size());
        EXPECT_EQ(Game_FindPlayer("Default"), nullptr);
        EXPECT_EQ(std::pair(std::string(Game_LocalPlayer()->name), Game_LocalPlayer()->country),
                  std::pair(std::string("Ann"), uint16_t{3}));
        EXPECT_EQ(LapOf("Ann")->result.raceTime, 70000u);
    }
    service.TakeRequests();
    {
        cGameScope game(second, "-STYLE 1 -PLAYERNAME Zoe");      // a venue's customer, who isn't the machine's own player
        game.Pass(20);
        EXPECT_THAT(service.TakeRequests(), testing::IsEmpty());
    }
    {
        cGameScope game(second);
        _SessionBase.locked = _ApplicationBase.locked = 1;
        Choose({PAGE_PLAYER});
        // Here the letter is added to the name, unlike a password, which is replaced as a whole.
        Fill(TEXT_NAME, "x");
        EXPECT_STREQ(Game_LocalPlayer()->name, "Annx");
        game.Pass(20);
    }
    // The new name is in use on the locked machine, but no request may carry it.
    EXPECT_THAT(service.TakeRequests(), testing::Each(testing::Not(testing::HasSubstr("Annx"))));
}

TEST(Profiles, TheOtherRequestsAndTheirRefusals)
{
    cService                service;
    const cGameInstallation installation;
    service.Equip(installation);
    cGameScope        game(installation);
    T_PROFILE_CLIENT* client = Game_ProfileClient();
    // At this point Default is the only player, so there is nobody to send.
    EXPECT_EQ(Game_UploadProfilesAndRecords(client, ACCOUNT), -60) << "Default is nobody's name";
    T_PLAYER* ann = Game_CreateNewLocalPlayer("Ann", 4, 0);

    // The world's entries give way to the service's, but not to a damaged block.
    DriveLap("Zoe", 65000);
    // The block is made while the lap is Zoe's. Afterwards the game's own entry is renamed and
    // marked as the world's, so the two differ and it shows which of them is there.
    const std::vector<uint8_t> block = Game_BuildRecordsBlock(nullptr, false);
    Game_RenameRecords("Zoe", "Gone");
    LapOf("Gone")->type      = RECORD_OF_WORLD;
    service.records["world"] = "damaged";
    // The old entry must survive: it may be removed only once the new block has proved readable.
    EXPECT_EQ(Game_DownloadWorldRecords(client), PROFILE_DAMAGED_ANSWER);
    EXPECT_NE(LapOf("Gone"), nullptr);
    service.records["world"].assign(block.begin(), block.end());
    EXPECT_EQ(Game_DownloadWorldRecordsFor(client, "Ridge", 0, 10), PROFILE_DONE);
    EXPECT_TRUE(LapOf("Zoe") && !LapOf("Gone"));

    EXPECT_EQ(Game_GetRanking(client, ann, RANKING_TIMES, "Ridge", 2, 2), PROFILE_DONE);
    EXPECT_EQ(client->rankings[RANKING_TIMES].back().name, "Bob");
    Game_GetRanking(client, ann, RANKING_SCORES, "Ridge", 0, 5);
    Game_DeleteProfile(client, ann, ACCOUNT);
    // The '>' in the password would end the command too early, so the game refuses it itself: no
    // CREATE appears in the list below.
    EXPECT_EQ(Game_CreateAccount(client, {"me", "a>b"}, "me@example.org"), -53);
    EXPECT_THAT(service.TakeRequests(), ElementsAre("DOWNLOAD_WRECORDS|", "DOWNLOAD_WRECORDS|Ridge|0|10|", "TIME_RANKING|Ann|Ridge|2|2|",
                                                    "SCORE_RANKING|Ann|Ridge|0|5|", "DELETE_PROFILE|Ann|family|open sesame|"));

    // Nobody comes without his records.
    Game_UploadProfilesAndRecords(client, ACCOUNT);
    // Joe's profile can be read, but the request for his records is refused. The whole download
    // then reports -54, and he isn't created without them.
    service.profiles["Joe"] = service.profiles["Ann"];
    service.refusal = -54;
    service.refused = "DOWNLOAD_RECORDS";
    EXPECT_EQ(Game_DownloadAllProfiles(client, ACCOUNT), -54);
    EXPECT_EQ(Game_FindPlayer("Joe"), nullptr);
    // Taken away again, so that he plays no part in the steps below.
    service.profiles.erase("Joe");

    // Records that didn't arrive are sent again.
    const T_RECORD_ENTRY* lap = DriveLap("Ann", 70000);
    service.refusal           = -62;
    service.refused           = "UPLOAD_RECORDS";
    EXPECT_EQ(Game_UploadProfilesAndRecords(client, ACCOUNT), -62);
    // Only the records were refused, so the lap must keep its mark as new; that mark is what makes
    // it go out again.
    EXPECT_EQ(std::pair(lap->type, _GameBase.menu.notice.load()), std::pair(uint16_t{RECORD_NEW}, 380u));

    // Both ends of the range are tried: -65 has no text while -64 has one, and -47 has one while
    // -46 has none. Zero and 5 have texts, 7 has none.
    const std::map<int32_t, uint32_t> texts = {{-65, 0}, {-64, 379}, {-53, 396}, {-47, 395}, {-46, 0}, {0, 401}, {5, 388}, {7, 0}};
    for (const auto& [code, text] : texts)
        EXPECT_EQ(Game_GetErrorTextId(code), text) << code;
}

// Ann, whom the account has as she is.
class SentPlayer : public testing::Test
{
protected:
    // When a test begins, the service has Ann and the list of requests is empty. A constructor
    // can't use ASSERT, so a failure here is noted and the test still runs.
    SentPlayer()
    {
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        EXPECT_TRUE(HasExchanged());
        service.TakeRequests();
    }

    // Once the service has answered everything.
    bool HasExchanged()
    {
        // The places are filled by the ranking, the last request of an exchange, so Ann's return
        // to them marks its end. This starts no exchange itself: one must be due or running.
        Game_ProfileClient()->places.clear();
        return Eventually([&] { return game.Pass(), Game_ProfileClient()->places.contains("Ann"); });
    }

    // The further text is for commands with more fields, such as the new name of a rename, with
    // its closing mark. Requests taken while looking are gone afterwards.
    bool Arrives(const std::string& command, const std::string& name = "Ann", const std::string& further = "")
    {
        const std::string request = command + "|" + name + "|family|open sesame|" + further;
        return Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), request) > 0; });
    }

    void Release()
    {
        // The value changes before the notice, because a waiter that wakes and still finds true
        // goes back to sleep.
        service.isHeld = false;
        service.isHeld.notify_one();
    }

    cService                service;
    const cGameInstallation installation;
    // The comma has the installation equipped before the game opens on it. The service and the
    // installation are declared first for the same reason, and outlive the game.
    cGameScope              game{(service.Equip(installation), installation), "-PLAYERNAME Ann"};
};

TEST_F(SentPlayer, AChangedPasswordReachesTheServiceFromTheMachineThatMadeTheAccount)
{
    Game_CreateAccount(Game_ProfileClient(), ACCOUNT, "ann@example.org");
    // The password given with this call must be sent, not the one with which the account was made
    // here.
    EXPECT_EQ(Game_DeleteProfile(Game_ProfileClient(), Game_LocalPlayer(), {ACCOUNT.name, "changed"}), PROFILE_DONE);
    EXPECT_EQ(service.TakeRequests().back(), "DELETE_PROFILE|Ann|family|changed|");
}

TEST_F(SentPlayer, ANewPasswordIsKeptThoughAPlayerWasRefused)
{
    Choose({PAGE_PLAYER, PAGE_ACCOUNT});
    // The uploads are refused in three ways. After -59 and -58 the typed password is kept, as only
    // the player was at fault; after -62 it isn't. So the last one typed is dropped and the one
    // before it remains.
    for (const auto& [refusal, password] : {std::pair{-59, "name taken"}, {-58, "no room"}, {-62, "misspelt"}})
    {
        service.refusal = refusal;
        Fill(TEXT_PASSWORD, password);
        ChooseAndAnswer(TEXT_SEND_PLAYERS, KEY_ENTER);
    }
    EXPECT_EQ(Game_ProfileClient()->kept.password, "no room");
}

TEST_F(SentPlayer, APlayerWhoIsDeletedFromTheAccountStaysDeletedThoughHeWasBeingSent)
{
    Choose({PAGE_PLAYER, PAGE_ACCOUNT, TEXT_DELETE_PROFILE});
    // The cursor is put on the answer beforehand, so that one key is enough once the player's
    // exchange is under way.
    GoToRow("Yes");
    service.isHeld = true;
    Game_ExchangeSoon(Game_LocalPlayer());
    game.Pass(2);
    // The key below may not return before the held answer has come, and this thread would then be
    // unable to release it. So another thread does that a little later.
    const auto release = std::async(std::launch::async, [&] { std::this_thread::sleep_for(std::chrono::milliseconds(100)), Release(); });
    game.Key(KEY_ENTER);
    // The deletion must come after whatever was still being sent, else an upload could bring him
    // back.
    EXPECT_EQ(service.TakeRequests().back(), "DELETE_PROFILE|Ann|family|open sesame|");

    // Bob gives the next start something to send. His upload shows that an exchange has taken
    // place, and only then does Ann's absence mean anything.
    Game_CreateNewLocalPlayer("Bob", 4, 0);
    game.CloseGame();
    game.OpenGame();
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE", "Bob"));
    EXPECT_FALSE(service.profiles.contains("Ann"));
}

TEST_F(SentPlayer, ARecordThatIsStoredWhileThePlayerIsBeingSentIsSentNextTime)
{
    service.held   = "UPLOAD_RECORDS";
    service.isHeld = true;
    Game_ExchangeSoon(Game_LocalPlayer());
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE"));
    // Stored before the answer to the records can arrive. That answer must not mark the lap as
    // sent, so it is still new at the end.
    DriveLap("Ann", 70000);
    Release();
    EXPECT_TRUE(HasExchanged());
    EXPECT_EQ(LapOf("Ann")->type, RECORD_NEW);
}

TEST_F(SentPlayer, KeepsHisSettingsHereWhenHeIsFetched)
{
    T_PLAYER* ann = Game_LocalPlayer();
    // The service has Ann with her earlier country. Fetching must leave the change made here, and
    // must keep the same player object, since the pointer is compared too.
    ann->country  = 7;
    EXPECT_EQ(Game_DownloadAllProfiles(Game_ProfileClient(), ACCOUNT), 1);
    EXPECT_EQ(std::pair(Game_FindPlayer("Ann"), ann->country), std::pair(ann, uint16_t{7}));
}

TEST_F(SentPlayer, ARaceCountsBesideThatOfAnotherComputer)
{
    T_PLAYER*                player = Game_LocalPlayer();
    // A reference, so the counts below are read from the same object before and after the
    // exchange.
    const T_CATEGORY_CONFIG& career = *player->categoryConfig;
    cRaceScope::Launch({.opponents = 1});
    const cOtherComputer other("Other");
    other.Drive(0);
    // The other computer starts from the account's copy of Ann and gives it back with its own race
    // in it.
    const auto account = other.Exchange({service.profiles["Ann"].begin(), service.profiles["Ann"].end()});
    service.profiles["Ann"].assign(account.begin(), account.end());
    cRaceScope::Finish(cRaceScope::Truck(), 160000);
    Game_SaveGameConfig();      // as the results do, before the service could answer
    EXPECT_EQ(std::pair(career.racesEntered, career.racesWon), std::pair(1u, 1u));
    EXPECT_TRUE(HasExchanged());
    // One race here and one there make two. A count of one would mean that a copy had replaced the
    // other, and three that a race had been added twice.
    EXPECT_EQ(std::pair(career.racesEntered, career.racesWon), std::pair(2u, 2u));
    // Saving once more must not add the other computer's race again.
    Game_SaveGameConfig();
    EXPECT_EQ(career.racesEntered, 2u);
}

TEST_F(SentPlayer, ANewNameFollowsAPlayerWhoIsBeingSent)
{
    service.held   = "UPLOAD_PROFILE";
    service.isHeld = true;
    T_PLAYER* bob  = Game_CreateNewLocalPlayer("Bob", 4, 0);
    Game_ExchangeSoon(bob);
    // The service stores the profile before it holds the answer, so Bob is in the account while
    // the game still waits. He is renamed in that gap, and the service must hear of it.
    EXPECT_TRUE(Eventually([&] { return game.Pass(), service.Keeps("Bob"); }));
    Game_RenamePlayer(bob, "Bobby", false);
    Release();
    EXPECT_TRUE(Arrives("RENAME_PROFILE", "Bob", "Bobby|"));
}

TEST_F(SentPlayer, ANewNameThatTheServiceRefusesKeepsNoRaceFromTheAccount)
{
    service.refusal = -59;
    service.refused = "RENAME_PROFILE";
    Game_RenamePlayer(Game_LocalPlayer(), "Eve", true);
    // Arrives looks for Ann unless told otherwise: the account still gets him under the old name,
    // although he is Eve here.
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE"));
    EXPECT_STREQ(Game_LocalPlayer()->name, "Eve");
}

TEST_F(SentPlayer, ANewNameThatSomebodyElseHasInTheAccountLeavesThemTwo)
{
    const cOtherComputer other("Other");
    other.Drive(0);
    const auto eve = other.Store();
    // An Eve with a race of her own is in the account before the local player asks for the same
    // name.
    service.profiles["Eve"].assign(eve.begin(), eve.end());
    service.refusal = -59;
    service.refused = "RENAME_PROFILE";
    Game_RenamePlayer(Game_LocalPlayer(), "Eve", true);
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE"));
    // Eve's race must not be counted for him: the same name doesn't make them the same player.
    EXPECT_EQ(Game_LocalPlayer()->categoryConfig->racesEntered, 0u);
}

TEST_F(SentPlayer, ANewNameWhoseConfirmationIsLostLeavesHimInTheAccountOnce)
{
    // The service has renamed him, but the game gets no result. This stays set, so a repeated
    // rename would go unconfirmed too.
    service.lost = "RENAME_PROFILE";
    Game_RenamePlayer(Game_LocalPlayer(), "Eve", true);
    EXPECT_TRUE(Arrives("RENAME_PROFILE", "Ann", "Eve|"));
    Game_ExchangeSoon(Game_LocalPlayer());
    // He must go on as Eve. An upload as Ann would put him into the account a second time.
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE", "Eve"));
    EXPECT_FALSE(service.profiles.contains("Ann"));
}

TEST_F(SentPlayer, WhatTheServiceMissesIsSentAtTheNextStart)
{
    cRaceScope::Launch({.mode = GAME_MODE_TIME_TRIAL, .laps = 3});
    cRaceScope::Truck()->race.mOnLap = 1;
    cRaceScope::FinishLap(cRaceScope::Truck(), 70000);
    service.isSilent = true;
    Game_ExchangeSoon(Game_LocalPlayer());
    game.Pass();
    // Closed while the service is still silent, so the lap has had no answer and must be
    // remembered over the restart.
    game.CloseGame();
    service.isSilent = false;
    // Drops the attempts made before the restart, so that what arrives below comes from the new
    // start.
    service.TakeRequests();
    game.OpenGame();
    EXPECT_TRUE(Arrives("UPLOAD_RECORDS"));
    EXPECT_THAT(service.records["Ann"], testing::HasSubstr("Anvil"));
}

TEST(Profiles, APlayerIsTheSameOnAllHisComputers)
{
    cService                service;
    const cGameInstallation first, second("second");
    // Opens the game on one machine and waits until it has asked for the account's names before
    // the action runs. Earlier requests are dropped first, or an old one could end that wait at
    // once.
    const auto              play = [&](const cGameInstallation& installation, const char* options, const auto& action)
    {
        service.TakeRequests();
        cGameScope game(installation, options);
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        EXPECT_TRUE(Eventually([&]
        {
            game.Pass();
            return std::ranges::count(service.TakeRequests(), "GET_PROFILES_NAME|family|open sesame|") > 0;
        }));
        game.Pass(20);
        action(game);
    };
    const auto win = []
    {
        cRaceScope::Launch({.opponents = 1});
        cRaceScope::Finish(cRaceScope::Truck(), 160000);
        Game_CloseLevel(true);
    };
    // Counts for the first local player and category 4, so it suits machines with one player.
    const auto racesWon = [] { return Game_FindPlayerCategoryConfig(FirstOf(_GameBase.players.local), 4)->racesWon; };
    for (const cGameInstallation* installation : {&first, &second})
        service.Equip(*installation);

    {
        // This win happens before the second machine knows the account, and must still be added
        // later.
        cGameScope game(second, "-PLAYERNAME Ann");     // who has no account here yet
        win();
    }
    play(first, "-PLAYERNAME Ann", [&](cGameScope& game)
    {
        win();
        DriveLap("Ann", 70000);
        EXPECT_TRUE(Eventually([&] { return game.Pass(), service.Keeps("Ann", "Anvil"); }));
    });
    play(second, "", [&](cGameScope& game)
    {
        // One win from here and one from the first machine. The other lap arrives with them.
        EXPECT_TRUE(Eventually([&] { return game.Pass(), racesWon() == 2; }));
        EXPECT_EQ(LapOf("Ann")->result.raceTime, 70000u);
    });

    // A new name waits for the connection, also over a restart.
    {
        // Silent for the whole life of this game, so the new name can only be saved here and sent
        // by the next start.
        service.isSilent = true;
        const cGameScope game(first);
        Game_RenamePlayer(Game_LocalPlayer(), "Anna", true);
        Game_SaveGameConfig();
    }
    service.isSilent = false;
    play(first, "", [&](cGameScope& game)
    {
        EXPECT_TRUE(Eventually([&] { return game.Pass(), service.Keeps("Anna"); }));
        game.Pass(20);
    });
    play(second, "", [&](cGameScope& game)
    {
        EXPECT_TRUE(Eventually([&] { return game.Pass(), Game_FindPlayer("Anna") != nullptr; }));
        EXPECT_EQ(LapOf("Anna")->result.raceTime, 70000u);
        // One player, one profile and still two wins: Ann has become Anna on this machine too, and
        // no second player stands beside her.
        EXPECT_EQ(std::tuple(Game_CountPlayers(), service.profiles.size(), racesWon()), std::tuple(1u, 1u, 2u));
        Game_DeleteProfile(Game_ProfileClient(), Game_LocalPlayer(), ACCOUNT);
    });

    // Only somebody who asks for it sends a player whom the other computer has deleted from the account.
    play(first, "", [&](cGameScope& game)
    {
        EXPECT_TRUE(Eventually([&] { return game.Pass(), _GameBase.menu.box != nullptr; }));
        game.Key(KEY_ENTER);
        // A win makes something new to send, and even so the account must stay empty until the
        // button is pressed.
        win();
        game.Pass(20);
        EXPECT_THAT(service.profiles, testing::IsEmpty());
        Choose({PAGE_PLAYER, PAGE_ACCOUNT, TEXT_SEND_PLAYERS});
        EXPECT_TRUE(service.profiles.contains("Anna"));
        EXPECT_THAT(service.records["Anna"], testing::HasSubstr("Anvil"));
    });
    // The third win was made on the first machine after the deletion. It comes here because he was
    // sent again by hand.
    play(second, "", [&](cGameScope& game) { EXPECT_TRUE(Eventually([&] { return game.Pass(), racesWon() == 3; })); });
}

TEST(Profiles, ACopyThatCannotBeReadIsNeverReplaced)
{
    cService                service;
    const cGameInstallation installation;
    // Set before the game starts, so the first thing it meets under Ann's name is a copy it can't
    // read.
    service.profiles["Ann"] = "a newer game's";
    service.Equip(installation);
    cGameScope game(installation, "-PLAYERNAME Ann");
    Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
    Game_CreateNewLocalPlayer("Eve", 4, 0);
    // One unreadable profile doesn't keep the others from being sent.
    EXPECT_TRUE(Eventually([&] { return game.Pass(), service.Keeps("Eve"); }));
    EXPECT_EQ(Game_UploadProfilesAndRecords(Game_ProfileClient(), ACCOUNT), PROFILE_DAMAGED_ANSWER);
    EXPECT_EQ(service.profiles["Ann"], "a newer game's");
    EXPECT_EQ(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED, 0u) << "the next start asks again";
}

TEST(Profiles, WithoutTheServiceTheGameStartsAtOnceAndAsksAgainNextTime)
{
    // The service is silent in both rounds. In the second the keys don't fit it either. Each round
    // has a service and a machine of its own, so nothing carries over.
    for (const bool isTrusted : {true, false})
    {
        cService service;
        service.isSilent = true;
        const cGameInstallation installation;
        service.Equip(installation, isTrusted);
        cGameScope game(installation, "-PLAYERNAME Ann");
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        game.CloseGame();
        game.OpenGame();
        // The page can be chosen right after the start, so the start hasn't waited for an answer.
        Choose({PAGE_RECORDS});
        // The flag stays clear, which is what makes the next start ask again.
        EXPECT_EQ(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED, 0u);
        if (isTrusted)
            continue;
        // Asked for by hand, the failure is shown, unlike the one at the start, which lets the
        // game go on.
        Choose({TEXT_WORLD_RECORDS});
        EXPECT_EQ(_GameBase.menu.notice, Game_GetErrorTextId(PROFILE_NO_CONNECTION));
    }
}
