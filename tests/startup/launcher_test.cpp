/*
 * Checks that launcher settings survive from one start to the next and reach the engine's start
 * options. The tests that store settings work in rounds: a start fills the global LauncherSettings
 * from defaults and stored values, the test changes some, WriteLauncherSettings stores them, and a
 * later start must find them. CopyLauncherSettings shows what the engine gets. The settings folder
 * outlives a test, so some tests empty it first.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "exec/exec.h"
#include "host/files/files.h"
#include "host/settings/settings.h"
#include "startup/engine.h"
#include "startup/launcher/launcher_settings.h"
#include "support/folders.h"

namespace
{
// Settings as a program start finds them.
bool StartLauncher()
{
    // The companion decides LauncherSettings.key, so it is read before the stored values. The
    // result is false while nothing is stored, as after the folder's removal.
    InitLauncherSettings();
    ReadCompanionLauncherInfo();
    return ReadLauncherSettings();
}
}

namespace
{
// A node of a program's version block: its text or other value, then its children.
std::string VersionNode(const std::u16string& key, const std::string& value, bool isText, const std::string& children = {})
{
    // The size is unsigned, so its negation modulo 4 counts the missing bytes: 30 bytes get 2, 32
    // get none.
    const auto align = [](std::string bytes) { return bytes + std::string(-bytes.size() % 4, '\0'); };
    const auto word  = [](size_t number) { return std::string{static_cast<char>(number), static_cast<char>(number >> 8)}; };
    const std::string name(reinterpret_cast<const char*>(key.c_str()), 2 * key.size() + 2);
    const std::string rest = word(isText ? value.size() / 2 : value.size()) + word(isText) + name;
    // "LL" holds the place of the length, which is known only with the children attached. For
    // InternalName the header takes 6 + 26 = 32 bytes and "anvil" with its closing zero 12, so the
    // length is 44.
    std::string       node = align(align("LL" + rest) + value) + children;
    return node.replace(0, 2, word(node.size()));
}

std::string VersionText(const std::u16string& key, const std::u16string& text)
{
    return VersionNode(key, std::string(reinterpret_cast<const char*>(text.c_str()), 2 * text.size() + 2), true);
}
}

// The game and the launcher of a shared installation keep their settings under one name.
TEST(LauncherSettings, ACompanionLauncherGivesTheProductsName)
{
    // The last two numbers hold four 16-bit parts: 3, 7, 0x0B and 0x0102. The check below expects
    // the low byte of each, 0x03070B02.
    const uint32_t    numbers[]{0xFEEF04BD, 0x10000, 0x00030007, 0x000B0102};
    const std::string names = VersionText(u"ProductName", u"Anvil Cup") + VersionText(u"InternalName", u"anvil");
    const std::string block = VersionNode(u"VS_VERSION_INFO", std::string(reinterpret_cast<const char*>(numbers), sizeof(numbers)), false,
                                          VersionNode(u"VarFileInfo", "", true) +
                                              VersionNode(u"StringFileInfo", "", true, VersionNode(u"000004b0", "", true, names)));
    const std::string whole = "MZ program" + block;
    MakeEntireDirectory("Bin");
    // Even one byte short, with half of the closing zero of "anvil" gone, the key must stay that
    // of Obrenn. The whole file comes last, so the checks after the loop see its values.
    for (size_t size = 0; size <= whole.size(); ++size)
    {
        WriteWholeFile("Bin\\ObrennMaster.exe", whole.data(), size);
        ReadCompanionLauncherInfo();
        EXPECT_EQ(LauncherSettings.key, size < whole.size() ? "Software\\Pelomir\\Obrenn" : "Software\\Pelomir\\Anvil Cup") << size;
    }
    EXPECT_STREQ(_ExecBase.internalName, "anvil");
    EXPECT_EQ(_ExecBase.programVersion, 0x03070B02u);
    XRemoveDirectory("Bin");
}

TEST(LauncherSettings, FirstStartStoresTheDefaults)
{
    std::filesystem::remove_all(GetSettingsFolder());
    EXPECT_FALSE(StartLauncher());
    const std::string mail = GetOptionChoiceText(LauncherSettings.mail);
    LauncherSettings.user.active       = 1;
    LauncherSettings.renderDepth.value = 16;
    AddChoiceUnique(&LauncherSettings.user, "default");
    AddChoiceUnique(&LauncherSettings.user, "Ann");
    WriteLauncherSettings();

    EXPECT_TRUE(StartLauncher());
    EXPECT_STREQ(GetOptionChoiceText(LauncherSettings.user), "Ann");
    EXPECT_EQ(GetOptionChoiceText(LauncherSettings.mail), mail);

    T_EXEC_INIT options{};
    CopyLauncherSettings(&options);
    EXPECT_STREQ(options.userName, "Ann");
    EXPECT_STREQ(options.screenMode, "800x600x16,0");
    EXPECT_EQ(options.mainMemory, 512u << 20);
    EXPECT_EQ(options.shaderMode, 2);
    EXPECT_EQ(options.antiAliasing, 0u);
    EXPECT_EQ(options.multiTask, 1u);

    // Nobody has chosen: the user who was here last may go on.
    InitLauncherSettings();
    // Without this, "Ann" from the first copy could still stand there if the call left userName
    // alone.
    options = {};
    CopyLauncherSettings(&options);
    EXPECT_STREQ(options.userName, "");
}

// The system lists the device that it prefers first, and others come and go.
TEST(LauncherSettings, AChosenSoundDeviceStaysChosen)
{
    std::filesystem::remove_all(GetSettingsFolder());
    cHostSettings earlier("Software\\Pelomir\\Obrenn");
    earlier.SetNumber("Active SoundDevices", 2);        // an earlier version kept no name
    earlier.Save();
    // Each start reads what the one before has written, so the order of the rows matters. The
    // Headset, left chosen at index 2, is found again at 0. It is missing in the fourth start,
    // which gives 2, the place behind two devices, and is still remembered in the fifth, at 1.
    // Changing there from 1 to 0 picks the first entry, and the last start expects 0 again,
    // although the Speakers have moved to 1.
    const struct
    {
        std::vector<std::string> devices;
        int32_t                  found;         // behind the devices the engine opens the preferred one
        int32_t                  chosen;
    } starts[] = {
        {{"Speakers", "Screen"}, 2, 2},            {{"Speakers", "Screen", "Headset"}, 2, 2}, {{"Headset", "Speakers", "Screen"}, 0, 0},
        {{"Speakers", "Screen"}, 2, 2},            {{"Speakers", "Headset", "Screen"}, 1, 0}, {{"Headset", "Speakers"}, 0, 0},
    };
    for (const auto& start : starts)
    {
        InitLauncherSettings();
        ReadCompanionLauncherInfo();
        LauncherSettings.soundDevices.choices = start.devices;
        ReadLauncherSettings();
        EXPECT_EQ(LauncherSettings.soundDevices.active, start.found) << testing::PrintToString(start.devices);
        LauncherSettings.soundDevices.active = start.chosen;
        WriteLauncherSettings();
    }
}

// Before the first start ./run writes settings by their names.
TEST(LauncherSettings, TheEngineReadsWhatAFirstStartHasWritten)
{
    const std::filesystem::path game = std::filesystem::absolute("my games");
    const std::string           other = ToEnginePath(std::filesystem::absolute("checkout").c_str()) + "\\";
    std::filesystem::remove_all(GetSettingsFolder());
    for (const char* folder : {"my games", "checkout"})
    {
        const std::filesystem::path scripts = std::filesystem::absolute(folder) / "System/Resources/Scripts";
        std::filesystem::create_directories(scripts);
        WriteWholeFile(ToEnginePath((scripts / "System.ini").c_str()).c_str(), "", 0);
    }
    // The stored path is not the game's, so the script has to replace it. The last line has no
    // line break, so text merely appended would run into it.
    std::ofstream(GetSettingsFolder() + "/Software-Pelomir-Obrenn.settings")
        << "System Path = \"C:\\\\moved\\\\;\"\r\nResolution = \"800x600\"";        // edited by hand
    const struct
    {
        const char* display;
        const char* screenMode;
    } starts[] = {{"", "800x600x32,0"}, {"localhost:10.0", "800x600x32,0"}, {":0", "1280x720x32,1"}};       // over SSH, then at the desktop
    for (const auto& [display, screenMode] : starts)
    {
        // LC_ALL and LC_MESSAGES would override LANG, and the caller's own desktop must not show
        // through. The single quotes leave $0, $1 and $2 to bash, which gets the source folder,
        // the settings folder and the game as these.
        const std::string command = "env -u WAYLAND_DISPLAY -u XDG_SEAT -u LC_ALL -u LC_MESSAGES LANG=de_DE.UTF-8 LIBGL_ALWAYS_SOFTWARE=1 "
                                    "DISPLAY=" + std::string(display) + " bash -c '. \"$0/cmake/first_start.sh\" && "
                                    "name_installation \"$1\" \"$2\" && choose_first_screen \"$1\" && choose_first_language \"$1\"' '" +
                                    SOURCE_FOLDER + "' '" + GetSettingsFolder() + "' '" + game.string() + "'";
        ASSERT_EQ(std::system(command.c_str()), 0);

        StartLauncher();
        T_EXEC_INIT options{};
        CopyLauncherSettings(&options);
        // From the second round on, the stored choice is the other folder, and the script must
        // have turned it back.
        EXPECT_EQ(options.systemPath, ToEnginePath(game.c_str()) + "\\");
        EXPECT_STREQ(options.logPath, options.systemPath);
        EXPECT_STREQ(options.screenMode, screenMode) << display;
        EXPECT_EQ(options.language, 2);

        AddChoiceUnique(&LauncherSettings.systemPath, other.c_str());       // a venue's desk starts another game
        SelectChoice(&LauncherSettings.systemPath, other.c_str());
        WriteLauncherSettings();
    }
}

TEST(LauncherSettings, LanguageFollowsItsCode)
{
    StartLauncher();
    const struct
    {
        uint32_t    code;
        const char* name;
    } cases[] = {{1033, "English"}, {1036, "Français"}, {1031, "German"}, {1049, "Russian"}, {1045, "Polish"}};
    for (const auto& test : cases)
    {
        // Only the code changes here, not the index in languages, so the next start has to find
        // the entry by the code.
        LauncherSettings.language.value = test.code;
        WriteLauncherSettings();
        StartLauncher();
        EXPECT_STREQ(GetOptionChoiceText(LauncherSettings.languages), test.name);
    }

    // Only the installation knows one that was added to it.
    LauncherSettings.languages.active = 5;
    LauncherSettings.language.value   = 1040;
    WriteLauncherSettings();
    StartLauncher();
    EXPECT_EQ(LauncherSettings.languages.active, 5);
    std::filesystem::remove_all(GetSettingsFolder());
}

TEST(LauncherOption, ChoicesAndTheirNumbers)
{
    // A semicolon ends a choice: "256 Mb" without one is dropped from the second text, but a text
    // without any is a choice itself. An index outside the list shows the first choice and gives
    // the number 0. Otherwise the last run of digits counts, 22 in "a1b22c".
    const struct
    {
        const char* text;
        int32_t     active;
        const char* choice;
        int32_t     number;
    } cases[] = {
        {"128 Mb;256 Mb;512 Mb;", 1, "256 Mb", 256}, {"128 Mb;256 Mb", 1, "128 Mb", 0}, {"FSAA x4", 0, "FSAA x4", 4},
        {"None;1.3;", 0, "None", 0},                 {"a1b22c;", 0, "a1b22c", 22},      {"7;", -3, "7", 0},
    };
    for (const auto& test : cases)
    {
        T_LAUNCHER_OPTION option{.active = test.active};
        SetChoicesFromText(&option, test.text);
        EXPECT_STREQ(GetOptionChoiceText(option), test.choice) << test.text;
        EXPECT_EQ(GetActiveChoiceNumber(option), test.number) << test.text;
    }
}
