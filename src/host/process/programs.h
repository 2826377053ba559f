// Other programs. None is started through a shell, so a word is never more than a word.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Both are engine paths; without a folder it starts in this program's. It runs on by itself. False when it couldn't be started.
bool StartProgram(const char* path, const std::vector<std::string>& arguments, const char* folder);

// Waits for its end. True when it could be started and ended with 0.
bool RunProgram(const char* path);

// Waits for its end too, and brings that about once `shouldEnd` says so. Its exit code, or 128 and the signal that ended it.
constexpr int32_t PROGRAM_NOT_STARTED = -1;
int32_t RunProgramUntil(const char* path, const std::vector<std::string>& arguments, bool (*shouldEnd)());

// --- The machine's own programs. Under HVN_ADDRESS a request is only written to the standard error output.
bool OpenInBrowser(const char* address);            // of the web
bool ShutDownMachine();
bool SendMail(const char* path);                    // a file with head lines and text

// From its version control. That may take minutes; `whenFailed` is called on a thread of its own.
void UpdateWorkingCopy(const char* folder, std::function<void()> whenFailed);
