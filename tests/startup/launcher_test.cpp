#include <gtest/gtest.h>

#include <filesystem>

#include "exec/exec.h"
#include "host/settings/settings.h"
#include "startup/engine.h"
#include "startup/launcher_settings.h"

namespace
{
// Settings as a program start finds them.
bool StartLauncher()
{
    InitLauncherSettings();
    ReadCompanionLauncherInfo();
    return ReadLauncherSettings();
}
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
}

TEST(LauncherSettings, LanguageFollowsItsCode)
{
    StartLauncher();
    const struct
    {
        uint32_t    code;
        const char* name;
    } cases[] = {{1033, "English"}, {1036, "Français"}, {1031, "German"}, {1049, "Russian"}, {1045, "Polish"}, {9999, "English"}};
    for (const auto& test : cases)
    {
        LauncherSettings.language.value = test.code;
        WriteLauncherSettings();
        StartLauncher();
        EXPECT_STREQ(GetOptionChoiceText(LauncherSettings.languages), test.name);
    }
    std::filesystem::remove_all(GetSettingsFolder());
}

TEST(LauncherOption, ChoicesAndTheirNumbers)
{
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
