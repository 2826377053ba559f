// A player's career in a category is the sum of what each computer has driven. A part of it belongs to one computer, and no other changes
// it; its revision grows with every change. Where two copies of a player meet, each part is taken from the copy with the higher revision.
// So an exchange may be lost, late or repeated: no race gets lost, and none counts twice.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

struct T_PLAYER;

constexpr uint32_t TROPHY_MODES   = 13;
constexpr uint32_t TROPHY_COLUMNS = 4;

struct T_CAREER
{
    uint16_t trophies[TROPHY_MODES][TROPHY_COLUMNS];    // by game mode
    uint32_t racesEntered;
    uint32_t racesWon;
    uint32_t rating;            // moves with every race, from 1499
    uint32_t form;              // 50 to 100, moved by the rated modes

    bool operator==(const T_CAREER&) const = default;
};

constexpr uint32_t CAREER_PART = 0x80000000;        // in the number of every part, and of no category

struct T_CAREER_PART : t_Node
{
    uint32_t number;            // differs by computer, player and category
    uint32_t categoryId;
    uint32_t revision;
    T_CAREER career;            // the changes that it has brought, also of rating and form
};

T_CAREER_PART* Game_CareerPartOf(T_PLAYER* player, uint32_t number, uint32_t categoryId);  // made when there is none; null without memory

void Game_NoteCareer(T_PLAYER* player);         // what he has driven here goes into this computer's parts: before he is stored or sent
void Game_SumCareer(T_PLAYER* player);          // after parts have come
void Game_JoinCareers(T_PLAYER* player, const T_PLAYER* elsewhere);     // and rewards, from another copy of him
