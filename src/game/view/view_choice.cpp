// Which car a view follows, and through which camera.
#include <algorithm>
#include <cstring>
#include <vector>

#include "game/game_base.h"
#include "game/replay/game_replay.h"
#include "game/view/view_internal.h"
#include "sound/sound_manager.h"
#include "vehicles/world_cars.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"
#include "vuzivov/random.h"

// The slot indexes the table of active players, so it must be a valid local slot; an empty place
// there gives null, which callers have to expect.
T_PLAYER* PlayerOf(const T_XGAME_HANDLER* view)
{
    return _GameBase.players.active[view->slot];
}

// --- A car's cameras: a player drives with those named "G...", replays show those named "R..."

std::vector<const T_3D_CONTEXT*> CamerasNamed(const t_scene* scene, const char* beginning)
{
    std::vector<const T_3D_CONTEXT*> cameras;
    // The prefix is compared with case, unlike in NameHolds. Cameras keep the scene's order, and
    // rIndex and the player's round both count on that order.
    if (scene)
        for (const T_3D_CONTEXT* camera : scene->contexts)
            if (std::string_view(camera->name).starts_with(beginning))
                cameras.push_back(camera);
    return cameras;
}

static bool NameHolds(const T_3D_CONTEXT* camera, const char* text)
{
    return strcasestr(camera->name, text) != nullptr;
}

uint16_t CameraSetOf(const T_3D_CONTEXT* camera)
{
    const char* digits = camera ? strpbrk(camera->name, "0123456789") : nullptr;
    // Only the first run of digits counts: "G03fix" gives 3, read in base 10 so that the leading
    // zero doesn't make it octal. A name without digits, or no camera, gives 0.
    return digits ? static_cast<uint16_t>(strtoul(digits, nullptr, 10)) : 0;
}

static void UseCarCamera(T_XGAME_HANDLER* view, const T_3D_CONTEXT* camera, T_CAMERA_KIND kind)
{
    view->camera = camera;
    // Game_SetupPilotView looks at the record before the camera, so a record left here would keep
    // the level camera in the picture.
    view->record = nullptr;
    view->kind = kind;
    view->cameraSet = CameraSetOf(camera);
    view->isCut = true;
}

void Game_SetViewObject(T_XGAME_HANDLER* view, const T_3D_CONTEXT* camera)
{
    constexpr size_t afterNumber = 3;       // "G03fix..."
    // The length test comes first so that the comparison never starts beyond the end of a short
    // name such as "G1".
    const bool       isFixed = strlen(camera->name) > afterNumber && strncasecmp(camera->name + afterNumber, "fix", 3) == 0;
    // The order decides: a name that holds both "Inside" and "Pilot" is fixed in the cab, not on
    // the driver's head. A name that matches nothing gets the chase.
    UseCarCamera(view, camera,
                 NameHolds(camera, "Inside") || isFixed ? CAMERA_INSIDE : NameHolds(camera, "Pilot") ? CAMERA_HEAD : CAMERA_CHASE);
}

uint32_t Game_CountRCameras(const t_scene* scene)
{
    return static_cast<uint32_t>(CamerasNamed(scene, "R").size());
}

// Step 0 takes the camera that rIndex already names. Without any such camera the view stays as it
// was, and the caller has to find another.
const T_3D_CONTEXT* Game_SelectRCamera(T_XGAME_HANDLER* view, int32_t step)
{
    const auto cameras = CamerasNamed(view->car ? view->car->displayScene : nullptr, "R");
    if (cameras.empty())
        return nullptr;
    const auto count = static_cast<int32_t>(cameras.size());
    // The remainder is taken twice because it is negative for a negative sum: with 4 cameras,
    // index 0 and step -1 give -1, then 3. It also brings an index from a car with more cameras
    // back into range.
    view->rIndex = ((view->rIndex + step) % count + count) % count;
    UseCarCamera(view, cameras[view->rIndex], CAMERA_ON_CAR);
    return view->camera;
}

// --- Whom it follows

static void Game_SetFollowedCar(T_XGAME_HANDLER* view, cCar* car)
{
    view->car = car;
    view->camera = nullptr;
    view->record = nullptr;
    view->kind = CAMERA_ALONG_TRACK;
    // Game_DirectView counts its rounds from here, so each newly followed car first gets its share
    // of outside cameras.
    view->followedSince = _GameBase.race.clock;
    view->isCut = true;
}

void Game_FollowObject(T_XGAME_HANDLER* view, cCar* car)
{
    // Placing a camera reads the car's model without asking, so a car without one is refused
    // before the view changes.
    if (!car || !car->model)
        return;
    // The car has to be set first: Game_SetViewKind picks the camera by the distance to view->car.
    Game_SetFollowedCar(view, car);
    view->cameraMode = CAMERA_AUTO;
    Game_SetViewKind(view, VIEW_WORLD);
    Game_SetupPilotView(view);
}

static void FollowNeighbour(T_XGAME_HANDLER* view, int32_t step)
{
    std::vector<cCar*> cars;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        cars.push_back(car);
    if (cars.empty())
        return;
    const auto   followed = std::ranges::find(cars, view->car);
    // The size is added so that a step back stays in range: with 5 cars, from index 0, 0 + 5 - 1
    // is 4, the last. If the followed car is no longer in the world, the first is taken, whatever
    // the step.
    const size_t index = followed == cars.end() ? 0 : followed - cars.begin() + cars.size() + step;
    Game_FollowObject(view, cars[index % cars.size()]);
}

void Game_FollowNextCar(T_XGAME_HANDLER* view)
{
    FollowNeighbour(view, 1);
}

void Game_FollowPreviousCar(T_XGAME_HANDLER* view)
{
    FollowNeighbour(view, -1);
}

// --- The player's own camera

// The one of that name, else the first whose name holds it, else the last: a view from behind suits everybody.
static size_t FindPlayerCamera(const std::vector<const T_3D_CONTEXT*>& cameras, const char* name)
{
    auto found = std::ranges::find_if(cameras, [name](const T_3D_CONTEXT* each) { return CompareNoCase(each->name, name) == 0; });
    if (found == cameras.end())
        found = std::ranges::find_if(cameras, [name](const T_3D_CONTEXT* each) { return NameHolds(each, name); });
    // A failed search leaves the index one past the end, and the minimum turns that into the last
    // camera. The list must not be empty, which both callers check.
    return std::min<size_t>(found - cameras.begin(), cameras.size() - 1);
}

void Game_ResetViewCamera(T_XGAME_HANDLER* view, T_PLAYER* player)
{
    if (!player || !player->car || !player->car->model)
        return;
    Game_SetFollowedCar(view, player->car);
    view->cameraMode = CAMERA_MANUAL;
    view->view = VIEW_PLAYER;
    const auto cameras = CamerasNamed(player->car->displayScene, "G");
    // For a car without such cameras the view keeps none, and Game_SetupPilotView then flies along
    // the track.
    if (!cameras.empty())
        Game_SetViewObject(view, cameras[FindPlayerCamera(cameras, TextOf(player->camera))]);
    Game_SetupPilotView(view);
}

static void TakeNextPlayerCamera(T_XGAME_HANDLER* view, T_PLAYER* player)
{
    const auto cameras = CamerasNamed(view->car->displayScene, "G");
    if (cameras.empty())
        return;

    // Between two places behind the car, or two in the cab, the camera glides; through the cab's wall it doesn't.
    const bool wasInside = IsInsideCar(view);
    // The round goes on from the camera the player has stored, not from the one in the view, and
    // wraps from the last to the first.
    Game_SetViewObject(view, cameras[(FindPlayerCamera(cameras, TextOf(player->camera)) + 1) % cameras.size()]);
    // Game_SetViewObject has just asked for a cut, so this must come after it.
    view->isCut = wasInside != IsInsideCar(view);
    // The stored name is where the next press starts and what Game_ResetViewCamera looks for.
    AllocString(&player->camera, view->camera->name);
}

// --- Views of a replay

void Game_SetViewportView(T_XGAME_HANDLER* view, uint32_t kind, T_CAMERA_MODE mode, uint16_t cameraSet)
{
    // Only the wishes are stored. Camera, record and kind stay until something chooses anew,
    // whereas Game_SetViewKind chooses at once.
    view->view = kind;
    view->cameraMode = mode;
    view->cameraSet = cameraSet;
}

void Game_SetViewKind(T_XGAME_HANDLER* view, uint32_t kind)
{
    constexpr float slowestOrbit = 0.005f, orbitSpread = 0.0025f;
    // The kind is kept even if the car has no fitting camera; the view then goes on with the one
    // it had.
    view->view = kind;
    if (kind <= VIEW_WORLD)
    {
        Game_ChooseAutoCamera(view);
    }
    else if (kind == VIEW_PILOT)
    {
        const auto cameras = CamerasNamed(view->car ? view->car->displayScene : nullptr, "Pilot");
        if (!cameras.empty())
            Game_SetViewObject(view, cameras.front());
    }
    else if (kind == VIEW_ON_BOARD)
    {
        Game_SelectRCamera(view, 0);
    }
    else if (kind == VIEW_ORBIT && Game_SelectRCamera(view, 0))
    {
        // Selecting a camera first gives the view a non-null one, without which it would be placed
        // along the track. The selection sets CAMERA_ON_CAR, so the orbit has to be written
        // afterwards.
        view->kind = CAMERA_ORBIT;
        view->orbitSmoothing = slowestOrbit + orbitSpread * RandomUnit();
    }
}

// The round: automatic, the level's cameras, the driver's, then each of those on the car.
void Game_CycleView(T_XGAME_HANDLER* view, int32_t step)
{
    enum : int32_t { AUTOMATIC, WORLD, PILOT, FIRST_ON_BOARD };
    if (!view->car)
        return;
    // With two cameras on the car there are 5 stations. A step of -1 from automatic gives 4, which
    // is rIndex 1, the second of them.
    const int32_t stations = FIRST_ON_BOARD + static_cast<int32_t>(Game_CountRCameras(view->car->displayScene));
    const int32_t now = view->cameraMode == CAMERA_AUTO ? AUTOMATIC
                        : view->view <= VIEW_WORLD      ? WORLD
                        : view->view == VIEW_ON_BOARD   ? FIRST_ON_BOARD + view->rIndex
                                                        : PILOT;
    const int32_t next = ((now + step) % stations + stations) % stations;
    view->cameraMode = next == AUTOMATIC ? CAMERA_AUTO : CAMERA_MANUAL;
    // This has to precede Game_SetViewKind, which selects with step 0 and so shows just this
    // index.
    view->rIndex = std::max(next - FIRST_ON_BOARD, 0);
    Game_SetViewKind(view, next <= WORLD ? VIEW_WORLD : next == PILOT ? VIEW_PILOT : VIEW_ON_BOARD);
}

// --- Every frame

void Game_DirectView(T_XGAME_HANDLER* view)
{
    constexpr uint32_t round = 20000, onBoard = 5000;       // milliseconds
    T_VIEW_REQUESTS&   requests = _GameBase.views.requests[view->slot];
    T_PLAYER*          player = PlayerOf(view);
    // Taking and clearing in one step loses no press that the control task adds meanwhile. Presses
    // are taken even when the view can't use them, so they don't pile up for later.
    const uint32_t     presses = requests.cameraPresses.exchange(0);
    view->isCut |= requests.wasPlaced.exchange(false);
    if (!view->car)
        return;
    if (view->cameraMode == CAMERA_MANUAL && view->view > VIEW_WORLD)
    {
        for (uint32_t press = 0; press < presses && view->view == VIEW_PLAYER && player; ++press)
            TakeNextPlayerCamera(view, player);
        return;
    }

    // In a pause nothing calls for a cut, and an editor may have chosen the camera.
    if (Game_IsPaused() && view->cameraMode == CAMERA_WORLD && view->record && !view->isCut)
        return;

    // The last 5 s of each 20 s are spent on board: 36000 ms after the car was chosen, the
    // remainder is 16000, which is past 15000.
    const bool isTimeOnBoard = view->cameraMode == CAMERA_AUTO && (_GameBase.race.clock - view->followedSince) % round >= round - onBoard;
    // The next camera is taken only on entering this time; after that CAMERA_ON_CAR holds it. A
    // car without such cameras stays with the level's.
    if (!isTimeOnBoard || (view->kind != CAMERA_ON_CAR && !Game_SelectRCamera(view, 1)))
        Game_UpdateWorldCamera(view);
}

// --- On the control task

void Game_OnCarControls(cCar* car, uint32_t buttons)
{
    const auto& active = _GameBase.players.active;
    const auto  slot = std::ranges::find(active, car->player) - active;
    // A car without a player could match an empty slot in the search, so the null test is needed
    // besides the one for not found.
    if (!car->player || slot == LOCAL_SLOTS || car->device.playerKind != PLAYER_LOCAL)
        return;
    T_VIEW_REQUESTS& requests = _GameBase.views.requests[slot];
    // A replay hears no buttons, and open pages hear only the start button.
    const uint32_t   heard = HasGameFlag(GAME_REPLAYING) ? 0 : _GameBase.views.arePagesOpen ? +CAR_BUTTON_START : ~0u;
    const uint32_t   held = buttons & heard;
    // The exchange stores the new state and yields the old, so only buttons that went down since
    // then remain. Masked buttons are stored as released: one still held when the pages close
    // counts as pressed.
    const uint32_t   pressed = held & ~requests.buttons.exchange(held);
    if (pressed & CAR_BUTTON_START)
        Game_RequestPauseMenu();
    // A count rather than a flag, so that two presses within one frame move two cameras on.
    if (pressed & CAR_BUTTON_CAMERA)
        ++requests.cameraPresses;

    // A thumb that slips on the cross presses a neighbour too.
    if (pressed & CAR_BUTTON_MUSIC && !(held & (CAR_BUTTON_LOOK_LEFT | CAR_BUTTON_LOOK_RIGHT)))
        Game_NextRaceMusic();
}
