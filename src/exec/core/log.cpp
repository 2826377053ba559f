/*
 * Formats log lines and passes them to an optional pipe function and, when a log mode is set, to
 * the debugger output and the log file. myprintf drops lines by level and hands the rest to
 * LogOutput, which serves both targets; ReportFault shows the assertion box first and then logs
 * through myprintf. Mode, level and folder are shared through _ExecBase. Set the folder before
 * InitLog, which may already create the file there.
 */
#include "exec/core/log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>

#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "host/threads/clock.h"

constexpr size_t LOG_LINE_SIZE    = 512;
constexpr size_t FORMAT_TEXT_SIZE = 1024;

static constexpr char LOG_BANNER[] = "------------- Obrenn Message ------------- ";

static std::atomic<void (*)(const char* line)> s_pipe;

// --- Output

std::string WithoutControls(std::string text, std::string_view kept)
{
    for (size_t i = 0; i < text.size(); ++i)
    {
        // As a signed char, a byte from 0x80 up would be negative and count as less than a blank.
        const auto byte      = static_cast<uint8_t>(text[i]);
        // UTF-8 writes the controls U+0080 to U+009F as C2 80 to C2 9F. The same byte values after
        // another lead byte belong to ordinary characters and stay, as in E2 80 99.
        const bool isC1      = i > 0 && text[i - 1] == '\xC2' && byte >= 0x80 && byte < 0xA0;
        const bool isControl = byte < ' ' || byte == 0x7F || isC1;
        if (isControl && kept.find(text[i]) == std::string_view::npos)
            text[i] = ' ';
    }
    return text;
}

// One write a line, so that the lines of several threads never mix. A line that finds no log file still
// reaches the debugger output.
static void WriteLogLine(const char* line)
{
    const std::string text = WithoutControls(line, "\n\t") + "\n";
    WriteDebugOutput((LOG_BANNER + text).c_str());
    AppendToFile(GetLogFilePath().c_str(), text.data(), text.size());
}

void LogOutput(const char* line)
{
    // Loaded once, so that the pointer tested is the one called even if another thread removes the
    // pipe in between.
    if (const auto pipe = s_pipe.load())
        pipe(line);
    if (_ExecBase.logMode != 0)
        WriteLogLine(line);
}

int myprintf(uint32_t level, const char* format, ...)
{
    if ((!s_pipe.load() && _ExecBase.logMode == 0) || level > _ExecBase.debugLevel)
        return 0;

    char    line[LOG_LINE_SIZE];
    va_list arguments;
    va_start(arguments, format);
    // The result is the full length, even where the line was cut: 600 characters return 600, but
    // 511 are logged.
    const int result = vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);

    LogOutput(line);
    return result;
}

void SetPrintfPipe(void (*pipe)(const char* line))
{
    s_pipe = pipe;
}

void SetLogFolder(const char* folder)
{
    // One byte less than the buffer holds, which leaves room for the backslash added below. An
    // empty folder gets none, so the path stays plain "Log.txt".
    snprintf(_ExecBase.logFolder, sizeof(_ExecBase.logFolder) - 1, "%s", folder);
    if (_ExecBase.logFolder[0])
        AddBackSlashToPath(_ExecBase.logFolder);
}

std::string GetLogFilePath()
{
    return std::string(_ExecBase.logFolder) + "Log.txt";
}

void InitLog(uint32_t mode)
{
    static const char* const MONTHS[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    static constexpr char    CREATED[] = "Log Create\n";

    _ExecBase.logMode = mode;
    if (mode == LOG_NONE)
        return;
    if (mode == LOG_CREATE)
        WriteWholeFile(GetLogFilePath().c_str(), CREATED, sizeof(CREATED) - 1);

    T_HOST_DATE now;
    GetHostDate(&now, true);
    // Goes straight to WriteLogLine, so neither the debug level nor the pipe plays a part. Months
    // count from 1, the array from 0.
    WriteLogLine(FormatText("Exec Log Init %d %s %d at %02d:%02d:%02d", now.day, MONTHS[now.month - 1], now.year, now.hour,
                            now.minute, now.second));
}

const char* FormatText(const char* format, ...)
{
    // Two results in one expression share this buffer, and a result must not be an argument of
    // another FormatText call, which would read the text while overwriting it.
    static thread_local char text[FORMAT_TEXT_SIZE];

    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    return text;
}

// --- Assertion box

bool ShowAssertBox(const char* file, int32_t line, const char* condition, const char* message)
{
    char text[1024];
    snprintf(text, sizeof(text),
             "Obrenn Assert Box\n___________________________________________________________\n\n\n"
             "Cond : %s\nMessage : %s\n\nIn file : %s, at line : %i",
             condition, message, file, line);
    return ShowMessageBox("Obrenn assert !", text, MessageButtons::RetryCancel, MessageIcon::Error) == MessageAnswer::Retry;
}

void ReportFault(const char* file, int32_t line, const char* format, ...)
{
    char    message[FORMAT_TEXT_SIZE];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(message, sizeof(message), format, arguments);
    va_end(arguments);

    const std::string source = std::string(".\\") + file;
    if (ShowAssertBox(source.c_str(), line, "FALSE", message))
        BreakIntoDebugger();
    // Level 0 passes every debug level. The "%s" keeps percent signs in the message from being
    // read as formats.
    myprintf(0, "%s", message);
}
