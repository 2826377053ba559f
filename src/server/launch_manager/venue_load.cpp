// Reading the venue's files. One table of commands serves all four.
#include <algorithm>

#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "host/settings/settings.h"
#include "server/launch_manager/file_names.h"
#include "server/launch_manager/venue_files.h"

namespace
{
// The highest skin number that a slot is given at the start.
constexpr uint32_t         LAST_SKIN       = 15;
// In the order of T_SIMULATOR_OPTION: game mode 1, difficulty 3, laps 1, 15 computer drivers, and
// motion 9 at the end. A new option needs its value at the same place here.
constexpr SimulatorOptions DEFAULT_OPTIONS = {0, 0, 0, 0, 1, 3, 1, 15, 2, 2, 2, 1, 1, 0, 0, 1, 0, 0, 9};

// The fields of a line; a number that is missing is 0.
struct T_FIELDS
{
    // Each read moves it on, so the order of the calls is the order of the fields.
    T_FIELD_CURSOR cursor;

    // The node without a successor is the list's tail, not a field.
    bool        More() const { return cursor->succ != nullptr; }
    uint32_t    Number() { return uint32_t(GetScriptNumber(&cursor)); }
    std::string Text() { return More() ? GetScriptString(&cursor) : ""; }

    // Fills the whole array: a line that ends early sets the rest to 0, also where a default
    // stood.
    void Numbers(auto& numbers)
    {
        for (auto& number : numbers)
            number = static_cast<std::remove_reference_t<decltype(number)>>(Number());
    }

    // Each stands behind its type's position.
    T_SECONDS_BY_TYPE Seconds()
    {
        // Values are stored by their place in the line, whatever position is written before them:
        // "0 600 1 900" gives 600 and 900.
        T_SECONDS_BY_TYPE seconds;
        for (uint32_t& value : seconds)
        {
            Number();
            value = Number();
        }
        return seconds;
    }
};

// --- The configuration

void ReadSimulatorType(T_VENUE& venue, T_FIELDS& line)
{
    cSimulatorType type = {.name = line.Text(), .technology = line.Number()};
    // A line without an intensity gets one that suits its technology.
    type.demoIntensity  = line.More() ? line.Number() : type.technology == MOTION_XSIM ? 7 : 4;
    venue.catalogue.AddSimulatorType(type);
}

void ReadSessionType(T_VENUE& venue, T_FIELDS& line)
{
    // The braces matter here and below: they evaluate from left to right, while the arguments of a
    // call in parentheses could be read in any order.
    venue.catalogue.AddSessionType({line.Text(), line.Number(), line.Seconds()});
}

void ReadCabinet(T_VENUE& venue, T_FIELDS& line)
{
    cCabinet cabinet = {.name = line.Text(), .type = line.Number()};
    line.Numbers(cabinet.macAddress);
    // All that is left of the line are category numbers. One beyond the array is passed over.
    while (line.More())
        if (const uint32_t category = line.Number(); category < MAX_CATEGORIES)
            cabinet.categories[category] = true;
    venue.catalogue.AddCabinet(cabinet);
}

// The fold assigns from left to right, so the members are named in the order of the line's fields.
template <auto... settings>
void ReadSettings(T_VENUE& venue, T_FIELDS& line)
{
    ((venue.settings.*settings = line.Number()), ...);
}

void ReadController(T_VENUE& venue, T_FIELDS& line)
{
    venue.settings.controller = line.Text();
}

void ReadOptions(T_VENUE& venue, T_FIELDS& line)
{
    // The array has one slot more than there are panels, so number 16, the group races' options,
    // is accepted too.
    if (const uint32_t slot = line.Number(); slot < venue.slots.size())
        line.Numbers(venue.slots[slot].options);
}

void ReadAutoDemo(T_VENUE& venue, T_FIELDS& line)
{
    if (const uint32_t slot = line.Number(); slot < venue.slots.size())
        venue.slots[slot].autoDemo = line.Number() != 0;
}

// --- Categories

void Append(T_NAMED_ITEMS& items, const std::string& name, bool enabled)
{
    // The second value is the item's position, taken before it is added: the first gets 0.
    items.push_back({name, uint32_t(items.size()), enabled});
}

void AppendAll(T_NAMED_ITEMS& items, T_FIELDS& line)
{
    while (line.More())
        Append(items, line.Text(), true);
}

void ReadCategory(T_VENUE& venue, T_FIELDS& line)
{
    // It is added before its fields are read, and stays the last one: the item lines that follow
    // find it by that.
    cCategory& category = venue.catalogue.categories.emplace_back();
    category.id         = line.Number();
    category.name       = line.Text();
    category.session    = line.Text();
    category.enabled    = line.Number() != 0;
    category.seats      = line.Number();
}

// These two add to the last category.
template <auto list>
void ReadItem(T_VENUE& venue, T_FIELDS& line)
{
    // Read ahead of the call below, whose arguments have no fixed order. An item that stands
    // before any category is dropped.
    const std::string name = line.Text();
    if (!venue.catalogue.categories.empty())
        Append(venue.catalogue.categories.back().*list, name, line.Number() != 0);
}

// For lines that hold names only, so each item is enabled.
template <auto list>
void ReadItems(T_VENUE& venue, T_FIELDS& line)
{
    if (!venue.catalogue.categories.empty())
        AppendAll(venue.catalogue.categories.back().*list, line);
}

void ReadDifficulties(T_VENUE& venue, T_FIELDS& line)
{
    AppendAll(venue.catalogue.difficulties, line);
}

void ReadLocks(T_VENUE& venue, T_FIELDS& line)
{
    line.Numbers(venue.locks);
    // SIM_SKIN is 3, so the entries 0 to 2 are cleared, whatever the file says.
    std::fill_n(venue.locks.begin(), uint32_t{SIM_SKIN}, 0);    // category, track and truck are always free
}

// --- Players and the log

void ReadOldPlayer(T_VENUE& venue, T_FIELDS& line)
{
    // Such a line has no credit, which stays 0 for each type.
    venue.players.push_back({line.Text(), line.Number()});
}

void ReadPlayer(T_VENUE& venue, T_FIELDS& line)
{
    venue.players.push_back({line.Text(), line.Number(), line.Seconds()});
}

void ReadLaunch(T_VENUE& venue, T_FIELDS& line)
{
    // The player stays empty, which means settled, unless a SESSION_PLAYER line follows.
    venue.launches.push_back({line.Number(), line.Number(), line.Number(), line.Number(), line.Number()});
}

// These two tell of launches that aren't settled: the first of the last one, the second of one among all.
void ReadSessionPlayer(T_VENUE& venue, T_FIELDS& line)
{
    if (venue.launches.empty())
        return;
    cLaunchRecord& launch = venue.launches.back();
    launch.player         = line.Text();
    // Never more than was bought: 900 left of a duration of 600 becomes 600.
    launch.left           = std::min(line.Number(), launch.duration);
}

void ReadSessionLeft(T_VENUE& venue, T_FIELDS& line)
{
    // A launch is known by its player and its start, so the launches must have been read before.
    const std::string player = line.Text();
    const uint32_t    start = line.Number(), left = line.Number();
    // The time left can only shrink: with 400 from the log, 250 here gives 250, but 500 leaves
    // 400.
    for (cLaunchRecord& launch : venue.launches)
        if (launch.player == player && launch.start == start)
            launch.left = std::min(left, launch.left);
}

void ReadDemo(T_VENUE& venue, T_FIELDS& line)
{
    if (const uint32_t slot = line.Number(); slot < venue.slots.size())
    {
        venue.slots[slot].session = DEMO_SESSION;
        venue.slots[slot].demoEnd = line.Number();
    }
}

void ReadSale(T_VENUE& venue, T_FIELDS& line)
{
    // The first number isn't kept, but must be read to get to the formula.
    line.Number();
    venue.sales.push_back({line.Number(), line.Number(), line.Number(), line.Text()});
}

// --- The table. Other lines are passed over: the counts of the log, and who sat at which panel.

struct T_READER
{
    const char* keyword;
    void (*read)(T_VENUE& venue, T_FIELDS& line);
};

using S = T_VENUE_SETTINGS;

// A row's position is its command's id, so rows may be moved or added freely.
constexpr T_READER READERS[] = {
    {"SimType",          ReadSimulatorType},
    {"SessionM",         ReadSessionType},
    {"Cabinet",          ReadCabinet},
    {"HOURS",            ReadSettings<&S::startHour, &S::finishHour>},
    {"DEMO",             ReadSettings<&S::demoFrequency, &S::demoDuration>},
    {"CASHIER",          ReadSettings<&S::cashierFlags>},
    {"Controller",       ReadController},
    {"SimOption",        ReadOptions},
    {"SIM_AUTO_DEMO",    ReadAutoDemo},
    {"Category",         ReadCategory},
    {"Event",            ReadItem<&cCategory::tracks>},
    {"Vehicle",          ReadItem<&cCategory::vehicles>},
    {"GameModes",        ReadItems<&cCategory::gameModes>},
    {"Cameras",          ReadItems<&cCategory::cameras>},
    {"Difficulties",     ReadDifficulties},
    {"SimOption_Force",  ReadLocks},
    {"Player",           ReadOldPlayer},
    {"PlayerM",          ReadPlayer},
    {"SESSION_LAUNCHED", ReadLaunch},
    {"SESSION_PLAYER",   ReadSessionPlayer},
    {"SESSION_LEFT",     ReadSessionLeft},
    {"DEMO_RUNNING",     ReadDemo},
    {"PLAYER_CREDITED",  ReadSale},
};

void LaunchScriptCommand(uint16_t id, t_sList* fields)
{
    T_FIELDS line = {FirstField(fields)};
    // The venue comes from the script, where ReadScript has put it, since the callback has no
    // argument for it.
    READERS[id].read(*UserOf<T_VENUE>(line.cursor), line);
}

void ReadScript(T_VENUE& venue, t_Script* script, const char* section)
{
    std::vector<T_SCRIPT_COMMAND> commands;
    // The size before each addition is the id, and so equals the reader's index.
    for (const T_READER& reader : READERS)
        commands.push_back({reader.keyword, uint16_t(commands.size()), SCRIPT_ALL_FIELDS});
    // An empty entry ends the table.
    commands.push_back({});
    script->user1 = reinterpret_cast<uintptr_t>(&venue);
    ReadScriptCommands(script, section, commands.data(), LaunchScriptCommand);
}

void Load(T_VENUE& venue, const T_VENUE_FILE& file)
{
    // A file that doesn't exist is no failure: the defaults stay, and nothing has to be put aside.
    if (!PlainFileExists(file.StoredPath().c_str()) && !(file.mayBePlain && PlainFileExists(file.path)))
        return;
    uint8_t*   text    = LoadFile(file.path, VENUE_CRYPT_MODE);
    const bool hasText = text && GetLoadFileSize() != 0;       // a bad disk empties some
    t_Script*  script  = hasText ? OpenScript(file.path, 0, text, GetLoadFileSize()) : nullptr;
    if (script)
    {
        ReadScript(venue, script, file.section);
        // Where the log's file has a section of players, it replaces those of the players' file.
        // They are cleared first, or each would be there twice.
        if (file.path == ACTIVITY_FILE.path && FindMarker(script, PLAYERS_FILE.section))
        {
            venue.players.clear();
            ReadScript(venue, script, PLAYERS_FILE.section);
        }
        // The script goes before the text that it was opened on.
        RemoveResource(script);
    }
    else
        venue.unreadableFiles.insert(file.path);
    FreeMem(text);
}

void InitSimulatorSlot(cSimulatorSlot& slot, uint32_t number, uint32_t skin)
{
    // Assigning a new slot also resets its machine, session and group.
    slot                   = {.number = number, .options = DEFAULT_OPTIONS};
    slot.options[SIM_SKIN] = std::min(skin, LAST_SKIN);
}

uint16_t ReadGamePort()
{
    cHostSettings settings(LAUNCH_MANAGER_SETTINGS);
    uint32_t      port = DEFAULT_GAME_PORT;
    // A missing port is written back with its default, so that it can be found and changed in the
    // settings.
    if (!settings.GetNumber("GamePort", &port))
    {
        settings.SetNumber("GamePort", port);
        settings.Save();
    }
    return uint16_t(port);
}
}

// The first cabinet must be set before, as the skins follow from it. The lists are added to, so
// this expects a venue that is still empty.
void LoadVenue(T_VENUE& venue, int32_t category)
{
    venue.gamePort = ReadGamePort();
    for (uint32_t number = 0; number < venue.slots.size(); ++number)
    {
        InitSimulatorSlot(venue.slots[number], number, number + venue.firstCabinet);
        venue.slots[number].options[SIM_CATEGORY] = uint32_t(std::max(category, 0));
    }
    // The order counts: the log may replace the players, and the times correct launches that the
    // log has brought.
    for (const T_VENUE_FILE& file : {CATEGORY_FILE, PLAYERS_FILE, ACTIVITY_FILE, TIMES_FILE, CONFIG_FILE})
        Load(venue, file);
}
