/*
 * Keeps the numbers of a player's careers as sums, so that copies of him from several computers
 * can be merged. What a category config shows is the result: its unclaimed base plus the parts of
 * that category, brought within limits. Game_NoteCareer turns a change of the result into a change
 * of this computer's part, and Game_SumCareer writes the result anew. Game_JoinCareers notes
 * first, then takes over newer parts and sums. A change must be noted before the next sum, which
 * would overwrite it.
 */
#include "game/players/career.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <random>

#include "exec/exec_base.h"
#include "exec/file/digest.h"
#include "game/game_base.h"
#include "host/files/files.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"

namespace
{
// Each number becomes the operation's result for it and the other career's.
void Combine(T_CAREER* career, const T_CAREER& other, auto operation)
{
    for (uint32_t mode = 0; mode < TROPHY_MODES; ++mode)
        for (uint32_t column = 0; column < TROPHY_COLUMNS; ++column)
        {
            uint16_t& count = career->trophies[mode][column];
            // Negative changes are kept by wrapping around: 97 - 100 is stored as 65533 in 16
            // bits, and adding that to 100 gives 97 again.
            count           = static_cast<uint16_t>(operation(count, other.trophies[mode][column]));
        }
    for (uint32_t T_CAREER::* number : {&T_CAREER::racesEntered, &T_CAREER::racesWon, &T_CAREER::rating, &T_CAREER::form})
        career->*number = operation(career->*number, other.*number);
}

T_CAREER SumOf(const T_PLAYER* player, const T_CATEGORY_CONFIG* config)
{
    T_CAREER sum = config->unclaimed;
    for (const T_CAREER_PART* part : player->careerParts)
        if (part->categoryId == config->categoryId)
            Combine(&sum, part->career, std::plus());
    return sum;
}

// Two computers may each have brought him to the same end of a scale.
T_CAREER WithinLimits(T_CAREER career)
{
    constexpr int32_t lowestForm = 50, highestForm = 100;
    // A sum below zero has wrapped around, so it is read as signed: 4294967291 is -5 and becomes
    // 0. Unsigned, it would pass for a huge rating.
    career.rating = static_cast<uint32_t>(std::max(static_cast<int32_t>(career.rating), 0));
    career.form   = static_cast<uint32_t>(std::clamp(static_cast<int32_t>(career.form), lowestForm, highestForm));
    return career;
}

// A copied folder brings its players along, but not the numbers of their parts. Nobody can tell the computer from such a number.
uint32_t OwnPartNumber(const T_PLAYER* player, uint32_t categoryId)
{
    // The same folder, player and category give the same number, so the part is found again at the
    // next call.
    const std::string text = GetFolderMark(MakeUserPath(_SessionBase.userName, nullptr)) + " " + std::to_string(player->creationValue) +
                             " " + std::to_string(categoryId);
    T_SHA1 digest;
    Sha1(text.data(), text.size(), &digest);
    return digest.word[0] | CAREER_PART;
}

T_DATE DateAfter(uint32_t races)
{
    using namespace std::chrono;
    constexpr int32_t    daysPerRace = 3;
    // Ten races make 30 days and so 31 March 2008.
    const year_month_day date{sys_days{2008y / March / 1} + days{daysPerRace} * races};
    return {int{date.year()}, static_cast<int32_t>(unsigned{date.month()}), static_cast<int32_t>(unsigned{date.day()})};
}
}

T_CAREER_PART* Game_CareerPartOf(T_PLAYER* player, uint32_t number, uint32_t categoryId)
{
    for (T_CAREER_PART* part : player->careerParts)
        if (part->number == number && part->categoryId == categoryId)
            return part;
    T_CAREER_PART* part = NewTailOf<T_CAREER_PART>(&player->careerParts, nullptr);
    if (part)
    {
        part->number     = number;
        part->categoryId = categoryId;
    }
    return part;
}

void Game_NoteCareer(T_PLAYER* player)
{
    // Zero stands for no value, and Game_JoinCareers passes over it, so a zero is drawn again.
    // OwnPartNumber needs the value below.
    while (player->creationValue == 0)
        player->creationValue = std::random_device()();
    for (const T_CATEGORY_CONFIG* config : player->categoryConfigs)
    {
        const T_CAREER& shown = *config;
        const T_CAREER  sum   = SumOf(player, config);
        // The shown numbers were written within limits, so the sum is limited too before they are
        // compared. Otherwise a form that sums to 103 and shows 100 would look like a change at
        // every call.
        if (shown == WithinLimits(sum))
            continue;
        if (T_CAREER_PART* own = Game_CareerPartOf(player, OwnPartNumber(player, config->categoryId), config->categoryId))
        {
            // Adds what is shown less the unlimited sum, so that the parts then add up to just
            // what is shown. With 22 races summed and 24 shown the part grows by 2; a form summed
            // to 103 and shown as 98 changes it by -5.
            Combine(&own->career, shown, std::plus());
            Combine(&own->career, sum, std::minus());
            ++own->revision;
        }
    }
    Game_SumCareer(player);
}

void Game_SumCareer(T_PLAYER* player)
{
    uint32_t races = 0;
    for (T_CATEGORY_CONFIG* config : player->categoryConfigs)
    {
        // The cast assigns the career alone and leaves the config's unclaimed numbers as they are.
        static_cast<T_CAREER&>(*config) = WithinLimits(SumOf(player, config));
        races += config->racesEntered;
    }
    player->date = DateAfter(races);
}

void Game_JoinCareers(T_PLAYER* player, const T_PLAYER* elsewhere)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    // Must come before the creation value changes: what was driven here goes into the part with
    // the old number, which stays in the list and is still summed.
    Game_NoteCareer(player);
    if (elsewhere->creationValue != 0)
        player->creationValue = elsewhere->creationValue;
    for (const T_REWARD* reward : elsewhere->rewards.elements)
        Game_FindOrAddReward(&player->rewards.elements, reward->name, REWARD_OPEN);
    for (const T_CAREER_PART* there : elsewhere->careerParts)
    {
        T_CAREER_PART* here = Game_CareerPartOf(player, there->number, there->categoryId);
        // An equal revision is passed over too, so joining the same copy twice adds nothing.
        if (!here || here->revision >= there->revision)
            continue;
        here->revision = there->revision;
        here->career   = there->career;
    }

    // What older games have counted has no revisions. It only grows, but for the rating and form.
    for (const T_CATEGORY_CONFIG* there : elsewhere->categoryConfigs)
        if (T_CATEGORY_CONFIG* here = Game_FindPlayerCategoryConfig(player, there->categoryId))
            Combine(&here->unclaimed, there->unclaimed, [](auto a, auto b) { return std::max(a, b); });
    Game_SumCareer(player);
}
