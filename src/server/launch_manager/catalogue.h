// What a venue offers and owns. Types, formulas and cabinets are referred to by their positions, also in the files.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

constexpr uint32_t MAX_SIMULATOR_TYPES = 8;
constexpr uint32_t MAX_SESSION_TYPES   = 64;
constexpr uint32_t MAX_CABINETS        = 64;
constexpr uint32_t MAX_CATEGORIES      = 64;            // their numbers lie below it
constexpr uint32_t NO_POSITION         = 0xFFFFFFFF;    // of what was removed, or isn't found

using T_SECONDS_BY_TYPE = std::array<uint32_t, MAX_SIMULATOR_TYPES>;

inline uint32_t SecondsFor(const T_SECONDS_BY_TYPE& seconds, uint32_t type)
{
    return type < seconds.size() ? seconds[type] : 0;
}

uint32_t TotalSeconds(const T_SECONDS_BY_TYPE& seconds);

struct cNamedItem
{
    std::string name;
    uint32_t    id      = 0;        // what the game knows it by: its position among all, enabled or not
    bool        enabled = true;     // offered to the operator
};

using T_NAMED_ITEMS = std::vector<cNamedItem>;

// A category of trucks. Its id is the game's number for it.
struct cCategory : cNamedItem
{
    std::string   session;          // in which the game starts
    uint32_t      seats = 0;        // cabinets that may offer it
    T_NAMED_ITEMS tracks, vehicles, gameModes, cameras;
};

enum T_MOTION_TECHNOLOGY : uint32_t { MOTION_DBOX, MOTION_XSIM, MOTION_FORCE_DYNAMICS, MOTION_SARVOK, MOTION_TECHNOLOGY_COUNT };

constexpr const char* TECHNOLOGY_NAMES[MOTION_TECHNOLOGY_COUNT] = {"D-Box", "X-Sim", "Force Dynamics", "Sarvok"};
constexpr uint32_t    MAX_DEMO_INTENSITY                        = 10;

struct cSimulatorType
{
    std::string name          = "Custom";
    uint32_t    technology    = MOTION_DBOX;
    uint32_t    demoIntensity = 0;      // of the seat's motion while nobody sits in it
};

// A formula: paid once, it gives time on every type of simulator.
struct cSessionType
{
    std::string       name  = "Unkown";
    uint32_t          price = 10;       // whole units of the currency
    T_SECONDS_BY_TYPE durations{};
};

// One simulator's machine.
struct cCabinet
{
    std::string                      name;              // as the machine tells it
    uint32_t                         type     = 0;
    bool                             detected = false;
    std::array<bool, MAX_CATEGORIES> categories{};      // those that it offers, by number
    std::array<uint8_t, 6>           macAddress{};

    bool Offers(const cCategory& category) const { return category.id < MAX_CATEGORIES && categories[category.id]; }
};

struct T_CATALOGUE
{
    std::vector<cCategory>      categories;
    T_NAMED_ITEMS               difficulties;
    std::vector<cSimulatorType> simulatorTypes;
    std::vector<cSessionType>   sessionTypes;
    std::vector<cCabinet>       cabinets;

    // False when there is no room.
    bool AddSimulatorType(const cSimulatorType& type);
    bool AddSessionType(const cSessionType& formula);
    bool AddCabinet(const cCabinet& cabinet);

    // Without regard to case. A type's name need only be the beginning of the one asked for.
    uint32_t FindCabinetByName(const std::string& name) const;
    uint32_t FindSimulatorTypeByName(const std::string& name) const;

    cSimulatorType TypeAt(uint32_t position) const;     // a default one when there is none
};

std::vector<const cNamedItem*> EnabledItems(const T_NAMED_ITEMS& items);

bool SameName(const std::string& a, const std::string& b);          // these two without regard to case
bool NameSortsFirst(const std::string& a, const std::string& b);
