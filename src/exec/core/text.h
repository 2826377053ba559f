// Text services: owned texts, numbers and units in words, number parsers, names and paths.
// A path uses "\" between its parts; the host layer alone knows what that means on this machine.
#pragma once

#include <cstdint>

// An owned text. Zero bytes are an empty one.
struct STRING
{
    char*    text;
    uint32_t size;      // bytes of the buffer, 0 without one
};

void  allocString(const char* text, char** copy, uint32_t* size);
char* AllocString(STRING* string, const char* text);    // the text may lie inside the string's own buffer
void  FreeString(STRING* string);

// The text, never null.
inline const char* TextOf(const STRING& string)
{
    return string.text ? string.text : "";
}

// --- Numbers in the current language. Each writes into the buffer and returns it.
char* MemUnit(uint64_t bytes, char* buffer);
char* MemUnitFrom(uint64_t value, char* buffer, uint32_t firstUnit);
char* MemUnitExact(uint64_t bytes, char* buffer);
char* DecimalUnit(int64_t value, char* buffer);
char* TimeUnit(uint32_t microseconds, char* buffer);
char* NominalUnit(uint32_t value, char* buffer);

struct T_DATE
{
    int32_t year;
    int32_t month;      // 1 to 12
    int32_t day;
};
char* DateUnit(const T_DATE* date, char* buffer, bool shortForm);

void InitUnits();       // loads the unit words of the current language
void LoadUnits();       // again after a change of language
void FreeUnits();

// --- Text to number
int32_t  ParseLong(const char* text);
uint32_t ParseULong(const char* text);
int16_t  ParseShort(const char* text);
uint16_t ParseUShort(const char* text);
int8_t   ParseChar(const char* text);
float    ParseFloat(const char* text);
bool     IsNumber(const char* text);

// --- Texts
uint32_t StripLeadingSpaces(char* text, uint32_t size);
void     StripTrailingSpaces(char* text);
uint32_t CountNonSpaces(const char* text);
void     StripNumbers(char* destination, const char* source);
void     GetNumbers(char* destination, const char* source);
int32_t  FindSubString(const char* text, uint32_t flag, const char* part);
int      CompareNoCase(const char* a, const char* b);   // ASCII letters only; below, at or above 0
char     ToUpperChar(char character);                   // a-z only, as the next three
char     ToLowerChar(char character);
char*    ToUpper(char* text);
char*    ToLower(char* text);

// --- Paths: destination first. The destination may be the source.
void        StripPath(char* destination, const char* path);         // the last part
void        XGetPath(char* destination, const char* path);          // all before the last "\"
void        StripExt(char* destination, const char* name);
void        GetExtension(char* destination, const char* name);      // in capitals, without its point
void        StripPathAndExt(char* destination, const char* path);
bool        ExtensionExists(const char* name);
void        AddBackSlashToPath(char* path);
void        StripTrailingSlash(char* path);
const char* GetPathPartial(const char* path);
