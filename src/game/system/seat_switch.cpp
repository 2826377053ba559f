// Switches on and off what the player feels of a race: the motion seat and the forces of the wheels.
#include "dynamics/device/device.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "vehicles/car.h"

// Without a step nothing else takes the constant force off a wheel.
static void LetGoOfWheels()
{
    for (const T_PLAYER* player : _GameBase.players.active)
    {
        t_device* device = player && player->car ? player->car->device.device : nullptr;
        if (!device)
            continue;
        ClearDeviceState(&device->forceInput);
        device->forceInput.constantForce = {};
    }
}

void Game_SetMotionSeatActive(bool on)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    const T_PLAYER*      player = Game_LocalPlayer();
    cCar*                car    = player ? player->car : nullptr;
    const bool           ran    = HasGameFlag(GAME_FEEDBACK);
    if (!on || !car || HasGameFlag(GAME_REPLAYING) || car->flags & DYNOBJ_AUTOPILOT)
    {
        if (ran && MotionSeat)
            MotionSeat->FadeOut();
        GameLink.flags &= ~GAME_FEEDBACK;
        LetGoOfWheels();
        return;
    }

    if (!ran && MotionSeat)
    {
        MotionSeat->ApplySettings(car, &_GameBase.system.config.motion);
        MotionSeat->Start();
        MotionSeat->FadeIn();
    }
    GameLink.flags |= GAME_FEEDBACK;
}
