// Any bytes as a text project, and as a source that is scanned, rewritten and restored.
#include <unistd.h>

#include "../fuzz_context.h"
#include "plugins/tessary/source_text.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // The process id in the name keeps fuzz processes that run side by side from overwriting each
    // other's input.
    const std::string  folder = TextOf(_ResourceBase.rootPath), file = "fuzz" + std::to_string(getpid()) + ".ini";
    T_GRABTEXT_PROJECT project;
    WriteWholeFile((folder + file).c_str(), data, size);
    GrabTextReadProject(folder, file, &project);

    // A fresh project replaces whatever the bytes gave, so patching and unpatching run with the
    // same prefix and variable for every input. The round trip's result is not compared.
    project = {.folder = folder, .prefix = "UNLIKELY", .variable = "texts"};
    GrabTextAddSource(&project, file);
    RemoveFile((folder + file).c_str());
    const std::string_view source(reinterpret_cast<const char*>(data), size);
    GrabTextUnpatchSource(project, GrabTextPatchSource(project, file, source));
    return 0;
}
