/*
 * Reads a named script line in two passes: one accepts every number of fields and only reports a
 * wrong count, the other hands lines of the wanted length to the part's callback. Both passes
 * carry their context in script->user1.
 */
#include "dynamics/handler_line.h"

#include <utility>

#include "exec/core/log.h"

namespace
{
struct T_EXPECTED_LINE
{
    const t_Script* script;
    const char*     name;
    int             fields;
};

void ReportOtherCount(uint16_t, t_sList* fields)
{
    const auto& line = *UserOf<T_EXPECTED_LINE>(FirstField(fields));
    int         count = 0;
    // A list ends in a node without successor, which holds no field, so an empty list counts 0.
    for (T_FIELD_CURSOR field = FirstField(fields); field->succ; field = field->succ)
        ++count;
    if (count != line.fields)
        myprintf(0, "%s: %s needs %d fields, not %d; it isn't used", TextOf(line.script->path), line.name, line.fields, count);
}

void ReadLineOf(t_Script* script, const char* name, int16_t fields, T_SCRIPT_CALLBACK callback, void* user)
{
    // The former value comes back after the read, so a caller that uses user1 itself doesn't lose
    // it.
    const uintptr_t before = std::exchange(script->user1, reinterpret_cast<uintptr_t>(user));
    ReadScriptCommand(script, HANDLERS_SECTION, name, callback, fields);
    script->user1 = before;
}
}

void ReadHandlerLine(t_Script* script, const char* name, int16_t fields, T_SCRIPT_CALLBACK callback, void* part)
{
    if (T_EXPECTED_LINE line = {script, name, fields}; fields != SCRIPT_ALL_FIELDS)
        ReadLineOf(script, name, SCRIPT_ALL_FIELDS, ReportOtherCount, &line);
    ReadLineOf(script, name, fields, callback, part);
}
