// The home page, and the small pages that only it leads to.
#include "exec/exec.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
static void Quit()
{
    if (!MayQuit())
        return;
    const bool hasEndScreen = !HasSwitch(SWITCH_NO_END_SCREEN);
    if (hasEndScreen)
        _GameBase.players.options |= OPTION_SPLASH_SCREENS;     // which the core asks about all of them
    Game_RequestExit(hasEndScreen, true);
}

// The picture of the title leads to the credits.
static void DrawHomePage(const cMenuPage& page, const std::vector<T_ZELL_ICON>& icons)
{
    const T_RPOS banner = GetGadgetRect(PLACE_BANNER);
    DrawPicture("MainTitle", banner);
    if (Spot(banner, [] { OpenMenuPage(ID_CREDITS); }))
        Game_FillRect(AreaAt(banner.x, banner.y + banner.h - Game_Scaled(6), banner.w, Game_Scaled(6)), Game_Colour(INK_ACCENT));

    for (size_t row = 0; row < std::min(icons.size(), page.Rows().size()); ++row)
    {
        const T_RPOS& place = page.Rows()[row].Place();
        const T_RPOS  end   = AreaAt(place.x + place.w - place.h - Game_RowMargin() / 2, place.y, place.h, place.h);
        Zell->icons.Draw(icons[row], Inset(end, end.h / 6, end.h / 6));
    }
}

static void CreateHomePage(cMenuPage& page)
{
    constexpr uint32_t FIRST_FRAMES = 5;        // in which the session's other windows open, and each takes the keys

    BeginPage(page, "");
    Game_ResetAttractTimer();       // another page or a race was no waiting
    page.Link(PAGE_RACE, ID_GAME).Hint(TEXT_RACE_HINT);
    page.Link(PAGE_NETWORK, ID_NETWORK).Hint(TEXT_NETWORK_HINT);
    page.Button(Say(SAY_QUICK_RACE), [] { ZellBeginRace(true); }).Hint(Say(SAY_QUICK_RACE_HINT));
    page.Link(PAGE_OPTIONS, ID_OPTIONS).Hint(Say(SAY_OPTIONS_HINT));
    page.Link(TEXT_PLAYERS, ID_PLAYERS).Hint(Say(SAY_PLAYERS_HINT));
    page.Link(Say(SAY_BEST_TIMES), ID_BEST_TIMES).Hint(Say(SAY_BEST_TIMES_HINT));
    page.Link(Say(SAY_LANGUAGE), ID_LANGUAGES).Hint(Say(SAY_LANGUAGE_HINT));
    page.Link(PAGE_EXPORT, PAGE_EXPORT).Hint(TEXT_EXPORT_HINT);
    page.Button(GAME_TEXT_QUIT, Quit).Hint(Say(SAY_QUIT_HINT));
    Above(page, [&page]
    {
        DrawHomePage(page, {ICON_RACE, ICON_NETWORK, ICON_QUICK_RACE, ICON_OPTIONS, ICON_PLAYERS, ICON_BEST_TIMES, ICON_LANGUAGE,
                            ICON_TOOLS, ICON_QUIT});
    });
    page.EachFrame([&page]
    {
        if (uint32_t& frames = page.State<uint32_t>(); frames < FIRST_FRAMES && ++frames)
            Game_ActivateMenu();
        if (Zell->lobby.GetStage() == cLobby::Stage::Setup)
            Game_ResetAttractTimer();       // a demonstration would end the session
        Game_AttractIdle(page.Window());
    });
}

const T_MENU_PAGE Home = {.title = OWN_TITLE, .id = ID_HOME, .create = CreateHomePage, .flags = PAGE_NO_WAY_BACK | PAGE_LARGE_ROWS};

// Also the way back from every race.
void ZellHomePage()
{
    _OnlineBase.returnsToList = false;
    Zell->lobby.Leave();
    ForgetCars();
    Zell->pages.pauseTab = 0;
    if (std::exchange(Zell->hasRaced, false))
        FadeOut();
    FadeIn();
    ApplySwitches();
    ApplyVolumes();
    OpenMenuPage(ID_HOME);
}

// --- The game's own tools, in Zell's look

static void CreateToolsPage(cMenuPage& page)
{
    BeginPage(page, PAGE_EXPORT);
    ExportPage.create(page);
}

const T_MENU_PAGE Tools = {.title = OWN_TITLE, .id = PAGE_EXPORT, .create = CreateToolsPage, .message = ExportPage.message,
                           .flags = ExportPage.flags};
}
