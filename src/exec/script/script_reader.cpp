// Reading scripts: fields, sections and the commands in them.
#include <algorithm>
#include <cstring>

#include "exec/memory/memory.h"
#include "exec/script/script.h"
#include "exec/script/script_text.h"

namespace
{
constexpr size_t   FIELD_SIZE  = 1024;      // with its terminator; longer fields are cut
constexpr uint16_t END_REACHED = 1;         // in t_Script::state

// The field being read.
class cFieldText
{
public:
    void Append(const char* from, const char* to)
    {
        // One byte stays reserved for the terminator. With 1020 characters held and 10 to add,
        // 1024 - 1 - 1020 leaves room for 3.
        const size_t length = std::min(size_t(to - from), FIELD_SIZE - 1 - m_length);
        memcpy(m_text + m_length, from, length);
        m_length += length;
    }

    const char* Text()
    {
        m_text[m_length] = 0;
        return m_text;
    }

private:
    char   m_text[FIELD_SIZE];
    size_t m_length = 0;
};

bool IsAtTextEnd(const char* position, const char* end)
{
    // The end is compared first, because the byte at end must not be taken for text.
    return position == end || IsTextEnd(*position);
}

// Over delimiters and comments to the next field, on this line alone or on any.
const char* FindField(const char* position, const char* end, bool onLine)
{
    while (!IsAtTextEnd(position, end))
    {
        // Asked before the delimiters, so that a line end stops the search even if it counts as
        // one.
        if (onLine && IsLineEnd(*position))
            break;
        if (IsDelimiter(*position))
            ++position;
        else if (IsCommentStart(position, end))
            position = SkipComment(position, end);
        else
            break;
    }
    return position;
}

// Both return the position behind the closing quote.
const char* ReadDoubleQuoted(cFieldText* field, const char* position, const char* end)
{
    const char* start = ++position;
    // Line ends do not stop this loop, so a double-quoted field may run over several lines.
    // Without a closing quote it takes the rest of the text.
    while (!IsAtTextEnd(position, end) && *position != '"')
        ++position;
    field->Append(start, position);
    return IsAtTextEnd(position, end) ? position : position + 1;
}

const char* ReadSingleQuoted(cFieldText* field, const char* position, const char* end)
{
    for (++position; !IsAtTextEnd(position, end); ++position)
    {
        if (*position == '\'')
            return position + 1;
        // A backslash is dropped and the character behind it taken as it is: 'it\'s' gives it's. A
        // backslash right before the text's end is kept.
        if (*position == '\\' && !IsAtTextEnd(position + 1, end))
            ++position;
        field->Append(position, position + 1);
    }
    return position;
}

// True when the line holds another field, where the script then stands; else it stands at the line's end.
bool FindFieldOnLine(t_Script* script)
{
    script->position = FindField(script->position, script->textEnd, true);
    return !IsAtTextEnd(script->position, script->textEnd) && !IsLineEnd(*script->position);
}

void AppendField(const t_Script* script, t_sList* fields)
{
    // The text lies behind its node, in one block.
    const uint32_t size  = uint32_t(strlen(script->field.text) + 1);
    // Node and text are one allocation, so they also go together when the list is emptied.
    auto*          field = static_cast<T_SCRIPT_FIELD*>(NewSTail(fields, sizeof(T_SCRIPT_FIELD) + size));
    if (!field)
        return;
    field->text  = {reinterpret_cast<char*>(field + 1), size};
    field->user1 = script->user1;
    field->user2 = script->user2;
    memcpy(field->text.text, script->field.text, size);
}

void ReadFields(t_Script* script, int16_t arguments, t_sList* fields)
{
    // With a count, missing fields are taken from the following lines. With SCRIPT_ALL_FIELDS the
    // line's end stops the loop, and a line without fields gives an empty list.
    for (int16_t read = 0; arguments == SCRIPT_ALL_FIELDS ? FindFieldOnLine(script) : read < arguments; ++read)
    {
        ReadScriptToken(script);
        // Tested before appending, because the token read at the end of the text is empty and no
        // field. A last field that touches the end does not set the bit yet.
        if (script->state & END_REACHED)
            return;
        AppendField(script, fields);
    }
}

// The fields of one line. The node at a list's end is a piece of its header. Here it is a whole field, without text but
// with the user words: a callback finds them by its cursor, whether the line has fields or not.
struct T_LINE_FIELDS
{
    t_sList   list;
    STRING    noText;
    uintptr_t user1;
    uintptr_t user2;
};
// A cursor behind the last field points at the list's tail and is read as a T_SCRIPT_FIELD. The
// user words must therefore lie as far behind tail as they do in a real field; a change to either
// layout stops here.
static_assert(offsetof(T_LINE_FIELDS, user1) == offsetof(t_sList, tail) + offsetof(T_SCRIPT_FIELD, user1));

const T_SCRIPT_COMMAND* FindCommand(const T_SCRIPT_COMMAND* commands, const char* name)
{
    // The first match wins when a name stands twice in the table.
    for (; commands->name; ++commands)
        if (CompareNoCase(commands->name, name) == 0)
            return commands;
    return nullptr;
}

void RunCommand(t_Script* script, const T_SCRIPT_COMMAND* command, T_SCRIPT_CALLBACK callback)
{
    T_LINE_FIELDS fields{.user1 = script->user1, .user2 = script->user2};
    InitSList(&fields.list);
    ReadFields(script, command->arguments, &fields.list);
    // A line with more fields than the table allows gets no callback: with one argument, "PATH a
    // b" leaves b over and is not reported.
    if (IsRestOfLineEmpty(script))
        callback(command->id, &fields.list);
    EmptySList(&fields.list, nullptr, sizeof(T_SCRIPT_FIELD));
}
}

bool ReadScriptToken(t_Script* script)
{
    const char* end      = script->textEnd;
    const char* position = FindField(script->position, end, false);
    cFieldText  field;
    bool        quoted = false;
    if (IsAtTextEnd(position, end))
        script->state |= END_REACHED;

    // Pieces are joined until a delimiter, a comment or a closing quote. From ab"c d"e the first
    // token is abc d, and e is left for the next one.
    while (position != end && !IsDelimiter(*position) && !IsCommentStart(position, end))
    {
        if (*position == '"')
        {
            position = ReadDoubleQuoted(&field, position, end);
            quoted   = true;
            break;
        }
        // SkipQuoted returns its own start when the quote does not close on this line.
        if (*position == '\'' && SkipQuoted(position, end) != position)      // else an apostrophe: Driver's
        {
            position = ReadSingleQuoted(&field, position, end);
            break;
        }
        const char* start = position;
        // The first character is taken untested: it may be an apostrophe or a slash that stops
        // this loop, and the position must still move. Stopping at a slash lets the outer loop
        // look for a comment, so a/b stays one field and a//b ends after a.
        do
            ++position;
        while (position != end && !IsDelimiter(*position) && !strchr("\"'/", *position));
        field.Append(start, position);
    }
    script->position = position;
    AllocString(&script->field, field.Text());
    return quoted;
}

const char* GetField(t_Script* script)
{
    bool quoted;
    // Empty tokens, such as a pair of quotes with nothing inside, are passed over here, while
    // ReadFields keeps them as arguments.
    do
        quoted = ReadScriptToken(script);
    while (!script->field.text[0] && !(script->state & END_REACHED));

    // The next section begins here.
    if (script->field.text[0] == '[' && !quoted)
        script->state |= END_REACHED;
    return script->state & END_REACHED ? nullptr : ToUpper(script->field.text);
}

bool IsRestOfLineEmpty(const t_Script* script)
{
    const char* end      = script->textEnd;
    const char* position = script->position;
    // Fewer characters than the delimiters between fields: brackets and "=" may trail a command,
    // but a further comma counts as content.
    while (!IsAtTextEnd(position, end) && strchr(" \t=()", *position))
        ++position;
    return IsAtTextEnd(position, end) || IsLineEnd(*position) || IsCommentStart(position, end);
}

bool FindMarkerFrom(t_Script* script, const char* section, const char* start)
{
    const char* found = FindSection(start, script->textEnd, section);
    // The position stays where it was when the section is missing.
    if (found)
        script->position = found;
    return found;
}

bool FindMarker(t_Script* script, const char* section)
{
    return FindMarkerFrom(script, section, script->textStart);
}

bool ReadScriptCommands(t_Script* script, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback)
{
    // The bit stays set after a section was read to its end. Left standing, it would make GetField
    // return null at once.
    script->state &= uint16_t(~END_REACHED);
    script->position = script->textStart;
    // Without a section, reading starts at the top of the text and ends at the first marker.
    if (section && !FindMarker(script, section))
        return false;

    while (const char* name = GetField(script))
    {
        if (const T_SCRIPT_COMMAND* command = FindCommand(commands, name))
            RunCommand(script, command, callback);
        else
            while (FindFieldOnLine(script))
                ReadScriptToken(script);
    }
    return true;
}

bool ReadScriptCommand(t_Script* script, const char* section, const char* name, T_SCRIPT_CALLBACK callback, int16_t arguments)
{
    // The callback gets id 0, and it runs for every fitting line of the section, not just the
    // first.
    const T_SCRIPT_COMMAND commands[] = {{name, 0, arguments}, {}};
    return ReadScriptCommands(script, section, commands, callback);
}
