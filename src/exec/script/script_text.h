// The bytes of script files and their grammar below the field, for the script reader and writer.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

// Fields end at these.
constexpr bool IsDelimiter(char c)
{
    switch (c)
    {
    case 0: case '\t': case '\n': case '\r': case 0x1A: case ' ':
    case '(': case ')': case ',': case '<': case '=': case '>': case '|':
        return true;
    default:
        return false;
    }
}

constexpr bool IsTextEnd(char c) { return c == 0 || c == 0x1A; }
constexpr bool IsLineEnd(char c) { return c == '\n' || c == '\r' || IsTextEnd(c); }

bool IsCommentStart(const char* position, const char* end);

// Behind the comment that starts here; a "//" comment ends in front of its line end.
const char* SkipComment(const char* position, const char* end);

// Behind the quoted part that starts here; the position itself when none closes on the line.
const char* SkipQuoted(const char* position, const char* end);

// Behind the "]" of that section's marker, or null.
const char* FindSection(const char* position, const char* end, const char* section);

// The "[" of the next marker outside quotes and comments, or the text's end.
const char* FindMarkerStart(const char* position, const char* end);

// --- Texts shared by the scripts that are open from one file
struct T_SCRIPT_TEXT : t_Node       // named after the file on the host
{
    const char* bytes;              // owned
    uint32_t    size;
    uint32_t    useCount;
    uint32_t    cryptMode;
};

void           InitScriptTexts();
T_SCRIPT_TEXT* UseScriptText(const char* path, uint32_t cryptMode);     // loads it when nobody has it open; null without a file
T_SCRIPT_TEXT* NewScriptText(const void* bytes, uint32_t size);         // a copy that no one else finds
void           ReleaseScriptText(T_SCRIPT_TEXT* text);

// The file has a new content: scripts opened from now on get this one, those that are open keep what they read.
void ReplaceSharedText(T_SCRIPT_TEXT* text, const char* path, uint32_t cryptMode);
