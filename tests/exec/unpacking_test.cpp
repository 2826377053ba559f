/*
 * Packs texts with the test's own packer and unpacks them with the engine, as they are, cut short,
 * altered and through the file functions. Unpacked does the checking for most cases: it places the
 * output between two fences and compares a run with output to one without. Damage may yield wrong
 * text or an error, but must not write outside the output or ask for memory on the word of a false
 * size.
 */
#include "data_context.h"
#include "host/process/process.h"
#include "support/rnc_packer.h"

namespace
{
std::string Unpacked(const std::string& packed)
{
    const std::string fence(64, '#');
    const size_t      size   = GetUnpackedSize(packed.data(), packed.size());
    // The output lies between two rows of 64 '#', so a write just before or behind it is noticed.
    std::string       result = fence + std::string(size, '?') + fence;
    const int16_t     error  = UnpackRNC(packed.data(), packed.size(), result.data() + fence.size(), size);
    EXPECT_TRUE(result.starts_with(fence) && result.ends_with(fence));
    // Without an output block the data is only checked, and the verdict must be the same.
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), nullptr, size), error);
    return error == UNPACK_OK ? result.substr(fence.size(), size) : "(damaged)";
}

// Text with repetitions near and far, long runs and a stretch without any order.
std::string Sample()
{
    std::string text;
    // A fixed seed gives the same bytes in every run, so a failure can be repeated.
    uint32_t    random = 1;
    for (int i = 0; i < 4000; ++i)
        text += "entry " + std::to_string(i * i % 977) + (i % 50 ? "\n" : std::string(400, 'x'));
    for (int i = 0; i < 5000; ++i)
        text += char((random = random * 1103515245 + 12345) >> 16);
    // The beginning comes again at the end, which gives the packer matches from far back.
    return text + text.substr(0, 20000);
}

class Unpacking : public cDataTest
{
};
}

TEST_F(Unpacking, GivesBackWhatWasPacked)
{
    // Covers an empty text and a run of 70000, which is more than 16 bits can count, in each
    // packing method.
    for (const std::string& text : {Sample(), std::string("hello"), std::string(), std::string(70000, 'a')})
        for (const std::string& packed : {rnc::PackStored(text), rnc::PackWords(text), rnc::PackWords(text, true), rnc::PackBytes(text)})
            ASSERT_TRUE(Unpacked(packed) == text) << int(packed[3]) << ' ' << text.size();
}

TEST_F(Unpacking, SaysWhatIsWrong)
{
    std::string packed = rnc::PackStored("hello");
    char        out[5];
    // Byte 3 holds the method; it is put back to 0, for stored data, before the next checks.
    packed[3] = 3;
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 5), UNPACK_UNKNOWN_METHOD);
    packed[3] = 0;
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size() - 1, out, 5), UNPACK_DAMAGED);
    // The five bytes of "hello" do not fit into 4, and this is reported instead of a shortened
    // text.
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 4), UNPACK_DAMAGED);
    packed[0] = 'X';
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 5), UNPACK_NO_SIGNATURE);
}

// Cut short anywhere, or with any byte changed, data unpacks to something or to nothing, but never beyond its blocks.
TEST_F(Unpacking, SurvivesDamage)
{
    // Kept short, because the data is unpacked anew for each of its bytes, both cut there and
    // changed there.
    const std::string text = Sample().substr(0, 1500);
    for (const std::string& whole : {rnc::PackWords(text, true), rnc::PackBytes(text)})
        for (size_t i = 0; i < whole.size(); ++i)
        {
            // Bits past the end read as zeros, and the last ones may have been just that.
            const std::string cut = Unpacked(whole.substr(0, i));
            // A full-sized result is accepted only from cuts in the second half, where the lost
            // bits may have been zeros anyway.
            EXPECT_TRUE(cut == "(damaged)" || (cut.size() == text.size() && i > whole.size() / 2)) << i;
            std::string changed = whole;
            // Flips a single bit, a different one from byte to byte: bit 0 at byte 0, bit 1 at
            // byte 1, bit 0 again at byte 8.
            changed[i] ^= char(1 << i % 8);
            if (i < 8)      // the size itself is the caller's to allocate
                continue;
            const std::string other = Unpacked(changed);
            EXPECT_TRUE(other == "(damaged)" || other.size() == text.size()) << i;
        }
}

TEST_F(Unpacking, TakesNoMemoryForASizeThatIsALie)
{
    static int boxes;
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return ++boxes, MessageAnswer::Cancel; });
    for (const char method : {'\x00', '\x01', '\x02', '\xC9'})
    {
        uint32_t size   = 130;
        // Whatever part of the header holds a size now reads 0xC9C9C9C9, over three billion bytes,
        // in a block of 130.
        auto*    packed = static_cast<uint8_t*>(memset(AllocMem(size), 0xC9, size));
        int16_t  error;
        memcpy(packed, "RNC", 3);
        packed[3] = uint8_t(method);
        EXPECT_EQ(UnpackBlock(packed, &size, &error), nullptr);
        EXPECT_EQ(error, method == '\xC9' ? UNPACK_UNKNOWN_METHOD : UNPACK_DAMAGED);
    }
    // An attempt to allocate such a size would have failed with a message, so none may have
    // appeared.
    EXPECT_EQ(boxes, 0);
    SetMessageBoxFunction(nullptr);

    uint8_t* run = LoadFile(Write("run.dat", rnc::PackBytes(std::string(70000, 'a'))).c_str());
    ASSERT_TRUE(run);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(run), GetLoadFileSize()), std::string(70000, 'a'));
    FreeMem(run);
}

TEST_F(Unpacking, HappensWheneverAFileIsLoaded)
{
    const std::string path = Write("packed.dat", rnc::PackBytes("packed text"));
    uint8_t*          text = LoadFile(path.c_str());
    ASSERT_TRUE(text);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(text), GetLoadFileSize()), "packed text");
    FreeMem(text);

    T_RFILE* file = ROpen(path.c_str(), "r");
    ASSERT_TRUE(file);
    // The size of an opened file is that of the unpacked text, 11 characters, not that on disk.
    EXPECT_EQ(file->size, 11u);
    RClose(file);

    // Damaged packed data makes the load fail; the caller does not get the raw bytes instead.
    EXPECT_EQ(LoadFile(Write("cut.dat", rnc::PackStored("packed text").substr(0, 20)).c_str()), nullptr);
}
