// A venue: a row of simulators whose time is sold. This record is all of its state, and the files beside it are the rules:
//
//     catalogue.h    what is offered and owned           venue_files.h        the four files
//     credits.h      every movement of paid time         players.h            who they are, what they buy, where they sit
//     panel.h        what a panel lists and allows       simulator_control.h  what its buttons do
//     hosts.h        the machines and their answers      refresh.h            the heartbeat, and automatic demos
//     group.h        races of several simulators         game_command_line.h  how a game is told what to race
//     director.h     changes to the catalogue            option_locks.h       what the administrator may force
//     reports.h      activity and takings                passwords.h          of director and administrator
//     desk.h         what all these need of the world    venue_manager.h      that desk in the real program
//
// All of it belongs to the main thread. Only the list of hosts is shared, with the receive thread.
#pragma once

#include <list>
#include <set>
#include <span>

#include "server/launch_manager/catalogue.h"
#include "server/launch_manager/desk.h"

class cSessionList;

constexpr uint32_t MAX_PANELS        = 16;
constexpr uint32_t MULTIPLAYER_SLOT  = MAX_PANELS;      // holds the options of group races
constexpr uint16_t DEFAULT_GAME_PORT = 5555;

// Of items that others point at.
template <class T>
using TplPtrList = std::list<T>;

// --- Players and the log

struct cPlayer
{
    std::string       nickname;
    uint32_t          value = 0;            // given by a login at a simulator
    T_SECONDS_BY_TYPE credit{};             // paid for, and not yet taken into a session
    uint32_t          visits = NO_POSITION; // the panel where he logged in, until he buys something or the desk is closed
};

struct cLaunchRecord
{
    uint32_t cabinet;
    uint32_t type;
    uint32_t start;         // seconds since 1970
    uint32_t duration;      // seconds; while its session lasts, also those still to be played
    uint32_t extra = 0;     // kept as read

    // --- Until its time is settled
    std::string player{};       // who bought it; empty afterwards, and nobody can claim it again
    uint32_t    left = 0;       // seconds of the duration that were still to be played when last heard of
};

struct cCreditRecord
{
    uint32_t    formula;
    uint32_t    time;       // seconds since 1970
    uint32_t    price;
    std::string player;
};

// --- Simulators

// In the order of the files. A value is the position in the panel's list, or 0 and 1 for a box.
enum T_SIMULATOR_OPTION : uint32_t
{
    SIM_CATEGORY, SIM_TRACK, SIM_VEHICLE, SIM_SKIN, SIM_GAME_MODE, SIM_DIFFICULTY, SIM_LAPS, SIM_AI_COUNT, SIM_ASR, SIM_ABS, SIM_ESP,
    SIM_ASC, SIM_CAMERA, SIM_CHECKPOINTS, SIM_DAMAGES, SIM_RESPAWN, SIM_MANUAL_GEARBOX, SIM_MANUAL_CLUTCH, SIM_MOTION, SIM_OPTION_COUNT,
};

using SimulatorOptions = std::array<uint32_t, SIM_OPTION_COUNT>;
using OptionLocks      = std::array<uint32_t, SIM_OPTION_COUNT>;    // 0 free, else the forced value + 1; the skin follows the slot

enum T_SIMULATOR_STATE : uint8_t { STATE_READY, STATE_LOADING, STATE_PRESENTATION, STATE_RACE, STATE_CLOSING };

// What a simulator's time is. Each kind has seconds of its own.
enum T_VENUE_SESSION : uint8_t
{
    NO_SESSION,
    PAID_SESSION,       // those of its launch record, which may also wait for a game
    DEMO_SESSION,       // these two have what their game says
    FOUND_SESSION,      // its launch isn't in the log, but the operator may know who drives
};

// Which groups of a panel's controls are switched on.
struct T_PANEL_CONTROLS
{
    bool launch  = false;
    bool live    = false;       // the options that a running game takes
    bool session = false;       // restart, pause, quit
};

struct cSimulatorSlot
{
    uint32_t          number = 0;
    SimulatorOptions  options{};
    bool              autoDemo = false;

    // --- Its machine
    uint32_t          cabinet = NO_POSITION;
    std::string       name    = "Simulator";
    uint32_t          type    = 0;
    uint32_t          address = 0;                  // 0 while it is disconnected
    T_SIMULATOR_STATE state   = STATE_READY;        // at the last refresh
    T_PANEL_CONTROLS  controls;

    // --- Its session
    cPlayer*          player       = nullptr;
    T_VENUE_SESSION   session      = NO_SESSION;
    bool              sessionRuns  = false;         // from a launch until it is quit, or the machine has long been ready
    uint32_t          timeLeft     = 0;             // seconds, as its game says
    cLaunchRecord*    launchRecord = nullptr;       // of a paid one
    int64_t           demoEnd      = 0;             // of the last demo; seconds since 1970
    int64_t           lastVisit    = 0;             // when somebody last got in or out, raced or was offered time
    bool              mustQuit     = false;         // its game was told to, and may not have heard

    // --- Its group
    uint32_t          groupHost = NO_POSITION;      // a slot's number, its own too
    bool              inGroup   = false;            // ends with the group's Quit; the line above only once the machine is ready
    SimulatorOptions  groupOptions{};               // a host's: what its group races, whatever the next one will

    bool IsActive() const { return address != 0; }
    bool LacksDriver() const { return session == FOUND_SESSION && !player; }
};

// --- The whole

enum CashierFlags : uint32_t
{
    CASHIER_KEEP_TIME         = 0x08,       // what is left of a session goes back to its player
    CASHIER_MULTIPLE_SESSIONS = 0x10,       // who still has credit may buy more
    CASHIER_PARK_AT_FINISH    = 0x20,       // these two: the seat comes to rest
    CASHIER_PARK_AT_TIME_OUT  = 0x40,
};

struct T_VENUE_SETTINGS
{
    uint32_t    startHour     = 0;
    uint32_t    finishHour    = 0;
    uint32_t    demoFrequency = 0;      // minutes from one's end to the next; 0 for none
    uint32_t    demoDuration  = 0;      // minutes less one
    uint32_t    cashierFlags  = 0;
    std::string controller;             // an input device's name
};

struct T_VENUE
{
    cVenueDesk&   desk;
    cSessionList& hosts;
    uint16_t      clientPort   = 0;     // where the launch clients listen
    uint16_t      gamePort     = DEFAULT_GAME_PORT;
    uint32_t      firstCabinet = 0;     // the one that the first panel stands for

    T_CATALOGUE      catalogue;
    T_VENUE_SETTINGS settings;
    OptionLocks      locks{};

    TplPtrList<cPlayer>        players;
    TplPtrList<cLaunchRecord>  launches;
    std::vector<cCreditRecord> sales;

    std::array<cSimulatorSlot, MAX_PANELS + 1> slots;
    uint32_t                                   panelCount = 0;

    std::set<std::string> unreadableFiles;      // to be put aside before they are written anew
    bool                  hasUnsavedAccounts = false;       // somebody has logged in, or the disk was full
    int64_t               lastNote           = 0;           // when the refresh last noted what can wait; seconds since 1970

    std::span<cSimulatorSlot> Panels() { return {slots.data(), panelCount}; }
    bool                      Has(CashierFlags flag) const { return settings.cashierFlags & flag; }
};
