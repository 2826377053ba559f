// Starting, stopping and adapting the 3D layer.
#include "vision/vision_base.h"

#include <algorithm>
#include <string>

#include "intuition/intuition_base.h"
#include "picasso/display/display.h"
#include "picasso/display/program_resource.h"
#include "picasso/display/render_state.h"
#include "picasso/hooks.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/file/scene_file.h"
#include "vision/hooks.h"
#include "vision/mesh/generated_mesh.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"
#include "vision/render/vertex_handler.h"
#include "vision/render/vision_program.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/sfx/particle.h"
#include "vision/sfx/tire_marks.h"
#include "vision/view/scene_view.h"
#include "vuzivov/matrix.h"

// Starts and stops the 3D layer, switches its shader level and carries it through a loss of the
// device. InitVision fills _VisionBase, registers the resource kinds, hooks HandleDeviceLoss into
// the device reset and then sets the level; KillVision takes this down again. A change of level
// reloads the programs, rebuilds post-processing and adapts the materials of every scene in the
// list. The level in force is kept in _PicassoBase, not here, so it outlives a reset of
// _VisionBase.
T_VISION_BASE  _VisionBase;
T_VISION_HOOKS VisionHooks;

constexpr uint32_t MOST_LEVEL = 2;
constexpr uint32_t USUAL_MAP_SIZE = 256;
constexpr float    USUAL_WELD_TOLERANCE = 1.0e-6f;     // a square millimetre: slim posts keep their shape

// Held from InitVision to KillVision.
static T_TEXTURE* stepTexture;

// --- What the card can run

static bool CanRunProgram(uint32_t kind, const char* text)
{
    T_PROGRAM_RESOURCE* program = NewProgramResource(RESOURCE_FRAGMENT_PROGRAM, PROGRAM_BUILT + PROGRAM_PS_1_1);
    program->source.kind = kind;
    AllocString(&program->source.text, text);
    // A program counts as runnable if it builds and the device then accepts it; a failed build
    // skips the second part. The trial program is freed in either case.
    const bool runs = BuildGpuProgram(&program->source, &program->built, &ProgramBuildReport) >= 0 && CreateFragmentProgram(program);
    FreeProgramResource(program);
    return runs;
}

uint32_t GetMaxShaderMode()
{
    constexpr uint16_t model13 = 0x103, model20 = 0x200;

    // Post-processing needs three render targets at once.
    constexpr const char* threeTargets = "ps_2_x\n"
                                         "def c13, 0.00000000, 1.00000000, 0, 0\n"
                                         "mov r0, c13.xxxy\n"
                                         "mov oC0, r0\n"
                                         "mov r0, c13.x\n"
                                         "mov r1, c13.xxxy\n"
                                         "mov oC1, r0\n"
                                         "mov oC2, r1\n";
    constexpr const char* pairedOperations = "ps.1.3\n"
                                             "tex t0\n"
                                             "add t1.rgb, v1, v0\n"
                                             "+ mul r0.a, t0.a, v0.a\n"
                                             "mul r0.rgb, t0, t1\n";
    const uint16_t version = GetFragmentProgramVersion();
    // The version has the major number in the high byte: 0x103 is 1.3. From 1.3 up to but not
    // including 2.0 the test for level 2 is left out, so 0x104 can reach level 1 at most.
    const bool     isOld = version >= model13 && version < model20;
    if (!isOld && CanRunProgram(PROGRAM_PS_2_X, threeTargets))
        return 2;
    return CanRunProgram(PROGRAM_PS_1_3, pairedOperations) ? 1 : 0;
}

// --- Changing the level

static void AdaptMaterials(t_scene* scene, const t_List& materials)
{
    for (T_MATERIAL* material : NodesOf<T_MATERIAL>(materials))
    {
        // The texture format comes first, then the stages, and the scene is told last, when the
        // material is complete.
        AdaptBumpTextureFormat(material);
        ResetMaterialStages(material);
        UpdateMaterialInScene(scene, material, UPDATE_ALL);
    }
}

static void AdaptScenes()
{
    for (t_scene* scene : _VisionBase.scenes)
    {
        AdaptMaterials(scene, scene->materials);
        // These materials belong to the file, but the scene that uses them is the one to update.
        for (const t_scene* file : scene->objectFiles)
            AdaptMaterials(scene, file->materials);
        UpdateSceneHandlerStates(scene);
        RenewShadowNodes(scene);
        RenewEnvMaps(scene);
    }
}

void SetVisionProgramLevel(uint32_t level)
{
    level = std::min(level, MOST_LEVEL);
    // Read before the folders are selected, since that changes the level in force.
    const uint32_t before = _PicassoBase->shaderLevel;
    SelectShaderModelFolders(0, level);
    // The folders are selected even for an unchanged level, but programs, post-processing and
    // scenes stay as they are.
    if (level == before)
        return;
    // The old programs go before new ones are loaded. Level 0 loads none.
    ReleaseVisionPrograms();
    if (_PicassoBase->shaderLevel > 0)
        LoadVisionPrograms();
    KillPostProcessing(&_VisionBase.postProcess);
    InitPostProcessing(&_VisionBase.postProcess);
    // Last, so the materials are set up with the new programs already in place.
    AdaptScenes();
}

// --- Loss of the device: what is not managed goes and comes back

template <class Function>
static void ForEachTable(const Function& function)
{
    for (t_scene* scene : _VisionBase.scenes)
        ApplyFuncToObjectTree(&scene->root, [&](t_object* object)
        {
            ApplyFuncToObjectAllLODVTList(object, function);
            // A water grid is in no object tree, so the walk would miss it. Its buffers must go
            // and come back with the others.
            if (t_object* grid = GetWaterGrid(object))
                ApplyFuncToObjectAllLODVTList(grid, function);
        });
}

static void HandleDeviceLoss(uint32_t restored)
{
    // Called twice for one loss: with 0 when the device goes, to give up the buffers, and with
    // another value when it is back.
    if (!restored)
    {
        ForEachTable(LoseVertexTableBuffers);
        ReleaseParticuleRings();
        return;
    }
    ForEachTable([](t_vt* table)
    {
        // Just tables with a dynamic buffer are built anew. The coarse mesh of water is one,
        // through its index buffer.
        if (table->format & (VT_DYNAMIC_VB | VT_DYNAMIC_IB))
            BuildVertexTableBuffers(table);
    });
    // Drawing functions such as RenderViewPort return at once while this is set, and environment
    // maps are to be renewed here. The old value is kept and put back afterwards.
    const uint32_t skipDrawing = _PicassoBase->skipDrawing.exchange(0);
    for (t_scene* scene : _VisionBase.scenes)
    {
        ApplyFuncToObjectTree(&scene->root, [](t_object* object)
        {
            if (object->tireMarks)
                ClearTireMarks(object);
        });
        RenewEnvMaps(scene);
    }
    _PicassoBase->skipDrawing = skipDrawing;
    CreateParticuleRings();
}

// --- Up and down

static void MakeWhiteTexture()
{
    _VisionBase.whiteTexture = CreateTextureFromColour(MODE_ARGB_8888, 0xFF, 0xFF, 0xFF, 0xFF);
    // The texture may be null, here and in KillVision.
    if (_VisionBase.whiteTexture)
        SetResourceName(_VisionBase.whiteTexture, "WhiteTex");
}

void InitVision(uint32_t level)
{
    // Replaces the whole record: settings not named become zero. It therefore has to come before
    // the calls below, which may fill it.
    _VisionBase = {.weldTolerance = USUAL_WELD_TOLERANCE, .textureFilter = FILTER_LINEAR, .mipFilter = FILTER_LINEAR,
                   .environmentSize = USUAL_MAP_SIZE, .shadowSize = USUAL_MAP_SIZE};
    stepTexture = OpenStepTexture(256);
    InitMaterials();
    RegisterContextResources();
    InitLights();
    RegisterModelResources();
    RegisterSceneResources();
    SetWorldMatrix(GetIdentityMatrix());
    DeviceResetHook = HandleDeviceLoss;
    // Loads programs if the level differs from the one in force, which is why KillVision goes back
    // to 0.
    SetVisionProgramLevel(level);
    LoadSurfaceProps();
    MakeWhiteTexture();
    // The gadget needs a user interface with gadget types, so that has to be started before this
    // layer.
    if (_IntBase.gadgetTypes.count > 0)
        AddSceneViewGadget();
}

void KillVision()
{
    // Unhooked first, so a device reset can't reach scenes and programs while they are being taken
    // down.
    DeviceResetHook = nullptr;
    KillPostProcessing(&_VisionBase.postProcess);
    if (_VisionBase.whiteTexture)
        RemoveResource(_VisionBase.whiteTexture);
    KillSurfaceProps();
    ReleaseVisionPrograms();
    // If level 2 stayed in force, a restart at level 2 would find nothing changed and return
    // before loading the programs just released.
    SelectShaderModelFolders(0, 0);         // the next start finds no programs loaded
    // From here on in the reverse order of InitVision.
    UnregisterSceneResources();
    UnregisterModelResources();
    KillLights();
    UnregisterContextResources();
    KillMaterials();
    if (stepTexture)
        RemoveResource(stepTexture);
    // Last, since the calls above still work with the record.
    _VisionBase = {};
}
