// The first byte chooses the method, the two behind it the size of the output; the rest is packed data.
#include "fuzz_context.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr size_t HEADER_SIZE = 18;
    if (size < 3)
        return 0;
    const size_t outputSize = size_t{data[1]} << 8 | data[2];
    const size_t length     = size - 3 + HEADER_SIZE;
    uint8_t*     packed     = static_cast<uint8_t*>(AllocMemC(length));
    uint8_t*     output     = static_cast<uint8_t*>(AllocMem(outputSize));
    memcpy(packed, "RNC", 3);
    packed[3] = uint8_t(data[0] % 3);
    packed[6] = data[1];
    packed[7] = data[2];
    memcpy(packed + HEADER_SIZE, data + 3, size - 3);
    UnpackRNC(packed, length, output, outputSize);
    FreeMem(output);
    FreeMem(packed);
    return 0;
}
