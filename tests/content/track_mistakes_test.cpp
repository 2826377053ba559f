// A mistake in a track's file is told before it makes a road that can't be driven.
#include <gmock/gmock.h>

#include <fstream>

#include "road.h"

namespace
{
struct T_MISTAKE
{
    const char* lines;          // behind those of a good track
    const char* message;
};

std::string MessageFor(const std::string& lines)
{
    const char* path = "oval.txt";
    // The stream is a temporary that ends with this statement, so the text is flushed and the file
    // closed before it is read.
    std::ofstream(path) << "name Oval\ncorner -200 -100 40 0\ncorner 200 -100 40 0\ncorner 200 100 40 5\ncorner -200 100 40 5\n"
                           "gate 200\ngate 500\ngate 800\nfinish 0 -100\n" << lines;
    try
    {
        cRoad(ReadTrackPlan(path), 4);
        return "";
    }
    catch (const std::exception& failure)
    {
        return failure.what();
    }
}
}

TEST(TrackMistakes, AreTold)
{
    // The plan has to pass by itself, or a failure in the rows below might come from the common
    // part instead of the added lines.
    EXPECT_EQ(MessageFor(""), "");
    for (const auto& [lines, message] : {
             T_MISTAKE{"curb 7\n", "line 10: no word \"curb\""},
             T_MISTAKE{"\ncorner 0 0 40\n", "line 11: it is \"corner x y radius height\""},
             T_MISTAKE{"name Ridge\n", "a track's name is that of its file"},
             T_MISTAKE{"name Val-d'Or\n", "no apostrophe"},
             T_MISTAKE{"name TheLongWayRoundTheLakesAndBackUp\n", "at most 31 bytes"},
             T_MISTAKE{"tunnel 100 200\n", "a tunnel lies within a narrow stretch"},
             T_MISTAKE{"corner -200 100 40 5\n", "corner -200 100 reaches into the one before"},       // twice in one place
             T_MISTAKE{"corner -200 200 40 5\ncorner -200 100 40 5\n", "reaches into the one before"},       // there and back
             T_MISTAKE{"finish 0 -60\n", "\"finish x y\" is a place on the road"},
             T_MISTAKE{"corner -200 0 -40 5\n", "a corner's radius"},
             T_MISTAKE{"corner 412345 5412345 40 5\n", "subtract the same x"},
             T_MISTAKE{"gate -100\n", "a gate's distance"},
             T_MISTAKE{"kerb 30\n", "road, kerb and verge"},
             T_MISTAKE{"verge 7.7\n", "road, kerb and verge"},
             T_MISTAKE{"narrow 200 400 12\nlane 300 500 left\n", "beside a lane"},
             T_MISTAKE{"lane 300 500 left speed-below fast\n", "line 10: it is \"lane from to left|right"},
             T_MISTAKE{"lane 300 500 left damage-above doors,20\n", "line 10: it is \"lane from to left|right"},
             T_MISTAKE{"jump 200 9\n", "climbs more than one in six"},
             T_MISTAKE{"narrow 200 100 10\n", "line 10: it is \"narrow from to metres\""},
             T_MISTAKE{"narrow 100 200 3\n", "a narrow stretch"},
             T_MISTAKE{"corner -200 0 30 60\n", "climbs more than one in six"},
             T_MISTAKE{"stand 200 left 60\n", "the stand 200 m after"},         // inside of a bend
             T_MISTAKE{"stand 0 right 7200\n", "stands and pits"},
             T_MISTAKE{"verge 60\n", "too tight"},
             T_MISTAKE{"corner -200 30 25 5\ncorner 175 30 25 5\ncorner 175 -30 25 5\ncorner -200 -30 25 5\n", "too near to itself"},
         })
        EXPECT_THAT(MessageFor(lines), testing::HasSubstr(message)) << lines;
}
