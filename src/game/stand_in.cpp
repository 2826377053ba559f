// Stands in for the game's window until it is there.
#include "game/game_window.h"
#include "intuition/application/application.h"
#include "intuition/session/session.h"

t_Window* OpenGameWindow(T_CREATE_APPLICATION* create)
{
    ReportMissingApplication(create->application, create->sessionFlags);
    return nullptr;
}
