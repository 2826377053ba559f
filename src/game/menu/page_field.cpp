// A row that holds a text.
#include <algorithm>
#include <utility>

#include "exec/core/utf8.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "host/threads/clock.h"
#include "intuition/input/keyboard.h"
#include "picasso/text/text.h"

// Lets the player edit the text of a Field row in a typed line that is apart from the row's own
// value. While m_edited is set, m_chosen must stay on that row, since both the setter and the rule
// for Escape are read from there. Keys change only the typed line; EndEditing drops it or hands
// its text to the row's setter through Run, which rebuilds the page.
void cMenuPage::EditKey(const T_KEY_MSG& key)
{
    if (key.key == KEY_ENTER || key.key == KEY_ESCAPE)
        return EndEditing(key.key == KEY_ENTER || m_rows[m_chosen].m_keepsTyped);
    m_edited->Type(key.key, !(key.qualifiers & QUALIFIER_KEYBOARD));
}

void cMenuPage::TypeAnew(const T_KEY_MSG* key)
{
    // The index found below is only good for rows that are up to date.
    BuildIfStale();
    const auto field = std::ranges::find(m_rows, cPageRow::Kind::Field, &cPageRow::m_kind);
    if (field == m_rows.end())
        return;
    m_chosen = static_cast<size_t>(field - m_rows.begin());
    m_edited = field->TextAsTyped();
    m_edited->Mark();
    if (key)
        EditKey(*key);
}

void cMenuPage::EndEditing(bool keep)
{
    // Editing is over before the setter runs, so the rebuild doesn't find a field still being
    // edited. There must be a typed line here.
    const std::string text = std::exchange(m_edited, std::nullopt)->Text();
    // Setter and text are copied, as the rebuild may drop the row. Without keep nothing was
    // changed, and no rebuild is needed.
    if (keep)
        Run([set = m_rows[m_chosen].m_setText, text] { set(text); });
}

void cMenuPage::DrawField(const cPageRow& row, const T_RPOS& box, bool isChosen) const
{
    constexpr uint32_t BLINK = 500;     // milliseconds

    const bool       isEdited = isChosen && IsEditing();
    const cTypedLine line     = isEdited ? *m_edited : row.TextAsTyped();
    std::string      text     = line.Shown();

    T_FONT*      font  = Game_Font(FONT_BODY);
    const T_RPOS field = Inset(box, 0, box.h / 8), inner = Inset(field, Game_RowMargin() / 2, 0);
    // Characters go from the front until the rest fits, so the end with the caret stays in view.
    // Each goes with all its UTF-8 bytes, or a broken one would be left.
    while (isEdited && !text.empty() && Game_TextWidth(font, text.c_str()) > inner.w)
        text.erase(0, static_cast<size_t>(Utf8NextChar(text.c_str(), 0)));
    Game_FillRect(field, Game_Colour(isEdited ? INK_PANEL : INK_LINE));
    if (isEdited && line.IsMarked())
        Game_FillRect(AreaAt(inner.x, field.y + field.h / 6, Game_TextWidth(font, text.c_str()), field.h * 2 / 3), Game_Colour(INK_ACCENT));
    Game_DrawText(inner, text.c_str(), {font, Game_Colour(row.m_isEnabled ? INK_TEXT : INK_DISABLED)});
    // Shown for one half second and hidden for the next: at 2100 ms 4 is even and it shows, at
    // 1700 ms 3 is odd.
    if (isEdited && GetHostMilliseconds() / BLINK % 2 == 0)
        Game_FillRect(AreaAt(inner.x + Game_TextWidth(font, text.c_str()) + 1, field.y + field.h / 6, Game_Scaled(3), field.h * 2 / 3),
                      Game_Colour(INK_TEXT));
}
