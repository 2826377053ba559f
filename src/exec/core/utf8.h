// Editing of UTF-8 texts of at most 32766 bytes by characters. Positions are byte offsets.
#pragma once

#include <cstdint>
#include <string>

std::string Utf8Encode(uint32_t code);
const char* Utf8Decode(const char* text, uint16_t* code);   // behind the character; beyond 16 bits the code is '?'
int16_t     Utf8CharCount(const char* text, int16_t bytes);
int16_t     Utf8ByteOffset(const char* text, int16_t characters);
int16_t     Utf8PrevChar(const char* text, int16_t position);
int16_t     Utf8NextChar(const char* text, int16_t position);
int16_t     Utf8PrevWord(const char* text, int16_t position);
int16_t     Utf8NextWord(const char* text, int16_t position);
bool        InsertByteAt(char* buffer, char byte, int16_t position, int16_t capacity);
char        Utf8DeleteChar(char* buffer, int16_t position);
int16_t     StrLen32K(const char* text);
int16_t     StrLenBounded(const char* text, int16_t bound);
