/*
 * Turns the text that describes a track into a T_TRACK_PLAN. ReadTrackFile goes through the file
 * line by line, cuts off what follows a '#' and hands the first word to ReadLine, which looks it
 * up in WORDS and lets the function found there read the values into the plan. Those functions
 * report nothing themselves: a bad value leaves the stream's failbit set, and ReadLine tests it
 * for all of them. The first bad line ends the reading with an exception, so no half-read plan
 * reaches the caller.
 */
#include "track_file.h"

#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace
{
using T_VALUES = std::istream;

// "left" is 1, "right" -1.
struct T_SIDE
{
    float& side;
};

T_VALUES& operator>>(T_VALUES& values, const T_SIDE& target)
{
    std::string word;
    values >> word;
    target.side = word == "left" ? 1 : -1;
    // Any other word has been stored as -1 by now; the failbit makes the whole line a mistake, so
    // that value is never used.
    if (word != "left" && word != "right")
        values.setstate(std::ios::failbit);
    return values;
}

T_VALUES& operator>>(T_VALUES& values, T_STRETCH& stretch) { return values >> stretch.from >> stretch.to; }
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

void ReadLane(T_VALUES& values, T_TRACK_PLAN& track)
{
    // A second "lane" line replaces the first, since the plan has room for one; corners and
    // buildings are added up instead.
    T_LANE& lane = track.lane.emplace();
    values >> lane >> T_SIDE{lane.side};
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

// Lambdas without captures turn into plain function pointers, and their auto parameters take the
// pointer's types. A word may leave hex switched on, because each line gets a stream of its own.
const std::map<std::string, void (*)(T_VALUES&, T_TRACK_PLAN&)> WORDS = {
    {"name", [](auto& values, auto& track) { values >> track.name; }},
    {"corner", ReadCorner},
    {"road", [](auto& values, auto& track) { values >> track.road; }},
    {"kerb", [](auto& values, auto& track) { values >> track.kerb; }},
    {"verge", [](auto& values, auto& track) { values >> track.verge; }},
    {"finish", [](auto& values, auto& track) { values >> track.finishX >> track.finishY; }},
    {"gate", [](auto& values, auto& track) { values >> track.gates.emplace_back(); }},
    {"stand", [](auto& values, auto& track) { ReadBuilding(values, false, track); }},
    {"pits", [](auto& values, auto& track) { ReadBuilding(values, true, track); }},
    {"narrow", ReadNarrowing},
    {"tunnel", [](auto& values, auto& track) { values >> track.tunnel.emplace(); }},
    {"lane", ReadLane},
    {"lake", ReadLake},
    {"madness", [](auto& values, auto& track) { values >> track.madness; }},
    {"section", ReadSection},

    {"sun", [](auto& values, auto& track) { values >> track.look.sun.x >> track.look.sun.y >> track.look.sun.z; }},
    {"light", [](auto& values, auto& track) { values >> std::hex >> track.look.sunLight >> track.look.skyLight >> track.look.shadow; }},
    {"sky", [](auto& values, auto& track) { values >> track.look.sky; }},
    {"clouds", [](auto& values, auto& track) { values >> track.look.clouds >> track.look.clearSky; }},
    {"glow", [](auto& values, auto& track) { values >> std::hex >> track.look.glow >> track.look.glowStrength; }},
    {"haze", [](auto& values, auto& track) { values >> std::hex >> track.look.haze >> std::dec >> track.look.fog; }},
    {"flare", [](auto& values, auto& track) { values >> track.flare; }},
    {"grass", [](auto& values, auto& track) { values >> track.look.grass >> std::hex >> track.look.dryGrass; }},
    {"hill", [](auto& values, auto& track) { values >> track.look.hill; }},
    {"trees", [](auto& values, auto& track) { values >> track.look.leaves >> track.look.pines; }},
    {"mountains", [](auto& values, auto& track) { values >> track.look.mountains; }},
    {"paint", [](auto& values, auto& track) { values >> std::hex >> track.look.paint; }},
};

bool ReadLine(const std::string& word, T_VALUES& values, T_TRACK_PLAN* track)
{
    if (!WORDS.contains(word))
        return false;
    WORDS.at(word)(values, *track);
    // fail() has to come first: after the last number the stream may already be at its end, and
    // skipping spaces there can set the failbit. Leftovers are a mistake too: in "road 6.5 7" the
    // skipping stops at the 7, so eof() is false.
    return !values.fail() && (values >> std::ws).eof();
}
}

T_TRACK_PLAN ReadTrackFile(const std::string& path)
{
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("no file " + path);
    T_TRACK_PLAN track;
    int          number = 0;
    for (std::string line; std::getline(file, line);)
    {
        ++number;
        std::istringstream values(line.substr(0, line.find('#')));
        std::string        word;
        // An empty line, or one with only a remark, yields no word and is passed over, but it has
        // been counted, so the number in the message is the line's place in the file.
        if (values >> word && !ReadLine(word, values, &track))
            throw std::runtime_error(path + ", line " + std::to_string(number) + ": " + line);
    }
    if (track.name.empty() || track.corners.size() < 3)
        throw std::runtime_error(path + ": a track has a name and three corners or more");
    return track;
}
