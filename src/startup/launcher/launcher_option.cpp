/*
 * Turns a stored text into a list of choices and back, and finds, adds and selects choices.
 * Searches ignore case and take the first match. Replacing the choices leaves the active index as
 * it was, so the two functions that read the active choice check its range themselves.
 */
#include "startup/launcher/launcher_option.h"

#include <algorithm>

#include "exec/core/text.h"

constexpr char DIGITS[] = "0123456789";

// JoinChoices ends each choice with ';', so "a;b;" gives a and b, and nothing is taken after the
// last ';'.
void SetChoicesFromText(T_LAUNCHER_OPTION* option, const std::string& text)
{
    option->choices.clear();
    size_t start = 0;
    for (size_t end; (end = text.find(';', start)) != std::string::npos; start = end + 1)
        option->choices.push_back(text.substr(start, end - start));
    // Still 0 only when no ';' was found; the whole text, even an empty one, is then the single
    // choice.
    if (start == 0)
        option->choices.push_back(text);
}

std::string JoinChoices(const T_LAUNCHER_OPTION& option)
{
    std::string text;
    for (const std::string& choice : option.choices)
        text += choice + ';';
    return text;
}

// An index out of range gives the nearest choice. The pointer lasts only until the choices change.
const char* GetOptionChoiceText(const T_LAUNCHER_OPTION& option)
{
    if (option.choices.empty())
        return "";
    const int32_t last = static_cast<int32_t>(option.choices.size()) - 1;
    return option.choices[static_cast<size_t>(std::clamp(option.active, 0, last))].c_str();
}

// An index out of range gives 0 here. The last run of digits counts: 1024x768 gives 768.
int32_t GetActiveChoiceNumber(const T_LAUNCHER_OPTION& option)
{
    if (option.active < 0 || static_cast<size_t>(option.active) >= option.choices.size())
        return 0;
    const std::string& text = option.choices[static_cast<size_t>(option.active)];
    const size_t       last = text.find_last_of(DIGITS);
    if (last == std::string::npos)
        return 0;
    const size_t before = text.find_last_not_of(DIGITS, last);
    const size_t first  = before == std::string::npos ? 0 : before + 1;
    return ParseLong(text.substr(first, last - first + 1).c_str());
}

int32_t FindChoice(const T_LAUNCHER_OPTION& option, const char* text)
{
    for (size_t i = 0; i < option.choices.size(); ++i)
        if (CompareNoCase(option.choices[i].c_str(), text) == 0)
            return static_cast<int32_t>(i);
    return -1;
}

void AddChoice(T_LAUNCHER_OPTION* option, const char* text)
{
    option->choices.emplace_back(text);
}

void AddChoiceUnique(T_LAUNCHER_OPTION* option, const char* text)
{
    if (FindChoice(*option, text) < 0)
        AddChoice(option, text);
}

void SelectChoice(T_LAUNCHER_OPTION* option, const char* text)
{
    if (const int32_t index = FindChoice(*option, text); index >= 0)
        option->active = index;
}
