// Stands in for the built-in tools until they are there: none opens.
#include "intuition/application/application.h"
#include "intuition/session/session.h"
#include "tools/tools.h"

// Gives several tool windows one shared answer: each open function passes its creation record to a
// helper, which reports the application with its session flags and returns null. The record is
// read at once, so it must not be null.
static t_Window* ReportMissing(const T_CREATE_APPLICATION* create)
{
    ReportMissingApplication(create->application, create->sessionFlags);
    return nullptr;
}

t_Window* OpenConsoleWindow(T_CREATE_APPLICATION* create) { return ReportMissing(create); }
t_Window* OpenPrefrencesWindow(T_CREATE_APPLICATION* create) { return ReportMissing(create); }
t_Window* OpenWalkerWindow(T_CREATE_APPLICATION* create) { return ReportMissing(create); }
t_Window* OpenMagnifyWindow(T_CREATE_APPLICATION* create) { return ReportMissing(create); }
t_Window* OpenKortalWindow(T_CREATE_APPLICATION* create) { return ReportMissing(create); }
