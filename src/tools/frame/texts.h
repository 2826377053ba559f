// One section of a tool's text script, in the language of the moment it was made.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class cTexts
{
public:
    cTexts(const char* script, const char* section = "Common");

    const char* operator[](uint32_t number) const;      // never null

    // A text with one "%s" for the word.
    std::string With(uint32_t number, const std::string& word) const;

private:
    std::vector<std::string> m_texts;
};

// Of any length. Only the text's first "%s" is replaced; without one the word goes to the end.
std::string FillIn(const std::string& text, const std::string& word);

// A number as somebody types it: most of Europe has a comma for the point. The other one where the text begins with none.
double TypedNumber(std::string text, double otherwise);

std::string Formatted(const char* format, ...) __attribute__((format(printf, 1, 2)));
