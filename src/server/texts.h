// The server program's numbered texts, in English and French.
#pragma once

#include <cstdint>

// Where ReadServerLanguage looks for "Language". Under another name the stored choice would not be
// found, and the program would write English there and use it.
constexpr char     LAUNCH_MANAGER_SETTINGS[] = "Software\\Pelomir\\LaunchManager";
// Windows language identifiers. They are stored as they are in the settings, so a changed value
// would no longer match what is saved.
constexpr uint32_t LANGUAGE_ID_ENGLISH       = 1033;
constexpr uint32_t LANGUAGE_ID_FRENCH        = 1036;

// The numbers are written out, so that adding or removing a text shifts no other. Those left out,
// such as 21, 28 and 52, have no row in TEXTS.
enum T_SERVER_TEXT : uint32_t
{
    // A text like the others, so 0 can't be used to say "no text".
    TEXT_FREE                   = 0,
    TEXT_DISABLED               = 1,
    TEXT_ON                     = 2,
    TEXT_MEDIUM                 = 3,
    TEXT_HIGH                   = 4,
    TEXT_AUTO                   = 5,
    TEXT_MANUAL                 = 6,
    TEXT_UNKNOWN                = 7,
    TEXT_CONNECTED              = 8,
    TEXT_DISCONNECTED           = 9,
    TEXT_COMPUTER_NAME          = 10,
    TEXT_PLAYER_NAME            = 11,
    TEXT_TYPE                   = 12,
    TEXT_STATE                  = 13,
    TEXT_SIMULATOR_TYPE         = 14,
    TEXT_TECHNOLOGY             = 15,
    TEXT_SESSION_TYPE           = 16,
    TEXT_SESSION                = 17,
    TEXT_DURATION               = 18,
    TEXT_PRICE                  = 19,
    TEXT_TYPE_EXISTS            = 20,
    TEXT_DEMO_SHORTENED         = 22,
    TEXT_LOADING                = 23,
    TEXT_READY                  = 24,
    TEXT_GAME                   = 25,
    TEXT_RACE                   = 26,
    TEXT_CLOSING                = 27,
    TEXT_PRESENTATION           = 29,
    TEXT_CAUTION                = 30,
    TEXT_ERROR                  = 31,
    TEXT_SELECT_PLAYER          = 32,
    TEXT_CREDIT_LEFT            = 33,
    TEXT_BAD_PASSWORD           = 34,
    TEXT_ALL_MUST_BE_READY      = 37,
    TEXT_SELECT_PLAYER_FOR      = 38,
    TEXT_SESSION_UNFINISHED     = 39,
    TEXT_CREDIT_TOO_LOW         = 40,
    TEXT_ASK_LOSE_TIME          = 41,
    TEXT_ASK_REMOVE_WITH_CREDIT = 42,
    TEXT_ASK_REMOVE             = 43,
    TEXT_ASK_DELETE_LOG         = 44,
    TEXT_CLOSE_OTHER_WINDOWS    = 50,
    TEXT_UNKNOWN_SERVER_TYPE    = 51,
    TEXT_ASK_QUIT_SESSIONS      = 53,
    TEXT_ASK_QUIT               = 54,
    TEXT_ENTER_NICKNAME         = 55,
    TEXT_NICKNAME_MISSING       = 56,
    TEXT_NICKNAME_EXISTS        = 57,
    TEXT_ASK_SHUTDOWN           = 58,
    TEXT_CURRENCY               = 59,
};

void     SetServerLanguage(uint32_t id);        // any but French is English
void     ReadServerLanguage();                  // from the setting "Language", which is written when it is missing
uint32_t GetServerLanguage();

const char* GetServerText(uint32_t number);     // "Unknown" for a number that has none

// For the texts that have no number.
inline const char* Translated(const char* english, const char* french)
{
    // Picks one of the two pointers and copies nothing, so the result lives as long as the
    // argument it came from; string literals always do. As in GetServerText, the language is that
    // of the moment of the call.
    return GetServerLanguage() == LANGUAGE_ID_FRENCH ? french : english;
}
