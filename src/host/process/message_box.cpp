// Boxes of the host, for what happens before the interface is there: shown by the window area once it has started, else
// written to the debug output.
#include <atomic>
#include <string>

#include "host/process/process.h"

static std::atomic<T_MESSAGE_BOX_FUNCTION> boxFunction;

static MessageAnswer SafeAnswer(MessageButtons buttons)
{
    switch (buttons)
    {
    case MessageButtons::Ok:          return MessageAnswer::Ok;
    case MessageButtons::YesNo:       return MessageAnswer::No;
    case MessageButtons::OkCancel:
    case MessageButtons::RetryCancel: break;
    }
    return MessageAnswer::Cancel;
}

MessageAnswer ShowMessageBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    if (const T_MESSAGE_BOX_FUNCTION function = boxFunction)
        return function(title, text, buttons, icon);
    WriteDebugOutput((std::string(title) + ": " + text + '\n').c_str());
    return SafeAnswer(buttons);
}

void SetMessageBoxFunction(T_MESSAGE_BOX_FUNCTION function)
{
    boxFunction = function;
}
