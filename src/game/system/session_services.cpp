// The session's port, and the operations through which a launch manager commands the game.
#include "game/system/session_services.h"

#include <algorithm>
#include <atomic>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/online/online.h"
#include "game/system/race_options.h"
#include "game/system/system_internal.h"
#include "host/net/address.h"
#include "network/network.h"
#include "network/session/session_link.h"
#include "vehicles/car.h"
#include "vision/scene/scene.h"

namespace
{
constexpr uint32_t ANSWER_TIME = 1000;      // milliseconds
constexpr uint32_t NEVER       = UINT32_MAX;

// Atomic, as the question and its answer may come from different threads. NEVER means that no
// question is due.
std::atomic<uint32_t> s_nextQuestion = NEVER;       // to the launch manager, on the race's clock

// The last for a number that is too large.
void ChooseView(T_PLAYER* player, uint32_t number)
{
    const char* chosen = nullptr;
    // Only names that begin with G count. The first is taken without touching the number; each
    // further one uses up one. With 1, the second camera is chosen, and at the third the number is
    // 0, so the loop breaks. If the cameras run out first, the last one found stays.
    for (const T_3D_CONTEXT* camera : player->car->displayScene->contexts)
        if (camera->name[0] == 'G' && (!chosen || number-- > 0))
            chosen = camera->name;
        else if (camera->name[0] == 'G')
            break;
    if (chosen)
        Game_SetPlayerCamera(player, chosen);
}

void ApplySeatSettings(const T_PLAYER* player)
{
    if (MotionSeat)
        MotionSeat->ApplySettings(player->car, &_GameBase.system.config.motion);
}

// Those of the race act at once, and in the races that follow on this level.
void SetRaceOption(T_LAUNCH_OPTION option, uint32_t value)
{
    T_PLAYER*     player = Game_LocalPlayer();
    T_RACE_SETUP& race   = _GameBase.race.setup;
    // ChooseView and ApplySeatSettings use the car without a test of their own, so they rely on
    // this one.
    if (!player->car)
        return;
    const cSemaphoreLock lock(&_ExecBase.control);
    switch (option)
    {
    case LAUNCH_OPTION_GAME_MODE:
        // GameLink holds the value for the race that runs, race.setup the one for those that
        // follow, so both are written.
        GameLink.mode = race.mode = Game_OfferedMode(_GameBase.system.script.category, value);
        break;
    case LAUNCH_OPTION_LAPS:
        // The option counts from zero: 0 means one lap. The limit is applied before the 1 is
        // added, so the largest number gives MOST_LAPS and doesn't wrap round to 0.
        GameLink.laps = race.laps = std::min(value, MOST_LAPS - 1) + 1;
        break;
    case LAUNCH_OPTION_COMPUTER_DRIVERS:
        race.computerDrivers = value;
        break;
    case LAUNCH_OPTION_DIFFICULTY:
        Game_SetDifficultyLevel(&race, value);
        GameLink.difficulty = race.difficulty;
        SetRaceOptions(RACE_DRIVERS_WAIT, race.driversWait);
        break;
    case LAUNCH_OPTION_DAMAGE:
        SetFlagsFromCondition(&race.extras, value != 0, EXTRA_DAMAGE);
        SetRaceOptions(RACE_DAMAGE, value != 0);
        break;
    case LAUNCH_OPTION_RESPAWN:          Game_SetRespawn(value != 0); break;
    // For the gearbox and the clutch zero switches the automatic on, the reverse of respawn and
    // damage.
    case LAUNCH_OPTION_GEARBOX:          Game_SetGearboxHelp(player, value == 0); break;
    case LAUNCH_OPTION_CLUTCH:           Game_SetClutchHelp(player, value == 0); break;
    case LAUNCH_OPTION_ASR:              Game_SetDrivingHelp(player, HELP_KIND_ASR, value); break;
    case LAUNCH_OPTION_ABS:              Game_SetDrivingHelp(player, HELP_KIND_ABS, value); break;
    case LAUNCH_OPTION_ESP:              Game_SetDrivingHelp(player, HELP_KIND_ESP, value); break;
    case LAUNCH_OPTION_ASC:              Game_SetDrivingHelp(player, HELP_KIND_ASC, value); break;
    case LAUNCH_OPTION_CAMERA:           ChooseView(player, value); break;
    case LAUNCH_OPTION_SEAT_LEVEL:
        // A seat level counts as the manager's answer, so Game_AwaitLaunchOptions stops asking.
        s_nextQuestion = NEVER;
        Game_SetSeatLevel(value);
        ApplySeatSettings(player);
        break;
    case LAUNCH_OPTION_SEAT_SPEED:
        // Limited to 127 before the cast, since a larger value wouldn't fit the signed byte.
        _GameBase.system.config.motion.maximumAxisSpeed = static_cast<int8_t>(std::min<uint32_t>(value, INT8_MAX));
        // Changes only the stored gains; the call below brings them to the seat together with the
        // new speed.
        Game_SilenceSeatVibrations();
        ApplySeatSettings(player);
        break;
    default:
        break;
    }
}

T_GAME_STATUS GetStatus()
{
    if (!HasGameFlag(GAME_RACE_RUNS))
        return GAME_STATUS_IDLE;
    return GameLink.stage == STAGE_PREVIEW ? GAME_STATUS_RACING : GAME_STATUS_VIEWING;
}

// Not in the pages, nor from the pump that a level's load runs.
void Abandon()
{
    if (HasGameFlag(GAME_RACE_RUNS))
        Game_LeaveRace();
}

// Not after the race: its results stay.
void TogglePause()
{
    if (_GameBase.race.phase == PHASE_RUNNING)
        Game_TogglePauseMenu();
}

void Quit()
{
    // The option to confirm is dropped first, since the manager's order shouldn't wait for a
    // player's answer. The request goes without EXIT_SAVE, so nothing of this run is saved, this
    // change included.
    _GameBase.players.options &= ~OPTION_CONFIRM_QUIT;
    Game_RequestExit(false, false);
}
}

void Game_InitNetwork()
{
    const T_GAME_SYSTEM& system = _GameBase.system;
    // The session knows the game only through this table. Its functions capture nothing and look
    // up the player and the race at each call, so they follow a change of either.
    SessionLink = {.remoteAddress   = GameOptions.managerAddress,
                   .status          = GetStatus,
                   .playTimeLeft    = [] { return _GameBase.race.time_left.load(); },
                   .hasLocalPlayer  = [] { return Game_LocalPlayer() != nullptr; },
                   .quit            = Quit,
                   .togglePause     = TogglePause,
                   .abandon         = Abandon,
                   .forceAutopilot  = [] { Game_SwitchCarToAutopilot(Game_LocalPlayer(), true); },
                   .restart         = Game_RequestRestart,
                   .setPlayTimeLeft = [](uint32_t milliseconds) { _GameBase.race.time_left = milliseconds; },
                   .setRaceOption   = SetRaceOption};
    // The configured port is taken only when the network has started and the configuration doesn't
    // allow any port.
    if (NetworkStarted && !(system.config.flags & CONFIG_ANY_PORT))
        UDPSession.ReopenPort(system.config.sessionPort);
    Game_OpenOnline();
}

void Game_RemoveNetwork()
{
    Game_CloseOnline();
    // Emptied while the players and the script still exist, so the session has no way left into a
    // game that CloseFoundations is about to clear.
    SessionLink = {};
}

void Game_SendAliveToMasterBrowser()
{
    GameLink.flags &= ~GAME_BROWSER_ALIVE;
    SetMenuNotice(GAME_TEXT_CONNECTING);
    UDPSession.SendU32ToMasterBrowser(NET_REQUEST_MB_ALIVE, _ExecBase.programVersion);
}

void Game_AskForLaunchOptions()
{
    if (GameOptions.managerPort == 0)
        return;
    // Sets the time for a repeat before the question is sent. Asked at 5000 on the race's clock,
    // it is due again at 6000, and so on each second until a seat level arrives.
    s_nextQuestion = _GameBase.race.clock + ANSWER_TIME;
    UDPSession.SendTo(GameOptions.managerAddress, GameOptions.managerPort, CNetObjectMTU(NET_REQUEST_CONFIG));
}

void Game_AwaitLaunchOptions()
{
    // Does nothing while s_nextQuestion is NEVER, so the first question has to come from a direct
    // call of Game_AskForLaunchOptions. The race's clock decides, so no repeat falls due while it
    // stands still.
    if (_GameBase.race.clock >= s_nextQuestion)
        Game_AskForLaunchOptions();
}
