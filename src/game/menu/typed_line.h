// A line of text that is typed at its end. On a controller, up and down change the last letter, right adds one and left takes one away.
#pragma once

#include <cstdint>
#include <string>

class cTypedLine
{
public:
    explicit cTypedLine(uint32_t mostCharacters, const std::string& text = "", bool isSecret = false);

    void Type(uint32_t key, bool onController = false);     // a byte of a character, Backspace or Ctrl+V; another key does nothing
    void Mark() { m_isReplaced = true; }                    // what comes next replaces the text

    const std::string& Text() const { return m_text; }
    std::string        Shown() const;                       // dots for a secret text, but for a letter that is being picked
    bool               IsMarked() const { return m_isReplaced && !m_isSecret; }

private:
    void Add(char byte);

    std::string m_text;
    uint32_t    m_mostCharacters;
    bool        m_isSecret, m_isReplaced;
    bool        m_isPicked = false;
    bool        m_isFull   = false;     // the last character was refused, and so are the bytes that follow its first one
};
