// A C++ source as its words, literals and signs. What is read of a source is told from them, so that a comment, a
// character or a directive is never mistaken for code.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

enum T_TOKEN_KIND : uint8_t
{
    TOKEN_WORD,             // also a number
    TOKEN_TEXT,             // a plain "text"
    TOKEN_LITERAL,          // a character, or a text with a prefix or a suffix
    TOKEN_SIGN,             // one character
    TOKEN_DIRECTIVE,        // its first word, such as "if"; stands for the whole directive
};

struct T_TOKEN
{
    T_TOKEN_KIND     kind = TOKEN_SIGN;
    std::string_view text;          // in the source; of a text with its quotes

    bool Is(std::string_view other) const { return text == other; }
};
using T_TOKENS = std::vector<T_TOKEN>;

struct T_SOURCE_TOKENS
{
    T_TOKENS                      code;
    std::vector<T_TOKENS>         macros;       // what each #define defines: the name and all behind it
    std::vector<std::string_view> comments;
};

T_SOURCE_TOKENS ReadTokens(std::string_view source);
