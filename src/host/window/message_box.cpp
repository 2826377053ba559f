// The boxes of host/process, shown by SDL.
#include <SDL2/SDL_messagebox.h>

#include <string>
#include <vector>

#include "host/process/process.h"
#include "host/threads/waiting.h"
#include "host/window/window_state.h"

namespace
{
struct T_BOX_BUTTON
{
    MessageAnswer   answer;
    const char*     text;
};

// The last button is the safe answer: that of the Escape key and of a box that was closed.
std::vector<T_BOX_BUTTON> ButtonsOf(MessageButtons buttons)
{
    switch (buttons)
    {
    case MessageButtons::Ok:          break;
    case MessageButtons::OkCancel:    return {{MessageAnswer::Ok, "OK"}, {MessageAnswer::Cancel, "Cancel"}};
    case MessageButtons::YesNo:       return {{MessageAnswer::Yes, "Yes"}, {MessageAnswer::No, "No"}};
    case MessageButtons::RetryCancel: return {{MessageAnswer::Retry, "Retry"}, {MessageAnswer::Cancel, "Cancel"}};
    }
    return {{MessageAnswer::Ok, "OK"}};
}

uint32_t BoxKind(MessageIcon icon)
{
    switch (icon)
    {
    case MessageIcon::Error:   return SDL_MESSAGEBOX_ERROR;
    case MessageIcon::Warning: return SDL_MESSAGEBOX_WARNING;
    default:                   return SDL_MESSAGEBOX_INFORMATION;
    }
}

MessageAnswer ShowBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    const std::vector<T_BOX_BUTTON>       choices = ButtonsOf(buttons);
    std::vector<SDL_MessageBoxButtonData> shown;
    for (int i = 0; i < static_cast<int>(choices.size()); ++i)
        shown.push_back({0, i, choices[i].text});
    shown.front().flags |= SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    shown.back().flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;

    AnnounceHostWait();
    const SDL_MessageBoxData box{BoxKind(icon), WindowState.window, title, text, static_cast<int>(shown.size()), shown.data(), nullptr};
    int                      chosen = -1;
    if (SDL_ShowMessageBox(&box, &chosen) != 0)
        WriteDebugOutput((std::string(title) + ": " + text + '\n').c_str());
    if (chosen < 0)
        return choices.back().answer;
    return choices[chosen].answer;
}
}

void InstallMessageBox()
{
    SetMessageBoxFunction(ShowBox);
}
