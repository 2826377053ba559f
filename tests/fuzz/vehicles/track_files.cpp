// Reads a track file into two linked tracks, and does with them what a level does next.
#include "fuzz/fuzz_context.h"
#include "support/made_tracks.h"
#include "vehicles/track/track_file.h"

static cMadeTracks* MakeTracks()
{
    StartFuzzing();
    auto* made = new cMadeTracks;
    made->AddPath("M", cLine().Straight(3).Bend(6, 180).Straight(3).Bend(6, 180));
    made->AddPath("A", cLine().Straight(10));
    made->Build();
    return made;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static cMadeTracks* made = MakeTracks();
    if (!ReadTrackInfo(&made->table, data, size, "input"))
        return 0;
    LinkAlternateTracks(&made->table, true);
    std::string text;
    for (T_TRACK& track : TracksOf(&made->table))
    {
        CalcTrackSpeeds(&track);
        WriteTrackSettings(&text, &track);
    }
    return 0;
}
