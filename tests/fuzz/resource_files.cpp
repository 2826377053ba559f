/*
 * Opens the input as a resource file in memory and reads strings from it while four bytes are
 * left, reusing one STRING.
 */
#include "fuzz_context.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    T_RFILE* file = ROpen("fuzz.ini", "rhc", RESOURCE_SCRIPT, 0, CopyInput(data, size), uint32_t(size));
    if (!file)
        return 0;
    STRING text{};
    while (BytesLeft(file) >= sizeof(uint32_t))
        ReadStrStruct(file, &text);
    FreeString(&text);
    RClose(file);
    return 0;
}
