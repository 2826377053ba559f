/*
 * Picks the level camera that suits a car best and works out where it stands, where it aims and
 * how far it zooms. Game_UpdateWorldCamera compares the records by distance and lap rule and
 * changes the view only when the winner changes; with no winner the view falls back to a flight
 * along the track. The choice is left in the view's record, camera and kind, from which
 * Game_SetupPilotView later decides which placing function to call. The used marks lie in the
 * level's records, so the views share them.
 */
#include "game/view/world_cameras.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/view/view_internal.h"
#include "vehicles/car.h"
#include "vuzivov/matrix.h"

constexpr float DEGREE = std::numbers::pi_v<float> / 180.0f;

static const fvector& PlaceOf(const cCar* car)
{
    return PositionOf(car->model->relativeMatrix);
}

// --- Choosing

void Game_ResetLevelCameras()
{
    for (T_LEVEL_CAMERA& record : _GameBase.level.cameras)
        record.used = false;
}

// Lap 0 passes as a first and as an even lap, but not as one after the start.
bool Game_CameraAllowed(const T_LEVEL_CAMERA* record, uint32_t lap)
{
    switch (record->lapControl)
    {
    case LAPS_FIRST:       return lap <= 1;
    case LAPS_ODD:         return lap % 2 == 1;
    case LAPS_EVEN:        return lap % 2 == 0;
    // The mark is set when a view leaves the camera, not when it arrives, so a camera stays
    // allowed while it is being shown.
    case LAPS_ONCE:        return !record->used;
    case LAPS_NEVER:       return false;
    case LAPS_AFTER_START: return lap != 0;
    default:               return true;
    }
}

// Along the track where that is known: a camera beside another stretch may be near, and see nothing.
float Game_CameraDistance(const T_LEVEL_CAMERA* record, const cCar* car)
{
    const T_TRACK_PLACE& place = car->dashboard.shown.track;
    // Both points must be known and lie on the same track; otherwise the straight distance is
    // taken. The absolute value lets a camera ahead count like one behind.
    if (place.point && record->point && place.track == record->track)
        return std::fabs(TrackDistance(place.track, record->point, place.point));
    return FDist(&record->position, &PlaceOf(car));
}

void Game_SetReplayCamera(T_XGAME_HANDLER* view, T_LEVEL_CAMERA* record)
{
    if (record->lapControl > LAPS_AFTER_START || !record->track || !record->point || !record->object->name[0])
        ENGINE_FAULT("oops");
    if (view->record && view->record != record)
        view->record->used = true;
    view->record = record;
    // The view needs the object as well as the record: its angle, depth range and hidden part are
    // taken from there.
    view->camera = record->object;
    view->kind = record->kind == LEVEL_CAMERA_STATIC ? CAMERA_STANDING : CAMERA_AIMING;
    view->isCut = true;
}

static T_LEVEL_CAMERA* FindBestCamera(const cCar* car)
{
    T_LEVEL_CAMERA* best = nullptr;
    float           nearest = INFINITY;
    for (T_LEVEL_CAMERA& record : _GameBase.level.cameras)
    {
        const float distance = Game_CameraDistance(&record, car);
        // With equal distances the record listed first wins, so the choice doesn't flicker between
        // two. Null comes back when the lap rules allow none.
        if (distance < nearest && Game_CameraAllowed(&record, car->dashboard.shown.lap))
        {
            nearest = distance;
            best = &record;
        }
    }
    return best;
}

T_LEVEL_CAMERA* Game_UpdateWorldCamera(T_XGAME_HANDLER* view)
{
    T_LEVEL_CAMERA* best = view->car ? FindBestCamera(view->car) : nullptr;
    // The same winner leaves the view untouched; otherwise every frame would be a cut.
    if (best && best != view->record)
    {
        Game_SetReplayCamera(view, best);
    }
    else if (!best && view->kind != CAMERA_ALONG_TRACK)
    {
        view->record = nullptr;
        view->camera = nullptr;
        view->kind = CAMERA_ALONG_TRACK;
        view->isCut = true;
    }
    return best;
}

T_LEVEL_CAMERA* Game_ChooseAutoCamera(T_XGAME_HANDLER* view)
{
    // The cut is asked for even if the same camera wins again, since the car or the kind of view
    // may have changed.
    view->isCut = true;
    return Game_UpdateWorldCamera(view);
}

void Game_UpdateAutoCameras()
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view && view->view <= VIEW_WORLD && view->kind != CAMERA_ON_CAR)
            Game_ChooseAutoCamera(view);
}

// --- Placing

// The camera steps back from a car that would fill its picture.
static fvector GiveWay(const fvector& place, const cCar* car)
{
    constexpr float room = 8.0f;        // m around the car
    const fvector   way = {PlaceOf(car).x - place.x, PlaceOf(car).y - place.y, 0.0f};
    const float     distance = FVectorNorm(&way), wanted = room + car->model->casterRadius;
    // Only the horizontal distance counts. With 12 m wanted and the car 6 m away the factor is -1,
    // which puts the camera 6 m further back, at 12 m. Right above the car the way is zero and the
    // place stays; the 1 only avoids dividing by zero.
    return distance >= wanted ? place : place + way * (1.0f - wanted / (distance == 0.0f ? 1.0f : distance));
}

// When the car's race is over, the camera floats up and away.
static float CalcRise(const cCar* car)
{
    constexpr float height = 30.0f, ratePerStep = 0.01f;
    const bool      isOver = car->dashboard.shown.resultMessage != 0;
    // The rise slows towards 30 m and never passes it: a count of 100 gives 30 * (1 - 1/e), about
    // 19 m.
    return isOver ? height * (1.0f - std::exp(-ratePerStep * static_cast<float>(_GameBase.race.narrow_screen))) : 0.0f;
}

// Degrees that keep the car at the same size in the picture, as far as the lens allows.
static float CalcZoom(const T_LEVEL_CAMERA& record, float distance, float carRadius)
{
    constexpr float shares[] = {0.0f, 0.3f, 0.55f, 0.85f, 0.55f};       // of the picture's height, by T_CAMERA_ZOOM
    if (record.zoom == ZOOM_OFF || record.zoom >= std::size(shares))
        return record.object->camera.fieldOfView;
    // The record holds thousandths of a degree, and its two limits may come in either order.
    const auto [narrowest, widest] = std::minmax({static_cast<float>(record.minFov) * 0.001f, static_cast<float>(record.maxFov) * 0.001f});
    // A radius of 3 m at a share of 0.3 needs 10 m of half height; seen from 10 m that is 2 * 45 =
    // 90 degrees. A distance of 0 gives 180 and is clamped later.
    const float wanted = 2.0f * std::atan2(carRadius / shares[record.zoom], distance) / DEGREE;
    if (record.zoom == ZOOM_CUT)
        return wanted < (narrowest + widest) / 2.0f ? narrowest : widest;
    return std::clamp(wanted, narrowest, widest);
}

void PlaceLevelCamera(T_XGAME_HANDLER* view)
{
    const T_LEVEL_CAMERA& record = *view->record;
    const t_object*       model = view->car->model;
    T_CAMERA&             camera = view->context.camera;
    const fvector         middle = MovePoint(model->relativeMatrix, model->centre.position);
    fvector&              place = PositionOf(camera.matrix);

    // An animated camera moves, so its place is read from its object each frame.
    place = record.object->animation ? PositionOf(record.object->camera.matrix) : record.position;
    if (record.kind == LEVEL_CAMERA_FOLLOW)
        place = GiveWay(place, view->car);
    if (view->kind == CAMERA_AIMING)
        place.z += CalcRise(view->car);
    // Aiming comes after the place is final, since the direction depends on it. The same goes for
    // the distance below, which sets zoom and focus.
    AimFTarget(&camera.matrix, view->kind == CAMERA_AIMING ? &middle : &record.target);

    const float distance = FDist(&place, &middle);
    // The camera's own angle passes through CalcZoom unclamped, and towards 180 degrees the
    // tangent of its half would grow without bound.
    camera.fieldOfView = std::clamp(CalcZoom(record, distance, model->casterRadius), 1.0f, 170.0f);
    SetDepthOfField(&view->context.depthOfField, distance, record.sharpness, camera.fieldOfView * DEGREE);
}

// The camera flies above the driving line, abreast of the car.
void PlaceCameraAlongTrack(T_XGAME_HANDLER* view)
{
    constexpr float      height = 5.0f;
    const T_TRACK_PLACE& onTrack = view->car->dashboard.shown.track;
    const fvector&       car = PlaceOf(view->car);
    fvector&             place = PositionOf(view->context.camera.matrix);
    // This stays if the car's point on the track is unknown: the camera then hangs straight above
    // the car.
    place = car;
    if (const T_TRACK_INFO* point = onTrack.point)
    {
        const T_TRACK_INFO& next = PointsOf(onTrack.track)[OffsetPointIndex(onTrack.track, point->index, 1)];
        // 3 m beyond a point on a 12 m segment gives 0.25, so the next point weighs a quarter. A
        // segment without length counts as its beginning.
        const float         share = point->segmentLength > 0.0f ? std::clamp(onTrack.beyond / point->segmentLength, 0.0f, 1.0f) : 0.0f;
        LoadAverage(&next.position, &point->position, share, 1.0f - share, &place);
    }
    // The height is the car's, not the line's, and must be set after the average, which writes the
    // whole vector.
    place.z = car.z + height;
    AimFTarget(&view->context.camera.matrix, &car);
}
