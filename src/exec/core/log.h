// The log and the assertion box. Both work from program start to program end, on every thread.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum T_LOG_MODE : uint32_t
{
    LOG_NONE   = 0,         // no log file
    LOG_APPEND = 1,
    LOG_CREATE = 2,         // a new file at every start
};

// Levels: 0 critical, 1 normal, 2 debug, 3 info. Lines above the configured level are dropped.
int  myprintf(uint32_t level, const char* format, ...) __attribute__((format(printf, 2, 3)));
void LogOutput(const char* line);
void SetPrintfPipe(void (*pipe)(const char* line));     // sees every line; null removes it

void        SetLogFolder(const char* folder);
void        InitLog(uint32_t mode);
std::string GetLogFilePath();

// Blanks take their place, but for those that are kept. The names that strangers give themselves stand in logs, too: whoever reads one in a
// terminal must not be at their command.
std::string WithoutControls(std::string text, std::string_view kept = {});

// Formats into a buffer of the calling thread, good until its next call. At most 1023 characters.
const char* FormatText(const char* format, ...) __attribute__((format(printf, 1, 2)));

// True when the user chose to break into the debugger.
bool ShowAssertBox(const char* file, int32_t line, const char* condition, const char* message);

// A broken condition: shown in the assertion box, logged at level 0, then the caller's failure path goes on.
void ReportFault(const char* file, int32_t line, const char* format, ...) __attribute__((format(printf, 3, 4)));
#define ENGINE_FAULT(...) ReportFault(__FILE_NAME__, __LINE__, __VA_ARGS__)
