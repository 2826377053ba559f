// What the programs of the 3D layer get: constants of the view, the object, the material and the shadows.
#include <algorithm>
#include <cstring>

#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "vision/render/render_node.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/context.h"
#include "vision/scene/fog.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Fills the constant registers that the vertex and fragment programs read: first those of the view
// and the scene, then for each table its matrices, material and shadows. Matrices are sent
// transposed. The programs and world matrices sent last are kept in a cache, and equal ones aren't
// sent again; ForgetRenderCaches must therefore run whenever the view changes or other code has
// touched programs or registers. The camera matrices come from globals, which have to be up to
// date before the first call.
enum T_VERTEX_REGISTER : uint32_t
{
    REGISTER_VIEW = 0,
    REGISTER_PROJECTION = 4,
    REGISTER_CAMERA = 8,
    REGISTER_FOG = 9,
    REGISTER_WORLD = 10,            // world, world-view, world-view-projection, the last one of the frame before
    REGISTER_MATERIAL = 26,         // ambient, diffuse, specular, strengths
    REGISTER_PROJECTOR = 32,
    REGISTER_SHADOW_MAP = 39,       // and the size of its texels
    REGISTER_SHADOW_BOX = 44,
};
enum T_FRAGMENT_REGISTER : uint32_t
{
    REGISTER_PARTICLE = 0,
    REGISTER_FRAGMENT_CAMERA = 7,
    REGISTER_MAP_SIZE = 12,
    REGISTER_DEPTHS = 21,
};

// A projected table gets its shadow map on stage 1, other tables on stage 4, which leaves stage 3
// to the shadow box.
constexpr uint32_t SHADOW_BOX_STAGE = 3, SHADOW_MAP_STAGE = 4, PROJECTED_MAP_STAGE = 1;

// What the programs have got already.
struct T_RENDER_CACHE
{
    T_PROGRAM_PAIR programs;
    // Tells an empty cache from one that holds null programs; without it a null program would pass
    // for already set.
    bool           hasPrograms;
    FMATRIX        world, lastWorld;
    bool           hasWorld;
} cache;

// Vectors multiply the registers, so each holds a column.
void SetMatrixConstants(uint32_t firstRegister, const FMATRIX& matrix)
{
    // A matrix keeps its translation in elements 12 to 14; transposed, these become the fourth
    // components of the first three registers.
    FMATRIX columns;
    TransposeFMatrix(&matrix, &columns);
    SetVertexProgramConstants(firstRegister, columns.m, 4);
}

void BindMap(uint32_t stage, T_TEXTURE* texture)
{
    BindTextureClamped(stage, texture);
    SetTextureFilter(stage, _VisionBase.textureFilter, _VisionBase.textureFilter);
}
}

void ForgetRenderCaches()
{
    cache = {};
}

void SetCurrentPrograms(const T_PROGRAM_PAIR& pair)
{
    if (!cache.hasPrograms || cache.programs.vertex != pair.vertex)
    {
        // The declaration is set anew along with each change of vertex program; a change of the
        // fragment program alone leaves it.
        SetDefaultVertexDeclaration();
        SetVertexProgram(pair.vertex);
    }
    if (!cache.hasPrograms || cache.programs.fragment != pair.fragment)
        SetFragmentProgram(pair.fragment);
    cache.programs = pair;
    cache.hasPrograms = true;
}

void SetContextConstants(const T_3D_CONTEXT* context)
{
    const fvector& eye = PositionOf(context->camera.matrix);
    const float    camera[4] = {eye.x, eye.y, eye.z, context->camera.farZ};
    SetMatrixConstants(REGISTER_VIEW, CurrentCameraMatrix);
    SetMatrixConstants(REGISTER_PROJECTION, proj_mat);
    SetVertexProgramConstants(REGISTER_CAMERA, camera, 1);
    SetFragmentProgramConstants(REGISTER_FRAGMENT_CAMERA, camera, 1);
}

void SetSceneConstants(const t_scene* scene)
{
    if (scene)
        SetLightConstants(scene);
    // Without a context the view, projection and depth registers keep their contents; the fog is
    // still sent.
    if (const T_3D_CONTEXT* context = _VisionBase.context)
    {
        const float nearZ = context->camera.nearZ, farZ = context->camera.farZ;
        const float depths[4] = {nearZ, farZ, nearZ * farZ, nearZ + farZ};
        SetContextConstants(context);
        SetFragmentProgramConstants(REGISTER_DEPTHS, depths, 1);
    }
    const float fog[4] = {GetFogDensity(_VisionBase.fog)};
    SetVertexProgramConstants(REGISTER_FOG, fog, 1);
}

void SetWorldConstants(const FMATRIX* world, const FMATRIX* lastWorld)
{
    // Only the two world matrices are compared, not the view that the products below contain.
    // After a camera change the cache must be emptied, or an object that stands still would keep
    // its old products.
    if (cache.hasWorld && !memcmp(&cache.world, world, sizeof(FMATRIX)) && !memcmp(&cache.lastWorld, lastWorld, sizeof(FMATRIX)))
        return;
    cache.world = *world;
    cache.lastWorld = *lastWorld;
    cache.hasWorld = true;

    // Four matrices of four registers fill 10 to 25, right up to REGISTER_MATERIAL at 26.
    FMATRIX matrices[4] = {*world};
    MulFMatrix(&CurrentCameraMatrix, world, &matrices[1]);
    MulFMatrix(&ViewState.viewProjection, world, &matrices[2]);
    // Last view with last world: the difference from the matrix before holds the motion of both
    // camera and object.
    MulFMatrix(&ViewState.lastViewProjection, lastWorld, &matrices[3]);
    for (FMATRIX& matrix : matrices)
        TransposeFMatrix(&matrix, &matrix);
    SetVertexProgramConstants(REGISTER_WORLD, matrices[0].m, 16);
}

// Tables whose vertices lie in the world already.
static bool StandsInWorld(const t_vt* table)
{
    return !table->owner || table->projected || table->owner->objectFlags & OBJ_FROZEN;
}

void SetNodeConstants(const t_vt* table)
{
    const t_object* object = table->owner;
    const bool      isPlaced = !StandsInWorld(table);
    // Vertices that lie in the world already get the identity for this frame and the last, so
    // their motion comes from the camera alone. The same test keeps a table without an owner from
    // being followed to a null object.
    const FMATRIX*  world = isPlaced ? &object->absoluteMatrix : GetIdentityMatrix();
    if (object && object->shadowBoxNode)
        SetBoxProjectionConstants(object, world);
    SetWorldConstants(world, isPlaced ? &object->lastAbsoluteMatrix : world);
}

void SetMaterialConstants(const T_MATERIAL* material)
{
    // Specular level 255 becomes 1, and glossiness is halved: 32 is sent as 16.
    const T_FCOLOUR constants[4] = {material->ambient, material->diffuse, material->specular,
                                    {material->glossiness * 0.5f, material->specularLevel / 255.0f, 0.0f, 0.0f}};
    SetVertexProgramConstants(REGISTER_MATERIAL, &constants[0].r, 4);
}

// --- Shadows

void CalcProjectorMatrix(const t_object* object, FMATRIX* out)
{
    // Takes a world point into the parent's space and then into the box seen from above. With a
    // half width of 2, x from -2 to 2 becomes 0 to 1, as x * 0.25 + 0.5; y runs the other way. The
    // object must have a parent, and the parent's matrix must not scale.
    FMATRIX parent;
    InverseRigidFMatrix(&ParentOf(object)->absoluteMatrix, &parent);
    constexpr float thinnest = 0.001f;
    // Keeps a flat box from dividing by zero.
    const float     width = std::max(object->halfExtents.x, thinnest), height = std::max(object->halfExtents.y, thinnest);
    const FMATRIX   fromAbove =
        {{0.5f / width, 0, 0, 0, 0, -0.5f / height, 0, 0, 0, 0, -1, 0, 0.5f, 0.5f, object->absoluteMatrix.m[14], 1}};
    MulFMatrix(&fromAbove, &parent, out);
}

bool SetNodeShadowConstants(const t_vt* table)
{
    const t_object* object = table->owner;
    if (!object)
        return false;
    // The projector is sent even when the result is false: that just says that no shadow map was
    // bound.
    if (table->projected && object->parent)
    {
        FMATRIX projector;
        CalcProjectorMatrix(object, &projector);
        SetMatrixConstants(REGISTER_PROJECTOR, projector);
    }

    const T_RENDER_NODE* node = object->shadowNode;
    // Tables that aren't projected need program level 2 for a map.
    if (!node || !node->texture || object->objectFlags & OBJ_IN_OWN_MAP || !(table->projected || _PicassoBase->shaderLevel == 2))
        return false;
    const float width = node->texture->width, height = node->texture->height;
    const float size[4] = {width, height, 1.0f / width, 1.0f / height};
    const float texel[4] = {node->texelSize};
    SetMatrixConstants(REGISTER_SHADOW_MAP, node->projection);
    // Register 43, between the matrix in 39 to 42 and the shadow box from 44.
    SetVertexProgramConstants(REGISTER_SHADOW_MAP + 4, texel, 1);
    SetFragmentProgramConstants(REGISTER_MAP_SIZE, size, 1);
    BindMap(table->projected ? PROJECTED_MAP_STAGE : SHADOW_MAP_STAGE, node->texture);
    return true;
}

void SetBoxProjectionConstants(const t_object* object, const FMATRIX* world)
{
    FMATRIX projection;
    // The world matrix is multiplied in, so the programs go from the table's own vertices to the
    // box in one step. The caller must have checked shadowBoxNode.
    MulFMatrix(&object->shadowBoxNode->projection, world, &projection);
    SetMatrixConstants(REGISTER_SHADOW_BOX, projection);
}

bool BindShadowBoxTexture(T_TEXTURE* texture)
{
    if (!texture)
        return false;
    BindMap(SHADOW_BOX_STAGE, texture);
    SetMipFilter(SHADOW_BOX_STAGE, FILTER_NONE);        // it covers a whole track: hardly a pixel sees more than one of its texels
    return true;
}

// --- For particles and flares

void SetTransposedConstants(const FMATRIX* matrix)
{
    // This overwrites the view matrix in registers 0 to 3; SetContextConstants has to run again
    // before a program that reads it.
    SetMatrixConstants(REGISTER_VIEW, *matrix);
}

void SetColourConstant(const float colour[4])
{
    // Takes the place of the material's ambient colour until the next SetMaterialConstants.
    SetVertexProgramConstants(REGISTER_MATERIAL, colour, 1);
}

void SetAlphaColourConstant(const T_MATERIAL* material, float alpha)
{
    // No material means white; alpha comes from the caller either way.
    const T_FCOLOUR colour = material ? T_FCOLOUR{material->ambient.r, material->ambient.g, material->ambient.b, alpha}
                                      : T_FCOLOUR{1.0f, 1.0f, 1.0f, alpha};
    SetFragmentProgramConstants(REGISTER_PARTICLE, &colour.r, 1);
}
