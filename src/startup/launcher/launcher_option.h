// A launcher setting that is chosen from a list of texts. The list is stored as one text: every choice and a ";".
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct T_LAUNCHER_OPTION
{
    const char*              name;              // of the stored value; the choice's index lies beside it as "Active <name>"
    std::string              defaultText;
    int32_t                  defaultActive;
    std::vector<std::string> choices;
    int32_t                  active;            // may lie outside the list
};

void        SetChoicesFromText(T_LAUNCHER_OPTION* option, const std::string& text);
std::string JoinChoices(const T_LAUNCHER_OPTION& option);

const char* GetOptionChoiceText(const T_LAUNCHER_OPTION& option);       // of the last choice when the index is too large
int32_t     GetActiveChoiceNumber(const T_LAUNCHER_OPTION& option);     // "256 Mb" is 256; 0 without digits

// Texts are compared without regard to case.
int32_t FindChoice(const T_LAUNCHER_OPTION& option, const char* text);  // -1 when absent
void    AddChoice(T_LAUNCHER_OPTION* option, const char* text);
void    AddChoiceUnique(T_LAUNCHER_OPTION* option, const char* text);
void    SelectChoice(T_LAUNCHER_OPTION* option, const char* text);      // leaves the choice alone when the text is absent
