// The page over a network game, in the lobby, in the pause and after the race: what can be voted on, who is there, and the chat.
#include <algorithm>

#include "exec/exec_base.h"
#include "game/frontend/pages.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "game/replay/game_replay.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/gadget_type.h"
#include "network/clock.h"
#include "vehicles/race/race_state.h"

static const T_NETWORK_GAME& game = _OnlineBase.game;

// --- Rows

// Players agree on something and choose it at the same moment: to propose what is voted on already is a yes.
static bool IsVotedOn(T_MENU_ACTION action, const std::string& text)
{
    return game.request.action == action && (text.empty() || CompareNoCase(game.request.text, text.c_str()) == 0);
}

// What the host doesn't allow isn't offered; during a countdown or another vote the rest is greyed.
static void AddProposal(cMenuPage& page, cLabel label, T_MENU_ACTION action, const std::string& text = "", cLabel hint = TEXT_VOTE_HINT)
{
    if (!Game_IsActionAllowed(action))
        return;
    page.Button(std::move(label), [&page, action, text]
    {
        if (!Game_DoMenuAction(Game_LocalPlayer(), action, text.c_str()))
            page.Refuse(TEXT_NOT_NOW);
    }).Hint(std::move(hint)).Enable(!game.isVoteOpen || IsVotedOn(action, text));
}

// "No" comes under the pointer in place of another proposal: a click before anybody can have read it was meant for that one.
static void VoteNo()
{
    constexpr int32_t TIME_TO_READ = 500;       // milliseconds
    if (TimeSince(NetworkClock(), game.voteOpened) >= TIME_TO_READ)
        Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_NO);
}

static void AddAnswers(cMenuPage& page)
{
    if (!game.isVoteOpen)
        return;
    page.Button(TEXT_VOTE_YES, [] { Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_YES); }).Detail(game.request.action);
    page.Button(TEXT_VOTE_NO, VoteNo);
}

static void AddStart(cMenuPage& page)
{
    if (GameLink.stage == STAGE_PREVIEW)
        AddProposal(page, MENU_ACTION_START, MENU_ACTION_START);
    else if (GameLink.stage != STAGE_RACE)
        AddProposal(page, MENU_ACTION_START_FROM_PRACTICE, MENU_ACTION_START_FROM_PRACTICE);
    else if (Game_IsRaceOver())
        AddProposal(page, Game_IsSeriesFinished() ? TEXT_AGAIN : TEXT_NEXT_RACE, MENU_ACTION_START);
    else
        AddProposal(page, MENU_ACTION_RESTART, MENU_ACTION_RESTART);
}

static void AddOtherRuns(cMenuPage& page)
{
    constexpr std::pair<T_MENU_ACTION, T_RUN_STAGE> runs[] = {
        {MENU_ACTION_FREE_RUN, STAGE_FREE_RUN}, {MENU_ACTION_QUALIFYING, STAGE_QUALIFYING}, {MENU_ACTION_LOBBY, STAGE_PREVIEW}};
    for (const auto& [action, stage] : runs)
        if (stage != GameLink.stage)
            AddProposal(page, action, action);
}

static void AddOtherLevels(cMenuPage& page)
{
    const t_List& levels = _GameBase.system.script.category->levels;
    if (CountListEntries(&levels) < 2 || !Game_IsActionAllowed(MENU_ACTION_NEXT_LEVEL))
        return;
    AddProposal(page, MENU_ACTION_NEXT_LEVEL, MENU_ACTION_NEXT_LEVEL, "", TEXT_VOTE_TRACK_HINT);
    if (GameLink.stage != STAGE_PREVIEW)
        return;
    std::string& wished = page.State<std::string>();
    if (wished.empty())
        wished = game.description.level;
    AddNodeChoice(page, TEXT_TRACK, NodesIn(levels), wished.c_str(), [&wished](const char* name) { wished = name; });
    if (CompareNoCase(wished.c_str(), game.description.level) != 0)
        AddProposal(page, MENU_ACTION_OTHER_LEVEL, MENU_ACTION_OTHER_LEVEL, wished, TEXT_VOTE_TRACK_HINT);
}

static void AddNextTruck(cMenuPage& page)
{
    page.Button(TEXT_NEXT_TRUCK, [] { Game_FollowNextCar(_GameBase.views.handlers[0]); }).CountEachClick();
}

static bool Drives()
{
    const T_PLAYER* player = Game_LocalPlayer();
    return Game_IsInRun(player) && player->car && !IsRaceOverFor(player->car);
}

// Only a race goes on while he pauses.
static cLabel ResumeHint()
{
    if (Drives() && GameLink.stage == STAGE_RACE)
        return TEXT_RACE_GOES_ON;
    const bool drivesNext = !Game_IsInRun(Game_LocalPlayer()) && !game.members[game.ownSlot].watches;
    return drivesNext ? cLabel(TEXT_DRIVES_NEXT) : cLabel();
}

static void AddOwnPart(cMenuPage& page, uint32_t id)
{
    page.Field(TEXT_CHAT, game.typed.Text(), CHAT_LINE_LENGTH, Game_SendChat);
    page.Switch(TEXT_WATCH, game.members[game.ownSlot].watches, Game_SetWatching).Hint(TEXT_WATCH_HINT);
    if (id == PAGE_PAUSE && Drives())       // else his qualifying time would be lost
        page.Button(TEXT_GIVE_UP, [&page]
        {
            Game_NewMsgBox(page.Window(), Game_Text(TEXT_GIVE_UP), Game_Text(TEXT_REALLY_GIVE_UP), BOX_OK_CANCEL | BOX_DEFAULT_1,
                           TEXT_GIVE_UP);
        });
    else if (id == PAGE_PAUSE && !Game_IsRaceOver())
        AddNextTruck(page);
}

// --- Beside them

static cTable MembersTable()
{
    cTable table({{TEXT_DRIVER, 3.6f}, {TEXT_COUNTRY, 3.4f}, {PAGE_TRUCK, 1.8f}, {TEXT_PING, 1.6f, TEXT_AT_RIGHT}, {"", 2, TEXT_AT_RIGHT}});
    for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
    {
        const T_NETWORK_MEMBER& member = game.members[slot];
        if (!member.isPresent)
            continue;
        const int32_t ping = Game_MemberPing(slot);
        table.AddLine({Game_NameWithRating(member.player), Game_GetCountryName(member.player->country),
                       member.player->objConfig ? member.player->objConfig->name : "", ping < 0 ? "" : std::to_string(ping) + " ms",
                       member.isLoading ? TEXT_IS_LOADING : member.watches ? TEXT_IS_WATCHING : TEXT_IS_READY},
                      slot == game.ownSlot);
    }
    return table;
}

// With this race.
static cTable SeriesTable()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    cTable               table({{"#", 0.9f, TEXT_AT_RIGHT}, {TEXT_DRIVER, 9}, {TEXT_POINTS, 2.7f, TEXT_AT_RIGHT}});
    uint32_t             place = 0;
    for (const auto& [points, player] : _GameBase.race.order.points.entries)
        if (player)
            table.AddLine({std::to_string(++place), player->name, std::to_string(points)}, player == Game_LocalPlayer());
    return table;
}

static void DrawNews(T_RPOS* area)
{
    const std::string news = game.isVoteOpen ? Game_DescribeVote() : Game_DescribeDeadline();
    if (news.empty())
        return;
    const T_RPOS card = TakeTop(area, Game_RowHeight(), CARD_GAP);
    Game_FillRect(card, Game_Colour(INK_ACCENT));
    Game_DrawText(Inset(card, Game_RowMargin(), 0), news.c_str(), {Game_Font(FONT_ROW), Game_Colour(INK_ON_ACCENT)});
}

// At the bottom of the area, which keeps the rest.
static void DrawChatCard(T_RPOS* area)
{
    const int32_t height = Game_RowHeight() * 2 / 3, lines = std::min<int32_t>(static_cast<int32_t>(game.chat.size()), 5);
    if (lines == 0)
        return;
    T_RPOS card = *area;
    *area       = TakeTop(&card, area->h - lines * height - Game_RowMargin() - Game_Scaled(CARD_GAP), CARD_GAP);
    Game_FillRect(card, Game_Colour(INK_PANEL));
    card = Inset(card, Game_RowMargin(), Game_RowMargin() / 2);
    for (auto line = game.chat.end() - lines; line != game.chat.end(); ++line)
    {
        const bool        isSaid = !line->speaker.empty();
        const std::string text   = isSaid ? line->speaker + ": " + line->text : line->text;
        Game_DrawText(TakeTop(&card, height), text.c_str(), {Game_Font(FONT_CAPTION), Game_Colour(isSaid ? INK_TEXT : INK_MUTED)});
    }
}

static void DrawSession(T_RPOS area)
{
    DrawNews(&area);
    DrawChatCard(&area);
    if (GameLink.stage == STAGE_QUALIFYING)
        QualifyingTable().Draw(area);
    else if (GameLink.stage != STAGE_RACE)
    {
        const T_RPOS rules = TakeTop(&area, Game_RowHeight());
        Game_FillRect(rules, Game_Colour(INK_PANEL));
        Game_DrawText(Inset(rules, Game_RowMargin(), 0), RulesText(_GameBase.race.setup).c_str(),
                      {Game_Font(FONT_ROW), Game_Colour(INK_TEXT)});
        MembersTable().Draw(area);
    }
    else if (!Game_IsRaceOver() || (_GameBase.race.series.rounds < 2 && GameLink.mode != GAME_MODE_CHAMPIONSHIP))
        StandingsTable().Draw(area);
    else
    {
        const T_RPOS whole = area;
        const T_RPOS upper = TakeTop(&area, area.h / 2), rest = StandingsTable().Draw(upper);
        SeriesTable().Draw(AreaAt(whole.x, rest.y, whole.w, whole.y + whole.h - rest.y));
    }
}

// --- The page

static bool IsVenuesGroup()
{
    return _GameBase.system.style == STYLE_VENUE && _OnlineBase.isDirectStart;
}

// A venue's group starts by itself. Its players may steer already, or try their wheels' buttons: with more rows here they would leave it,
// only watch, or start too early.
static bool IsForWaitingOnly(uint32_t id)
{
    return id == PAGE_BEFORE_RACE && IsVenuesGroup() && _GameBase.race.racesRun == 0;
}

// Nobody knows whose machine hosts a venue's group, and without it the race ends for all.
static bool MayLeave()
{
    return !IsVenuesGroup() || !GameLink.hostsRace;
}

void CreateSessionPage(cMenuPage& page, uint32_t id)
{
    const auto resume = [] { Game_SetPause(PAUSE_OFF); };
    const auto leave  = [] { Game_RunAction(ACTION_QUIT_RACE); };
    page.Subtitle(LevelAndModeText());
    page.Side(DrawSession);
    RebuildWithNetwork(page);
    if (IsForWaitingOnly(id))
        return;
    if (id == PAGE_PAUSE)
        page.Button(TEXT_RESUME, resume).Hint(ResumeHint());
    else if (id == PAGE_RESULTS && !Game_IsRaceOver())
        AddNextTruck(page);         // the page opens on it: with the rows below a race is begun anew under those who still drive
    AddAnswers(page);
    AddStart(page);
    if (id == PAGE_RESULTS && Game_IsRaceOver() && Game_GetWorldReplay())
        page.Button(TEXT_REPLAY, Game_OpenReplayControlsWindow);
    AddOtherRuns(page);
    AddOtherLevels(page);
    AddOwnPart(page, id);
    page.Link(PAGE_OPTIONS, PAGE_OPTIONS);
    if (MayLeave())
    {
        page.Button(GAME_TEXT_LEAVE, leave);
        page.OnBack(leave);
    }
    if (id == PAGE_PAUSE)
        page.OnBack(resume);
    page.SmallRows();
}
