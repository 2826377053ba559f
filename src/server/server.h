// Marvane, the server program. One option chooses what it is: the master browser of online play, a venue's launch manager, the
// launch client on a simulator, or the console of an outside service.
//
//     program.cpp       start, main loop and end                 application.h     the one record that all of it shares
//     service.cpp       what a mode starts and stops             main_dialog.cpp   what the windows' commands and refreshes do
//     core/             the UDP server of all network modes, its list of sessions, logs, clocks and the timer thread
//     master_browser/   listed games, users and profiles, the database, ratings
//     launch_client/    starts the game for a launch manager, and flies a drone for the game
//     console/          the client of an outside service
//     launch_manager/   a venue's simulators, players and takings
//     windows/          all that needs Qt: a library, loaded only when something is shown
//
// Threads: the main one has the windows; the receive thread handles every datagram; the timer thread refreshes the page; the
// master browser has one more that waits for the database.
#pragma once

#include "server/application.h"
#include "server/main_dialog.h"
#include "server/program.h"
#include "server/service.h"
#include "server/texts.h"
