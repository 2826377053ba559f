// The hundred computer drivers: every first name with every family name. The core stores them with the players.
#include <cstdio>

#include "game/level/game_vehicles.h"
#include "game/players/computer_players.h"
#include "game/skin/skin_set.h"
#include "plugins/zell/zell.h"

namespace zell
{
constexpr const char* FIRST_NAMES[]  = {"Arno", "Britta", "Cosmo", "Dalia", "Emeric", "Fenna", "Goran", "Hedda", "Ilko", "Jorun"};
constexpr const char* FAMILY_NAMES[] = {"Aldervik", "Brumaire", "Castrel", "Dovany", "Elsmark",
                                        "Farrowe", "Grisel", "Holtby", "Ivarre", "Juhlen"};
// Both lists must have this length, because it wraps the index into either and its square is the
// number of drivers.
constexpr uint32_t    NAMES = std::size(FIRST_NAMES), COUNTRIES = 44;

// Trucks and skins go round, so that neighbours on the grid look different. Those with jets are for people: they would decide the race.
static void Equip(T_PLAYER* driver, const T_CATEGORY* category, uint32_t number)
{
    // A list of pointers of its own, so that leaving out trucks doesn't alter the category.
    std::vector<const t_Node*> trucks = NodesIn(category->cars);
    std::erase_if(trucks, [](const t_Node* truck) { return Game_ReadHasJet(truck->name); });
    if (trucks.empty())
        return;
    const auto  cars = static_cast<uint32_t>(trucks.size());
    const char* car  = trucks[number % cars]->name;
    Game_SetPlayerCar(driver, car);
    // The skin moves on once all trucks have been used. With 3 trucks and 4 skins, drivers 0 to 2
    // step to skin 1, drivers 3 to 5 to skin 2, and driver 9 back to 0. The test for an empty list
    // also keeps the remainder from dividing by zero.
    if (const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(car); skins && !IsListEmpty(&skins->entries))
        Game_SetPlayerSkinByName(driver, StepListEntries(&skins->entries, (number / cars + 1) % CountListEntries(&skins->entries))->name);
}

static void CreateDrivers()
{
    std::vector<const T_CATEGORY*> categories;
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        if (Game_IsCategoryPlayable(category))
            categories.push_back(category);

    for (uint32_t index = 0; index < NAMES * NAMES; ++index)
    {
        // Cuts the hundred into even runs, one for each category. With three categories, drivers 0
        // to 33 get the first, 34 to 66 the second and 67 to 99 the third.
        const T_CATEGORY* category = categories[index * categories.size() / (NAMES * NAMES)];
        // The family name shifts by one after each round of first names, so each pair occurs once.
        // Index 0 is Arno Aldervik and index 10 is Arno Brumaire; without the shift, that would be
        // Aldervik again.
        const char*       family   = FAMILY_NAMES[(index + index / NAMES) % NAMES];
        const std::string name     = Formatted("%s %s", FIRST_NAMES[index % NAMES], family);
        T_PLAYER*         driver   = Game_CreateNewPlayer(&_GameBase.players.computer, name.c_str(), category->id, 0);
        if (!driver)
            return;
        // 7 and 44 share no factor, so all 44 countries come up before one repeats: 0, 7, 14 and
        // so on to 42, then 5.
        driver->country = static_cast<uint16_t>(index * 7 % COUNTRIES);
        // The first five letters of the family name, as in "Alder".
        snprintf(driver->plate, sizeof(driver->plate), "%.5s", family);
        Equip(driver, category, index);
    }
}

void ZellCreateAiPlayers()
{
    if (IsListEmpty(&_GameBase.players.computer))
        CreateDrivers();

    // Stored drivers get their numbers here as well as new ones. Net ids run through the whole
    // list, while player numbers count within a category and begin again at 0 after MAX_RACERS.
    std::map<uint32_t, uint32_t> inCategory;
    int32_t                      netId = FIRST_COMPUTER_NET_ID;
    for (T_PLAYER* driver : _GameBase.players.computer)
    {
        driver->netId        = netId++;
        driver->playerNumber = static_cast<uint8_t>(inCategory[driver->categoryId]++ % MAX_RACERS);
    }
}
}
