// Any bytes as an encrypted file of either mode; what decrypts is used, what doesn't is refused.
#include <string>

#include "exec/exec_base.h"
#include "fuzz_context.h"
#include "support/folders.h"

static std::string s_path;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    const std::string folder = ScratchPath("-keys").string();
    if (std::system(("'" + SOURCE_FOLDER + "/data/keys/make_keys' '" + folder + "'").c_str()) != 0)
        std::abort();
    InitExecCrypto(&_ExecBase.crypto, ToEnginePath(folder.c_str()).c_str());
    s_path = ToEnginePath((folder + "/fuzz.dat").c_str());
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    if (size == 0)
        return 0;
    const uint32_t mode = 1 + data[0] % 2;
    WriteWholeFile((s_path + ".crf").c_str(), data + 1, size - 1);
    if (uint8_t* content = LoadFile(s_path.c_str(), mode))
        FreeMem(content);

    // The same bytes as content come back.
    SaveFile(s_path.c_str(), data, size, mode);
    uint8_t* content = LoadFile(s_path.c_str(), mode);
    if (!content || GetLoadFileSize() != size || memcmp(content, data, size) != 0)
        std::abort();
    FreeMem(content);
    return 0;
}
