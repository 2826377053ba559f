// One line of a car's script. A single function names the line's fields in their order, and serves to read and to write it:
//
//     const auto fields = [&](cScriptLine& line) { line.Field(&radius, {0, 10}); line.Field(&force, {0, 1e7}); };
//     ReadScriptLine(script, "CLUTCH", fields);
//
// A value that is read must lie in its range, or it is reported and its setting stays as it was.
#pragma once

#include <functional>
#include <string>

#include "exec/script/script.h"

// Far wider than what drives well: it only keeps a damaged file from making the physics divide by 0 or overflow.
struct T_FIELD_RANGE
{
    bool Holds(double value) const { return value >= lowest && value <= highest; }

    double lowest, highest;
};
constexpr T_FIELD_RANGE ANY_FACTOR = {-1e4, 1e4};
constexpr T_FIELD_RANGE ANY_ANGLE = {-1.6, 1.6};        // rad
constexpr T_FIELD_RANGE ANY_SHARE = {0, 1};
constexpr T_FIELD_RANGE ANY_BYTE = {0, 255};
constexpr T_FIELD_RANGE ANY_NUMBER = {INT32_MIN, INT32_MAX};

class cScriptLine
{
public:
    cScriptLine(const t_Script* script, const char* name, T_FIELD_CURSOR fields) : m_script(script), m_name(name), m_cursor(fields) {}
    explicit cScriptLine(T_SCRIPT_COMMAND_SAVE* command) : m_command(command) {}

    // A field that the line lacks reads as 0 and is reported.
    void Field(float* value, const T_FIELD_RANGE& range);
    void Field(std::string* text);

    template <std::integral T>
    void Field(T* value, const T_FIELD_RANGE& range)
    {
        *value = static_cast<T>(Number(static_cast<int32_t>(*value), range));
    }

    // For the optional fields at a line's end. They are always written.
    bool HasMore() const { return !IsReading() || m_cursor->succ; }
    bool IsReading() const { return m_script != nullptr; }

private:
    int32_t Number(int32_t value, const T_FIELD_RANGE& range);
    void    StartField();
    bool    Accepts(double value, const T_FIELD_RANGE& range) const;

    const t_Script*        m_script = nullptr;
    const char*            m_name = nullptr;
    T_FIELD_CURSOR         m_cursor = nullptr;
    uint32_t               m_field = 0;             // being read, from 1
    bool                   m_isShort = false;       // and that has been reported
    T_SCRIPT_COMMAND_SAVE* m_command = nullptr;
};

using T_LINE_FIELDS = std::function<void(cScriptLine& line)>;

// Reading calls the function only when the section has such a line.
void ReadScriptLine(t_Script* script, const char* name, const T_LINE_FIELDS& fields);      // of the section "Handlers"
void ReadScriptLine(t_Script* script, const char* section, const char* name, const T_LINE_FIELDS& fields);
void WriteScriptLine(t_Script* script, const char* name, const T_LINE_FIELDS& fields);
