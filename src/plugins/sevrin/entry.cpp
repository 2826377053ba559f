// The control panel is built in: its library only opens it.
#include "tools/tools.h"

extern "C" t_Window* Dll_OpenPrefrencesWindow(T_CREATE_APPLICATION* create)
{
    return OpenPrefrencesWindow(create);
}
