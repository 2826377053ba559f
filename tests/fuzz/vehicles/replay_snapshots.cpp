// Changes bytes of the snapshot of two trucks on Ridge, as a forged replay would, and lets them drive on from it.
// An input is a row of changes: a 16-bit offset, then the byte.
#include "exec/core/bytes.h"
#include "support/proving_ground.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/race/trigger.h"

static cProvingGround* MakeRace()
{
    auto* ground = new cProvingGround({.track = "Ridge"});
    SetPrintfPipe([](const char*) {});
    InitLevelTriggers(ground->scene, 100);
    GameLink.raceOptions = RACE_RESPAWN | RACE_DAMAGE | RACE_ELIMINATION;
    ground->AddTruckOnGrid("Anvil", 1)->device.SetVehicleDeviceMode(DRIVING_AUTOPILOT);
    ground->AddTruckOnGrid("Badger", 2)->device.record.mAccel = 255;
    ground->Run(5);
    return ground;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static cProvingGround*            ground = MakeRace();
    static const std::vector<uint8_t> original = ground->SaveState();
    std::vector<uint8_t>              state = original;
    for (cByteReader changes(data, size); changes.Left() >= 3;)
    {
        const size_t offset = changes.Read<uint16_t>() % state.size();
        state[offset] = changes.Read<uint8_t>();
    }
    ground->LoadState(state);
    ground->Run(0.1f);
    RequestRespawn(FirstCarOf(ground->world), RESPAWN_KEY);
    ground->Run(0.05f);
    return 0;
}
