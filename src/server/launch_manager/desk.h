// All that the venue's rules need of the world: a clock, the network, and somebody to ask.
//
// The refresh goes on while a question is open, so whoever asks one looks at his simulator again afterwards.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "server/core/server_role.h"
#include "server/texts.h"

struct T_OFFER
{
    std::string           nickname;     // empty when a new player is to give his
    std::vector<uint32_t> formulas;     // positions in the catalogue
};

struct T_SALE
{
    std::string nickname;
    uint32_t    formula;
};

class cVenueDesk
{
public:
    virtual ~cVenueDesk() = default;

    virtual int64_t Now() const                                           = 0;      // seconds since 1970
    virtual void    Send(const T_ENDPOINT& to, const CNetObject& message) = 0;

    virtual void                  Tell(const std::string& text, T_SERVER_TEXT caption = TEXT_ERROR)  = 0;
    virtual bool                  Ask(const std::string& text, T_SERVER_TEXT caption = TEXT_CAUTION) = 0;   // true for OK
    virtual std::optional<T_SALE> AskSale(const T_OFFER& offer)                                      = 0;
    virtual void                  ShowReport(const std::string& path)                                = 0;
};
