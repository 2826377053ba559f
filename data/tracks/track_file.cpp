#include "track_file.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace
{
// "stand 40 right 60": where its middle is, on which side, and how long it is.
void ReadBuilding(std::istringstream& values, bool isPits, T_TRACK_PLAN* track)
{
    T_BUILDING  building = {.isPits = isPits};
    std::string side;
    values >> building.distance >> side >> building.length;
    building.side = side == "left" ? 1 : -1;
    if (side != "left" && side != "right")
        values.setstate(std::ios::failbit);
    track->buildings.push_back(building);
}

bool ReadLine(const std::string& word, std::istringstream& values, T_TRACK_PLAN* track)
{
    if (word == "name")
        values >> track->name;
    else if (word == "corner")
    {
        T_CORNER& corner = track->corners.emplace_back();
        values >> corner.x >> corner.y >> corner.radius >> corner.height;
    }
    else if (word == "road")
        values >> track->road;
    else if (word == "kerb")
        values >> track->kerb;
    else if (word == "verge")
        values >> track->verge;
    else if (word == "finish")
        values >> track->finishX >> track->finishY;
    else if (word == "gate")
        values >> track->gates.emplace_back();
    else if (word == "stand" || word == "pits")
        ReadBuilding(values, word == "pits", track);
    else if (word == "sun")
        values >> track->sun.x >> track->sun.y >> track->sun.z;
    else
        return false;
    return !values.fail() && (values >> std::ws).eof();
}
}

T_TRACK_PLAN ReadTrackFile(const std::string& path)
{
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("no file " + path);
    T_TRACK_PLAN track;
    int     number = 0;
    for (std::string line; std::getline(file, line);)
    {
        ++number;
        std::istringstream values(line.substr(0, line.find('#')));
        std::string        word;
        if (values >> word && !ReadLine(word, values, &track))
            throw std::runtime_error(path + ", line " + std::to_string(number) + ": " + line);
    }
    if (track.name.empty() || track.corners.size() < 3)
        throw std::runtime_error(path + ": a track has a name and three corners or more");
    return track;
}
