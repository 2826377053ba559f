// The sounds that the installation brings.
#include "sound_context.h"
#include "support/folders.h"

namespace fs = std::filesystem;

// Opens the WAV and OGG files of the installation one after another and adds up the size of their
// samples, which must fit into the usual sound memory.
class InstalledSounds : public cSoundTest
{
};

TEST_F(InstalledSounds, AllOpenAndFitIntoTheSoundMemory)
{
    constexpr uint64_t USUAL_MEMORY = 6 << 20;

    uint64_t size = 0;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(INSTALLATION_FOLDER))
    {
        if (entry.path().extension() != ".wav" && entry.path().extension() != ".ogg")
            continue;
        cSound* sound = OpenSound(ToEnginePath(entry.path().c_str()).c_str(), RES_FULL_PATH);
        ASSERT_TRUE(sound) << entry.path();
        size += sound->GetFormat().size;
        RemoveResource(sound);
    }
    // Without a lower bound, an empty folder would pass.
    EXPECT_GT(size, 1u << 20);
    EXPECT_LT(size, USUAL_MEMORY);
}
