// The process itself: one instance at a time, the person in front of it, and its end.
#pragma once

#include <cstdint>

// --- One instance an installation. The lock lies in the settings folder and falls with the process.
enum class InstanceLock
{
    Taken,
    AlreadyRunning,
    Failed,
};
InstanceLock TakeInstanceLock(const char* name);
void         ReleaseInstanceLock();

// --- Message boxes. Without a display or a person they log to the standard error output and take the safe answer.
enum class MessageButtons
{
    Ok,             // safe answer: Ok
    OkCancel,       // Cancel
    YesNo,          // No
    RetryCancel,    // Cancel
};
enum class MessageAnswer
{
    Ok,
    Cancel,
    Yes,
    No,
    Retry,
};
enum class MessageIcon
{
    None,
    Information,
    Warning,
    Error,
};
MessageAnswer ShowMessageBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon);

// The window area installs its own box while a display is there; tests install one that answers. Null removes it.
using T_MESSAGE_BOX_FUNCTION = MessageAnswer (*)(const char* title, const char* text, MessageButtons buttons, MessageIcon icon);
void SetMessageBoxFunction(T_MESSAGE_BOX_FUNCTION function);

void WriteDebugOutput(const char* text);        // the standard error output
void BreakIntoDebugger();                       // only when one is attached
void MessageBeep(uint32_t kind);
void Beep(uint32_t frequency, uint32_t milliseconds);       // blocks for its length
[[noreturn]] void EndProcess(int32_t code);
