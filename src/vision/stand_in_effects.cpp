// Stands in for application folders until they are there; the real functions take precedence.
#include <cstdio>

#include "intuition/application/application.h"
#include "vision/scene.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT void        AppFolderFromPath(char* out, uint32_t size, const char* path) { snprintf(out, size, "%s", path); }
UNTIL_BUILT T_RESOURCE* OpenAppResource(APPLICATION_STATE*, t_List* list, const char* name, uint32_t flags, uintptr_t argument)
{
    return OpenResource(list, name, flags, argument);
}
