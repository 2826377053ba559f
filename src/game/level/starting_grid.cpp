// Cars between the store and the race: onto their markers, down to the ground, and to rest.
#include <algorithm>

#include "dynamics/dynamics.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "vehicles/world_cars.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t SETTLE_STEPS = 80;
constexpr float    DEEPEST_DROP = -20.0f;       // metres from a marker to its ground
constexpr float    CLEARANCE    = 0.02f;        // metres between the ground and the wheels of a car that was put down

constexpr float TRAFFIC_START   = 100.0f;       // metres ahead of the grid
constexpr float ONCOMING_START  = 250.0f;       // nearer, it would be among the racers before they go
constexpr float TRAFFIC_SPACING = 30.0f;

void PutBodyAt(cCar* car, FMATRIX* placement)
{
    Game_DropCarOnGround(car, placement);
    UpdateBody(car->body, placement);
    UpdateBodyDerived(car->body);
    car->model->relativeMatrix = *placement;
}

// More cars than markers stand on the first ones again.
FMATRIX StartPlacement(uint32_t startIndex)
{
    const t_List* markers = &_GameBase.level.startMarkers;
    const auto*   marker  = static_cast<const T_NAME_NODE*>(StepListEntries(markers, startIndex % CountListEntries(markers)));
    FMATRIX       placement;
    GetObjectPlacement(static_cast<const t_object*>(marker->data), &placement);
    return placement;
}

void PlaceOnMarker(cCar* car, uint32_t startIndex, bool align)
{
    FMATRIX placement = StartPlacement(startIndex);
    PutBodyAt(car, &placement);

    cAutoPilot& pilot = car->autopilot;
    if (!align || !pilot.track)
        return;
    LocateNearestPoint(&pilot, car);
    pilot.mShiftT         = pilot.mT;
    const fvector ideal   = PositionBeside(*pilot.point, pilot.point->idealOffset);
    PositionOf(placement) = {ideal.x, ideal.y, PositionOf(placement).z};
    PutBodyAt(car, &placement);
}

// Every other one comes the opposite way, on the other side. The players aren't on the grid yet. All start from rest: nobody steers while
// the cars settle, and in a bend they would run into each other.
void PlaceInTraffic(cCar* car)
{
    const T_TRACK* track = car->autopilot.track;
    if (!track)
        return;
    const uint32_t      objects  = CountListEntries(&GameLink.raceWorld->objects);
    const bool          oncoming = objects % 2 != 0;
    const float         distance = TRAFFIC_SPACING * static_cast<float>(objects) + (oncoming ? ONCOMING_START : TRAFFIC_START);
    float               beside;
    const T_TRACK_INFO* grid     = FindClosestTrackPoint(PositionOf(StartPlacement(0)), track, &beside);
    const T_TRACK_INFO* point    = FindPointAtDistance(track, grid, distance);
    car->autopilot.mDirection    = oncoming ? -1 : 1;
    PlaceCarOnTrack(car, point->index, 0, PLACE_AT_OFFSET, 0.5f * (oncoming ? -point->leftLimit : point->rightLimit));
}

void Start(cCar* car, T_PLAYER* player, T_PLAYER_KIND kind)
{
    Game_AttachPlayerToCar(car, player, kind, true);
    car->SetSkill(kind == PLAYER_COMPUTER ? std::min<uint32_t>(player->startPosition, SKILL_COUNT - 1) : 0);
    PutCarOnGrid(car);
}

// The best start in front; the traffic comes after them all.
void SetUpComputerCars(uint32_t racers)
{
    std::vector<cCar*> cars;
    for (cCar* car : CarsOf(GameLink.storeWorld))
        if (car->player && car->device.playerKind == PLAYER_COMPUTER)
            cars.push_back(car);
    std::ranges::stable_sort(cars, {}, [](const cCar* car) { return car->player->netId; });

    uint32_t position = 0;
    for (cCar* car : cars)
    {
        if (position >= racers && car->autopilot.mMode == AUTOPILOT_RACER)
            continue;
        car->player->startPosition = static_cast<uint8_t>(position++);
        Start(car, car->player, PLAYER_COMPUTER);
    }
}

uint32_t CountComputerRacers()
{
    uint32_t loaded = 0;
    for (const cCar* car : CarsOf(GameLink.storeWorld))
        loaded += car->player && car->device.playerKind == PLAYER_COMPUTER && car->autopilot.mMode == AUTOPILOT_RACER;
    return std::min({loaded, _GameBase.level.settings.computerDrivers, MAX_RACERS - std::min(Game_CountRacingPlayers(), MAX_RACERS)});
}

void SetUpRace(std::vector<T_PLAYER*>* late)
{
    const uint32_t computerRacers = CountComputerRacers();
    for (T_PLAYER* player : GetRacingPeople())
        player->startPosition = static_cast<uint8_t>(player->startPosition + computerRacers);

    SetUpComputerCars(computerRacers);
    for (T_PLAYER* player : GetLocalPlayers())
        if (IsPlayerRacing(player) && player->car)
            Start(player->car, player, PLAYER_LOCAL);
    SetUpNetworkCars(late);
}
}

// --- The two worlds

void Game_MoveCarToRaceWorld(cCar* car)
{
    car->InsertVehicleInWorld(GameLink.raceWorld, GameLink.storeWorld);
    Game_CreateObjectShadow(_GameBase.level.scene, car->model);
    Game_LightMirrorGlass(_GameBase.level.scene, car->model);
    if (car->player)
        car->player->flags &= ~(PLAYER_VOTE_PENDING | PLAYER_NOT_RACING);
}

void Game_MoveCarToStoreWorld(cCar* car)
{
    car->InsertVehicleInWorld(GameLink.storeWorld, GameLink.raceWorld);
    car->sound.StopCarSounds();         // no step does it there
    EndModelLink(car);
}

// Most of them race again at once: the first step ends their sounds, and the seat hears of it.
void Game_StoreAllCars()
{
    for (cCar* car : CarsOf(GameLink.raceWorld))
        car->InsertVehicleInWorld(GameLink.storeWorld, GameLink.raceWorld);
}

// --- Placing

void Game_DropCarOnGround(cCar* car, FMATRIX* placement)
{
    constexpr float aboveGround = 0.5f;     // metres; where the search begins
    const cChassis& chassis     = car->chassis;
    float           highest     = DEEPEST_DROP;
    for (const cSuspension& suspension : std::span(chassis.suspensions, chassis.wheelCount))
    {
        T_PROBE probe;
        InitRayQuery(&probe);
        const fvector mount = {suspension.mount.x, suspension.mount.y, aboveGround};
        ApplyFMatrixFV(placement, &mount, &probe.mWorldPos);
        FMATRIX frame;
        if (OctreeRayCast(&probe, _GameBase.level.scene, &frame, nullptr))
            highest = std::max(highest, aboveGround - probe.depth);
    }
    if (highest > DEEPEST_DROP)
        PositionOf(*placement).z += highest + CLEARANCE - chassis.suspensions[0].lowTravel + chassis.wheelRadiusRef;
}

void Game_PlaceCarAtStart(cCar* car, uint32_t startIndex, bool align)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    car->flags &= ~DYNOBJ_AUTOPILOT;
    RepairCar(car);
    car->Reset();
    car->ResetWheels();
    car->body->mFlags |= BODY_AWAKE;        // one that slept on the grid would settle differently
    if (car->autopilot.mMode == AUTOPILOT_RACER)
        PlaceOnMarker(car, startIndex, align);
    else
        PlaceInTraffic(car);
}

void PutCarOnGrid(cCar* car)
{
    Game_MoveCarToRaceWorld(car);
    Game_PlaceCarAtStart(car, car->player->startPosition, false);
    car->flags &= ~(DYNOBJ_AUTOPILOT | DYNOBJ_AUTOPILOT2);
    if (_GameBase.level.settings.allAutopilot)
        car->flags |= DYNOBJ_AUTOPILOT;
}

uint32_t Game_CountRacingPlayers()
{
    return static_cast<uint32_t>(GetRacingPeople().size());
}

void Game_SetUpRaceVehicles()
{
    std::vector<T_PLAYER*> late;
    for (const T_LINE_UP_ENTRY& entry : _GameBase.race.setup.lineUp)
        Start(entry.player->car, entry.player, entry.kind);
    if (_GameBase.race.setup.lineUp.empty())
        SetUpRace(&late);
    for (cCar* car : CarsOf(GameLink.storeWorld))
        car->sound.StopCarSounds();

    Game_SettleWorld(SETTLE_STEPS);
    if (HasGameFlag(GAME_NETWORK))
        LoadLateCars(late);
}

void Game_SettleWorld(uint32_t steps)
{
    const cControlPause pause;
    T_DYNAMICS_SCENE*   world   = GameLink.raceWorld;
    const bool          wasHeld = GameLink.flags.fetch_or(GAME_COUNTDOWN | GAME_PREPARING) & GAME_COUNTDOWN;
    for (; steps > 0; --steps)
    {
        DynamicsWorld->flags |= DYN_RUNNING;
        SingleStepDynamics(world);
    }
    UpdateDynamics(world);
    DynamicsWorld->flags &= ~DYN_RUNNING;
    GameLink.flags &= ~(GAME_PREPARING | (wasHeld ? 0u : GAME_COUNTDOWN));

    ResetWorldObjects(world);
    for (cCar* car : CarsOf(world))
    {
        car->body->mFlags &= ~BODY_TARGET_PENDING;
        car->body->target = {};
    }
}
