// The two seats behind a library: one against a server of our own, the other against a fake that writes down its calls.
#include "motion_client/server.h"
#include "vehicles/seat/fakes/motion_platform.h"
#include "vehicles/seat/seat_scene.h"

using testing::ElementsAre;

// Plays SeatScene's frozen truck to two seats and compares, word by word, what reaches the other
// side. One seat's messages are read back from a cMotionServer, the other's from the calls and
// posted events that a fake keeps in its log. Console output goes through a pipe into logged,
// where the tests look for the reason of a failed opening. A seat is opened before Begin, and the
// list of its calls is complete only once it has been released.
class LibrarySeat : public SeatScene
{
protected:
    LibrarySeat()
    {
        std::filesystem::create_directory("runtime");
        std::filesystem::permissions("runtime", std::filesystem::perms::owner_all);
        setenv("XDG_RUNTIME_DIR", std::filesystem::absolute("runtime").c_str(), 1);
        logged.clear();
        SetPrintfPipe([](const char* line) { logged += line; });
    }
    // Runs before ~SeatScene, so whatever the release of the seat prints there no longer reaches
    // logged.
    ~LibrarySeat() override { SetPrintfPipe(nullptr); }

    static inline std::string logged;
};

TEST_F(LibrarySeat, SarvokGetsAccelerationsAndAxesWithYUp)
{
    EXPECT_FALSE(CreateMotionSeat(SEAT_SARVOK, nullptr)->Init("Trucks", 0, "", 0));
    EXPECT_THAT(logged, testing::HasSubstr("Sarvok : no connect."));

    cMotionServer server;
    ASSERT_TRUE(MotionSeat->Init("Trucks", 0, "", 0));
    Frame();
    Begin();
    Frame();
    DynamicsWorld->flags |= DYN_PAUSED;
    Frame();

    // The frame before Begin reports a truck at rest, the one after it the whole motion; one
    // message ahead of them carries no frame.
    const size_t introduction = 1;
    const auto   messages     = server.Take(introduction + 2);
    ASSERT_EQ(messages.size(), introduction + 2);
    const auto data = [&](size_t frame) { return std::span(messages[introduction + frame]).first(52); };
    ExpectWords(data(0), {0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, -1.0, 1.0, 0.0, 0.0}, 4);
    // Acceleration {1, -2, 3} arrives as -1, 3 - 1.75 and -3: z goes second, and y third after its
    // boost of 1.5. Angular acceleration {0.4, 0.5, 0.6} changes places likewise, to -0.4, 0.6,
    // 0.5.
    ExpectWords(data(1), {-1.0, 3 - 1.75, -3.0, -0.4, 0.6, 0.5, 0.0, 0.0, -1.0, std::cos(0.1), std::sin(0.1), 0.0}, 4);
    // The server is a local and dies before the fixture does, so the seat lets go of it here.
    ReleaseMotionSeat();
}

class DBoxSeat : public LibrarySeat, protected T_FAKE_MOTION_PLATFORM
{
protected:
    // The registered fields of an event follow each other without a gap, and fill what was posted.
    void ExpectFieldsToCover(uint32_t event)
    {
        uint32_t offset = 0;
        for (const T_MOTION_FIELD& field : log.fields[event])
        {
            EXPECT_EQ(field.offset, offset);
            offset += field.type == MOTION_FIELD_FLOAT_3 ? 12 : field.type == MOTION_FIELD_INT || field.type == MOTION_FIELD_FLOAT ? 4 : 16;
        }
        EXPECT_EQ(offset, log.posted[event].size());
    }
};

TEST_F(DBoxSeat, IsToldOfARaceFromBeginningToEnd)
{
    ASSERT_TRUE(Open(digest));
    settings.gains[MOTION_GAIN_MASTER] = -3;
    settings.gains[7]                  = 5;
    Begin();
    Frame();
    SendMotionSeatEvent(truck, SEAT_EVENT_ENGINE_STOP);         // no race runs yet
    GameLink.flags |= GAME_FEEDBACK;
    SendMotionSeatEvent(truck, SEAT_EVENT_ENGINE_START);
    GameLink.localPlayer = reinterpret_cast<T_PLAYER*>(this);   // who sits here drives another truck
    SendMotionSeatEvent(truck, SEAT_EVENT_ENGINE_START);
    GameLink.localPlayer = nullptr;
    MotionSeat->FadeOut();
    ReleaseMotionSeat();

    EXPECT_THAT(log.calls, ElementsAre("initialize Quaddle 1001 key-of-maker", "register 1000 1", "register 1001 2", "register 2000 3",
                                       "register 2001 4", "register 2002 5", "register 2003 6", "register 2004 7", "open", "reset",
                                       "post 1000", "start", "post 1001", "post 2000", "stop", "close", "terminate"));
    // The gains fill words 8 to 15, so -3 comes first and gain 7 last.
    ExpectWords(log.posted[1000], {2500, 2075, 600, double(EngineMaxValue(&truck->motor)), 0.2, 0.2, 0.2, 0.2,
                                   -3.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 5.0, -90.0});
    // Compressions of -2000 and 0.3 arrive as 0 and 0.2, the ends of the travel.
    ExpectWords(log.posted[1001], {1800, 900.0, 0, 0.0, 0.05, 0.1, 0.2, 1.0, 3.0, 3.0, 1.0, 0.5, 20.0, 0.0, 0.0, -0.1,
                                   -0.4, 0.6, -0.5, -0.1, 0.0, -0.2, 0, 0, 0, 0, 0, 0, 0, 0, 0.0, 0.0, 0.0, 0.0, 1.0, 1.0, 1.0, 1.0});
    ExpectFieldsToCover(1000);
    ExpectFieldsToCover(1001);
    EXPECT_THAT(logged, testing::Not(testing::HasSubstr("key-of-maker")));
}

TEST_F(DBoxSeat, SaysWhyItDoesNotOpen)
{
    const struct { std::string digest; bool hasPlatform; int32_t openResult; const char* message; const char* lastCall; } cases[] = {
        {"", true, 0, "D-Box : LoadLibrary failed.", ""},
        {std::string(64, '0'), true, 0, "D-Box : LoadLibrary failed.", ""},
        {digest, false, 0, "D-Box : Initialize did not find an appropriate IEventHandler.", ""},
        {digest, true, -2, "D-Box : Error when calling a method that requires Initialize.", "terminate"},
    };
    for (const auto& row : cases)
    {
        // The empty first call keeps back() valid when the seat never gets as far as the platform.
        log = {.calls = {""}, .hasPlatform = row.hasPlatform, .openResult = row.openResult};
        logged.clear();
        EXPECT_FALSE(Open(row.digest.c_str()));
        // A race on a seat that did not open must add no call, or the last one would differ.
        Begin();
        Frame();
        EXPECT_THAT(logged, testing::HasSubstr(row.message));
        EXPECT_EQ(log.calls.back(), row.lastCall);
    }
}
