// WAV files, sound memory and what samples share.
#include "exec/core/bytes.h"
#include "exec/file/file.h"
#include "sound_context.h"

namespace
{
// Builds WAV files byte by byte, opens them through the engine and compares the resulting samples,
// error codes and free sound memory. The form describes a header whose defaults give a plain mono
// file of 16 bits, so a case names only what differs, including values that contradict each other.
// The later tests save and reload a sound, open one file twice to see its data shared, and fill
// the sound memory to see that a failed sound leaves nothing behind.
struct T_WAV_FORM
{
    uint16_t tag      = 1;
    uint16_t channels = 1;
    uint16_t bits     = 16;
    uint16_t align    = 0;          // 0: the right one
    uint32_t rate     = 22050;
    const char* extraChunk = nullptr;
};

// Writes the header as the form says, without checking it, so that broken files can be made too.
// The sizes of the RIFF and data chunks do match what is written.
std::vector<uint8_t> MakeWav(const T_WAV_FORM& form, const std::vector<uint8_t>& data)
{
    // The header takes 44 bytes and the extra chunk 12, so 100 leave room to spare; the unused
    // rest is cut off at the end.
    std::vector<uint8_t> file(100 + data.size());
    cByteWriter          writer(file.data(), file.size());
    // Two channels of 16 bits give frames of 4 bytes. With 0 bits the result is 0, which one of
    // the refused cases relies on.
    const uint16_t       align      = form.align ? form.align : uint16_t(form.channels * form.bits / 8);
    const uint32_t       extraSize  = form.extraChunk ? 12 : 0;
    writer.Write("RIFF", 4);
    // The RIFF size leaves out its own 8 bytes: the 44 of the header count as 36.
    writer.Write(uint32_t(36 + extraSize + data.size()));
    writer.Write("WAVEfmt ", 8);
    writer.Write(uint32_t{16});
    writer.Write(form.tag);
    writer.Write(form.channels);
    writer.Write(form.rate);
    writer.Write(form.rate * align);
    writer.Write(align);
    writer.Write(form.bits);
    if (form.extraChunk)
    {
        writer.Write(form.extraChunk, 4);
        // The chunk claims 3 bytes but 4 follow, since RIFF pads chunks to an even length. A
        // reader that skips only 3 would miss the data chunk.
        writer.Write(uint32_t{3});
        writer.Write("abc\0", 4);
    }
    writer.Write("data", 4);
    writer.Write(uint32_t(data.size()));
    writer.Write(data.data(), data.size());
    file.resize(writer.Position());
    return file;
}

// Copies the samples out, so the result stays valid when the sound is removed. The sound must be a
// cSoundSample whose data is loaded, as the cast is unchecked.
std::vector<int16_t> SamplesOf(const cSound* sound)
{
    const int16_t* data = reinterpret_cast<const int16_t*>(static_cast<const cSoundSample*>(sound)->GetData());
    return {data, data + sound->GetFormat().size / 2};
}
}

class SoundFiles : public cSoundTest
{
};

TEST_F(SoundFiles, BecomeMonoOf16Bits)
{
    struct T_CASE
    {
        T_WAV_FORM           form;
        std::vector<uint8_t> data;
        std::vector<int16_t> samples;
    };
    // Bytes of 8 bits are unsigned around 128 and become (value - 128) * 256, so 255 gives 32512.
    // Two channels become their mean: 1 and 2 give 1, -1 and -2 give -2. For 8 bits, 128 and 130
    // are 0 and 512, whose mean is 256.
    const std::vector<T_CASE> cases = {
        {{}, {0x34, 0x12, 0xFF, 0xFF}, {0x1234, -1}},
        {{.tag = 0xFFFE}, {0x34, 0x12}, {0x1234}},
        {{.bits = 8}, {0, 128, 255}, {-32768, 0, 32512}},
        {{.channels = 2}, {1, 0, 2, 0, 0xFF, 0xFF, 0xFE, 0xFF}, {1, -2}},         // rounded down
        {{.channels = 2, .bits = 8}, {128, 130, 126, 128}, {256, -256}},
        {{.extraChunk = "LIST"}, {1, 0}, {1}},
        {{}, {1, 0, 2}, {1}},                                                     // half a sample behind the last
    };
    for (const T_CASE& test : cases)
    {
        WriteSample("effect.wav", MakeWav(test.form, test.data));
        // The name has no extension here, yet it must find effect.wav.
        cSound* sound = OpenSound("effect", 0);
        ASSERT_TRUE(sound) << test.form.channels << " x " << test.form.bits;
        EXPECT_EQ(SamplesOf(sound), test.samples);
        EXPECT_EQ(sound->GetFormat().rate, 22050u);
        EXPECT_EQ(ExecFileError, 0);
        RemoveResource(sound);
    }
}

TEST_F(SoundFiles, OthersAreRefused)
{
    // 24 bytes divide evenly into frames of 2, 3, 4 and 8 bytes, so the odd formats are refused
    // for their format and not for an incomplete last frame.
    const std::vector<uint8_t> data(24, 1);
    const std::vector<uint8_t> good = MakeWav({}, data);
    std::vector<uint8_t>       tooLong = good;
    // Changes the lowest byte of the size from 24 to 200, while the file still ends after 24 bytes
    // of data.
    tooLong[good.size() - data.size() - 4] = 200;       // the data chunk's size

    const std::vector<std::pair<const char*, std::vector<uint8_t>>> cases = {
        {"24 bits", MakeWav({.bits = 24}, data)},
        {"floats", MakeWav({.tag = 3, .bits = 32}, data)},
        {"four channels", MakeWav({.channels = 4}, data)},
        {"frames of no size", MakeWav({.bits = 0}, data)},
        {"frames of another size", MakeWav({.align = 4}, data)},
        {"no rate", MakeWav({.rate = 0}, data)},
        {"an unknown chunk", MakeWav({.extraChunk = "junk"}, data)},
        {"no data", MakeWav({}, {})},
        {"data past the end", tooLong},
        {"a cut header", {good.begin(), good.begin() + 30}},
        {"a text", {'H', 'e', 'l', 'l', 'o'}},
    };
    for (const auto& [what, file] : cases)
    {
        WriteSample("bad.wav", file);
        EXPECT_FALSE(OpenSound("bad.wav", SOUND_READY)) << what;
        // Content that can't be used gives error 5, whereas a file that isn't there gives 1.
        EXPECT_EQ(ExecFileError, 5) << what;
    }
    EXPECT_FALSE(OpenSound("missing.wav", SOUND_READY));
    EXPECT_EQ(ExecFileError, 1);
    WriteSample("other.mp3", good);
    // The bytes are those of a good WAV file, so it is the name that gets it refused.
    EXPECT_FALSE(OpenSound("other.mp3", SOUND_READY));
    EXPECT_TRUE(s_boxes.empty());
}

TEST_F(SoundFiles, SavedSampleIsTheSameWhenLoaded)
{
    const std::string folder = ToEnginePath(SampleFolder().c_str()) + "\\";
    cSound*           tone   = NewTone(0.01, 441, SOUND_READY);
    ASSERT_TRUE(SaveResourceAs(tone, (folder + "saved.wav").c_str()));
    EXPECT_TRUE(SaveResourceAs(tone, (folder + "saved.raw").c_str()));
    // The extension chooses the format, and an unknown one is refused.
    EXPECT_FALSE(SaveResourceAs(tone, (folder + "saved.txt").c_str()));
    // A raw file is the samples alone, without a header.
    EXPECT_EQ(std::filesystem::file_size(SampleFolder() / "saved.raw"), tone->GetFormat().size);

    cSound* loaded = OpenSound("saved.wav", SOUND_READY);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(SamplesOf(loaded), SamplesOf(tone));
    EXPECT_EQ(loaded->GetFormat().rate, RATE);

    // Nothing is left to save once the data was given back.
    DeactivateResource(loaded);
    EXPECT_FALSE(SaveResourceAs(loaded, (folder + "gone.wav").c_str()));
}

TEST_F(SoundFiles, SoundOfItsOwnSharesTheData)
{
    WriteSample("horn.wav", MakeWav({.rate = RATE}, std::vector<uint8_t>(20000, 0x20)));
    const uint64_t before = AvailableMem(MEM_SOUND);
    cSound*        first  = OpenSound("horn.wav", SOUND_OF_ITS_OWN);
    const uint64_t one    = AvailableMem(MEM_SOUND);
    // At least the 20000 bytes of samples must be taken; the second sound then must take nothing
    // more.
    EXPECT_LE(one, before - 20000);
    cSound* second = OpenSound("horn.wav", SOUND_OF_ITS_OWN);
    ASSERT_TRUE(second);
    EXPECT_NE(first, second);
    EXPECT_EQ(AvailableMem(MEM_SOUND), one);

    RemoveResource(first);
    // The second sound still plays from the shared data, so removing the first must not free it.
    // Only after both are gone is the memory back to its old amount.
    PlayLoop(second);
    EXPECT_GT(Listen(5, 2).Sum(), 0.1);
    RemoveResource(second);
    EXPECT_EQ(AvailableMem(MEM_SOUND), before);
}

TEST_F(SoundFiles, FullSoundMemoryCostsOnlyTheLastSound)
{
    cSound*        small = NewTone(1.0);
    const uint64_t left  = AvailableMem(MEM_SOUND);
    // This tone needs sixty times the memory of the one before it, more than the 4 MiB that the
    // fixture provides.
    EXPECT_FALSE(NewTone(60.0));
    EXPECT_EQ(ExecFileError, 4);
    EXPECT_TRUE(LogHas("No more Sound Ram for tone !!"));
    // The failed sound must have left the list again and given back whatever it had reserved.
    EXPECT_EQ(CountListEntries(&SoundManager.sounds), 1u);
    EXPECT_EQ(AvailableMem(MEM_SOUND), left);
    PlayLoop(small);
    EXPECT_GT(Listen(5, 2).Sum(), 0.1);

    // Without a place in the sound memory a sound is as long as it likes.
    EXPECT_TRUE(NewTone(60.0, 441, RES_ACTIVATE));
}
