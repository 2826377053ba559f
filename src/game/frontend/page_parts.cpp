// What several pages show.
#include <algorithm>

#include "dynamics/device/device.h"
#include "exec/Platform/time.h"
#include "exec/core/utf8.h"
#include "game/frontend/pages.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "picasso/raster/colour.h"

// --- Texts

std::string RaceTimeText(uint32_t milliseconds)
{
    char text[64];
    // Both 0 and everything from NO_TIME_MARKER up mean "no time", so they are sorted out before
    // the number can be formatted as if it were one.
    if (milliseconds == 0 || milliseconds >= NO_TIME_MARKER)
        return "–";
    // The result becomes a std::string before the local buffer goes out of scope.
    return FormatRaceTime(text, sizeof(text), static_cast<int32_t>(milliseconds));
}

// The level's name comes first, then either the stage or the mode. Free run and qualifying return
// early, so neither the mode nor a race count is shown for them.
std::string LevelAndModeText()
{
    const T_SERIES&   series = _GameBase.race.series;
    const std::string level  = std::string(TextOf(_GameBase.level.name)) + "  •  ";
    if (GameLink.stage == STAGE_FREE_RUN || GameLink.stage == STAGE_QUALIFYING)
        return level + Game_Text(GameLink.stage == STAGE_FREE_RUN ? TEXT_FREE_RUN : TEXT_QUALIFYING);

    // The mode is used as an offset from GAME_TEXT_MODE, so the texts of the modes must stand in
    // the order of the enum.
    std::string text = level + Game_Text(GAME_TEXT_MODE + +GameLink.mode);
    // A championship counts its events, the other modes their rounds, and a single round gets no
    // count. Both indices start at 0: an eventIndex of 2 among 5 events is shown as race 3 of 5.
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP)
        text += "  •  " + Game_FormatText(TEXT_RACE_OF, series.eventIndex + 1u, uint32_t{series.events});
    else if (series.rounds > 1)
        text += "  •  " + Game_FormatText(TEXT_RACE_OF, series.round + 1u, uint32_t{series.rounds});
    return text;
}

std::string RulesText(const T_RACE_SETUP& race)
{
    const auto  count = [](cLabel label, uint32_t number) { return label + " " + std::to_string(number); };
    std::string text  = count(TEXT_LAPS, race.laps);
    // In a championship the rounds are left out, as LevelAndModeText also counts events there.
    if (race.rounds > 1 && race.mode != GAME_MODE_CHAMPIONSHIP)
        text += " • " + count(TEXT_ROUNDS, race.rounds);
    if (const uint32_t opponents = Game_OpponentsOf(race))
        text += " • " + count(TEXT_OPPONENTS, opponents);
    // Damage is looked up in the rules for STAGE_RACE, whatever stage is running now, while
    // collisions come straight from the setup's own extras.
    if (Game_RulesOf(race, STAGE_RACE).raceOptions & RACE_DAMAGE)
        text += std::string(" • ") + Game_Text(TEXT_DAMAGE);
    return race.extras & EXTRA_COLLISIONS ? text + " • " + Game_Text(TEXT_COLLISIONS) : text;
}

// Two of one make differ only in the "(2)" at the end, which a long name would push out of its row.
static std::string WithNumberInSight(const std::string& name)
{
    // Up to 20 + 3 = 23 bytes a name stays whole. The sizes are in bytes, not characters, so a
    // name with many accents reaches the limit sooner.
    constexpr size_t MOST_BYTES = 20, NUMBER = 3;       // what the row has room for, and behind it the number
    if (name.size() <= MOST_BYTES + NUMBER || !name.ends_with(')') || name[name.size() - NUMBER] != '(')
        return name;
    // A name of 30 bytes that ends in "(2)" keeps its beginning, up to about byte 20, then gets
    // the ellipsis and its last 3 bytes. Utf8PrevChar picks the cut, so that no character of
    // several bytes is split.
    return name.substr(0, static_cast<size_t>(Utf8PrevChar(name.c_str(), MOST_BYTES))) + "…" + name.substr(name.size() - NUMBER);
}

cLabel DeviceLabel(const char* name)
{
    // Just the label changes here. AddNamedChoice keeps the device's real name beside it and hands
    // that one to Game_SetPlayerDevice.
    if (CompareNoCase(name, "keyboard") == 0)
        return TEXT_KEYBOARD;
    return CompareNoCase(name, "Multiple") == 0 ? cLabel(TEXT_ALL_CONTROLLERS) : cLabel(WithNumberInSight(name));
}

std::string FreePlayerName(uint32_t number)
{
    // Counts up from the given number: with "Player 2" and "Player 3" taken, the result ends in 4.
    // Nothing is reserved, so a caller who wants two names must create the first player before
    // asking again.
    while (!Game_IsPlayerNameFree(Game_FormatText(TEXT_PLAYER_NUMBER, number).c_str(), nullptr))
        ++number;
    return Game_FormatText(TEXT_PLAYER_NUMBER, number);
}

// --- Choices

std::vector<const t_Node*> NodesIn(const t_List& list)
{
    // The vector points at the list's own nodes and copies none, so it must not be used after one
    // of them is deleted.
    std::vector<const t_Node*> nodes;
    for (const t_Node* node : NodesOf<t_Node>(list))
        nodes.push_back(node);
    return nodes;
}

// Fills two lists in step, the nodes' names and the labels made from them by show. The row works
// with positions, and the position chosen leads back to the name, so set gets the name and not
// what is displayed.
static cPageRow& AddNamedChoice(cMenuPage& page, cLabel label, const std::vector<const t_Node*>& nodes, const char* current,
                                cLabel (*show)(const char* name), std::function<void(const char*)> set)
{
    std::vector<std::string> names;
    std::vector<cLabel>      shown;
    // Stays 0 when no node is called current, so the first one is then shown as chosen.
    int32_t                  index = 0;
    for (const t_Node* node : nodes)
    {
        // The size before push_back is the position that this node is about to take, so the
        // comparison must come first.
        if (CompareNoCase(node->name, current) == 0)
            index = static_cast<int32_t>(names.size());
        names.push_back(node->name);
        shown.push_back(show(node->name));
    }
    // The callback holds copies of the names, because it runs long after this function has
    // returned.
    return page.Choice(std::move(label), shown, index, [names, set](int32_t chosen) { set(names[static_cast<size_t>(chosen)].c_str()); });
}

cLabel EventLabel(const char* name)
{
    std::string label;
    for (const char* at = name; *at; ++at)
    {
        // A space goes in just where a capital follows a small letter, so "GPRace" stays as it is.
        // The first test keeps at[-1] inside the text, and the casts are needed because isupper
        // and islower must not get negative values.
        if (at != name && isupper(static_cast<uint8_t>(*at)) && islower(static_cast<uint8_t>(at[-1])))
            label += ' ';
        label += *at;
    }
    return label;
}

cPageRow& AddEventChoice(cMenuPage& page, cLabel label, const std::vector<const t_Node*>& events, const char* current,
                         std::function<void(const char*)> set)
{
    return AddNamedChoice(page, std::move(label), events, current, EventLabel, std::move(set));
}

cPageRow& AddNodeChoice(cMenuPage& page, cLabel label, const std::vector<const t_Node*>& nodes, const char* current,
                        std::function<void(const char*)> set)
{
    // The lambda captures nothing, which lets it be passed as the plain function pointer that show
    // is.
    return AddNamedChoice(page, std::move(label), nodes, current, [](const char* name) { return cLabel(name); }, std::move(set));
}

std::vector<const T_CATEGORY*> PlayableCategories()
{
    std::vector<const T_CATEGORY*> categories;
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        if (Game_IsCategoryPlayable(category))
            categories.push_back(category);
    return categories;
}

cPageRow& AddCategoryChoice(cMenuPage& page, cLabel label, uint32_t current, std::function<void(uint32_t id)> set)
{
    const std::vector<const T_CATEGORY*> categories = PlayableCategories();
    std::vector<cLabel>                  names;
    for (const T_CATEGORY* category : categories)
        names.push_back(Game_GetCategoryName(category));
    const auto own = std::ranges::find(categories, current, &T_CATEGORY::id) - categories.begin();
    // Categories that cannot be played are missing from the list, so a position in it is not an
    // id. The callback looks the id up in its own copy of the list, which must match the names
    // shown.
    return page.Choice(std::move(label), names, static_cast<int32_t>(own),
                       [categories, set](int32_t index) { set(categories[static_cast<size_t>(index)]->id); });
}

cPageRow& AddDeviceChoice(cMenuPage& page, T_PLAYER* player)
{
    const std::vector<const t_device*> devices = Game_DevicesOpenTo(player);
    const t_device*                    own     = Game_GetPlayerDevice(player);
    return AddNamedChoice(page, TEXT_DEVICE, {devices.begin(), devices.end()}, own ? own->name : "", DeviceLabel,
                          [player](const char* name) { Game_SetPlayerDevice(player, name); });
}

// --- Cards

T_RPOS DrawFigures(T_RPOS area, std::span<const T_FIGURE> figures, float opacity)
{
    constexpr float GAP    = 10;
    const auto      ink    = [opacity](uint32_t number) { return WithAlpha(Game_Colour(number), opacity); };
    const int32_t   count  = static_cast<int32_t>(figures.size());
    // The area is a copy, from which the strip is cut. What is left is returned, so a caller can
    // stack rows by passing it on.
    T_RPOS          strip  = TakeTop(&area, Game_Scaled(FIGURE_HEIGHT), CARD_GAP);
    for (int32_t i = 0; i < count; ++i)
    {
        const T_FIGURE& figure = figures[static_cast<size_t>(i)];
        const int32_t   left   = count - i;
        // Each card takes its share of what remains, so rounding leaves no rest at the right edge.
        // With a width of 100, a gap of 10 and three cards, the widths are 80 / 3 = 26, 54 / 2 =
        // 27 and 27.
        T_RPOS          card   = TakeLeft(&strip, (strip.w - (left - 1) * Game_Scaled(GAP)) / left, GAP);
        Game_FillRect(card, ink(INK_PANEL));
        card = Inset(card, Game_RowMargin() / 2, Game_RowMargin() * 3 / 4);
        // The picture takes a square as high as the card, but at most a third of its width, so
        // that the texts keep their room.
        if (figure.picture)         // which has a margin of its own
            Game_DrawImageWithin(figure.picture, TakeLeft(&card, std::min<int32_t>(card.h, card.w / 3), 0),
                                 WithAlpha(COLOUR_WHITE, opacity));
        Game_DrawText(TakeTop(&card, card.h * 2 / 5), figure.caption.c_str(), {Game_Font(FONT_CAPTION), ink(INK_MUTED)});
        const char* value = figure.value.c_str();
        T_FONT*     large = Game_Font(FONT_HEADING);
        // A value too wide for the heading font is drawn in the smaller row font.
        Game_DrawText(card, value, {Game_TextWidth(large, value) <= card.w ? large : Game_Font(FONT_ROW), ink(INK_TEXT)});
    }
    return area;
}

static cLabel TimeOrState(const T_STANDING& standing, uint32_t winnerTime)
{
    char gap[64];
    switch (standing.state)
    {
    case STANDING_RACING:
        return TEXT_RACING;
    case STANDING_ENDED:
        return TEXT_NOT_FINISHED;
    case STANDING_OUT:
        return TEXT_OUT;
    case STANDING_FINISHED:
        break;
    }
    // The winner's own time is shown in full, the others as a gap: 92500 after 90000 gives 2500
    // ms. Testing this first also keeps the unsigned subtraction from wrapping around.
    if (standing.raceTime <= winnerTime)
        return RaceTimeText(standing.raceTime);
    return FormatTimeGap(gap, sizeof(gap), static_cast<int32_t>(standing.raceTime - winnerTime));
}

cTable StandingsTable()
{
    cTable table({{"#", 0.9f, TEXT_AT_RIGHT}, {TEXT_DRIVER, 4}, {PAGE_TRUCK, 2.3f}, {TEXT_BEST_LAP, 2.7f, TEXT_AT_RIGHT},
                  {TEXT_TIME, 2.7f, TEXT_AT_RIGHT}});
    const std::vector<T_STANDING> standings = Game_GetRaceStandings();
    uint32_t                      place     = 0;
    for (const T_STANDING& standing : standings)
    {
        const T_PLAYER* player = standing.player;
        // The place is the position in the list, so equal times still get different places. The
        // winner's time is read inside the loop, where the list cannot be empty.
        table.AddLine({std::to_string(++place), Game_NameWithRating(player), player->objConfig ? player->objConfig->name : "",
                       RaceTimeText(standing.bestLap),
                       TimeOrState(standing, standings.front().raceTime)},
                      Game_IsPlayerInLevel(player));
    }
    return table;
}
