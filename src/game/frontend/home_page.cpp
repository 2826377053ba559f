// The home page, and the question before the game ends.
#include <utility>

#include "game/frontend/pages.h"
#include "game/game_options.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "intuition/dialog/message_box.h"
#include "intuition/window/window.h"

constexpr uint32_t QUIT_QUESTION = 1;

void Game_AskToQuit(bool always)
{
    if (always || Game_HasOption(OPTION_CONFIRM_QUIT))
        Game_NewMsgBox(Game_CurrentPage(), Game_Text(GAME_TEXT_QUIT), Game_Text(GAME_TEXT_REALLY_QUIT), BOX_YES_NO, QUIT_QUESTION);
    else
        Game_RequestExit(true, true);
}

static uint32_t HomeMessage(t_Window*, uint32_t item, uint32_t message, void*)
{
    if (message != ACT_REQUESTER_OK || item != QUIT_QUESTION)
        return 0;
    Game_RequestExit(true, true);
    return 1;
}

static void TellOfUnreadableFile()
{
    STRING& file = _GameBase.players.unreadableFile;
    if (!file.text)
        return;
    const std::string text = std::string(Game_Text(TEXT_FILE_KEPT)) + "\n" + file.text;
    FreeString(&file);
    Game_NewMsgBox(nullptr, Game_Text(GAME_TEXT_ERROR), text.c_str(), BOX_OK, 0);
}

static std::string HomeSubtitle()
{
    const std::string battery = Game_BatteryText();
    return Game_FormatText(TEXT_DRIVING_AS, Game_LocalPlayer()->name) + (battery.empty() ? "" : "  –  " + battery);
}

// The session's other windows open after the game, and each takes the keys.
static void Game_HPRefresh(cMenuPage& page)
{
    constexpr uint32_t FIRST_FRAMES = 5;
    if (uint32_t& frames = page.State<uint32_t>(); frames < FIRST_FRAMES)
    {
        ++frames;
        Game_ActivateMenu();
    }
    TellOfUnreadableFile();
    page.Subtitle(HomeSubtitle());
    Game_AttractIdle(page.Window());
}

static void CreateHomePage(cMenuPage& page)
{
    Game_ResetAttractTimer();       // a player who was in a race or on another page has not been waiting here
    ShowBrightness();               // or is another player now
    page.Link(PAGE_RACE, PAGE_RACE).Hint(TEXT_RACE_HINT);
    page.Button(PAGE_NETWORK, Game_OpenNetworkPage).Hint(TEXT_NETWORK_HINT);
    page.Link(PAGE_REPLAYS, PAGE_REPLAYS).Hint(TEXT_REPLAYS_HINT);
    page.Link(PAGE_RECORDS, PAGE_RECORDS).Hint(TEXT_RECORDS_HINT);
    page.Link(PAGE_PLAYER, PAGE_PLAYER).Hint(TEXT_PLAYER_HINT);
    page.Link(PAGE_OPTIONS, PAGE_OPTIONS).Hint(TEXT_OPTIONS_HINT);
    page.EachFrame([&page] { Game_HPRefresh(page); });
    if (GameOptions.interfaceStyle != 0)
        return;
    page.Link(PAGE_EXPORT, PAGE_EXPORT).Hint(TEXT_EXPORT_HINT);
    page.Button(GAME_TEXT_QUIT, [] { Game_AskToQuit(false); });
    page.OnBack([] { Game_AskToQuit(true); });
}

const T_MENU_PAGE HomePage = {.title = PAGE_HOME, .id = PAGE_HOME, .create = CreateHomePage, .message = HomeMessage,
                              .flags = PAGE_NO_WAY_BACK | PAGE_LARGE_ROWS};

void Game_OpenHomePage()
{
    OpenMenuPage(PAGE_HOME);
    if (std::exchange(_OnlineBase.returnsToList, false))
        Game_OpenNetworkPage();
    if (cMenuPage* page = cMenuPage::Of(Game_CurrentPage()))
        page->GiveTimeToRead();     // a slow machine still shows the race, and the key that left it is pressed again
}
