// What the lobby knows and the core's race doesn't ask for: the rules that only Zell has, who starts where, and how the others'
// trucks are tuned. They run through the same physics here as on their own machines.
#include "exec/exec_base.h"
#include "plugins/zell/zell.h"

namespace zell
{
const T_CHOICES& RaceRules()
{
    const T_DRIVER_RECORD* host = Zell->lobby.Host();
    return host ? host->choices : ChoicesOf(Game_LocalPlayer());
}

using T_RACING = std::pair<const cLobby::T_RACER*, T_PLAYER*>;

// Of the same name the first to come is taken for the first.
static std::vector<T_RACING> FindRacers()
{
    std::vector<T_PLAYER*> others;
    for (T_PLAYER* player : _GameBase.players.network)
        others.push_back(player);

    std::vector<T_RACING> racing;
    for (const cLobby::T_RACER& racer : Zell->lobby.Racers())
    {
        const auto other = std::ranges::find(others, racer.record.name, &T_PLAYER::name);
        if (racer.isLocal)
            racing.emplace_back(&racer, Game_LocalPlayer());
        else if (other != others.end())
        {
            racing.emplace_back(&racer, *other);
            others.erase(other);
        }
    }
    return racing;
}

// The core puts people on the grid as they have qualified, and without a qualifying as they have come through the loading.
void OrderNetworkGrid()
{
    if (!HasGameFlag(GAME_NETWORK) || !GameLink.hostsRace || GameLink.stage != STAGE_PREVIEW || _GameBase.race.racesRun > 0)
        return;
    const cSemaphoreLock lock(&_ExecBase.control);
    for (const auto& [racer, player] : FindRacers())
        Game_RecordBestValue(player, racer->startPosition + 1);
}

void TuneNetworkTrucks()
{
    for (const auto& [racer, player] : FindRacers())
        if (!racer->isLocal && player->car && player->objConfig && racer->record.car == TextOf(player->objConfig->car))
            Zell->tuner.Apply(player->car, racer->record.tuning, GripOfTyres());
}
}
