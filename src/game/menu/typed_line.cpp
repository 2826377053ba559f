#include "game/menu/typed_line.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "exec/core/utf8.h"
#include "intuition/input/clipboard.h"
#include "intuition/input/keyboard.h"

static bool BeginsCharacter(char byte)
{
    return (byte & 0xC0) != 0x80;
}

// Nobody could go on from letters that aren't shown.
cTypedLine::cTypedLine(uint32_t mostCharacters, const std::string& text, bool isSecret)
    : m_mostCharacters(mostCharacters), m_isSecret(isSecret), m_isReplaced(isSecret)
{
    for (const char byte : text)        // it may come from where more had room
        Add(byte);
}

void cTypedLine::Add(char byte)
{
    if (BeginsCharacter(byte))
        m_isFull = std::ranges::count_if(m_text, BeginsCharacter) >= m_mostCharacters;
    if (!m_isFull)
        m_text += byte;
}

void cTypedLine::Type(uint32_t key, bool onController)
{
    constexpr std::string_view LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 -_.@";

    const bool isPicked = onController && key >= KEY_LEFT && key <= KEY_DOWN;
    const bool isTyped  = key >= KEY_SPACE && key < FIRST_KEY_CODE;
    if (!isPicked && !isTyped && key != KEY_BACKSPACE && key != KEY_CTRL_V)
        return;
    m_isPicked = isPicked;
    if (std::exchange(m_isReplaced, false))
        m_text.clear();

    const size_t now = m_text.empty() ? LETTERS.npos : LETTERS.find(m_text.back());
    if (key == KEY_BACKSPACE || (isPicked && key != KEY_RIGHT))
        m_text.resize(static_cast<size_t>(Utf8PrevChar(m_text.c_str(), static_cast<int16_t>(m_text.size()))));
    if (isTyped)
        Add(static_cast<char>(key));
    else if (key == KEY_UP || key == KEY_DOWN)
        Add(LETTERS[now == LETTERS.npos ? 0 : (now + (key == KEY_DOWN ? 1 : LETTERS.size() - 1)) % LETTERS.size()]);
    else if (key == KEY_RIGHT)
        Add(LETTERS.front());
    else if (key == KEY_CTRL_V)
        for (const char* at = GetClipboardText(); at && static_cast<uint8_t>(*at) >= ' '; ++at)
            Add(*at);
}

std::string cTypedLine::Shown() const
{
    if (!m_isSecret)
        return m_text;
    const size_t hidden = m_text.size() - (m_isPicked && !m_text.empty());
    std::string  shown  = m_text.substr(hidden);
    for (size_t i = 0; i < hidden; ++i)
        if (BeginsCharacter(m_text[i]))
            shown.insert(0, "•");
    return shown;
}
