/*
 * Turns a truck's description file into a T_TRUCK. The reader takes the file line by line, cuts
 * off what follows '#', and lets the first word choose what the rest is read into: a part's
 * fields, which overwrite defaults in the truck, or a new edge, deck point or skin at the end of
 * its list. Tables tie the words of the file to members and their bounds. What one line can tell
 * is checked as it is read; what takes several lines is checked after the last. A failed check
 * throws, so the caller gets a complete truck or none.
 */
#include "description.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <strings.h>

#include "cab.h"

namespace
{
// A truck with a value beyond these bounds would be built all the same: with its driver outside, or with lamps without end.
template <class Record>
struct T_FIELD
{
    // A pointer to member, so that one ReadFields serves trucks, edges and deck points alike. It
    // also means that counts such as bars and horns have to be floats.
    float Record::* value;
    float           lowest, highest;
};
template <class Record>
using T_FIELDS = std::map<std::string, T_FIELD<Record>>;

// The first word of a line, then the names that may follow it, with bounds that are themselves
// allowed. "wheels front -1.8 rear 2.1" sets two members and leaves the others at their defaults.
// For jets the lowest radius is 0.1, so a truck without them has no such line and keeps its 0.
const std::map<std::string, T_FIELDS<T_TRUCK>> PARTS = {
    {"engine", {{"power", {&T_TRUCK::power, 0, 9999}}, {"speed", {&T_TRUCK::speed, 0, 999}}}},
    {"wheels", {{"front", {&T_TRUCK::frontAxle, -2.1f, -1.5f}}, {"rear", {&T_TRUCK::rearAxle, 0.5f, 6}},
                {"side", {&T_TRUCK::wheelSide, 0.8f, 1.2f}}, {"arch", {&T_TRUCK::arch, 0.5f, 0.75f}}}},
    {"cab", {{"rear", {&T_TRUCK::cabRear, -1.1f, -0.8f}}, {"bulge", {&T_TRUCK::bulge, 0, 0.5f}}}},
    {"windows", {{"sill", {&T_TRUCK::sill, 1.2f, 1.9f}}, {"lintel", {&T_TRUCK::lintel, 2.1f, 2.9f}},
                 {"rear", {&T_TRUCK::doorWindowRear, -2, -0.9f}}}},
    {"grille", {{"bottom", {&T_TRUCK::grilleBottom, 0.2f, 2}}, {"top", {&T_TRUCK::grilleTop, 0.2f, 2}},
                {"low", {&T_TRUCK::grilleLow, 0.1f, 1.3f}}, {"high", {&T_TRUCK::grilleHigh, 0.1f, 1.3f}},
                {"bars", {&T_TRUCK::bars, 0, 50}}}},
    {"lamps", {{"bottom", {&T_TRUCK::lampBottom, 0.2f, 2}}, {"top", {&T_TRUCK::lampTop, 0.2f, 2}},
               {"inner", {&T_TRUCK::lampInner, 0, 1.3f}}, {"outer", {&T_TRUCK::lampOuter, 0, 1.3f}},
               {"slant", {&T_TRUCK::lampSlant, -0.5f, 0.5f}}}},
    {"roof", {{"visor", {&T_TRUCK::visor, 0, 0.5f}}, {"lamps", {&T_TRUCK::roofLamps, 0, 50}}, {"horns", {&T_TRUCK::horns, 0, 10}},
              {"spoiler", {&T_TRUCK::spoiler, 0, 1}}}},
    {"exhausts", {{"stacks", {&T_TRUCK::stacks, 0, 1}}}},
    {"jets", {{"radius", {&T_TRUCK::jets, 0.1f, 0.3f}}}},
    {"fairing", {{"tail", {&T_TRUCK::tail, 1, 8}}}},
};

// No range but that of sharp contains 0. ReadEdge relies on this: a 0 in one of the other members
// means that the line did not give it.
const T_FIELDS<T_CAB_EDGE> EDGE = {{"height", {&T_CAB_EDGE::height, 0.1f, 3.5f}}, {"front", {&T_CAB_EDGE::front, -3.3f, -1.3f}},
                                   {"half", {&T_CAB_EDGE::half, 0.5f, 1.35f}}, {"corner", {&T_CAB_EDGE::corner, 0.01f, 0.5f}},
                                   {"sharp", {&T_CAB_EDGE::sharp, 0, 1}}};
// Here 0 is a valid y, so ReadDeckPoint tests the height alone for a field left out.
const T_FIELDS<T_DECK_POINT> DECK = {{"y", {&T_DECK_POINT::y, -2, 8}}, {"height", {&T_DECK_POINT::height, 0.8f, 2}}};

class cReader
{
public:
    explicit cReader(const std::filesystem::path& path) : m_path(path), m_file(path)
    {
        // A stream that cannot open its file does not throw by itself. Without this test the loop
        // in Read would find no lines, and the complaint would be about missing edges.
        if (!m_file)
            throw std::runtime_error("No file " + path.string());
    }

    // Works once for a reader: it uses up the stream and moves the truck out.
    T_TRUCK Read()
    {
        for (std::string line; std::getline(m_file, line);)
        {
            // Counted before the line is read, so the first one is 1 and blank lines count too;
            // messages then agree with an editor.
            ++m_line;
            // Without a '#', find gives npos and substr takes the whole line.
            std::istringstream words(line.substr(0, line.find('#')));
            std::string        word;
            if (words >> word)
                ReadLine(word, words);
        }
        // From here on Fail leaves out the line number, as these mistakes belong to no single
        // line.
        m_line = 0;
        CheckWhole();
        return std::move(m_truck);
    }

private:
    // What no single line can tell.
    void CheckWhole() const
    {
        const T_TRUCK& truck = m_truck;
        // Has to come first: the next check takes the first and last edge, which an empty list
        // lacks, and DeckHeightAt needs two points to draw a line between.
        if (truck.edges.size() < 2 || truck.deck.size() < 2 || truck.skins.empty())
            Fail("a truck has at least two edges, two points of its deck and a skin");
        if (!(truck.edges.front().height < truck.sill && truck.sill < truck.lintel && truck.lintel < truck.edges.back().height))
            Fail("the windows lie between the cab's lowest and highest edge, their sill below their lintel");
        constexpr float beforeDashboard = -2.7f;
        // Ahead is -y, so a greater y lies farther back: -2.6 fails, -2.9 passes.
        if (cCab(truck).OutlineAt(truck.sill).front > beforeDashboard)
            Fail("where the windows begin, the cab's front is at -2.7 or farther ahead: else the dashboard stands before it");
        if (truck.grilleBottom >= truck.grilleTop || truck.lampBottom >= truck.lampTop || truck.lampInner >= truck.lampOuter)
            Fail("the grille and the lamps have their top above their bottom, the lamps their outer end beyond the inner one");
        // With the defaults the arch ends at 2.05 + 0.57 = 2.62, ahead of the tail at 2.95. The
        // fairing's columns are sorted by y and count on the tail being the rearmost.
        if (truck.rearAxle + truck.arch >= truck.tail)
            Fail("the tail lies behind the arch of the rear wheels");
        // The stem has neither folder nor extension, and case does not matter: anvil.txt may hold
        // the truck Anvil.
        if (strcasecmp(truck.name.c_str(), m_path.stem().c_str()) != 0)
            Fail("a truck's name is that of its file");
    }

    // A new edge, point or skin is appended before it is read, so the functions below find it as
    // the last of its list and can compare it with those before it. A part's line may come twice;
    // the later values count.
    void ReadLine(const std::string& word, std::istringstream& words)
    {
        if (word == "truck")
        {
            m_truck.name      = ReadName(words);
            m_truck.reference = ReadName(words);
        }
        else if (word == "edge")
            ReadEdge(&m_truck.edges.emplace_back(), words);
        else if (word == "deck")
            ReadDeckPoint(&m_truck.deck.emplace_back(), words);
        else if (word == "skin")
            ReadSkin(&m_truck.skins.emplace_back(), words);
        else if (const auto part = PARTS.find(word); part != PARTS.end())
            ReadFields(&m_truck, part->second, words);
        else
            Fail("unknown word " + word);
    }

    // Scripts separate words by commas, and pictures are files of these names.
    std::string ReadName(std::istringstream& words) const
    {
        std::string name;
        words >> name;
        if (name.find_first_of(",=\"'/\\:") != std::string::npos)
            Fail("a name has no comma, quote, apostrophe, equals sign, colon or slash: " + name);
        // Bytes, not letters: in UTF-8 an accented letter takes two or more.
        if (name.size() > 31)       // network games cut longer ones
            Fail("a name has at most 31 bytes: " + name);
        return name;
    }

    // Reads pairs of name and number to the end of the line, in any order. Members that are not
    // named keep their value.
    template <class Record>
    void ReadFields(Record* record, const T_FIELDS<Record>& fields, std::istringstream& words) const
    {
        for (std::string name; words >> name;)
        {
            const auto field = fields.find(name);
            // The test for end() must stay first, since the second half uses the field. That half
            // reads the number straight into the record, so a missing or malformed number gets the
            // same message as an unknown name.
            if (field == fields.end() || !(words >> record->*field->second.value))
                Fail("no number " + name);
            const auto& [value, lowest, highest] = field->second;
            // The value is already in the record by now, which does no harm because Fail throws
            // and the truck is dropped.
            if (record->*value < lowest || record->*value > highest)
            {
                std::ostringstream bounds;
                bounds << name << " must be between " << lowest << " and " << highest;
                Fail(bounds.str());
            }
        }
    }

    void ReadEdge(T_CAB_EDGE* edge, std::istringstream& words) const
    {
        ReadFields(edge, EDGE, words);
        if (edge->height == 0 || edge->front == 0 || edge->half == 0 || edge->corner == 0)
            Fail("an edge has a height, front, half and corner");
        // edge[-1] is the edge before, as this one lies in the truck's list; the test for the
        // front keeps the first from looking outside it. Equal heights are allowed.
        if (edge != &m_truck.edges.front() && edge->height < edge[-1].height)
            Fail("the cab's edges go from the bottom up");
    }

    void ReadDeckPoint(T_DECK_POINT* point, std::istringstream& words) const
    {
        ReadFields(point, DECK, words);
        if (point->height == 0)
            Fail("a point of the deck has a height");
        // Stricter than for edges: DeckHeightAt divides by the distance between neighbours, which
        // must not be 0.
        if (point != &m_truck.deck.front() && point->y <= point[-1].y)
            Fail("the deck's points go from the cab to the tail");
    }

    uint32_t ReadColour(const std::string& value) const
    {
        // strtoul alone would accept a sign or "0x" and stop silently at the first wrong
        // character. Six digits fill 0xRRGGBB exactly: F0B410 has red F0, green B4 and blue 10.
        if (value.size() != 6 || value.find_first_not_of("0123456789ABCDEFabcdef") != std::string::npos)
            Fail("no colour " + value + ": it has six digits, as in F0B410");
        return static_cast<uint32_t>(strtoul(value.c_str(), nullptr, 16));
    }

    // Name and pattern have fixed places; pairs of a name and a value follow in any order. Colours
    // that are left out stay 0, which is black.
    void ReadSkin(T_SKIN* skin, std::istringstream& words) const
    {
        std::map<std::string, uint32_t*> colours = {{"main", &skin->main}, {"second", &skin->second}, {"accent", &skin->accent}};
        skin->name = ReadName(words);
        words >> skin->pattern;
        if (skin->pattern != "slash" && skin->pattern != "stripes" && skin->pattern != "wedge")
            Fail("no pattern " + skin->pattern);
        // The new skin is in the list already and counts itself, hence more than 1.
        if (std::ranges::count(m_truck.skins, skin->name, &T_SKIN::name) > 1)
            Fail("another skin is called " + skin->name);
        for (std::string name, value; words >> name;)
        {
            if (!(words >> value))
                Fail("nothing behind " + name);
            // Kept as text, so a leading zero as in 07 survives.
            if (name == "number")
                skin->number = value;
            else if (const auto colour = colours.find(name); colour != colours.end())
                *colour->second = ReadColour(value);
            else
                Fail("a skin has no " + name);
        }
    }

    // Gives "path:12: what" while lines are read and "path: what" afterwards. It must not return,
    // as its callers go on as if their condition held.
    [[noreturn]] void Fail(const std::string& what) const
    {
        throw std::runtime_error(m_path.string() + (m_line ? ":" + std::to_string(m_line) : "") + ": " + what);
    }

    std::filesystem::path m_path;
    std::ifstream         m_file;
    int                   m_line = 0;       // 0 for what concerns the whole truck
    T_TRUCK               m_truck;
};
}

T_TRUCK ReadTruck(const std::filesystem::path& path)
{
    return cReader(path).Read();
}
