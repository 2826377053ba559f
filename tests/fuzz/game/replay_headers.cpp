// Changes bytes of the block that follows a replay's chunks. What is read from it must be written again as it was read.
// An input is a row of changes: a 16-bit place counted back from the block's end, then the byte.
#include <cstdlib>

#include "exec/core/bytes.h"
#include "game/replay/replay_header.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const std::vector<uint8_t> original = Game_BuildReplayPlayerData({
        .drivers = {{"Rival", "Anvil", "Red", "SOLVANG", 40, PLAYER_COMPUTER, 0},
                    {"Player", "Badger", "Green", "HVN", 50, PLAYER_LOCAL, 1}},
        .level = "Ridge", .camera = "C1", .rules = {GAME_MODE_RACE, STAGE_RACE, 3, 100}});

    std::vector<uint8_t> block = original;
    for (cByteReader changes(data, size); changes.Left() >= 3;)
    {
        const size_t place = changes.Read<uint16_t>();
        block[block.size() - 1 - place] = changes.Read<uint8_t>();
    }
    const auto header = Game_ReadReplayHeader(block);
    if (header && !Game_ReadReplayHeader(Game_BuildReplayPlayerData(*header)))
        abort();
    return 0;
}
