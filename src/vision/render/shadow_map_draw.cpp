// Drawing shadow maps: the scene's casters as the sun sees them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "vision/render/background.h"
#include "vision/render/render.h"
#include "vision/render/shadow_map.h"
#include "vision/render/vertex_handler.h"
#include "vision/render/vision_program.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Draws shadow maps, one object at a time, through a temporary camera on the light's side of it.
// RenderDynamicShadows walks a scene's render nodes, and RenderShadowNode fills the map of one: it
// clears the map's area, makes its own context active, lets RenderObject queue tables in the
// scene's vertex handlers and draws those queues with programs or fixed functions. The projection,
// texel size and camera stay behind in the node. The queues are shared with other drawing: what is
// queued before a map is begun would be drawn into it and dropped.
constexpr float degrees = 180.0f / std::numbers::pi_v<float>;

// --- The view

T_SHADOW_REACH FindShadowReach(const t_object* object, const fvector& light)
{
    // Over the object's full height the light carries the shadow sideways by its horizontal part
    // divided by its fall. The centre moves half that way and the radius grows by the same half,
    // so the sphere holds both object and shadow. With halfExtents.z 1 and light (0.6, 0, -0.8),
    // aside is 0.6 * 2 / 0.8 = 1.5 long and each half 0.75, as long as GRAZING_LIGHT is below 0.8.
    // For a flatter light that limit bounds the length.
    const fvector aside = fvector{light.x, light.y, 0} * (2.0f * object->halfExtents.z / std::max(-light.z, GRAZING_LIGHT));
    fvector       centre;
    GetObjectWorldPos(object, &centre);
    return {centre + aside * 0.5f, object->casterRadius + FVectorNorm(&aside) * 0.5f};
}

void SetShadowCamera(T_3D_CONTEXT* context, const t_object* object, const T_LIGHT* light)
{
    // At 1.5 radii the sphere takes up a half angle of asin(1 / 1.5) = 41.8 degrees, and 1.25 *
    // atan(1 / 1.5) gives 42.1, just enough. At 1.4 radii it would be 45.6 against 44.4, and the
    // sides would be cut off.
    constexpr float farthest = 30.0f, nearest = 1.5f;       // radii; from there the sphere fits in the view
    constexpr float margin = 1.25f, smallestNear = 0.01f, smallestRadius = 0.01f;

    fvector centre, way = light->direction;
    GetObjectWorldPos(object, &centre);
    FVectorNormal(&way, &way);
    const float radius = std::max(object->casterRadius, smallestRadius);
    const float distance = std::clamp(FDist(&centre, &light->position), nearest * radius, farthest * radius);

    SetDefault3DContext(context);
    T_CAMERA& camera = context->camera;
    camera.matrix = light->camera.matrix;
    // The position comes before AimFTarget, which turns the camera from there towards the centre.
    PositionOf(camera.matrix) = centre - way * distance;
    AimFTarget(&camera.matrix, &centre);
    camera.fieldOfView = 2.0f * margin * std::atan2(radius, distance) * degrees;
    // Near and far planes touch the sphere, so the map's depth range is spent on the object alone:
    // radius 2 at distance 60 gives 58 to 62. For the smallest radius, 0.01 at 0.015, the near
    // plane would fall to 0.005 and is held at 0.01.
    camera.nearZ = std::max(distance - radius, smallestNear);
    camera.farZ = distance + radius;
    context->contextFlags = CONTEXT_MAP | CONTEXT_CASTERS_ALONE;
}

// Seen from afar, an object makes do with a part of its map. Of one behind the camera the shadow is seen, from near.
// The result divides the map's sides.
static int32_t CalcMapShare(const T_RENDER_NODE* node)
{
    constexpr int32_t   smallestPart = 16;      // pixels
    const t_object*     object = node->object;
    const T_3D_CONTEXT* view = _VisionBase.context;
    const bool          isBehind = view && object->centre.view.z + object->radius < view->camera.nearZ;
    // Each level of detail halves the side that is drawn. A map 128 wide at level 4 asks for a
    // sixteenth but gets 128 / 16 = 8, which leaves 16 pixels; a map narrower than 16 has quotient
    // 0, raised to 1, and is used whole.
    const int32_t       share = object->objectFlags & OBJ_LOD && object->lod && !isBehind ? 1 << object->lod->current : 1;
    return std::clamp(node->area.w / smallestPart, 1, share);
}

// From the world to the part of the map that the view fills.
static void CalcMapProjection(T_RENDER_NODE* node, int32_t share)
{
    // Takes -1..1 to the first 1 / share of the texture, moved by half a texel. With share 4 and
    // width 256 the scale is 0.125, so x = -1 lands on 0.002 and x = 1 on 0.252. The translation
    // sits in the last row.
    const float   scale = 0.5f / static_cast<float>(share);
    const float   u = scale + 0.5f / node->texture->width, v = scale + 0.5f / node->texture->height;      // centres of texels
    const FMATRIX toTexture = {{scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, 1, 0, u, v, 0, 1}};
    MulFMatrix(&toTexture, &ViewState.worldToScreen, &node->projection);
}

// World units per pixel at the middle of the depth range, where the object's centre lies. Radius 2
// at distance 60 gives a view about 5 wide there, so 128 pixels make 0.039 each. The viewport must
// be set before.
static float CalcTexelSize(const T_CAMERA& camera)
{
    const float distance = (camera.nearZ + camera.farZ) / 2.0f;
    return 2.0f * std::tan(camera.fieldOfView / 2.0f / degrees) * distance / static_cast<float>(camera.viewport.x1 - camera.viewport.x0);
}

// --- The casters, each table with the programs that see the holes of its texture

namespace
{
T_VISION_PROGRAM ChooseShadowProgram(const T_MATERIAL* material)
{
    const T_TEXTURE* picture = material->stages[0];
    if (!picture || !(picture->textureFlags & TEXTURE_ALPHA_MASK || material->slots[SLOT_OPACITY]))
        return PROGRAM_SHADOW_MAP;
    return material->slots[SLOT_BUMP] ? PROGRAM_SHADOW_MAP_ALPHA_BUMP : PROGRAM_SHADOW_MAP_ALPHA;
}

void DrawCasterWithProgram(t_vt* table)
{
    const T_MATERIAL*      material = table->material;
    const T_VISION_PROGRAM program = ChooseShadowProgram(material);
    // The vertex program is that of the plain pass in each case, because the alpha passes are
    // loaded with fragment programs alone.
    SetCurrentPrograms({VisionPrograms[PROGRAM_SHADOW_MAP].vertex, VisionPrograms[program].fragment});
    SetNodeConstants(table);
    if (program != PROGRAM_SHADOW_MAP)
        BindMaterialTexture(0, program == PROGRAM_SHADOW_MAP_ALPHA ? material->stages[0] : material->slots[SLOT_BUMP]);
    table->draw(table);
}

void DrawCasterFixed(t_vt* table)
{
    SetNodeFixedState(table);
    table->draw(table);
}

// Projected tables show shadows and cast none.
void DrawQueuedCasters(const t_scene* scene, void (*draw)(t_vt* table))
{
    // Emptying follows the drawing of each handler, so skipped tables leave the queue too and
    // neither the next map nor the view draws this object's entries again.
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
    {
        for (t_vt* table : QueuedTables(handler))
            if (table->vertexCount > 0 && !table->projected)
                draw(table);
        EmptyHandlerQueue(handler);
    }
}

float BrightnessOf(const T_FCOLOUR& colour)
{
    return 0.3f * colour.r + 0.6f * colour.g + 0.1f * colour.b;
}

// Without programs a map holds how much light its casters take: the sun's share of it on flat ground, as the programs have it.
void SetFixedShadowColour(const t_scene* scene, const T_LIGHT* sun)
{
    constexpr uint32_t usual = 0x80808080;
    constexpr float    ambient = 0.25f;         // of a usual material
    const auto* sky = static_cast<const T_LIGHT*>(FindNode(scene->lights.head, "SkyLight"));
    if (!sky)
        return SetTextureConstantColour(usual);
    const float direct = BrightnessOf(sun->diffuse) * std::max(-sun->direction.z, 0.0f);
    T_FCOLOUR   colour = sky->diffuse;
    // A white sun with direction.z -0.75 gives direct 0.75; with a sky of brightness 0.5 the share
    // is 0.75 / (0.75 + 0.5 + 0.25) = 0.5. A sun below the horizon gives 0, and the ambient part
    // keeps the divisor above zero even under a black sky.
    colour.a = direct / (direct + BrightnessOf(sky->diffuse) + ambient);
    SetTextureConstantColour(FColourToInt(&colour));
}

void DrawShadowCasters(const t_scene* scene, const T_LIGHT* sun)
{
    SetDepthBias(0.0f);
    // Constants loaded for another view would otherwise count as still loaded. The second call at
    // the end is needed because the modes and the fragment program are changed here behind the
    // back of those caches.
    ForgetRenderCaches();
    if (_PicassoBase->shaderLevel > 0)
    {
        SetDefaultDrawingMode();
        SetContextConstants(_VisionBase.context);
        SetColourWriteMask(WRITE_RED | WRITE_ALPHA);
        DrawQueuedCasters(scene, DrawCasterWithProgram);
        SetColourWriteMask(WRITE_ALL);
        SetFragmentProgram(nullptr);
    }
    else
    {
        SetLightingMode(false);
        SetDrawingMode(DRAW_ALPHA_CONSTANT | DRAW_CONSTANT_COLOUR);
        SetFixedShadowColour(scene, sun);
        DrawQueuedCasters(scene, DrawCasterFixed);
        SetTextureConstantColour(COLOUR_WHITE);
    }
    SetFixedFormatDefault();
    SetDefaultDrawingMode();
    ForgetRenderCaches();
}
}

// --- The map

void RenderShadowNode(T_RENDER_NODE* node, t_scene* scene, const T_LIGHT* light)
{
    if (!node->texture || !SetRenderTargetTexture(node->texture, 0, 0, 0))
        return;
    const uint32_t nothing = _PicassoBase->shaderLevel > 0 ? COLOUR_WHITE : 0;
    // The share is judged by the viewer's camera, so it has to be found before the shadow view
    // becomes the active context.
    const int32_t  share = CalcMapShare(node);
    const T_RPOS&  area = node->area;
    const T_RPOS   part = {area.x, area.y, static_cast<int16_t>(area.w / share), static_cast<int16_t>(area.h / share)};
    T_3D_CONTEXT*  before = _VisionBase.context;
    T_3D_CONTEXT   view = {};

    // The whole area is cleared though only a part may be drawn, so nothing remains of an earlier
    // map drawn at a finer level.
    SetClip(area.x, area.y, area.x + area.w, area.y + area.h);
    ClearScreenAndDepth(nothing, 1.0f);
    SetShadowCamera(&view, node->object, light);
    Set3DContextFromRpos(&part, &view);
    SetActive3DContext(&view);
    // Needs the shadow view active, since it reads the current worldToScreen.
    CalcMapProjection(node, share);
    node->texelSize = CalcTexelSize(view.camera);
    node->camera = view.camera;

    node->object->objectFlags |= OBJ_IN_OWN_MAP;
    RenderObject(node->object);
    node->object->objectFlags &= ~uint32_t{OBJ_IN_OWN_MAP};
    DrawShadowCasters(scene, light);
    node->object->objectFlags |= OBJ_SHADOW_RENDERED;

    RestoreDefaultRenderTargets();
    SetDefaultDepthFunction();
    if (node->texture->levelCount > 1)
        GenerateTextureMipMaps(node->texture);
    // The view is a local variable, so it must not stay active after the return.
    SetActive3DContext(before);
}

static void RenderShadowNodeWithSun(T_RENDER_NODE* node)
{
    // The walk hands over just the node, so scene and sun come from _VisionBase; that scene has to
    // be the one whose shadows are being rendered. Without a sun the map is left as it was.
    t_scene* scene = _VisionBase.scene;
    if (scene->background && scene->background->sunLight)
        RenderShadowNode(node, scene, scene->background->sunLight);
}

void RenderDynamicShadows(t_scene* scene)
{
    // Lost nodes go first, even with shadows off, so that the count below is of living ones. The
    // return on zero also protects the remainder further down, where the count can be the divisor.
    RemoveLostRenderNodes(scene, &scene->dynamicShadows);
    const uint32_t maps = CountListEntries(&scene->dynamicShadows);
    if (scene->shadowMode < SHADOWS_OBJECTS || maps == 0)
        return;
    StartTimeUnit(&ShadowMapTime);
    PrepareRenderNodes(scene, &scene->dynamicShadows, OBJ_SHADOW_RENDERED);
    ForEachVisibleRenderNode(scene, &scene->dynamicShadows, RenderShadowNodeWithSun);
    // With period 0 and three maps the counter runs 0, 1, 2, 0; with period 4 it runs 0 to 3
    // whatever the number of maps. A negative period lets it count on.
    ++_VisionBase.shadowFrame;
    if (scene->shadowPeriod >= 0)
        _VisionBase.shadowFrame %= scene->shadowPeriod ? scene->shadowPeriod : maps;
    StopTimeUnit(&ShadowMapTime);
}
