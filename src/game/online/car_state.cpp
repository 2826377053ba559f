// A truck that another machine drives runs through the same physics here, with its driver's last controls. In every step it is
// drawn towards where its last state says it is by now; so a lost or late state shows as a gentle correction, never as a jump.
#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <utility>

#include "dynamics/timing.h"
#include "dynamics/world.h"
#include "game/online/online_internal.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t FRAMES_A_STATE = 2;          // 30 states a second; half as many of a computer driver or to a distant member
constexpr float    DISTANT_PING   = 250.0f;     // milliseconds
constexpr int32_t  OLDEST_STATE   = 800;        // milliseconds: from then on it says nothing about now
constexpr float    FARTHEST       = 1e5f;       // metres from the origin
constexpr float    GRIP           = 15.0f;      // m/s²; what is harder is a blow, and over by the time that its state arrives
constexpr int16_t  PASSING_STEPS  = 24;         // substeps; more than a mere overlap gives, so that two machines don't keep it up
constexpr size_t   MOST_CARS      = MAX_RACERS + MAX_TRAFFIC + SESSION_SLOTS;

struct T_CAR_STATE
{
    uint32_t             sender;
    uint32_t             run;
    uint32_t             sent;          // on the sender's clock
    std::vector<uint8_t> device;        // its state block
    float                stepBias;
    T_BODY_MOTION        motion;
    float                wheelAngles[MAX_WHEELS];
    uint32_t             lap;
    uint32_t             bestLap;
    uint32_t             lapTime;       // in this lap, when it was sent
    float                distance;      // metres raced
    bool                 passesThrough; // after a respawn
};

// The clocks of two machines share no origin. The state that came quickest tells their difference, but for the least time that
// a datagram takes, which is half the least round trip.
struct T_PEER_CLOCK
{
    bool     isKnown = false;
    uint32_t offset  = 0;           // own clock minus his, at the quickest arrival
    uint32_t noted   = 0;
    int32_t  leastPing = INT32_MAX;

    // Both minima creep up, so that they follow a route that gets slower and clocks that drift. A round trip takes it both ways.
    void Note(uint32_t now, uint32_t sent, const CUDPSessionClient& member)
    {
        constexpr int32_t creepPeriod = 250;    // milliseconds for one of them
        const int32_t     creep       = isKnown ? TimeSince(now, noted) / creepPeriod : 0;
        noted                         = isKnown ? noted + static_cast<uint32_t>(creep * creepPeriod) : now;
        offset += static_cast<uint32_t>(creep);
        if (!isKnown || TimeSince(now - sent, offset) < 0)
            offset = now - sent;
        if (member.meanPing > 0)
            leastPing = std::min(leastPing == INT32_MAX ? leastPing : leastPing + 2 * creep, member.lastPing);
        isKnown = true;
    }

    int32_t AgeOf(uint32_t sent, uint32_t now) const
    {
        return TimeSince(now, sent + offset) + (leastPing == INT32_MAX ? 0 : std::min(leastPing, OLDEST_STATE) / 2);
    }
};

// Between the task that pumps the session and the control task.
struct
{
    std::mutex                      lock;
    std::map<uint32_t, T_CAR_STATE> newest;     // by the driver's network id
    T_PEER_CLOCK                    clocks[SESSION_SLOTS];
} received;

// --- Reading

bool IsWithin(float value, float limit)
{
    return std::fabs(value) <= limit;       // false for what is no number
}

bool IsWithin(const fvector& v, float limit)
{
    return IsWithin(v.x, limit) && IsWithin(v.y, limit) && IsWithin(v.z, limit);
}

// Nothing but a rotation survives the way through a quaternion.
bool ReadPose(CNetObject* message, T_BODY_MOTION* motion)
{
    constexpr float tolerance = 0.05f;
    const FMATRIX   matrix    = message->ReadMatrix();
    FMATRIX         again;
    motion->orientation = FMatrixToQuat(&matrix);
    QuatToFMatrix(&motion->orientation, &again);
    for (const int element : {0, 1, 2, 4, 5, 6, 8, 9, 10})
        if (!IsWithin(matrix.m[element], 1.0f + tolerance) || !IsWithin(again.m[element] - matrix.m[element], tolerance))
            return false;
    return std::ranges::all_of(matrix.m, [](float element) { return IsWithin(element, FARTHEST); });
}

bool ReadCarState(CNetObject* message, T_CAR_STATE* state)
{
    constexpr float    fastest = 200.0f, hardest = 1e3f, quickestTurn = 50.0f, longestRace = 1e7f;    // m, s and radians
    constexpr uint32_t mostLaps = 0xFFFF;

    state->sent = message->ReadU32();
    const std::span<const uint8_t> device = message->ViewBytes();
    state->device.assign(device.begin(), device.end());
    state->stepBias = message->ReadFloat();

    T_BODY_MOTION& motion  = state->motion;
    bool           isSound = ReadPose(message, &motion);
    for (fvector* vector : {&motion.position, &motion.velocity, &motion.acceleration, &motion.localRotVel})
        *vector = message->ReadVector();
    for (float& angle : state->wheelAngles)
        isSound &= IsWithin(angle = message->ReadFloat(), longestRace);
    state->lap           = message->ReadU32();
    state->bestLap       = message->ReadU32();
    state->lapTime       = message->ReadU32();
    state->distance      = message->ReadFloat();
    state->passesThrough = message->ReadU8() != 0;
    state->run           = message->ReadU32();
    return message->Good() && isSound && IsWithin(state->stepBias, SUBSTEP_TIME) && IsWithin(motion.position, FARTHEST) &&
           IsWithin(motion.velocity, fastest) && IsWithin(motion.acceleration, hardest) && IsWithin(motion.localRotVel, quickestTurn) &&
           IsWithin(state->distance, longestRace) && state->lap <= mostLaps;
}

// --- Following

// A player who joins during another's lap hasn't seen all its checkpoints, and so doesn't see its end either. Near the line both clocks may
// be right, each in its own lap.
bool IsLapTimeLost(const cCar* car, const T_CAR_STATE& state)
{
    constexpr uint32_t tolerance = 2 * OLDEST_STATE;
    const auto [earlier, later] = std::minmax(car->race.mCurrentLap, state.lapTime);
    return earlier > tolerance && later - earlier > tolerance;
}

// A truck's own machine counts its laps. Its distance and lap time are measured here too, and only put right after a gap. The host takes
// nobody's word for more than he has seen.
void TakeProgress(cCar* car, const T_CAR_STATE& state)
{
    constexpr float tolerance = 60.0f;      // metres
    const bool      wasUnderWay = car->race.mOnLap != 0;
    if (state.lap != 0 && (!wasUnderWay || IsLapTimeLost(car, state)))
        car->race.mCurrentLap = state.lapTime;
    car->race.mOnLap   = static_cast<int32_t>(state.lap);
    car->race.mLapBest = state.bestLap;
    const float most  = GameLink.hostsRace ? NetworkGame.members[state.sender].seen.distance + tolerance : state.distance;
    const float error = car->autopilot.mRaceTotLen - std::min(state.distance, most);
    if (wasUnderWay && state.lap != 0 && std::fabs(error) > tolerance)
        car->autopilot.mInitTotLen += error;
}

void TakeControls(cCar* car, const T_CAR_STATE& state)
{
    cByteReader block(state.device.data(), state.device.size());
    if (block.Size() == car->device.GetStateSize())
        car->device.LoadState(block);
    ApplyHeldButtons(car, car->device.record.mButtons);
}

// Two trucks run into each other on all machines at the same time. What was sent before doesn't know of it yet: a truck that followed it
// would push on as if nothing was in its way.
void Follow(cCar* car, const T_CAR_STATE& state, int32_t age)
{
    constexpr float inexactness = 0.03f;    // seconds, by which the machines may see it earlier or later
    T_RIGID_BODY* body = car->body;
    if (!(body->mFlags & BODY_REMOTE))
        for (uint32_t wheel = 0; wheel < MAX_WHEELS; ++wheel)
            car->chassis.wheels[wheel].mRa = state.wheelAngles[wheel];
    body->mFlags |= BODY_REMOTE;
    const float seconds = static_cast<float>(std::max(age, 0)) * 0.001f;
    if (!car->encounters.HasJustMet(seconds + inexactness))
    {
        T_BODY_MOTION motion = state.motion;
        motion.acceleration *= GRIP / std::max(FVectorNorm(&motion.acceleration), GRIP);
        SetBodyTargetState(body, motion, 0.0f, state.stepBias);

        // The body would guess the state's age from the intervals; here it is known. It takes the target at the first substep's end.
        body->target.timeOffset = seconds - (SUBSTEPS - 1) * SUBSTEP_TIME;
    }
    if (state.passesThrough)
        LetPassThrough(car, PASSING_STEPS);
    if (car->device.playerKind != PLAYER_NETWORK)
        return;
    TakeControls(car, state);
    TakeProgress(car, state);
}

// Of a machine that has fallen silent: it stops, and is in nobody's way.
void LetRollOut(cCar* car)
{
    constexpr float walking = 2.0f;     // m/s; below it the brake pedal would back the truck up
    if (car->device.playerKind != PLAYER_NETWORK)
        return;
    car->device.record = {.mBrake = static_cast<uint8_t>(car->ForwardSpeed() > walking ? UINT8_MAX : 0)};
    ApplyHeldButtons(car, CAR_BUTTON_HAND_BRAKE);
    LetPassThrough(car, PASSING_STEPS);
}

bool IsDrivenHere(const cCar* car)
{
    return car->device.playerKind == PLAYER_LOCAL || (car->device.playerKind == PLAYER_COMPUTER && GameLink.hostsRace);
}

bool IsShared(const cCar* car)
{
    return car->player && HasGameFlag(GAME_NETWORK) && GameLink.stage > STAGE_DEMONSTRATION &&
           !HasGameFlag(GAME_PREPARING | GAME_REPLAYING);
}
}

// --- Sending

void WriteCarState(CNetObject* message, cCar* car)
{
    const T_RIGID_BODY*  body = car->body;
    std::vector<uint8_t> device(car->device.GetStateSize());
    cByteWriter          block(device.data(), device.size());
    car->device.SaveState(block);

    // The acceleration of a single substep shakes with every bump.
    fvector acceleration;
    ApplyFMatrixRotFV(&body->worldMatrix, &body->meanLocalAcceleration, &acceleration);
    acceleration.z = 0.0f;

    message->Begin(NET_EVENT_CAR_POSITION);
    message->WriteU32(static_cast<uint32_t>(car->player->netId));
    message->WriteU32(static_cast<uint32_t>(NetworkGame.ownSlot));
    message->WriteU32(NetworkClock());
    message->WriteBytes(device.data(), device.size());
    message->WriteFloat(body->stepBias);
    message->WriteMatrix(body->worldMatrix);
    for (const fvector& vector : {body->mQ, body->mDQ, acceleration, body->mLocalRotVel})
        message->WriteVector(vector);
    for (const cWheel& wheel : car->chassis.wheels)
        message->WriteFloat(wheel.mRa);
    message->WriteU32(static_cast<uint32_t>(car->race.mOnLap));
    message->WriteU32(car->race.mLapBest);
    message->WriteU32(car->race.mCurrentLap);
    message->WriteFloat(car->autopilot.mRaceTotLen);
    message->WriteU8(car->chassis.mNoColCnt > PASSING_STEPS);
    message->WriteU32(NetworkGame.run);
}

void Game_SendCarState(cCar* car)
{
    if (!IsShared(car) || !IsDrivenHere(car))
        return;
    const uint32_t turn = _GameBase.race.frameCounter + static_cast<uint32_t>(car->player->netId);
    if (turn % FRAMES_A_STATE != 0 || UDPSession.GetState() != e_active_connected)
        return;
    CNetObject1024 message;
    WriteCarState(&message, car);
    for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
    {
        const CUDPSessionClient member = UDPSession.CopyClient(slot);
        if (slot == NetworkGame.ownSlot || !member.active || !member.peerToPeer)        // a member that has never answered has asked for none
            continue;
        const bool isRare = car->device.playerKind == PLAYER_COMPUTER || member.meanPing > DISTANT_PING;
        if (!isRare || turn % (2 * FRAMES_A_STATE) == 0)
            UDPSession.SendInGameObjectToPlayer(slot, message);
    }
}

// --- Receiving

// A member speaks for his own truck, the host also for the computer's.
void TakeCarState(int32_t from, CNetObject* message)
{
    T_CAR_STATE    state{.sender = static_cast<uint32_t>(from)};
    const bool     isState = message->IsType(NET_EVENT_CAR_POSITION);
    const uint32_t driver  = message->ReadU32();
    message->ReadU32();     // the slot that it claims to come from
    if (!isState || !ReadCarState(message, &state) || (driver != state.sender && (from != HOST_SLOT || driver < SESSION_SLOTS)))
        return;

    const CUDPSessionClient member = UDPSession.CopyClient(from);
    const std::scoped_lock  guard(received.lock);
    const auto              known = received.newest.find(driver);
    if (known == received.newest.end() ? received.newest.size() >= MOST_CARS : TimeSince(state.sent, known->second.sent) < 0)
        return;
    received.clocks[from].Note(NetworkClock(), state.sent, member);
    received.newest[driver] = std::move(state);
}

void ForgetCarStates()
{
    const std::scoped_lock guard(received.lock);
    received.newest.clear();
    std::ranges::fill(received.clocks, T_PEER_CLOCK{});
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
        member.seen = {};
}

static void FollowAll()
{
    const uint32_t         now = NetworkClock();
    const cSemaphoreLock   world(&DynamicsWorld->lock);
    const std::scoped_lock guard(received.lock);
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        if (!IsShared(car) || IsDrivenHere(car))
            continue;
        const auto found = received.newest.find(static_cast<uint32_t>(car->player->netId));
        if (found == received.newest.end() || found->second.run != NetworkGame.run)
            continue;
        T_CAR_STATE&  state = found->second;
        const int32_t age   = received.clocks[state.sender].AgeOf(state.sent, now);
        if (GameLink.hostsRace)
            WatchRace(&NetworkGame.members[state.sender].seen, car, state.motion.position, state.sent, age);
        if (age <= OLDEST_STATE || !(car->body->mFlags & BODY_REMOTE))
            Follow(car, state, std::min(age, OLDEST_STATE));
        else
            LetRollOut(car);
    }
}

// While a machine stands still, asleep or with its program stopped, its trucks do too. The race doesn't wait, and so counts that time.
static void CountStandstill()
{
    constexpr int32_t shortest = 1000;      // milliseconds
    static uint32_t   lastFrame;
    const uint32_t    now     = NetworkClock();
    const int32_t     between = TimeSince(now, std::exchange(lastFrame, now));
    if (between < shortest || GameLink.stage != STAGE_RACE || HasGameFlag(GAME_COUNTDOWN))
        return;
    const cSemaphoreLock world(&DynamicsWorld->lock);
    const uint32_t       missed = static_cast<uint32_t>(between) - FRAME_PERIOD;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (IsShared(car) && !IsRaceOverFor(car))
        {
            car->race.mRaceTime += static_cast<int32_t>(missed);
            car->race.mCurrentLap += missed;
        }
}

void FollowRemoteCars(T_Hook*)
{
    CountStandstill();
    FollowAll();
    if (GameLink.hostsRace)
        EnterSeenFinishes();
}
