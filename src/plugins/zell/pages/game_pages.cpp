// Preparing a race: its rules, the truck, the level and the truck's settings.
#include <algorithm>

#include "game/menu/display_gadget.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_set.h"
#include "host/threads/clock.h"
#include "intuition/window/window.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
// --- The rules

static void ZellLapsText(t_Window*, t_gadget* gadget)
{
    const int32_t laps = Game_GetSliderValue(gadget);
    // The text made from a number lives only until this call is over.
    Game_PrintGadgetText(gadget, laps == 0 ? Say(SAY_FREE_RUN) : std::to_string(laps).c_str());
}

static void ZellPercentText(t_Window*, t_gadget* gadget)
{
    // Whole percents, rounded down: if the most were 8, a skill of 3 would show as 37%.
    Game_PrintGadgetText(gadget, Formatted("%d%%", Game_GetSliderValue(gadget) * 100 / CHOICE_RANGES[CHOICE_SKILL].most).c_str());
}

static void AddCategory(cMenuPage& page, T_PLAYER* player)
{
    AddCategoryChoice(page, TEXT_CATEGORY, player->categoryId, [player](uint32_t id)
    {
        Game_SelectPlayerCategory(player, id, true);
        SetLocalPlayers(player->localPlayers);
    });
}

void AddRaceRules(cMenuPage& page)
{
    T_PLAYER*     player = Game_LocalPlayer();
    // The mode decides which rows follow: alone there is the ghost, otherwise the opponents and
    // their skill.
    const int32_t mode   = ChoicesOf(player)[CHOICE_MODE];
    AddSlider(page, TEXT_LAPS, CHOICE_LAPS, ZellLapsText).Hint(Say(SAY_LAPS_HINT));
    AddCategory(page, player);
    AddPick(page, TEXT_MODE, CHOICE_MODE, {Say(SAY_ALONE), Say(SAY_RACE), Say(SAY_CHASE)}).Hint(Say(SAY_MODE_HINT));
    AddPick(page, Say(SAY_PLAY_MODE), CHOICE_PLAY_MODE, {"Pure", "Sweet"}).Hint(Say(SAY_PLAY_MODE_HINT));
    if (mode == MODE_ALONE)
    {
        // The row stays in place but can't be used in a category without a time trial.
        AddPick(page, Say(SAY_GHOST), CHOICE_GHOST, {GAME_TEXT_OFF, GAME_TEXT_ON}).Hint(Say(SAY_GHOST_HINT))
            .Enable(Game_CategoryHasMode(_GameBase.system.script.category, GAME_MODE_TIME_TRIAL));
        return;
    }
    // Traffic and opponents are one choice under two names, so the number is kept when the mode
    // changes between race and chase.
    AddSlider(page, mode == MODE_CHASE ? cLabel(Say(SAY_TRAFFIC)) : cLabel(TEXT_OPPONENTS), CHOICE_OPPONENTS)
        .Hint(Say(SAY_OPPONENTS_HINT));
    AddSlider(page, Say(SAY_SKILL), CHOICE_SKILL, ZellPercentText).Hint(Say(SAY_SKILL_HINT));
}

// The button blinks while its row is chosen.
static void ZellGoButtonDisplay(const cMenuPage& page, void (*start)())
{
    constexpr uint32_t PHASE = 650;     // milliseconds

    const T_RPOS    place    = GetGadgetRect(PLACE_START);
    const cPageRow* chosen   = page.ChosenRow();
    const bool      isPhase  = GetHostMilliseconds() / PHASE % 2 == 0;
    // Spot has to stand first: it makes the picture clickable, and behind the other condition it
    // would be skipped in every lit phase. Of each 1300 milliseconds the chosen row lights the
    // first 650.
    const bool      isLit    = Spot(place, start) || (chosen && chosen->Label() == Game_Text(TEXT_START) && isPhase);
    Zell->icons.Draw(isLit ? ICON_START_LIT : ICON_START, place);
}

cPageRow& AddStartButton(cMenuPage& page, void (*start)())
{
    // The picture and the row call the same function. The row's label must stay TEXT_START, by
    // which the blinking finds it.
    Above(page, [&page, start] { ZellGoButtonDisplay(page, start); });
    return page.Button(TEXT_START, start).Hint(Say(SAY_START_HINT));
}

static void ZellSetupPage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    // May change the level, so it comes before the name is read for the card below.
    Game_ValidatePlayerLevel(player);
    AddStartButton(page, [] { ZellBeginRace(false); });
    page.Amount(TEXT_PLAYERS, player->localPlayers, {1, LOCAL_SLOTS}, Game_ShowNumber,
                [](int32_t count) { SetLocalPlayers(static_cast<uint32_t>(count)); }).Hint(TEXT_PLAYERS_HINT);
    AddRaceRules(page);

    // Names are copied for the drawing, which outlives this function, while choosing a level or
    // truck can replace the player's own strings.
    const std::string           level   = TextOf(player->categoryConfig->event);
    const std::vector<T_FIGURE> figures = {{PAGE_TRUCK, TextOf(player->categoryConfig->car)},
                                           {TEXT_SKIN, player->objConfig ? TextOf(player->objConfig->skin) : ""}};
    page.Side([level, figures](const T_RPOS& area) { DrawFigures(DrawLevelCard(area, level, level), figures); });
}

// --- The truck

static void ShowTruck(cMenuPage& page, const T_PLAYER* player)
{
    constexpr uint32_t ITEM     = 1;
    constexpr float    DISTANCE = 2.75f;        // radii of the truck

    // The part of the window to the right of the ground's panel, in the coordinates of its user
    // area: 1280 wide with a panel of 480 gives 800, from 480 on.
    const auto place = [window = page.Window()]
    {
        const T_RPOS panel = GetGadgetRect(PLACE_GROUND);
        return AreaAt(panel.w, panel.y - window->user.y, window->user.w - panel.w, panel.h);
    };
    ApplyTitleVehicleChoice();
    t_List*       trucks = &_GameBase.menu.titleVehicles;
    const t_Node* own    = FindNode(trucks->head, TextOf(player->categoryConfig->car));
    // A rebuild finds the gadget of the build before by its item code and uses it again. A new one
    // is made only if the truck is in the list.
    t_gadget*     stage  = FindGadgetByItemCode(page.Window(), ITEM);
    if (own && !stage)
        stage = Game_New3DDisplayGadget(page.Window(), place(), trucks, DISTANCE, 0, DISPLAY_TITLE_VEHICLES | DISPLAY_ORBIT, ITEM);
    if (!own || !stage)
        return;

    // The index is set first, since the shown vehicle is then asked of the stage. The model is
    // loaded before the skin, which is put on it.
    DisplayOf(stage)->index    = static_cast<uint32_t>(GetNodePosition(trucks, own));
    DisplayOf(stage)->autoTilt = true;
    T_TITLE_VEHICLE* title        = Game_ShownTitleVehicle(stage);
    Game_LoadTitleVehicleModel(title);
    Game_ApplyPlayerSkinToTitleModel(title, player);
    // This takes the place of the drawing set by BeginPage, so it has to draw the ground itself.
    // The gadget's place is worked out anew each time and follows a change of the window.
    page.Behind([stage, place]
    {
        DrawMenuGround();
        stage->base = stage->rect = place();
    });
}

void ZellCarChooser(cMenuPage& page)
{
    T_PLAYER*   player = EditedPlayer();
    const char* car    = TextOf(player->categoryConfig->car);
    AddPlayerSelector(page);
    AddNodeChoice(page, PAGE_TRUCK, NodesIn(_GameBase.system.script.category->cars), car,
                  [player](const char* name) { GiveTruck(player, name); }).Hint(Say(SAY_CAR_HINT));
    // A skin can be picked only if the truck has a set of them and the player has the
    // configuration that stores it.
    if (const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(car); skins && player->objConfig)
        AddNodeChoice(page, TEXT_SKIN, NodesIn(skins->entries), TextOf(player->objConfig->skin),
                      [player](const char* name) { Game_SetPlayerSkinByName(player, name); }).Hint(Say(SAY_SKIN_HINT));
    ShowTruck(page, player);
}

void ZellClearChooser(cMenuPage& page)
{
    // The drawing holds a pointer to the 3D gadget, so it must go before the gadget does.
    page.Behind(nullptr);
    Game_Remove3DDisplayGadget(page.Window());
}

// --- The level

static const t_List& Levels()
{
    return _GameBase.system.script.category->levels;
}

static void ShowLevelName(t_Window*, t_gadget* gadget)
{
    Game_PrintGadgetText(gadget, StepListEntries(&Levels(), static_cast<uint32_t>(Game_GetSliderValue(gadget)))->name);
}

static void ChooseLevel(int32_t index)
{
    AllocString(&Game_LocalPlayer()->categoryConfig->event, StepListEntries(&Levels(), static_cast<uint32_t>(index))->name);
}

// Beside the picture; there is none at either end of the list.
static void DrawArrow(cMenuPage& page, T_ZELL_ICON icon, int32_t index, const T_RPOS& place)
{
    // The neighbours of the first and last level are -1 and the count itself; they get neither a
    // picture nor a spot to click.
    if (index < 0 || index >= static_cast<int32_t>(CountListEntries(&Levels())))
        return;
    const bool isLit = Spot(place, [&page, index]
    {
        ChooseLevel(index);
        // The card and both arrows were built with the old level's name and index, and only a
        // rebuild renews them.
        page.Rebuild();
    });
    Game_FillRect(place, Game_Colour(isLit ? INK_ACCENT : INK_PANEL));
    Zell->icons.Draw(icon, Inset(place, place.w / 8, place.w / 8), Game_Colour(INK_TEXT));
}

static void ZellLevelTitleDraw(cMenuPage& page, int32_t index)
{
    constexpr float ARROW = 84;

    const T_RPOS  side = GetGadgetRect(RECT_SIDE);
    // 9/32 of the width is half the height of a 16 to 9 picture, so the arrows are centred on one
    // at the top of the side. At a width of 640 the middle is at 180, and an arrow of 84 begins at
    // 138.
    const int32_t size = Game_Scaled(ARROW), y = side.y + side.w * 9 / 32 - size / 2;
    DrawArrow(page, ICON_PREVIOUS, index - 1, AreaAt(side.x, y, size, size));
    DrawArrow(page, ICON_NEXT, index + 1, AreaAt(side.x + side.w - size, y, size, size));
}

void ZellLevelChooser(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    // Comes before the level's position is taken, which is the row's starting value.
    Game_ValidatePlayerLevel(player);
    const std::string level = TextOf(player->categoryConfig->event);
    const int32_t     index = GetNodePosition(&Levels(), FindNode(Levels().head, level.c_str()));
    page.Amount(TEXT_TRACK, index, {0, static_cast<int32_t>(CountListEntries(&Levels())) - 1}, ShowLevelName, ChooseLevel);
    page.Side([level](const T_RPOS& area) { DrawLevelCard(area, level, level); });
    Above(page, [&page, index] { ZellLevelTitleDraw(page, index); });
}

// --- The truck's settings

void ZellCarPage(cMenuPage& page)
{
    constexpr int32_t STEPS = 50;       // from end to end, or a few more

    T_PLAYER*           player = EditedPlayer();
    constexpr T_TEXT    HINTS[] = {SAY_RIDE_HEIGHT_HINT, SAY_BRAKE_BALANCE_HINT, SAY_DAMPERS_HINT, SAY_RATIO_HINT};
    std::vector<cLabel> labels  = {Say(SAY_RIDE_HEIGHT), Say(SAY_BRAKE_BALANCE), Say(SAY_DAMPERS), Say(SAY_GLOBAL_RATIO)};
    // Four labels are there already, so the first gear's index has to be 4 for the names to begin
    // with gear 1.
    while (labels.size() < TUNES)
        labels.push_back(Zell->texts.With(SAY_GEAR, std::to_string(labels.size() - TUNE_FIRST_GEAR + 1)));

    AddPlayerSelector(page);
    for (uint32_t slider = 0; slider < TUNES; ++slider)
    {
        // The step is a whole number: from 0 to 120 it is 2, which makes 60 steps. A most below 50
        // would make it 0.
        const T_AMOUNT_RANGE range = {TUNE_RANGES[slider].least, TUNE_RANGES[slider].most, TUNE_RANGES[slider].most / STEPS};
        page.Amount(labels[slider], TuningOf(player)[slider], range, Game_ShowNumber, [player, slider](int32_t value)
        {
            TuningOf(player)[slider] = value;
            // Storing the value isn't enough; TuneCar has to follow each change, the reset
            // included.
            TuneCar(player);
        }).Hint(Say(HINTS[std::min<size_t>(slider, std::size(HINTS) - 1)]));
    }
    page.Button(Say(SAY_RESET), [player]
    {
        TuningOf(player) = {};
        TuneCar(player);
    });
}

static void ZellGamePage(cMenuPage& page)
{
    // Leaving the lobby clears its host and racers, so RaceRules goes back to the player's own
    // choices.
    Zell->lobby.Leave();
    page.CountPlayersIn(TEXT_PLAYERS);
    // The truck's tab alone has something to clear up when it is left, its 3D gadget and the
    // drawing that uses it.
    ShowTabs(page, PAGE_RACE, {{Say(SAY_SETUP), ZellSetupPage, nullptr, ICON_OPTIONS},
                               {PAGE_TRUCK, ZellCarChooser, ZellClearChooser, ICON_TRUCK},
                               {TEXT_TRACK, ZellLevelChooser, nullptr, ICON_TRACK},
                               {Say(SAY_CAR_SETTINGS), ZellCarPage, nullptr, ICON_TUNING}});
}

// TabsMessage lets the truck's tab clear up when the page is closed from it, not only when another
// tab is opened.
const T_MENU_PAGE GamePages = {.title = OWN_TITLE, .id = ID_GAME, .create = ZellGamePage, .message = TabsMessage};
}
