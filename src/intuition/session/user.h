// Users: everything that the interface stores lies below the current user's folder. "Default" is the template.
#pragma once

#include <cstdint>

struct APPLICATION_STATE;

constexpr const char* DEFAULT_USER = "Default";

bool        IsUserName(const char* name);       // not one that leads out of the users' folder
const char* MakeUserPath(const char* user, const char* folder);                    // good until the next call, as the next
const char* GetUserAppDataPath(APPLICATION_STATE* state, const char* user);        // makes the folder when it is missing
bool        UserExists(const char* user);
void        CreateNewUser(const char* user);        // a copy of the default one; a folder that is there stays as it is
void        CreateUserSubFolder(const char* user, const char* folder);
void        SetCurrentUser(const char* user);

// --- The user's "user.ini"
void ReadStartUser();           // the recent users, and what the one of them keeps who starts
void WriteUserLists();          // unless sessions are locked
