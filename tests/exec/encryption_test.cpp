/*
 * Saves files and scripts in encrypted form, reads them back, and damages them or takes keys away
 * in between. Each test gets a fresh installation, on which SetUp() loads one set of keys that all
 * tests share and turns message boxes into failures; TearDown() undoes this in reverse. A file
 * that is saved with a crypt mode lies beside its plain name with .crf added, and the tests change
 * its bytes there. Mode 1 adds two bytes of check value at the end, while mode 2 depends on a pair
 * of keys that MakeOwnKeys() can make.
 */
#include <cstdlib>

#include "data_context.h"
#include "exec/file/crypt.h"
#include "host/process/process.h"
#include "support/folders.h"

namespace
{
// Keys are made once for all tests: that takes a second.
std::string TestKeys()
{
    // Made by the first test that asks. The folder lies outside the installation, which is deleted
    // after each test. The quotes let the paths hold spaces.
    static const std::string folder = []
    {
        const std::string path = (std::filesystem::current_path() / "keys").string();
        EXPECT_EQ(std::system(("'" + SOURCE_FOLDER + "/data/keys/make_keys' '" + path + "'").c_str()), 0);
        return path;
    }();
    return ToEnginePath(folder.c_str());
}

class Encryption : public cDataTest
{
protected:
    void SetUp() override
    {
        cDataTest::SetUp();
        InitExecCrypto(&_ExecBase.crypto, TestKeys().c_str());

        // A damaged file, or one for other keys, is no fault of ours.
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { return ADD_FAILURE() << text, MessageAnswer::Cancel; });
    }

    void TearDown() override
    {
        // Put back first, so that our function isn't called for anything that happens after the
        // test.
        SetMessageBoxFunction(nullptr);
        FreeCryptoKeys(&_ExecBase.crypto);
        cDataTest::TearDown();
    }

    static std::string Load(const std::string& path, uint32_t cryptMode)
    {
        // The size is that of the last load, so it is read before anything else is loaded. A
        // failure gives a text of its own, because an empty file is a valid result.
        uint8_t* bytes = LoadFile(path.c_str(), cryptMode);
        if (!bytes)
            return "(nothing)";
        std::string text(reinterpret_cast<char*>(bytes), GetLoadFileSize());
        FreeMem(bytes);
        return text;
    }
};
}

TEST_F(Encryption, FilesComeBack)
{
    const std::string path  = Path("records.dat");
    // The size that a single byte takes when encrypted, which is one whole block. Of that, 16
    // bytes are lost to the padding, so block - 16 is the most that fits in one, and block - 15
    // needs a second.
    const size_t      block = GetCryptSize(&_ExecBase.crypto, 0, 1);
    ASSERT_GT(block, 16u);
    for (const uint32_t mode : {1u, 2u})
        for (const size_t size : {size_t{0}, size_t{1}, block - 16, block - 15, block * 3, block * 300})
        {
            std::string text;
            // The numbers begin with the mode, so a file left over from the other mode would not
            // pass for this one.
            while (text.size() < size)
                text += std::to_string(text.size() + mode);
            text.resize(size);
            EXPECT_EQ(SaveFile(path.c_str(), text.data(), text.size(), mode), FILE_OK);
            // Rounds up to whole blocks. If a block had 256 bytes, 240 would fit: size 240 gives
            // 479 / 240 = 1 block, 241 gives 2, and an empty file gives none. Mode 1 adds its two
            // bytes in each case.
            EXPECT_EQ(Read("records.dat.crf").size(), (size + block - 17) / (block - 16) * block + (mode == 1 ? 2 : 0));
            EXPECT_EQ(Load(path, mode), text);
        }
    EXPECT_FALSE(Exists("records.dat"));
    // The plain name counts as existing although just the encrypted file is there.
    EXPECT_TRUE(FileExists(path.c_str()));
}

TEST_F(Encryption, APlainFileServesWhenNoOtherIsThere)
{
    const std::string path = Write("a.ini", "[Main]\nONE=1\n");
    EXPECT_EQ(Load(path, 1), "[Main]\nONE=1\n");
}

// Exported scenes: whoever loads them knows no crypt mode, and some have no check value.
TEST_F(Encryption, AnyFormServesWhoKnowsNoMode)
{
    const std::string path = Path("level.vsf");
    const auto        load = [&]
    {
        uint8_t*          bytes = LoadCryptFile(path.c_str());
        const std::string text(bytes ? reinterpret_cast<char*>(bytes) : "(nothing)", bytes ? GetLoadFileSize() : 9);
        if (bytes)
            FreeMem(bytes);
        return text;
    };
    EXPECT_EQ(load(), "(nothing)");
    SaveFile(path.c_str(), "scene", 5, 1);
    EXPECT_EQ(load(), "scene");
    const std::string whole = Read("level.vsf.crf");
    // Without its last two bytes the file has lost its check value and still loads. One byte less
    // cuts into the last block, and nothing comes back.
    Write("level.vsf.crf", whole.substr(0, whole.size() - 2));
    EXPECT_EQ(load(), "scene");
    Write("level.vsf.crf", whole.substr(0, whole.size() - 3));
    EXPECT_EQ(load(), "(nothing)");
    // The damaged file still lies beside it, and the plain one has to serve all the same.
    Write("level.vsf", "plain");
    EXPECT_EQ(load(), "plain");
}

// A mode that stayed on would make the next font or setup look for an encrypted file.
TEST_F(Encryption, TheModeCountsForOneOpenAlone)
{
    t_List*           scripts = &_ResourceBase.scripts;
    const std::string shared  = Write("shared.ini", "[Main]\n");
    const std::string next    = Write("next.ini", "[Plain]\n");
    // Now next.ini has both forms with different markers, so the marker tells which of them was
    // opened.
    SaveFile(next.c_str(), "[Encrypted]\n", 12, 2);

    T_RESOURCE* first = OpenResource(scripts, shared.c_str(), RES_OWN_NAME);
    ExecCryptMode     = 2;
    // The script is open already and is shared, so no file is read here. The mode must be used up
    // even so, or the next open would look for the encrypted form.
    EXPECT_EQ(OpenResource(scripts, shared.c_str(), RES_OWN_NAME | RES_SHARE), first);
    t_Script* script = OpenResourceAs<t_Script>(scripts, next.c_str(), RES_OWN_NAME);
    EXPECT_TRUE(FindMarker(script, "Plain"));
    // The first script was opened twice and has to be removed twice.
    for (T_RESOURCE* resource : {first, first, static_cast<T_RESOURCE*>(script)})
        RemoveResource(resource);
}

TEST_F(Encryption, DamagedFilesGiveNothing)
{
    const std::string path = Path("a.dat");
    SaveFile(path.c_str(), "secret", 6, 1);
    const std::string whole = Read("a.dat.crf");
    std::string       other = whole;
    other[10] ^= 1;
    // In turn: far too short, half a check value, a byte too many, and one bit changed within the
    // encrypted data.
    for (const std::string& damaged : {std::string("x"), whole.substr(0, whole.size() - 1), whole + "x", other})
    {
        Write("a.dat.crf", damaged);
        EXPECT_EQ(Load(path, 1), "(nothing)") << damaged.size();
    }

    // A wrong check value is reported, not punished.
    other = whole;
    // The last byte belongs to the check value and not to the data, so the text itself is still
    // whole.
    other.back() ^= 1;
    Write("a.dat.crf", other);
    EXPECT_EQ(Load(path, 1), "secret");
}

// Without keys a player's records stay as they were.
TEST_F(Encryption, AMissingKeyLosesNoFile)
{
    const std::string path = Path("a.dat");
    SaveFile(path.c_str(), "old", 3, 2);
    const std::string whole = Read("a.dat.crf");

    std::filesystem::create_directory(m_folder / "Auth");
    // All but ExecCrypto_RW.p12, the pair that mode 2 needs. Mode 1 goes on working with these
    // four, as the last save below shows.
    for (const char* name : {"CA_CertList.pem", "ExecCrypto_cert.pem", "ExecCrypto_key.pem", "ExecCrypto_key.secret"})
        std::filesystem::copy(std::filesystem::current_path() / "keys" / name, m_folder / "Auth" / name);
    FreeCryptoKeys(&_ExecBase.crypto);
    InitExecCrypto(&_ExecBase.crypto, Path("Auth").c_str());

    EXPECT_EQ(SaveFile(path.c_str(), "new", 3, 2), FILE_NOT_WRITTEN);
    EXPECT_FALSE(EncryptFileToCrf(&_ExecBase.crypto, Write("plain", "new").c_str(), (path + ".crf").c_str(), 2));
    // Both attempts have to fail before they touch the file that is there.
    EXPECT_EQ(Read("a.dat.crf"), whole);
    EXPECT_EQ(Load(path, 2), "(nothing)");
    EXPECT_EQ(SaveFile(path.c_str(), "new", 3, 1), FILE_OK);

    // An exported game makes its own, once. An empty pair is none, nor is one that lost power has filled with zeros.
    for (const size_t zeros : {0, 2435})
    {
        Write("Auth/ExecCrypto_RW.p12", std::string(zeros, '\0'));
        for (const char* text : {"first", "second"})
        {
            EXPECT_TRUE(MakeOwnKeys(Path("Auth\\").c_str()));
            FreeCryptoKeys(&_ExecBase.crypto);
            InitExecCrypto(&_ExecBase.crypto, Path("Auth").c_str());
            // The first load meets a file that the new pair can't open: one of mode 1 in the first
            // round, one of the earlier pair in the second. The second load gives "first", which
            // shows that MakeOwnKeys() has kept the pair it found and made no other.
            EXPECT_EQ(Load(path, 2), text == std::string("first") ? "(nothing)" : "first");
            EXPECT_EQ(SaveFile(path.c_str(), text, strlen(text), 2), FILE_OK);
        }
    }
}

// Only certificates that the authority signed count.
TEST_F(Encryption, ForeignCertificatesAreRefused)
{
    const std::string foreign = (m_folder / "Foreign").string();
    const std::string folder  = ToEnginePath(foreign.c_str()) + "\\";
    ASSERT_EQ(std::system(("'" + SOURCE_FOLDER + "/data/keys/make_keys' '" + foreign + "'").c_str()), 0);
    T_EXEC_CRYPTO crypto;
    char          records[256], text[256];
    size_t        size = 0;
    InitExecCrypto(&crypto, folder.c_str());
    // Encrypted while the foreign keys still stand together, to be read again at the end.
    EXPECT_TRUE(EncryptBlocks(&crypto, "best lap", 8, records, &size, 2));
    FreeCryptoKeys(&crypto);

    // Now the folder has our list of authorities beside certificates that another one has signed,
    // so the keys that depend on them must stay empty.
    std::filesystem::copy(std::filesystem::current_path() / "keys/CA_CertList.pem", foreign + "/CA_CertList.pem",
                          std::filesystem::copy_options::overwrite_existing);
    InitExecCrypto(&crypto, folder.c_str());
    EXPECT_FALSE(crypto.decryptionKey[0]);
    EXPECT_FALSE(crypto.decryptionKey[1]);
    EXPECT_FALSE(crypto.encryptionKey[1]);
    FreeCryptoKeys(&crypto);

    // That authority may have come with a newer copy of the game. Its player keeps his pair.
    EXPECT_TRUE(MakeOwnKeys(folder.c_str()));
    InitExecCrypto(&crypto, folder.c_str());
    EXPECT_FALSE(crypto.decryptionKey[0]);
    // These records come from before the lists were exchanged. That they can be read proves that
    // the old pair was kept, although the foreign decryption key is still refused.
    EXPECT_TRUE(DecryptBlocks(&crypto, records, size, text, &size, 2));
    EXPECT_EQ(std::string(text, size), "best lap");
    FreeCryptoKeys(&crypto);
}

TEST_F(Encryption, ScriptsAreReadInEitherForm)
{
    // Static, so that the callback can reach it without a capture. It is therefore emptied here,
    // in case the test is run more than once.
    static std::string value;
    value                                    = "";
    static constexpr T_SCRIPT_COMMAND commands[] = {{"ONE", 1, 1}, {}};
    const auto callback = [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        value += GetScriptString(&cursor);
    };
    const std::string path = Path("car.ini");
    SaveFile(path.c_str(), "[Main]\nONE=a\n", 13, 1);
    // Without a mode the encrypted script isn't found. With mode 1 it is, and the mode is back at
    // 0 afterwards.
    EXPECT_FALSE(GenericReadScript(path.c_str(), "Main", commands, callback));
    EXPECT_TRUE(GenericReadScript(path.c_str(), "Main", commands, callback, 1));
    EXPECT_EQ(value, "a");
    EXPECT_EQ(ExecCryptMode, 0u);

    t_Script* script = OpenScript(path.c_str(), 1);
    ASSERT_TRUE(script);
    StartWriteScript(script, "Next");
    EXPECT_TRUE(FinishWriteScript(script, 1));
    RemoveResource(script);
    // The old lines keep their line ends, and the new section gets those of the writer.
    EXPECT_EQ(Load(path, 1), "[Main]\nONE=a\n[Next]\r\n\r\n");

    // An exported game's script that an editor saves: the plain file is read from then on.
    script = OpenScriptToWrite(path.c_str());
    ASSERT_TRUE(script);
    StartWriteScript(script, "Next");
    EXPECT_TRUE(FinishWriteScript(script));
    RemoveResource(script);
    // The section was there already from the encrypted form, so it is written over and not added a
    // second time.
    EXPECT_EQ(Read("car.ini"), "[Main]\nONE=a\n[Next]\r\n\r\n");
}

// 0x4B37 is what everyone gets for this text.
TEST_F(Encryption, CheckValuesCoverTheName)
{
    EXPECT_EQ(Crc16Name("123456789", 9, ""), 0x4B37);
    // The name is counted on after the data, so splitting the text between the two gives the same
    // value.
    EXPECT_EQ(Crc16Name("12345", 5, "6789"), 0x4B37);
    // The name counts in capitals, so how a file's name is written makes no difference to its
    // check value.
    EXPECT_EQ(Crc16Name("", 0, "car.crf"), Crc16Name("CAR.CRF", 7, ""));
}
