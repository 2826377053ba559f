/*
 * Cuts a source into tokens in one pass from front to back. Small functions each take a position
 * and return the end of what begins there, or the position itself when it isn't there; the reader
 * uses these ends to step on. Comments are set aside, blanks and joined line ends dropped. The
 * tokens of a directive are gathered until its line ends, and then one token takes their place
 * among the code. All tokens are views, so the source must outlive them.
 */
#include "plugins/tessary/source_tokens.h"

#include <algorithm>
#include <cctype>
#include <cstddef>
#include <string>

namespace
{
constexpr size_t NOWHERE = std::string_view::npos;

bool IsWordCharacter(char character)
{
    return isalnum(uint8_t(character)) || character == '_';
}

size_t WordEnd(std::string_view source, size_t at)
{
    return size_t(std::find_if_not(source.begin() + ptrdiff_t(at), source.end(), IsWordCharacter) - source.begin());
}

// A backslash before the end of a line joins the next one to it. The length of both; 0 when none is there.
size_t JoinLength(std::string_view rest)
{
    return rest.starts_with("\\\n") ? 2 : rest.starts_with("\\\r\n") ? 3 : 0;
}

size_t LineEnd(std::string_view source, size_t at)
{
    // Stops on the line break without taking it, so that the reader still sees it and ends a
    // directive there. A joined line end is stepped over, and the comment goes on.
    while (at < source.size() && source[at] != '\n')
        at += std::max<size_t>(JoinLength(source.substr(at)), 1);
    return at;
}

size_t CommentEnd(std::string_view source, size_t at)
{
    if (source.substr(at).starts_with("//"))
        return LineEnd(source, at);
    if (!source.substr(at).starts_with("/*"))
        return at;
    const size_t close = source.find("*/", at + 2);
    return close == NOWHERE ? source.size() : close + 2;
}

// An apostrophe groups the digits.
size_t NumberEnd(std::string_view source, size_t at)
{
    // In 1'000 the apostrophe has a digit behind it and belongs to the number; without a word
    // character there it is left for the next token.
    const auto goesOn = [source](size_t i)
    { return IsWordCharacter(source[i]) || source[i] == '.' || (source[i] == '\'' && WordEnd(source, i + 1) > i + 1); };
    while (at < source.size() && goesOn(at))
        ++at;
    return at;
}

// Behind the closing quote; where it began when the line ends first.
size_t QuoteEnd(std::string_view source, size_t open)
{
    for (size_t i = open + 1; i < source.size() && source[i] != '\n';)
    {
        if (source[i] == source[open])
            return i + 1;
        // An escape is skipped whole, so an escaped quote doesn't close the text. A joined "\r\n"
        // needs three bytes, or its "\n" would end the search.
        i += source[i] == '\\' ? std::max<size_t>(JoinLength(source.substr(i)), 2) : 1;
    }
    return open;
}

// Of the quote, with R before it, that opens there.
size_t RawEnd(std::string_view source, size_t open)
{
    const size_t bracket = source.find('(', open);
    if (bracket == NOWHERE)
        return open;
    // For R"x(a)x" the closer is )x", so quotes and brackets within the text don't end it.
    const std::string closer = ')' + std::string(source.substr(open + 1, bracket - open - 1)) + '"';
    const size_t      close  = source.find(closer, bracket);
    return close == NOWHERE ? source.size() : close + closer.size();
}

bool IsRawPrefix(std::string_view word)
{
    constexpr std::string_view PREFIXES[] = {"R", "LR", "uR", "UR", "u8R"};
    return std::ranges::count(PREFIXES, word) > 0;
}

bool OpensQuote(std::string_view source, size_t at)
{
    return at < source.size() && (source[at] == '"' || source[at] == '\'');
}

T_TOKEN ReadToken(std::string_view source, size_t at)
{
    const auto token = [=](T_TOKEN_KIND kind, size_t end) { return T_TOKEN{kind, source.substr(at, end - at)}; };
    // Must come before the search for quotes, which would take the apostrophe in 1'000 for an
    // opening one.
    if (isdigit(uint8_t(source[at])))
        return token(TOKEN_WORD, NumberEnd(source, at));

    const size_t word = WordEnd(source, at);
    if (!OpensQuote(source, word))
        return word > at ? token(TOKEN_WORD, word) : token(TOKEN_SIGN, at + 1);
    const size_t quote = (IsRawPrefix(source.substr(at, word - at)) ? RawEnd : QuoteEnd)(source, word);
    // A quote that never closes is a mere sign: "#error don't" gives the word "don", then the
    // apostrophe, then "t".
    if (quote == word)
        return word > at ? token(TOKEN_WORD, word) : token(TOKEN_SIGN, at + 1);
    const size_t suffix = WordEnd(source, quote);
    // L"a" begins with a letter, 'a' with an apostrophe, and "a"s has a suffix, so none of them is
    // a plain text.
    return token(source[at] == '"' && suffix == quote ? TOKEN_TEXT : TOKEN_LITERAL, suffix);
}

class cTokenReader
{
public:
    explicit cTokenReader(std::string_view source) : m_source(source) {}

    T_SOURCE_TOKENS Read()
    {
        for (size_t at = 0; at < m_source.size();)
        {
            const std::string_view rest = m_source.substr(at);
            if (const size_t comment = CommentEnd(m_source, at) - at)
            {
                m_tokens.comments.push_back(rest.substr(0, comment));
                at += comment;
            }
            else if (const size_t join = JoinLength(rest))
                at += join;
            else if (isspace(uint8_t(rest[0])))
            {
                // Line breaks inside comments and joins are consumed above and don't get here, so
                // a directive continues across them.
                if (rest[0] == '\n')
                    EndLine();
                ++at;
            }
            else
            {
                const T_TOKEN token = ReadToken(m_source, at);
                Add(token);
                at += token.text.size();
            }
        }
        // The last line may have no line break, and its directive would be lost.
        EndLine();
        return std::move(m_tokens);
    }

private:
    void Add(const T_TOKEN& token)
    {
        // Comments don't pass through here, so a "#" behind one can still start a directive.
        m_inDirective |= m_atLineStart && token.Is("#");
        m_atLineStart = false;
        (m_inDirective ? m_directive : m_tokens.code).push_back(token);
    }

    void EndLine()
    {
        if (m_directive.size() > 1)
        {
            m_tokens.code.push_back({TOKEN_DIRECTIVE, m_directive[1].text});
            // "#define A 1" is held as "#", "define", "A", "1", and the macro gets the last two.
            // The size check ensures that each macro has at least its name.
            if (m_directive[1].Is("define") && m_directive.size() > 2)
                m_tokens.macros.emplace_back(m_directive.begin() + 2, m_directive.end());
        }
        m_directive.clear();
        m_inDirective = false;
        m_atLineStart = true;
    }

    std::string_view m_source;
    T_SOURCE_TOKENS  m_tokens;
    T_TOKENS         m_directive;
    bool             m_atLineStart = true;
    bool             m_inDirective = false;
};
}

T_SOURCE_TOKENS ReadTokens(std::string_view source)
{
    return cTokenReader(source).Read();
}
