// A network race without a page. On the usual port there is no master browser.
#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "game/game_options.h"
#include "game/online/online_internal.h"
#include "intuition/dialog/message_box.h"
#include "intuition/input/host_event.h"

namespace
{
constexpr uint8_t  SERVER_START_DELAY = 30;             // seconds
constexpr uint32_t SEARCHES           = 20;
constexpr uint32_t SEARCH_TIME        = 1'000'000;      // microseconds
constexpr uint32_t PUMP_INTERVAL      = 10;             // milliseconds

bool Refuse(uint32_t reason)
{
    myprintf(0, "%s", Game_Text(reason));
    if (_GameBase.system.style != STYLE_VENUE || reason == GAME_TEXT_RACE_FULL)
        Game_NewMsgBox(nullptr, Game_Text(GAME_TEXT_NETWORK_RACE), Game_Text(reason), BOX_MODAL, reason);
    return false;
}

bool FindHost(uint32_t address)
{
    GameLink.flags &= ~GAME_HOST_FOUND;
    for (uint32_t search = 0; search < SEARCHES && MainLoop.running && !HasGameFlag(GAME_HOST_FOUND); ++search)
    {
        Game_DisplayAlert(Game_Text(GAME_TEXT_SEARCHING));
        UDPSession.Reset();
        UDPSession.StartEnumeration(address, GameOptions.port);
        if (GameOptions.port == DEFAULT_SESSION_PORT)       // it is the host himself who was asked
            UDPSession.SetMasterBrowser(NO_MASTER_BROWSER, _GameBase.system.init.masterBrowserPort);
        T_TIMEUNIT watch{};
        for (StartTimeUnit(&watch); MainLoop.running && StopTimeUnit(&watch) < SEARCH_TIME && !HasGameFlag(GAME_HOST_FOUND);
             ESleep(PUMP_INTERVAL))
        {
            UDPSession.Manage(PUMP_INTERVAL);
            while (PumpWindowsMessage())
                continue;
        }
    }
    DropWaitingInput();     // whoever pressed something out of impatience hasn't answered what comes next
    return HasGameFlag(GAME_HOST_FOUND);
}
}

bool Game_HostAtOnce(const T_RACE_SETUP& race, uint32_t players)
{
    if (GameOptions.port == DEFAULT_SESSION_PORT)
        _GameBase.system.config.startDelay = SERVER_START_DELAY;
    _OnlineBase.isDirectStart = true;
    HostOn(GameOptions.port != DEFAULT_SESSION_PORT, race, players);
    return true;
}

bool Game_JoinAtOnce(uint32_t host)
{
    if (!FindHost(host))
        return MainLoop.running && Refuse(TEXT_NO_HOST_FOUND);
    const CMBGameDesc5& game = _GameBase.system.foundGame;
    if (game.players >= game.maxPlayers)
        return Refuse(GAME_TEXT_RACE_FULL);

    // There is no page to ask for a password: it is the one that the player would host with.
    _OnlineBase.isDirectStart = true;
    Game_JoinNetworkGame(game, _GameBase.system.config.gamePassword);
    return true;
}
