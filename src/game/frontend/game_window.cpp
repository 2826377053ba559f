// The game as an application of the interface.
#include "game/game_window.h"

#include "game/game_base.h"
#include "game/game_options.h"
#include "intuition/application/application.h"
#include "intuition/input/keyboard.h"

static uint32_t GameWindowMsg(t_Window*, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        Game_KillSystem();
    return 0;
}

static uint32_t RaceWindowMsg(t_Window*, uint32_t key, uint32_t message, void*)
{
    if (message == ACT_KEY && key == KEY_ESCAPE)
        Game_TogglePauseMenu();
    return 0;
}

t_Window* OpenGameWindow(T_CREATE_APPLICATION* create)
{
    SetApplicationResourcePath(create->state, "HVN");
    T_GAMEINIT init;
    Game_DefaultGameInit(&init);
    init.title             = "Halvorn";
    init.configName        = "AppHVNConfig";
    init.recordsName       = "AppHVNRecords";
    init.gameScript        = "Games\\HVN.ini";
    init.autopilots        = "Games\\HVN_AutoPilots";
    init.windowMessage     = GameWindowMsg;
    init.gameControl       = RaceWindowMsg;
    init.versionMajor      = 1;
    init.versionMinor      = 14;
    init.defaultCategory   = 4;
    init.masterBrowserPort = 5556;

    t_Window* window = Game_InitSystem(create, &init);
    if (window && Game_WantsDirectStart() && !Game_DirectStart())
        Game_RequestExit(false, false);
    return window;
}
