// What the seat is told of the local player's car: its own motion, that of the real model that it drives, or rest.
#include <algorithm>
#include <cmath>

#include "vehicles/car.h"

constexpr fvector PARKING_PLACE = {0, 0, 1000};     // of a car that only stands for a radio-controlled model: clear of everything

static bool FeedsSeat(const cCar* car)
{
    return MotionSeat && car->device.playerKind == PLAYER_LOCAL && car->player == GameLink.localPlayer;
}

// Turns about z, y and x.
static FQUATERNION EulerToQuaternion(float a, float b, float c)
{
    const float ca = std::cos(a / 2), sa = std::sin(a / 2);
    const float cb = std::cos(b / 2), sb = std::sin(b / 2);
    const float cc = std::cos(c / 2), sc = std::sin(c / 2);
    return {sc * sb * sa + cc * cb * ca, ca * cc * sb - sa * sc * cb, ca * sc * cb + sa * cc * sb, cc * cb * sa - sc * sb * ca};
}

// Behind the menus the car drives itself, and the seat stays level.
static void FeedRest(cCar* car)
{
    const T_RIGID_BODY driving = *car->body;
    UpdateBody(car->body, GetIdentityMatrix());
    MotionSeat->Update(car);
    *car->body = driving;
}

static void FollowModel(T_RIGID_BODY* body)
{
    body->meanLocalAcceleration = ModelTelemetry.acceleration;
    ApplyFMatrixRotFV(&body->worldMatrix, &ModelTelemetry.acceleration, &body->mDDQ);
    body->mLocalRotVel = body->mLocalDRotVel = {};
    body->mQuat = EulerToQuaternion(-ModelTelemetry.yaw, 0, 0);
    UpdateBodyDerived(body);
}

// A seat's gear display shows the model's battery, in tenths.
static void FeedRadioModel(cCar* car)
{
    FollowModel(car->body);
    car->body->mLocalRotVel.z = ModelTelemetry.yaw;
    SetBodyPosition(car->body, &PARKING_PLACE);

    int16_t&      gear = car->drivetrain.gearbox.mGear;
    const int16_t own  = gear;
    gear               = int16_t(std::min(ModelTelemetry.battery + 5, 99) / 10);
    MotionSeat->Update(car);
    gear = own;
}

// While a race is set up its trucks fall onto the grid, for more than a second within one frame.
void UpdateMotionFeed(cCar* car)
{
    if (!FeedsSeat(car) || HasGameFlag(GAME_PREPARING))
        return;
    if (GameLink.stage == STAGE_PREVIEW)
        return FeedRest(car);
    if (car->device.link.type == LINK_SERIAL)
        return FeedRadioModel(car);
    if (car->device.link.type != LINK_NONE)
        FollowModel(car->body);
    MotionSeat->Update(car);
}

void SendMotionSeatEvent(const cCar* car, T_SEAT_EVENT event)
{
    if (FeedsSeat(car) && HasGameFlag(GAME_FEEDBACK))
        MotionSeat->PostEventPlain(event);
}
