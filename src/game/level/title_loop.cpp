/*
 * Fills the time in which nobody plays. Splash images are shown one after another in a waiting
 * loop, drawn by a display handler that shares the image and its brightness with that loop. Later,
 * a timer that input restarts leads to the next replay of a list, or, if that can't be played, to
 * a race among computer drivers that is saved under the replay's name. While such a level runs, a
 * check in each frame looks for mouse input and ends a race that has lasted long enough. The
 * timer, the pointer's position, the list index and the pending file name are kept in the level's
 * global state between calls.
 */
#include "game/level/title_loop.h"

#include <algorithm>
#include <string>
#include <vector>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/replay/replay_internal.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"

// --- Splash screens

namespace
{
constexpr uint32_t FIRST_SPLASH = 2000, LATER_SPLASH = 5000;    // milliseconds, with their fades
constexpr float    FADE_TIME    = 300.0f;

// NewHandler allocates the handler at this size, which is why DrawSplash may cast the one it is
// given back to this type.
struct T_SPLASH : t_Handler
{
    T_TEXTURE* image;
    float      brightness;      // 0 to 1
};

void DrawSplash(t_Handler* handler)
{
    const auto* splash = static_cast<const T_SPLASH*>(handler);
    if (!BeginScene())
        return;
    // The brightness becomes a grey that tints the image: 0.5 gives 127, and 0 draws it black.
    const auto   level  = static_cast<uint8_t>(splash->brightness * 255.0f);
    const T_RPOS screen = {0, 0, static_cast<int16_t>(ScreenMaxX), static_cast<int16_t>(ScreenMaxY)};
    SetClipFullScreen();
    Game_DrawImageCovering(splash->image, screen, GetConstantRGBA(level, level, level, 255));
    FlushDrawBuffers(nullptr, nullptr, true);
    EndScene();
}

// False when the player has had enough.
bool ShowSplash(T_SPLASH* splash, uint32_t duration)
{
    T_TIMEUNIT watch{};
    StartTimeUnit(&watch);
    // The watch counts microseconds, the duration is in milliseconds.
    for (uint32_t time = 0; time < duration; time = StopTimeUnit(&watch) / 1000)
    {
        // Fades in and out by the distance to the nearer end. Of 2000 ms, 150 gives 0.5, 1000
        // gives 1 and 1900 gives 0.33. The loop's condition keeps the subtraction from going below
        // zero.
        splash->brightness = std::min(static_cast<float>(std::min(time, duration - time)) / FADE_TIME, 1.0f);
        RefreshWhileWaiting();
        if (_IntBase.keyPending || GetMouseButtons() || !MainLoop.running)
            return false;
    }
    return true;
}
}

void Game_DoSplashScreen(const t_List* names)
{
    auto* splash = static_cast<T_SPLASH*>(NewHandler(_IntBase.displayHandlers, nullptr, DrawSplash, "Splash",
                                                     DISPLAY_FADE, sizeof(T_SPLASH)));
    if (!splash)
        return;
    // A key pressed earlier would otherwise end the first image at once.
    FlushKeyBuffer();
    HideMouse(nullptr);
    for (const t_Node* name : NodesOf<t_Node>(*names))
    {
        // An image that can't be loaded ends the whole series, not just its own turn.
        splash->image = LoadInterfaceImage(name->name);
        if (!splash->image)
            break;
        const bool watched = ShowSplash(splash, name == names->head ? FIRST_SPLASH : LATER_SPLASH);
        RemoveResource(splash->image);
        if (!watched)
            break;
    }
    DelHandler(splash);
    UnHideMouse();
    // The key or click that ended the splash must not act on whatever comes next.
    DropWaitingInput();
}

// --- Replays that attract

void Game_ResetAttractTimer()
{
    StartTimeUnit(&_GameBase.level.attractWatch);
}

void Game_AttractIdle(t_Window* window)
{
    constexpr uint32_t patience = 20'000'000, littlePatience = 5'000'000;       // microseconds
    int16_t            dx, dy;
    GetMouseRelXY(&dx, &dy);
    // Another active window, a moved mouse, a waiting key or a loaded level each start the wait
    // afresh.
    if (window != IGetActiveWindow() || dx || dy || _IntBase.keyPending || Game_IsLevelLoaded())
        Game_ResetAttractTimer();
    if (StopTimeUnit(&_GameBase.level.attractWatch) <= (Game_HasOption(OPTION_QUICK_ATTRACT) ? littlePatience : patience))
        return;
    // Restarted before the attempt, so that one that fails is repeated only after another full
    // wait, not in the next frame.
    Game_ResetAttractTimer();
    Game_NextAttractReplay();
}

// Remembers where the pointer is now; Game_RunAttract takes any other position as a touch.
void Game_BeginAttract()
{
    GetMouseXY(&_GameBase.level.attractPointer.x, &_GameBase.level.attractPointer.y);
    GameLink.flags |= GAME_ATTRACT;
}

// Nobody drives in it, and each track has its turn. When it has gone on long enough, it is kept as the file of that name.
static void DriveAttractRace(const std::string& path, uint32_t number)
{
    constexpr size_t             drivers  = 8;
    const T_CATEGORY*            category = _GameBase.system.script.category;
    const uint32_t               levels   = CountListEntries(&category->levels);
    std::vector<T_LINE_UP_ENTRY> lineUp;
    for (T_PLAYER* driver : _GameBase.players.computer)
        if (driver->categoryId == category->id && lineUp.size() < drivers)
        {
            // The number already in the list is the next free start: 0 for the first driver, 7 for
            // the eighth.
            driver->startPosition = static_cast<uint8_t>(lineUp.size());
            lineUp.push_back({driver, PLAYER_COMPUTER});
        }
    if (levels == 0 || lineUp.empty())
        return;
    T_RACE_SETUP race = Game_ChosenRace(category->id, GAME_MODE_AUTOPILOT);
    // File numbers begin at 1, levels at 0. With three levels, number 5 gives (5 - 1) % 3 = 1, the
    // second level.
    race.event        = StepListEntries(&category->levels, (number - 1) % levels)->name;
    race.lineUp       = std::move(lineUp);
    if (!Game_LaunchLevel(race, STAGE_RACE, false))
        return;
    Game_BeginAttract();
    // Set only after a successful launch: the name is what makes KeepAttractRace save the race.
    AllocString(&_GameBase.level.attractFile, path.c_str());
}

static void KeepAttractRace()
{
    constexpr uint32_t length = 75'000;     // milliseconds
    STRING&            file   = _GameBase.level.attractFile;
    if (!file.text || _GameBase.race.clock < length)
        return;
    // The recording is closed before it is written. A failed write is only logged, and the level
    // ends all the same.
    Game_StopRecording();
    MakeEntireDirectory(Game_GetReplayFolder());
    if (!Game_SaveReplayFile(file.text))
        myprintf(1, "Could not write %s", file.text);
    // Without the name, the next frame doesn't save the race a second time.
    FreeString(&file);
    _GameBase.replay.mustLeave = true;
}

void Game_RunAttract()
{
    const T_POINT& before = _GameBase.level.attractPointer;
    int16_t        x, y;
    if (!HasGameFlag(GAME_ATTRACT))
        return;
    GetMouseXY(&x, &y);
    // Compared with the position at the start, not with the last frame, so even a slow drift of
    // the mouse adds up to a touch.
    if (x != before.x || y != before.y || GetMouseButtons())
        _GameBase.replay.mustLeave = true;
    else
        KeepAttractRace();
}

// The list's first file is never shown.
void Game_NextAttractReplay()
{
    const t_List*  files = &_GameBase.system.script.attractFiles;
    const uint32_t count = CountListEntries(files);
    if (count < 2)
        return;
    Game_SaveGameConfig();
    uint32_t& index = _GameBase.level.attractIndex;
    // Steps through 1 to count - 1 and round again: with four files 1, 2, 3, 1. It also brings an
    // old index back into range when the list has become shorter.
    index           = index % (count - 1) + 1;
    const std::string path = Game_GetReplayPath(StepListEntries(files, index)->name);
    // The race is driven only if the replay didn't play and left no level loaded.
    if (!Game_PlaySavedReplay(path.c_str(), true) && !Game_IsLevelLoaded())
        DriveAttractRace(path, index);
}
