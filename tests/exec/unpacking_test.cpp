#include "data_context.h"
#include "support/rnc_packer.h"

namespace
{
std::string Unpacked(const std::string& packed)
{
    std::string result(GetUnpackedSize(packed.data(), packed.size()), '?');
    return UnpackRNC(packed.data(), packed.size(), result.data(), result.size()) == UNPACK_OK ? result : "(damaged)";
}

// Text with repetitions near and far, long runs and a stretch without any order.
std::string Sample()
{
    std::string text;
    uint32_t    random = 1;
    for (int i = 0; i < 4000; ++i)
        text += "entry " + std::to_string(i * i % 977) + (i % 50 ? "\n" : std::string(400, 'x'));
    for (int i = 0; i < 5000; ++i)
        text += char((random = random * 1103515245 + 12345) >> 16);
    return text + text.substr(0, 20000);
}

class Unpacking : public cDataTest
{
};
}

TEST_F(Unpacking, GivesBackWhatWasPacked)
{
    for (const std::string& text : {Sample(), std::string("hello"), std::string(), std::string(70000, 'a')})
        for (const std::string& packed : {rnc::PackStored(text), rnc::PackWords(text), rnc::PackWords(text, true), rnc::PackBytes(text)})
            ASSERT_TRUE(Unpacked(packed) == text) << int(packed[3]) << ' ' << text.size();
}

TEST_F(Unpacking, SaysWhatIsWrong)
{
    std::string packed = rnc::PackStored("hello");
    char        out[5];
    packed[3] = 3;
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 5), UNPACK_UNKNOWN_METHOD);
    packed[3] = 0;
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size() - 1, out, 5), UNPACK_DAMAGED);
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 4), UNPACK_DAMAGED);
    packed[0] = 'X';
    EXPECT_EQ(UnpackRNC(packed.data(), packed.size(), out, 5), UNPACK_NO_SIGNATURE);
}

// Cut short anywhere, or with any byte changed, data unpacks to something or to nothing, but never beyond its blocks.
TEST_F(Unpacking, SurvivesDamage)
{
    const std::string text = Sample().substr(0, 1500);
    for (const std::string& whole : {rnc::PackWords(text, true), rnc::PackBytes(text)})
        for (size_t i = 0; i < whole.size(); ++i)
        {
            Unpacked(whole.substr(0, i));
            std::string changed = whole;
            changed[i] ^= char(1 << i % 8);
            if (i >= 8)     // the size itself is the caller's to allocate
                Unpacked(changed);
        }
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
    EXPECT_EQ(file->size, 11u);
    RClose(file);

    EXPECT_EQ(LoadFile(Write("cut.dat", rnc::PackStored("packed text").substr(0, 20)).c_str()), nullptr);
}
