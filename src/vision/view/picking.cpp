/*
 * Finds what lies under a screen point by projecting the scene's points anew and testing them,
 * without reading the drawn picture. GetObjectUnderPoint clears the answer and walks the object
 * tree; objects that pass TakesPart go to PickObject, which puts their placement into total_mat
 * and runs the triangle or the point test. The T_COLSCAN_INFO goes from object to object with the
 * best hit so far, whose depth the next one is measured against. Projection writes its results
 * into the objects' own points.
 */
#include "vision/view/picking.h"

#include "vision/render/render.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

namespace
{
// The depth that a first triangle must beat. A first point is taken at any depth.
constexpr float FARTHEST_HIT = 30000.0f;        // metres

// The shares of the second and third corner in the point, on the screen, and the triangle's doubled area there.
struct T_TRIANGLE_WEIGHTS
{
    // The first corner has what is left, 1 - second - third.
    float second, third;
    float area;             // below 0 when seen from outside

    // A triangle with area 0 makes the shares infinite or NaN, and these fail the comparisons, so
    // it is never hit.
    bool IsInside() const { return second >= 0.0f && second <= 1.0f && third >= 0.0f && third <= 1.0f - second; }
};

T_TRIANGLE_WEIGHTS PickTriangleWeights(float x, float y, const T_VERTICE* const corners[3])
{
    const float x0 = corners[0]->screenX, y0 = corners[0]->screenY;
    const float ax = corners[1]->screenX - x0, ay = corners[1]->screenY - y0;
    const float bx = corners[2]->screenX - x0, by = corners[2]->screenY - y0;
    const float px = x - x0, py = y - y0;
    // With corners (0,0), (10,0), (0,10) and the point (2,3) the area is 100, second is 20 / 100 =
    // 0.2 and third 30 / 100 = 0.3.
    const float area = ax * by - ay * bx;
    return {(px * by - py * bx) / area, (ax * py - ay * px) / area, area};
}

// The same shares on the triangle itself, which lies at an angle to the screen.
T_TRIANGLE_WEIGHTS CorrectPerspective(const T_TRIANGLE_WEIGHTS& weights, const T_VERTICE* const corners[3])
{
    // Needs rhw above 0 at every corner, which PickTriangles checks first.
    const float z0 = 1.0f / corners[0]->rhw, z1 = 1.0f / corners[1]->rhw, z2 = 1.0f / corners[2]->rhw;
    // Each share is divided by its corner's depth and the sum scaled back to 1, all multiplied by
    // z0 * z1 * z2 to save divisions. Halfway on the screen between depths 1 and 3 (second 0.5,
    // third 0, z2 = 1) whole is 2 and second becomes 0.25, which is at depth 1.5.
    const float whole = ((z0 - z1) * weights.second + z1) * z2 + (z0 - z2) * z1 * weights.third;
    return {weights.second * z0 * z2 / whole, weights.third * z0 * z1 / whole, weights.area};
}

template <class T>
T Mix(const T& a, const T& b, const T& c, const T_TRIANGLE_WEIGHTS& weights)
{
    return a + (b - a) * weights.second + (c - a) * weights.third;
}

void TakeTriangle(T_COLSCAN_INFO* info, t_object* object, t_vt* table, uint32_t face, const T_TRIANGLE_WEIGHTS& weights, float depth)
{
    const T_STATIC_VERTEX *a = FaceCorner(table, face, 0), *b = FaceCorner(table, face, 1), *c = FaceCorner(table, face, 2);
    info->object = object;
    info->vertexTable = table;
    info->index = face;
    info->depth = depth;
    // A mix of unit normals can be shorter than 1; it isn't normalised here.
    info->normal = Mix(a->normal, b->normal, c->normal, weights);
    // Tables without these bits leave u and v as they were.
    if (table->format & VT_COMBINE_MASK)
    {
        info->u = Mix(a->uv[0][0], b->uv[0][0], c->uv[0][0], weights);
        info->v = Mix(a->uv[0][1], b->uv[0][1], c->uv[0][1], weights);
    }
    FMATRIX placement;
    // The mixed position is in the object's space and needs the placement alone, without the view
    // that total_mat includes.
    CalcAbsoluteMatrix(object, &placement);
    const fvector position = Mix(a->point->position, b->point->position, c->point->position, weights);
    ApplyFMatrixFV(&placement, &position, &info->position);
}

void PickTriangles(T_COLSCAN_INFO* info, t_object* object, t_vt* table)
{
    const float x = info->x, y = info->y;
    for (uint32_t face = 0; face < table->faceCount; ++face)
    {
        const T_VERTICE* corners[3];
        bool             isBeforeEye = true;
        for (uint32_t corner = 0; corner < 3; ++corner)
        {
            corners[corner] = FaceCorner(table, face, corner)->point;
            // One corner at or behind the eye rules out the whole triangle, even if part of it is
            // in view.
            isBeforeEye = isBeforeEye && corners[corner]->rhw > 0.0f;
        }
        if (!isBeforeEye)
            continue;
        const T_TRIANGLE_WEIGHTS onScreen = PickTriangleWeights(x, y, corners);
        // A culled material is hit from its outer side only, others from both.
        if (!onScreen.IsInside() || (table->material->mode & VT_CULLED && onScreen.area >= 0.0f))
            continue;
        const T_TRIANGLE_WEIGHTS weights = CorrectPerspective(onScreen, corners);
        const float depth = Mix(1.0f / corners[0]->rhw, 1.0f / corners[1]->rhw, 1.0f / corners[2]->rhw, weights);
        // At equal depth the earlier triangle stays.
        if (depth < info->depth)
            TakeTriangle(info, object, table, face, weights, depth);
    }
}

void Project(T_VERTICE* points, uint32_t count)
{
    for (uint32_t i = 0; i < count; ++i)
        VRotTransPers(&points[i]);
}

void PickObjectTriangles(T_COLSCAN_INFO* info, t_object* object)
{
    // Faces reach their points through pointers, into this array or into the table's own, so both
    // are projected before the test.
    Project(object->vertices, object->vertexCount);
    for (t_vt* table : *object->vertexTables)
    {
        if (!HasTriangles(table->format) || !table->vertices || !table->faces)
            continue;
        Project(table->points, table->pointCount);
        PickTriangles(info, object, table);
    }
}

// The first point near enough speaks for its object.
void PickObjectPoint(T_COLSCAN_INFO* info, t_object* object)
{
    for (uint32_t i = 0; i < object->vertexCount; ++i)
    {
        T_VERTICE* point = &object->vertices[i];
        VRotTransPers(point);
        if (point->rhw <= 0.0f)
            continue;
        // The cast drops fractions: a point at 100.7 is 2 pixels from 98. The square, 4, must be
        // below radius2, so a radius2 of 4 still misses it.
        const int32_t x = static_cast<int16_t>(point->screenX) - info->x, y = static_cast<int16_t>(point->screenY) - info->y;
        if (static_cast<float>(x * x + y * y) >= info->radius2)
            continue;
        const float depth = 1.0f / point->rhw;
        // A later object must be at least as near as the one found; if its first point in reach is
        // farther, the object is given up.
        if (info->point && depth > info->depth)
            return;
        info->object = object;
        info->point = point;
        info->index = i;
        info->depth = depth;
        return;
    }
}

// What was left out of the last frame may still carry the flag of an earlier one.
bool TakesPart(const T_COLSCAN_INFO* info, const t_scene* scene, const t_object* object)
{
    // Set only when the request demands OBJ_RENDER. A mask that has it with a value that lacks it
    // asks for objects without the flag, and these aren't checked further.
    const bool mustBeDrawn = info->flagsMask & info->flagsValue & OBJ_RENDER;
    return (object->objectFlags & info->flagsMask) == info->flagsValue && (!mustBeDrawn || IsObjectDrawn(scene, object));
}

void PickObject(T_COLSCAN_INFO* info, t_object* object)
{
    // Each object multiplies its placement onto the view, so the view must be put back for the
    // next one.
    const FMATRIX before = total_mat;
    FMATRIX       placement;
    CalcAbsoluteMatrix(object, &placement);
    MulFMatrix(&total_mat, &placement, &total_mat);
    // Modes above PICK_POINTS find nothing.
    if (info->mode == PICK_POINTS)
        PickObjectPoint(info, object);
    else if (info->mode < PICK_POINTS)
        PickObjectTriangles(info, object);
    total_mat = before;
}
}

bool GetObjectUnderPoint(T_COLSCAN_INFO* info, t_scene* scene, T_3D_CONTEXT* context)
{
    // The remaining fields of the answer aren't cleared, so they count only when the result is
    // true. PickObjectPoint also relies on the null point to know its first hit.
    info->object = nullptr;
    info->vertexTable = nullptr;
    info->point = nullptr;
    info->depth = FARTHEST_HIT;
    SetActive3DContext(context ? context : _VisionBase.context);
    ApplyFuncToObjectTree(&scene->root, [&](t_object* object)
    {
        if (TakesPart(info, scene, object))
            PickObject(info, object);
    });
    return info->object;
}
