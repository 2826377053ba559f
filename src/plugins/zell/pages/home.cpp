// The home page, and the languages.
#include "exec/exec.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
static void Quit()
{
    if (MayQuit())
        Game_RequestExit(!HasSwitch(SWITCH_NO_END_SCREEN), true);
}

static void CreateHomePage(cMenuPage& page)
{
    constexpr uint32_t FIRST_FRAMES = 5;        // in which the session's other windows open, and each takes the keys

    BeginPage(page, TITLE);
    page.Subtitle(Game_FormatText(TEXT_DRIVING_AS, Game_LocalPlayer()->name));
    page.Link(PAGE_RACE, ID_GAME).Hint(TEXT_RACE_HINT);
    page.Link(PAGE_NETWORK, ID_NETWORK).Hint(TEXT_NETWORK_HINT);
    page.Button(Say(SAY_QUICK_RACE), [] { ZellBeginRace(true); }).Hint(Say(SAY_QUICK_RACE_HINT));
    page.Link(PAGE_OPTIONS, ID_OPTIONS).Hint(TEXT_OPTIONS_HINT);
    page.Link(TEXT_PLAYERS, ID_PLAYERS);
    page.Link("Best times", ID_BEST_TIMES);
    page.Link(Say(SAY_LANGUAGE), ID_LANGUAGES).Hint(Say(SAY_LANGUAGE_HINT));
    page.Link(PAGE_EXPORT, PAGE_EXPORT).Hint(TEXT_EXPORT_HINT);
    page.Button(GAME_TEXT_QUIT, Quit);
    page.EachFrame([&page]
    {
        if (uint32_t& frames = page.State<uint32_t>(); frames < FIRST_FRAMES && ++frames)
            Game_ActivateMenu();
        Game_AttractIdle(page.Window());
    });
}

const T_MENU_PAGE Home = {.title = OWN_TITLE, .id = ID_HOME, .create = CreateHomePage, .flags = PAGE_NO_WAY_BACK | PAGE_LARGE_ROWS};

// Also the way back from every race.
void ZellHomePage()
{
    GameOptions               = Zell->commandLine;
    _OnlineBase.returnsToList = false;
    Zell->lobby.Leave();
    Zell->tuner.ForgetCars();
    Zell->pages.pauseTab = 0;
    OpenMenuPage(ID_HOME);
}

// --- Languages

static void ReloadTexts(T_MTEXT* texts, const char* script)
{
    FreeMText(texts);
    InitMText(texts);
    InstallMTextByName(texts, script, "Common");
}

static void SpeakLanguage(uint8_t language)
{
    SetCurrentLanguage(language);
    Zell->texts = cTexts("Zell");
    ReloadTexts(&_GameBase.menu.texts, "Game");
    ReloadTexts(&_GameBase.system.countries, "Countries");
    Game_InstallControllerText();
}

static void ZellLanguagePage(cMenuPage& page)
{
    constexpr uint8_t SUPPORTED = 2;

    BeginPage(page, Say(SAY_LANGUAGE));
    uint8_t index = 0;
    for (const t_Node* language : NodesOf<t_Node>(_ExecBase.languages))
    {
        page.Button(index < SUPPORTED ? language->name : Formatted("%s (Not supported)", language->name), [index] { SpeakLanguage(index); })
            .Enable(index < SUPPORTED).Prefer(index == _ExecBase.language);
        ++index;
    }
}

const T_MENU_PAGE Languages = {.title = OWN_TITLE, .id = ID_LANGUAGES, .create = ZellLanguagePage};
}
