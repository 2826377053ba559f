// Racing wheel to wheel: how a computer driver shares the road with those who race the same way, whoever drives them. Abreast
// of one he leaves room; behind a slower one he brakes in time and waits until his lane, which he chooses apart from this, is clear.
#include "vehicles/autopilot/driving_internal.h"

namespace
{
constexpr float WALKING = 3;            // m/s
constexpr float CRAWLING = 4.3f;        // m/s; slower, he would take himself for blocked

// Of another car, in metres along and across the driver's track.
struct T_PLACE
{
    float lead;
    float toTheRight;
};

// Where a lane leaves the road or joins it, the other one may follow a track of its own.
T_PLACE PlaceOf(const cCar* other, const T_SPOT& spot, const T_DRIVE& drive)
{
    const cAutoPilot& own = *drive.pilot;
    if (spot.point)
        return {LeadOf(spot, own), spot.across - own.mT};
    const fvector way = other->body->mQ - drive.car->body->mQ;
    return {FDotProduct(way, own.point->direction) * own.mDirection, FDotProduct(way, own.point->lateral)};
}

// The driver keeps to his part of the road, and his rival to the other.
void LeaveRoom(T_DRIVE* drive, float toTheRight, float widths)
{
    constexpr float BETWEEN = 0.9f;         // metres
    const float     nearest = widths + BETWEEN, itsPlace = drive->pilot->mT + toTheRight;
    if (toTheRight > 0)
        drive->rightRoom = std::min(drive->rightRoom, itsPlace - nearest);
    else
        drive->leftRoom = std::max(drive->leftRoom, itsPlace + nearest);
}

// Where their tracks part, each may want to get to the other's side. The driver behind then lets the other one go first.
void GiveWay(T_DRIVE* drive, float toTheRight, float itsSpeed)
{
    constexpr float   SLOWER = 2;           // m/s
    const cAutoPilot& own = *drive->pilot;
    if ((own.point->idealOffset - own.mT) * toTheRight > 0)
        drive->speedLimit = std::min(drive->speedLimit, std::max(itsSpeed - SLOWER, 0.0f));
}

// The most from which he can still brake down to the other's speed. Too near, he falls back. Behind one that stands he keeps the
// room to get round it, which he does slowly.
float SpeedBehind(float itsSpeed, float gap, float brakingPower)
{
    constexpr float SAFE_GAP = 2.5f, TURNING_ROOM = 7;      // metres
    constexpr float MOST_BRAKING = 7;       // m/s^2
    constexpr float ON_ASPHALT = 20;        // a track's braking power there; on snow and ice it is less
    constexpr float FALLING_BACK = 1;       // m/s for each metre that is missing
    const float     spare = gap - SAFE_GAP - TURNING_ROOM * std::max(1 - itsSpeed / WALKING, 0.0f);
    const float     braking = std::min(MOST_BRAKING * brakingPower / ON_ASPHALT, MOST_BRAKING);
    const float     speed = spare > 0 ? std::sqrt(itsSpeed * itsSpeed + 2 * braking * spare) : itsSpeed + FALLING_BACK * spare;
    return std::max(speed, gap > SAFE_GAP ? CRAWLING : 0);
}

// Whether he will be clear of it by the time that he gets there, as both move now.
bool WillPassBeside(const T_DRIVE& drive, const cCar* other, float gap, float toTheRight, float widths)
{
    constexpr float FORESIGHT = 1;          // seconds
    const fvector   way = other->body->mDQ - drive.car->body->mDQ;
    const float     closing = drive.speed - SpeedAlong(other, *drive.pilot), time = closing > 0 ? std::min(gap / closing, FORESIGHT) : FORESIGHT;
    return std::fabs(toTheRight + FDotProduct(way, drive.pilot->point->lateral) * time) > widths;
}
}

// Metres along their common track, in the driver's direction.
float LeadOf(const T_SPOT& other, const cAutoPilot& own)
{
    const int32_t half = static_cast<int32_t>(own.track->points.count / 2);
    const int32_t pointsAhead = static_cast<int32_t>(other.point->index) - own.mCurrentTi;
    float         lead = other.distance - own.mTotLen;
    if (IsClosed(own.track) && std::abs(pointsAhead) > half)
        lead += pointsAhead < 0 ? own.track->length : -own.track->length;
    return own.mDirection < 0 ? -lead : lead;
}

void ShareRoad(T_DRIVE* drive, const cCar* other, const T_SPOT& spot)
{
    constexpr float ABREAST = 1.5f;         // metres beyond the two cars' lengths
    constexpr float BESIDE = 0.7f;          // of their widths, from where one is no longer behind the other

    T_AUTOPILOT_VIEW& view = drive->pilot->view;
    const fvector     own = HalfExtentsOf(drive->car), its = HalfExtentsOf(other);
    const float       lengths = own.y + its.y, widths = own.x + its.x, itsSpeed = std::max(SpeedAlong(other, *drive->pilot), 0.0f);
    const auto [lead, toTheRight] = PlaceOf(other, spot, *drive);
    if (std::fabs(lead) < lengths + ABREAST && std::fabs(toTheRight) > BESIDE * widths)
    {
        (toTheRight > 0 ? view.right : view.left) = PROXIMITY_CLOSE;
        LeaveRoom(drive, toTheRight, widths);
        if (lead > 0 && !spot.point)
            GiveWay(drive, toTheRight, itsSpeed);
    }
    else if (lead > 0 && std::fabs(toTheRight) < widths)
    {
        view.ahead = PROXIMITY_SEEN;
        if (lead - lengths < drive->gapAhead)
        {
            drive->ahead = other;
            drive->gapAhead = lead - lengths;
        }
        if (!WillPassBeside(*drive, other, lead - lengths, toTheRight, widths))
            drive->speedLimit = std::min(drive->speedLimit, SpeedBehind(itsSpeed, lead - lengths, drive->turn.config.brakingPower));
    }
    else if (std::fabs(lead) < lengths + ABREAST)
    {
        view.behind = PROXIMITY_CLOSE;
        if (itsSpeed > WALKING)
            drive->pilot->mState = AUTOPILOT_FORWARD;       // he doesn't back into who comes; those who queue back off together
    }
}
