// What the director changes. It lasts once he saves. Whatever refers to a type, formula or cabinet by its position follows when
// that moves, and refers to none when it goes.
#pragma once

#include <functional>

#include "server/launch_manager/venue.h"

// Machines that answer become cabinets. Their answers come in while `wait` lets so many milliseconds pass.
void DetectSimulators(T_VENUE& venue, const std::function<void(uint32_t)>& wait);

// --- The catalogue
void NewSimulatorType(T_VENUE& venue, const cSimulatorType& type);      // unless its name is taken
void RemoveSimulatorType(T_VENUE& venue, uint32_t position);            // and the formulas that gave time only on it
void RemoveSessionType(T_VENUE& venue, uint32_t position);
void RemoveCabinet(T_VENUE& venue, uint32_t position);

bool MayOfferCategory(const T_VENUE& venue, const cCabinet& cabinet, const cCategory& category);        // as its seats allow

void SetDemo(T_VENUE& venue, uint32_t frequency, uint32_t duration);    // as in the settings; one that is too long is shortened

// --- Each of these saves all that he has changed. The first two ask.
void ResetActivityLog(T_VENUE& venue);
void ResetCashierLog(T_VENUE& venue);
bool SaveAdministration(T_VENUE& venue, const std::string& directorPassword, const std::string& adminPassword);
