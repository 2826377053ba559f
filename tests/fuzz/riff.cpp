/*
 * Runs the RIFF parser over raw bytes, with a callback that touches each payload byte it is given.
 */
#include "fuzz_context.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // Reads each payload whole, and lets some chunks hold others.
    const auto read = [](uint32_t id, uint32_t length, const uint8_t* payload, void* sum)
    {
        for (uint32_t i = 0; i < length; ++i)
            *static_cast<uint32_t*>(sum) += payload[i];
        // Even ids take only 4 bytes: length 10 gives 4, length 3 gives 0.
        return id & 1 ? length : uint32_t{length >= 4 ? 4u : 0u};
    };
    uint32_t sum   = 0;
    uint8_t* input = CopyInput(data, size);
    ParseRiffChunks(input, size, read, &sum);
    FreeMem(input);
    return 0;
}
