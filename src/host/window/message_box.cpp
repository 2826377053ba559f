// The boxes of host/process, shown by a program of their own.
#include <SDL2/SDL_events.h>

#include <atomic>
#include <string>
#include <vector>

#include "host/process/background.h"
#include "host/process/box_program.h"
#include "host/process/library.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "host/threads/waiting.h"
#include "host/window/window_state.h"

#include <SDL2/SDL_syswm.h>     // last, since the X library defines names such as None

namespace
{
std::atomic<uint32_t> closeClicks;          // on the main window's close button
thread_local uint32_t clicksBeforeBox;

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

// The window goes on living while its thread waits here, but what is pressed in it meanwhile is meant for the box.
bool ShouldBoxClose()
{
    if (IsWindowThread())
    {
        SDL_PumpEvents();
        for (const uint32_t press : {SDL_KEYDOWN, SDL_TEXTINPUT, SDL_MOUSEBUTTONDOWN, SDL_MOUSEWHEEL})
            SDL_FlushEvent(press);
    }
    return closeClicks != clicksBeforeBox || IsTerminationRequested();
}

int CountCloseClicks(void*, SDL_Event* event)
{
    closeClicks += event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_CLOSE;
    return 0;
}

std::string GetWindowNumber()
{
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    const bool isKnown = SDL_GetWindowWMInfo(WindowState.window, &system) && system.subsystem == SDL_SYSWM_X11;
    return std::to_string(isKnown ? system.info.x11.window : 0);
}

MessageAnswer ShowBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    const std::vector<T_BOX_BUTTON> choices = ButtonsOf(buttons);
    std::vector<std::string>        words{GetWindowNumber(), std::to_string(static_cast<int>(icon)), title, text};
    for (const T_BOX_BUTTON& choice : choices)
        words.push_back(choice.text);

    int32_t answer = PROGRAM_NOT_STARTED;
    if (!IsTerminationRequested())
    {
        AnnounceHostWait();
        clicksBeforeBox = closeClicks;
        answer = RunProgramUntil((GetProgramFolder() + '\\' + BOX_PROGRAM).c_str(), words, ShouldBoxClose) - BOX_ANSWERED;
        TakeKeyboardBack();
    }
    if (answer >= 0 && answer < static_cast<int32_t>(choices.size()))
        return choices[answer].answer;
    WriteDebugOutput((std::string(title) + ": " + text + '\n').c_str());
    return choices.back().answer;
}
}

void InstallMessageBox()
{
    SDL_AddEventWatch(CountCloseClicks, nullptr);
    SetMessageBoxFunction(ShowBox);
}
