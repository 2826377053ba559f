// One line of a script's section "Handlers" for one part of a vehicle.
#pragma once

#include "exec/script/script_user.h"

constexpr char HANDLERS_SECTION[] = "Handlers";

// Reads the line of that name into the part. The callback finds the part with UserOf.
inline void ReadHandlerLine(t_Script* script, const char* name, int16_t fields, T_SCRIPT_CALLBACK callback, void* part)
{
    const uintptr_t user = script->user1;
    script->user1 = reinterpret_cast<uintptr_t>(part);
    ReadScriptCommand(script, HANDLERS_SECTION, name, callback, fields);
    script->user1 = user;
}
