// How a race moves ratings.
//
// The Glicko method says how many points each player wins from or loses to each other one. But a rating is no free number: it is
// the count of bits set in the profile's anti-farm vector, and points pass between two players only through the bits that a hash
// of their two names picks. A player who beats the same friend again and again soon has all that there is to get from him.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

class cAntiFarmVector
{
public:
    static constexpr uint32_t BITS = 4096;

    bool    Has(uint32_t bit) const { return bytes[bit / 8] >> bit % 8 & 1; }
    void    Flip(uint32_t bit) { bytes[bit / 8] ^= uint8_t(1 << bit % 8); }
    int32_t Count() const;

    std::array<uint8_t, BITS / 8> bytes{};
};

struct RacePlayer
{
    std::string     name;
    int32_t         profileId = 0;      // of the database
    int32_t         position  = 0;      // 0 for the winner
    int64_t         lastRace  = 0;      // seconds since 1970; 0 before the first
    int32_t         rating    = 0;      // points
    int32_t         deviation = 0;      // points: how uncertain the rating is
    cAntiFarmVector vector;
};

void MakeNewPlayer(RacePlayer* player);                             // rating, deviation and vector, from his name
void RatePlayers(std::span<RacePlayer> players, int64_t now);       // at most 16
