// The launcher's dialogs, used through their controls.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>

#include "exec/language/language.h"
#include "host/files/files.h"
#include "host/settings/settings.h"
#include "picasso/display/device.h"
#include "startup/config/config_dialog.h"
#include "startup/launcher/launcher_settings.h"
#include "support/exec_scope.h"
#include "support/own_installation.h"

using testing::ElementsAre;

// Gives each test empty settings and a dialog over two made-up adapters. A test works the controls
// by number, then looks at LauncherSettings directly or, after Restart, at what was really saved.
class cConfig : public testing::Test
{
protected:
    cConfig()
    {
        // Qt keeps referring to the count and the words for as long as the application lives, so
        // they are static. The application is made once and serves all tests of the process.
        static char name[] = "test", *words[] = {name};
        static int  count = 1;
        if (!qApp)
            new QApplication(count, words);
    }

    void SetUp() override
    {
        // Otherwise choices saved by one test would be read by the next.
        std::filesystem::remove_all(GetSettingsFolder());
        Restart();
    }

    // Plays the next program start within the same process: the settings are set up and read
    // again, so a choice that was never saved does not survive it.
    static void Restart()
    {
        InitLauncherSettings();
        ReadCompanionLauncherInfo();
        ReadLauncherSettings();
    }

    static T_ADAPTOR Adapter(uint16_t programVersion, std::vector<std::pair<uint32_t, uint32_t>> sizes)
    {
        T_ADAPTOR adapter{.description = "Card", .deviceCount = 1, .devices = {{.name = "HAL", .fragmentProgramVersion = programVersion}}};
        // Each size is entered once per format, so four sizes make twelve modes, yet the tests
        // expect a resolution to be offered only once. The last value sets bits 2 and 4, from
        // which FSAA x2 and x4 are expected.
        for (const uint32_t format : {CARD_R5G6B5, CARD_X8R8G8B8, CARD_A8R8G8B8})
            for (const auto& [width, height] : sizes)
                adapter.devices[0].modes[adapter.devices[0].modeCount++] = {width, height, format, 60, CARD_D16, 1 << 2 | 1 << 4};
        return adapter;
    }

    void Open(bool forDeveloper)
    {
        // The dialog holds a pointer to the form, so it has to go before emplace destroys the old
        // form.
        m_dialog.reset();
        m_form.emplace(std::vector{Adapter(0x300, {{640, 480}, {800, 600}, {1280, 720}, {1920, 1080}}), Adapter(0x104, {{640, 480}})},
                       forDeveloper);
        m_dialog.emplace(&*m_form);
    }

    // Controls carry their number as object name. A wrong number or type gives null, and the
    // callers here use the result unchecked.
    QComboBox*       Combo(uint32_t control) { return m_dialog->findChild<QComboBox*>(QString::number(control)); }
    QAbstractButton* Button(uint32_t control) { return m_dialog->findChild<QAbstractButton*>(QString::number(control)); }
    std::string      Chosen(uint32_t control) { return Combo(control)->currentText().toStdString(); }

    std::vector<std::string> Choices(uint32_t control)
    {
        std::vector<std::string> texts;
        for (int i = 0; i < Combo(control)->count(); ++i)
            texts.push_back(Combo(control)->itemText(i).toStdString());
        return texts;
    }

    // Qt sends activated only for a user's choice, not for setCurrentIndex, so it is sent by hand.
    // That alone does not move the box; what Chosen reads afterwards is the dialog's work.
    void Choose(uint32_t control, int index) { Q_EMIT Combo(control)->activated(index); }

    void Type(uint32_t control, const std::string& text)
    {
        // Null unless the box is editable. Inserting over the selection replaces the old text, and
        // editingFinished, which Enter or a loss of focus would bring, is sent by hand.
        QLineEdit* field = Combo(control)->lineEdit();
        field->selectAll();
        field->insert(QString::fromStdString(text));
        Q_EMIT field->editingFinished();
    }

    // The order matters: members are destroyed from the last to the first, the dialog before its
    // form and both before the exec scope.
    cExecScope                   m_exec;
    std::optional<cConfigForm>   m_form;
    std::optional<cConfigDialog> m_dialog;
};

TEST_F(cConfig, WhatWasChosenHoldsAtTheNextStartUnlessCancelled)
{
    for (const T_CONFIG_CONTROL button : {CONFIG_CANCEL, CONFIG_OK, CONFIG_LAUNCH})
    {
        SCOPED_TRACE(button);
        // Every button needs a fresh start. With the settings saved by OK, the click in the round
        // of CONFIG_LAUNCH would switch full screen on again instead of off.
        SetUp();
        Open(true);
        Choose(CONFIG_RESOLUTION, 1);
        Button(CONFIG_FULL_SCREEN)->click();
        Button(button)->click();
        // OK saves as well, but only launching ends the dialog as accepted.
        EXPECT_EQ(m_dialog->result() == QDialog::Accepted, button == CONFIG_LAUNCH);

        Restart();
        EXPECT_STREQ(GetOptionChoiceText(LauncherSettings.resolution), button == CONFIG_CANCEL ? "800x600" : "1280x720");
        EXPECT_EQ(LauncherSettings.renderFlags.value, button == CONFIG_CANCEL ? RENDER_FULL_SCREEN : 0u);
    }
}

TEST_F(cConfig, OffersWhatTheAdapterCanAndKeepsTheInstallersResolution)
{
    SetChoicesFromText(&LauncherSettings.resolution, "1280x720");
    Open(false);
    // The adapter also has 640x480, which is not offered.
    EXPECT_THAT(Choices(CONFIG_RESOLUTION), ElementsAre("800x600", "1280x720", "1920x1080"));
    EXPECT_EQ(Chosen(CONFIG_RESOLUTION), "1280x720");
    EXPECT_THAT(Choices(CONFIG_ANTI_ALIASING), ElementsAre("None", "FSAA x2", "FSAA x4"));

    SetChoicesFromText(&LauncherSettings.resolution, "2560x1440");      // another monitor's
    // Opened anew so that the dialog meets the changed setting; as the adapter lacks that size,
    // the last one on offer is chosen.
    Open(false);
    EXPECT_EQ(Chosen(CONFIG_RESOLUTION), "1920x1080");

    // The second adapter has 640x480 alone, which leaves no resolution, and its program version
    // 0x104 goes no further than 1.3.
    Choose(CONFIG_ADAPTER, 1);
    EXPECT_THAT(Choices(CONFIG_RESOLUTION), ElementsAre());
    EXPECT_THAT(Choices(CONFIG_SHADER_MODEL), ElementsAre("None", "1.3"));
    EXPECT_EQ(Chosen(CONFIG_SHADER_MODEL), "1.3");
}

TEST_F(cConfig, AntiAliasingDependsOnTheShaderModel)
{
    // Full screen is off at first, so that the check mark below can only come from choosing
    // anti-aliasing.
    LauncherSettings.renderFlags.value = 0;
    Open(false);
    EXPECT_FALSE(Combo(CONFIG_ANTI_ALIASING)->isEnabled());

    Choose(CONFIG_SHADER_MODEL, 1);
    // Index 2 is FSAA x4, hence the 4. It also forces full screen and locks the button.
    Choose(CONFIG_ANTI_ALIASING, 2);
    EXPECT_EQ(GetActiveChoiceNumber(LauncherSettings.antiAliasing), 4);
    EXPECT_TRUE(Button(CONFIG_FULL_SCREEN)->isChecked());
    EXPECT_FALSE(Button(CONFIG_FULL_SCREEN)->isEnabled());

    // The other shader model takes anti-aliasing back to None, which frees the full screen button.
    Choose(CONFIG_SHADER_MODEL, 2);
    EXPECT_EQ(Chosen(CONFIG_ANTI_ALIASING), "None");
    EXPECT_TRUE(Button(CONFIG_FULL_SCREEN)->isEnabled());
}

TEST_F(cConfig, ThePlayersDialogSpeaksEachLanguage)
{
    Open(false);
    // Counts down so that language 1 is the last one chosen; the French text and the saved number
    // below depend on it.
    for (int language = 4; language > 0; --language)
    {
        Choose(CONFIG_LANGUAGE, language);
        for (const QAbstractButton* button : m_dialog->findChildren<QAbstractButton*>())
            EXPECT_FALSE(button->text().isEmpty()) << language << ' ' << button->objectName().toStdString();
    }
    EXPECT_EQ(Button(CONFIG_LAUNCH)->text(), "Lancer");
    Button(CONFIG_OK)->click();
    Restart();
    EXPECT_EQ(LauncherSettings.languages.active, 1);
}

TEST_F(cConfig, OffersALanguageThatWasAddedToTheInstallation)
{
    // Has to be added before the dialog opens. Its number 5 is also the index chosen below, and
    // the launch button is expected to read Launch under it.
    AddLanguage("Italian", "Italiano", 0, 5, 0x410, 0);
    Open(false);
    Choose(CONFIG_LANGUAGE, 5);
    EXPECT_EQ(Chosen(CONFIG_LANGUAGE), "Italiano");
    EXPECT_EQ(Button(CONFIG_LAUNCH)->text(), "Launch");
    Button(CONFIG_OK)->click();
    Restart();
    EXPECT_EQ(LauncherSettings.languages.active, 5);
}

TEST_F(cConfig, TheDevelopersSwitchesEnableEachOther)
{
    Open(true);
    EXPECT_FALSE(Combo(CONFIG_DEBUG_RAM)->isEnabled());
    // One click sets the whole group of flags, 0x67, and opens the choice of debug RAM, which
    // CONFIG_EXEC_MEMORY then locks again.
    Button(CONFIG_MEMORY_DEBUGGING)->click();
    EXPECT_EQ(LauncherSettings.memoryFlags.value, 0x67u);
    EXPECT_TRUE(Combo(CONFIG_DEBUG_RAM)->isEnabled());
    Button(CONFIG_EXEC_MEMORY)->click();
    EXPECT_FALSE(Combo(CONFIG_DEBUG_RAM)->isEnabled());
    Button(CONFIG_CAPTURE)->click();
    EXPECT_FALSE(Button(CONFIG_MULTI_TASK)->isEnabled());
}

TEST_F(cConfig, TypedTextsAreCheckedBeforeTheyBecomeChoices)
{
    // A second installation to point the dialog at; its users differ from those offered at the
    // end, where Root is left out.
    const cOwnInstallation other("other");
    for (const char* user : {"Root", "Default/Users/Guest"})
        std::filesystem::create_directories(other.User(user));
    Open(true);

    Type(CONFIG_MAIN_RAM, "1024");
    // Not a number, so it adds no choice, and the box shows 512 Mb afterwards, not the 1024 Mb
    // typed before.
    Type(CONFIG_MAIN_RAM, "much");
    EXPECT_THAT(Choices(CONFIG_MAIN_RAM), ElementsAre("128 Mb", "256 Mb", "512 Mb", "1024 Mb"));
    EXPECT_EQ(Chosen(CONFIG_MAIN_RAM), "512 Mb");

    // Of the three paths the first two only bring up a message each. The third is added at the
    // end, so its index equals the old count.
    const int known = Combo(CONFIG_PATH)->count();
    for (const std::string& path : {other.Path() + "/nowhere", other.Path() + "/System", other.Path()})
        Type(CONFIG_PATH, path);
    EXPECT_THAT(m_exec.boxes, ElementsAre(testing::HasSubstr("Path does not exist"), testing::HasSubstr("System cannot be found")));
    // Stops the test here on failure, since choosing that index means nothing unless the path was
    // added.
    ASSERT_EQ(Combo(CONFIG_PATH)->count(), known + 1);

    Choose(CONFIG_PATH, known);
    // Stored in the engine's notation with a closing backslash, and the list of users now follows
    // the chosen installation.
    EXPECT_EQ(GetOptionChoiceText(LauncherSettings.logPath), ToEnginePath(other.Path().c_str()) + '\\');
    EXPECT_THAT(Choices(CONFIG_USER), ElementsAre("Default", "Guest"));
}
