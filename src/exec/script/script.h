// Text scripts: "[SECTION]" markers followed by lines of fields. Callers read a section through a command table.
//
//     static const T_SCRIPT_COMMAND commands[] = {{"LANG", 0, 6}, {"PATH", 1, 1}, {}};
//     GenericReadScript(path, "Exec", commands, ReadExecCommand, 0, user);
//
// Fields are separated by blanks, tabs, "," "=" "<" ">" "|" and may be quoted; "//" starts a comment.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/resource/resource.h"

struct T_SCRIPT_COMMAND
{
    const char* name;           // null ends the table
    uint16_t    id;
    int16_t     arguments;      // fields to read, of this line and the next; SCRIPT_ALL_FIELDS: all up to the end of the line
};
constexpr int16_t SCRIPT_ALL_FIELDS = 0x7fff;

struct T_VAL2STRING
{
    uint32_t    code;
    const char* text;           // null ends the table
};

// One field, as a command's callback gets it. The text lies in the node's own block: code that keeps it must copy it.
struct T_SCRIPT_FIELD : t_sNode
{
    STRING    text;
    uintptr_t user1;
    uintptr_t user2;
};

struct T_SCRIPT_TEXT;           // bytes shared by the scripts opened from one file

struct t_Script : T_RESOURCE
{
    STRING         path;
    STRING         field;           // read last
    T_SCRIPT_TEXT* shared;
    const char*    textStart;
    const char*    textEnd;         // one past the last byte; no terminator
    const char*    position;        // where the next field is read
    uint16_t       state;           // bit 0: end of section or text reached
    t_sList        writeList;       // writer: T_SCRIPT_COMMAND_SAVE of the new section
    STRING         sectionName;     // writer
    uintptr_t      user1;           // copied into every field
    uintptr_t      user2;
};

// A callback copies the list's first node into a cursor and takes fields from it, as long as the cursor has a successor;
// the list is the reader's. The user words can be read at every cursor, also behind the last field.
using T_SCRIPT_CALLBACK = void (*)(uint16_t id, t_sList* fields);
using T_FIELD_CURSOR = t_sNode*;

// The crypt mode of an exported game's scripts. A plain file goes before an encrypted one.
constexpr uint32_t EXPORTED_SCRIPT = 1;

void InitScripts();

t_Script* OpenScript(const char* path, uint32_t cryptMode = 0, const void* block = nullptr, uint32_t blockSize = 0);
bool      GenericReadScript(const char* path, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                            uint32_t cryptMode = 0, uintptr_t user1 = 0, uintptr_t user2 = 0);
bool      ReadScriptCommands(t_Script* script, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback);
bool      ReadScriptCommand(t_Script* script, const char* section, const char* name, T_SCRIPT_CALLBACK callback, int16_t arguments);
bool      FindMarker(t_Script* script, const char* section);
bool      FindMarkerFrom(t_Script* script, const char* section, const char* start);
const char* GetField(t_Script* script);             // in capitals; null at the end of the section
bool      ReadScriptToken(t_Script* script);        // true when the field was double-quoted
bool      IsRestOfLineEmpty(const t_Script* script);

// --- Fields to values; "Missing parameter" or 0 when none is left. Each moves the cursor on.
inline T_FIELD_CURSOR FirstField(const t_sList* fields) { return fields->head; }
const char* GetScriptString(T_FIELD_CURSOR* cursor);
const char* GetScriptUpperString(T_FIELD_CURSOR* cursor);
int32_t     GetScriptNumber(T_FIELD_CURSOR* cursor);
float       GetScriptFloat(T_FIELD_CURSOR* cursor);
int32_t     GetScriptValue(const T_VAL2STRING* names, T_FIELD_CURSOR* cursor);      // a number or a name
float       GetScriptFloatValue(const T_VAL2STRING* names, T_FIELD_CURSOR* cursor);
uint32_t    CalcHexNumber(const char* text);
int32_t     ParseNumber(const char* text);          // "0x" hexadecimal, else decimal
const char* FindScriptCommandName(const T_SCRIPT_COMMAND* commands, uint16_t id);
uint32_t    ReadLine(char* destination, const char* source, const char* end);       // bytes consumed

const char* FindV2SByCode(const T_VAL2STRING* table, uint32_t code);
uint32_t    FindV2SByString(const T_VAL2STRING* table, const char* text);           // 0 when absent
uint32_t    CountV2S(const T_VAL2STRING* table);

// --- Writing a section back: OpenScriptToWrite, StartWriteScript, commands with their fields, FinishWriteScript.
struct T_SCRIPT_COMMAND_SAVE : t_sNode
{
    char*   name;       // owned
    t_sList fields;     // T_SCRIPT_FIELD, as they will stand in the file
};

// Null for an id that the table lacks; fields written to null go nowhere.
t_Script*              OpenScriptToWrite(const char* path);         // a new one when there is no such file
t_sList*               StartWriteScript(t_Script* script, const char* section);
bool                   FinishWriteScript(t_Script* script, uint32_t cryptMode = 0);
T_SCRIPT_COMMAND_SAVE* WriteScriptCommand(t_sList* list, const T_SCRIPT_COMMAND* commands, uint16_t id);
T_SCRIPT_COMMAND_SAVE* WriteScriptCommandName(t_sList* list, const char* name);
T_SCRIPT_COMMAND_SAVE* AddScriptCommandName(t_Script* script, const char* name);
void WriteScriptData(T_SCRIPT_COMMAND_SAVE* command, const char* text);             // as it is
void WriteScriptString(T_SCRIPT_COMMAND_SAVE* command, const char* text);           // quoted when needed
void WriteScriptULong(T_SCRIPT_COMMAND_SAVE* command, uint32_t value);
void WriteScriptLong(T_SCRIPT_COMMAND_SAVE* command, int32_t value);
void WriteScriptHex(T_SCRIPT_COMMAND_SAVE* command, uint32_t value);
void WriteScriptUWord(T_SCRIPT_COMMAND_SAVE* command, uint16_t value);
void WriteScriptWord(T_SCRIPT_COMMAND_SAVE* command, int16_t value);
void WriteScriptUByte(T_SCRIPT_COMMAND_SAVE* command, uint8_t value);
void WriteScriptByte(T_SCRIPT_COMMAND_SAVE* command, int8_t value);
void WriteScriptFloat(T_SCRIPT_COMMAND_SAVE* command, float value);
