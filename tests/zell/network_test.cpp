// Zell's lobby beside machines that say what the test tells them to.
#include <unistd.h>

#include <cstring>

#include "host/threads/clock.h"
#include "online/network_table.h"
#include "support/tool_desk.h"
#include "tools/net_session/net_session.h"
#include "vehicles/car.h"

namespace
{
constexpr uint32_t HOME = 4096;
// The first word of a message is its kind. In a RECORD the second word is the number of the part,
// from 0 to 3.
constexpr uint32_t ASK = 0, RECORD = 1, READY = 2, START_POSITION = 3, START = 4, CAR_STATE = 5;
constexpr size_t   RIDE_HEIGHT = 48;        // byte of part 2

using T_BYTES = std::vector<uint8_t>;

T_BYTES Words(std::initializer_list<uint32_t> words)
{
    cRecordWriter message;
    for (const uint32_t word : words)
        message.Write(word);
    return {message.Data(), message.Data() + message.Size()};
}

// The message is taken by value, so the recorded parts stay unchanged and can be altered again.
// The four bytes from offset on must lie inside the message, as nothing checks it here.
T_BYTES With(T_BYTES message, size_t offset, uint32_t value)
{
    memcpy(message.data() + offset, &value, sizeof(value));
    return message;
}

T_BYTES Cut(T_BYTES message, size_t size)
{
    message.resize(size);
    return message;
}

// Builds part 1 of a player's record: four words of header, 16 bytes in all, then name, category,
// an empty text and the truck. The order of the texts is the format, so it must not change.
T_BYTES NameAndTruck(const char* name, const char* truck, const char* category = "")
{
    cRecordWriter message;
    for (const uint32_t word : {RECORD, 1u, 0u, 0u})
        message.Write(word);
    for (const char* text : {name, category, "", truck})
        message.Text(text);
    return {message.Data(), message.Data() + message.Size()};
}

// Zell on its network page, and one more machine in the lobby.
class cLobbyTable
{
public:
    cLobbyTable() : installation("zell"), desk(installation)
    {
        desk.Start("Zell");
        Choose({PAGE_NETWORK, NET_CONNECTION_NAME});
        other.InitialiseConnection();
        // The hook keeps this, so the table has to stay where it was built. Only messages are
        // stored; other events of the session are passed over.
        other.SetNetMessageHook([this](const T_NET_EVENT& event)
        {
            if (event.kind == NET_MESSAGE)
                heard.emplace_back(event.data.begin(), event.data.end());
        });
    }

    // Runs both machines in turn, one pass each, until the condition holds or a minute of real
    // time is over. The condition is evaluated once per round and once more at the end, so it must
    // bear repeated calls. With isSilent set, only Zell goes on and the other machine seems dead.
    template <class Condition>
    bool Until(const Condition& condition)
    {
        constexpr uint32_t DEADLINE = 60'000;       // milliseconds
        for (const uint32_t start = GetHostMilliseconds(); !condition() && GetHostMilliseconds() - start < DEADLINE; desk.Pass())
            if (!isSilent)
                other.Pump();
        return condition();
    }

    // Zell hosts and the other machine joins. The list is searched for a name that ends with mark,
    // which is unique to this process, so sessions of tests running beside it aren't picked.
    void HostAndAdmit()
    {
        Choose({"New session name"});
        desk.Type(mark.c_str());
        desk.Key(KEY_ENTER);
        Choose({"Create!"});
        other.EnumNetworkSessions(true);
        const auto found = [this]
        {
            return std::ranges::find_if(other.FoundSessions(), [this](const auto& session) { return session.name.ends_with(mark); });
        };
        ASSERT_TRUE(Until([&] { return found() != other.FoundSessions().end(); }));
        // The session is copied first, so that the argument doesn't refer into the list that other
        // itself keeps.
        other.JoinNetworkSession("Guest", T_FOUND_SESSION(*found()));
        ASSERT_TRUE(Until([&] { return other.Players().size() == 2; }));
    }

    // The other machine hosts and Zell picks its row. This returns before the join is answered, so
    // callers wait for the row or box that shows the outcome.
    void Join()
    {
        other.NewNetworkSession("Host", mark, true);
        ASSERT_TRUE(Until([this] { return HasRow(mark); }));
        Choose({mark});
    }

    // Sends as the other machine and waits until the message has come back to it. The two further
    // passes give Zell time to act, so a check right after this sees the effect.
    void Say(const T_BYTES& message)
    {
        other.SendNetworkMessage(message.data(), message.size());
        EXPECT_TRUE(Until([&] { return std::ranges::count(heard, message) > 0; }));
        desk.Pass(2);
    }

    static bool HasRow(const std::string& label)
    {
        return std::ranges::count(FrontPage().Rows(), label, [](const cPageRow& row) { return row.Label(); }) > 0;
    }

    // The desk is built from the installation, so it must be declared after it.
    const cToolInstallation installation;
    cToolDesk               desk;
    const std::string       mark = "Game " + std::to_string(getpid());       // other tests have sessions too
    cNetSession             other;
    std::vector<T_BYTES>    heard;
    bool                    isSilent = false;
};

// Reads the lower end of the first wheel's travel. A smaller value means the wheel reaches further
// down and the truck stands higher.
float WheelHeight(const T_PLAYER* player)
{
    return player->car->chassis.suspensions[0].lowTravel;
}
}

TEST(ZellNetwork, OnlyWholeAndHonestMessagesStartTheRaceAndTuneAGuestsTruck)
{
    cLobbyTable table;
    table.HostAndAdmit();
    const uint32_t zell = 1, guest = table.other.GetLocalNetID();
    const auto     isRacing = [] { return HasGameFlag(GAME_NETWORK); };

    // What Zell tells of its own player has the sizes that its peers expect.
    table.Say(Words({ASK, 0, zell, 0}));
    // Five messages are the question itself, which comes back to its sender, and the four parts of
    // the answer. That is why parts starts at the second entry.
    ASSERT_TRUE(table.Until([&] { return table.heard.size() == 5; }));
    const std::vector<T_BYTES> parts(table.heard.begin() + 1, table.heard.end());
    const std::string          truck = TextOf(Game_LocalPlayer()->categoryConfig->car), skin = TextOf(Game_LocalPlayer()->objConfig->skin);
    EXPECT_EQ(std::tuple(parts[0].size(), parts[2].size(), parts[3].size()), std::tuple(356u, 104 + skin.size() + 1, 164u));

    Step(TEXT_LAPS, -3);
    // Start is chosen before the guest's record is complete, so from here on only the missing
    // record holds the race back.
    Choose({TEXT_START});
    // 200 is still accepted as a ride height, while 201 is among the refused messages below.
    const T_BYTES tuned = With(parts[2], RIDE_HEIGHT, 200);
    // Each of these must leave the race unstarted. Among them are messages cut short, a START sent
    // by a guest, an unknown kind, a NaN (0x7FC00000) in a car state, a fifth part of a record,
    // and values just or far out of range.
    for (const T_BYTES& forged : {Cut(Words({READY, 0, 0, 0}), 4), Words({START, 0, 0, 0}), Words({START_POSITION, 99, 0, 0}),
                                  Words({CAR_STATE, 0, zell, 0, 0x7FC00000, 0, 0}), Words({99, 0, 0, 0}), Words({READY, 0, 0, 0}),
                                  Cut(parts[0], 300), Words({RECORD, 4, 0, 0}), With(NameAndTruck("Guest", truck.c_str()), 16, 0xFFFFFFFF),
                                  With(tuned, RIDE_HEIGHT, 201), With(tuned, 96, 4000), With(parts[3], 154, 0xFFFF)})
        table.Say(forged);
    EXPECT_FALSE(isRacing());

    for (const T_BYTES& part : {parts[0], NameAndTruck("Guest", truck.c_str()), tuned})
        table.Say(part);
    EXPECT_FALSE(isRacing());
    // Three good parts weren't enough, and this fourth one completes the record. The race may
    // begin at once, so the wait is for the race and not for the message to return.
    table.other.SendNetworkMessage(parts[3].data(), parts[3].size());
    ASSERT_TRUE(table.Until(isRacing));
    // Zell must have asked the guest for his record exactly once, in spite of all the refused
    // messages.
    EXPECT_EQ(std::ranges::count(table.heard, Words({ASK, 0, guest, 0})), 1);

    // The guest comes to the race, which is full then.
    cRemote racer("Guest", 2);
    racer.JoinWith(truck.c_str(), skin.c_str());
    // The racer is a second session that needs its own time, so it is moved on by one frame
    // whenever the condition is evaluated.
    const auto until = [&](const auto& condition)
    {
        return table.Until([&]
        {
            racer.session.Manage(FRAME_PERIOD);
            return condition();
        });
    };
    ASSERT_TRUE(until([&] { return racer.IsIn() && racer.Player(); }));
    racer.Send(NET_EVENT_PLAYER_READY, {0});
    ASSERT_TRUE(until([] { return GameLink.stage == STAGE_RACE; }));
    EXPECT_EQ(GameLink.laps, 1u);
    // One unit of ride height is 0.001, counted from 100: 200 puts the wheels 0.1 lower than on
    // Zell's truck, and 0 further down puts them 0.1 higher.
    EXPECT_NEAR(WheelHeight(racer.Player()), WheelHeight(Game_LocalPlayer()) - 0.1f, 1e-5f);
    cGameScope::Drive(120);
    EXPECT_TRUE(racer.Player()->car->chassis.contacts[0].triangle) << "a raised truck hangs in the air";

    // The guest changes his truck in the pause, and so does Zell's player.
    table.Say(With(tuned, RIDE_HEIGHT, 0));
    EXPECT_NEAR(WheelHeight(racer.Player()), WheelHeight(Game_LocalPlayer()) + 0.1f, 1e-5f);
    // Clearing the list makes the count below cover only what the change in the pause sends.
    table.heard.clear();
    cGameScope::Key(KEY_ESCAPE);
    Step("Page", 3);
    Step("Ride height", -1);
    // The message must equal the first part 2 in all but the ride height, and be sent once.
    EXPECT_TRUE(table.Until([&] { return std::ranges::count(table.heard, With(parts[2], RIDE_HEIGHT, 96)) == 1; }));
    cGameScope::Key(KEY_ESCAPE);

    cGameScope::Key(GAME_KEY_LEAVE);
    EXPECT_EQ(Game_CurrentPageId(), HOME);
    EXPECT_FALSE(Game_WantsDirectStart());
}

TEST(ZellNetwork, AFailedJoinLeadsBackToTheSessionsAndALostHostIsSucceeded)
{
    cLobbyTable table;
    table.Join();
    // The host stops answering, so the join has to fail by itself and show a box.
    table.isSilent = true;
    ASSERT_TRUE(table.Until([] { return _GameBase.menu.box != nullptr; }));
    table.desk.Key(KEY_ESCAPE);
    table.isSilent = false;
    EXPECT_TRUE(table.Until([&] { return table.HasRow(table.mark); }));
    EXPECT_TRUE(table.HasRow("Create!"));

    Choose({table.mark});
    ASSERT_TRUE(table.Until([&] { return table.HasRow(Game_Text(TEXT_START)); }));
    EXPECT_FALSE(table.HasRow(Game_Text(TEXT_LAPS))) << "only the host sets the rules";
    // When the host goes, Zell takes over the session. The row for laps, which only a host has, is
    // the sign of it.
    table.other.TerminateNetworkSession();
    EXPECT_TRUE(table.Until([&] { return table.HasRow(Game_Text(TEXT_LAPS)); }));
}

TEST(ZellNetwork, AGuestComesWithHisTruckToTheHostsCategoryWhichHasNoTraffic)
{
    cLobbyTable table;
    table.Join();
    ASSERT_TRUE(table.Until([&] { return table.HasRow(Game_Text(TEXT_START)); }));
    Step("Page", 1);
    Step(PAGE_TRUCK, 1);
    Step("Page", -1);
    const T_CATEGORY* const category = Game_FindCategory(2);
    // The host's category must differ from the current one, or the test wouldn't show a change.
    ASSERT_NE(category, _GameBase.system.script.category);

    Choose({TEXT_START});
    table.Say(NameAndTruck("Host", "Anvil", category->name));
    MainLoop.running = 0;       // his machine looks for no race
    // Four words of four bytes make 16. The temporary lives until the end of this statement, long
    // enough for the call.
    table.other.SendNetworkMessage(Words({START, 0, 0, 0}).data(), 16);
    ASSERT_TRUE(table.Until([] { return Game_CurrentPageId() == HOME; }));
    EXPECT_EQ(category->trafficCount, 0u);
    // The truck chosen on the truck page must be entered for the host's category too, not just for
    // the one Zell had before.
    EXPECT_STREQ(TextOf(Game_FindPlayerCategoryConfig(Game_LocalPlayer(), category->id)->car), "Badger");
}

// A demonstration takes the place of the home page, and a session doesn't outlive it.
TEST(ZellNetwork, ADemonstrationWaitsForWhoIsInASessionOrJustCameBack)
{
    constexpr uint32_t MINUTE = 60'000'000;

    cLobbyTable table;
    table.HostAndAdmit();
    table.desk.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), HOME);
    // Moving the start of the watch back makes a minute seem to have passed without waiting for
    // it.
    _GameBase.level.attractWatch.start -= MINUTE;
    // Escape led home but kept the session, and that alone must hold the demonstration back.
    table.desk.Pass(2);
    ASSERT_FALSE(Game_IsLevelLoaded());

    Choose({PAGE_RACE});        // which leaves the session
    table.desk.Key(KEY_ESCAPE);
    _GameBase.level.attractWatch.start -= MINUTE;
    // Becoming active again must restart the watch, so the minute taken off above no longer
    // counts. The same step without it, further down, does load the level.
    ISetActiveWindow(_GameBase.system.window);      // from the task bar, while the page wasn't drawn
    table.desk.Pass();
    ASSERT_FALSE(Game_IsLevelLoaded());

    _GameBase.level.attractWatch.start -= MINUTE;
    table.desk.Pass();
    EXPECT_TRUE(Game_IsLevelLoaded());
}

TEST(ZellNetwork, WithoutANetworkThePageSaysSo)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    // The network is closed after the start but before the page is opened, so the page itself has
    // to notice. The connection row must then be absent.
    UDPSession.Close();
    Choose({PAGE_NETWORK});
    EXPECT_FALSE(cLobbyTable::HasRow(NET_CONNECTION_NAME));
    desk.Picture("zell network error");
}
