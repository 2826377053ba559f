// From Zell's choices to the core's race, and from its finish back to Zell's lists.
#include <algorithm>

#include "game/menu/title_vehicle.h"
#include "game/online/online.h"
#include "game/system/race_options.h"
#include "picasso/picasso.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
// --- Who races here

void SetLocalPlayers(uint32_t count)
{
    FillLocalSlots(std::clamp(count, 1u, LOCAL_SLOTS));
    for (T_PLAYER* player : _GameBase.players.active)
        if (player && !*TextOf(player->controllers))
            AllocString(&player->controllers, Zell->store.controls.c_str());
    Zell->pages.slot = std::min(Zell->pages.slot, _GameBase.players.activeCount - 1);
}

// --- Settings

void ApplyGamma()
{
    const auto gain = [](size_t colour) { return static_cast<float>(Zell->store.gamma[colour]) / GAMMA_RANGE.usual; };
    SetGammaGains(gain(0), gain(1), gain(2));
}

void TuneCar(const T_PLAYER* player)
{
    if (player && player->car)
        Zell->tuner.Apply(player->car, TuningOf(player), GripOfTyres());
}

// The cars go with their level.
void ForgetCars()
{
    Zell->tuner.ForgetCars();
    Zell->viewRanges.clear();
}

void SaveZell()
{
    const bool saved = SaveStore(Zell->store);
    if (!Game_SaveGameConfig() || !saved)
        SetMenuNoticeIfNone(GAME_TEXT_NOT_SAVED);
}

// --- The start

// A chase is after one rival, and its opponents are the traffic.
static void SetOpponents(T_RACE_SETUP* race, const T_CHOICES& choices, int32_t mode)
{
    constexpr int32_t EASIEST = 50, HARDEST = 100;

    const auto     opponents = static_cast<uint32_t>(choices[CHOICE_OPPONENTS]);
    const T_RANGE& skills    = CHOICE_RANGES[CHOICE_SKILL];
    for (T_CATEGORY* category : _GameBase.system.script.categories)     // a network race may be in another than the player's
        category->trafficCount = mode == MODE_CHASE ? std::min(opponents, MAX_TRAFFIC) : 0;
    race->computerDrivers = mode == MODE_ALONE ? 0 : mode == MODE_CHASE ? 1 : opponents;
    race->driversWait = choices[CHOICE_PLAY_MODE] == PLAY_SWEET;
    const int32_t above = (HARDEST - EASIEST) * (choices[CHOICE_SKILL] - skills.least) / (skills.most - skills.least);
    race->difficulty    = static_cast<uint32_t>(EASIEST + above);
}

// No page here offers damage.
static T_RACE_SETUP PrepareRace(int32_t mode)
{
    const T_CHOICES& choices  = RaceRules();
    const uint32_t   category = Game_LocalPlayer()->categoryId;
    const bool       ghost    = Game_CategoryHasMode(Game_PlayableCategory(category), GAME_MODE_TIME_TRIAL) && choices[CHOICE_GHOST];
    T_RACE_SETUP     race     = Game_ChosenRace(category, mode == MODE_ALONE && ghost ? GAME_MODE_TIME_TRIAL : GAME_MODE_ARCADE);
    race.laps                 = static_cast<uint32_t>(choices[CHOICE_LAPS]);
    race.extras &= ~(EXTRA_DAMAGE | EXTRA_NOT_COUNTED);
    SetOpponents(&race, choices, mode);
    Game_SetRespawn(!(choices[CHOICE_EXTRAS] & EXTRA_NO_RESPAWN));
    SaveZell();
    ForgetCars();
    return race;
}

void ZellBeginRace(bool quick)
{
    SetLocalPlayers(Game_LocalPlayer()->localPlayers);
    if (!Game_HaveDevicesOfTheirOwn())
        return cMenuPage::Of(Game_CurrentPage())->Refuse(TEXT_NO_DEVICE_EACH);
    Zell->lobby.Leave();
    ApplySwitches();
    T_RACE_SETUP race = PrepareRace(quick ? +MODE_RACE : ChoicesOf(Game_LocalPlayer())[CHOICE_MODE]);
    SetFlagsFromCondition(&race.extras, HasUnfairExtras(), EXTRA_NOT_COUNTED);
    FadeOut();
    Game_CloseMenuPages();
    UseDesign(RACE_DESIGN);
    if (!HasSwitch(SWITCH_KEEP_TRUCKS))
        Game_ClearTitleVehicles();
    Game_LaunchLevel(race, race.laps == 0 ? STAGE_FREE_RUN : STAGE_RACE, false);
}

// All race in the host's category, where a guest may have left another truck than the one that he has chosen now.
static void TakeTruckToHost()
{
    const T_PLAYER*   player = Game_LocalPlayer();
    const std::string truck  = TextOf(player->categoryConfig->car);
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        if (category->name == Zell->lobby.Host()->category && FindNode(category->cars.head, truck.c_str()))
            if (T_CATEGORY_CONFIG* there = Game_FindPlayerCategoryConfig(player, category->id))
                AllocString(&there->car, truck.c_str());
}

// The host's race begins by itself when it is full. The pages stay until the level loads, since the joining may still fail. The machines
// must agree on the traffic: there is none. Nor do the unfair extras act in it.
void BeginNetworkRace()
{
    const cNetSession& session = Zell->lobby.Session();
    TakeTruckToHost();
    const int32_t      mode = RaceRules()[CHOICE_MODE];
    const T_RACE_SETUP race = PrepareRace(mode == MODE_CHASE ? +MODE_RACE : mode);
    const auto         people = static_cast<uint32_t>(session.Players().size());
    if (!(session.IsHost() ? Game_HostAtOnce(race, people) : Game_JoinAtOnce(session.HostAddress())))
        ZellHomePage();
}

// --- The finish

void CountFinishedRace()
{
    constexpr uint32_t POINTS[] = {10, 8, 6, 5, 4, 3, 2, 1};

    const auto playMode  = static_cast<uint32_t>(RaceRules()[CHOICE_PLAY_MODE]);
    const auto standings = Game_GetRaceStandings();
    const bool hasRivals = standings.size() > 1;        // a driver alone on the track beats nobody
    size_t     place     = 0;
    for (const T_STANDING& standing : standings)
    {
        if (standing.state == STANDING_FINISHED && !(_GameBase.race.setup.extras & EXTRA_NOT_COUNTED))
            Zell->store.AddTime({TextOf(_GameBase.level.name), standing.player->name, standing.raceTime, playMode, GameLink.laps});
        if (hasRivals && !Game_IsNodeInList(&_GameBase.players.network, standing.player))        // he may share a name with somebody here
        {
            T_COUNTERS& counters = DriverOf(standing.player).counters[_GameBase.system.script.category->name];
            ++counters.races;
            counters.wins += standing.state == STANDING_FINISHED && place == 0;
            counters.points += standing.state != STANDING_OUT && place < std::size(POINTS) ? POINTS[place] : 0;
        }
        ++place;
    }
    SaveZell();
}
}
