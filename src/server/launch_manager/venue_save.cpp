// Writing the venue's files.
#include <algorithm>
#include <cctype>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "server/launch_manager/file_names.h"
#include "server/launch_manager/players.h"
#include "server/launch_manager/venue_files.h"

namespace
{
// The engine's writer takes a block of its fixed pool for each field, which the log of a few years would exhaust.
class cScriptText
{
public:
    // Writes the keyword, an equals sign, the fields and a line end. Each argument goes to the Put
    // for its type, and a range spreads into one field per element: the number 7 followed by a
    // range of 0 and 60 gives 7,0,60.
    void Line(const char* keyword, const auto&... fields)
    {
        text.append(keyword).append("=");
        m_separator = "";
        (Put(fields), ...);
        text += "\r\n";
    }

    void Section(const T_VENUE_FILE& file) { text.append("[").append(file.section).append("]\r\n"); }

    std::string text;

private:
    // The exchange hands out the old separator and leaves a comma behind, so the first field of a
    // line gets none and the later ones do.
    void Field(const std::string& field) { text.append(std::exchange(m_separator, ",")).append(field); }
    void Put(uint32_t number) { Field(std::to_string(number)); }

    // Names also come from the network: none may end its field or its line.
    void Put(std::string name)
    {
        std::ranges::replace(name, '"', '\'');
        std::ranges::replace_if(name, [](uint8_t byte) { return byte < ' '; }, ' ');
        // Only plain ASCII letters and digits go without quotes: Bob42 stays as it is, while Le
        // Mans and an empty name are quoted. Testing for 0x80 first keeps the locale out of the
        // decision.
        const bool isWord = !name.empty() && std::ranges::all_of(name, [](uint8_t byte) { return byte < 0x80 && isalnum(byte); });
        Field(isWord ? name : '"' + name + '"');
    }

    // Only the name: a caller that needs the enabled flag passes it as a field of its own.
    void Put(const cNamedItem& item) { Put(item.name); }

    void Put(const std::ranges::range auto& fields)
    {
        for (const auto& field : fields)
            Put(field);
    }

    const char* m_separator = "";
};

// Each value follows its index, zeros included: 30 and 0 become 0,30,1,0.
std::vector<uint32_t> Pairs(const T_SECONDS_BY_TYPE& seconds)
{
    std::vector<uint32_t> pairs;
    for (uint32_t type = 0; type < seconds.size(); ++type)
        pairs.insert(pairs.end(), {type, seconds[type]});
    return pairs;
}

// Turns the flags into the numbers of those set: flags 0 and 3 give 0,3. With none set, the
// cabinet's line simply ends sooner.
std::vector<uint32_t> OfferedNumbers(const cCabinet& cabinet)
{
    std::vector<uint32_t> numbers;
    for (uint32_t number = 0; number < MAX_CATEGORIES; ++number)
        if (cabinet.categories[number])
            numbers.push_back(number);
    return numbers;
}

// One entry per configured cabinet, in their order. Those without a panel stay 0, and if two
// panels share a cabinet the later one counts.
std::vector<uint32_t> PlayersByCabinet(T_VENUE& venue)
{
    std::vector<uint32_t> entries(venue.catalogue.cabinets.size());
    for (const cSimulatorSlot& slot : venue.Panels())
        if (slot.cabinet < entries.size())      // the director may have removed cabinets
            entries[slot.cabinet] = PlayerEntry(venue, slot.player);
    return entries;
}

void AddPlayers(cScriptText& script, const T_VENUE& venue)
{
    for (const cPlayer& player : venue.players)
        script.Line("PlayerM", player.nickname, player.value, Pairs(player.credit));
}

std::string FreeName(const std::string& path)
{
    for (uint32_t number = 1;; ++number)
        if (const std::string name = path + ".unreadable" + std::to_string(number); !PlainFileExists(name.c_str()))
            return name;
}

// The section line goes in front here, so callers collect only what belongs below it.
bool Write(const T_VENUE_FILE& file, const cScriptText& lines)
{
    cScriptText script;
    script.Section(file);
    script.text += lines.text;
    return SaveFile(file.path, script.text.data(), script.text.size(), VENUE_CRYPT_MODE) == FILE_OK;
}

// Perhaps only the keys are missing: then nothing can be written either, and the file gets its name back.
bool ReplaceUnreadable(T_VENUE& venue, const T_VENUE_FILE& file, const cScriptText& lines)
{
    const std::string stored = file.StoredPath(), kept = FreeName(stored);
    if (!RenameHostFile(stored.c_str(), kept.c_str()))
        return false;
    if (!Write(file, lines))
    {
        // The entry in unreadableFiles stays as well, so the next save goes the same way again.
        RenameHostFile(kept.c_str(), stored.c_str());
        return false;
    }
    // The new file is readable, so later saves write straight over it.
    venue.unreadableFiles.erase(file.path);
    venue.desk.Tell(FormatText(Translated("%s could not be read. It is kept as %s.", "%s était illisible. Il est conservé sous le nom %s."),
                               stored.c_str(), kept.c_str()), TEXT_CAUTION);
    return true;
}

bool TryToSave(T_VENUE& venue, const T_VENUE_FILE& file, const cScriptText& lines)
{
    // An unreadable file that has since gone from the disk needs no rescue, and is simply written
    // anew.
    const bool isInTheWay = venue.unreadableFiles.contains(file.path) && PlainFileExists(file.StoredPath().c_str());
    return isInTheWay ? ReplaceUnreadable(venue, file, lines) : Write(file, lines);
}

bool TellUnless(bool saved, T_VENUE& venue, const T_VENUE_FILE& file)
{
    if (!saved)
        TellNotSaved(venue, file.StoredPath());
    return saved;
}

bool Save(T_VENUE& venue, const T_VENUE_FILE& file, const cScriptText& lines)
{
    return TellUnless(TryToSave(venue, file, lines), venue, file);
}
}

void TellNotSaved(T_VENUE& venue, const std::string& what)
{
    venue.desk.Tell(FormatText(Translated("%s could not be saved !", "%s n'a pas pu être enregistré !"), what.c_str()));
}

bool SaveCategories(T_VENUE& venue)
{
    // Only the Category line carries the id. The lines after it belong to the category by their
    // place, so they must follow it directly.
    cScriptText script;
    for (const cCategory& category : venue.catalogue.categories)
    {
        script.Line("Category", category.id, category.name, category.session, category.enabled, category.seats);
        script.Line("GameModes", category.gameModes);
        for (const cNamedItem& track : category.tracks)
            script.Line("Event", track.name, track.enabled);
        for (const cNamedItem& vehicle : category.vehicles)
            script.Line("Vehicle", vehicle.name, vehicle.enabled);
        script.Line("Cameras", category.cameras);
    }
    script.Line("Difficulties", venue.catalogue.difficulties);
    script.Line("SimOption_Force", venue.locks);
    return Save(venue, CATEGORY_FILE, script);
}

bool SavePlayers(T_VENUE& venue)
{
    cScriptText script;
    AddPlayers(script, venue);
    return Save(venue, PLAYERS_FILE, script);
}

bool SaveLaunchConfig(T_VENUE& venue)
{
    cScriptText script;
    // These lines carry no index: types, formulas and cabinets are numbered by their order here,
    // which other records rely on.
    for (const cSimulatorType& type : venue.catalogue.simulatorTypes)
        script.Line("SimType", type.name, type.technology, type.demoIntensity);
    for (const cSessionType& formula : venue.catalogue.sessionTypes)
        script.Line("SessionM", formula.name, formula.price, Pairs(formula.durations));
    for (const cCabinet& cabinet : venue.catalogue.cabinets)
        script.Line("Cabinet", cabinet.name, cabinet.type, cabinet.macAddress, OfferedNumbers(cabinet));
    script.Line("HOURS", venue.settings.startHour, venue.settings.finishHour);
    script.Line("DEMO", venue.settings.demoFrequency, venue.settings.demoDuration);
    for (const cSimulatorSlot& slot : venue.slots)
    {
        script.Line("SimOption", slot.number, slot.options);
        script.Line("SIM_AUTO_DEMO", slot.number, slot.autoDemo);
    }
    script.Line("SimPlayer", PlayersByCabinet(venue));
    // Only the numbers of launches and sales are stored here; the records themselves go to the
    // activity file.
    script.Line("NB_SESSSIONS", uint32_t(venue.launches.size()));
    script.Line("NB_CREDIT", uint32_t(venue.sales.size()));
    script.Line("CASHIER", venue.settings.cashierFlags);
    script.Line("Controller", venue.settings.controller);
    return Save(venue, CONFIG_FILE, script);
}

bool TryToSaveAccounts(T_VENUE& venue)
{
    cScriptText script;
    for (const cLaunchRecord& launch : venue.launches)
    {
        script.Line("SESSION_LAUNCHED", launch.cabinet, launch.type, launch.start, launch.duration, launch.extra);
        // This line doesn't say which launch it means, so it must come right after its
        // SESSION_LAUNCHED. A launch without a player has none.
        if (!launch.player.empty())
            script.Line("SESSION_PLAYER", launch.player, launch.left);
    }
    for (const cCreditRecord& sale : venue.sales)
        script.Line("PLAYER_CREDITED", 0u, sale.formula, sale.time, sale.price, sale.player);
    // A second section in the same file: Write puts the activity section in front of everything,
    // and the players follow under their own heading.
    script.Section(PLAYERS_FILE);
    AddPlayers(script, venue);
    MakeFolder(VENUE_LOGS);
    // Set by a failure and cleared by the next success. Nothing is told here; SaveAccounts does
    // that for callers who want the operator to know.
    venue.hasUnsavedAccounts = !TryToSave(venue, ACTIVITY_FILE, script);
    return !venue.hasUnsavedAccounts;
}

bool SaveAccounts(T_VENUE& venue)
{
    return TellUnless(TryToSaveAccounts(venue), venue, ACTIVITY_FILE);
}

void SaveTimesLeft(T_VENUE& venue)
{
    cScriptText script;
    // Launches without a player are skipped, so position can't identify the rest; player and start
    // time do.
    for (const cLaunchRecord& launch : venue.launches)
        if (!launch.player.empty())
            script.Line("SESSION_LEFT", launch.player, launch.start, launch.left);
    for (const cSimulatorSlot& slot : venue.Panels())
        if (slot.session == DEMO_SESSION)
            script.Line("DEMO_RUNNING", slot.number, uint32_t(slot.demoEnd));
    MakeFolder(VENUE_LOGS);
    Write(TIMES_FILE, script);
}

// The accounts know types, formulas and simulators by their positions in the configuration, which therefore waits until they are stored.
bool SaveVenue(T_VENUE& venue)
{
    // The first failure ends the chain: if the accounts can't be stored, neither the configuration
    // nor the players are written.
    return SaveAccounts(venue) && SaveLaunchConfig(venue) && SavePlayers(venue);
}
