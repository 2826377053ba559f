// A frame of the race: what is done once for all, and then each view.
#include <algorithm>
#include <utility>

#include "dynamics/timing.h"
#include "dynamics/world.h"
#include "exec/Platform/main_thread.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/replay/replay_internal.h"
#include "game/system/session_services.h"
#include "game/view/view_internal.h"
#include "host/files/files.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vehicles/world_cars.h"
#include "vision/render/render.h"
#include "vision/scene/animation.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

// Shows a race, first in steps taken once a frame and then view by view. Game_DisplayHandler
// serves requests and lets ShowWorld take over the race's values and bring the scene up to date;
// each window's Game_XGameDisplay then directs and draws its own view, and Game_EndDisplayPass
// closes the frame. The views meet in _GameBase.views: ShowWorld sets its count of drawn views to
// zero, each view adds one, and the last may write a video picture. Meanwhile controlPassDone goes
// from CAPTURE_STEPPED through CAPTURE_DRAWING to CAPTURE_FREE, which ties pictures to steps of
// the race.
static bool CanShowRace()
{
    return HasGameFlag(GAME_RACE_RUNS) && GameLink.raceWorld && _GameBase.level.scene && !_PicassoBase->skipDrawing;
}

// Not of what the home page shows while nobody is there.
static bool IsRecordingVideo()
{
    return _ExecBase.capture && HasGameFlag(GAME_REPLAYING) && !HasGameFlag(GAME_PAUSED) && !HasGameFlag(GAME_ATTRACT);
}

// --- Once a frame

static void TakeRaceValues()
{
    const T_GAME_RACE& race = _GameBase.race;
    GameLink.shown.frame = static_cast<float>(race.frameCounter);
    GameLink.shown.sessionTimeLeft = race.time_left;
    GameLink.shown.resultCounter = static_cast<int32_t>(race.narrow_screen);
    CurrentGameMode = GameLink.mode;
    CurrentGameSubMode = GameLink.stage;
    // The countdown, the finishers and their places are read under one lock, so they fit each
    // other.
    const cSemaphoreLock lock(&_ExecBase.control);
    _GameBase.views.countdown = GameLink.countdown;
    // A place counts from 0 and finishPlace from 1: a player with place 2 who is among the
    // finishers gets 3, one who still drives gets 0 whatever his place is.
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (const T_PLAYER* player = view ? PlayerOf(view) : nullptr)
            view->finishPlace = std::ranges::count(race.order.finishers.All(), player) ? player->place + 1u : 0;
    Game_ChooseViewListener();
}

void Game_ForgetWhatWasShown()
{
    t_scene* scene = _GameBase.level.scene;
    ClearSceneTireMarks(scene);
    if (scene->particles)
        ClearParticuleSystem(scene->particles);
    // Without the mark the next drawing would carry on from a camera position of the moment that
    // was left. DrawScene takes the mark away again.
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view)
            view->isCut = true;
}

// A frame's time is known when the next begins. Two don't count: a level's loading, and its first frame, which gives the card the textures.
constexpr uint32_t UNTIMED_FRAMES = 2;

static void CountFrame()
{
    T_FRAME_TIMES& frames = _GameBase.views.frames;
    // At least 1, since the statistics divide by these times and a total of 0 has to mean that no
    // frame was timed yet.
    const uint32_t time = std::max(MainLoop.displayFrameTime.load(), 1u);
    // The count goes up for untimed frames too: calls one and two return here, the third is the
    // first to be timed. Game_LogFrameStatistics subtracts them again.
    if (frames.count++ < UNTIMED_FRAMES)
        return;
    // The record starts with zeros, and a plain minimum would stay at 0 for ever; so the first
    // timed frame is taken as it is.
    frames.shortest = frames.total == 0 ? time : std::min(frames.shortest, time);
    frames.longest = std::max(frames.longest, time);
    frames.total += time;
}

void Game_LogFrameStatistics()
{
    // Taken and cleared in one go, so the next level has its own untimed frames. The names follow
    // the order of the members in T_FRAME_TIMES.
    const auto [count, shortest, longest, total] = std::exchange(_GameBase.views.frames, {});
    // Times are in microseconds. With 602 frames and a total of 10,000,000 the average is 600 *
    // 1e6 / 10,000,000 = 60 fps. The highest rate comes from the shortest frame.
    const auto rate = [](double frames, double time) { return frames * 1e6 / time; };
    if (total > 0)
        myprintf(2, "Number of frames run %u (avg %3.1f fps,hi %3.1f fps,lo %3.1f fps)", count,
                 rate(count - UNTIMED_FRAMES, static_cast<double>(total)), rate(1, shortest), rate(1, longest));
}

static void ShowWorld()
{
    t_scene* scene = _GameBase.level.scene;
    // Reads and clears the flag in one atomic step: a jump of the replay that is reported after
    // this waits for the next frame instead of being lost.
    if (GameLink.flags.fetch_and(~uint32_t{GAME_REPLAY_MOVED}) & GAME_REPLAY_MOVED)
        Game_ForgetWhatWasShown();
    // Has to happen before any window draws, or IsLastViewOfFrame would never meet the right
    // number.
    _GameBase.views.drawn = 0;
    CountFrame();
    TakeRaceValues();
    UpdateDynamics(GameLink.raceWorld);
    UpdateTireMarks(scene);

    // Flags, water and smoke stand still with the world, which others in a race go on with behind a player's pause.
    SetSceneAnimRunning(scene, !(DynamicsWorld->flags & DYN_PAUSED));
}

void Game_DisplayHandler(t_Handler*)
{
    // Only a finished step is claimed for drawing. In any other state the exchange fails and
    // changes nothing but this local variable, and no picture is written for the frame.
    uint32_t stepped = CAPTURE_STEPPED;
    _ExecBase.controlPassDone.compare_exchange_strong(stepped, CAPTURE_DRAWING);

    // Each of them may end the race.
    for (void (*step)() : {Game_ServeRaceRequests, Game_AwaitLaunchOptions, ShowWorld})
        if (CanShowRace())
            step();
}

void Game_EndDisplayPass()
{
    // Gives back only what Game_DisplayHandler has claimed; a state that another has set meanwhile
    // stays.
    uint32_t drawing = CAPTURE_DRAWING;
    _ExecBase.controlPassDone.compare_exchange_strong(drawing, CAPTURE_FREE);
}

// --- A view's scene

uint32_t Game_GetViewEffects(const T_PLAYER* player)
{
    constexpr struct { uint32_t option, effect; } effects[] = {
        {GRAPHICS_BLOOM, EFFECT_BLOOM},
        {GRAPHICS_DEPTH_OF_FIELD, EFFECT_DEPTH_OF_FIELD},
        {GRAPHICS_MOTION_BLUR, EFFECT_MOTION_BLUR},
        {GRAPHICS_AMBIENT_OCCLUSION, EFFECT_AMBIENT_OCCLUSION},
        {GRAPHICS_ANTI_ALIAS, EFFECT_ANTI_ALIAS},
    };
    uint32_t chosen = 0;
    for (const auto& [option, effect] : effects)
        chosen |= player->graphics.flags & option ? effect : 0;
    return chosen;
}

static int16_t ChooseLodBias(const T_PLAYER* player)
{
    constexpr int16_t showy = -3;
    const int16_t     own = player->graphics.sceneLodBias;
    // Higher is coarser. A recording ignores the player's choice; in the preview a choice of 0 or
    // below becomes -3, while 2 stays 2, so a player who wants coarse models keeps them.
    return IsRecordingVideo() ? FINEST_LEVELS : GameLink.stage == STAGE_PREVIEW && own <= 0 ? showy : own;
}

// Views share the cars, so each dresses them for its own camera before it draws.
static void PrepareCars(const T_XGAME_HANDLER* view, const T_PLAYER* player)
{
    const T_GRAPHICS_PREFERENCES& graphics = player->graphics;
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        const bool isInside = car == view->car && IsInsideCar(view);
        const bool hidesWheel = isInside && view->kind == CAMERA_HEAD && graphics.flags & GRAPHICS_HIDE_WHEEL;
        const bool isChased = car == view->car && view->kind == CAMERA_CHASE;       // too near for a coarse model
        // The inside comes first, then the chased car; all others, also the followed one seen from
        // the level's cameras, get the player's general choice.
        Game_SetCarLodBias(car, isInside ? graphics.interiorLodBias : isChased ? FINEST_LEVELS : graphics.lodBias);
        car->display.ShowInside(isInside);
        car->dashboard.SetSpeedUnit(player->miles ? SPEED_MPH : SPEED_KMH);
        car->dashboard.displayFlags = (hidesWheel ? 0u : DASHBOARD_SHOW_WHEEL) |
                                      (graphics.flags & GRAPHICS_MIRRORS ? DASHBOARD_MIRROR : 0u);
        // A global that has to be right before RefreshModel, since instruments may depend on the
        // camera's number. Cars that this view doesn't follow count as seen by camera 0.
        CurrentCameraIndex = car == view->car ? view->cameraSet : 0;
        car->dashboard.RefreshModel();
    }
    // The last car of the loop may have left 0 here.
    CurrentCameraIndex = view->cameraSet;
    GameLink.shown.worldCamera = view->record ? view->record->number : 0;
}

// After a respawn, while other cars pass through it, a car that is chased blinks.
static bool IsBlinkedOut(const T_XGAME_HANDLER* view)
{
    constexpr int32_t period = 20 * SUBSTEPS;
    // The first half of each period shows the car, the middle included, and the second half hides
    // it. With ghostSteps at 0 the remainder is 0 and the car stays visible; a pause can't catch
    // it hidden.
    return view->kind == CAMERA_CHASE && !HasGameFlag(GAME_PAUSED) && view->car->dashboard.shown.ghostSteps % period > period / 2;
}

// A driver who keeps up with his ghost would look at its inside, or see his own truck through it.
static bool IsGhostInTheWay(const T_XGAME_HANDLER* view)
{
    constexpr float reach = 8.0f;                       // metres, from the camera to the ghost's middle
    constexpr float halfWidth = 3.0f, halfLength = 3.5f;    // of both trucks together, of one
    const cCar*     ghost = _GameBase.replay.ghost.car;
    if (!ghost)
        return false;
    const auto    fromEye = [view](const cCar* car) { return PositionOf(car->model->relativeMatrix) - PositionOf(view->context.camera.matrix); };
    const fvector away = fromEye(ghost), truck = fromEye(view->car);
    // The ghost's way from the eye is split into a part along the line to the truck and a part
    // aside. Truck 10 m ahead, ghost at 9 m and 2 m aside: 9 < 13.5 and 2 < 3, so it is in the
    // way. At 12 m and 4 m aside it isn't, being also farther than 8 m.
    const float   distance = FVectorNorm(&truck), along = FDotProduct(away, truck) / distance;
    const fvector aside = away - truck * (along / distance);
    const bool    isBefore = along > 0.0f && along < distance + halfLength && FVectorNorm(&aside) < halfWidth;
    // Nearness counts in every direction, even behind the camera.
    return isBefore || FVectorNorm(&away) < reach;
}

static void DrawScene(T_XGAME_HANDLER* view, const T_PLAYER* player)
{
    T_3D_CONTEXT* context = &view->context;
    PrepareCars(view, player);
    // Lives until the end of this function: the glass wears the mirror's picture while the scene
    // is drawn, and the destructor gives the shared material back before another view uses it. It
    // comes after PrepareCars, which sets up the car's model for this view.
    const cMirrorPicture mirror(view, player);
    // The context has room for one hidden model, so the blinking truck goes before the ghost.
    if (IsBlinkedOut(view))
        context->hidden = view->car->model;
    else if (IsGhostInTheWay(view))
        context->hidden = _GameBase.replay.ghost.car->model;
    if (view->isCut)
        Calc3DContextPosition(context);
    // Not earlier, because the mirror's picture and the step above both ask for it.
    view->isCut = false;

    // The bias is global; it is put back so that this player's choice doesn't reach other drawing.
    const int16_t lodBias = std::exchange(_VisionBase.lodBias, ChooseLodBias(player));
    RenderScene(_GameBase.level.scene, context, Game_GetViewEffects(player), nullptr);
    _VisionBase.lodBias = lodBias;
}

void Game_DrawView(T_XGAME_HANDLER* view)
{
    const T_PLAYER* player = PlayerOf(view);
    const T_RPOS&   area = view->window->user;
    // The functions below use the car and the player without a test of their own.
    if (!view->car || !player || area.w <= 0 || area.h <= 0)
    {
        DrawRectangle(area.x, area.y, area.w, area.h, COLOUR_BLACK);
        return;
    }
    FlushDrawBuffers(nullptr, nullptr, true);       // a framed window's background would else be drawn over the scene
    Game_SetupPilotView(view);
    DrawScene(view, player);
    Game_DrawHud(view);
    FlushDrawBuffers(nullptr, nullptr, true);
    SetActive3DContext(nullptr);
}

// --- The window part

static T_RPOS AreaOfViews()
{
    // Starts inside out, so the first view sets all four edges. Views of 960 x 1080 at x = 0 and x
    // = 960 give 0, 0, 1920, 1080. At least one view must exist, which holds while one is being
    // drawn.
    int32_t left = INT16_MAX, top = INT16_MAX, right = 0, bottom = 0;
    for (const T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (const T_RPOS* area = view ? &view->window->user : nullptr)
        {
            left   = std::min<int32_t>(left, area->x);
            top    = std::min<int32_t>(top, area->y);
            right  = std::max(right, area->x + area->w);
            bottom = std::max(bottom, area->y + area->h);
        }
    return AreaAt(left, top, right - left, bottom - top);
}

// Behind the pictures of earlier runs.
static uint32_t FirstFreeFrame(const std::string& folder)
{
    std::vector<T_FILE_INFO> pictures;
    // With Frame000007.jpg and Frame000012.jpg the answer is 13; gaps are not filled. An empty
    // folder gives 0.
    uint32_t                 number = 0, first = 0;
    ListFolder(folder.c_str(), &pictures);
    for (const T_FILE_INFO& picture : pictures)
        if (sscanf(picture.name.c_str(), "Frame%u.jpg", &number) == 1)
            first = std::max(first, number + 1);
    return first;
}

// The replay pauses. The player can make room on the disk, and go on from there.
static void StopFilming(void*)
{
    Game_SetPause(PAUSE_ON);
    Game_ShowReplayError(GAME_TEXT_REPLAY_NOT_SAVED);
}

static void WriteVideoFrame()
{
    const std::string user = GetUserAppDataPath(GameLink.application, _SessionBase.userName);
    const std::string folder = user + (user.ends_with('\\') ? "" : "\\") + "Video\\";
    uint32_t&         number = _GameBase.views.videoFrame;
    if (number == 0)
        number = FirstFreeFrame(folder);
    const std::string path = FormatText("%sFrame%06u.jpg", folder.c_str(), number);
    const T_RPOS      area = AreaOfViews();
    // The number goes up only after a success, so filming that is resumed after a failure leaves
    // no gap.
    if (SaveScreenImage(path.c_str(), area.w, area.h, &area, 0, 0, 0.0f))
    {
        ++number;
        return;
    }
    myprintf(1, "Could not write the video frame %s", path.c_str());
    CallLater(StopFilming, nullptr);        // windows are being drawn
}

// Windows are drawn in an order of their own: the picture is whole once as many views as there are have drawn.
static bool IsLastViewOfFrame()
{
    T_GAME_VIEWS& views = _GameBase.views;
    const auto    count = std::ranges::count_if(views.handlers, [](const T_XGAME_HANDLER* view) { return view != nullptr; });
    return ++views.drawn == count;
}

static void Game_XGameDisplay(t_Handler* handler)
{
    auto* view = static_cast<T_XGAME_HANDLER*>(handler);
    if (!CanShowRace())
        return;
    Game_DirectView(view);
    Game_DrawView(view);
    // IsLastViewOfFrame counts, so it must be called once for each view drawn. It stands first
    // because the other conditions would else keep it from being called.
    if (IsLastViewOfFrame() && IsRecordingVideo() && _ExecBase.controlPassDone == CAPTURE_DRAWING)
        WriteVideoFrame();
}

static void ZoomByWheel(const T_MOUSE_MSG* message)
{
    constexpr int32_t notch = 256, most = 8 * notch;
    int32_t&          zoom = _GameBase.views.zoom;
    // Limited to 8 notches, 2048, either way. Any wheel action other than up counts as down.
    if (HasGameFlag(GAME_ATTRACT) && message->action & ACT_MOUSE_WHEEL)
        zoom = std::clamp(zoom + (message->action == ACT_WHEEL_UP ? notch : -notch), -most, most);
}

static uintptr_t Game_XGameCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args)
{
    auto* view = static_cast<T_XGAME_HANDLER*>(handler);
    if (command == COMMAND_MOUSE)
        ZoomByWheel(reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    if (command != HANDLER_KILL)
        return 0;
    Game_FreeCameraListener(view);
    for (T_TEXTURE* picture : {view->mirror, view->dronePicture})
        if (picture)
            RemoveResource(picture);
    // Loops over the table skip null, so from here on nobody reaches the dying view.
    _GameBase.views.handlers[view->slot] = nullptr;
    _GameBase.race.endTime = 0;
    return 0;
}

static void NoteCarPlaced(cCar* car)
{
    // A car without a player is ruled out first: its null would match an empty slot.
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
        if (car->player && car->player == _GameBase.players.active[slot])
            _GameBase.views.requests[slot].wasPlaced = true;
}

T_XGAME_HANDLER* NewXGameHandler(t_Window* window, uint32_t slot)
{
    constexpr int16_t belowGadgets = 64;
    auto* view = static_cast<T_XGAME_HANDLER*>(NewHandler(&window->parts, Game_XGameCommand, Game_XGameDisplay, "XGame", belowGadgets,
                                                          sizeof(T_XGAME_HANDLER), window));
    // Nothing has been entered in the table yet, so a failure needs no undoing.
    if (!view)
        return nullptr;
    view->window = window;
    view->slot = slot;
    view->kind = CAMERA_ALONG_TRACK;
    SetDefault3DContext(&view->context);
    Game_CreateCameraListener(view);
    _GameBase.views.handlers[slot] = view;
    _GameBase.views.requests[slot].buttons = 0;
    // One function serves all slots, so setting it again for a second view changes nothing.
    GameLink.carPlaced = NoteCarPlaced;
    return view;
}
