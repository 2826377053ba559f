#include "description.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <strings.h>

namespace
{
template <class Record>
using T_FIELDS = std::map<std::string, float Record::*>;

const std::map<std::string, T_FIELDS<T_TRUCK>> PARTS = {
    {"engine", {{"power", &T_TRUCK::power}, {"speed", &T_TRUCK::speed}}},
    {"wheels", {{"front", &T_TRUCK::frontAxle}, {"rear", &T_TRUCK::rearAxle}, {"side", &T_TRUCK::wheelSide}, {"arch", &T_TRUCK::arch}}},
    {"cab", {{"rear", &T_TRUCK::cabRear}, {"bulge", &T_TRUCK::bulge}}},
    {"windows", {{"sill", &T_TRUCK::sill}, {"lintel", &T_TRUCK::lintel}, {"rear", &T_TRUCK::doorWindowRear}}},
    {"grille", {{"bottom", &T_TRUCK::grilleBottom}, {"top", &T_TRUCK::grilleTop}, {"low", &T_TRUCK::grilleLow}, {"high", &T_TRUCK::grilleHigh},
                {"bars", &T_TRUCK::bars}}},
    {"lamps", {{"bottom", &T_TRUCK::lampBottom}, {"top", &T_TRUCK::lampTop}, {"inner", &T_TRUCK::lampInner}, {"outer", &T_TRUCK::lampOuter},
               {"slant", &T_TRUCK::lampSlant}}},
    {"roof", {{"visor", &T_TRUCK::visor}, {"lamps", &T_TRUCK::roofLamps}, {"horns", &T_TRUCK::horns}, {"spoiler", &T_TRUCK::spoiler}}},
    {"exhausts", {{"stacks", &T_TRUCK::stacks}}},
    {"fairing", {{"tail", &T_TRUCK::tail}}},
};

const T_FIELDS<T_CAB_EDGE> EDGE = {{"height", &T_CAB_EDGE::height}, {"front", &T_CAB_EDGE::front}, {"half", &T_CAB_EDGE::half},
                                   {"corner", &T_CAB_EDGE::corner}, {"sharp", &T_CAB_EDGE::sharp}};
const T_FIELDS<T_DECK_POINT> DECK = {{"y", &T_DECK_POINT::y}, {"height", &T_DECK_POINT::height}};

class cReader
{
public:
    explicit cReader(const std::filesystem::path& path) : m_path(path), m_file(path)
    {
        if (!m_file)
            throw std::runtime_error("No file " + path.string());
    }

    T_TRUCK Read()
    {
        for (std::string line; std::getline(m_file, line);)
        {
            ++m_line;
            std::istringstream words(line.substr(0, line.find('#')));
            std::string        word;
            if (words >> word)
                ReadLine(word, words);
        }
        if (m_truck.edges.size() < 2 || m_truck.deck.size() < 2 || m_truck.skins.empty())
            Fail("a truck has at least two edges, two points of its deck and a skin");
        if (!(m_truck.edges.front().height < m_truck.sill && m_truck.sill < m_truck.lintel && m_truck.lintel < m_truck.edges.back().height))
            Fail("the windows lie between the cab's lowest and highest edge, their sill below their lintel");
        if (strcasecmp(m_truck.name.c_str(), m_path.stem().c_str()) != 0)
            Fail("a truck's name is that of its file");
        return std::move(m_truck);
    }

private:
    void ReadLine(const std::string& word, std::istringstream& words)
    {
        if (word == "truck")
            words >> m_truck.name >> m_truck.reference;
        else if (word == "edge")
            ReadEdge(&m_truck.edges.emplace_back(), words);
        else if (word == "deck")
            ReadFields(&m_truck.deck.emplace_back(), DECK, words);
        else if (word == "skin")
            ReadSkin(&m_truck.skins.emplace_back(), words);
        else if (const auto part = PARTS.find(word); part != PARTS.end())
            ReadFields(&m_truck, part->second, words);
        else
            Fail("unknown word " + word);
    }

    template <class Record>
    void ReadFields(Record* record, const T_FIELDS<Record>& fields, std::istringstream& words) const
    {
        for (std::string name; words >> name;)
        {
            const auto field = fields.find(name);
            if (field == fields.end() || !(words >> record->*field->second))
                Fail("no number " + name);
        }
    }

    void ReadEdge(T_CAB_EDGE* edge, std::istringstream& words) const
    {
        ReadFields(edge, EDGE, words);
        if (edge != &m_truck.edges.front() && edge->height < edge[-1].height)
            Fail("the cab's edges go from the bottom up");
    }

    uint32_t ReadColour(const std::string& value) const
    {
        char*               end;
        const unsigned long colour = strtoul(value.c_str(), &end, 16);
        if (*end)
            Fail("no colour " + value);
        return static_cast<uint32_t>(colour);
    }

    void ReadSkin(T_SKIN* skin, std::istringstream& words) const
    {
        std::map<std::string, uint32_t*> colours = {{"main", &skin->main}, {"second", &skin->second}, {"accent", &skin->accent}};
        words >> skin->name >> skin->pattern;
        if (skin->pattern != "slash" && skin->pattern != "stripes" && skin->pattern != "wedge")
            Fail("no pattern " + skin->pattern);
        if (std::ranges::count(m_truck.skins, skin->name, &T_SKIN::name) > 1)
            Fail("another skin is called " + skin->name);
        for (std::string name, value; words >> name;)
        {
            if (!(words >> value))
                Fail("nothing behind " + name);
            if (name == "number")
                skin->number = value;
            else if (const auto colour = colours.find(name); colour != colours.end())
                *colour->second = ReadColour(value);
            else
                Fail("a skin has no " + name);
        }
    }

    [[noreturn]] void Fail(const std::string& what) const
    {
        throw std::runtime_error(m_path.string() + ":" + std::to_string(m_line) + ": " + what);
    }

    std::filesystem::path m_path;
    std::ifstream         m_file;
    int                   m_line = 0;
    T_TRUCK               m_truck;
};
}

T_TRUCK ReadTruck(const std::filesystem::path& path)
{
    return cReader(path).Read();
}
