// The sections of "session.ini". Each is read and written by itself.
#pragma once

#include <cstdint>
#include <string>

struct t_Script;
struct t_Window;

// --- "ISystem"
struct T_SESSION_PASSWORD
{
    std::string kept;           // as HashPassword made it
    std::string plain;          // of a file from before passwords were hashed

    bool Asks() const { return !kept.empty() || !plain.empty(); }
};
T_SESSION_PASSWORD ReadSessionPassword(const char* session);
bool               MatchesPassword(const T_SESSION_PASSWORD& password, const char* typed);
void               KeepSessionPassword(const T_SESSION_PASSWORD& password);    // for the current session, whose file is
void               SetSessionPassword(const char* password);                   // written with it; empty: none
void               WriteSessionPassword(t_Script* script);
std::string        EncodeControlText(const std::string& text);
std::string        DecodeControlText(const std::string& digits);

// --- "Colour Scheme" and "IntuitionPrefs": how the interface looks
bool ReadColours(t_Script* script);                             // false without the section, as the next
bool ReadPreferences(t_Script* script, uint16_t* taskBar);      // where the task bar is to be: T_TASKBAR_FLAGS
void ResetLook();                                               // to the defaults, fonts included
void WriteColours(t_Script* script);
void WritePreferences(t_Script* script);

// --- "Desktop"
void ReadDesktop(t_Script* script);
void WriteDesktop(t_Script* script);

// --- "Applications": those that the session does without, and the running instances
void      ReadLeftOutApplications(t_Script* script);
t_Window* RestoreApplications(t_Script* script);        // the window that was active; may be null
void      WriteApplications(t_Script* script);
