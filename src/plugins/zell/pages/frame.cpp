// Titles, tabs and the rows that several pages have.
#include <cstdio>

#include "exec/Platform/time.h"
#include "intuition/window/window.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
void UseDesign(const char* design)
{
    if (std::exchange(Zell->pages.design, design) != design)
        Game_SetInterfaceDesign(design);
}

// --- The title

static void ZellTitleOverlay()
{
    constexpr int32_t  MARGIN = 16;     // pixels
    const T_TEXT_STYLE style  = {Game_Font(FONT_CAPTION), 0xC0FFFFFF, TEXT_AT_RIGHT, true};
    T_RPOS             area   = Inset(Game_InterfaceArea(), MARGIN, MARGIN / 2);
    char               date[128];
    Game_DrawText(TakeTop(&area, Game_RowHeight() / 2), "version 0.91", style);
    Game_DrawText(TakeTop(&area, Game_RowHeight() / 2), DateUnit(&EditedPlayer()->date, date, false), style);
}

namespace
{
struct T_TITLE_PART : t_Handler
{
    char text[128];
};
}

static void DrawTitle(t_Handler* part)
{
    const char* title = static_cast<T_TITLE_PART*>(part)->text;
    T_RPOS      head  = Inset(GetGadgetRect(RECT_TITLE), Game_RowMargin(), 0);
    Game_DrawText(TakeTop(&head, head.h * 7 / 10), title, {Game_Font(FONT_TITLE), Game_Colour(INK_TEXT)});
    if (!Game_IsLevelLoaded())
        ZellTitleOverlay();
}

void BeginPage(cMenuPage& page, cLabel title)
{
    constexpr char    NAME[]         = "Zell title";
    constexpr int16_t OVER_THE_PANEL = 7;

    UseDesign(Game_IsLevelLoaded() ? RACE_DESIGN : MENU_DESIGN);
    t_List* parts = &page.Window()->parts;
    t_Node* part  = page.IsNew() ? NewHandler(parts, nullptr, DrawTitle, NAME, OVER_THE_PANEL, sizeof(T_TITLE_PART))
                                 : FindNode(parts->head, NAME);
    if (auto* shown = static_cast<T_TITLE_PART*>(part))
        snprintf(shown->text, sizeof(shown->text), "%s", title.c_str());
}

// --- Tabs

static void LeaveTab(cMenuPage& page)
{
    if (const auto leave = std::exchange(Zell->pages.leaveTab, nullptr))
        leave(page);
}

// The pause comes back with the tab that it was left on.
void ShowTabs(cMenuPage& page, cLabel title, const std::vector<T_TAB>& tabs)
{
    T_PAGE_STATE& state = Zell->pages;
    int32_t&      shown = Game_IsLevelLoaded() ? state.pauseTab : state.tab;
    if (page.IsNew())
        state.tab = 0;
    shown = std::min(shown, static_cast<int32_t>(tabs.size()) - 1);
    BeginPage(page, std::move(title));

    std::vector<cLabel> titles;
    std::string         overview;
    for (const T_TAB& tab : tabs)
    {
        titles.push_back(tab.title);
        overview += (overview.empty() ? "" : "  •  ") + tab.title;
    }
    page.Subtitle(overview);
    if (tabs.size() > 1)
        page.Choice(Say(SAY_TAB), titles, shown, [&page, &shown](int32_t tab)
        {
            LeaveTab(page);
            shown = tab;
        });
    state.leaveTab = tabs[static_cast<size_t>(shown)].leave;
    tabs[static_cast<size_t>(shown)].build(page);
}

uint32_t TabsMessage(t_Window* window, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        LeaveTab(*cMenuPage::Of(window));
    return 0;
}

// --- Rows

T_PLAYER* EditedPlayer()
{
    T_PLAYER* player = _GameBase.players.active[Zell->pages.slot];
    return player ? player : Game_LocalPlayer();
}

void AddPlayerSelector(cMenuPage& page)
{
    std::vector<cLabel> names;
    for (const T_PLAYER* player : std::span(_GameBase.players.active, _GameBase.players.activeCount))
        names.push_back(player->name);
    if (names.size() > 1)
        page.Choice(TEXT_DRIVER, names, static_cast<int32_t>(Zell->pages.slot),
                    [](int32_t slot) { Zell->pages.slot = static_cast<uint32_t>(slot); });
}

static std::function<void(int32_t)> Setter(T_CHOICE choice)
{
    return [choice](int32_t value) { ChoicesOf(Game_LocalPlayer())[choice] = value; };
}

cPageRow& AddSlider(cMenuPage& page, cLabel label, T_CHOICE choice, t_GadgetDisplay show, int32_t step)
{
    const T_RANGE& range = CHOICE_RANGES[choice];
    return page.Amount(std::move(label), ChoicesOf(Game_LocalPlayer())[choice], {range.least, range.most, step}, show, Setter(choice));
}

cPageRow& AddPick(cMenuPage& page, cLabel label, T_CHOICE choice, const std::vector<cLabel>& names)
{
    return page.Choice(std::move(label), names, ChoicesOf(Game_LocalPlayer())[choice], Setter(choice));
}
}
