// Every step of the start and the stop is logged by name, so that a log shows how far either got.
#include "game/system/game_system.h"

#include <cstdio>
#include <memory>
#include <utility>

#include "dynamics/parameters.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "game/online/profile_client.h"
#include "game/skin/skin_set.h"
#include "game/system/system_internal.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition.h"
#include "intuition/session/screen_saver.h"
#include "intuition/session/session.h"
#include "intuition/session/task_bar.h"
#include "vehicles/replay/replay_file.h"

namespace
{
constexpr char     DEFAULT_SERVER[] = "192.168.0.1";
constexpr uint32_t WINDOW_COLOUR    = 0xFF1E1E1E;

// OpenWindow takes one of these two sets whole. Both let the window be closed, but only the framed
// one lets it be moved and resized.
constexpr uint32_t FULL_SCREEN_FLAGS = WF_TASKBAR | WF_ALTF4 | WF_CLOSE | WF_OPEN_FULLSCREEN;
constexpr uint32_t FRAMED_FLAGS = WF_TASKBAR | WF_ALTF4 | WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE | WF_BORDER | WF_MAXIMISE | WF_MINIMISE;
constexpr uint32_t MESSAGES     = IDCMP_GAIN_CONTEXT | IDCMP_TERMINATE | IDCMP_KEY | IDCMP_FIRSTTIME_RUN | IDCMP_REQUESTER_OK;

// The step goes through "%s", so a percent sign in its text isn't read as a format.
void Log(const char* step)
{
    myprintf(3, "%s", step);
}

// --- What both the stop and a start that fails take down

void ClearGame()
{
    // The record holds an atomic, which rules out assigning a fresh one over it, so it is
    // destroyed and built again at the same address. References to _GameBase.system that a caller
    // took before remain usable, but what they show has been reset.
    std::destroy_at(&_GameBase);
    std::construct_at(&_GameBase);
    ResetGameLink();
}

// Nothing here returns early. A start that fails still runs every step, so CloseFoundations can
// take down the same things in either case.
bool OpenFoundations(T_CREATE_APPLICATION* create, const T_GAMEINIT* init)
{
    ClearGame();
    T_GAME_SYSTEM& system = _GameBase.system;
    // Comes after ClearGame, which would wipe it. The record is copied, so the caller's own may go
    // away, but the strings and pages in it are still the caller's and have to live as long as the
    // game.
    system.init           = *init;
    // Any style but the venue's counts as the pure one.
    system.style          = GameOptions.style == STYLE_VENUE ? STYLE_VENUE : STYLE_PURE;
    GameLink.flags        = 0;
    GameLink.application  = create->state;
    InitDynParams();

    Log("Opening Game config file");
    Game_OpenConfig();

    Log("Opening Game text ");
    const bool hasInterface = Game_OpenInterface(create->state, init->pages);
    InitMText(&system.countries);
    InstallMTextByName(&system.countries, "Countries", "Common");

    Log("Creating game resources");
    Game_InitPlayers();

    Log("OpenGameScript");
    // OpenGameScript stands on the left so that it runs even when the interface failed; the other
    // way round, && would skip it.
    return OpenGameScript(init->gameScript) && hasInterface;
}

// Serves a failed start as well as Game_KillSystem. ClearGame has to stay last, since the steps
// before it still work on what _GameBase holds, such as the table of countries.
void CloseFoundations()
{
    Log("Emptying game lists");
    Game_KillPlayers();
    CloseGameScript();
    Game_CloseConfig();

    Log("Freeing text resources");
    Game_CloseInterface();
    FreeMText(&_GameBase.system.countries);
    ClearGame();
}

// --- The start

void StartTasks()
{
    T_GAME_SYSTEM& system = _GameBase.system;
    Game_CreateTasks();
    GameLink.restartLevel = Game_RestartByRules;
    system.displayHandler = NewHandler(_IntBase.displayHandlers, nullptr, Game_DisplayHandler, "Game Display", DISPLAY_GAME);
    system.quitHandler    = NewHandler(_IntBase.displayHandlers, nullptr, Game_QuitHandler, "Game Quit", DISPLAY_GAME_QUIT);
}

void StartResources()
{
    Log("AddReplayResourceHandler");
    AddReplayResourceHandler();
    Log("InitVehicleSkinResource");
    RegisterVehicleSkinResource();
    Log("CreateAllVehicleSkins");
    // Made after their resource is registered. StopResources keeps the reverse order: first the
    // skins go, then the registration, then the replay handler.
    CreateAllVehicleSkins();
}

void StartPlayers()
{
    Log("Game_OpenControllerScript");
    Game_OpenControllerScript();
    Log("RestorePlayersFromConfig");
    RestorePlayersFromConfig();
    // A default player is made only when the configuration brought back no local one.
    if (!Game_LocalPlayer())
    {
        Log("Game_CreateNewLocalPlayer");
        Game_CreateNewLocalPlayer("Default", _GameBase.system.init.defaultCategory, 0);
    }
    if (const char* autopilots = _GameBase.system.init.autopilots)
        InstallAutopilots(autopilots);
    Game_InstallControllerText();
    // A venue leaves before the world records are opened, and the lock makes SaveEverything return
    // without saving.
    if (_GameBase.system.style == STYLE_VENUE)
    {
        _SessionBase.locked = 1;        // however the game ends, the simulator's own player keeps nothing of a customer's
        return;
    }
    Log("RestoreRecordsFromConfig");
    Game_OpenWorldRecords();
}

bool ShowsSplashScreens()
{
    return Game_HasOption(OPTION_SPLASH_SCREENS) && !Game_WantsDirectStart();
}

// Not in an installation of somebody else. The start says so, and nothing else needs to.
bool MaySave()
{
    return MayWriteInFolder(MakeUserPath(_SessionBase.userName, nullptr));
}

void OpenWindow(const T_CREATE_APPLICATION* create)
{
    T_GAME_SYSTEM& system = _GameBase.system;
    system.isFramed       = Game_HasOption(OPTION_FRAMED_WINDOWS);
    const T_WINDOWOBJINIT init = {.rect     = {create->x, create->y, create->w, create->h},
                                  .flags    = system.isFramed ? FRAMED_FLAGS : FULL_SCREEN_FLAGS,
                                  .mask     = MESSAGES,
                                  .iconBank = create->iconBank,
                                  .message  = system.init.windowMessage};
    system.window             = NewWindow(system.init.title, init);
    system.window->background = WINDOW_COLOUR;
    NewGadgetHandler(system.window);
    Game_AttachMenu(system.window);
}

// The desktop is what remains, and shows the box among its windows.
void TellThatItCannotStart(const char* title)
{
    // The text comes from the interface, so this has to run before CloseFoundations closes it.
    const char* text = Game_Text(GAME_TEXT_GAME_DAMAGED);
    if (!NewMsgBox(AnyWindow(), title, text, BOX_OK | BOX_ICON_ERROR | BOX_FREESTANDING | BOX_WIDE, 0))
        ShowMessageBox(title, text, MessageButtons::Ok, MessageIcon::Error);
}

// --- The stop

bool SavePlayersAndRecords()
{
    Log("Saving new configs and best times");
    // Kept in a variable so that the configuration is saved even after the player files failed;
    // one failure doesn't cost the other.
    const bool filesSaved = Game_SavePlayerFiles();
    return Game_SaveGameConfig() && filesSaved;
}

// The player may make room on the disk before he answers.
bool WantsToSaveAgain()
{
    const std::string text = std::string(Game_Text(GAME_TEXT_NOT_SAVED)) + '\n' + Game_Text(GAME_TEXT_SAVE_AGAIN);
    return ShowMessageBox(_GameBase.system.init.title, text.c_str(), MessageButtons::YesNo, MessageIcon::Error) == MessageAnswer::Yes;
}

void SaveEverything()
{
    if (_SessionBase.locked || !MaySave())
        return;
    // Ends when both saves succeed or the answer is anything but yes. Each yes writes both again:
    // if only the configuration failed, the player files are saved a second time too.
    while (!SavePlayersAndRecords() && WantsToSaveAgain()) {}
}

// Has to run before CloseFoundations, whose ClearGame wipes the two handler pointers.
void StopTasks()
{
    Log("Removing base hooks");
    Game_DeleteTasks();
    DelHandler(_GameBase.system.displayHandler);
    DelHandler(_GameBase.system.quitHandler);
}

void StopResources()
{
    Log("Deleting game resource handlers");
    FreeAllVehicleSkins();
    UnregisterVehicleSkinResource();
    DelResourceHandler(RESOURCE_REPLAY);
}
}

// Overwrites the whole record, and what isn't set here becomes zero or null. A front end therefore
// calls it first and fills in its own values afterwards.
void Game_DefaultGameInit(T_GAMEINIT* init)
{
    *init = {.masterBrowserPort = DEFAULT_SESSION_PORT};
    snprintf(init->masterBrowser, sizeof(init->masterBrowser), "%s", DEFAULT_SERVER);
}

t_Window* Game_InitSystem(T_CREATE_APPLICATION* create, const T_GAMEINIT* init)
{
    // The running game keeps its state: this check comes before OpenFoundations, which would clear
    // it.
    if (_GameBase.system.isOpen)
    {
        myprintf(1, "Game_InitSystem: a game is open already");
        ISetActiveWindow(_GameBase.system.window);
        return nullptr;
    }
    // Lasts until the function returns, on the failing path too, so no control handler runs while
    // the players and the tables are half built.
    const cControlPause pause;
    if (!OpenFoundations(create, init))
    {
        TellThatItCannotStart(init->title);
        CloseFoundations();
        return nullptr;
    }
    // Set only once the foundations stand. After a failed start Game_KillSystem finds it false and
    // doesn't take them down a second time.
    _GameBase.system.isOpen = true;
    StartTasks();
    StartResources();
    StartPlayers();
    Game_InitNetwork();

    HideTaskBar();
    if (ShowsSplashScreens())
    {
        Log("Game_DoSplashScreen");
        Game_DoSplashScreen(&_GameBase.system.script.splashScreens);
    }
    Log("Game_InitSoundSystem");
    Game_InitSoundSystem();
    OpenWindow(create);
    GameLink.flags |= GAME_UP;
    if (!MaySave())
        SetMenuNotice(GAME_TEXT_READ_ONLY);

    Game_ApplyOptionsToPlayer();
    Log("Game_SetAllVolumes");
    Game_SetAllVolumes();
    // A direct start skips the title music, as it skipped the splash screens.
    if (!Game_WantsDirectStart())
        Game_PlayMenuMusic(MUSIC_TITLE);
    Game_ResetAttractTimer();
    return _GameBase.system.window;
}

void Game_KillSystem()
{
    T_GAME_SYSTEM& system = _GameBase.system;
    if (!system.isOpen)
        return;
    const cSemaphoreLock display(&_ExecBase.display);       // the engine's end comes without it, while trucks may still load
    const cControlPause  pause;
    // Cleared before anything is closed, so that a call of Game_KillSystem that comes in during
    // the stop returns at once.
    system.isOpen  = false;
    system.closing = true;
    Game_CloseLevel(false);
    Game_LeaveSession();
    GameLink.flags &= ~GAME_UP;

    Log("Terminating Children");
    Game_CloseMenuPages();
    TerminateWindowList(&system.window->children);
    Log("Killing game sounds");
    Game_KillSounds();
    Game_StopProfileWork();     // records that haven't arrived at the account are new again
    // Sits between two limits: after the level, the session and the profile work have ended, so
    // that their last changes are included, and before CloseFoundations removes the players, the
    // configuration and the texts of the question.
    SaveEverything();

    Log("Closing session application");
    // The pointer is emptied before the close begins, so whatever looks at system.window meanwhile
    // finds null and not a window that is going away.
    CloseSessionApplication(std::exchange(system.window, nullptr));
    Log("Removing network");
    Game_RemoveNetwork();
    StopTasks();
    StopResources();
    CloseFoundations();

    ShowTaskBar();
    ResetScreenSaver();
    Log("Game has terminated successfully");
}
