// A user's days with the desktop: what was there in the evening is there in the morning.
#include "desk.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Desktop, StartsTheSessionByItself)
{
    const cOwnInstallation installation("first_start");
    const cDesk            desk(installation);
    ASSERT_STREQ(_SessionBase.currentName, "Game");
    T_TASKBAR* bar = CurrentTaskBar();
    ASSERT_TRUE(bar);
    t_Menu* applications = FindMenuByItemCode(bar->startMenu, MENU_APPLICATIONS);
    ASSERT_TRUE(applications);
    const t_Menu* finder = static_cast<t_Menu*>(FindNode(applications->items.head, "Finder"));
    ASSERT_TRUE(finder);
    EXPECT_TRUE(finder->iconBank);
    cDesk::Mouse(ACT_RMOUSE_DOWN, 500, 760);
    cDesk::Mouse(ACT_RMOUSE_UP, 500, 760);
    EXPECT_TRUE(CurrentScreen()->menuBoxHandler->flags & MENU_BOX_OPEN);
}
