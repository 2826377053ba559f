// From a scene to tracks with their points, turns, speeds and links.
#include <gmock/gmock.h>

#include "exec/core/log.h"
#include "support/exec_scope.h"
#include "support/made_tracks.h"
#include "vehicles/track/track_curves.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
struct Tracks : testing::Test, cExecScope, cMadeTracks
{
    // EXPECT is used because ASSERT can't stand in a function that returns a value.
    const T_TRACK* BuildOne(const cLine& line, const std::string& properties = "")
    {
        AddPath("Main", line, properties);
        EXPECT_TRUE(Build());
        return Track();
    }
};

// Turns radians into tens of degrees, rounds and multiplies by ten, so -1.05 becomes -60 and small
// differences in where a turn begins don't matter.
std::vector<int> DegreesOfTurns(const T_TRACK* track)
{
    std::vector<int> degrees;
    for (const T_TURN& turn : TurnsOf(track))
        degrees.push_back(static_cast<int>(std::lround(turn.totalCurvature * 18 / std::numbers::pi)) * 10);
    return degrees;
}

TEST_F(Tracks, TheGapBetweenItsEndsSaysWhetherALineIsClosed)
{
    // The vertices are 6 m apart. With 8 missing the gap is 48 m and is closed by a long last
    // segment, so the length stays 960 m. With 9 missing it is 54 m, and 151 segments of 6 m are
    // left, 906 m.
    const struct { int missing; bool closed; uint32_t points; float length; } cases[] = {
        {0, true, 160, 960}, {8, true, 153, 960}, {9, false, 152, 906}};
    for (const auto& [missing, closed, points, length] : cases)
    {
        cMadeTracks made;
        cLine       line = Oval();
        line.vertices.resize(line.vertices.size() - missing);
        made.AddPath("Main", line);
        made.Build();
        EXPECT_EQ(IsClosed(made.Track()), closed) << missing;
        EXPECT_EQ(made.Track()->points.count, points);
        EXPECT_NEAR(made.Track()->length, length, 0.1);
    }
}

TEST_F(Tracks, VerticesTooNearEachOtherAreThinnedAndAPathOfOnePointIsLeftOut)
{
    // Four vertices within 3 m shrink to one point, which makes no track, and the section below it
    // goes too.
    AddSection(AddPath("Speck", cLine({}, 1).Straight(3)), "Orphan", {}, {9, 9, 9}, "");
    const T_TRACK* track = BuildOne(cLine({}, 4.9f).Straight(40));
    ASSERT_EQ(table.count, 1u);
    // The index counts the tracks that are kept, so Main gets 0 although it was added second.
    EXPECT_EQ(track->index, 0u);
    // At 4.9 m apart every second one of the 41 vertices is dropped, which leaves 21.
    EXPECT_EQ(track->points.count, 21u);
    EXPECT_EQ(track->turns.count, 0u);
}

TEST_F(Tracks, ShapesGiveWidthAndBankAndTheIdealPathItsOffset)
{
    t_object* path = AddPath("Main", cLine().Straight(20));
    AddChild(path, "IDEAL line", cLine({2, 0, 0.5f}).Straight(20).vertices);
    // At 6 m a point, this shape stands at point 2 and the next at point 12. The order along the
    // line counts, not the number in the name, and case doesn't matter.
    AddChild(path, "MainShape05", {{-3, 0, 0}, {4, 0, 0}}, {0, 12, 0});
    AddChild(path, "mainshape02", {{-4, 0, -3}, {8, 0, 6}}, {0, 72, 0});
    Build();

    EXPECT_FLOAT_EQ(Point(0).leftLimit, 3);
    EXPECT_FLOAT_EQ(Point(11).rightLimit, 4);
    // The width is measured along the banked shape: 4 across and 3 down make 5, 8 and 6 make 10.
    // It changes at the shape itself, while point 11 still has the width before it.
    EXPECT_FLOAT_EQ(Point(12).leftLimit, 5);
    EXPECT_FLOAT_EQ(Point(20).rightLimit, 10);
    EXPECT_FLOAT_EQ(Point(2).lateral.x, 1);
    // Unlike the width, the bank is blended: point 7 is halfway between the shapes and gets half
    // the angle whose sine is 0.6. Behind the last shape the bank stays.
    EXPECT_NEAR(Point(7).lateral.z, std::sin(std::asin(0.6f) / 2), 1e-5);
    EXPECT_NEAR(Point(15).lateral.z, 0.6, 1e-5);
    EXPECT_FLOAT_EQ(Point(1).idealOffset, 2);
    EXPECT_FLOAT_EQ(Point(1).idealHeight, 0.5f);
}

TEST_F(Tracks, WithoutAnIdealPathThatFitsTheLineIsItsOwn)
{
    // Nineteen steps give 20 vertices against the 21 of the line, so offsets can't be paired point
    // by point. The line's own height, 30, is used instead.
    AddChild(AddPath("Main", cLine({0, 0, 30}).Straight(20)), "Ideal", cLine({2, 0, 0}).Straight(19).vertices);
    Build();
    EXPECT_THAT(boxes, ElementsAre(HasSubstr("number of points are different")));
    EXPECT_EQ(Point(5).idealOffset, 0);
    EXPECT_EQ(Point(5).idealHeight, 30);
}

TEST_F(Tracks, TheLateralVectorKeepsItsSideThroughALoop)
{
    cLine line = cLine().Straight(5);
    // A full circle of 24 steps, 15 degrees each, standing upright along the road. Halfway round
    // the road is upside down, where a side vector taken from the world's up direction would flip
    // to -1.
    for (int i = 1; i <= 24; ++i)
    {
        const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / 12;
        line.vertices.push_back(line.vertices.back() + fvector{0, 6 * std::cos(angle), 6 * std::sin(angle)});
    }
    for (const T_TRACK_INFO& point : PointsOf(BuildOne(line.Straight(15))))
        EXPECT_NEAR(point.lateral.x, 1, 1e-4) << point.index;
}

TEST_F(Tracks, TurnsAreFoundFromTheCurvature)
{
    const auto approach = [] { return cLine().Straight(15); };
    // The sign gives the side. In "two apexes" the bend eases from 5 degrees a point to 2 and 1.5
    // and then tightens to 6, which makes two turns. A kink of 4 degrees is too small to count,
    // and a sweep of 0.9 degrees a point too gentle.
    const struct { const char* name; cLine line; std::vector<int> degrees; } cases[] = {
        {"oval", Oval(), {180, 180}},
        {"S", approach().Bend(20, -60).Bend(20, 60).Straight(15), {-60, 60}},
        {"two apexes", approach().Bend(8, 40).Bend(4, 8).Bend(4, 6).Bend(8, 48).Straight(15), {60, 50}},
        {"kink", approach().Bend(3, 4).Straight(15), {}},
        {"sweep", approach().Bend(50, 45).Straight(15), {}}};
    for (const auto& [name, line, degrees] : cases)
    {
        cMadeTracks made;
        made.AddPath("Main", line);
        made.Build();
        EXPECT_EQ(DegreesOfTurns(made.Track()), degrees) << name;
    }
}

TEST_F(Tracks, SectionsReplaceTheFoundTurnsAndGiveTheirPointsTheirSettings)
{
    // The huge braking power lets speeds drop from one point to the next, so no braking zone blurs
    // the values checked below.
    t_object* path = AddPath("Main", cLine().Straight(50).Bend(20, 90), "MAX_SPEED=150\nBRAKING_POWER=1e6\nIGNORE_SKILL=1\n");
    AddSection(path, "Second", {0, 150, 0}, {5, 31, 5}, "TYPE=jump\nMAX_SPEED=90\nRESPAWN_FORWARD=1\n");      // points 20 to 30
    AddSection(path, "First", {0, 108, 0}, {5, 37, 5}, "TYPE=nonsense\nMAX_SPEED=110\n");                     // 12 to 24
    AddSection(path, "Start", {0, 0, 0}, {5, 1, 5}, "TYPE=TURN\n");
    // A DUMMY makes no turn and its MAX_SPEED is not used: point 40 keeps 150 and gains only the
    // handbrake flag.
    AddSection(path, "Hint", {0, 240, 0}, {5, 7, 5}, "TYPE=DUMMY\nUSE_HANDBRAKE=1\nMAX_SPEED=10\n");
    // No point lies in this box, so it yields no turn and no message.
    AddSection(path, "Astray", {500, 0, 0}, {5, 5, 5}, "");
    Build();

    std::vector<std::string> turns;
    for (const T_TURN& turn : TurnsOf(Track()))
        turns.push_back(FormatText("%s %u %u %u %u", turn.name.text, turn.first, turn.entry, turn.exit, turn.last));
    // Turns are sorted along the track, not by when they were added. First and Second overlap from
    // 20 to 24 and are parted in the middle, at 22. Entry and exit lie two points inside a free
    // end but on the border where two turns meet.
    EXPECT_THAT(turns, ElementsAre("Start 0 0 0 0", "First 12 14 22 22", "Second 22 22 28 30"));
    EXPECT_EQ(Point(15).speed, 110);
    EXPECT_EQ(Point(15).type, SECTION_STRAIGHT);
    EXPECT_EQ(Point(25).speed, 90);
    EXPECT_EQ(Point(25).type, SECTION_JUMP);
    // The turn's flags stand in for those of the path, so IGNORE_SKILL is gone here, and a jump
    // adds TRACK_NO_RESPAWN by itself.
    EXPECT_EQ(Point(25).flags, TRACK_RESPAWN_FORWARD | TRACK_NO_RESPAWN);
    EXPECT_EQ(Point(40).speed, 150);
    EXPECT_EQ(Point(40).flags, TRACK_IGNORE_SKILL | TRACK_USE_BOOST | TRACK_USE_HANDBRAKE);
    EXPECT_TRUE(boxes.empty());
}

TEST_F(Tracks, SpeedsGoByTheIdealLineNotByItsMirrorImage)
{
    // The road swings to the right and back; its ideal line runs straight on.
    cLine road = cLine().Straight(30);
    // With the offset's sign turned round, the driven line would swing out 1.2 m at point 15
    // instead of running straight, and the speed there would fall.
    road.vertices[14].x = road.vertices[16].x = 0.3f;
    road.vertices[15].x = 0.6f;
    AddChild(AddPath("Main", road, "MAX_SPEED=200\n"), "Ideal", cLine().Straight(30).vertices);
    Build();
    for (const T_TRACK_INFO& point : PointsOf(Track()))
        EXPECT_EQ(point.speed, 200) << point.index;
}

TEST_F(Tracks, DriversBrakeForATurnJustBehindTheFirstPoint)
{
    const T_TRACK* track = BuildOne(cLine().Straight(2).Bend(30, 180).Straight(50).Bend(30, 180).Straight(48),
                                    "MIN_SPEED=40\nMAX_SPEED=160\nMADNESS=0.05\nBRAKING_POWER=20\n");
    // The bend turns 180 degrees in 30 points, and the formula gives about 62.6 km/h, between the
    // limits of 40 and 160.
    EXPECT_NEAR(Point(15).speed, 400 * (1 - std::pow(1 / 30.0, 0.05)), 0.1);
    EXPECT_EQ(Point(120).speed, 160);

    // 20 stands for 5.6 m/s^2.
    for (const T_TRACK_INFO& point : PointsOf(track))
    {
        // From v² = u² + 2as. Slowing from 160 to 62.6 km/h takes some 150 m or 25 points, but
        // only two lie before the turn, so braking must begin at the far end of the list. The
        // offset wraps, so the last point is checked against the first.
        const float before = point.speed / 3.6f, after = Point(OffsetPointIndex(track, point.index, 1)).speed / 3.6f;
        EXPECT_LT((before * before - after * after) / (2 * point.segmentLength), 5.6) << point.index;
    }
}

TEST_F(Tracks, WalksGoRoundAClosedTrackAndStopAtTheEndsOfAnOpenOne)
{
    AddPath("Main", Oval());
    AddPath("Spur", cLine({500, 0, 0}).Straight(20));
    Build();
    // By index both directions wrap: 10 + 325 is 335, less two rounds of 160 is 15. By distance,
    // going back stops at the first point even on a closed track.
    const struct { uint32_t track, from; int32_t offset; uint32_t byOffset, byDistance; } cases[] = {
        {0, 158, 5, 3, 3}, {0, 2, -5, 157, 0}, {0, 10, 325, 15, 15}, {1, 18, 5, 20, 20}, {1, 2, -5, 0, 0}, {1, 9, -5, 4, 4}};
    for (const auto& [track, from, offset, byOffset, byDistance] : cases)
    {
        EXPECT_EQ(OffsetPointIndex(Track(track), from, offset), byOffset);
        // The extra 2 m lands between two points, and the one before is expected: 32 m on from
        // point 158 is 20 m past the start, so point 3.
        EXPECT_EQ(FindPointAtDistance(Track(track), &Point(from, track), 6.0f * static_cast<float>(offset) + 2)->index, byDistance);
    }
    // The short way across the start is 4 segments of 6 m. On the open track the order of the two
    // points doesn't matter.
    EXPECT_NEAR(TrackDistance(Track(0), &Point(2), &Point(158)), 24, 0.01);
    EXPECT_NEAR(TrackDistance(Track(1), &Point(19, 1), &Point(1, 1)), 108, 0.01);
}

TEST_F(Tracks, AnAlternateTrackJoinsTheMainOneAndCountsItsDistancesFromThere)
{
    AddPath("Main", Oval(), "MAX_SPEED=120\n");
    AddPath("Bypass", Bypass(), "ALLOW_VEHICLE=Anvil,Badger\nSPEED_LOWER=72\nDAMAGE_HIGHER=chassis,25\n");
    AddPath("Rival", Bypass());
    Build();
    EXPECT_EQ(boxes.size(), 2u);        // both ends of the rival are taken
    EXPECT_EQ(Point(0, 2).linkTrack, nullptr);
    EXPECT_EQ(CountListEntries(&Track(1)->allowList), 2u);
    // 72 km/h are kept as 20 m/s, and 25 percent of damage as 0.25.
    EXPECT_FLOAT_EQ(Track(1)->speedLower, 20);
    EXPECT_EQ(Track(1)->damageKind, 8u);
    EXPECT_FLOAT_EQ(Track(1)->damageHigher, 0.25f);
    EXPECT_EQ(Point(40, 1).speed, Point(100).speed);

    // The second round comes after linking once more, which must neither find the ends taken by
    // themselves nor add up the distances again.
    for (int again = 0; again < 2; ++again, LinkAlternateTracks(&table, true))
    {
        EXPECT_EQ(Point(60).linkPoint, &Point(0, 1));
        EXPECT_EQ(Point(40, 1).linkPoint, &Point(100));
        // The branch leaves Main at point 60, 360 m from its start, and one more segment of 6 m
        // makes 366.
        EXPECT_NEAR(Point(1, 1).offsetDistance, 366, 0.1);
        EXPECT_NEAR(Point(40, 1).offsetDistance, Point(100).offsetDistance, 0.01);
    }
}

TEST_F(Tracks, CurvesAreFittedGentlyAndOnTheRoad)
{
    BuildOne(cLine().Straight(10).Bend(16, 90).Straight(10).Bend(16, 90).Straight(20));
    // The bend covers points 10 to 26, so the curve runs from just before it to just behind it.
    const fvector  ends[] = {Point(9).position, Point(27).position};
    fvector        tangents[] = {Point(9).direction, Point(27).direction};
    T_CURVE_TRIALS trials;
    const float    angle = OptimizeCurve(Track(), 9, ends, tangents, &trials);
    // A quarter turn spread evenly over 49 joints is the best possible; half as much again is
    // allowed.
    EXPECT_LT(angle, 1.5 * std::numbers::pi / 2 / 49);      // an arc would bend evenly
    EXPECT_GT(trials.angles[0], 0);                         // short tangents cut across the grass
    // The tangents went in as plain directions and come back with the fitted length.
    EXPECT_GT(FVectorNorm(&tangents[0]), 60);

    const fvector astray[] = {ends[0], ends[1] + fvector{0, 100, 0}};
    EXPECT_EQ(OptimizeCurve(Track(), 9, astray, tangents), NO_CURVE_ON_ROAD);

    T_TURN &first = TurnsOf(Track())[0], &second = TurnsOf(Track())[1];
    first.exitPoint = ends[0], first.exitOutTangent = Point(9).direction;
    second.entryPoint = ends[1], second.entryInTangent = Point(27).direction;
    CalcTransitionIdealT(Track(), &first);
    // The transition also writes into the turn that follows, whose incoming tangent gets a length
    // near the 108 m of road between the points.
    EXPECT_NEAR(FVectorNorm(&second.entryInTangent), 110, 30);
}
}
