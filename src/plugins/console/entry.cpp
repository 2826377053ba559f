// The console is built in: its library only opens it.
#include "tools/tools.h"

extern "C" t_Window* Dll_OpenConsoleWindow(T_CREATE_APPLICATION* create)
{
    return OpenConsoleWindow(create);
}
