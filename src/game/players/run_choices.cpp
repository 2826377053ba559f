/*
 * Remembers, by address, the player's values that were replaced for this run, so that storing can
 * swap the former ones back in.
 */
#include "game/players/run_choices.h"

struct T_KEPT_CHOICE
{
    std::string own, given;
};

static std::map<const void*, T_KEPT_CHOICE> s_kept;

void Game_KeepChoices(const T_CHOICES& own, const T_CHOICES& given)
{
    s_kept.clear();
    for (const auto& [place, value] : own)
        if (const auto now = given.find(place); now != given.end() && now->second != value)
            s_kept[place] = {value, now->second};
}

std::string Game_ChoiceToStore(const void* place, std::string_view now)
{
    const auto kept = s_kept.find(place);
    // With own "3" and given "5", a present "5" stores "3", but a later "7" is stored as it is.
    return kept != s_kept.end() && kept->second.given == now ? kept->second.own : std::string(now);
}
