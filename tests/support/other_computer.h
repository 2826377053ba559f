// A copy of Ann on another computer, without a second game: what its races, starts and exchanges make of her.
#pragma once

#include "game/game_base.h"
#include "intuition/session/session.h"

class cOtherComputer
{
public:
    using T_FORM = std::vector<uint8_t>;

    explicit cOtherComputer(const char* name) : m_name(name), m_player(Game_CreateNewPlayer(&_GameBase.players.network, "Ann", 4, 0)) {}

    void Drive(uint32_t place, uint32_t category = 4) const
    {
        T_CATEGORY_CONFIG& career = *Game_FindPlayerCategoryConfig(m_player, category);
        ++career.racesEntered;
        career.racesWon += place == 0;
        career.rating += 10 - 3 * place;
        ++career.trophies[GAME_MODE_RACE][std::min(place, TROPHY_COLUMNS - 1)];
    }

    T_FORM Store() const
    {
        // A computer is known by the folder of its user.
        const std::string user = _SessionBase.userName;
        EnterAs(m_name);
        Game_NoteCareer(m_player);
        EnterAs(user);
        T_FORM      form(Game_PlayerStoredSize(m_player));
        cByteWriter writer(form.data(), form.size());
        Game_WritePlayerStoredForm(m_player, &writer);
        return form;
    }

    void Restart(const T_FORM& saved) { m_player = Restore(saved); }

    // Takes what the account has, if anything. Whatever becomes of the form that it sends.
    T_FORM Exchange(const T_FORM& account) const
    {
        Store();
        if (!account.empty())
            Game_JoinCareers(m_player, Restore(account));
        return Store();
    }

    std::string Career() const
    {
        std::string text;
        for (const T_CATEGORY_CONFIG* career : m_player->categoryConfigs)
            text += std::to_string(career->racesEntered) + " races, " + std::to_string(career->racesWon) + " won, " +
                    std::to_string(career->trophies[GAME_MODE_RACE][2]) + " third, rating " + std::to_string(career->rating) + "; ";
        return text + std::to_string(m_player->date.month) + "-" + std::to_string(m_player->date.day);
    }

private:
    static void EnterAs(const std::string& user) { snprintf(_SessionBase.userName, sizeof(_SessionBase.userName), "%s", user.c_str()); }

    static T_PLAYER* Restore(const T_FORM& form)
    {
        cByteReader reader(form.data(), form.size());
        return Game_RestorePlayerFromConfig(&_GameBase.players.network, &reader);
    }

    std::string m_name;
    T_PLAYER*   m_player;
};
