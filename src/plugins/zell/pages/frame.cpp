// Titles, tabs and the rows that several pages have.
#include "exec/Platform/time.h"
#include "intuition/window/window.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
// Builds the frame that the pages share: the design, the title, the strip of tabs with the player
// buttons, and the common rows. BeginPage, which ShowTabs calls too, hangs a handler over the
// panel; its drawing reads the window's decoration, and its command side tests mouse presses
// against the spots gathered while drawing. Each build starts the decoration afresh, so tabs, the
// player selection and what Above adds must be set after BeginPage. Turning to a tab runs the old
// one's leave function, stores the new index and rebuilds the page.
void UseDesign(const char* design)
{
    // The exchange hands back the design used so far, so the core hears of a change only, though
    // BeginPage comes here at every build.
    if (std::exchange(Zell->pages.design, design) != design)
        Game_SetInterfaceDesign(design);
}

// --- The title

static void ZellTitleOverlay()
{
    constexpr int32_t  MARGIN = 16;     // pixels
    const T_TEXT_STYLE style  = {Game_Font(FONT_CAPTION), 0xC0FFFFFF, TEXT_AT_RIGHT, true};
    T_RPOS             area   = Inset(Game_InterfaceArea(), MARGIN, 0);
    char               date[128];
    TakeTop(&area, GetGadgetRect(PLACE_TABS).h + MARGIN / 2);
    Game_DrawText(TakeTop(&area, Game_RowHeight() / 2), "version 0.91", style);
    Game_DrawText(TakeTop(&area, Game_RowHeight() / 2), DateUnit(&EditedPlayer()->date, date, false), style);
}

// --- The strip of tabs, and at its end the players

static cMenuPage& ShownPage()
{
    return *cMenuPage::Of(Game_CurrentPage());
}

static int32_t& ShownTab()
{
    // The pause has an index of its own, so a new page that resets the menu's tab doesn't touch
    // it.
    return Game_IsLevelLoaded() ? Zell->pages.pauseTab : Zell->pages.tab;
}

static void LeaveTab(cMenuPage& page)
{
    // Cleared before it is called, so a tab is left once even if the page closes right afterwards.
    if (const auto leave = std::exchange(Zell->pages.leaveTab, nullptr))
        leave(page);
}

static void TurnToTab(cMenuPage& page, int32_t tab)
{
    // Must come before the rebuild, in which ShowTabs overwrites the leave function with that of
    // the new tab.
    LeaveTab(page);
    ShownTab() = tab;
    page.Rebuild();
}

static void DrawTab(const T_TAB_LABEL& label, const T_RPOS& tab, int32_t index)
{
    constexpr float ICON_SIZE = 36;

    const bool isOpen = index == ShownTab();
    const bool isLit  = Spot(tab, [index] { TurnToTab(ShownPage(), index); });
    Game_FillRect(tab, Game_Colour(isOpen ? INK_OPEN_TAB : INK_TAB));
    if (isLit && !isOpen)
        Game_FillRect(tab, Game_Colour(INK_ROW));

    T_RPOS inner = Inset(tab, Game_RowMargin() / 2, 0);
    if (label.icon != ICON_NONE)
        Zell->icons.Draw(label.icon, TakeLeft(&inner, Game_Scaled(ICON_SIZE), 8));
    Game_DrawText(inner, label.title.c_str(), {Game_Font(FONT_CAPTION), Game_Colour(isOpen ? INK_OPEN_TAB_TEXT : INK_TAB_TEXT)});
}

static void ZellPlayerButtonDisplay(T_RPOS place, uint32_t slot)
{
    constexpr uint32_t GREEN = 0xFF50E060, PALE = 0xFFB0FFC0, DIM = 0xFFA0A8A0;

    const bool isEdited = slot == Zell->pages.slot;
    const bool isLit    = Spot(place, [slot]
    {
        // The rows hold on to the player they were built for, hence the rebuild.
        Zell->pages.slot = slot;
        ShownPage().Rebuild();
    });
    Zell->icons.Draw(ICON_PLAYER, isEdited ? place : Inset(place, place.w / 10, place.h / 10), isEdited ? GREEN : isLit ? PALE : DIM);
}

static void DrawStrip(const T_DECORATION& page)
{
    constexpr float WIDEST_TAB = 208, GAP = 4;

    T_RPOS     strip   = GetGadgetRect(PLACE_TABS);
    const auto players = static_cast<int32_t>(page.selectsPlayer ? _GameBase.players.activeCount : 0);
    if (page.title.empty())
        return;
    Game_FillRect(strip, Game_Colour(INK_TAB));
    // Squares as high as the strip, set against its right end. In a strip 1000 wide and 40 high
    // with a margin of 10, two players stand at 910 and 950.
    for (int32_t slot = 0; slot < players; ++slot)
        ZellPlayerButtonDisplay(AreaAt(strip.x + strip.w - (players - slot) * strip.h - Game_RowMargin(), strip.y, strip.h, strip.h),
                                static_cast<uint32_t>(slot));
    int32_t index = 0;
    for (const T_TAB_LABEL& tab : page.tabs)
        DrawTab(tab, TakeLeft(&strip, Game_Scaled(WIDEST_TAB), GAP), index++);
}

// --- What lies over the frame's panel

static void DrawTitle(t_Handler* part)
{
    T_DECORATION& page = Zell->pages.decorations[WindowOf(part)];
    T_RPOS        head = Inset(GetGadgetRect(RECT_TITLE), Game_RowMargin(), 0);
    Game_DrawText(TakeTop(&head, head.h * 7 / 10), page.title.c_str(), {Game_Font(FONT_TITLE), Game_Colour(INK_TEXT)});

    // Drawing the strip and the page's own part fills the spots again; without the clearing they
    // would pile up with every frame.
    page.spots.clear();
    DrawStrip(page);
    if (!Game_IsLevelLoaded())
        ZellTitleOverlay();
    if (page.above)
        page.above();
    // Last, so that the fade covers all that is drawn above.
    DrawFade();
}

static uintptr_t TitleCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    // The entry goes with the handler, so a later window can't inherit its tabs or drawings.
    if (command == HANDLER_KILL)
        Zell->pages.decorations.erase(WindowOf(part));
    if (command != COMMAND_MOUSE)
        return 0;
    // The value is a mouse message for this command only, so the check above has to stay in front.
    const auto& mouse = *reinterpret_cast<const T_MOUSE_MSG*>(args->value);
    return mouse.action == ACT_LMOUSE_DOWN && PressSpot(mouse.x, mouse.y);
}

void BeginPage(cMenuPage& page, cLabel title)
{
    constexpr int16_t OVER_THE_PANEL = 7;

    UseDesign(Game_IsLevelLoaded() ? RACE_DESIGN : MENU_DESIGN);
    // A rebuild keeps the window and its handler; adding another each time would draw the title
    // repeatedly.
    if (page.IsNew())
        NewHandler(&page.Window()->parts, TitleCommand, DrawTitle, "Zell title", OVER_THE_PANEL, sizeof(t_Handler), page.Window());
    T_DECORATION& decoration = Zell->pages.decorations[page.Window()];
    decoration = {.title = std::move(title), .spots = std::move(decoration.spots)};     // a click may come before the next frame
    page.Behind(DrawMenuGround);
}

void Above(cMenuPage& page, std::function<void()> draw)
{
    Zell->pages.decorations[page.Window()].above = std::move(draw);
}

// --- Tabs

// The pause comes back with the tab that it was left on.
void ShowTabs(cMenuPage& page, cLabel title, const std::vector<T_TAB>& tabs)
{
    if (page.IsNew())
        Zell->pages.tab = 0;
    BeginPage(page, std::move(title));
    int32_t& shown = ShownTab();
    // The index may come from a page with more tabs: 3 becomes 1 where there are two. It is
    // corrected in the stored value too, and there must be at least one tab.
    shown          = std::min(shown, static_cast<int32_t>(tabs.size()) - 1);

    std::vector<cLabel> titles;
    for (const T_TAB& tab : tabs)
    {
        titles.push_back(tab.title);
        Zell->pages.decorations[page.Window()].tabs.push_back({tab.title, tab.icon});
    }
    const T_TAB& open = tabs[static_cast<size_t>(shown)];
    page.Subtitle(open.title);
    if (tabs.size() > 1)
        page.Choice(Say(SAY_TAB), titles, shown, [&page](int32_t tab) { TurnToTab(page, tab); }).Hint(Say(SAY_TAB_HINT));
    Zell->pages.leaveTab = open.leave;
    open.build(page);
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
    // The slot chosen earlier may be empty by now; the first player's settings are edited then.
    return player ? player : Game_LocalPlayer();
}

void AddPlayerSelector(cMenuPage& page)
{
    std::vector<cLabel> names;
    for (const T_PLAYER* player : std::span(_GameBase.players.active, _GameBase.players.activeCount))
        names.push_back(player->name);
    // This also brings the player buttons into the strip, which a page without this call doesn't
    // show.
    Zell->pages.decorations[page.Window()].selectsPlayer = names.size() > 1;
    if (names.size() > 1)
        page.Choice(TEXT_DRIVER, names, static_cast<int32_t>(Zell->pages.slot),
                    [](int32_t slot) { Zell->pages.slot = static_cast<uint32_t>(slot); });
}

static std::function<void(int32_t)> Setter(T_CHOICE choice)
{
    // The player is looked up when the value changes, not when the row is built.
    return [choice](int32_t value) { ChoicesOf(Game_LocalPlayer())[choice] = value; };
}

cPageRow& AddSlider(cMenuPage& page, cLabel label, T_CHOICE choice, t_GadgetDisplay show, int32_t step)
{
    const T_RANGE& range = CHOICE_RANGES[choice];
    return page.Amount(std::move(label), ChoicesOf(Game_LocalPlayer())[choice], {range.least, range.most, step}, show, Setter(choice));
}

cPageRow& AddPick(cMenuPage& page, cLabel label, T_CHOICE choice, const std::vector<cLabel>& names)
{
    // The index of a name is stored as the value itself, so names must stand in the order of the
    // choice's values, from 0.
    return page.Choice(std::move(label), names, ChoicesOf(Game_LocalPlayer())[choice], Setter(choice));
}
}
