// Other programs. None is started through a shell, so a word is never more than a word.
#pragma once

#include <string>
#include <vector>

// Both are engine paths; without a folder it starts in this program's. It runs on by itself. False when it couldn't be started.
bool StartProgram(const char* path, const std::vector<std::string>& arguments, const char* folder);

// Shows an address of the web in the user's browser. Under HVN_ADDRESS the request is only written to the standard error output.
bool OpenInBrowser(const char* address);
