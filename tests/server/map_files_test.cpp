/*
 * Checks the mapped files that hold users and profiles, from their bytes on disk up to a whole
 * server's start. The first test compares both files byte by byte after a few calls, the second
 * fills one users file through two objects at once, and the third starts a server over empty,
 * missized and half-written files. Order matters in the last one, since each start finds what the
 * one before it left.
 */
#include <sys/resource.h>

#include "server/context.h"
#include "server/master_browser/lobby.h"

using namespace std::string_literals;

static const T_USER_CLAIM ANN = {DigestOf("Ann"), {0x01020304, 0x0506}, {0x0A0B0C0D, 0x0E0F}};

static std::string BytesOf(const T_SHA1& digest)
{
    return {reinterpret_cast<const char*>(&digest), sizeof(digest)};
}

// Other programs read these files.
TEST(MapFiles, HaveTheirLayout)
{
    const cServerFolder       folder;
    const cSteppedServerClock clock;
    cUsersMapFile             users(2);
    cProfilesMapFile          profiles(2);
    ASSERT_TRUE(users.Create() && users.Open() && profiles.Create() && profiles.Open());
    // A free record carries the name "na" or its digest, so looking that up must find nothing
    // although the file holds it.
    EXPECT_EQ(users.FindUser({DigestOf("na")}), NO_RECORD);
    EXPECT_EQ(profiles.FindProfileByName("na"), NO_RECORD);

    users.AddUser(7, ANN);      // at the clock's 0, which must not make it free
    clock.Step(0x1122);
    // The refused claim leaves the record as it was: 0x1122 turns up below in the profile but
    // nowhere in the user's 44 bytes.
    EXPECT_FALSE(users.ValidateUser(0, {ANN.digest}));
    profiles.RefreshProfile(profiles.AddProfile("Ann", {1, 2, 3, 4}), 7);

    const auto zeros = [](size_t count) { return std::string(count, 0); };
    EXPECT_EQ(folder.Read("users"), BytesOf(ANN.digest) + "\7\0\0\0\4\3\2\1\x0D\x0C\x0B\x0A\6\5\x0F\x0E\1\0\0\0\1\0\0\0"s +
                                        BytesOf(DigestOf("na")) + zeros(24));
    EXPECT_EQ(folder.Read("profiles"), "Ann" + zeros(125) + "\7\0\0\0\1\0\0\0\2\0\0\0\3\0\0\0\4\0\0\0"s + zeros(2308) + "\x22\x11\0\0"s +
                                           "na" + zeros(126) + "\xFF\xFF\xFF\xFF" + zeros(2328));
}

TEST(MapFiles, AreSharedBetweenPrograms)
{
    constexpr int32_t EACH = 300;

    const cServerFolder folder;
    cUsersMapFile       first(2 * EACH), second(2 * EACH);
    ASSERT_TRUE(first.Create() && first.Open() && second.Open());
    const auto add = [](cUsersMapFile* users, uint32_t kind)
    {
        for (uint32_t i = 0; i < EACH; ++i)
            users->AddUser(0, {{{kind, i}}});
    };

    // The lock is the system's, of which a checker of threads knows nothing: each object has a mapping of its own.
    std::thread other(add, &second, 2);
    add(&first, 1);
    other.join();
    for (uint32_t i = 0; i < EACH; ++i)
        ASSERT_TRUE(first.FindUser({{{2, i}}}) != NO_RECORD && second.FindUser({{{1, i}}}) != NO_RECORD) << i;
    // The 600 adds filled all 600 records. Had both writers ever taken the same one, a user would
    // be missing above and this add would still find room.
    EXPECT_EQ(first.AddUser(0, ANN), NO_RECORD);
}

TEST(MapFiles, OnlyAMissingOrEmptyOneIsMadeAnew)
{
    const cServerFolder folder;
    cMasterBrowser      server;
    cLobby              lobby(server, {}, 4);
    folder.Write("users", "");
    folder.Write("profiles", "of another size");
    EXPECT_FALSE(server.Init(5556, &lobby));
    EXPECT_EQ(folder.Read("users").size(), 4 * 44u);
    EXPECT_EQ(folder.Read("profiles"), "of another size");
    EXPECT_THAT(folder.Log(), AllOf(HasSubstr("Could not open UsProfilers Map File"), Not(HasSubstr("Init OK"))));

    // A disk that fills up half way leaves no file that the next start would refuse.
    std::filesystem::remove(folder.path / "profiles");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Four profiles of 2460 bytes need 9840, so a limit of 5000 cuts the writing off half way.
    // SIGXFSZ has to be ignored, or going over the limit would kill the test.
    const rlimit tight = {5000, usual.rlim_max};
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tight);
    const bool started = server.Init(5556, &lobby);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_FALSE(started);
    EXPECT_THAT(folder.Log(), ContainsRegex("Could not create Profiles Map File of 0 MB: [0-9]+ MB are free"));
    EXPECT_TRUE(server.Init(5556, &lobby));
    server.Stop();
}
