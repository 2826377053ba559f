// Tables get the handler that draws them, and draw themselves when their turn comes.
#include "picasso/display/render_state.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/texture/card_texture.h"
#include "vision/render/render.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"

// --- The draw routine of all tables but those whose owners have one of their own

static uint32_t PrimitiveKind(uint32_t format)
{
    enum : uint32_t { POINTS = 1, LINES = 2, TRIANGLES = 4 };
    const uint32_t primitive = PrimitiveOf(format);
    // Whatever is neither a point nor a line counts as triangles, and so does a table in wire
    // frame format.
    return primitive == VT_POINT ? POINTS : primitive == VT_LINE ? LINES : TRIANGLES;
}

static uint32_t CornersOf(uint32_t format)
{
    const uint32_t primitive = PrimitiveOf(format);
    return primitive == VT_POINT ? 1 : primitive == VT_LINE ? 2 : 3;
}

static bool IsWireFrame(const t_vt* table)
{
    // Either the table's own format asks for wire frame, or its owner's flag does. The flag counts
    // for triangle tables only, so points and lines of a flagged object draw as usual.
    return PrimitiveOf(table->format) == VT_WIRE_FRAME ||
           (HasTriangles(table->format) && table->owner && table->owner->objectFlags & OBJ_WIRE_FRAME);
}

void DrawVertexTable(t_vt* table)
{
    // Without a vertex buffer the routine leaves before it touches the wire frame mode, so there
    // is nothing to restore.
    if (!BufferIn(table->vertexBuffer))
        return;
    const bool isWireFrame = IsWireFrame(table);
    if (isWireFrame)
        SetWireFrameMode(true);
    SetVertexStream(BufferIn(table->vertexBuffer), table->hardwareStride);
    // The primitive count follows from the vertices: 12 of them make 12 points, 6 lines or 4
    // triangles. Points go this way even when the format says indexed.
    if (!(table->format & VT_INDEXED) || PrimitiveOf(table->format) == VT_POINT)
    {
        DrawPrimitives(PrimitiveKind(table->format), 0, table->vertexCount / CornersOf(table->format));
    }
    else if (BufferIn(table->indexBuffer))
    {
        SetIndexBuffer(BufferIn(table->indexBuffer));
        DrawIndexedPrimitives(PrimitiveKind(table->format), 0, 0, table->vertexCount, 0, table->faceCount);
    }
    // The mode outlives this call, so it has to go off again or the next table would be drawn in
    // wire frame, too.
    if (isWireFrame)
        SetWireFrameMode(false);
}

// --- Binding

static uint32_t HardwareStride(uint32_t format)
{
    constexpr uint32_t oneSet = 36, twoSets = 44;
    return (format & VT_TEXTURE_MASK) == (VT_MULT & VT_TEXTURE_MASK) ? twoSets : oneSet;
}

void SelectVertexTableRoutines(t_scene* scene, t_vt* table)
{
    // A table with VT_LOCKED_ROUTINE keeps the draw routine that its owner has set.
    if (!(table->format & VT_LOCKED_ROUTINE))
        table->draw = DrawVertexTable;
    if (scene)
    {
        // The table leaves its queue while its old handler is still set. That one is released only
        // after the new one is in place. Without a scene the handler stays as it is.
        UnqueueVertexTable(table);
        T_VERTEX_HANDLER* old = table->handler;
        table->handler = GetVertexHandler(scene, table->format, table->material->zBias);
        if (old)
            ReleaseVertexHandler(old);
    }

    // The old layout must be read before the next two lines overwrite it: existing buffers are
    // renewed only if format or stride differ.
    const uint32_t oldFormat = table->hardwareFormat, oldStride = table->hardwareStride;
    table->hardwareFormat = CalcVertexFVF(table->format | VT_ONE_TEXTURE_SET, false);
    table->hardwareStride = HardwareStride(table->format);
    if (BufferIn(table->vertexBuffer) && (oldFormat != table->hardwareFormat || oldStride != table->hardwareStride))
        RenewVertexTableBuffers(table);
}

void PrepareObjectRender(t_scene* scene, t_object* object)
{
    ApplyFuncToObjectAllLODVTList(object, [scene](t_vt* table) { SelectVertexTableRoutines(scene, table); });
}

void DetachObjectFromScene(t_object* object)
{
    ApplyFuncToObjectAllLODVTList(object, [](t_vt* table)
    {
        UnqueueVertexTable(table);
        if (table->handler)
            ReleaseVertexHandler(table->handler);
        // A later binding releases any handler it finds here, so the pointer must not outlive the
        // release.
        table->handler = nullptr;
    });
    DetachObject(object);
}

// --- Wire frame. The tables keep their formats.

void ForceObjectInWireFrame(t_object* object)
{
    // IsWireFrame reads this flag at each drawing, so no table has to be bound again.
    object->objectFlags |= OBJ_WIRE_FRAME;
}

void RestoreObjectTriangleModes(t_object* object)
{
    object->objectFlags &= ~uint32_t{OBJ_WIRE_FRAME};
}

void ForceSceneInWireFrame(t_scene* scene)
{
    ApplyFuncToObjectTree(&scene->root, ForceObjectInWireFrame);
}

void RestoreSceneTriangleModes(t_scene* scene)
{
    ApplyFuncToObjectTree(&scene->root, RestoreObjectTriangleModes);
}
