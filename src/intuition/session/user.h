// Users: everything that the interface stores lies below the current user's folder. "Default" is the template.
#pragma once

#include <cstdint>

struct APPLICATION_STATE;

const char* MakeUserPath(const char* user, const char* folder);                    // good until the next call, as the next
const char* GetUserAppDataPath(APPLICATION_STATE* state, const char* user);        // makes the folder when it is missing
bool        UserExists(const char* user);
void        CreateUserSubFolder(const char* user, const char* folder);
bool        CreateUserFolder(const char* user);
void        SetCurrentUser(const char* user);
