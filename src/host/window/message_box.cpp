// The boxes of host/process, shown by a program of their own.
#include <SDL2/SDL_events.h>

#include <string>
#include <vector>

#include "host/process/background.h"
#include "host/process/box_program.h"
#include "host/process/library.h"
#include "host/process/process.h"
#include "host/process/programs.h"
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

// The window goes on living while its thread waits here, but what is pressed in it meanwhile is meant for the box.
bool ShouldBoxClose()
{
    if (IsWindowThread())
    {
        SDL_PumpEvents();
        for (const uint32_t press : {SDL_KEYDOWN, SDL_TEXTINPUT, SDL_MOUSEBUTTONDOWN, SDL_MOUSEWHEEL})
            SDL_FlushEvent(press);
    }
    return IsTerminationRequested();
}

MessageAnswer ShowBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    const std::vector<T_BOX_BUTTON> choices = ButtonsOf(buttons);
    std::vector<std::string>        words{std::to_string(static_cast<int>(icon)), title, text};
    for (const T_BOX_BUTTON& choice : choices)
        words.push_back(choice.text);

    int32_t answer = PROGRAM_NOT_STARTED;
    if (!IsTerminationRequested())
    {
        AnnounceHostWait();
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
    SetMessageBoxFunction(ShowBox);
}
