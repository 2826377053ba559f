// The error screen: an interface of its own, after which the old one goes on.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "desk.h"
#include "intuition/hooks.h"

TEST(ErrorScreen, ShowsTheErrorAndGoesOn)
{
    const cOwnInstallation installation("installation");
    const cDesk            desk(installation, DisplayBackend::Card);
    const t_Window*        notes = cDesk::StartNotes(40, 40);
    const size_t           windows = CountListEntries(&CurrentScreen()->windowHandler->windows);
    static uint32_t        block[4] = {100};

    // The user looks at it for a while.
    IntuitionHooks.controllerKeys = []
    {
        static int passes;
        if (++passes > 5)
            PostKeyMessage(KEY_ESCAPE, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    };
    ExecErrorScreen(ERROR_MEMORY, MEM_ERROR_GUARD_BEHIND, block);
    IntuitionHooks.controllerKeys = nullptr;
    cDesk::Pass(2);
    EXPECT_EQ(CountListEntries(&CurrentScreen()->windowHandler->windows), windows);
    EXPECT_EQ(_IntBase.activeWindow, notes);
    cDesk::Click(300, CurrentScreen()->windowHandler->taskBar->rect.y + 8);
    EXPECT_TRUE(CurrentScreen()->menuBoxHandler->flags & MENU_BOX_OPEN);
}
