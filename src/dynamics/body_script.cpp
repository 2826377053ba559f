// A body as a line of a script's section "Handlers".
#include <algorithm>
#include <cmath>

#include "dynamics/body.h"
#include "dynamics/handler_line.h"
#include "exec/core/log.h"

static constexpr char    LINE[] = "BODY";
static constexpr int16_t FIELDS = 7;            // mass, half sizes, centre of mass

struct T_BODY_LINE
{
    T_RIGID_BODY*   body;
    const t_Script* script;
};

static fvector ReadVector(T_FIELD_CURSOR* cursor)
{
    const float x = GetScriptFloat(cursor);
    const float y = GetScriptFloat(cursor);
    const float z = GetScriptFloat(cursor);
    return {x, y, z};
}

static void BodyCommand(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    const auto [body, script] = *UserOf<T_BODY_LINE>(cursor);
    const float   mass = GetScriptFloat(&cursor);
    // The line holds half sizes, the inertia is set from full ones.
    const fvector size = ReadVector(&cursor) * 2.0f;
    const fvector centreOfMass = ReadVector(&cursor);

    // A plate turns like any other body, a rod or a point has nothing to resist a turn.
    const int extents = (size.x != 0.0f) + (size.y != 0.0f) + (size.z != 0.0f);
    // Written as a negation so that a mass that is no number is refused too. A refused line leaves
    // the body as it was.
    if (!(mass > 0.0f) || extents < 2)
    {
        myprintf(0, "%s: %s has mass %g, size %g %g %g", TextOf(script->path), LINE, static_cast<double>(mass),
                 static_cast<double>(size.x), static_cast<double>(size.y), static_cast<double>(size.z));
        return;
    }
    SetBodyMass(body, mass);
    SetBodyBoxInertia(body, size.x, size.y, size.z);
    body->centreOfMass = centreOfMass;
}

void RegisterBodyHandlers(T_RIGID_BODY* body, t_Script* script)
{
    // Lives only until this function returns, so a pointer to it must not be kept.
    T_BODY_LINE line = {body, script};
    ReadHandlerLine(script, LINE, FIELDS, BodyCommand, &line);
}

void WriteBodySection(const T_RIGID_BODY* body, t_Script* script)
{
    const fvector& inertia = body->inertia;
    const float    sum = inertia.x + inertia.y + inertia.z;
    // Undoes the inertia of a box, for which sum - 2 * own is a sixth of the mass times the full
    // size squared. Mass 12 and inertia 52, 40, 20 have the sum 112, so x gives 1.5 / 12 * (112 -
    // 104) = 1 and a half size of 1. The floor of 0 keeps a negative value out of the root.
    const auto     halfSize = [&](float own) { return std::sqrt(std::max(1.5f * body->inverseMass * (sum - 2.0f * own), 0.0f)); };
    // In the order in which BodyCommand reads them.
    const float values[FIELDS] = {body->mass, halfSize(inertia.x), halfSize(inertia.y), halfSize(inertia.z),
                                  body->centreOfMass.x, body->centreOfMass.y, body->centreOfMass.z};
    T_SCRIPT_COMMAND_SAVE* command = AddScriptCommandName(script, LINE);
    for (const float value : values)
        WriteScriptFloat(command, value);
}
