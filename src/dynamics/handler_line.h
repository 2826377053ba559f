// One line of a script's section "Handlers" for one part of a vehicle.
#pragma once

#include "exec/script/script_user.h"

constexpr char HANDLERS_SECTION[] = "Handlers";

// Reads the line of that name into the part. The callback finds the part with UserOf. A line with another number of fields
// counts for nothing, and is reported.
void ReadHandlerLine(t_Script* script, const char* name, int16_t fields, T_SCRIPT_CALLBACK callback, void* part);
