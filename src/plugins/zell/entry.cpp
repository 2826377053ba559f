// Zell as an application: what it hands to the core, and the messages of the game's and the race's windows.
#include "dynamics/world.h"
#include "exec/Platform/main_thread.h"
#include "game/level/level_windows.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
std::unique_ptr<T_ZELL> Zell;

constexpr const T_MENU_PAGE* PAGES[] = {&Home, &GamePages, &NetworkPages, &OptionsPages, &PausePages, &PlayersPages,
                                        &BestTimesPages, &Languages, &Credits, &Tools, nullptr};

// --- The stop

bool MayQuit()
{
    if (!HasSwitch(SWITCH_CONFIRM_QUIT) || _GameBase.system.closing || !MainLoop.running)
        return true;
    const uint32_t flags = BOX_MODAL | BOX_ICON_QUESTION | BOX_YES_NO;
    Game_NewMsgBox(Game_CurrentPage(), Game_Text(GAME_TEXT_QUIT), Game_Text(GAME_TEXT_REALLY_QUIT), flags, 0);
    if (_IntBase.messageBoxResult == ACT_REQUESTER_OK || !MainLoop.running)
        return Zell != nullptr;
    RefuseClosingSession();
    return false;
}

static void ZellShutdown()
{
    Game_CloseMenuPages();
    SaveZell();
    DelHandler(Zell->lobbyHandler);
    Game_KillSystem();
    SetGammaGains(1.0f, 1.0f, 1.0f);
    DynamicsWorld->debugFlags = 0;
    TakeTuningOff             = nullptr;
    GameOptions               = Zell->commandLine;
    Zell.reset();
}

static uint32_t ZellClose(t_Window*, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE && Zell && _GameBase.system.isOpen && MayQuit())
        ZellShutdown();
    else if ((message == ACT_GAIN_CONTEXT || message == ACT_KEY) && HasGameFlag(GAME_UP))
    {
        Game_ResetAttractTimer();       // while others covered the game, it counted on
        Game_IsMenuOpen() ? Game_ActivateMenu() : SetActiveMenuWindow(_GameBase.level.windows[0]);
    }
    return message == ACT_TERMINATE;
}

// --- The race

// What is pressed just behind the line was meant for the truck.
static bool TakeRaceKey(uint32_t key)
{
    constexpr uint32_t STILL_DRIVING = 2000;        // milliseconds

    if (Game_TakeRaceKey(key))
        return true;
    if (!Zell->isCounted || ReadRaceTimer(&Zell->sinceFinish) < STILL_DRIVING || !CanReplay() || Game_AreReplayControlsOpen())
        return false;
    Game_OpenReplayControlsWindow();
    return true;
}

// The records and ghosts are the game's, too, whose own arcade races count whatever the extras are.
static void KeepOutOfRecords()
{
    T_LEVEL_SETTINGS& settings = _GameBase.level.settings;
    if (_GameBase.race.setup.extras & EXTRA_NOT_COUNTED)
        settings.records = settings.ghosts = false;
}

static void BeginRun()
{
    KeepOutOfRecords();
    TuneNetworkTrucks();
    Game_CloseMenuPages();
    UseDesign(RACE_DESIGN);
    Zell->isCounted = false;
    Zell->hasRaced   = true;
    for (const T_PLAYER* player : _GameBase.players.active)
        TuneCar(player);
    ApplyToLevel();
    ApplyExtras();
}

static void CountRaceOnce()
{
    if (GameLink.stage != STAGE_RACE || std::exchange(Zell->isCounted, true))
        return;
    BeginRaceTimer(&Zell->sinceFinish);
    CountFinishedRace();
}

static bool HasFinishedHere(const T_STANDING& standing)
{
    return standing.state == STANDING_FINISHED && Game_IsPlayerInLevel(standing.player);
}

static uint32_t ZellRaceWindowMessage(t_Window*, uint32_t, uint32_t message, void* data)
{
    if (message == GAME_MSG_RUN_BEGINS)
        BeginRun();
    if (message == GAME_MSG_RACE_BOOKED && std::ranges::any_of(Game_GetRaceStandings(), HasFinishedHere))
        CountRaceOnce();        // left or restarted before the others here had finished
    return message == ACT_KEY && TakeRaceKey(static_cast<const T_KEY_MSG*>(data)->key);
}

// The core asks for a page in the pause, before a network race and at the end. Zell has only the first.
static void OpenPageOverRace(t_Window*)
{
    if (Game_IsPaused())
        OpenMenuPage(PausePages.id);
    else
        CountRaceOnce();
}

// --- The start

static T_GAMEINIT DescribeZell()
{
    T_GAMEINIT init;
    Game_DefaultGameInit(&init);
    init.title           = TITLE;
    init.configName      = "AppZellConfig";
    init.recordsName     = "AppZellBestTimes";
    init.gameScript      = "Games\\Zell.ini";
    init.windowMessage   = ZellClose;
    init.gameControl     = ZellRaceWindowMessage;
    init.pages           = PAGES;
    init.openHomePage    = ZellHomePage;
    init.openResults     = OpenPageOverRace;
    init.versionMajor    = 0;
    init.versionMinor    = 5;
    init.defaultCategory = 4;
    return init;
}

static t_Window* OpenZellWindow(T_CREATE_APPLICATION* create)
{
    if (_GameBase.system.isOpen)
    {
        // A user who left Zell open in the game's own session finds the game there. He hasn't asked for anything else, so no box opens.
        if (create->sessionFlags & SESSION_START_RESTORED)
            create->sessionFlags |= SESSION_START_UNSTORED;
        else
        {
            ISetActiveWindow(_GameBase.system.window);      // the box lies on it
            Game_NewMsgBox(nullptr, TITLE, cTexts("Zell")[SAY_GAME_IS_OPEN], BOX_OK, 0);
        }
        return nullptr;
    }
    SetApplicationResourcePath(create->state, "HVN");       // trucks and levels are the game's
    const T_GAMEINIT init   = DescribeZell();
    t_Window*        window = Game_InitSystem(create, &init);
    if (!window)
        return nullptr;

    Zell               = std::make_unique<T_ZELL>();
    Zell->lobbyHandler = NewHandler(_IntBase.displayHandlers, nullptr, FollowLobby, "Zell Lobby", DISPLAY_ZELL_LOBBY);
    ZellCreateAiPlayers();
    TakeTuningOff = [](cCar* car) { Zell->tuner.TakeOff(car); };
    SetLocalPlayers(Game_LocalPlayer()->localPlayers);
    ApplySwitches();
    ApplyGamma();
    ZellHomePage();
    return window;
}
}

extern "C" t_Window* Dll_OpenZellWindow(T_CREATE_APPLICATION* create)
{
    return zell::OpenZellWindow(create);
}
