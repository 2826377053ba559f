// Every request of the records service, against one that keeps what it is sent.
#include <map>

#include "game/online/online_texts.h"
#include "game/online/profile_client.h"
#include "game/pages/page_player.h"
#include "support/race_scope.h"
#include "support/records_service.h"

using testing::ElementsAre;

namespace
{
const T_ACCOUNT ACCOUNT = {"family", "open sesame"};

class cService
{
public:
    // A machine of its own, whose keys and online script lead to this service.
    void Equip(const cGameInstallation& installation, bool trusted = true) const
    {
        namespace fs             = std::filesystem;
        const fs::path resources = installation.Path() + "/System/Resources", built = fs::read_symlink(resources);
        fs::remove(resources);
        fs::create_directory(resources);
        for (const fs::directory_entry& entry : fs::directory_iterator(built))
            if (entry.path().filename() == "Auth")
                fs::copy(entry, resources / "Auth");
            else
                fs::create_symlink(entry, resources / entry.path().filename());
        if (trusted)
            m_server.EquipKeyFolder(resources / "Auth");
        installation.Write(resources / "Auth/Online.ini", "[SERVER]\nADRESS 127.0.0.1\nPORT " + std::to_string(m_server.Port()) + "\n");
    }

    // Since the last call, without their data and without the greetings.
    std::vector<std::string> TakeRequests()
    {
        const auto               exchanges = m_server.Exchanges();
        std::vector<std::string> requests;
        for (; m_taken < exchanges.size(); ++m_taken)
            if (const std::string& request = exchanges[m_taken].request; request != "GET_ADDRESS|GAME|")
                requests.push_back(request.substr(0, request.find('>')));
        return requests;
    }

    std::string LastClient() const { return m_server.Exchanges().back().client; }

    std::atomic<int> refusal = 0;
    std::string      refused = "UPLOAD";        // the beginning of those commands; while no request runs, the test's
    std::atomic<bool> isSilent = false;
    std::atomic<bool> isHeld = false;       // the answer to that command waits
    std::string       held = "DOWNLOAD_PROFILE";
    std::map<std::string, std::string> profiles, records;       // while no request runs, the test's

private:
    std::optional<std::string> Answer(const std::string& request)
    {
        const size_t             mark = request.find('>');
        const std::string        data = mark == std::string::npos ? "" : request.substr(mark + 1);
        std::vector<std::string> fields;
        std::istringstream       text(request.substr(0, mark));
        for (std::string field; std::getline(text, field, '|');)
            fields.push_back(field);
        const std::string& command = fields[0];
        const std::string  done    = "\1";

        if (isSilent)
            return std::nullopt;
        if (refusal != 0 && command.starts_with(refused))
            return std::string(1, static_cast<char>(refusal));
        if (command == "CREATE")
            return "\5" + m_server.MakeBundle(fields[1], fields[2]);
        if (command == "UPLOAD_PROFILE" || command == "UPLOAD_RECORDS")
            (command == "UPLOAD_PROFILE" ? profiles : records)[fields[1]] = data;
        if (command == held)
            isHeld.wait(true);
        if (command == "DOWNLOAD_PROFILE" || command == "DOWNLOAD_RECORDS")
            return done + (command == "DOWNLOAD_PROFILE" ? profiles : records)[fields[1]];
        if (command == "DOWNLOAD_WRECORDS")
            return done + records["world"];
        std::string names;
        for (const auto& profile : profiles)
            names += profile.first + "|";
        return done + (command == "GET_PROFILES_NAME" ? names : command.ends_with("RANKING") ? "3|Ann|70000|4|Bob|71000|" : "");
    }

    cRecordsService m_server{[this](const std::string& request) { return Answer(request); }};
    size_t          m_taken = 0;
};

T_RECORD_ENTRY* DriveLap(const char* player, uint32_t time)
{
    return Game_StoreLapRecord({"Ridge", player, "Anvil", {.raceTime = time}});
}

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
        Fill(TEXT_NAME, ACCOUNT.name + " ");
        for (const std::string& typed : {std::string("misspelt"), ACCOUNT.password})       // replaced, since nobody sees its letters
            Fill(TEXT_PASSWORD, typed);
        Fill(TEXT_EMAIL, "ann@example.org");
        Choose({TEXT_CREATE_ACCOUNT, TEXT_SEND_PLAYERS});
        EXPECT_THAT(service.TakeRequests(),
                    ElementsAre("CREATE|family|open sesame|ann@example.org|", "GET_PROFILES_NAME|family|open sesame|",
                                "UPLOAD_PROFILE|Ann|family|open sesame|", "UPLOAD_RECORDS|Ann|family|open sesame|", "SCORE_RANKING|Ann|"));
        EXPECT_EQ(Game_ProfileClient()->places["Ann"], 3u);
        EXPECT_EQ(service.LastClient(), "family");
        EXPECT_THAT(first.Read(first.User(_SessionBase.userName, "Auth/Enc_Pass.txt")),
                    testing::AllOf(testing::Not(testing::IsEmpty()), testing::Not(testing::HasSubstr("sesame"))));

        game.Key(KEY_ESCAPE);
        for (const char* typed : {"a", "b"})        // the second before the service has answered the first
            Fill(TEXT_NAME, typed);
        std::vector<std::string> requests;
        EXPECT_TRUE(Eventually([&]
        {
            game.Pass();
            std::ranges::copy(service.TakeRequests(), std::back_inserter(requests));
            return Game_LocalPlayer()->flags & PLAYER_PROFILE_CURRENT;
        }));
        EXPECT_THAT(requests, ElementsAre("RENAME_PROFILE|Ann|family|open sesame|Anna|", "RENAME_PROFILE|Anna|family|open sesame|Annab|",
                                          "GET_PROFILES_NAME|family|open sesame|", "UPLOAD_PROFILE|Annab|family|open sesame|",
                                          "UPLOAD_RECORDS|Annab|family|open sesame|", "SCORE_RANKING|Annab|"))
            << "its copy there has the old name inside";
        for (const char* name : {"Bob", "Eve", "Joe", "Max"})
        {
            T_PLAYER* player = Game_CreateNewLocalPlayer(name, 4, 0);
            EXPECT_EQ(Game_UploadProfile(Game_ProfileClient(), player, ACCOUNT), PROFILE_DONE);
            EXPECT_EQ(Game_UploadRecords(Game_ProfileClient(), player, ACCOUNT), PROFILE_DONE);
        }
        EXPECT_EQ(service.TakeRequests().size(), 4u * 4);

        // The next start fetches whom this machine hasn't, and leaves the others as they are by now.
        Game_FindPlayer("Bob")->country = 5;
        GameOptions = {};
        game.CloseGame();
        game.OpenGame();
        ASSERT_TRUE(Eventually([&] { return game.Pass(), Game_FindPlayer("Ann") != nullptr; }));
        EXPECT_EQ(Game_FindPlayer("Bob")->country, 5);
        EXPECT_EQ(service.TakeRequests().size(), 1u + 2);
    }

    const cGameInstallation second;
    service.Equip(second);
    {
        cGameScope game(second);
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        game.CloseGame();
        game.OpenGame();
        service.isHeld = true;
        EXPECT_TRUE(Eventually([&] { return game.Pass(), !service.TakeRequests().empty(); }));
        game.Pass(3);       // the picture doesn't wait for the service
        service.isHeld = false;
        service.isHeld.notify_one();
        ASSERT_TRUE(Eventually([&] { return game.Pass(), Game_CountPlayers() > 1; }));
        EXPECT_EQ(Game_CountPlayers(), service.profiles.size());
        EXPECT_EQ(Game_FindPlayer("Default"), nullptr);
        EXPECT_EQ(std::pair(std::string(Game_LocalPlayer()->name), Game_LocalPlayer()->country),
                  std::pair(std::string("Ann"), uint16_t{3}));
        EXPECT_EQ(LapOf("Ann")->result.raceTime, 70000u);
        EXPECT_EQ(service.TakeRequests().size(), service.profiles.size() * 2);

        game.CloseGame();
        game.OpenGame();
        game.Pass(20);
    }
    {
        cGameScope game(second, "-STYLE 1 -PLAYERNAME Zoe");      // a venue's customer, who isn't the machine's own player
        game.Pass(20);
    }
    {
        cGameScope game(second);
        _SessionBase.locked = _ApplicationBase.locked = 1;
        Choose({PAGE_PLAYER});
        Fill(TEXT_NAME, "x");
        EXPECT_STREQ(Game_LocalPlayer()->name, "Annx");
        game.Pass(20);
    }
    EXPECT_THAT(service.TakeRequests(), testing::IsEmpty());
}

TEST(Profiles, TheOtherRequestsAndTheirRefusals)
{
    cService                service;
    const cGameInstallation installation;
    service.Equip(installation);
    cGameScope        game(installation);
    T_PROFILE_CLIENT* client = Game_ProfileClient();
    EXPECT_EQ(Game_UploadProfile(client, Game_LocalPlayer(), ACCOUNT), -60);
    T_PLAYER* ann = Game_CreateNewLocalPlayer("Ann", 4, 0);

    // The world's entries give way to the service's, but not to a damaged block.
    DriveLap("Zoe", 65000);
    const std::vector<uint8_t> block = Game_BuildRecordsBlock(nullptr, false);
    Game_RenameRecords("Zoe", "Gone");
    LapOf("Gone")->type      = RECORD_OF_WORLD;
    service.records["world"] = "damaged";
    EXPECT_EQ(Game_DownloadWorldRecords(client), PROFILE_DAMAGED_ANSWER);
    EXPECT_NE(LapOf("Gone"), nullptr);
    service.records["world"].assign(block.begin(), block.end());
    EXPECT_EQ(Game_DownloadWorldRecordsFor(client, "Ridge", 0, 10), PROFILE_DONE);
    EXPECT_TRUE(LapOf("Zoe") && !LapOf("Gone"));

    EXPECT_EQ(Game_GetRanking(client, ann, RANKING_TIMES, "Ridge", 2, 2), PROFILE_DONE);
    EXPECT_EQ(client->rankings[RANKING_TIMES].back().name, "Bob");
    Game_GetRanking(client, ann, RANKING_SCORES, "Ridge", 0, 5);
    Game_RenameProfile(client, "Ann", ACCOUNT, "Anna");
    Game_DeleteProfile(client, ann, ACCOUNT);
    EXPECT_EQ(Game_RenameProfile(client, "Ann", ACCOUNT, "A|B"), -53);
    EXPECT_EQ(Game_CreateAccount(client, {"me", "a>b"}, "me@example.org"), -53);
    EXPECT_THAT(service.TakeRequests(), ElementsAre("DOWNLOAD_WRECORDS|", "DOWNLOAD_WRECORDS|Ridge|0|10|", "TIME_RANKING|Ann|Ridge|2|2|",
                                                    "SCORE_RANKING|Ann|Ridge|0|5|", "RENAME_PROFILE|Ann|family|open sesame|Anna|",
                                                    "DELETE_PROFILE|Ann|family|open sesame|"));

    // Another player's form in answer to a request changes nobody.
    Game_UploadProfile(client, ann, ACCOUNT);
    service.profiles["Default"] = service.profiles["Ann"];
    EXPECT_EQ(Game_DownloadAllProfiles(client, ACCOUNT), PROFILE_DAMAGED_ANSWER);
    EXPECT_EQ(std::pair(Game_CountPlayers(), Game_LocalPlayer()), std::pair(1u, Game_FindPlayer("Ann")));

    // Nobody comes without his records, or no later start would fetch them.
    T_PLAYER* joe = Game_CreateNewLocalPlayer("Joe", 4, 0);
    Game_UploadProfile(client, joe, ACCOUNT);
    Game_SeatPlayer(Game_FindPlayer("Ann"), 0);
    Game_DeletePlayer(joe);
    service.profiles.erase("Default");
    service.refusal = -54;
    service.refused = "DOWNLOAD_RECORDS";
    EXPECT_EQ(Game_DownloadAllProfiles(client, ACCOUNT), -54);
    EXPECT_EQ(Game_FindPlayer("Joe"), nullptr);
    service.refusal = 0;
    service.refused = "UPLOAD";

    // Records that didn't arrive are sent again, also those that go by themselves after a race.
    const T_RECORD_ENTRY* lap = DriveLap("Ann", 70000);
    service.refusal           = -62;
    EXPECT_EQ(Game_UploadRecords(client, Game_LocalPlayer(), ACCOUNT), -62);
    EXPECT_EQ(std::pair(lap->type, _GameBase.menu.notice.load()), std::pair(uint16_t{RECORD_NEW}, 380u));
    Game_SetProfileAccount(client, ACCOUNT);
    _GameBase.race.uploadRecords(Game_LocalPlayer());
    EXPECT_TRUE(Eventually([&] { return game.Pass(), lap->type == RECORD_UPLOADED; }));
    EXPECT_TRUE(Eventually([&] { return game.Pass(), lap->type == RECORD_NEW; }));

    const std::map<int32_t, uint32_t> texts = {{-65, 0}, {-64, 379}, {-53, 396}, {-47, 395}, {-46, 0}, {0, 401}, {5, 388}, {7, 0}};
    for (const auto& [code, text] : texts)
        EXPECT_EQ(Game_GetErrorTextId(code), text) << code;
}

// Ann, whom the account has as she is.
class SentPlayer : public testing::Test
{
protected:
    SentPlayer()
    {
        Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
        Game_UploadProfile(Game_ProfileClient(), Game_LocalPlayer(), ACCOUNT);
        _GameBase.system.config.flags |= CONFIG_PROFILES_DOWNLOADED;
    }

    bool Arrives(const std::string& command)
    {
        const std::string request = command + "|Ann|family|open sesame|";
        return Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), request) > 0; });
    }

    cService                service;
    const cGameInstallation installation;
    cGameScope              game{(service.Equip(installation), installation), "-PLAYERNAME Ann"};
};

TEST_F(SentPlayer, AChangedPasswordReachesTheServiceFromTheMachineThatMadeTheAccount)
{
    Game_CreateAccount(Game_ProfileClient(), ACCOUNT, "ann@example.org");
    EXPECT_EQ(Game_UploadProfile(Game_ProfileClient(), Game_LocalPlayer(), {ACCOUNT.name, "changed"}), PROFILE_DONE);
    EXPECT_EQ(service.TakeRequests().back(), "UPLOAD_PROFILE|Ann|family|changed|");
}

TEST_F(SentPlayer, ANewPasswordIsKeptThoughAPlayerWasRefused)
{
    Choose({PAGE_PLAYER, PAGE_ACCOUNT});
    for (const auto& [refusal, password] : {std::pair{-59, "name taken"}, {-58, "no room"}, {-62, "misspelt"}})
    {
        service.refusal = refusal;
        Fill(TEXT_PASSWORD, password);
        ChooseAndAnswer(TEXT_SEND_PLAYERS, KEY_ENTER);
    }
    EXPECT_EQ(Game_ProfileClient()->kept.password, "no room");
}

TEST_F(SentPlayer, AFamilyOfFiveIsSentInOneGo)
{
    for (const char* name : {"Bob", "Eve", "Joe", "Max"})
        Game_CreateNewLocalPlayer(name, 4, 0);
    EXPECT_EQ(Game_UploadProfilesAndRecords(Game_ProfileClient(), ACCOUNT), PROFILE_DONE);
    EXPECT_EQ(service.profiles.size(), 5u);
}

TEST_F(SentPlayer, APlayerWhoIsDeletedFromTheAccountIsSentByNoLaterStart)
{
    Choose({PAGE_PLAYER, PAGE_ACCOUNT, TEXT_DELETE_PROFILE, "Yes"});
    EXPECT_EQ(service.TakeRequests().back(), "DELETE_PROFILE|Ann|family|open sesame|");
    Game_GivePlayerReward(Game_LocalPlayer(), "Gold");
    game.CloseGame();
    game.OpenGame();
    game.Pass(20);
    EXPECT_THAT(service.TakeRequests(), testing::IsEmpty());
}

TEST_F(SentPlayer, APlayerWhoIsDeletedFromTheAccountStaysDeletedThoughHeWasAboutToBeSent)
{
    T_PLAYER* ann = Game_LocalPlayer();
    Choose({PAGE_PLAYER, PAGE_ACCOUNT, TEXT_DELETE_PROFILE});
    GoToRow("Yes");
    _GameBase.race.uploadRecords(ann);
    game.Pass();
    const std::string career = "DOWNLOAD_PROFILE|Ann|family|open sesame|";
    EXPECT_TRUE(Eventually([&] { return std::ranges::count(service.TakeRequests(), career) > 0; }));
    game.Key(KEY_ENTER);
    EXPECT_TRUE(Arrives("DELETE_PROFILE"));
    _GameBase.race.uploadRecords(Game_CreateNewLocalPlayer("Bob", 4, 0));       // whose turn comes after hers
    std::vector<std::string> requests;
    EXPECT_TRUE(Eventually([&]
    {
        game.Pass();
        std::ranges::move(service.TakeRequests(), std::back_inserter(requests));
        return std::ranges::count(requests, "UPLOAD_PROFILE|Bob|family|open sesame|") > 0;
    }));
    EXPECT_THAT(requests, testing::Each(testing::Not(testing::HasSubstr("Ann"))));
}

TEST_F(SentPlayer, ARecordThatIsStoredWhileThePlayerIsBeingSentIsSentAtTheNextStart)
{
    T_PLAYER* ann = Game_LocalPlayer();
    _GameBase.race.uploadRecords(ann);
    EXPECT_TRUE(Eventually([&] { return game.Pass(), ann->flags & PLAYER_PROFILE_CURRENT; }));
    service.TakeRequests();
    service.held   = "UPLOAD_RECORDS";
    service.isHeld = true;
    _GameBase.race.uploadRecords(ann);
    EXPECT_TRUE(Arrives("UPLOAD_PROFILE"));
    DriveLap("Ann", 70000);
    Game_ProfileClient()->places.clear();
    service.isHeld = false;
    service.isHeld.notify_one();
    EXPECT_TRUE(Eventually([&] { return game.Pass(), Game_ProfileClient()->places.contains("Ann"); }));
    EXPECT_EQ(std::pair(LapOf("Ann")->type, ann->flags & PLAYER_PROFILE_CURRENT), std::pair(uint16_t{RECORD_NEW}, 0u));
}

TEST_F(SentPlayer, IsFetchedWithoutLosingWhatHeHasHere)
{
    T_PLAYER* ann = Game_LocalPlayer();
    Game_UploadProfile(Game_ProfileClient(), ann, ACCOUNT);
    EXPECT_FALSE(ann->flags & PLAYER_PROFILE_CURRENT) << "a line that breaks now would leave his records here for good";
    Game_UploadRecords(Game_ProfileClient(), ann, ACCOUNT);
    ann->country = 7;
    for (const bool isSent : {true, false})
    {
        if (!isSent)
            ann->flags &= ~PLAYER_PROFILE_CURRENT;      // as after a race without a connection
        EXPECT_EQ(Game_DownloadAllProfiles(Game_ProfileClient(), ACCOUNT), 1);
        EXPECT_EQ((ann->flags & PLAYER_PROFILE_CURRENT) != 0, isSent);
    }
    EXPECT_EQ(std::pair(Game_FindPlayer("Ann"), ann->country), std::pair(ann, uint16_t{7}));
}

TEST_F(SentPlayer, WhatAnotherMachineHasAddedToACareerSurvivesTheNextRaceHere)
{
    T_PLAYER* ann = Game_LocalPlayer();
    ann->categoryConfig->racesEntered = 8;
    Game_GivePlayerReward(ann, "Gold");
    Game_UploadProfile(Game_ProfileClient(), ann, ACCOUNT);
    const std::string elsewhere = service.profiles["Ann"];

    for (const bool isAsked : {true, false})
    {
        service.TakeRequests();
        ann->categoryConfig->racesEntered = 6;
        Game_EmptyRewardSet(&ann->rewards);
        isAsked ? Game_UploadProfile(Game_ProfileClient(), ann, ACCOUNT) : (_GameBase.race.uploadRecords(ann), 0);
        EXPECT_TRUE(Arrives("UPLOAD_PROFILE"));
        EXPECT_EQ(ann->categoryConfig->racesEntered, 8u);
        EXPECT_EQ(service.profiles["Ann"].size(), elsewhere.size());
    }
}

TEST_F(SentPlayer, ARaceAddsToTheRacesOfAnotherMachine)
{
    T_PLAYER* ann = Game_LocalPlayer();
    ann->categoryConfig->racesEntered = 1;
    Game_UploadProfile(Game_ProfileClient(), ann, ACCOUNT);

    ann->categoryConfig->racesEntered = 0;
    cRaceScope::Launch({.opponents = 1});
    EXPECT_TRUE(Eventually([&] { return game.Pass(), ann->categoryConfig->racesEntered == 1; }));
    cRaceScope::Finish(cRaceScope::Truck(), 160000);
    Game_SaveGameConfig();      // as the results do, before the service could answer
    EXPECT_EQ(ann->categoryConfig->racesEntered, 2u);
}

TEST_F(SentPlayer, ANewNameFollowsAPlayerWhoIsBeingSent)
{
    T_PLAYER* bob = Game_CreateNewLocalPlayer("Bob", 4, 0);
    _GameBase.race.uploadRecords(bob);
    const auto isAsked = [&](const std::string& request)
    {
        return Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), request) > 0; });
    };
    EXPECT_TRUE(isAsked("UPLOAD_PROFILE|Bob|family|open sesame|"));
    Game_RenamePlayerEverywhere(bob, "Bobby", false);
    EXPECT_TRUE(isAsked("RENAME_PROFILE|Bob|family|open sesame|Bobby|"));
}

TEST_F(SentPlayer, APlayerWhoQuitsBeforeTheServiceAnswersIsSentAtTheNextStart)
{
    service.isSilent = true;
    _GameBase.race.uploadRecords(Game_LocalPlayer());
    game.Pass();
    game.CloseGame();
    service.isSilent = false;
    service.TakeRequests();
    game.OpenGame();
    const std::string SENT = "UPLOAD_PROFILE|Ann|family|open sesame|";
    EXPECT_TRUE(Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), SENT) > 0; }));
}

TEST_F(SentPlayer, ALapRecordOfARaceThatWasLeftIsSentAtTheNextStart)
{
    cRaceScope::Launch({.mode = GAME_MODE_TIME_TRIAL, .laps = 3});
    EXPECT_TRUE(Eventually([&] { return game.Pass(), Game_ProfileClient()->places.contains("Ann"); }));     // the run's own exchange
    cRaceScope::Truck()->race.mOnLap = 1;
    cRaceScope::FinishLap(cRaceScope::Truck(), 70000);
    game.CloseGame();
    service.TakeRequests();
    game.OpenGame();
    const std::string SENT = "UPLOAD_RECORDS|Ann|family|open sesame|";
    EXPECT_TRUE(Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), SENT) > 0; }));
}

TEST(Profiles, NobodyNewTakesTheCareerOfANamesakeInTheAccount)
{
    cService                service;
    const cGameInstallation installation;
    service.profiles["Ann"] = "a newer game's";
    service.Equip(installation);
    cGameScope game(installation, "-PLAYERNAME Ann");
    Game_SetProfileAccount(Game_ProfileClient(), ACCOUNT);
    game.CloseGame();
    game.OpenGame();
    const std::string FETCHED = "DOWNLOAD_PROFILE|Ann|family|open sesame|";
    for (const char* reason : {"to have her here", "before she is sent"})
        EXPECT_TRUE(Eventually([&] { return game.Pass(), std::ranges::count(service.TakeRequests(), FETCHED) > 0; })) << reason;
    EXPECT_EQ(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED, 0u) << "the next start asks again";

    // Another machine has sent a Bob since this one last fetched.
    service.profiles["Bob"] = "his career";
    for (const char* name : {"Bob", "Eve"})
        Game_UploadProfile(Game_ProfileClient(), Game_CreateNewLocalPlayer(name, 4, 0), ACCOUNT);
    EXPECT_EQ(service.profiles["Ann"], "a newer game's");
    EXPECT_EQ(service.profiles["Bob"], "his career");
    EXPECT_GT(service.profiles["Eve"].size(), 0u);
    EXPECT_EQ(Game_UploadProfilesAndRecords(Game_ProfileClient(), ACCOUNT), PROFILE_DAMAGED_ANSWER) << "though Eve, the last, has arrived";
}

TEST(Profiles, WithoutTheServiceTheGameStartsAtOnceAndAsksAgainNextTime)
{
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
        Choose({PAGE_RECORDS});
        EXPECT_EQ(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED, 0u);
        if (isTrusted)
            continue;
        Choose({TEXT_WORLD_RECORDS});
        EXPECT_EQ(_GameBase.menu.notice, Game_GetErrorTextId(PROFILE_NO_CONNECTION));
    }
}
