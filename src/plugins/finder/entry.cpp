// The Finder is built in: its library only opens it.
#include "tools/tools.h"

extern "C" t_Window* Dll_OpenFinderWindow(T_CREATE_APPLICATION* create)
{
    return OpenFinderWindow(create);
}
