// Drawing environment maps: the scene around an object, on the faces of a cube or on one picture.
#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/render/environment_map.h"
#include "vision/render/render.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/scene.h"
#include "vision/sfx/particle.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t CUBE_FACES = 6;
constexpr float    NEAREST = 0.05f;             // metres

constexpr float    CUBE_FIELD_OF_VIEW = 90.0f;

// A single picture is read as if it were a mirroring ball. This wide a view is true to that over the picture's middle and
// squeezes the rest into its rim.
constexpr float    FLAT_FIELD_OF_VIEW = 127.0f;

// A camera's axes for a map: to the right, down the picture, into it. Mirrors swap left and right: all maps do.
constexpr FMATRIX LOOK_UP = {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};        // of the world
constexpr FMATRIX LOOK_BACK = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1}};      // out of the view

FMATRIX CalcCubeFaceMatrix(uint32_t face)
{
    struct T_FACE { fvector look, up; };
    constexpr T_FACE faces[CUBE_FACES] = {{{1, 0, 0}, {0, 1, 0}}, {{-1, 0, 0}, {0, 1, 0}}, {{0, 1, 0}, {0, 0, -1}},
                                          {{0, -1, 0}, {0, 0, 1}}, {{0, 0, 1}, {0, 1, 0}}, {{0, 0, -1}, {0, 1, 0}}};
    FMATRIX matrix = *GetIdentityMatrix();
    AxisOf(matrix, 0) = FCrossProduct(faces[face].up, faces[face].look);
    AxisOf(matrix, 1) = -faces[face].up;
    AxisOf(matrix, 2) = faces[face].look;
    return matrix;
}

struct T_MAP_VIEW
{
    T_TEXTURE* texture;
    FMATRIX    space;           // that the map's axes lie in: the world's, or those of the view that it turns with
    fvector    position;
};

void DrawFace(t_scene* scene, const T_MAP_VIEW& view, uint32_t face, const FMATRIX& axes)
{
    const T_TEXTURE* texture = view.texture;
    const bool       isCube = texture->textureFlags & TEXTURE_CUBE;
    if (!SetRenderTargetTexture(view.texture, 0, face, 0))
        return;
    T_3D_CONTEXT context = {};
    SetDefault3DContext(&context);
    MulFMatrixRot(&view.space, &axes, &context.camera.matrix);
    PositionOf(context.camera.matrix) = view.position;
    context.camera.fieldOfView = isCube ? CUBE_FIELD_OF_VIEW : FLAT_FIELD_OF_VIEW;
    context.camera.nearZ = NEAREST;
    context.contextFlags = CONTEXT_MAP;
    const T_RPOS whole = {0, 0, static_cast<int16_t>(texture->width), static_cast<int16_t>(texture->height)};
    Set3DContextFromRpos(&whole, &context);
    SetActive3DContext(&context);
    ClearScreen(COLOUR_BLACK);
    RenderSceneObjects(scene);
    RefreshVertexHandlers(scene, false);
    if (!(texture->textureFlags & TEXTURE_WORLD_ALIGNED))
        DisplaySceneParticules(scene);
}

void DrawFaces(t_scene* scene, const T_MAP_VIEW& view)
{
    if (view.texture->textureFlags & TEXTURE_CUBE)
    {
        for (uint32_t face = 0; face < CUBE_FACES; ++face)
            DrawFace(scene, view, face, CalcCubeFaceMatrix(face));
        return;
    }
    DrawFace(scene, view, 0, view.texture->textureFlags & TEXTURE_WORLD_ALIGNED ? LOOK_UP : LOOK_BACK);
}
}

void RenderEnvNode(T_RENDER_NODE* node)
{
    T_TEXTURE* texture = node->texture;
    if (!texture)
        return;
    t_object*      object = node->object;
    t_scene*       scene = _VisionBase.scene;
    T_3D_CONTEXT*  before = _VisionBase.context;
    const uint32_t hidden = object->objectFlags & OBJ_HIDDEN, direction = GetCullMode();
    const int16_t  bias = _VisionBase.lodBias;
    const bool     isAligned = texture->textureFlags & TEXTURE_WORLD_ALIGNED;

    T_MAP_VIEW view = {.texture = texture, .space = before && !isAligned ? before->camera.matrix : *GetIdentityMatrix()};
    GetObjectWorldPos(object, &view.position);

    object->objectFlags |= OBJ_HIDDEN;
    _VisionBase.lodBias = FINEST_LEVELS;
    SetDepthBufferMode(DEPTH_W);
    SetCullDirection(0);
    DrawFaces(scene, view);
    SetCullDirection(direction);
    _VisionBase.lodBias = bias;
    object->objectFlags = (object->objectFlags & ~uint32_t{OBJ_HIDDEN}) | hidden | OBJ_ENV_RENDERED;

    RestoreDefaultRenderTargets();
    SetActive3DContext(before);
}

// Twice, so that the maps show each other.
void RenderEnvMaps(t_scene* scene)
{
    if (IsListEmpty(&scene->staticEnvironment) || _PicassoBase->skipDrawing)
        return;
    T_3D_CONTEXT* before = _VisionBase.context;
    SetActive3DContext(nullptr);
    BeginScene();
    SetDepthBufferMode(DEPTH_W);
    RenderDynamicShadows(scene);
    for (int round = 0; round < 2; ++round)
    {
        ForEachRenderNode(scene, &scene->dynamicEnvironment, RenderEnvNode);
        ForEachRenderNode(scene, &scene->staticEnvironment, RenderEnvNode);
    }
    EndScene();
    SetActive3DContext(before);
}
