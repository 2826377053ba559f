// A session's password: its digest in the section "ISystem". Files from before there was one hold the text itself.
#include <cstring>

#include "exec/exec.h"
#include "exec/file/password.h"
#include "exec/script/script_user.h"
#include "intuition/session/session_file.h"
#include "intuition/session/session_internal.h"

namespace
{
constexpr const char* SECTION = "ISystem";

enum T_SYSTEM_COMMAND : uint16_t
{
    // CONTROL carries the text itself as digits, PASSWORD the digest.
    CONTROL  = 0,
    PASSWORD = 1,
};

constexpr T_SCRIPT_COMMAND COMMANDS[] = {{"CONTROL", CONTROL, 1}, {"PASSWORD", PASSWORD, 1}, {}};

// Two quotation marks, which stand for "none" in CONTROL.
constexpr const char* NO_PASSWORD = "\"\"";
constexpr size_t      MAX_BYTES   = 16;

void ReadSystemCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (!cursor->succ)
        return;
    // The record that ReadSessionPassword passes along as the user value.
    auto* password = UserOf<T_SESSION_PASSWORD>(cursor);
    if (id == PASSWORD)
    {
        password->kept = GetScriptString(&cursor);
        return;
    }
    password->plain = DecodeControlText(GetScriptString(&cursor));
    // Cleared, or Asks would take the two marks for a password.
    if (password->plain == NO_PASSWORD)
        password->plain.clear();
}
}

// Four digits a byte, each of them two bits, the lowest first.
std::string EncodeControlText(const std::string& text)
{
    // "A" is 0x41, in pairs of bits from the lowest 1, 0, 0, 1, and so becomes "1001". Bytes after
    // the sixteenth are dropped.
    std::string digits;
    for (const char character : text.substr(0, MAX_BYTES))
        for (int shift = 0; shift < 8; shift += 2)
            digits += static_cast<char>('0' + (static_cast<uint8_t>(character) >> shift & 3));
    return digits;
}

std::string DecodeControlText(const std::string& digits)
{
    // The reverse: "1001" gives "A" again. Fewer than four digits at the end are ignored, and the
    // text returned ends before the first zero byte.
    std::string text;
    for (size_t i = 0; i + 4 <= digits.size() && text.size() < MAX_BYTES; i += 4)
    {
        uint32_t byte = 0;
        for (uint32_t j = 0; j < 4; ++j)
            byte |= static_cast<uint32_t>((digits[i + j] - '0') & 3) << 2 * j;
        text += static_cast<char>(byte);
    }
    return text.c_str();
}

T_SESSION_PASSWORD ReadSessionPassword(const char* session)
{
    T_SESSION_PASSWORD password;
    GenericReadScript(SessionFilePath(session), SECTION, COMMANDS, ReadSystemCommand, 0, reinterpret_cast<uintptr_t>(&password));
    return password;
}

bool MatchesPassword(const T_SESSION_PASSWORD& password, const char* typed)
{
    // The digest comes first; the plain text counts only in a file without one.
    return password.kept.empty() ? password.plain == typed : CheckPassword(typed, password.kept.c_str());
}

void KeepSessionPassword(const T_SESSION_PASSWORD& password)
{
    // This moves old files on: their text is hashed now and saved as a digest later.
    if (password.kept.empty())
        SetSessionPassword(password.plain.c_str());
    else
        AllocString(&_SessionBase.password, password.kept.c_str());
}

void SetSessionPassword(const char* password)
{
    // No password stays an empty string and isn't hashed, since WriteSessionPassword tells by that
    // whether there is one.
    AllocString(&_SessionBase.password, *password ? HashPassword(password).c_str() : "");
}

void WriteSessionPassword(t_Script* script)
{
    t_sList* list = StartWriteScript(script, SECTION);
    // CONTROL always gets the mark for "none", here "20202020", and never a real password.
    WriteScriptString(WriteScriptCommand(list, COMMANDS, CONTROL), EncodeControlText(NO_PASSWORD).c_str());
    if (*TextOf(_SessionBase.password))
        WriteScriptString(WriteScriptCommand(list, COMMANDS, PASSWORD), _SessionBase.password.text);
    FinishWriteScript(script);
}
