// A career that is driven on several computers.
#include <gmock/gmock.h>

#include <random>

#include "support/game_scope.h"
#include "support/other_computer.h"

namespace
{
class Careers : public testing::Test
{
protected:
    const cGameInstallation installation;
    // Built from the installation, so it has to be declared after it; it is then also destroyed
    // first.
    const cGameScope        game{installation};
};
}

TEST_F(Careers, AreWhatWasDrivenOnAllComputersWhateverTheServiceLosesDelaysAndRepeats)
{
    // The seed is fixed and the draws use no standard distribution, so the history number in a
    // failure message stands for the same steps on each run.
    std::mt19937 random(94);
    const auto   draw = [&](uint32_t count) { return random() % count; };
    for (int history = 0; history < 300; ++history)
    {
        cOtherComputer       computers[] = {cOtherComputer("A"), cOtherComputer("B"), cOtherComputer("C")};
        const cOtherComputer all("All");

        cOtherComputer::T_FORM              account;
        // Answers stay in here once they are sent. Case 4 picks one at random as the new account,
        // so an answer can arrive late, twice, after a newer one or not at all.
        std::vector<cOtherComputer::T_FORM> underWay;
        for (uint32_t step = draw(60); step > 0; --step)
        {
            cOtherComputer& computer = computers[draw(3)];
            switch (draw(5))
            {
            case 0:
            case 1:
            {
                const uint32_t place = draw(8), category = draw(4) == 0 ? 2 : 4;
                computer.Drive(place, category);
                all.Drive(place, category);
                break;
            }
            case 2: underWay.push_back(computer.Exchange(account)); break;
            case 3: computer.Restart(computer.Store()); break;
            case 4:
                if (!underWay.empty())
                    account = underWay[draw(uint32_t(underWay.size()))];       // again, late, or after a newer one
            }
        }
        // The first round gathers what the three have driven, but the first computer has not yet
        // seen what the other two added after its turn. The second round brings that back to it.
        for (int round = 0; round < 2; ++round)
            for (const cOtherComputer& computer : computers)
                account = computer.Exchange(account);
        all.Store();
        for (const cOtherComputer& computer : computers)
            ASSERT_EQ(computer.Career(), all.Career()) << "history " << history;
        // The list is shared, so players left in it would go on into the next history.
        EmptyList(&_GameBase.players.network, sizeof(T_PLAYER));
    }
}

TEST_F(Careers, ACopiedFolderBeginsAPartOfItsOwn)
{
    const cOtherComputer original("A"), all("All");
    cOtherComputer       copy("B");
    original.Drive(0);
    // Both now hold the drive at place 0 and go on separately. The sum has to count that drive
    // once, beside one drive from each of them.
    copy.Restart(original.Store());
    original.Drive(1);
    copy.Drive(2);
    for (const uint32_t place : {0, 1, 2})
        all.Drive(place);
    original.Exchange(copy.Exchange(original.Store()));
    all.Store();
    EXPECT_EQ(original.Career(), all.Career());
}

// Their copies have no parts, and the races that they add are a beginning of everybody's career.
TEST_F(Careers, WhatOlderGamesHaveCountedCountsOnce)
{
    const auto career = [](T_PLAYER* player) -> T_CATEGORY_CONFIG& { return *player->categoryConfig; };
    T_PLAYER*  copies[2];
    for (uint32_t i = 0; i < 2; ++i)
    {
        copies[i] = Game_CreateNewPlayer(&_GameBase.players.network, "Ann", 4, 0);
        // The copies hold 8 and 9 races entered, 3 and 2 won. Joined, the larger of each number
        // counts, 9 and 3, and the one race that each copy adds below makes 9 + 2 entered.
        career(copies[i]).unclaimed.racesEntered = 8 + i;
        career(copies[i]).unclaimed.racesWon     = 3 - i;
        Game_SumCareer(copies[i]);
        ++career(copies[i]).racesEntered;
    }
    Game_NoteCareer(copies[1]);
    Game_JoinCareers(copies[0], copies[1]);
    EXPECT_EQ(std::pair(career(copies[0]).racesEntered, career(copies[0]).racesWon), std::pair(9u + 2, 3u));
}
