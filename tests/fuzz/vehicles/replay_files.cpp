// Reads a replay or ghost file as a ghost's reader does, and asks it for every pose.
#include "dynamics/object.h"
#include "dynamics/world.h"
#include "fuzz/fuzz_context.h"
#include "vehicles/replay/replay_file.h"

static t_Replay* MakeReplay()
{
    StartFuzzing();
    NewDynamicsWorld(2, 2);
    AddReplayResourceHandler();
    return NewReplay("input");
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static t_Replay* replay = MakeReplay();
    if (!ReadReplay(replay, data, static_cast<uint32_t>(size)))
        return 0;
    for (uint32_t index = 0; index < CountReplayPoses(replay); ++index)
        GetReplayPose(replay, index, replay->layout.objects - 1u);
    return 0;
}
