// The director's three small dialogs. OK stores into the record, and gives true.
#pragma once

#include "server/launch_manager/venue.h"

class QWidget;

bool EditSimulatorType(QWidget* owner, cSimulatorType* type);
bool EditSessionType(QWidget* owner, const T_CATALOGUE& catalogue, cSessionType* formula);
bool EditCabinet(QWidget* owner, const T_VENUE& venue, cCabinet* cabinet);      // its categories change at once
