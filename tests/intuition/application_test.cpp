// Instances of applications, what they keep, and files that keep it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "desk.h"
#include "exec/exec.h"
#include "intuition/session/session_file.h"

using testing::ElementsAre;

namespace
{
// Each test gets a fresh installation on disk and a desk on top of it, and starts instances of one
// small application, Notes. What an instance keeps is checked either in its state or in the files
// below the installation.
class Applications : public testing::Test
{
protected:
    // The flag is static and would carry over from a test that set it.
    Applications() { cDesk::s_refuses = false; }

    static APPLICATION_STATE* Start() { return cDesk::StateOf(cDesk::StartNotes(40, 40)); }

    // Gives the names in the order of the list, in which the newest stands last. File type 1 must
    // be registered, as the result of the search is used unchecked.
    static std::vector<std::string> Files(APPLICATION_STATE* state)
    {
        std::vector<std::string> files;
        for (const T_RECENT_FILE* file : FindRecentFileType(state, 1)->files)
            files.push_back(file->name);
        return files;
    }

    // Members are built in this order and destroyed in reverse. The desk is built from the
    // installation, so it has to come second.
    const cOwnInstallation m_installation{"installation"};
    const cDesk            m_desk{m_installation};
};
}

TEST_F(Applications, TakeTheLowestFreeNumber)
{
    APPLICATION_STATE* first  = Start();
    APPLICATION_STATE* second = Start();
    EXPECT_EQ(second->instance, 2u);
    // The name is found whatever its case, and the lowest instance answers for it.
    EXPECT_EQ(FindAppWindow("NOTES"), first->window);
    EXPECT_TRUE(CloseSessionApplication(first->window));
    // Number 2 is still running, so the gap at 1 is filled before 3 is used.
    EXPECT_EQ(Start()->instance, 1u);

    // With 1 and 2 running, the lowest free number would be 3. A number that is asked for takes
    // precedence.
    T_CREATE_APPLICATION create{.w = 300, .h = 200, .instance = 2};
    RunApplication("Notes", &create);
    EXPECT_EQ(create.state->instance, 2u);
    EXPECT_EQ(RunApplication("Finder", &create), nullptr);
    EXPECT_EQ(RunApplication("Nothing", &create), nullptr);
    EXPECT_EQ(CountListEntries(&_ApplicationBase.states), 3u);
}

TEST_F(Applications, KeysRunCommandsWhateverTheirCase)
{
    APPLICATION_STATE* state = Start();
    t_App_Command*     print = FindAppCommandById(state, 102);
    // A name that differs only in case is the same command, so registering it returns the existing
    // one.
    EXPECT_EQ(RegisterAppCommand(state, "PRINT", "", 7, 9, 0), print);
    print->key = 'B';
    for (const uint16_t key : {uint16_t{'b'}, uint16_t{'B'}})
    {
        const T_KEY_MSG message{.key = key};
        EXPECT_TRUE(ExecuteAppCommand(state, nullptr, &message));
    }
    // A command can have key 0, as the next test sets it. A message without a key must not run
    // such a command.
    const T_KEY_MSG none{};
    EXPECT_FALSE(ExecuteAppCommand(state, nullptr, &none));
    EXPECT_STREQ(GetKeyName('b'), "B");
    EXPECT_STREQ(GetKeyName(286), "Ctrl+F");
    EXPECT_EQ(GetKeyName(200), nullptr);
}

// A damaged file of keys changes as many of them as it holds whole.
TEST_F(Applications, KeyFilesAreReadToTheirEnd)
{
    APPLICATION_STATE* state = Start();
    const auto         file  = m_installation.User("Default", "AppData/Notes/Notes.key");
    FindAppCommandById(state, 102)->key = KEY_F1;
    SaveAppKeyBindings(state);
    std::string bytes = m_installation.Read(file);
    // Four bytes of header and eight for each of the two commands, 20 in all.
    ASSERT_EQ(bytes.size(), 4u + 2 * 8);

    // The header now claims far more than there is. The 15 bytes left hold the header, one whole
    // entry and 3 bytes of the second, so only command 101 gets its key back.
    bytes[0] = 100;
    m_installation.Write(file, bytes.substr(0, 15));
    // Both keys are cleared, so that a key found after loading can only have come from the file.
    FindAppCommandById(state, 101)->key = 0;
    FindAppCommandById(state, 102)->key = 0;
    LoadAppKeyBindings(state);
    EXPECT_EQ(FindAppCommandById(state, 101)->key, KEY_CTRL_A + 18);
    EXPECT_EQ(FindAppCommandById(state, 102)->key, 0);
}

TEST_F(Applications, RememberTheLastFiles)
{
    APPLICATION_STATE* state = Start();
    // The list holds four, so the fifth file pushes out "a".
    for (const char* file : {"a", "b", "c", "d", "e"})
        AddRecentFile(state, file, 1);
    // "C" is the "c" already listed. It moves to the end and keeps its first spelling, and nothing
    // is pushed out.
    AddRecentFile(state, "C", 1);
    EXPECT_THAT(Files(state), ElementsAre("b", "d", "e", "c"));
    // Only the text for display is shortened, its middle folders giving way to dots. The stored
    // name stays whole, as the next check shows.
    EXPECT_STREQ(AddRecentFile(state, "C:\\far\\away\\track.tti", 1)->display.text, "C:\\..\\track.tti");
    // Registering the type again with a smaller limit keeps the newest two.
    AddRecentFileType(state, 1, 2);
    EXPECT_THAT(Files(state), ElementsAre("c", "C:\\far\\away\\track.tti"));
    // A limit of 0 empties the list, and adding then returns null, as it does for type 9, which
    // was never registered.
    AddRecentFileType(state, 1, 0);
    EXPECT_EQ(AddRecentFile(state, "x", 1), nullptr);
    EXPECT_EQ(AddRecentFile(state, "x", 9), nullptr);
    EXPECT_THAT(Files(state), ElementsAre());
}

TEST_F(Applications, StartedAgainWithAFileListItAfterTheFormerOnes)
{
    APPLICATION_STATE* state = Start();
    for (const char* file : {"a", "b", "c", "d"})
        AddRecentFile(state, file, 1);
    // After the first restart "abcd" and the new "e" make "bcde": the former files are back, the
    // new one stands last and the oldest is gone.
    for (const auto& [file, files] : {std::pair("e", "bcde"), std::pair("C", "bdeC")})
    {
        CloseSessionApplication(state->window);
        // The old state went with its window, so it has to be fetched again. Its list can only
        // come from what was kept at closing.
        state = cDesk::StateOf(cDesk::StartNotes(40, 40, file));
        std::string names;
        for (const std::string& name : Files(state))
            names += name;
        EXPECT_EQ(names, files);
    }
}

// Most recent first, above "Exit"; two files that look the same are told apart.
TEST_F(Applications, ShowTheLastFilesInAMenu)
{
    APPLICATION_STATE* state = Start();
    t_Menu             menu;
    InitContextMenu(&menu, "File");
    // The last item plays the part of "Exit", with the separator above it. The files have to land
    // between the first item and that separator.
    for (const T_MENU_TYPE type : {MENU_ITEM, MENU_SEPARATOR, MENU_ITEM})
        AddMenuItem(&menu, "", {.itemCode = 1, .type = type, .icon = -1});
    for (const char* file : {"C:\\a\\map", "C:\\b\\map", "C:\\c\\map"})
    {
        AddRecentFile(state, file, 1);
        // Called after every added file, this must replace the earlier entries. Adding to them
        // would leave 1 + 2 + 3 = 6 files in the menu.
        AddRecentFilesToMenu(&menu, state, 1, 4098);
    }
    std::vector<std::string> items;
    for (const t_Menu* item : menu.items)
        items.push_back(item->itemCode == 4098 ? GetRecentFileOfItem(item) : "-");
    EXPECT_THAT(items, ElementsAre("-", "C:\\c\\map", "C:\\b\\map", "C:\\a\\map", "-", "-"));
    // The menu lives on the stack, while its items were added to a list that must be emptied by
    // hand.
    EmptyList(&menu.items, 0);
}

TEST_F(Applications, SetupsPutWindowsBack)
{
    t_Window*     plain     = cDesk::StartNotes(40, 50);
    t_Window*     maximised = cDesk::StartNotes(-30, 70);
    t_Window*     child     = NewWindow("Child", {.rect = {5, 6, 70, 80}, .flags = WF_CHILD | WF_CLIP_PARENT, .parent = plain});
    T_TOOL_SETUP* setup     = OpenToolSetup("AppNotes", 40, 0);
    // The last byte of the 40 shows later whether the block was saved and read in full.
    static_cast<uint8_t*>(setup->config)[39] = 7;
    MaxiFFWindow(maximised, false);
    // A missing window adds no commands; the size checked below has no room for any.
    AddToolSetupObject(setup, nullptr, SETUP_WINDOW, 1);
    AddToolSetupObject(setup, maximised, SETUP_WINDOW, 1);
    AddToolSetupObject(setup, plain, SETUP_WINDOW, 2);
    AddToolSetupObject(setup, child, SETUP_WINDOW, 3);
    ASSERT_TRUE(SaveResource(setup));
    RemoveResource(setup);
    // 12 + 8 bytes of header, 40 of configuration and 20 for each command: 5 for the maximised
    // window and 4 for each of the others, 320 bytes in all.
    EXPECT_EQ(XGetFileSize(ToolSetupPath("AppNotes")), 12u + 8 + 40 + 20 * (5 + 4 + 4));

    const T_RPOS elsewhere = {300, 300, 120, 90};
    MaxiFFWindow(maximised, false);
    // All three are moved away, so the old places can only come back from the file.
    for (t_Window* window : {plain, maximised, child})
        ResizeWindow(window, &elsewhere);
    setup = LoadToolSetup("AppNotes", 0);
    // A loaded setup knows its windows only by number. Each must be attached under the number it
    // was saved with before the setup is executed.
    AddToolSetupObject(setup, maximised, SETUP_WINDOW, 1);
    AddToolSetupObject(setup, plain, SETUP_WINDOW, 2);
    AddToolSetupObject(setup, child, SETUP_WINDOW, 3);
    ExecuteToolSetup(setup, GenericToolSetupHandler);
    EXPECT_EQ(plain->rect.x, 40);
    EXPECT_EQ(plain->rect.w, 300);
    EXPECT_TRUE(maximised->state & WINDOW_MAXIMISED);
    // The place from before maximising is kept as well, even when it is partly off the screen.
    EXPECT_EQ(maximised->savedRect.x, -30);
    // A child is placed relative to its parent's inner area, so its x of 5 is added to that.
    EXPECT_EQ(child->rect.x, plain->user.x + 5);
    // The buffer is larger than the 40 bytes stored, so its real size is passed along.
    uint8_t config[64] = {};
    ReadToolConfig(setup, config, sizeof(config));
    EXPECT_EQ(config[39], 7);

    RemoveToolSetupObjectByObject(setup, child);
    // Only the child's four commands go.
    EXPECT_EQ(setup->commandCount, 5u + 4);

    // A window that closes is forgotten: the next save looks at the others alone.
    RemoveWindow(plain);
    EXPECT_TRUE(SaveResource(setup));
    // Only the maximised window's 5 commands remain: 12 + 8 + 40 + 100 = 160 bytes.
    EXPECT_EQ(XGetFileSize(ToolSetupPath("AppNotes")), 12u + 8 + 40 + 20 * 5);
    RemoveResource(setup);
}

TEST_F(Applications, DamagedSetupsAreNone)
{
    T_TOOL_SETUP* setup = OpenToolSetup("AppNotes", 40, 0);
    SaveResource(setup);
    RemoveResource(setup);
    const auto  file  = m_installation.User("Default", "Sessions/Game/AppNotes.icfg");
    std::string bytes = m_installation.Read(file);
    // Places 15 and 19 are the top bytes of two little-endian counts, so 0x7F there claims over
    // two billion entries. Loading must refuse that before it allocates or reads by such a count.
    for (const size_t place : {0u, 6u, 15u, 19u})       // tag, version, both counts
    {
        std::string damaged = bytes;
        damaged[place]      = 0x7F;
        m_installation.Write(file, damaged);
        EXPECT_FALSE(LoadToolSetup("AppNotes", 0)) << place;
    }
    // 30 bytes are the 20 of the header and only 10 of the 40 of configuration.
    m_installation.Write(file, bytes.substr(0, 30));
    EXPECT_FALSE(LoadToolSetup("AppNotes", 0));
}

TEST_F(Applications, ResourcesComeFromTheirOwnFolder)
{
    APPLICATION_STATE* state = Start();
    const std::filesystem::path fonts = std::filesystem::path(m_installation.Path()) / "HVN/Resources/Fonts";
    std::filesystem::create_directories(fonts);
    // An empty file will do, since only its existence is asked for.
    m_installation.Write(fonts / "Own.fnt", "");
    EXPECT_FALSE(AppResourceExists(state, &_FontBase.fonts, "Own", 0));
    SetApplicationResourcePath(state, "HVN");
    EXPECT_TRUE(AppResourceExists(state, &_FontBase.fonts, "Own", 0));
    // The folder belongs to this application alone; the general search must still not find the
    // font.
    EXPECT_FALSE(ResourceExists(&_FontBase.fonts, "Own", 0));
    EXPECT_THAT(GetAppResourceFolder(state, "Resources"), testing::EndsWith("\\HVN\\Resources\\"));

    // Two by two white pixels.
    const std::string picture = std::string{0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 2, 0, 32, 0} + std::string(16, char(0xFF));
    std::filesystem::create_directories(fonts.parent_path() / "BitMaps");
    m_installation.Write(fonts.parent_path() / "BitMaps/Own.tga", picture);
    // Without a state there is no application folder to look in, so the same name fails.
    EXPECT_FALSE(ImportTextureImage(nullptr, "Own.tga", 0, false));
    T_TEXTURE* texture = ImportTextureImage(state, "Own.tga", 0, false);
    ASSERT_TRUE(texture);
    RemoveResource(texture);

    char folder[64];
    // The result is the folder that stands before "Resources", with its closing backslash.
    AppFolderFromPath(folder, sizeof(folder), "C:\\Game\\HVN\\Resources\\Scenes\\track.scn");
    EXPECT_STREQ(folder, "HVN\\");
    SetAppPathFromName(state, "C:\\Game\\Zell\\Resources\\Scenes\\track.scn");
    EXPECT_THAT(GetAppResourceFolder(state, "Resources"), testing::EndsWith("\\Zell\\Resources\\"));
    // A path without a "Resources" folder clears the former setting and doesn't leave it standing.
    SetAppPathFromName(state, "C:\\track.scn");
    EXPECT_STREQ(TextOf(state->resourceFolder), "");
}

TEST(SessionFile, OldPasswordsAreRead)
{
    EXPECT_EQ(EncodeControlText("\"\""), "20202020");
    EXPECT_EQ(DecodeControlText(EncodeControlText("quarry")), "quarry");
    // The result is capped at 16 characters, however long the stored text is.
    EXPECT_EQ(DecodeControlText(std::string(400, '1')).size(), 16u);
}
