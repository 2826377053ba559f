// What the developers' switches and the extras do to the core. Those that aren't here are only stored.
#include <algorithm>

#include "dynamics/world.h"
#include "game/menu/title_vehicle.h"
#include "intuition/session/task_bar.h"
#include "picasso/picasso.h"
#include "plugins/zell/zell.h"
#include "vehicles/car.h"
#include "vision/vision.h"

namespace zell
{
static bool HasExtra(T_EXTRA bit)
{
    return ChoicesOf(Game_LocalPlayer())[CHOICE_EXTRAS] & bit;
}

static void ApplyOptions()
{
    // Pairs each switch with the core's option bit, since the two sets of bits are numbered
    // independently.
    constexpr std::pair<T_SWITCH, uint32_t> OPTIONS[] = {
        {SWITCH_CONFIRM_QUIT, OPTION_CONFIRM_QUIT},     {SWITCH_START_PAUSED, OPTION_START_PAUSED},
        {SWITCH_FRAMED_WINDOWS, OPTION_FRAMED_WINDOWS}, {SWITCH_QUICK_ATTRACT, OPTION_QUICK_ATTRACT},
        {SWITCH_SPLASH, OPTION_SPLASH_SCREENS},         {SWITCH_NO_COUNTDOWN, OPTION_NO_COUNTDOWN},
        {SWITCH_STILL_BACKGROUND, OPTION_STILL_STAGE}};

    uint32_t options = 0;
    for (const auto& [bit, option] : OPTIONS)
        options |= HasSwitch(bit) ? option : 0;
    // Built from zero and assigned whole, so an option that isn't in the table is cleared. The
    // core's copy and the first player's are kept equal.
    _GameBase.players.options = Game_LocalPlayer()->options = options;
}

static void ApplyDebugViews()
{
    constexpr std::pair<T_SWITCH, uint32_t> VIEWS[] = {{SWITCH_SHOW_AXES, DYN_SHOW_MODELS}, {SWITCH_SHOW_SHAPES, DYN_SHOW_SHAPES},
                                                       {SWITCH_SHOW_FORCES, DYN_SHOW_FORCES}, {SWITCH_SHOW_BOUNDS, DYN_SHOW_BOUNDS}};
    uint32_t shown = 0;
    for (const auto& [bit, view] : VIEWS)
        shown |= HasSwitch(bit) ? view : 0;
    DynamicsWorld->debugFlags = shown;
}

void ApplySwitches()
{
    ApplyOptions();
    ApplyDebugViews();
    (HasSwitch(SWITCH_TASK_BAR) || _GameBase.system.isFramed ? ShowTaskBar : HideTaskBar)();      // a minimised window needs it

    for (T_PLAYER* player : std::span(_GameBase.players.active, _GameBase.players.activeCount))
    {
        uint32_t& graphics = player->graphics.flags;
        graphics           = HasSwitch(SWITCH_NO_MIRRORS) ? graphics & ~GRAPHICS_MIRRORS : graphics | GRAPHICS_MIRRORS;
    }
    // With the switch off, the value comes from the options saved at the start. GameOptions itself
    // can't serve, as an earlier call may have overwritten it.
    GameOptions.hud    = HasSwitch(SWITCH_NO_HUD) ? int8_t{0} : Zell->commandLine.hud;
    GameOptions.carsOnAutopilot = HasSwitch(SWITCH_AUTOPILOT) ? int16_t{1} : Zell->commandLine.carsOnAutopilot;
    if (Game_IsLevelLoaded())
        ApplyToLevel();
}

// Of the cameras on the players' trucks.
void ApplyViewRange()
{
    constexpr int32_t SHORTEST = 100;       // metres

    // The choice may be as low as 0, which gives 100 m here.
    const auto range = static_cast<float>(std::max(ChoicesOf(Game_LocalPlayer())[CHOICE_VIEW_RANGE], SHORTEST));
    // The first call for a view remembers its camera's own range, and later calls measure against
    // that and not against a range already shortened. A camera of 2000 m goes to 500 with a choice
    // of 500, and back to 2000 with 4000. The views are keyed by address, so ForgetCars must empty
    // the map when the level's cars go.
    for (const T_PLAYER* player : _GameBase.players.active)
        if (player && player->car && player->car->displayScene)
            for (T_3D_CONTEXT* view : player->car->displayScene->contexts)
                view->camera.farZ = std::min(Zell->viewRanges.try_emplace(view, view->camera.farZ).first->second, range);
}

// To a race that runs: a level takes them as it loads.
void ApplyGraphics()
{
    if (!Game_IsLevelLoaded())
        return;
    Game_ApplyGraphicsSettings(_GameBase.level.scene);
    // Must follow the core's settings, which would otherwise override what the switches turn off.
    ApplyToLevel();
}

// The core has just set these up for its own options.
void ApplyToLevel()
{
    // The first player's settings count for the whole level, also when several play here.
    const T_GRAPHICS_PREFERENCES& graphics = Game_LocalPlayer()->graphics;
    GameLink.tyreMarks      = graphics.tyreMarks != 0 && !HasSwitch(SWITCH_NO_TYRE_MARKS);
    GameLink.particleBudget = HasSwitch(SWITCH_NO_DUST) ? 0 : graphics.particles;
    // Taken from the script at each call, so that turning the switch off brings the script's value
    // back.
    GameLink.autoRespawn    = HasSwitch(SWITCH_STAY_OFF) ? 0 : _GameBase.system.script.autoRespawn;
    (HasSwitch(SWITCH_WIRE_FRAME) ? ForceSceneInWireFrame : RestoreSceneTriangleModes)(_GameBase.level.scene);
    ApplyViewRange();
    ApplyVolumes();
}

void ApplyVolumes()
{
    // Sets the volumes anew first, which brings the music back when the audio switch is on again.
    // With it off, only the music of a loaded level is silenced.
    Game_SetAllVolumes();
    if (Game_IsLevelLoaded() && !ChoicesOf(Game_LocalPlayer())[CHOICE_AUDIO_SWITCH])
        Game_SetMusicVolume(0);
}

// Nobody else in a network race has them.
void ApplyExtras()
{
    constexpr float TURBO_TORQUE = 2;
    // Assigned in either case, so the 1 also ends the turbo of an earlier race.
    GameLink.driveTorqueFactor = HasExtra(EXTRA_TURBO) && !HasGameFlag(GAME_NETWORK) ? TURBO_TORQUE : 1;
}

float GripOfTyres()
{
    // TuneCar hands this to the tuner, which multiplies the tyres' own grip by it.
    constexpr float SUPER_GRIP = 1.5f;
    return HasExtra(EXTRA_SUPER_GRIP) && !HasGameFlag(GAME_NETWORK) ? SUPER_GRIP : 1;
}

// Tells what is chosen, not what acts: unlike the two above it doesn't ask about a network race.
// ZellBeginRace marks the race as not counted by it, and then CountFinishedRace adds no best time,
// while races, wins and points still go up.
bool HasUnfairExtras()
{
    return HasExtra(EXTRA_TURBO) || HasExtra(EXTRA_SUPER_GRIP);
}
}
