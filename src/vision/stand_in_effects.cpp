// Stands in for shadow and environment maps, post-processing, particles, flares, water, tire marks and application folders until
// they are there; the real functions take precedence.
#include <cstdio>

#include "intuition/application/application.h"
#include "vision/environment_map.h"
#include "vision/light.h"
#include "vision/post_process.h"
#include "vision/scene.h"
#include "vision/sfx/lens_flare.h"
#include "vision/sfx/particle.h"
#include "vision/shadow_map.h"
#include "vision/tire_marks.h"
#include "vision/water.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT bool InitPostProcessing(T_POST_PROCESS*) { return false; }
UNTIL_BUILT void KillPostProcessing(T_POST_PROCESS*) {}
UNTIL_BUILT bool BeginPostProcessing(T_POST_PROCESS*, T_3D_CONTEXT*) { return false; }
UNTIL_BUILT bool ApplyPostProcessing(T_POST_PROCESS*) { return false; }
UNTIL_BUILT bool EndPostProcessing(T_POST_PROCESS*) { return false; }
UNTIL_BUILT void SetDepthOfField(T_DEPTH_OF_FIELD* block, float, float aperture, float) { block->aperture = aperture; }
UNTIL_BUILT void SetBloomParams(T_POST_PROCESS*, float, float, float, float) {}
UNTIL_BUILT void InitDepthOfFieldBlock(T_DEPTH_OF_FIELD* block) { *block = {1.0f, 0.0f, 1000000.0f, 1.0f, 1.0f, 0.05f}; }

UNTIL_BUILT void SetShadowMode(t_scene*, int32_t, uint32_t) {}
UNTIL_BUILT void CreateObjectShadowNode(t_scene*, t_object*) {}
UNTIL_BUILT void AttachShadowNode(t_object*, T_RENDER_NODE*) {}
UNTIL_BUILT void RenderShadowNodeWithSun(T_RENDER_NODE*) {}
UNTIL_BUILT void SetEnvMapMode(t_scene*, int32_t, uint32_t) {}
UNTIL_BUILT void BuildObjectEnvMap(t_scene*, t_object*) {}
UNTIL_BUILT void UpdateDynamicEnvMaps(t_scene*) {}

UNTIL_BUILT void ClearTireMarks(t_object*) {}
UNTIL_BUILT void FreeTireMarks(t_object*) {}

UNTIL_BUILT void    DestroyGlimmet(t_Node*) {}
UNTIL_BUILT int32_t UpdateGlimmetVisibility(T_GLIMMET_CONTROL*) { return 0; }
UNTIL_BUILT void    DisplayGlimmet(T_GLIMMET_CONTROL*) {}
UNTIL_BUILT void    ReleaseGlimmetControl(T_GLIMMET_CONTROL*) {}

UNTIL_BUILT void InitParticules() {}
UNTIL_BUILT void KillParticules() {}
UNTIL_BUILT void LoadGlimmets(void*, const char*, t_List*) {}

UNTIL_BUILT T_ANIM_KIND* NewWaterAnimation(t_scene*, const char*, t_object*, const T_WATER_CONFIG*) { return nullptr; }
UNTIL_BUILT T_WATER*     FindWaterSurface(const t_scene*) { return nullptr; }
UNTIL_BUILT void         SetWaterTimeScale(T_WATER*, float) {}
UNTIL_BUILT void         ReadWaterSettings(T_WATER*, t_Script*) {}
UNTIL_BUILT void         WriteWaterSettings(const T_WATER*, t_Script*) {}

UNTIL_BUILT void ForgetParticuleOwner(const t_object*) {}
UNTIL_BUILT void DisplaySceneParticules(t_scene*) {}
UNTIL_BUILT void CreateParticuleRings() {}
UNTIL_BUILT void ReleaseParticuleRings() {}

UNTIL_BUILT void AppFolderFromPath(char* out, uint32_t size, const char* path) { snprintf(out, size, "%s", path); }
