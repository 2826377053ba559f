// What replays, restarts and network states keep of a car.
#include "vehicles/car.h"

// --- The state

uint32_t cCar::GetStateSize()
{
    // Must add up the same parts that SaveState writes. The engine's size counts twice, for the
    // motor and the jet.
    return sizeof resultMessage + GetRaceStateSize() + cVehicle::GetStateSize() + GetAutoPilotStateSize() + device.GetStateSize() +
           2 * EngineStateSize() + cGearBox::GetStateSize() + chassis.GetStateSize();
}

void cCar::SaveState(cByteWriter& stream)
{
    stream.Write(resultMessage);
    SaveRaceState(&race, stream);
    cVehicle::SaveState(stream);
    SaveAutoPilotState(&autopilot, stream);
    device.SaveState(stream);
    SaveEngineState(&motor, stream);
    SaveEngineState(&jet, stream);
    drivetrain.gearbox.SaveState(stream);
    chassis.SaveState(stream);
}

// Nothing in the stream marks where a part begins, so the parts must be read in exactly the order
// in which SaveState wrote them. A field added to one has to be added to the other and to the
// size.
void cCar::LoadState(cByteReader& stream)
{
    resultMessage = stream.Read<decltype(resultMessage)>();
    LoadRaceState(&race, stream);
    cVehicle::LoadState(stream);
    LoadAutoPilotState(&autopilot, stream);
    device.LoadState(stream);
    LoadEngineState(&motor, stream);
    LoadEngineState(&jet, stream);
    drivetrain.gearbox.LoadState(stream);
    chassis.LoadState(stream);
    // Comes last, when the race, the body and the chassis all hold the loaded values.
    CheckRaceStatus();
}

// --- The rest of what a substep reads before it writes it

template <class T_VISIT>
static void ForEachCarried(cCar* car, const T_VISIT& visit)
{
    // Visits the values from left to right. Size, save and load all go through this one list, so a
    // value added here is in all three, in the same place.
    const auto all = [&](auto&... values) { (visit(values), ...); };
    all(car->autopilotDrives, car->pendingRespawn, car->deadlyGroundCount, car->roughGroundTime, car->race.mRaceTime);
    all(car->autopilot.randomState, car->device.mode, car->device.initialMode, car->device.steeringExponent);
    all(car->jet.boostTimer, car->jet.jetThrottle, car->jet.boostRequest);
    all(car->body->filteredForce, car->body->filteredTorque, car->body->stepBias, car->chassis.bikeLeanIntegral,
        car->chassis.brakePressure);
    for (cWheel& wheel : car->chassis.wheels)
        all(wheel.tire.latVelocity, wheel.tire.longVelocity, wheel.tire.pressure);
}

uint32_t cCar::GetCarriedStateSize()
{
    uint32_t size = 0;
    // Nothing is written here: the sum of the sizes is what SaveCarriedState will put into the
    // stream.
    ForEachCarried(this, [&](const auto& value) { size += sizeof value; });
    return size;
}

void cCar::SaveCarriedState(cByteWriter& stream)
{
    ForEachCarried(this, [&](const auto& value) { stream.Write(&value, sizeof value); });
}

void cCar::LoadCarriedState(cByteReader& stream)
{
    ForEachCarried(this, [&]<class T>(T& value)
    {
        // An enum or a struct isn't arithmetic, so it is filled byte for byte, as it was saved.
        if constexpr (std::is_arithmetic_v<T>)
            value = stream.Read<T>();
        else
            stream.Read(&value, sizeof value);
    });
}
