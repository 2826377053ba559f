// Languages and the texts of the interface, looked up by number.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/script/script.h"

struct T_LANGUAGE : t_Node
{
    STRING   languageName;      // also the node's name
    STRING   text;              // as shown
    uint32_t index;
    uint8_t  ordinalRule;
    uint8_t  second;
    uint16_t code;              // host language identifier, 0x409 for English
};

struct T_MTEXT
{
    T_TABLE_OF<STRING> texts;
    int16_t            language;    // -1: none loaded
    uint16_t           ready;
};

void     AddLanguage(const char* name, const char* text, uint8_t ordinalRule, uint32_t index, uint16_t code, uint8_t second);
void     FreeLanguage(t_Node* language);      // destructor of the list "Languages"; the list frees the record
void     InstallLangs();
void     SetCurrentLanguage(uint8_t index);
uint16_t GetLanguageCode(uint32_t index);
const char* GetSystemScriptPath();

void        InitMText(T_MTEXT* table, uint32_t count = 0);
void        FreeMText(T_MTEXT* table);
bool        InstallMTextFromScript(T_MTEXT* table, const char* path, const char* section);
bool        InstallMTextByName(T_MTEXT* table, const char* file, const char* section);     // "Scripts\<file>.xml"
const char* GetFieldInMText(const T_MTEXT* table, uint32_t number);

// A text as a format, when its conversions are those of the pattern; else the pattern.
const char* CheckedFormat(const char* text, const char* pattern) __attribute__((format_arg(2)));

// --- The cells of an XML spreadsheet
struct T_XML_RANGE
{
    const char* start;
    const char* end;
};
bool        FindScriptLanguageMarker(t_Script* script);
bool        FindXmlSection(t_Script* script, const char* name);
bool        ReadXmlRow(t_Script* script, t_List* cells);        // T_XML_CELL
const char* FindXmlElement(T_XML_RANGE* range, const char* start, const char* end, const char* tag);

struct T_XML_CELL : t_Node
{
    STRING text;                // also the node's name
};
