// The magnifier is built in: its library only opens it.
#include "tools/tools.h"

extern "C" t_Window* Dll_OpenMagnifyWindow(T_CREATE_APPLICATION* create)
{
    return OpenMagnifyWindow(create);
}
