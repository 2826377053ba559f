// Program texts and code blocks from files: never a crash, and what assembles also translates.
#include <cstdlib>

#include "host/display/shader/program.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const T_SHADER_BUILD build = AssembleShader(reinterpret_cast<const char*>(data), size);
    if (build.code.empty() == (build.line == 0) ||
        (!build.code.empty() && TranslateShader(build.code.data(), build.code.size(), {}).empty()))
        abort();
    TranslateShader(data, size, {});
    return 0;
}
