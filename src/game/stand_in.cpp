// Stands in for the game until it is there: no options, no window.
#include "exec/core/text.h"
#include "game/game_options.h"
#include "game/game_window.h"
#include "intuition/application/application.h"
#include "intuition/session/session.h"

T_GAME_OPTIONS GameOptions;

uint32_t Game_ParseOption(uint32_t, char** words, uint32_t index)
{
    ToUpper(words[index]);
    return 0;
}

t_Window* OpenGameWindow(T_CREATE_APPLICATION* create)
{
    ReportMissingApplication(create->application, create->sessionFlags);
    return nullptr;
}
