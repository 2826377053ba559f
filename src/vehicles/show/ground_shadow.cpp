// The shadow under a car. Whenever it is drawn, its mesh becomes the ground around the car, onto which the programs project
// the shadow's picture and the car's shadow map.
#include <algorithm>
#include <array>

#include "dynamics/geometry/geom.h"
#include "exec/Platform/time.h"
#include "picasso/texture/card_texture.h"
#include "vehicles/show/model_internal.h"
#include "vision/collision/collision_query.h"
#include "vision/render/render.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t MOST_TRIANGLES = 512;
constexpr uint32_t MOST_WANTED = 1000;

int32_t wantedTriangles;        // by the shadow that was drawn last; tools watch it

struct T_SHADOW_VERTEX
{
    fvector  position;
    fvector  normal;
    uint32_t colour;
    float    u, v;
};
static_assert(sizeof(T_SHADOW_VERTEX) == 36);

// Where the shadow can fall: in front of all these planes.
struct T_SHADOW_SPACE
{
    std::array<FPLANE, 5> planes;
    fvector               light;        // the way that it shines
};

FPLANE PlaneThrough(const fvector& point, const fvector& normal)
{
    return {normal, -FDotProduct(normal, point)};
}

// Under the picture, or in the sun's view of the car when it has a map. Nothing above the car's middle is in its shadow.
T_SHADOW_SPACE FindShadowSpace(const t_object* model, const t_object* shadow)
{
    const FMATRIX& place = model->absoluteMatrix;
    const FPLANE   top = PlaneThrough(PositionOf(place) + fvector{0, 0, model->centre.position.z}, {0, 0, -1});
    if (model->shadowNode && model->shadowNode->object == model && model->objectFlags & OBJ_SHADOW_RENDERED)
    {
        const T_CAMERA& sun = model->shadowNode->camera;
        const auto&     edges = sun.planes;
        return {{edges[PLANE_LEFT], edges[PLANE_RIGHT], edges[PLANE_TOP], edges[PLANE_BOTTOM], top}, AxisOf(sun.matrix, 2)};
    }
    const auto side = [&place](const fvector& axis, float half) { return PlaneThrough(PositionOf(place) - axis * half, axis); };
    const fvector &x = AxisOf(place, 0), &y = AxisOf(place, 1), &half = shadow->halfExtents;
    return {{side(x, half.x), side(-x, half.x), side(y, half.y), side(-y, half.y), top}, {0, 0, -1}};
}

// A triangle less what planes have cut off; each adds at most one corner.
struct T_POLYGON
{
    std::array<fvector, 8> corners;
    uint32_t               count;
};

T_POLYGON Cut(const T_POLYGON& polygon, const FPLANE& plane)
{
    T_POLYGON kept = {};
    for (uint32_t i = 0; i < polygon.count && kept.count + 2 <= kept.corners.size(); ++i)
    {
        const fvector &from = polygon.corners[i], &to = polygon.corners[(i + 1) % polygon.count];
        const float    fromSide = FPlaneDistance(&plane, &from), toSide = FPlaneDistance(&plane, &to);
        if (fromSide >= 0.0f)
            kept.corners[kept.count++] = from;
        if ((fromSide >= 0.0f) != (toSide >= 0.0f))
            kept.corners[kept.count++] = from + (to - from) * (fromSide / (fromSide - toSide));
    }
    return kept;
}

// Black; it fades where the light only grazes the ground, which is dark there anyway.
uint32_t ShadeOf(const fvector& normal, const fvector& light)
{
    constexpr float fade = 10.0f;
    const float     density = std::clamp((-FDotProduct(normal, light) - GRAZING_LIGHT) * fade, 0.0f, 1.0f);
    return static_cast<uint32_t>(density * 255.0f) << 24;
}

// The ground's triangles are far larger than a car, and every pixel of them would be blended: only the shadow's part is drawn.
uint32_t WriteShadowMesh(std::span<const T_COLLISION_TRIANGLE* const> ground, const T_SHADOW_SPACE& space, T_SHADOW_VERTEX* out)
{
    constexpr float lift = 0.015f;      // m; above the tyre marks, and clear of the ground's own depth values
    uint32_t        count = 0;
    for (const T_COLLISION_TRIANGLE* triangle : ground)
    {
        const uint32_t colour = ShadeOf(triangle->normal, space.light);
        if (colour == 0 || triangle->owner->objectFlags & (OBJ_DONT_RCV_SHADOW | OBJ_HIDDEN))
            continue;
        T_POLYGON polygon = {{triangle->corners[0], triangle->corners[1], triangle->corners[2]}, 3};
        for (const FPLANE& plane : space.planes)
            polygon = Cut(polygon, plane);
        for (uint32_t corner = 2; corner < polygon.count && count < MOST_TRIANGLES * 3; ++corner)
            for (const uint32_t index : {0u, corner - 1, corner})
                out[count++] = {polygon.corners[index] + triangle->normal * lift, triangle->normal, colour, 0.0f, 0.0f};
    }
    return count;
}

uint32_t FindGround(const t_scene* scene, const t_object* model, const fvector& light, std::span<const T_COLLISION_TRIANGLE*> ground)
{
    const auto [middle, radius] = FindShadowReach(model, light);
    const auto room = static_cast<uint32_t>(ground.size());
    const auto found = ground.first(FindTrianglesNearPoint(scene, &middle, std::max(radius, model->radius), ground.data(), room));
    std::ranges::sort(found);
    return static_cast<uint32_t>(std::unique(found.begin(), found.end()) - found.begin());
}

void RenderGroundShadow(t_object* shadow)
{
    const t_scene* scene = _VisionBase.scene;
    if (_VisionBase.context->contextFlags & CONTEXT_MAP)
        return;
    wantedTriangles = 0;
    if (!scene || !scene->octree || scene->shadowMode < SHADOWS_BOXES)
        return;

    const t_object*             model = ParentOf(shadow);
    const T_COLLISION_TRIANGLE* ground[MOST_WANTED];
    const T_SHADOW_SPACE        space = FindShadowSpace(model, shadow);
    const uint32_t              count = FindGround(scene, model, space.light, ground);
    wantedTriangles = static_cast<int32_t>(count);

    t_vt* table = FirstOf(*shadow->vertexTables);
    T_SHADOW_VERTEX mesh[MOST_TRIANGLES * 3];
    table->vertexCount = WriteShadowMesh({ground, count}, space, mesh);
    void* vertices;
    if (table->vertexCount == 0 || !BufferIn(table->vertexBuffer) ||
        !LockVertexBuffer(BufferIn(table->vertexBuffer), &vertices, 0, table->vertexCount, sizeof(T_SHADOW_VERTEX), LOCK_DISCARD))
        return;
    std::copy_n(mesh, table->vertexCount, static_cast<T_SHADOW_VERTEX*>(vertices));
    UnlockVertexBuffer(BufferIn(table->vertexBuffer));
    RenderObjectDefault(shadow);
}

// One table with the patch's material takes the place of all that it had.
bool ReplaceShadowMesh(t_scene* scene, t_object* shadow)
{
    SetLOD(shadow, 0);
    const t_vt* patch = FirstOf(*shadow->vertexTables);
    if (!patch)
        return false;
    const T_VT_INIT init = {.format = (patch->format & ~uint32_t{VT_INDEXED}) | VT_DYNAMIC_VB, .vertexCount = MOST_TRIANGLES * 3,
                            .material = patch->material, .hardwareOnly = true};
    EmptyList(shadow->vertexTables, 0);
    t_vt* table = CreateVertexTable(scene, shadow, &init);
    if (!table)
        return false;
    table->projected = true;
    BuildVertexTableBuffers(table);
    table->vertexCount = 0;
    return true;
}
}

void LayShadowOnGround(t_object* model, t_object* shadow)
{
    AttachObject(model, shadow);
    if (!ReplaceShadowMesh(GetSceneFromDObject(model), shadow))
        return;
    SetObjectShadowFlags(shadow, OBJ_DONT_CAST_SHADOW);
    shadow->objectFlags &= ~uint32_t{OBJ_VISIBILITY_MASK};      // it is seen whenever the model may be
    shadow->render = RenderGroundShadow;
    if (shadow->lod)
        shadow->lod->count = std::min(shadow->lod->count, 1u);

    // The shadow reaches beyond the car, and is still seen when the car has left the view.
    model->objectFlags |= OBJ_DYNAMIC_SHADOW;
    model->radius *= 2.0f;
    AddUserValueCallback(&wantedTriangles, "Wanted Tri", 0, MOST_WANTED);
}
