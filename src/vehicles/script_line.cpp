/*
 * Reads and writes script lines through one description of their fields. The caller's function
 * gets a cScriptLine and names its fields in order; each call then either takes the next value
 * from the line or appends one to it, so both directions keep the same order.
 */
#include "vehicles/script_line.h"

#include <utility>

#include "dynamics/handler_line.h"
#include "exec/core/log.h"

void cScriptLine::StartField()
{
    ++m_field;
    // Only the first missing field is logged; m_isShort silences the rest of the line.
    if (HasMore() || m_isShort)
        return;
    m_isShort = true;
    myprintf(0, "%s: %s ends before its field %u\n", TextOf(m_script->path), m_name, m_field);
}

bool cScriptLine::Accepts(double value, const T_FIELD_RANGE& range) const
{
    // A short line has had its message already, but the range still decides whether the value is
    // taken.
    if (!range.Holds(value) && !m_isShort)
        myprintf(0, "%s: field %u of %s is %g, not %g to %g\n", TextOf(m_script->path), m_field, m_name, value, range.lowest,
                 range.highest);
    return range.Holds(value);
}

void cScriptLine::Field(float* value, const T_FIELD_RANGE& range)
{
    if (!IsReading())
        return WriteScriptFloat(m_command, *value);
    StartField();
    const float read = GetScriptFloat(&m_cursor);
    if (Accepts(read, range))
        *value = read;
}

// Gives the value back instead of storing it, so the caller can assign it to a narrower type or an
// enum. When writing, it comes back unchanged.
int32_t cScriptLine::Number(int32_t value, const T_FIELD_RANGE& range)
{
    if (!IsReading())
    {
        WriteScriptLong(m_command, value);
        return value;
    }
    StartField();
    const int32_t read = GetScriptNumber(&m_cursor);
    return Accepts(read, range) ? read : value;
}

void cScriptLine::Field(std::string* text)
{
    if (!IsReading())
        return WriteScriptString(m_command, text->c_str());
    StartField();
    *text = HasMore() ? GetScriptString(&m_cursor) : "";
}

void ReadScriptLine(t_Script* script, const char* section, const char* name, const T_LINE_FIELDS& fields)
{
    struct T_READER
    {
        const t_Script*      script;
        const char*          name;
        const T_LINE_FIELDS& fields;
    } reader = {script, name, fields};

    const auto read = [](uint16_t, t_sList* list)
    {
        const T_READER* of = UserOf<T_READER>(FirstField(list));
        cScriptLine line(of->script, of->name, FirstField(list));
        of->fields(line);
    };
    // The reader lives on this stack frame, so user1 points to it only during the call. Putting
    // the old value back lets a field function read another line of the same script.
    const uintptr_t user = std::exchange(script->user1, reinterpret_cast<uintptr_t>(&reader));
    ReadScriptCommand(script, section, name, read, SCRIPT_ALL_FIELDS);
    script->user1 = user;
}

void ReadScriptLine(t_Script* script, const char* name, const T_LINE_FIELDS& fields)
{
    ReadScriptLine(script, HANDLERS_SECTION, name, fields);
}

void WriteScriptLine(t_Script* script, const char* name, const T_LINE_FIELDS& fields)
{
    cScriptLine line(AddScriptCommandName(script, name));
    fields(line);
}
