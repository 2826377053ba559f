// A row that holds a text. It is typed at its end; on a controller, up and down change the last letter, right adds one and
// left takes one away. A secret text is replaced.
#include <algorithm>
#include <string_view>
#include <utility>

#include "exec/core/utf8.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "host/threads/clock.h"
#include "intuition/input/clipboard.h"
#include "intuition/input/keyboard.h"
#include "picasso/text/text.h"

constexpr std::string_view PICKED_LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 -_.@";

static uint32_t CountCharacters(const std::string& text)
{
    return static_cast<uint32_t>(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

static void DropLastCharacter(std::string* text)
{
    text->resize(static_cast<size_t>(Utf8PrevChar(text->c_str(), static_cast<int16_t>(text->size()))));
}

static void PickNextLetter(std::string* text, int32_t direction)
{
    const size_t count = PICKED_LETTERS.size();
    const size_t now   = text->empty() ? std::string_view::npos : PICKED_LETTERS.find(text->back());
    DropLastCharacter(text);
    *text += PICKED_LETTERS[now == std::string_view::npos ? 0 : (now + (direction > 0 ? 1 : count - 1)) % count];
}

static void Paste(std::string* text)
{
    for (const char* at = GetClipboardText(); at && static_cast<uint8_t>(*at) >= ' '; ++at)
        *text += *at;
}

void cMenuPage::BeginEditing()
{
    const cPageRow& row = m_rows[m_chosen];
    m_edited            = row.m_detail;
    m_isEditing         = true;
    m_isUntouched       = true;
    m_isMarked          = false;
    m_isPicked          = false;
    while (CountCharacters(m_edited) > row.m_mostCharacters)        // from where more had room
        DropLastCharacter(&m_edited);
}

void cMenuPage::EditKey(const T_KEY_MSG& key)
{
    constexpr size_t MOST_BYTES = 1024;

    // Who has a keyboard types, and doesn't mean the letters with its arrows.
    const bool isArrow = key.key >= KEY_LEFT && key.key <= KEY_DOWN;
    if (isArrow && key.qualifiers & QUALIFIER_KEYBOARD)
        return;
    m_isPicked = isArrow;

    // Nobody could go on from letters that aren't shown.
    const bool changes = key.key != KEY_ENTER && key.key != KEY_ESCAPE;
    if (changes && std::exchange(m_isUntouched, false) && m_rows[m_chosen].m_isSecret)
        m_edited.clear();
    const bool types = key.key < FIRST_KEY_CODE || key.key == KEY_CTRL_V || isArrow;
    if (changes && types && std::exchange(m_isMarked, false))
        m_edited.clear();

    switch (key.key)
    {
    case KEY_ENTER:     return EndEditing(true);
    case KEY_ESCAPE:    return EndEditing(m_rows[m_chosen].m_keepsTyped);
    case KEY_BACKSPACE:
    case KEY_LEFT:      DropLastCharacter(&m_edited); break;
    case KEY_RIGHT:     m_edited += PICKED_LETTERS.front(); break;
    case KEY_UP:        PickNextLetter(&m_edited, -1); break;
    case KEY_DOWN:      PickNextLetter(&m_edited, 1); break;
    case KEY_CTRL_V:    Paste(&m_edited); break;
    default:
        if (key.key >= KEY_SPACE && key.key < FIRST_KEY_CODE)
            m_edited += static_cast<char>(key.key);
        break;
    }

    // The bytes that follow the first one of a refused character are refused with it.
    const bool isStray = (key.qualifiers & QUALIFIER_CHARACTER) && !(key.qualifiers & QUALIFIER_FIRST_BYTE) && m_isFull;
    if (isStray)
        m_edited.pop_back();
    m_edited.resize(std::min(m_edited.size(), MOST_BYTES));
    m_isFull = isStray || CountCharacters(m_edited) > m_rows[m_chosen].m_mostCharacters;
    while (CountCharacters(m_edited) > m_rows[m_chosen].m_mostCharacters)
        DropLastCharacter(&m_edited);
}

void cMenuPage::TypeAnew()
{
    BuildIfStale();
    const auto field = std::ranges::find(m_rows, cPageRow::Kind::Field, &cPageRow::m_kind);
    if (field == m_rows.end())
        return;
    m_chosen = static_cast<size_t>(field - m_rows.begin());
    BeginEditing();
    m_isMarked = true;
}

void cMenuPage::TypeAnew(const T_KEY_MSG& key)
{
    TypeAnew();
    if (m_isEditing)
        EditKey(key);
}

void cMenuPage::EndEditing(bool keep)
{
    m_isEditing = false;
    if (keep)
        Run([set = m_rows[m_chosen].m_setText, text = m_edited] { set(text); });
}

void cMenuPage::DrawField(const cPageRow& row, const T_RPOS& box, bool isChosen) const
{
    constexpr uint32_t BLINK = 500;     // milliseconds

    const bool  isEdited = isChosen && m_isEditing;
    std::string text     = isEdited ? m_edited : row.m_detail;
    if (row.m_isSecret)
    {
        std::string hidden = text;
        if (isEdited && m_isPicked)
            DropLastCharacter(&hidden);
        text.erase(0, hidden.size());
        for (uint32_t count = CountCharacters(hidden); count > 0; --count)
            text.insert(0, "•");
    }

    T_FONT*      font  = Game_Font(FONT_BODY);
    const T_RPOS field = Inset(box, 0, box.h / 8), inner = Inset(field, Game_RowMargin() / 2, 0);
    while (isEdited && !text.empty() && Game_TextWidth(font, text.c_str()) > inner.w)
        text.erase(0, static_cast<size_t>(Utf8NextChar(text.c_str(), 0)));
    Game_FillRect(field, Game_Colour(isEdited ? INK_PANEL : INK_LINE));
    if (isEdited && m_isMarked)
        Game_FillRect(AreaAt(inner.x, field.y + field.h / 6, Game_TextWidth(font, text.c_str()), field.h * 2 / 3), Game_Colour(INK_ACCENT));
    Game_DrawText(inner, text.c_str(), {font, Game_Colour(row.m_isEnabled ? INK_TEXT : INK_DISABLED)});
    if (isEdited && GetHostMilliseconds() / BLINK % 2 == 0)
        Game_FillRect(AreaAt(inner.x + Game_TextWidth(font, text.c_str()) + 1, field.y + field.h / 6, Game_Scaled(3), field.h * 2 / 3),
                      Game_Colour(INK_TEXT));
}
