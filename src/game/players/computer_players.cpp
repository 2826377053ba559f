/*
 * Makes the computer's drivers from an XML table and lets them change paints for a race.
 * InstallAutopilots moves the old drivers aside, makes new ones row by row until a name is empty,
 * carries points over and frees the old ones. Where the table gives no usable car or skin, one of
 * the least used is picked at random, with counters that last for one install.
 * Game_KeepPaintsApart notes in ownPaints what a driver wore before it repaints him, and
 * Game_GiveOwnPaintsBack restores that.
 */
#include "game/players/computer_players.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <utility>
#include <vector>

#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/skin/skin_set.h"
#include "vuzivov/random.h"

constexpr uint32_t DRIVERS_A_CATEGORY = 16;

enum T_DRIVER_CELL : uint32_t { CELL_NAME, CELL_PLATE, CELL_CAR, CELL_SKIN, CELL_CATEGORY, CELL_COUNTRY };

// --- Choosing evenly

t_Node* Game_PickRandomNodeWithEqualise(const t_List* list, std::span<uint32_t> counters)
{
    if (IsListEmpty(list))
        return nullptr;
    const uint32_t least = std::ranges::min(counters);
    int64_t        skip  = Random() % std::ranges::count(counters, least);
    uint32_t       index = 0;
    // Passes over as many of the least used nodes as skip says. With counters 1, 0, 2, 0 and a
    // skip of 1 it goes by index 1 and stops at 3. The nodes with higher counters don't lower
    // skip, as the first test already holds for them.
    while (counters[index] != least || skip-- > 0)
        ++index;
    ++counters[index];
    return StepListEntries(list, index);
}

static const t_List* SkinsOf(const T_PLAYER* player)
{
    // The skins belong to the car, so the car must be set before a skin is picked.
    const T_VEHICLE_SKINS* set = FindVehicleSkinSet(TextOf(player->categoryConfig->car));
    return set ? &set->entries : nullptr;
}

const char* Game_PickRandomSkin(const T_PLAYER* player, std::span<uint32_t> counters)
{
    const t_List* skins = SkinsOf(player);
    // Without a skin set the counters aren't looked at, so they may be empty then.
    const t_Node* skin  = skins ? Game_PickRandomNodeWithEqualise(skins, counters) : nullptr;
    return skin ? skin->name : "Black";
}

// --- The table

namespace {

// How often each node of a list was picked.
class cUsage
{
public:
    std::span<uint32_t> Of(const t_List* list)
    {
        // Counts the list at the first request only; later ones get the same counters. A map
        // doesn't move its values when it grows, so a span handed out earlier stays valid. A null
        // list gets no counters.
        return m_counters.try_emplace(list, list ? CountListEntries(list) : 0).first->second;
    }

private:
    std::map<const t_List*, std::vector<uint32_t>> m_counters;
};

}

static const char* Cell(const t_List& row, T_DRIVER_CELL cell)
{
    // A row may be short: a cell that it lacks reads as an empty text, which for the name ends the
    // table.
    return cell < CountListEntries(&row) ? TextOf(static_cast<const T_XML_CELL*>(StepListEntries(&row, cell))->text) : "";
}

static void ChooseCarAndSkin(T_PLAYER* driver, const t_List& row, cUsage* usage)
{
    const t_List* cars = &Game_FindCategory(driver->categoryId)->cars;
    const t_Node* car  = FindNode(cars->head, Cell(row, CELL_CAR));
    // A car that isn't in the category is treated like none. Cars named by the table leave the
    // counters as they are; only picked ones count.
    Game_SetPlayerCar(driver, (car ? car : Game_PickRandomNodeWithEqualise(cars, usage->Of(cars)))->name);
    if (!Game_SetPlayerSkinByName(driver, Cell(row, CELL_SKIN)))
        Game_SetPlayerSkinByName(driver, Game_PickRandomSkin(driver, usage->Of(SkinsOf(driver))));
}

static void InstallDriver(const t_List& row, uint32_t index, const t_List& former, cUsage* usage)
{
    T_PLAYER* driver = Game_CreateNewPlayer(&_GameBase.players.computer, Cell(row, CELL_NAME), ParseULong(Cell(row, CELL_CATEGORY)), 0);
    if (!driver)
        return;
    // The points are found by category and name, whatever the case of the letters.
    for (const T_PLAYER* before : NodesOf<T_PLAYER>(former))
        if (before->categoryId == driver->categoryId && CompareNoCase(before->name, driver->name) == 0)
            driver->totalPoints = before->totalPoints;
    // The index counts rows from 0: 18 gives player number 2 and net id 82. A driver who can't be
    // made leaves a gap.
    driver->playerNumber = uint8_t(index % DRIVERS_A_CATEGORY);
    driver->country      = ParseUShort(Cell(row, CELL_COUNTRY));
    driver->netId        = FIRST_COMPUTER_NET_ID + int32_t(index);
    snprintf(driver->plate, sizeof(driver->plate), "%s", Cell(row, CELL_PLATE));
    ChooseCarAndSkin(driver, row, usage);
}

void InstallAutopilots(const char* name)
{
    t_List former, row;
    InitList(&former, "Former computer players", Game_FreePlayer, 0);
    InitSimpleList(&row);
    // The old drivers must outlive the reading, as InstallDriver looks up their points. They are
    // freed at the end whether or not the table could be opened.
    TransferList(&_GameBase.players.computer, &former);

    if (t_Script* script = Game_OpenScript((name + std::string(".xml")).c_str()))
    {
        cUsage usage;
        for (uint32_t index = 0; ReadXmlRow(script, &row) && Cell(row, CELL_NAME)[0]; ++index)
            InstallDriver(row, index, former, &usage);
        EmptyList(&row, sizeof(T_XML_CELL));
        RemoveResource(script);
    }
    else
        myprintf(1, "InstallAutopilots: Could not open %s", name);
    EmptyList(&former, sizeof(T_PLAYER));
}

// --- Paints

namespace {

// Holds copies of the names, so a noted paint outlasts the driver's change to another.
struct T_PAINT
{
    std::string car, skin;

    bool operator==(const T_PAINT&) const = default;
};

T_PAINT PaintOf(const T_PLAYER* player)
{
    return player->objConfig ? T_PAINT{TextOf(player->objConfig->car), TextOf(player->objConfig->skin)} : T_PAINT{};
}

uint32_t CountWearers(std::span<T_PLAYER* const> players, const T_PAINT& paint)
{
    return uint32_t(std::ranges::count(players, paint, PaintOf));
}

// Without those that players have made: these are theirs.
std::vector<T_PAINT> PaintsOf(const T_CATEGORY* category)
{
    std::vector<T_PAINT> paints;
    for (const t_Node* car : NodesOf<t_Node>(category->cars))
        if (const T_VEHICLE_SKINS* set = FindVehicleSkinSet(car->name))
            for (const T_SKIN_ENTRY* skin : set->entries)
                if (skin->isShipped)
                    paints.push_back({car->name, skin->name});
    return paints;
}

void Wear(T_PLAYER* driver, const T_PAINT& paint)
{
    Game_SetPlayerCar(driver, paint.car.c_str());
    Game_SetPlayerSkinByName(driver, paint.skin.c_str());
}

// These are plain pointers: a driver must live until his paint has been given back.
std::vector<std::pair<T_PLAYER*, T_PAINT>> ownPaints;       // of those who wear another

}

// A driver may change to another's truck, but not to one that only people drive: its jets would decide the race.
void Game_KeepPaintsApart(std::span<T_PLAYER* const> people, std::span<T_PLAYER* const> drivers)
{
    const auto isDriven = [drivers](const T_PAINT& paint)
    { return std::ranges::any_of(drivers, [&](const T_PLAYER* driver) { return PaintOf(driver).car == paint.car; }); };
    for (T_PLAYER* driver : drivers)
    {
        if (CountWearers(people, PaintOf(driver)) == 0)
            continue;
        std::vector<T_PAINT> free = PaintsOf(Game_FindCategory(driver->categoryId));
        std::erase_if(free, [&](const T_PAINT& paint) { return CountWearers(people, paint) > 0 || !isDriven(paint); });
        if (free.empty())
            return;
        // The pair is compared from the left: fewest wearers first, then his own truck, as false
        // sorts before true. So another truck's paint without wearers, (0, true), beats one of his
        // own with one wearer, (1, false). The wearers are counted anew for each driver, so a
        // paint just given away counts for the next.
        const T_PAINT paint = *std::ranges::min_element(free, {}, [&](const T_PAINT& each) {
            return std::pair(CountWearers(drivers, each), each.car != TextOf(driver->objConfig->car));
        });
        // Has to come before Wear, after which PaintOf would return the new paint.
        ownPaints.emplace_back(driver, PaintOf(driver));
        Wear(driver, paint);
    }
}

void Game_GiveOwnPaintsBack()
{
    // The exchange empties the list, so a second call changes nothing.
    for (const auto& [driver, paint] : std::exchange(ownPaints, {}))
        Wear(driver, paint);
}
