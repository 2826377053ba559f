// A player in front of the pages, who finds rows by what they say.
#pragma once

#include <gmock/gmock.h>

#include "game/frontend/pages.h"
#include "support/game_scope.h"

constexpr uint32_t TIME_TO_READ = 35;       // frames, until a page that came unasked takes Enter

inline cMenuPage& FrontPage()
{
    return *cMenuPage::Of(_GameBase.menu.box ? _GameBase.menu.box : Game_CurrentPage());
}

inline std::string ChosenLabel()
{
    return FrontPage().ChosenRow() ? FrontPage().ChosenRow()->Label() : "";
}

// With the key "down".
inline void GoToRow(const cLabel& label)
{
    for (size_t steps = FrontPage().Rows().size(); steps > 0 && ChosenLabel() != label; --steps)
        cGameScope::Key(KEY_DOWN);
    ASSERT_EQ(ChosenLabel(), label) << "on page " << Game_CurrentPageId();
}

inline void Choose(std::initializer_list<cLabel> labels)
{
    for (const cLabel& label : labels)
    {
        ASSERT_NO_FATAL_FAILURE(GoToRow(label));
        cGameScope::Key(KEY_ENTER);
    }
}

inline void Fill(const cLabel& field, const std::string& text)
{
    Choose({field});
    cGameScope::Type(text.c_str());
    cGameScope::Key(KEY_ENTER);
}

inline void Step(const cLabel& label, int32_t steps)
{
    ASSERT_NO_FATAL_FAILURE(GoToRow(label));
    for (int32_t i = 0; i < std::abs(steps); ++i)
        cGameScope::Key(steps < 0 ? KEY_LEFT : KEY_RIGHT);
}

// A box that waits takes the key that follows the one that opened it.
inline void ChooseAndAnswer(const cLabel& label, uint16_t answer)
{
    ASSERT_NO_FATAL_FAILURE(GoToRow(label));
    PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    cGameScope::Key(answer);
}

// What the box says that this row opens. Escape closes it.
inline std::string QuestionAt(const cLabel& label)
{
    static std::string logged;
    logged.clear();
    _ExecBase.debugLevel = 2;
    SetPrintfPipe([](const char* line) { logged += line; });
    ChooseAndAnswer(label, KEY_ESCAPE);
    SetPrintfPipe(nullptr);
    return logged;
}

// And then looks at them for half a second.
inline bool DriveToTheResults(uint32_t framesThere = 30)
{
    cGameScope::TakeTheWheel();
    const bool isThere = cGameScope::DriveUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }, 400);
    cGameScope::Pass(framesThere);
    return isThere;
}
