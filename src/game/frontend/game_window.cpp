// The game as an application: what it hands to the core, and the messages of its windows.
#include "game/game_window.h"

#include "game/frontend/pages.h"
#include "game/game_options.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "game/replay/game_replay.h"
#include "intuition/application/application.h"
#include "intuition/session/task_bar.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"

constexpr const T_MENU_PAGE* PAGES[] = {
    &HomePage,    &RacePage,    &TruckPage,  &SkinsPage,   &BeforeRacePage, &PausePage,   &ResultsPage, &StandingsPage, &VenueResultsPage,
    &ReplaysPage, &RecordsPage, &PlayerPage, &OptionsPage, &SoundPage,      &DisplayPage, &DrivingPage, &ControlsPage,  &SeatPage,
    &ExportPage,  &NetworkPage, &HostPage,   &AccountPage, &ModelPage,      &EffectsPage, nullptr,
};

// The game window lies below all others of the game, and has no use for the keys.
static void PassFocusOn()
{
    if (Game_IsMenuOpen())
        Game_ActivateMenu();
    else
        SetActiveMenuWindow(FirstOf(_GameBase.system.window->children));
}

static uint32_t GameWindowMessage(t_Window*, uint32_t, uint32_t message, void*)
{
    switch (message)
    {
    case ACT_TERMINATE:
        Game_KillSystem();
        SetGammaGains(1, 1, 1);
        return 1;
    case ACT_KEY:
    case ACT_GAIN_CONTEXT:
        Game_ResetAttractTimer();       // while others covered the game, it counted on
        if (HasGameFlag(GAME_UP))
            PassFocusOn();
        return 0;
    default:
        return 0;
    }
}

static uint32_t GameControl(t_Window*, uint32_t, uint32_t message, void* data)
{
    switch (message)
    {
    case ACT_KEY:
        return Game_TakeRaceKey(static_cast<const T_KEY_MSG*>(data)->key);      // as it was typed: it may be for the chat
    case GAME_MSG_RUN_BEGINS:
        Game_CloseMenuPages();
        return 1;
    default:
        return 0;
    }
}

static T_GAMEINIT DescribeGame()
{
    T_GAMEINIT init;
    Game_DefaultGameInit(&init);
    init.title             = "Halvorn";
    init.configName        = "AppHVNConfig";
    init.recordsName       = "AppHVNRecords";
    init.gameScript        = "Games\\HVN.ini";
    init.autopilots        = "Games\\HVN_AutoPilots";
    init.windowMessage     = GameWindowMessage;
    init.gameControl       = GameControl;
    init.pages             = PAGES;
    init.openHomePage      = Game_OpenHomePage;
    init.openResults       = Game_OpenRacePage;
    init.versionMajor      = 1;         // of the stored players, not of the game: another one drops them
    init.versionMinor      = 14;
    init.defaultCategory   = 4;
    init.masterBrowserPort = 5556;
    return init;
}

t_Window* OpenGameWindow(T_CREATE_APPLICATION* create)
{
    SetApplicationResourcePath(create->state, "HVN");
    const T_GAMEINIT init   = DescribeGame();
    t_Window*        window = Game_InitSystem(create, &init);
    if (!window)
        return nullptr;
    if (_GameBase.system.isFramed)
        ShowTaskBar();
    ShowBrightness();

    if (!Game_WantsDirectStart())
        OpenMenuPage(PAGE_HOME);
    else if (!Game_DirectStart())
        Game_RequestExit(false, false);
    return window;
}
