// Where a view is heard from. Frames and steps come at different rates, so a listener that was simply put where the camera
// is would jerk against the car, and the doppler effect would make its engine howl. It rides on the car instead.
#include <algorithm>

#include "game/game_base.h"
#include "game/view/view_internal.h"
#include "sound/sound.h"
#include "vehicles/car.h"
#include "vehicles/world_cars.h"
#include "vuzivov/matrix.h"

static void FollowView(T_SOUND_LISTENER* listener)
{
    auto*          view = reinterpret_cast<T_XGAME_HANDLER*>(listener->user);
    const FMATRIX* car = view->earCar ? &view->earCar->sound.GetGroup()->matrix : nullptr;
    MulFMatrix(car ? car : GetIdentityMatrix(), &view->ear, &listener->matrix);

    // The car's way alone counts as speed. A camera that glides or leaps to another place on it would be heard doing so.
    const fvector place = car ? PositionOf(*car) : fvector{};
    listener->previousPosition = PositionOf(listener->matrix) - (place - view->earCarPlace);
    view->earCarPlace = place;
}

void Game_CreateCameraListener(T_XGAME_HANDLER* view)
{
    const cSoundLock lock;
    view->ear = *GetIdentityMatrix();
    view->listener = NewSoundListener("Cam");
    if (!view->listener)
        return;
    view->listener->zoneMode = ZONE_BOX;
    view->listener->user = reinterpret_cast<uintptr_t>(view);
    view->listener->update = FollowView;
    if (view->slot == 0)
        SetCurrentListener(view->listener);
    SetListenerGain(view->listener, SoundManager.master.current);
}

void Game_UpdateViewListener(T_XGAME_HANDLER* view)
{
    const cSoundLock lock;
    view->ear = view->context.camera.matrix;
    view->earCar = !view->record && view->car->sound.GetGroup() ? view->car : nullptr;
    if (view->earCar)
    {
        FMATRIX intoCar;
        InverseRigidFMatrix(&view->car->model->relativeMatrix, &intoCar);
        MulFMatrix(&intoCar, &view->ear, &view->ear);
    }
    if (view->isCut && view->listener == SoundManager.listener)
        SetSoundManagerAttr(SOUND_DOPPLER_HOLD, DOPPLER_HOLD);
}

static bool DoesPlayerRace(const T_XGAME_HANDLER* view)
{
    const T_PLAYER* player = view ? PlayerOf(view) : nullptr;
    return player && player->car && !IsRaceOverFor(player->car);
}

// Of the player here who drives this truck; null for any other truck.
static T_SOUND_LISTENER* ListenerOf(const cCar* car)
{
    for (const T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (const T_PLAYER* player = view ? PlayerOf(view) : nullptr; player && player->car == car)
            return view->listener;
    return nullptr;
}

// There is one pair of ears. On a shared screen they go to the next player once the one before him is through. His own truck each player
// always hears as from his camera.
void Game_ChooseViewListener()
{
    const auto&            views = _GameBase.views.handlers;
    const auto             racing = std::ranges::find_if(views, DoesPlayerRace);
    const T_XGAME_HANDLER* view = HasGameFlag(GAME_REPLAYING) || racing == std::end(views) ? views[0] : *racing;
    const cSoundLock       lock;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (T_SOUND_GROUP* group = car->sound.GetGroup())
            group->listener = HasGameFlag(GAME_REPLAYING) ? nullptr : ListenerOf(car);
    if (!view || !view->listener || view->listener == SoundManager.listener)
        return;
    SetListenerGain(view->listener, SoundManager.master.current);
    SetCurrentListener(view->listener);
    SetSoundManagerAttr(SOUND_DOPPLER_HOLD, DOPPLER_HOLD);
}

void Game_FreeCameraListener(T_XGAME_HANDLER* view)
{
    const cSoundLock lock;
    if (view->listener)
        RemoveResource(view->listener);
}
