// Where a page's rows lie, and its look.
#include <algorithm>

#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "intuition/window/clip.h"
#include "picasso/text/font.h"

using Kind = cPageRow::Kind;

// DrawRow and LayoutStrip both get the value's place from ValueBox, so a label, a detail and a
// gadget keep to the same border.
constexpr float VALUE_SHARE = 0.52f;        // of a row's width

// The box is counted back from the right edge, so what the cast cuts off goes to the label. A row
// at x 100 that is 401 wide gives a box of 208 at x 293. An empty row gives a box of height 0,
// which hides its gadget.
static T_RPOS ValueBox(const T_RPOS& row)
{
    const int32_t width = static_cast<int32_t>(row.w * VALUE_SHARE);
    return AreaAt(row.x + row.w - width, row.y, width, row.h);
}

// --- Layout

static void PlaceOnScreen(t_Window* window, t_gadget* gadget, const T_RPOS& place)
{
    // Rows without a gadget come here too.
    if (!gadget)
        return;
    // The place is on the screen, while base and rect count from the window's user area.
    gadget->base = gadget->rect = AreaAt(place.x - window->user.x, place.y - window->user.y, place.w, place.h);
    gadget->screen              = place;
    SetGadgetFlag(gadget, GADGET_FLAGS_NO_DISPLAY, place.h == 0);

    // The size of the font follows that of the window.
    T_FONT* font = Game_Font(FONT_BODY);
    // The new use is counted before the old font is let go. Both are often the same font, which
    // could otherwise lose its last use in between.
    ++font->useCount;
    if (gadget->font)
        RemoveResource(gadget->font);
    gadget->font = font;
}

// The area comes by value because TakeTop eats it up row by row; strip.area keeps the whole for
// the wheel and the bar.
void cMenuPage::LayoutStrip(T_STRIP& strip, T_RPOS area)
{
    const int32_t count = static_cast<int32_t>(strip.end - strip.begin);
    const int32_t height = HasLargeRows() && &strip == &m_panel ? Game_RowHeight() * 3 / 2 : Game_RowHeight();
    strip.area          = area;
    // A last row counts when at least half of it fits. With rows of 40, a height of 300 gives 320
    // / 40 = 8, and 299 gives 7. The minimum of 1 also keeps the clamp in DrawList valid.
    strip.inSight       = std::max((area.h + height / 2) / height, 1);
    if (m_followsChoice && m_chosen >= strip.begin && m_chosen < strip.end)
    {
        // With a row to spare, which shows that more follow.
        const int32_t chosen = static_cast<int32_t>(m_chosen - strip.begin);
        // With 8 in sight and row 10 chosen, first is at least 4, so row 11 shows below it, and at
        // most 9, so row 9 shows above it.
        strip.first          = std::min(std::max(strip.first, chosen + 2 - strip.inSight), chosen - 1);
    }
    // The wheel and ScrollTo change first without regard to the ends, and a rebuilt strip may have
    // become shorter. This is where it comes back into range; it is 0 when all rows fit.
    strip.first = std::clamp(strip.first, 0, std::max(count - strip.inSight, 0));

    for (int32_t i = 0; i < count; ++i)
    {
        cPageRow&  row       = m_rows[strip.begin + static_cast<size_t>(i)];
        const bool isInSight = i >= strip.first && i < strip.first + strip.inSight;
        // Rows out of sight take nothing from the area. Their empty place hides the gadget, and
        // Draw and RowAt pass over them by its height of 0.
        row.m_place          = isInSight ? TakeTop(&area, height) : T_RPOS{};
        PlaceOnScreen(m_window, row.m_gadget, ValueBox(row.m_place));
    }
    if (!strip.bar)
        return;
    // The bar starts at strip.area.y, as area itself has moved down by now. Its height is that of
    // the rows in sight, or 0 when all fit, which hides it.
    const T_RPOS bar = AreaAt(area.x + area.w, strip.area.y, Game_Scaled(CARD_GAP), count > strip.inSight ? strip.inSight * height : 0);
    PlaceOnScreen(m_window, strip.bar, bar);
    // The range comes before the value, since Game_SetSliderValue rounds to the step that is set
    // here.
    Game_SetSliderRange(strip.bar, 0, count - 1, 1);
    Game_SetGadgetStep(strip.bar, strip.inSight);
    Game_SetSliderValue(strip.bar, strip.first);
}

static void FollowGameWindow(t_Window* window)
{
    const T_RPOS area = Game_InterfaceArea(), &now = window->rect;
    // The window is resized only when the area has changed, not at each layout.
    if (now.x == area.x && now.y == area.y && now.w == area.w && now.h == area.h)
        return;
    window->relative = {0, 0, area.w, area.h};
    ResizeWindow(window, &area);
}

void cMenuPage::Layout()
{
    // The window goes first, because PlaceOnScreen counts from its user area.
    FollowGameWindow(m_window);
    T_RPOS lines = GetGadgetRect(RECT_SIDE);
    // This row is left free for the column titles, which DrawList puts there.
    TakeTop(&lines, Game_RowHeight());
    LayoutStrip(m_panel, m_placeRows ? m_placeRows() : GetGadgetRect(RECT_ROWS));
    LayoutStrip(m_list, lines);

    // A gadget of the page's own that is held must stay the current one, or it misses the release.
    SetCurrentGadget(m_window, m_window->held ? static_cast<t_gadget*>(m_window->held) : ChosenRow() ? ChosenRow()->m_gadget : nullptr);
}

// --- Drawing

void cMenuPage::DrawPanel() const
{
    constexpr float MARK_WIDTH = 10;

    const T_RPOS panel = GetGadgetRect(RECT_PANEL);
    Game_FillRect(panel, Game_Colour(INK_PANEL));
    Game_FillRect(AreaAt(panel.x + panel.w - 1, panel.y, 1, panel.h), Game_Colour(INK_LINE));

    T_RPOS       head  = Inset(GetGadgetRect(RECT_TITLE), Game_RowMargin(), 0);
    // TakeTop leaves the lower three tenths in head for the subtitle. Of a height of 100 the title
    // gets 70, and the mark beside it starts 14 down and is 42 high.
    const T_RPOS title = TakeTop(&head, head.h * 7 / 10);
    Game_FillRect(AreaAt(panel.x, title.y + title.h / 5, Game_Scaled(MARK_WIDTH), title.h * 3 / 5), Game_Colour(INK_ACCENT));
    Game_DrawText(title, Game_Text(m_definition->title), {Game_Font(FONT_TITLE), Game_Colour(INK_TEXT)});
    Game_DrawText(head, m_subtitle.c_str(), {Game_Font(FONT_BODY), Game_Colour(INK_MUTED)});

    if (const cPageRow* row = ChosenRow())
    {
        const char* text = IsEditing() ? Game_Text(GAME_TEXT_EDITING) : row->m_hint.c_str();
        // A hint too tall for its box grows upwards: 90 in a box of 60 moves y up by 30. A shorter
        // one stays at the top of the box.
        T_RPOS      hint = Inset(GetGadgetRect(RECT_HINT), Game_RowMargin(), 0);
        T_FONT*     font = Game_Font(FONT_CAPTION);
        // The names of all who are in a network race take many lines.
        hint.y = int16_t(hint.y + std::min(hint.h - Game_ParagraphHeight(hint.w, text, font), 0));
        Game_DrawParagraph(hint, text, {font, Game_Colour(INK_MUTED)});
    }
}

void cMenuPage::DrawList() const
{
    const int32_t count = static_cast<int32_t>(m_list.end - m_list.begin), height = Game_RowHeight();
    T_RPOS        side  = GetGadgetRect(RECT_SIDE);
    // One row for the titles, then the rows in sight: 20 lines with 8 in sight make 9 heights. An
    // empty list still gets one row, for the text that says so. LayoutStrip must have set inSight
    // before.
    T_RPOS        card  = TakeTop(&side, (std::clamp(count, 1, m_list.inSight) + 1) * height);
    Game_FillRect(card, Game_Colour(INK_PANEL));
    m_table.DrawTitles(TakeTop(&card, height));
    if (count == 0)
        Game_DrawText(card, Game_Text(GAME_TEXT_EMPTY_LIST), {Game_Font(FONT_BODY), Game_Colour(INK_MUTED), TEXT_AT_CENTRE});
}

void cMenuPage::DrawRow(const cPageRow& row, bool isChosen) const
{
    const T_RPOS& place = row.m_place;
    if (isChosen)
        Game_FillRect(place, Game_Colour(INK_ACCENT));
    else
        Game_FillRect(AreaAt(place.x, place.y + place.h - 1, place.w, 1), Game_Colour(INK_LINE));

    // Disabled goes before chosen, so a row that can't be used looks so in either case.
    const uint32_t colour = Game_Colour(!row.m_isEnabled ? INK_DISABLED : isChosen ? INK_ON_ACCENT : INK_TEXT);
    T_RPOS         rest   = Inset(place, Game_RowMargin(), 0);
    // The cells get the whole place, without the margin, as the titles do.
    if (row.m_kind == Kind::Line)
        return m_table.DrawCells(place, row.m_cells, Game_Font(FONT_BODY), colour);
    if (row.m_kind == Kind::Heading)
    {
        TakeTop(&rest, rest.h / 4);
        return Game_DrawText(rest, row.m_label.c_str(), {Game_Font(FONT_SECTION), Game_Colour(INK_ACCENT)});
    }

    // A button without a detail has nothing in its value box, so its label may run over the whole
    // row.
    const bool isAlone = row.m_kind == Kind::Button && row.m_detail.empty();
    T_FONT*    font    = Game_Font(row.m_isIndented ? FONT_CAPTION : HasLargeRows() ? FONT_HEADING : FONT_ROW);
    TakeLeft(&rest, row.m_isIndented ? Game_RowMargin() : 0);
    // The label ends where the value box begins. Margin and indent have already moved rest.x, so
    // they come off the label's width and not off the value's.
    if (!row.m_label.empty())       // else a field has the whole row
        Game_DrawLabel(TakeLeft(&rest, isAlone ? rest.w : ValueBox(place).x - rest.x), row.m_label, {font, colour});
    if (row.m_kind == Kind::Field)
        DrawField(row, rest, isChosen);
    else if (row.m_kind == Kind::Button)
        Game_DrawText(Inset(ValueBox(place), Game_RowMargin(), 0), row.m_detail.c_str(),
                      {Game_Font(FONT_BODY), isChosen || !row.m_isEnabled ? colour : Game_Colour(INK_MUTED), TEXT_AT_CENTRE});
}

// Later parts cover earlier ones: the rows come last, because DrawPanel and DrawList fill the
// ground on which they stand. Layout must have placed them.
void cMenuPage::Draw() const
{
    const T_RPOS& user = m_window->user;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    if (m_drawBehind)
        m_drawBehind();
    if (!(m_definition->flags & PAGE_NO_PANEL))
    {
        DrawPanel();
        DrawNotice();
    }
    if (m_hasList)
        DrawList();
    if (m_drawSide)
        m_drawSide(GetGadgetRect(RECT_SIDE));
    for (const cPageRow& row : m_rows)
        if (row.m_place.h != 0)
            DrawRow(row, &row == ChosenRow());
}
