// Stands in for water and application folders until they are there; the real functions take precedence.
#include <cstdio>

#include "intuition/application/application.h"
#include "vision/scene.h"
#include "vision/water.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_ANIM_KIND* NewWaterAnimation(t_scene*, const char*, t_object*, const T_WATER_CONFIG*) { return nullptr; }
UNTIL_BUILT T_WATER*     FindWaterSurface(const t_scene*) { return nullptr; }
UNTIL_BUILT void         SetWaterTimeScale(T_WATER*, float) {}
UNTIL_BUILT void         ReadWaterSettings(T_WATER*, t_Script*) {}
UNTIL_BUILT void         WriteWaterSettings(const T_WATER*, t_Script*) {}

UNTIL_BUILT void        AppFolderFromPath(char* out, uint32_t size, const char* path) { snprintf(out, size, "%s", path); }
UNTIL_BUILT T_RESOURCE* OpenAppResource(APPLICATION_STATE*, t_List* list, const char* name, uint32_t flags, uintptr_t argument)
{
    return OpenResource(list, name, flags, argument);
}
