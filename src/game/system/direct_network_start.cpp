// "-SERVER" and "-CLIENT": a network race without a page. On the usual port there is no master browser.
#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/system/system_internal.h"
#include "intuition/dialog/message_box.h"
#include "network/network.h"

namespace
{
// Starts a network race straight from the options: Game_DirectNetworkStart hosts if the server
// option is set and joins otherwise. Both ways prepare GameLink in EnterNetworkGame and end in the
// startNetworkGame callback, but Join gets there only if a host was found and its race has room.
// GAME_HOST_FOUND carries the news of a host: it is cleared on entry and polled while FindHost
// pumps the session.
constexpr uint8_t  SERVER_START_DELAY = 30;             // seconds
constexpr uint32_t SEARCHES           = 20;
constexpr uint32_t SEARCH_TIME        = 1'000'000;      // microseconds
constexpr uint32_t PUMP_INTERVAL      = 10;             // milliseconds

void EnterNetworkGame(bool host)
{
    // A flag left from an earlier search would end FindHost before it asked once.
    GameLink.flags &= ~GAME_HOST_FOUND;
    GameLink.flags |= GAME_NETWORK | GAME_BROWSER_ALIVE;
    GameLink.hostsRace = host;
    if (GameOptions.port == DEFAULT_SESSION_PORT)
        UDPSession.SetMasterBrowser(NO_MASTER_BROWSER, _GameBase.system.init.masterBrowserPort);
}

bool FindHost()
{
    // At most 20 rounds of a second each, every one with a new enumeration.
    for (uint32_t search = 0; search < SEARCHES && MainLoop.running && !HasGameFlag(GAME_HOST_FOUND); ++search)
    {
        UDPSession.StartEnumeration(GameOptions.clientHost, GameOptions.port);
        T_TIMEUNIT watch{};
        for (StartTimeUnit(&watch); StopTimeUnit(&watch) < SEARCH_TIME && !HasGameFlag(GAME_HOST_FOUND); ESleep(PUMP_INTERVAL))
            UDPSession.Manage(PUMP_INTERVAL);
    }
    return HasGameFlag(GAME_HOST_FOUND);
}

bool Host()
{
    EnterNetworkGame(true);
    // On another port the option is used up here, so Game_WantsDirectStart no longer counts it.
    if (GameOptions.port == DEFAULT_SESSION_PORT)
        _GameBase.system.config.startDelay = SERVER_START_DELAY;
    else
        GameOptions.server = NOT_GIVEN;
    _GameBase.system.init.startNetworkGame();
    return true;
}

bool Join()
{
    EnterNetworkGame(false);
    const bool found = FindHost();
    // This comes before the result is looked at, so a failed search uses up the option too.
    if (GameOptions.port != DEFAULT_SESSION_PORT)
        GameOptions.client = NOT_GIVEN;
    if (!found)
        return false;

    const CMBGameDesc5& game = _GameBase.system.foundGame;
    if (game.players >= game.maxPlayers)
    {
        Game_NewMsgBox(nullptr, Game_Text(GAME_TEXT_NETWORK_RACE), Game_Text(GAME_TEXT_RACE_FULL), BOX_MODAL, GAME_TEXT_RACE_FULL);
        return false;
    }
    // The host's numbers replace those of this command line.
    GameOptions.computerDrivers = static_cast<int8_t>(game.race.computerDrivers);
    GameOptions.laps            = static_cast<int8_t>(game.race.laps);
    _GameBase.system.init.startNetworkGame();
    return true;
}
}

bool Game_DirectNetworkStart()
{
    if (!_GameBase.system.init.startNetworkGame || !NetworkStarted)
    {
        myprintf(0, "No network race can be started");
        return false;
    }
    return GameOptions.server > 0 ? Host() : Join();
}
