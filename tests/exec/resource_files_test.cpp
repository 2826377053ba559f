/*
 * Checks the binary file layer by the bytes it leaves on disk and the errors it reports. A file
 * opened with "h" in its mode starts with a 12-byte header, and the size given to ROpen limits the
 * data behind it. The RIFF tests write chunks and walk them with ParseRiffChunks, whose callback
 * steers the walk by its return value. Two tests replace the global message box function and must
 * put null back before they end.
 */
#include <csignal>

#include <sys/resource.h>

#include "data_context.h"
#include "host/process/process.h"

using namespace std::literals;

namespace
{
// The first letter lands in the lowest byte, so on a little-endian machine the value equals the
// four bytes as they stand in the file.
constexpr uint32_t Id(const char (&name)[5])
{
    return uint32_t(name[0]) | uint32_t(name[1]) << 8 | uint32_t(name[2]) << 16 | uint32_t(name[3]) << 24;
}

class ResourceFiles : public cDataTest
{
protected:
    // 999 stands for a file that did open. FILE_OK can't serve for that, because a refused type
    // gives a null file and leaves FILE_OK as the error.
    uint16_t ErrorOf(const std::string& path, const char* mode, uint16_t type)
    {
        T_RFILE* file = ROpen(path.c_str(), mode, type);
        if (!file)
            return ExecFileError;
        RClose(file);
        return 999;
    }

    // Chunks of a RIFF file as "name(size) ".
    std::string Chunks(std::string_view bytes)
    {
        std::string chunks;
        const auto  note = [](uint32_t id, uint32_t size, const uint8_t*, void* user)
        {
            *static_cast<std::string*>(user) += std::string(reinterpret_cast<char*>(&id), 4) + "(" + std::to_string(size) + ") ";
            // The result says how far to step: 4 passes just the form name of a container, so its
            // children come next, while the whole size skips a chunk's data.
            return id == Id("RIFF") || id == Id("LIST") ? 4u : id == Id("stop") ? T_RIFF_ABORT : size;
        };
        return ParseRiffChunks(bytes.data(), bytes.size(), note, &chunks) ? chunks : chunks + "aborted";
    }
};
}

TEST_F(ResourceFiles, BeginWithTheirHeader)
{
    const std::string path = Path("a.ini");
    for (const char* mode : {"wh", "whp"})
    {
        // The size field counts the header too: 12 + 100 = 112, the 0x70 in the expected bytes.
        T_RFILE* file = ROpen(path.c_str(), mode, RESOURCE_SCRIPT, 100);
        ASSERT_TRUE(file);
        EXPECT_TRUE(WriteStruct(file, std::string(100, 'x').data(), 100));
        RClose(file);
        EXPECT_EQ(Read("a.ini"), "\x5D\x43\x53\x5B\x15\x01\x02\x00\x70\x00\x00\x00"s + std::string(100, 'x'));
    }

    T_RFILE* file = ROpen(path.c_str(), "rhc", RESOURCE_SCRIPT);
    ASSERT_TRUE(file);
    EXPECT_EQ(BytesLeft(file), 100u);
    char data[100];
    EXPECT_TRUE(ReadStruct(file, data, 96));
    EXPECT_FALSE(ReadStruct(file, data, 8));
    EXPECT_EQ(BytesLeft(file), 4u);
    RClose(file);

    file = ROpen(path.c_str(), "w", 0, 2);
    EXPECT_FALSE(WriteStruct(file, "abc", 3));
    EXPECT_TRUE(WriteStruct(file, "ab", 2));
    RClose(file);
    EXPECT_EQ(Read("a.ini"), "ab");
}

TEST_F(ResourceFiles, ForeignHeadersAreRefused)
{
    // Another program's file is no fault of ours.
    SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                          { return ADD_FAILURE() << text, MessageAnswer::Cancel; });
    const std::string good = "\x5D\x43\x53\x5B\x15\x01\x02\x00\x0C\x00\x00\x00"s;
    struct T_CASE
    {
        size_t   offset;
        char     value;
        uint16_t type;
        uint16_t error;
    };
    // One byte of the good header is set per case. The first case puts back the value already
    // there, to show that the header itself is accepted. Version 3 is refused as too new, version
    // 1 still opens.
    for (const T_CASE& test : {T_CASE{0, '\x5D', RESOURCE_SCRIPT, 999}, {0, '\x5D', RESOURCE_FONT, FILE_OK},
                               {0, 'x', RESOURCE_SCRIPT, FILE_WRONG_TAG},
                               {6, 3, RESOURCE_SCRIPT, FILE_NEWER_VERSION}, {6, 1, RESOURCE_SCRIPT, 999},
                               {5, 9, RESOURCE_SCRIPT, FILE_BAD_TYPE},
                               {4, 0x16, RESOURCE_SESSION, FILE_NO_HANDLER}})
    {
        std::string bytes  = good;
        bytes[test.offset] = test.value;
        EXPECT_EQ(ErrorOf(Write("a", bytes), "rhc", test.type), test.error);
    }
    EXPECT_EQ(ErrorOf(Write("a", "short"), "rh", RESOURCE_SCRIPT), FILE_WRONG_TAG);
    EXPECT_EQ(ErrorOf(Write("a", "short"), "rhp", RESOURCE_SCRIPT), FILE_WRONG_TAG);
    EXPECT_EQ(ErrorOf(Path("missing"), "r", 0), FILE_NOT_READ);
    EXPECT_EQ(ErrorOf(Path("missing/a"), "wp", 0), FILE_NOT_WRITTEN);
    SetMessageBoxFunction(nullptr);
}

TEST_F(ResourceFiles, AFullDiskIsReportedOnce)
{
    static int boxes = 0;
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return ++boxes, MessageAnswer::Cancel; });
    const std::string large(100'000, 'x');
    T_RFILE*          file    = ROpen(Path("a").c_str(), "wp");
    // By default SIGXFSZ ends the process when a write passes the size limit. Ignored, it lets the
    // write fail with an error, much as on a full disk.
    const auto        handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit            before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit fullDisk{4096, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    for (int i = 0; i < 3; ++i)
        EXPECT_FALSE(WriteStruct(file, large.data(), 100'000));
    RClose(file);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    SetMessageBoxFunction(nullptr);
    EXPECT_EQ(boxes, 1);
    EXPECT_EQ(ExecFileError, FILE_NOT_WRITTEN);
}

TEST_F(ResourceFiles, TextsAreStoredWithTheirSize)
{
    STRING      text{};
    STRING      read{};
    std::string path = Path("a");
    AllocString(&text, "a long old text");
    AllocString(&text, "new");
    T_RFILE* file = ROpen(path.c_str(), "w", 0, 4 + text.size);
    WriteStrStruct(file, &text);
    RClose(file);
    // "a long old text" took 15 + 1 = 16 bytes. "new" keeps that size, so 16 is stored, then 3
    // letters and 13 zeros, with nothing left of the old text.
    EXPECT_EQ(Read("a"), "\x10\0\0\0new"s + std::string(13, '\0'));

    file = ROpen(path.c_str(), "r");
    ReadStrStruct(file, &read);
    EXPECT_STREQ(read.text, "new");
    RClose(file);

    // A size that the file can't hold.
    file = ROpen(Write("a", "\xFF\xFF\xFF\xFFnew"s).c_str(), "r");
    ReadStrStruct(file, &read);
    EXPECT_EQ(read.text, nullptr);
    RClose(file);
    FreeString(&text);
}

TEST_F(ResourceFiles, ChunksReadBack)
{
    const T_IFF_INIT init{RESOURCE_SCRIPT, 100, 2};
    T_RFILE*         file = OpenIffFile(Path("a.wav").c_str(), "w", &init);
    ASSERT_TRUE(file);
    StartIffChunk(file, Id("fmt "), 95);
    WriteStruct(file, std::string(95, 'f').data(), 95);
    StartIffChunk(file, Id("data"), 1);
    EXPECT_FALSE(CheckIffChunk(file));
    WriteStruct(file, "d", 1);
    EXPECT_TRUE(CloseIffFile(file));

    const std::string bytes = Read("a.wav");
    // 12 bytes for RIFF, its size and form name, then 8 + 95 and 8 + 1 make 124. No fill byte
    // follows the odd chunk. The RIFF size leaves out its own first 8 bytes: 116.
    EXPECT_EQ(bytes.size(), 124u);
    EXPECT_EQ(Chunks(bytes), "RIFF(116) fmt (95) data(1) ");

    // The size was once written too small; other programs fill odd chunks up.
    EXPECT_EQ(Chunks("RIFF\x0E\0\0\0WAVEfmt \1\0\0\0xdata\5\0\0\0xxxxx"s), "RIFF(14) fmt (1) data(5) ");
    EXPECT_EQ(Chunks("RIFF\x1A\0\0\0WAVEodd \1\0\0\0x\0data\4\0\0\0xxxx"s), "RIFF(26) odd (1) data(4) ");
}

TEST_F(ResourceFiles, DamagedChunksEndTheWalk)
{
    EXPECT_EQ(Chunks("RIF"), "aborted");
    EXPECT_EQ(Chunks("RIFF\xFF\xFF\xFF\xFFWAVE"sv), "aborted");
    EXPECT_EQ(Chunks("RIFF\x0C\0\0\0WAVEdata\1\0\0\0"sv), "RIFF(12) aborted");
    EXPECT_EQ(Chunks("RIFF\x0C\0\0\0WAVEstop\0\0\0\0"sv), "RIFF(12) stop(0) aborted");
    std::string nested;
    for (int level = 0; level < 50; ++level)
    {
        // A level adds 12 bytes, and its size covers the form name plus what it wraps: 4, then 16,
        // then 28. The sizes are right, so the depth alone must end the walk.
        const uint32_t size = uint32_t(nested.size()) + 4;
        nested              = "LIST" + std::string(reinterpret_cast<const char*>(&size), 4) + "abcd" + nested;
    }
    EXPECT_TRUE(Chunks(nested).ends_with("aborted"));
}
