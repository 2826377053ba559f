/*
 * Carries out the test drives and file work behind the driving-line editor. Commands look up the
 * test driver, hand him to the autopilot or its tuner, and restart the race where a change needs
 * it. Reading tracks back either refills the level's table in place or swaps in a new one built
 * from the scene file; cameras and trucks are then moved to that one. The swap happens under
 * cEngineHold, and the restart after it runs once the hold has ended.
 */
#include "editors/track/track_commands.h"

#include <utility>

#include "exec/exec.h"
#include "game/game_base.h"
#include "tools/frame/paths.h"
#include "tools/walker/track_page.h"
#include "vehicles/track/track_file.h"
#include "vehicles/track/track_scene.h"
#include "vehicles/world_cars.h"
#include "vision/file/scene_file.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

namespace
{
constexpr uint32_t TRACK_SET = 0;       // the only one that a level has

T_TABLE* LevelTracks() { return &_GameBase.level.tracks; }

// The plain name with _00 appended. SaveTracks writes under this name and ReloadTracks tries it
// first, so the plain file is read only when the numbered one cannot be.
std::string NumberedTrackFile() { return PlainTrackFile() + Formatted("_%02u", TRACK_SET); }

std::string WriteText(const std::string& path, const std::string& text)
{
    return SaveFile(path.c_str(), text.data(), text.size()) == 0 ? "" : "Could not write " + path;
}

void RestoreDamage(const cCar* car)
{
    if (car->player)
        SetRaceOptions(RACE_DAMAGE, _GameBase.race.setup.extras & EXTRA_DAMAGE);
}

// The autopilot takes the player's truck, and what it achieves is not his. Until the race begins anew no time runs out either:
// who is put back before a turn again and again reaches no checkpoint.
void HandToAutopilot(cCar* car)
{
    T_LEVEL_SETTINGS& settings = _GameBase.level.settings;
    settings.records = settings.ghosts = false;
    GameLink.checkpointRacing = false;
    TunerReset(&car->autopilot.tuner, car);
}
}

// --- The test driver

// The world's order is that of the grid, where the player may stand anywhere.
cCar* TestDriver()
{
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (car->device.playerKind == PLAYER_LOCAL)
            return car;
    return FirstCarOf(GameLink.raceWorld);
}

void RestartTest()
{
    if (HasGameFlag(GAME_NETWORK))
        return Game_RequestRestart();

    // At once: a restart raises the race's window, and the editor puts itself back in front afterwards.
    Game_RunAction(ACTION_RESTART);
}

void TestTurn(const T_TURN* turn)
{
    constexpr float     runUp = 300;        // metres
    const cControlPause pause;
    // The restart comes before the hold and before the driver is looked up, so that the truck is
    // placed in the race that has just begun.
    Game_RestartByRules(GetRaceRules());

    const cEngineHold hold;
    cCar*             car = TestDriver();
    if (!car)
        return;
    HandToAutopilot(car);
    RestoreDamage(car);
    const T_TRACK* track = car->autopilot.mainTrack;
    // Without a usable turn the truck stays where the restart has put it, under the autopilot. A
    // first point beyond the end of the track would index past its points.
    if (!turn || !track || turn->first >= track->points.count)
        return;
    // The negative distance searches backwards, 300 metres before the turn. The recorded speed is
    // in km/h and is converted to metres per second: 180 km/h makes 50 m/s.
    const T_TRACK_INFO* point = FindPointAtDistance(track, &PointsOf(track)[turn->first], -runUp);
    PlaceCarOnTrack(car, point->index, point->recordedSpeed / KMH_PER_M_S, PLACE_AT_OFFSET, point->recordedOffset);
}

void ToggleFastForward()
{
    constexpr uint32_t fastest = 16;
    GameLink.stepsPerFrame = GameLink.stepsPerFrame == 1 ? fastest : 1;
}

bool IsTuning()
{
    return TestDriver() && TestDriver()->autopilot.tuner.active;
}

void ToggleTuning()
{
    const cEngineHold hold;
    cCar*             car = TestDriver();
    if (!car)
        return;
    if (IsTuning())
    {
        TunerStop(&car->autopilot.tuner, car);
        RestoreDamage(car);
        return;
    }
    car->autopilot.tuner.active = true;
    HandToAutopilot(car);
}

void TuneAtOnce()
{
    const cControlPause pause;
    Game_SetPause(PAUSE_OFF);
    cCar* car = TestDriver();
    if (!car)
        return;

    // A lap with its trials takes most of an hour, which no tyre survives.
    const uint32_t damage = GameLink.raceOptions.fetch_and(~uint32_t{RACE_DAMAGE}) & RACE_DAMAGE;
    OptimizeSpeeds(&car->autopilot.tuner, car);
    GameLink.raceOptions |= damage;
    Game_RestartByRules(GetRaceRules());
}

std::string MeasureReferenceTimes()
{
    const cControlPause pause;
    const std::string   script = Game_GetFolder("Resources\\Scripts") + Formatted("Levels\\%s.ini", TextOf(_GameBase.level.name));
    cCar*               car = TestDriver();
    Game_SetPause(PAUSE_OFF);
    const bool isLost = car && CalculateReferenceTimes(&car->autopilot.tuner, car, script.c_str()) == REFERENCE_NOT_SAVED;
    return isLost ? "Could not write " + script : "";
}

// Skill 0 is the best. Inverting mirrors the range: with ten skills 2 would become 7, and a second
// inversion would bring 2 back.
void ChangeComputerSkills(bool invert)
{
    const cEngineHold hold;
    for (const T_DYNAMICS_SCENE* world : {GameLink.storeWorld, GameLink.raceWorld})
        for (cCar* car : CarsOf(world))
            if (car->device.playerKind == PLAYER_COMPUTER)
                car->SetSkill(invert ? SKILL_COUNT - 1 - car->autopilot.mSkill : 0);
}

// --- Files

std::string LogLapTimes(const char* mark)
{
    constexpr uint32_t mostLaps = 10;
    const cEngineHold  hold;
    const cCar*        car = TestDriver();
    if (!car)
        return "";
    // The log is named after the truck's script without its ending; for a name without a dot rfind
    // gives npos, and substr keeps it whole. Earlier entries are read first and written back with
    // the new one after them.
    const std::string script = CarScriptName(car);
    const std::string path = JoinPath(FolderOf(PlainTrackFile()), "Times_" + script.substr(0, script.rfind('.')) + ".txt");
    uint8_t*          earlier = FileExists(path.c_str()) ? LoadTextFile(path.c_str()) : nullptr;
    std::string       text = earlier ? reinterpret_cast<const char*>(earlier) : "";
    if (earlier)
        FreeMem(earlier);

    T_DATE_TIME    now;
    const uint32_t version = _ExecBase.programVersion;
    GetLocalDate(&now);
    text += Formatted("%s %02d/%02d/%4d , %02d:%02d   Version %u.%u.%u.%u\n", mark, now.day, now.month, now.year, now.hour, now.minute,
                      version >> 24, version >> 16 & 255, version >> 8 & 255, version & 255);
    // At most ten laps are listed. The first has only its time, later ones also the sum so far:
    // laps of 60 and 62 seconds give a second line with 62, 122 and "(2 laps)".
    for (uint32_t lap = 0, total = 0; lap < std::min(car->race.mLapTimes.count, mostLaps); ++lap)
    {
        char time[32], sum[32];
        total += GetLapTime(&car->race, lap);
        FormatRaceTime(time, sizeof(time), static_cast<int32_t>(GetLapTime(&car->race, lap)));
        FormatRaceTime(sum, sizeof(sum), static_cast<int32_t>(total));
        text += lap == 0 ? Formatted("%s\n", time) : Formatted("%s - %s  (%u laps)\n", time, sum, lap + 1);
    }
    return WriteText(path, text);
}

std::string SaveTracks()
{
    const cEngineHold hold;
    if (!SaveTrack(LevelTracks(), NumberedTrackFile().c_str()))
        return "Could not write " + NumberedTrackFile() + ".tti";
    std::string settings;
    for (const T_TRACK& track : TracksOf(LevelTracks()))
        WriteTrackSettings(&settings, &track);
    const std::string failure = WriteText(NumberedTrackFile() + ".txt", settings);
    return failure.empty() ? LogLapTimes("-Save-") : failure;
}

std::string ReloadTracks()
{
    const cEngineHold hold;
    if (!LoadTrackInfo(LevelTracks(), NumberedTrackFile().c_str()) && !LoadTrackInfo(LevelTracks(), PlainTrackFile().c_str()))
        return "Could not read " + NumberedTrackFile() + ".tti";
    // Links and speeds are derived from what was loaded, so both are worked out again.
    LinkAlternateTracks(LevelTracks(), false);
    for (T_TRACK& track : TracksOf(LevelTracks()))
        CalcTrackSpeeds(&track);
    return "";
}

// A scene of its own: the level's has lost its markers.
static T_TABLE ReadTracksOfScene()
{
    constexpr uint32_t how = SCENE_LOAD_WELD | SCENE_LOAD_FROZEN;
    T_TABLE            tracks = {};
    for (const char* ending : {"_IA.vsf", ".vsf"})
    {
        // The _IA scene comes first; the plain one is opened only if that is missing, fails to
        // open or yields no tracks.
        const std::string path = PlainTrackFile() + ending;
        if (tracks.count > 0 || !FileExists(path.c_str()))
            continue;
        auto* scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, path.c_str(), RES_OWN_NAME | RES_FULL_PATH, how);
        if (!scene)
            continue;
        SetResourceName(scene, _GameBase.level.scene->name);
        InitWorldTracks(scene, &tracks, TRACK_SET, false);
        RemoveResource(scene);
    }
    return tracks;
}

static void MoveToNewTracks()
{
    // RebuildTracks still keeps the old table, so old indices and points can be read here. A
    // camera on track 3 goes to track 0 if the new table has only two, and to the point nearest to
    // its old one, or to the camera itself if it had none.
    for (T_LEVEL_CAMERA& camera : _GameBase.level.cameras)
    {
        float distance;
        camera.track = &TracksOf(LevelTracks())[camera.track && camera.track->index < LevelTracks()->count ? camera.track->index : 0];
        camera.point = FindClosestTrackPoint(camera.point ? camera.point->position : camera.position, camera.track, &distance);
    }
    for (const T_DYNAMICS_SCENE* world : {GameLink.storeWorld, GameLink.raceWorld})
        for (cCar* car : CarsOf(world))
        {
            // These may refer to the old table, so they are reset for the trucks of both worlds
            // before it is freed.
            car->autopilot.tuner = {};
            car->dashboard.shown.track = {};
            ResetAutoPilot(&car->autopilot);
        }
}

std::string RebuildTracks()
{
    if (!HasRaceOption(RACE_DAMAGE))
        return "You need to enable damage to save IA info";
    const cControlPause pause;
    T_TABLE             tracks = ReadTracksOfScene();
    const bool          isFound = tracks.count > 0;
    if (isFound)
    {
        {
            // The swap leaves the old tracks in the local table, which is freed only after the
            // restart.
            const cEngineHold hold;
            std::swap(tracks, *LevelTracks());
            MoveToNewTracks();
        }
        Game_RestartByRules(GetRaceRules());
    }
    FreeTracks(&tracks);
    return isFound ? "" : "No driving lines were found in " + PlainTrackFile() + ".vsf";
}
