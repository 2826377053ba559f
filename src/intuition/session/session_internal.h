// What the sources of the session system share.
#pragma once

#include <string>
#include <vector>

#include "intuition/session/session.h"

struct t_Menu;

// --- Names
bool IsFolderName(const char* name);            // one folder, not a way to another
void MoveNameToHead(t_List* names, const char* name);

constexpr const char* DEFAULT_DESKTOP = "Finder";

// --- Users
const char* UserFilePath(const char* user);     // good until the next call
void        ReadUserLists();                    // of the current user

// --- The resource's commands
bool SaveSession();
bool FreeSession(T_SESSION* session);           // false when a window refused

// --- Texts
void        LoadSessionTexts();
const char* SessionText(const T_MTEXT* texts, uint32_t number);                 // never null

// --- Going from one session to another
constexpr int32_t PASSWORD_CHARACTERS = 32;     // up to four bytes each

struct T_NEW_SESSION
{
    std::string              name;
    std::string              password;          // may be empty
    std::vector<std::string> leftOut;           // applications that it does without
    bool                     save;              // the current one first
};
void      AddSessionHandlers();                 // "Session Display" and "Session Control", once
void      OfferNewSession(t_Window* owner, const char* name);                   // there is none of that name
void      OpenSessionOrLogin(const char* name); // so that there is always something to work in
void      EndSession();                         // and log in anew, maybe as somebody else
void      CreateSession(const T_NEW_SESSION& session);                          // in place of the current one
t_Window* NewLoginWindow();
void      AskToQuit(t_Window* owner);
