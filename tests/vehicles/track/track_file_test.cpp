// The track file keeps what was tuned, and a bad one changes nothing.
#include <gmock/gmock.h>

#include "support/exec_scope.h"
#include "support/made_tracks.h"
#include "support/own_installation.h"
#include "vehicles/track/track_file.h"

namespace
{
// Puts a track file together byte by byte. The calls return the object, so they can be chained in
// the order of the file.
struct T_FILE_BYTES : std::string
{
    // The type of an argument decides its width in the file: 2u takes four bytes, uint16_t{0} two.
    // The fold appends from left to right.
    template <class... T>
    T_FILE_BYTES& Add(T... values)
    {
        (append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
        return *this;
    }

    T_FILE_BYTES& Zeros(size_t count) { return append(count, 0), *this; }
    // The length goes before the characters and no terminator follows; where a version has another
    // byte after the name, the caller adds it with Zeros(1).
    T_FILE_BYTES& Name(const std::string& name) { return Add(static_cast<uint32_t>(name.size())).append(name), *this; }
    // Two 16-bit numbers and five floats make 24 bytes, the size the tests give for a turn's
    // record. The speeds are 11 and 222, easy to tell from built ones.
    T_FILE_BYTES& Config(float madness) { return Add(uint16_t{0}, uint16_t{SECTION_SLOPE}, 11.0f, 222.0f, 1.0f, madness, 33.0f); }
};

struct TrackFile : testing::Test, cExecScope, cMadeTracks
{
    TrackFile()
    {
        AddPath("Main", Oval(), "MADNESS=0.07\n");
        AddPath("Bypass", Bypass());
    }

    bool        Read(const std::string& bytes) { return ReadTrackInfo(&table, bytes.data(), bytes.size(), "test"); }
    // Each call overwrites the same file, but the bytes are returned as a copy, so earlier results
    // can be compared with later ones.
    std::string Saved()
    {
        EXPECT_TRUE(SaveTrack(&table, ToEnginePath((folder / "Saved").c_str()).c_str()));
        return cOwnInstallation::Read(folder / "Saved.tti");
    }
};

TEST_F(TrackFile, OverridesTheScene)
{
    ASSERT_TRUE(Build());
    EXPECT_FALSE(Build(true));      // a scene that is only loaded gets none: it would also override a later version's
    ASSERT_TRUE(Build());

    const float speed = Point(120).speed;
    FindTurnByName(Track(), "TURN_02")->config.madness = 0.09f;
    Point(7).recordedSpeed = 88;
    Saved();
    std::filesystem::rename(folder / "Saved.tti", folder / "Test.tti");     // serves every number
    ASSERT_TRUE(Build(true));
    EXPECT_GT(Point(120).speed, speed + 10);
    // Points 40 and 120 lie half an oval of 160 points apart and start out equally fast, so the
    // old speed of the one serves for the other.
    EXPECT_NEAR(Point(40).speed, speed, 0.1);
    EXPECT_EQ(Point(7).recordedSpeed, 88);
    EXPECT_FALSE(SaveTrack(&table, ToEnginePath((folder / "Test.tti" / "below a file").c_str()).c_str()));
}

TEST_F(TrackFile, OneThatIsCutOrForgedChangesNothing)
{
    Build();
    Track()->header.madness = 0.2f;
    const std::string other = Saved();
    Track()->header.madness = 0.07f;
    // This is saved last, so the table holds just these settings while the damaged files are
    // tried.
    const std::string present = Saved();

    for (size_t size = 0; size < other.size(); ++size)
        ASSERT_FALSE(Read(other.substr(0, size))) << size;

    // The track count, the name's size, the madness, the point count, a recorded speed, the turn count and their size.
    constexpr size_t points = 49, turns = points + 160 * 16;
    // Four bytes of 0xFF are the largest count when read as a whole number and NaN when read as a
    // float.
    for (const size_t at : {size_t{4}, size_t{8}, size_t{33}, points - 8, points + 8, turns, turns + 4})
        EXPECT_FALSE(Read(std::string(other).replace(at, 4, "\xFF\xFF\xFF\xFF"))) << at;
    EXPECT_EQ(Saved(), present);
    // The undamaged file is accepted, so the refusals above came from the damage alone.
    EXPECT_TRUE(Read(other));
}

TEST_F(TrackFile, LinksThatLeadNowhereAreDropped)
{
    Build();
    Point(60).storedLinkIndex = 41;
    Point(100).storedLinkId = 12345;
    const std::string forged = Saved();
    // With the links cleared, those found below can't be left over from the build.
    ResetTrackLinks(&table);
    ASSERT_TRUE(Read(forged));
    LinkAlternateTracks(&table, true);
    EXPECT_EQ(Point(60).linkTrack, nullptr);
    EXPECT_EQ(Point(100).linkTrack, nullptr);
    // The bypass's own link survives, so a bad link is dropped alone and doesn't take the others
    // with it.
    EXPECT_EQ(Point(0, 1).linkPoint, &Point(60));
}

TEST_F(TrackFile, OlderVersionsAreReadPastTracksAndPointsThatNoLongerMatch)
{
    Build();
    T_FILE_BYTES padded, old;
    // Gone is no track of the scene, and its three points take 20 bytes each instead of 16. The
    // reader has to step over it by the sizes in the file to reach the next track.
    padded.Add(1009u, 2u).Name("Gone").Zeros(1).Config(1).Add(3u, 20u).Zeros(60).Add(0u, 24u);
    // The name matches without regard to case. Two points don't fit the 160 of the oval, yet the
    // settings are still taken.
    padded.Name("MAIN").Zeros(1).Config(0.3f).Add(2u, 16u).Zeros(32).Add(2u, 24u).Config(1).Config(0.4f);
    padded.Name("Other").Zeros(1).Name("turn_01").Zeros(1);
    // Version 1008 has no byte after a name and states no record sizes: a point takes 92 bytes, a
    // turn 180, of which the settings fill the first 24.
    old.Add(1008u, 1u).Name("Main").Config(0.5f).Add(2u).Zeros(2 * 92).Add(1u).Config(0.6f).Zeros(180 - 24).Name("Turn_02");

    ASSERT_TRUE(Read(padded));
    EXPECT_EQ(Track()->header.madness, 0.3f);
    EXPECT_EQ(TurnsOf(Track())[0].config.madness, 0.4f);
    // The flags in the file are zero, so being closed comes from the scene's line and not from the
    // file.
    EXPECT_TRUE(IsClosed(Track()));
    ASSERT_TRUE(Read(old));
    // The turn keeps its 70 instead of the 11 in the old record.
    EXPECT_EQ(TurnsOf(Track())[1].config.minSpeed, 70);
    EXPECT_EQ(Point(120).speed, 222);
}

TEST_F(TrackFile, TheSettingsAsTextCanBePastedIntoAScene)
{
    Build();
    // 0.0625 and 21.5 are exact in binary, so they can pass through text and still match byte for
    // byte below.
    Track()->header = {TRACK_CLOSED | TRACK_USE_BOOST | TRACK_RESPAWN_CENTRE, SECTION_STRAIGHT, 45, 155, 1, 0.0625f, 21.5f};
    TurnsOf(Track())[1].config.type = SECTION_LOOP;
    std::string text;
    WriteTrackSettings(&text, Track());
    EXPECT_THAT(text, testing::HasSubstr("Turn : Turn_02 -------------\n[DISPLAY]\nHIDE=1\nKILL=1\n\n[SECTION]\nTYPE=LOOP\n"
                                         "MIN_SPEED=70\nMAX_SPEED=400\nMADNESS=0.07\nBRAKING_POWER=100\nIGNORE_SKILL=0\n"));

    cMadeTracks  pasted;
    const size_t first = text.find("NAME=");
    // Takes the track's own settings only, from its name up to the dashes of the next heading.
    pasted.AddPath("Any", Oval(), text.substr(first, text.find("---") - first));
    pasted.Build();
    EXPECT_EQ(memcmp(&pasted.Track()->header, &Track()->header, sizeof(T_SPEED_CONFIG)), 0);
}
}
