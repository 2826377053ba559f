/*
 * Draws coloured lines on top of a view's picture, for an active 3D context that the caller has
 * set up. The main overlay starts with a small trihedron in pixels, goes on to the selected
 * objects' boxes and axes, then walks the scene's object trees for the normals and axes that the
 * tool's flags ask for. Points kept in an object's own space go through its absolute matrix before
 * they are drawn. Both public functions end by flushing the 3D primitives, which the helpers leave
 * to them.
 */
#include "plugins/dovrik/view/overlays.h"

#include "picasso/picasso.h"
#include "plugins/dovrik/world_tool.h"
#include "vision/vision.h"
#include "vuzivov/matrix.h"

constexpr uint32_t AXIS_COLOURS[3] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF};
constexpr float    LENGTH_UNIT = 0.1f;      // metres, of the lengths in the preferences

// The world's axes as the camera sees them, in the lower left corner.
static void DrawTrihedron(const T_CAMERA& camera)
{
    constexpr int32_t inset = 20;
    constexpr float   length = 17.0f;
    const int32_t     x = camera.viewport.x0 + inset, y = camera.viewport.y1 - inset;
    // An axis takes its screen direction from the first two rows of the camera's matrix. With an
    // identity matrix, axis 0 runs 17 pixels to the right, axis 1 runs 17 down, and axis 2 shrinks
    // to a point.
    for (int axis = 0; axis < 3; ++axis)
        DrawThickLine(x, y, x + std::lround(camera.matrix.m[axis] * length), y + std::lround(camera.matrix.m[4 + axis] * length), 2.0f,
                      AXIS_COLOURS[axis]);
}

static void DrawAxes(const t_object* object, float length)
{
    FMATRIX placement;
    GetObjectPlacement(object, &placement);
    for (int axis = 0; axis < 3; ++axis)
    {
        const fvector end = PositionOf(placement) + AxisOf(placement, axis) * length;
        Draw3DLine(&PositionOf(placement), &end, AXIS_COLOURS[axis]);
    }
}

static void DrawScreenCross(const fvector& point, int32_t arm, uint32_t colour)
{
    T_VERTICE vertex = {.position = point};
    VRotTransPers(&vertex);
    // Points behind the eye have no place on the screen, and the limit keeps the casts and the
    // arms added below well inside an int32_t.
    if (vertex.rhw <= 0.0f || std::abs(vertex.screenX) > INT16_MAX || std::abs(vertex.screenY) > INT16_MAX)
        return;
    const auto x = static_cast<int32_t>(vertex.screenX), y = static_cast<int32_t>(vertex.screenY);
    DrawLine(x - arm, y, x + arm + 1, y, colour);
    DrawLine(x, y - arm, x, y + arm + 1, colour);
}

// Lines have no normals: their vertices get crosses.
static void DrawNormals(const t_object* object, const WorldToolConfig& config)
{
    const uint32_t colour = config.normalsColour | COLOUR_BLACK;
    FMATRIX        matrix;
    CalcAbsoluteMatrix(object, &matrix);
    for (const t_vt* table : *object->vertexTables)
    {
        // A table without vertices gives an empty span, whatever its count says.
        for (const T_STATIC_VERTEX& vertex : std::span(table->vertices, table->vertices ? table->vertexCount : 0))
        {
            // The end is found in the object's space, so that it turns and scales with the object.
            // A length of 5 gives 5 * 0.1 = 0.5 metres; for the crosses below, the same 5 is an
            // arm in pixels.
            fvector from, to = vertex.point->position + vertex.normal * (config.normalsLength * LENGTH_UNIT);
            ApplyFMatrixFV(&matrix, &vertex.point->position, &from);
            ApplyFMatrixFV(&matrix, &to, &to);
            if (HasTriangles(table->format))
                Draw3DLine(&from, &to, colour);
            else if (PrimitiveOf(table->format) == VT_LINE)
                DrawScreenCross(from, config.normalsLength, colour);
        }
    }
}

void WorldToolDrawOverlays(const WorldToolState& tool, const T_CAMERA& camera)
{
    const float axisLength = tool.config.axisLength * LENGTH_UNIT;
    t_scene*    scene = tool.Scene();

    DrawTrihedron(camera);
    for (t_object* object : tool.selection.Objects())
    {
        DrawObjectBoundingBox(object, COLOUR_WHITE, BOX_EDGES);
        DrawAxes(object, axisLength);
    }
    for (t_object* top : ChildrenOf(&scene->root))
    {
        ApplyFuncToObjectTree(top, [&](const t_object* object)
        {
            // Normals are for drawn objects only, while axes also show where a hidden object is.
            if (tool.HasFlag(WORLD_NORMALS) && IsObjectDrawn(scene, object))
                DrawNormals(object, tool.config);
            if (tool.HasFlag(WORLD_AXES))
                DrawAxes(object, axisLength);
        });
    }
    tool.crashCurve.Draw();
    Flush3DPrimitives();
}

// The hit must have an object: DrawHover checks that before it calls.
void WorldToolOutlineTriangle(const T_COLSCAN_INFO& hit, uint32_t colour)
{
    FMATRIX matrix;
    fvector corners[3];
    CalcAbsoluteMatrix(hit.object, &matrix);
    for (uint32_t corner = 0; corner < 3; ++corner)
        ApplyFMatrixFV(&matrix, &FaceCorner(hit.vertexTable, hit.index, corner)->point->position, &corners[corner]);
    DrawTriangleLines(&corners[0], &corners[1], &corners[2], colour);
    Flush3DPrimitives();
}
