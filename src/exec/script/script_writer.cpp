// Writing one section of a script back into its file.
#include "exec/script/script_writer.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <string>
#include <string_view>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/script/script_text.h"

namespace
{
constexpr char LINE_END[] = "\r\n";

// Held from reading a file to writing it back: two tasks may save different sections of one script.
std::mutex fileLock;

void FreeCommand(t_sNode* node)
{
    auto* command = static_cast<T_SCRIPT_COMMAND_SAVE*>(node);
    // The texts of the fields need no release of their own, since AddField puts each into the
    // block of its node.
    EmptySList(&command->fields, nullptr, sizeof(T_SCRIPT_FIELD));
    FreeMem(command->name);
}

void AddField(T_SCRIPT_COMMAND_SAVE* command, const std::string& text)
{
    // A command that could not be made arrives here as null, so callers may write its fields
    // without checking first.
    if (!command)
        return;
    // One block holds the node and, right behind it, the text with its zero: "12" asks for three
    // bytes more than the node.
    auto* field = static_cast<T_SCRIPT_FIELD*>(NewSTail(&command->fields, sizeof(T_SCRIPT_FIELD) + text.size() + 1));
    if (!field)
        return;
    field->text = {reinterpret_cast<char*>(field + 1), uint32_t(text.size() + 1)};
    memcpy(field->text.text, text.c_str(), text.size() + 1);
}

std::string InDoubleQuotes(const std::string& text)
{
    return '"' + text + '"';
}

// The only form in which a field may hold a double quote.
std::string InSingleQuotes(const char* text)
{
    std::string quoted = "'";
    for (; *text; ++text)
    {
        // A quote of this kind would end the field early, and a bare backslash would be taken for
        // an escape. The text a"b'c becomes 'a"b\'c'.
        if (*text == '\'' || *text == '\\')
            quoted += '\\';
        quoted += *text;
    }
    return quoted + "'";
}

// Whether the reader would see something else than this one field.
bool NeedsQuotes(const char* text)
{
    for (const char* position = text; *position; ++position)
        if (IsDelimiter(*position) || strchr("['\"", *position))
            return true;
    return strstr(text, "//") || strstr(text, "/*");
}

std::string LayOutSection(const t_Script* script)
{
    // A section "Cars" with the command SPEED and the fields 10 and 20 becomes "[Cars]",
    // "SPEED=10,20" and an empty line. A command without fields still gets its "SPEED=".
    std::string section = std::string("[") + TextOf(script->sectionName) + "]" + LINE_END;
    for (const T_SCRIPT_COMMAND_SAVE* command : NodesOf<T_SCRIPT_COMMAND_SAVE>(script->writeList))
    {
        section += std::string(command->name) + "=";
        const char* separator = "";
        for (const T_SCRIPT_FIELD* field : NodesOf<T_SCRIPT_FIELD>(command->fields))
        {
            section += separator + std::string(field->text.text);
            separator = ",";
        }
        section += LINE_END;
    }
    return section + LINE_END;
}

// The file as it is now. What was read when the script was opened serves when the file is gone.
std::string ReadCurrentText(const t_Script* script, uint32_t cryptMode)
{
    // The file is read anew, not taken from the open script, so that sections saved by others in
    // the meantime survive.
    uint8_t* bytes = LoadFile(script->path.text, cryptMode);
    if (!bytes)
        return std::string(script->textStart, script->textEnd);
    std::string text(reinterpret_cast<char*>(bytes), GetLoadFileSize());
    FreeMem(bytes);
    return text;
}

// Without the lines of comment right above the next marker: they speak of the section there.
size_t OwnLength(std::string_view section)
{
    while (section.ends_with('\n'))
    {
        // The search starts in front of the closing line feed, and without an earlier one npos + 1
        // gives 0, the section's start. Of "[A]\nx=1\n// B\n", 13 bytes long, the last line starts
        // at 8. It is a comment and goes, then "x=1" ends the loop and 8 is returned. An empty
        // line below a comment ends it at once, so that such a comment stays with its section.
        const size_t lastLine = section.rfind('\n', section.size() - 2) + 1;
        if (!section.substr(lastLine).starts_with("//"))
            break;
        section = section.substr(0, lastLine);
    }
    return section.size();
}

// In place of the old section of that name, else at the end. Nobody would read it behind the character that ends a text, and a power
// cut may have filled a file with those.
void PutSection(std::string* text, const char* name, const std::string& section)
{
    text->erase(std::find_if(text->begin(), text->end(), IsTextEnd), text->end());
    const char* start  = text->data();
    const char* end    = start + text->size();
    const char* behind = FindSection(start, end, name);
    if (behind)
    {
        // FindSection points behind the "]", so the way back is the name and its two brackets: 6
        // bytes for "[Cars]".
        const char* marker = behind - strlen(name) - strlen("[]");
        // These pointers lead into the text's own buffer. Both the offset and the length are
        // worked out before the replacement moves anything, and none of the pointers may be used
        // after it.
        text->replace(size_t(marker - start), OwnLength({marker, FindMarkerStart(behind, end)}), section);
        return;
    }
    // The new marker has to begin a line of its own, also when the file's last line was never
    // ended.
    if (!text->empty() && text->back() != '\n')
        *text += LINE_END;
    *text += section;
}
}

void EmptyWriteList(t_sList* commands)
{
    EmptySList(commands, FreeCommand, sizeof(T_SCRIPT_COMMAND_SAVE));
}

// Each section goes through the same order: this call, then the commands with their fields into
// the returned list, then FinishWriteScript. That one frees the section's name but leaves the list
// filled, so it is emptied here before anything new is added.
t_sList* StartWriteScript(t_Script* script, const char* section)
{
    AllocString(&script->sectionName, section);
    EmptyWriteList(&script->writeList);
    return &script->writeList;
}

// Lays out the write list, puts it into the file's present text, saves that and lets the script go
// on reading from the new text. When saving fails, the script keeps the text it had. The section's
// name is gone by then, so another attempt has to begin with StartWriteScript.
bool FinishWriteScript(t_Script* script, uint32_t cryptMode)
{
    const std::lock_guard lock(fileLock);
    std::string           text = ReadCurrentText(script, cryptMode);
    PutSection(&text, TextOf(script->sectionName), LayOutSection(script));
    FreeString(&script->sectionName);
    if (SaveFile(script->path.text, text.data(), text.size(), cryptMode) != FILE_OK)
    {
        myprintf(0, "FinishWriteScript: Could not save file %s", script->path.text);
        return false;
    }

    T_SCRIPT_TEXT* saved = NewScriptText(text.data(), uint32_t(text.size()));
    // The file is already written at this point, so a missing copy is no failure. The script
    // merely goes on with its old text.
    if (!saved)
        return true;
    // The new text is made known for later openings first. Then the script gives back its use of
    // the old one and takes over the use that came with NewScriptText, which is why the new text
    // isn't released here.
    ReplaceSharedText(saved, script->path.text, cryptMode);
    ReleaseScriptText(script->shared);
    SetScriptText(script, saved);
    return true;
}

T_SCRIPT_COMMAND_SAVE* WriteScriptCommand(t_sList* list, const T_SCRIPT_COMMAND* commands, uint16_t id)
{
    const char* name = FindScriptCommandName(commands, id);
    if (name)
        return WriteScriptCommandName(list, name);
    ENGINE_FAULT("WriteScriptCommand: No command has the id %d", id);
    return nullptr;
}

T_SCRIPT_COMMAND_SAVE* WriteScriptCommandName(t_sList* list, const char* name)
{
    T_SCRIPT_COMMAND_SAVE* command = NewSTailOf<T_SCRIPT_COMMAND_SAVE>(list);
    if (!command)
        return nullptr;
    uint32_t size;
    allocString(name, &command->name, &size);
    // The command is already linked into the list, but its own list has to be set up before
    // AddField can append to it.
    InitSList(&command->fields);
    return command;
}

T_SCRIPT_COMMAND_SAVE* AddScriptCommandName(t_Script* script, const char* name)
{
    return WriteScriptCommandName(&script->writeList, name);
}

// For text that may already be laid out as several fields: 1,2,3 goes out unchanged and is read
// back as three. Quotes are added only around an empty text, or around one with a blank or a
// single quote that doesn't start with a double quote itself. Unlike in WriteScriptString, the
// text must not be null.
void WriteScriptData(T_SCRIPT_COMMAND_SAVE* command, const char* text)
{
    const bool quote = !text[0] || (text[0] != '"' && strpbrk(text, " '"));
    AddField(command, quote ? InDoubleQuotes(text) : text);
}

void WriteScriptString(T_SCRIPT_COMMAND_SAVE* command, const char* text)
{
    // An empty pair of quotes keeps the field's place, so the fields behind it don't move up.
    if (!text || !text[0])
        AddField(command, InDoubleQuotes(""));
    else if (!NeedsQuotes(text))
        AddField(command, text);
    else
        AddField(command, strchr(text, '"') ? InSingleQuotes(text) : InDoubleQuotes(text));
}

void WriteScriptULong(T_SCRIPT_COMMAND_SAVE* command, uint32_t value)
{
    AddField(command, std::to_string(value));
}

void WriteScriptLong(T_SCRIPT_COMMAND_SAVE* command, int32_t value)
{
    AddField(command, std::to_string(value));
}

void WriteScriptHex(T_SCRIPT_COMMAND_SAVE* command, uint32_t value)
{
    // The "0x" is what ParseNumber tells hex by: 255 is written as 0xff and read back as 255.
    AddField(command, FormatText("0x%x", value));
}

void WriteScriptUWord(T_SCRIPT_COMMAND_SAVE* command, uint16_t value)
{
    WriteScriptULong(command, value);
}

void WriteScriptWord(T_SCRIPT_COMMAND_SAVE* command, int16_t value)
{
    WriteScriptLong(command, value);
}

void WriteScriptUByte(T_SCRIPT_COMMAND_SAVE* command, uint8_t value)
{
    WriteScriptULong(command, value);
}

void WriteScriptByte(T_SCRIPT_COMMAND_SAVE* command, int8_t value)
{
    WriteScriptLong(command, value);
}

void WriteScriptFloat(T_SCRIPT_COMMAND_SAVE* command, float value)
{
    // Six decimals are kept: 0.1 becomes "0.100000", and 0.0000001 becomes "0.000000".
    AddField(command, FormatText("%f", value));
}
