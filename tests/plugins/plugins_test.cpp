// Every plug-in that the start menu offers, from its real library.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "intuition/session/task_bar_internal.h"
#include "support/tool_desk.h"

namespace
{
namespace fs = std::filesystem;

// Makes one test for each entry of the start menu's plug-in folder: it chooses the tool in the
// menu, closes it and compares what is left. The counts are taken from shared lists before the
// tool opens, so a leftover window, state or texture shows as a difference. Another test spoils
// two libraries and expects a third tool to open still.
std::vector<std::string> OfferedPlugins()
{
    std::vector<std::string> names;
    for (const fs::directory_entry& link : fs::directory_iterator(fs::path(SOURCE_FOLDER) / "data/System/Users/Default/StartMenu/Plug-ins"))
        names.push_back(link.path().stem().string());
    std::ranges::sort(names);
    return names;
}

t_Window* ChooseInStartMenu(const std::string& name)
{
    t_Menu*    applications = FindMenuByItemCode(CurrentTaskBar()->startMenu, MENU_APPLICATIONS);
    const auto plugins      = static_cast<t_Menu*>(FindNode(applications->items.head, "Plug-ins"));
    cToolDesk::Send(CurrentScreen()->windowHandler->taskBar, CHOICE_APPLICATION, ACT_LMOUSE_UP,
                    FindNode(plugins->items.head, name.c_str()));
    cToolDesk::Pass(3);
    return FindAppWindow(name.c_str());
}

// How much there is of everything that a tool could leave behind.
std::map<std::string, uint32_t> Inventory()
{
    std::map<std::string, uint32_t> counts;
    // Lists that share a name are added up under one key, so a difference names the kind of list
    // but not always the list itself.
    for (const t_List* list : T_LISTS{&CurrentScreen()->windowHandler->windows, _IntBase.displayHandlers, &_IntBase.controlHandlers,
                                      &_ApplicationBase.states, &_ApplicationBase.toolSetups, &_PicassoBase->textures, &_PicassoBase->textureBanks})
        counts[list->name] += CountListEntries(list);
    return counts;
}

class Plugin : public testing::TestWithParam<std::string>
{
};
}

TEST_P(Plugin, OpensClosesLeavesNothingAndOpensAgain)
{
    const cToolInstallation installation;
    const cToolDesk         desk(installation);
    const auto              before = Inventory();
    // Both rounds compare with the same counts, so a tool that leaves something only at its second
    // opening fails, too.
    for (int round = 0; round < 2; ++round)
    {
        t_Window* window = ChooseInStartMenu(GetParam());
        ASSERT_TRUE(window) << desk.BoxText();
        desk.Picture("plugin " + GetParam());
        desk.Close(window);
        EXPECT_EQ(Inventory(), before);
    }
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

// The suffix is the name up to its first space, as gtest allows no spaces there. Two plug-ins with
// the same first word would clash.
INSTANTIATE_TEST_SUITE_P(, Plugin, testing::ValuesIn(OfferedPlugins()),
                         [](const auto& row) { return row.param.substr(0, row.param.find(' ')); });

TEST(Plugins, AMissingOrDamagedLibraryIsReportedAndTheRestWorks)
{
    const cToolInstallation installation("damaged");
    // Both files go, but only Palvor.vix is written again, with plain text: Vennic is the missing
    // library and Palvor the damaged one.
    for (const char* file : {"Vennic.vix", "Palvor.vix"})
        fs::remove(installation.Path() + "/Plugins/" + file);
    installation.Write(installation.Path() + "/Plugins/Palvor.vix", "no library");

    const cToolDesk desk(installation);
    for (const char* name : {"Vennic", "Palvor"})
    {
        EXPECT_FALSE(desk.Start(name));
        EXPECT_THAT(desk.BoxText(), testing::HasSubstr(name));
    }
    EXPECT_TRUE(ChooseInStartMenu("NoteBook"));
}
