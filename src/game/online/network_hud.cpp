// What the head-up display shows of a network game: the order, one line of news, and the chat.
#include "dynamics/device/device.h"
#include "game/online/online_internal.h"
#include "game/view/hud.h"
#include "host/input/input.h"
#include "intuition/gadget/gadget_type.h"
#include "picasso/text/text.h"

namespace
{
// Draws the network game's rows on the head-up display and changes nothing in the session's state.
// Each drawing function shows nothing without a session or while a page is open, takes its place
// from the display's layout and insets its text through Within. News chooses one line by rank: the
// trucks that the countdown waits for, then an open vote, then the deadline or the start.
constexpr float   MARGIN    = 20.0f;        // of the design
constexpr int32_t LINE_TIME = 10000;        // milliseconds for which a line of the chat stays

bool IsShown()
{
    return NetworkGame.isEntered && !Game_CurrentPage();
}

T_RPOS Within(const cHud& hud, const T_RPOS& row)
{
    return AreaAt(row.x + hud.Scaled(MARGIN), row.y, row.w - 2 * hud.Scaled(MARGIN), row.h);
}

// The start waits for the first state of each truck.
std::string AwaitedNames()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    std::string          names;
    // A truck is awaited as long as it is missing or its body isn't marked BODY_REMOTE.
    for (const T_PLAYER* player : _GameBase.players.network)
        if (Game_IsInRun(player) && (!player->car || !(player->car->body->mFlags & BODY_REMOTE)))
            names += (names.empty() ? "" : ", ") + std::string(player->name);
    return names;
}

const char* HowToVote()
{
    const t_device* device = Game_GetPlayerDevice(Game_LocalPlayer());
    return Game_Text(device && device->kind == uint16_t(ControllerKind::Pad) ? TEXT_VOTE_BUTTON : TEXT_VOTE_KEY);
}

std::string News()
{
    if (const std::string awaited = IsCountdownOn() ? AwaitedNames() : ""; !awaited.empty())
        return Game_FormatText(TEXT_WAITING_FOR, awaited.c_str());
    if (NetworkGame.isVoteOpen)
    {
        const bool hasVoted = NetworkGame.vote.choices[NetworkGame.ownSlot] != VOTE_NONE;
        return Game_DescribeVote() + (hasVoted ? "" : std::string("  •  ") + HowToVote());
    }
    // Can be empty, and then DrawNetworkNews shows no panel.
    return Game_DescribeDeadline();
}

// As wide as its text.
void DrawChatRow(const cHud& hud, T_RPOS row, const std::string& text, uint32_t ink)
{
    // Text of 150 with a scaled margin of 20 makes a row of 192, but never more than the layout
    // gives.
    row.w = static_cast<int16_t>(std::min<int32_t>(Game_TextWidth(hud.Font(HUD_FONT_LABEL), text.c_str()) + 2 * hud.Scaled(MARGIN) + 2,
                                                   row.w));
    hud.Panel(row, Game_Colour(ink));
    hud.Text(Within(hud, row), text.c_str(), HUD_FONT_LABEL, Game_Colour(ink == INK_MUTED ? INK_MUTED : INK_TEXT));
}
}

std::string Game_DescribeDeadline()
{
    // Rounds up, so 1 to 1000 milliseconds show as 1 and 0 appears only when the time is over.
    const auto seconds = [](int32_t milliseconds) { return (milliseconds + 999) / 1000; };
    if (GameLink.networkStage == NETWORK_DEADLINE)
        return Game_FormatText(TEXT_DEADLINE_RUNS, seconds(_GameBase.race.deadlineTimer));
    const bool countsDown = Game_StartsByItself() && _GameBase.race.startTimer > 0;
    return countsDown ? Game_FormatText(TEXT_STARTS_IN, seconds(_GameBase.race.startTimer)) : "";
}

// A replay shows none: by then the order is that of the race's end.
void DrawNetworkOrder(const cHud& hud)
{
    if (!IsShown() || GameLink.stage != STAGE_RACE || HasGameFlag(GAME_REPLAYING))
        return;
    T_RPOS   row   = hud.Rect(HUD_ORDER);
    // Counts the rows, so those who are out get a number, too, by their rank in the standings.
    uint32_t place = 0;
    for (const T_STANDING& standing : Game_GetRaceStandings())
    {
        const uint32_t ink  = standing.state == STANDING_FINISHED ? INK_GOOD : standing.state == STANDING_OUT ? INK_DISABLED : INK_TEXT;
        const T_RPOS   text = Within(hud, row);
        hud.Panel(row, Game_Colour(standing.player == Game_LocalPlayer() ? INK_ACCENT : INK_LINE));
        hud.Text(text, std::to_string(++place).c_str(), HUD_FONT_LABEL, Game_Colour(INK_MUTED));
        // The number has a column as wide as the row is high; the name begins after it.
        hud.Text(AreaAt(text.x + row.h, text.y, text.w - row.h, text.h), standing.player->name, HUD_FONT_LABEL, Game_Colour(ink));
        row.y = static_cast<int16_t>(row.y + row.h + 1);
    }
}

void DrawNetworkNews(const cHud& hud)
{
    const std::string news = IsShown() ? News() : "";
    if (news.empty())
        return;
    const T_RPOS  place = hud.Rect(HUD_NEWS);
    // Two margins are the inset of the text and the third is spare room. In a place 600 wide, a
    // panel of 400 begins 100 further right.
    const int32_t width = std::min<int32_t>(Game_TextWidth(hud.Font(HUD_FONT_VALUE), news.c_str()) + 3 * hud.Scaled(MARGIN), place.w);
    const T_RPOS  panel = AreaAt(place.x + (place.w - width) / 2, place.y, width, place.h);
    hud.Panel(panel, Game_Colour(HUD_INK_WARNING));
    hud.Text(Within(hud, panel), news.c_str(), HUD_FONT_VALUE, Game_Colour(INK_TEXT), TEXT_AT_CENTRE);
}

// From the line that is being typed upwards.
void DrawChat(const cHud& hud)
{
    if (!IsShown())
        return;
    T_RPOS row = hud.Rect(HUD_CHAT);
    if (GameLink.inputHold & HOLD_CHAT)
        DrawChatRow(hud, row, std::string(Game_Text(TEXT_SAY)) + " " + CleanPeerText(NetworkGame.typed.Text()) + "_", HUD_INK_WARNING);
    // Goes from the newest line back and stops at the first that is too old, which relies on the
    // lines standing in order of time.
    for (auto line = NetworkGame.chat.rbegin(); line != NetworkGame.chat.rend() && TimeSince(NetworkClock(), line->time) < LINE_TIME;
         ++line)
    {
        // Moved before drawing, so the lowest row stays free for the typed line even when nobody
        // types.
        row.y = static_cast<int16_t>(row.y - row.h - 1);
        if (line->speaker.empty())
            DrawChatRow(hud, row, line->text, INK_MUTED);
        else
            DrawChatRow(hud, row, line->speaker + ": " + line->text, INK_ACCENT);
    }
}
