// Files of nested chunks: the sizes are right, and a file is whole or left as it was.
#include "scene_file_context.h"

// Checks the bytes of nested chunks and that a failed write leaves the old file alone.
// WriteChunkFile runs the given function in more than one pass, and the passes must write the same
// amount. The tests read the result back as plain bytes.
class cChunkFile : public cSceneFileTest
{
protected:
    std::vector<uint8_t> Read() const
    {
        std::vector<uint8_t> bytes;
        ReadWholeFile(PathOf("File").c_str(), &bytes);
        return bytes;
    }
};

TEST_F(cChunkFile, SizesCountAllThatIsInside)
{
    EXPECT_TRUE(WriteChunkFile(PathOf("File").c_str(), [](T_RFILE* file)
    {
        StartChunk(file, 0x1111);
        WriteValues(file, uint32_t{7});
        WriteEmptyChunk(file, 0x2222);
        StartChunk(file, 0x3333);
        EndChunk(file);
        EndChunk(file);
    }));
    // A header takes 6 bytes, 2 for the id and 4 for the size, and the size includes it. The outer
    // chunk has 6 + 4 for the value + 6 + 6 for the two empty ones = 22.
    EXPECT_EQ(Read(), (std::vector<uint8_t>{0x11, 0x11, 22, 0, 0, 0, 7, 0, 0, 0, 0x22, 0x22, 6, 0, 0, 0, 0x33, 0x33, 6, 0, 0, 0}));
}

TEST_F(cChunkFile, APassThatWritesSomethingElseChangesNoFile)
{
    SaveFile(PathOf("File").c_str(), "old", 3);
    for (const uint32_t surplus : {1u, 9u})
    {
        uint32_t size = 5;
        EXPECT_FALSE(WriteChunkFile(PathOf("File").c_str(), [&](T_RFILE* file)
        {
            const uint8_t bytes[16] = {};
            StartChunk(file, 0x1111);
            WriteStruct(file, bytes, size);
            EndChunk(file);
            // The first pass writes 5 bytes, a later one 1 or 9, so the chunk once falls short of
            // its size and once exceeds it.
            size = surplus;
        }));
    }
    m_expectedBoxes = {testing::HasSubstr("Chunck size not reached : "), testing::HasSubstr("Chunck size superseded : ")};
    EXPECT_EQ(Read(), (std::vector<uint8_t>{'o', 'l', 'd'}));
    // Just the old file is in the folder: the failed writes left no other file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder), {}), 1);
    EXPECT_FALSE(WriteChunkFile(PathOf("No folder\\File").c_str(), [](T_RFILE* file) { WriteEmptyChunk(file, 1); }));
}
