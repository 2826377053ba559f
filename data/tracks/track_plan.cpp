/*
 * Reads a track's text file into a T_TRACK_PLAN and refuses plans that break the rules for a
 * track. Each line goes from ReadTrackPlan through ReadLine to the reader that WORDS holds for its
 * first word; readers signal a bad value through the stream's failbit, and ReadLine turns that
 * into a message that shows the form of the line. After the last line the name is checked,
 * CheckPlan compares the values with each other, and the gates are sorted. Mistakes leave as
 * std::runtime_error: those in a line with its number, those of the whole plan with the broken
 * rule alone.
 */
#include "track_plan.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <regex>
#include <sstream>
#include <stdexcept>
#include <strings.h>

namespace
{
using T_VALUES = std::istream;

// "left" is 1, "right" -1.
struct T_SIDE
{
    // A reference, so that a temporary made around a plan's field, as in T_SIDE{lane.side}, writes
    // into that field even though the operator takes it as const.
    float& side;
};

T_VALUES& operator>>(T_VALUES& values, const T_SIDE& target)
{
    std::string word;
    values >> word;
    target.side = word == "left" ? 1 : -1;
    if (word != "left" && word != "right")
        values.setstate(std::ios::failbit);
    return values;
}

T_VALUES& operator>>(T_VALUES& values, T_STRETCH& stretch)
{
    values >> stretch.from >> stretch.to;
    // Holds for lanes, narrowings, covers and sections too, as they are read through this
    // operator. None can be written across the finish line: 900 to 100 is refused, and so is 50 to
    // 50.
    if (!(stretch.from < stretch.to))
        values.setstate(std::ios::failbit);     // it leads the way of the race
    return values;
}

// std::hex stays set on a stream until it is changed, so it is taken back here. A reader that
// wants another hex number after the shades, such as "grass", has to set it again.
T_VALUES& operator>>(T_VALUES& values, T_SHADES& shades) { return values >> std::hex >> shades.dark >> shades.light >> std::dec; }

void ReadBuilding(T_VALUES& values, bool isPits, T_TRACK_PLAN& track)
{
    T_BUILDING& building = track.buildings.emplace_back(T_BUILDING{.isPits = isPits});
    values >> building.distance >> T_SIDE{building.side} >> building.length;
}

void ReadCorner(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_CORNER& corner = track.corners.emplace_back();
    values >> corner.x >> corner.y >> corner.radius >> corner.height;
}

void ReadNarrowing(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_NARROWING& narrowing = track.narrowings.emplace_back();
    values >> narrowing >> narrowing.halfWidth;
}

struct T_CONDITION
{
    const char* property;       // of the lane's driving line
    const char* value;          // its form
};

// What may follow the side in a "lane" line. The whole value has to fit the form, so "speed-below
// 80" passes and "speed-below 80km" doesn't.
const std::map<std::string, T_CONDITION> CONDITIONS = {
    {"only", {"ALLOW_VEHICLE", ".+"}},
    {"never", {"DENY_VEHICLE", ".+"}},
    {"always", {"FORCE_VEHICLE", ".+"}},
    {"speed-below", {"SPEED_LOWER", "\\d+"}},
    {"speed-above", {"SPEED_HIGHER", "\\d+"}},
    {"damage-below", {"DAMAGE_LOWER", "(wheels|suspensions|chassis|motor|global),\\d+"}},
    {"damage-above", {"DAMAGE_HIGHER", "(wheels|suspensions|chassis|motor|global),\\d+"}},
};

void ReadLane(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_LANE& lane = track.lane.emplace();
    values >> lane >> T_SIDE{lane.side};
    // good() comes first because a lane without conditions may end right after its side. Skipping
    // spaces on a stream at its end can set the failbit, and ReadLine would then refuse a correct
    // line.
    while (values.good() && !(values >> std::ws).eof())
    {
        std::string word, value;
        values >> word >> value;
        const auto condition = CONDITIONS.find(word);
        // A word without its value ends here as well: the value stays empty, and each of the forms
        // asks for at least one character.
        if (condition == CONDITIONS.end() || !std::regex_match(value, std::regex(condition->second.value)))
            return values.setstate(std::ios::failbit);
        // "damage-above motor,50" becomes "DAMAGE_HIGHER=motor,50" and a line end, so several
        // conditions stand one below the other.
        lane.conditions += condition->second.property + ("=" + value + "\n");
    }
}

void ReadJump(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_JUMP& jump = track.jumps.emplace_back();
    values >> jump.distance >> jump.height;
}

void ReadCover(T_VALUES& values, bool isIce, T_TRACK_PLAN& track)
{
    T_COVER& cover = track.covers.emplace_back();
    values >> cover;
    cover.isIce = isIce;
}

void ReadLake(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_LAKE& lake = track.lake.emplace();
    values >> lake.x >> lake.y >> lake.halfX >> lake.halfY >> lake.level;
}

void ReadSection(T_VALUES& values, T_TRACK_PLAN& track)
{
    T_DRIVEN_SECTION& section = track.sections.emplace_back();
    values >> section.name >> section >> section.speed;
}

// Snowy land and bare trees. Colours that the file gives below this line replace these.
void ReadWinter(T_VALUES&, T_TRACK_PLAN& track)
{
    track.look.isWinter = true;
    track.look.grass = track.look.hill = {0xC2CBD6, 0xF6F5F2};
    track.look.dryGrass = 0xA6A49C;
    track.look.leaves   = {0x4E4A48, 0xB8BEC8};
}

struct T_WORD
{
    const char* values;         // as a mistake's message names them
    void (*read)(T_VALUES& values, T_TRACK_PLAN& track);
};

const std::map<std::string, T_WORD> WORDS = {
    {"name", {"NAME", [](auto& values, auto& track) { values >> track.name; }}},
    {"corner", {"x y radius height", ReadCorner}},
    {"road", {"metres", [](auto& values, auto& track) { values >> track.road; }}},
    {"kerb", {"metres", [](auto& values, auto& track) { values >> track.kerb; }}},
    {"verge", {"metres", [](auto& values, auto& track) { values >> track.verge; }}},
    {"finish", {"x y", [](auto& values, auto& track) { values >> track.finishX >> track.finishY; }}},
    {"gate", {"distance", [](auto& values, auto& track) { values >> track.gates.emplace_back(); }}},
    {"stand", {"distance left|right length", [](auto& values, auto& track) { ReadBuilding(values, false, track); }}},
    {"pits", {"distance left|right length", [](auto& values, auto& track) { ReadBuilding(values, true, track); }}},
    {"narrow", {"from to metres", ReadNarrowing}},
    {"tunnel", {"from to", [](auto& values, auto& track) { values >> track.tunnel.emplace(); }}},
    {"lane", {"from to left|right [condition value ...]", ReadLane}},
    {"jump", {"distance height", ReadJump}},
    {"oneway", {"distance", [](auto& values, auto& track) { values >> track.oneWays.emplace_back(); }}},
    {"snow", {"from to", [](auto& values, auto& track) { ReadCover(values, false, track); }}},
    {"ice", {"from to", [](auto& values, auto& track) { ReadCover(values, true, track); }}},
    {"lake", {"x y halfX halfY level", ReadLake}},
    {"madness", {"number", [](auto& values, auto& track) { values >> track.madness; }}},
    {"section", {"NAME from to speed", ReadSection}},

    {"winter", {"", ReadWinter}},
    {"sun", {"x y z", [](auto& values, auto& track) { values >> track.look.sun.x >> track.look.sun.y >> track.look.sun.z; }}},
    {"light", {"sun sky shadow", [](auto& values, auto& track) { values >> std::hex >> track.look.sunLight >> track.look.skyLight >> track.look.shadow; }}},
    {"sky", {"dark light", [](auto& values, auto& track) { values >> track.look.sky; }}},
    {"clouds", {"dark light share", [](auto& values, auto& track) { values >> track.look.clouds >> track.look.clearSky; }}},
    {"glow", {"colour strength", [](auto& values, auto& track) { values >> std::hex >> track.look.glow >> track.look.glowStrength; }}},
    {"haze", {"colour share", [](auto& values, auto& track) { values >> std::hex >> track.look.haze >> std::dec >> track.look.fog; }}},
    {"flare", {"NAME", [](auto& values, auto& track) { values >> track.flare; }}},
    {"grass", {"dark light dry", [](auto& values, auto& track) { values >> track.look.grass >> std::hex >> track.look.dryGrass; }}},
    {"hill", {"dark light", [](auto& values, auto& track) { values >> track.look.hill; }}},
    {"trees", {"dark light share", [](auto& values, auto& track) { values >> track.look.leaves >> track.look.pines; }}},
    {"mountains", {"height", [](auto& values, auto& track) { values >> track.look.mountains; }}},
    {"paint", {"colour", [](auto& values, auto& track) { values >> std::hex >> track.look.paint; }}},
};

// Says what is wrong, if anything.
std::string ReadLine(const std::string& word, T_VALUES& values, T_TRACK_PLAN* track)
{
    const auto known = WORDS.find(word);
    if (known == WORDS.end())
        return "no word \"" + word + "\"";
    known->second.read(values, *track);
    // A correct line gives an empty string. A value too few sets the failbit and one too many
    // leaves eof() false, so "jump 300" and "jump 300 2 5" both bring: it is "jump distance
    // height".
    return !values.fail() && (values >> std::ws).eof() ? "" : "it is \"" + word + " " + known->second.values + "\"";
}

// The rule itself becomes the message, so it is worded as what has to hold, not as what went
// wrong.
void Check(bool holds, const char* rule)
{
    if (!holds)
        throw std::runtime_error(rule);
}

void CheckPlan(const T_TRACK_PLAN& track)
{
    // Less than the 0.3 that the message below asks for, because the difference of two floats can
    // come out slightly under it.
    constexpr float narrowest = 0.25f;      // a strip of the ground; 0.3 for whoever writes 6 and 6.3
    constexpr float farthest = 10000;       // from 0 0: further out, as in a map's coordinates, floats are too coarse for wheels
    Check(track.corners.size() >= 3 && track.gates.size() >= 3, "a track has three corners and three gates, or more");
    Check(std::ranges::all_of(track.corners, [](const T_CORNER& corner) { return corner.radius > 0; }), "a corner's radius is more than 0");
    // Measured in a straight line, not along each axis: 8000 8000 is about 11314 m away and is
    // refused.
    Check(std::ranges::all_of(track.corners, [](const T_CORNER& corner) { return std::hypot(corner.x, corner.y) < farthest; }),
          "a track lies within 10 km of 0 0: subtract the same x and the same y from all its places");
    Check(std::ranges::all_of(track.gates, [](float distance) { return distance > 0; }), "a gate's distance is more than 0");
    Check(0 < track.road && track.kerb - track.road > narrowest && track.verge - track.kerb > narrowest,
          "road, kerb and verge are half widths, each 0.3 m or more above the one before");
    Check(std::ranges::all_of(track.narrowings, [&](const T_NARROWING& narrow) { return narrow.halfWidth >= track.road; }),
          "a narrow stretch is as wide as the road, or wider");
    Check(std::ranges::all_of(track.buildings, [](const T_BUILDING& building) { return building.length >= 1 && building.length <= 1000; }),
          "stands and pits are 1 to 1000 m long");
    if (track.lane)
    {
        // With the default kerb of 7.7 the walls have to stand at 17.7 or more, which the default
        // verge of 20 allows.
        const auto hasRoom = [&](float wall) { return wall >= track.kerb + 10; };
        // A narrowing that leaves less room is accepted only clear of the lane. Beside a lane from
        // 100 to 200, one that starts at 210 passes and one that starts at 200 doesn't, since a
        // shared end counts as touching.
        const auto isApart = [&](const T_STRETCH& stretch) { return stretch.to < track.lane->from || stretch.from > track.lane->to; };
        Check(hasRoom(track.verge) && std::ranges::all_of(track.narrowings, [&](const T_NARROWING& narrow)
                                                          { return hasRoom(narrow.halfWidth) || isApart(narrow); }),
              "beside a lane the walls stand 10 m or more beyond the kerb");
    }
    if (track.lake)
        Check(std::ranges::all_of(track.corners, [&](const T_CORNER& corner) { return corner.height >= track.lake->level + 4; }),
              "a lake lies 4 m or more below all of the road");
    // Both ends have to lie in the same narrowing; two that adjoin won't do. A tunnel from 100 to
    // 200 is refused if the narrowings run from 90 to 150 and from 150 to 210.
    if (track.tunnel)
        Check(std::ranges::any_of(track.narrowings, [&](const T_NARROWING& narrow)
                                  { return narrow.Holds(track.tunnel->from) && narrow.Holds(track.tunnel->to); }),
              "a tunnel lies within a narrow stretch");
}
}

T_TRACK_PLAN ReadTrackPlan(const std::filesystem::path& path)
{
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("can't be read");
    T_TRACK_PLAN track;
    int          number = 0;
    for (std::string line; std::getline(file, line);)
    {
        ++number;
        // Without a '#', find gives npos and substr keeps the whole line.
        std::istringstream values(line.substr(0, line.find('#')));
        std::string        word;
        if (!(values >> word))
            continue;
        if (const std::string mistake = ReadLine(word, values, &track); !mistake.empty())
            throw std::runtime_error("line " + std::to_string(number) + ": " + mistake);
    }
    Check(track.name.find_first_of(",\"'") == std::string::npos, "a track's name has no apostrophe, quote or comma");
    Check(track.name.size() <= 31, "a track's name has at most 31 bytes");      // network games cut longer ones
    // Also catches a file without a "name" line, as the empty name differs from the stem. Letter
    // case doesn't matter: "oval" fits Oval.txt.
    Check(strcasecmp(track.name.c_str(), path.stem().c_str()) == 0, "a track's name is that of its file");
    CheckPlan(track);
    // From here on the distances rise, whatever order the file had: 300, 100, 200 becomes 100,
    // 200, 300.
    std::ranges::sort(track.gates);         // a lap passes them in their order
    return track;
}
