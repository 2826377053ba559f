// Any datagrams to a launch manager with two panels, while its operator presses any buttons: no second is made from nothing.
// An input is the cashier's flags, then steps of three bytes (who and the time that passes, what, how many fields) and their fields.
#include "exec/core/bytes.h"
#include "server/launch_manager/group.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/panel.h"
#include "server/launch_manager/players.h"
#include "server/launch_manager/refresh.h"
#include "server/launch_manager/simulator_control.h"
#include "support/server_scope.h"

namespace
{
// Chosen by remainder, as are the commands below, so a new entry or another order changes what
// existing inputs do.
constexpr uint32_t KINDS[] = {
    NET_ANSWER_MB_ALIVE, NET_ANSWER_MB_MAC_ADDR, NET_ANSWER_LOADING_STATE, NET_ANSWER_MB_TIME_LEFT, NET_ANSWER_MB_GAME_LAUNCHED,
    NET_REQUEST_CONFIG, NET_REQUEST_CLIENT_LOGIN,
};

// Reached by bytes from 0x80 on: with eight entries, 0x80 is LaunchSolo and 0x85 removes the
// slot's player, if it has one.
constexpr void (*COMMANDS[])(T_VENUE&, cSimulatorSlot&) = {
    LaunchSolo, RestartSimulator, QuitSimulator,
    [](auto& venue, auto& slot) { SelectPlayerForPanel(venue, slot); },
    [](auto& venue, auto& slot) { ChoosePlayer(venue, slot, PlayerAtEntry(venue, 1)); },
    [](auto& venue, auto& slot) { if (slot.player) RemovePlayer(venue, *slot.player); },
    [](auto& venue, auto&) { StartMultiSession(venue, {}); },
    [](auto& venue, auto& slot) { GroupCommand(venue, slot.number ? GROUP_QUIT : GROUP_RESTART, {}); },
};

// The length of the only session type, and so the most that one sale may add in
// HoldsMoreThanWasSold.
constexpr uint32_t FORMULA_TIME = 600;
// From 0xF0 to 0xF7 odd bytes give "A" and even ones "B", the names of the two cabinets; 0xF8 to
// 0xFF give the numbers 0 to 7.
constexpr uint8_t  SHORT_NAME = 0xF0, SHORT_NUMBER = 0xF8;      // these bytes and the next stand for whole fields

// Without keys nothing is saved, which it is told in vain.
class cWillingDesk : public cVenueDesk
{
    int64_t               Now() const override { return ServerClock.date(); }
    void                  Send(const T_ENDPOINT&, const CNetObject&) override {}
    void                  Tell(const std::string&, T_SERVER_TEXT) override {}
    bool                  Ask(const std::string&, T_SERVER_TEXT) override { return true; }
    // Agrees to every offer, with a new number each time: "1", then "2".
    std::optional<T_SALE> AskSale(const T_OFFER&) override { return T_SALE{std::to_string(++m_sales), 0}; }
    void                  ShowReport(const std::string&) override {}

    uint32_t m_sales = 0;
};

// Sets up one category, one session type and two cabinets. The panels are opened last, when
// settings, catalogue and slot numbers are in place.
void Furnish(T_VENUE& venue, uint8_t flags)
{
    const T_NAMED_ITEMS two = {{"First", 0}, {"Second", 1}};
    venue.settings          = {.demoFrequency = 5, .cashierFlags = flags};
    venue.catalogue         = {.categories   = {{{"Trucks"}, "Game", 2, two, two, two, two}},
                               .sessionTypes = {{"Ten", 10, {FORMULA_TIME}}},
                               .cabinets     = {{.name = "A", .categories = {true}}, {.name = "B", .categories = {true}}}};
    venue.slots[1].autoDemo = true;
    for (uint32_t number = 0; number < venue.slots.size(); ++number)
        venue.slots[number].number = number;
    OpenPanels(venue);
}

// Builds a message of at most seven fields from the input and hands it on as if it had arrived.
// What is not taken as an answer is tried as a request.
void Receive(T_VENUE& venue, const T_ENDPOINT& sender, uint32_t kind, cByteReader* input)
{
    CNetObjectMTU message(kind);
    for (uint8_t left = input->Read<uint8_t>() % 8; left > 0 && input->Left() > 0; --left)
        if (const uint8_t byte = input->Read<uint8_t>(); byte < SHORT_NAME)
            Put(&message, byte);
        else
            byte < SHORT_NUMBER ? Put(&message, byte % 2 ? "A" : "B") : Put(&message, byte - SHORT_NUMBER);
    // The message was just written here, so its header is parsed before the handlers read from it.
    message.ParseHeader();
    if (!OnSimulatorAnswer(venue.hosts, sender, &message))
        OnSimulatorRequest(venue, sender, &message);
}

// Adds up the credit players still have and the length of all launches, in 64 bits so that large
// values cannot wrap. After two sales 1200 seconds may be held, and 1201 are too many; before the
// first sale, none.
bool HoldsMoreThanWasSold(const T_VENUE& venue)
{
    uint64_t held = 0;
    for (const cPlayer& player : venue.players)
        held += player.credit[0];
    for (const cLaunchRecord& launch : venue.launches)
        held += launch.duration;
    return held > venue.sales.size() * FORMULA_TIME;
}
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const cServerFolder       folder(std::filesystem::temp_directory_path() / ("hvn-fuzz-" + std::to_string(getpid())));
    const cSteppedServerClock clock;
    cByteReader               input(data, size);
    cWillingDesk              desk;
    cSessionList              hosts;
    T_VENUE                   venue = {desk, hosts};
    Furnish(venue, input.Read<uint8_t>());
    while (input.Left() >= 3)
    {
        // One byte serves three ends: 9 means sender 2 for a datagram or slot 1 for a command, and
        // then a clock step of 2 * 250 = 500.
        const uint8_t who = input.Read<uint8_t>(), what = input.Read<uint8_t>();
        if (what < 0x80)
            Receive(venue, {1u + who % 4, 9}, KINDS[what % std::size(KINDS)], &input);
        else
            COMMANDS[what % std::size(COMMANDS)](venue, venue.slots[who % 2]);
        // The clock moves before timeouts and refresh, so both see the new time. Checking after
        // each step stops the run at the first one that breaks the balance.
        clock.Step(who / 4 * 250);
        hosts.CheckSessionTimeouts();
        RefreshLaunchManager(venue);
        if (HoldsMoreThanWasSold(venue))
            abort();
    }
    return 0;
}
