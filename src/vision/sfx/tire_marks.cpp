// Tire marks: what the wheels queue, and the rings of quads that show it.
#include "vision/sfx/tire_marks.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <vector>

#include "exec/memory/memory.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

namespace
{
// Keeps tire marks as a ring of quads per object, where new marks overwrite the oldest once the
// ring is full. AddTireMark and EndTireMark join the wheel's last edge to its present one and
// queue the quad; UpdateTireMarks later copies the queue into the vertex buffer and raises the
// number of faces drawn. The indices are written once at creation, as only vertices change. The
// cursor carries a strip from call to call, and its first and last edges are transparent so that
// it fades in and out.
constexpr uint32_t QUAD_VERTICES = 4, QUAD_FACES = 2;
// 65536 / 4 - 1 = 16383 quads, whose highest vertex is 65531.
constexpr uint32_t MOST_QUADS = 0x10000 / QUAD_VERTICES - 1;        // that 16-bit indices reach
constexpr uint32_t MOST_QUEUED = 99;                                // between two frames
constexpr uint32_t ALPHA = 0xFF000000;

struct T_MARK_VERTEX
{
    fvector  position;
    fvector  normal;
    uint32_t colour;
    float    u, v;
};
// Vertices are written straight into the locked buffer, so padding or a new field would shift all
// that follow.
static_assert(sizeof(T_MARK_VERTEX) == 36);

struct T_MARK_SEGMENT
{
    T_MARK_EDGE from, to;
    fvector     normal;
    uint8_t     cut;
};

// Wheels queue, the display takes over, a restart clears: all under this one lock.
std::mutex markLock;
}

struct T_TIRE_MARKS : t_sNode
{
    t_vt*          table;
    uint32_t       quads;           // that the ring holds
    uint32_t       nextQuad;        // that is written next
    uint32_t       queued;
    T_MARK_SEGMENT queue[MOST_QUEUED];
};

// --- Life

static void FillQuadIndices(const t_vt* table, uint32_t quads)
{
    // Two triangles that share the edge between corners 1 and 2. Quad 1 gets 4, 5, 6, 6, 5, 7.
    constexpr uint16_t    corners[] = {0, 1, 2, 2, 1, 3};
    std::vector<uint16_t> indices;
    indices.reserve(quads * std::size(corners));
    for (uint32_t quad = 0; quad < quads; ++quad)
        for (const uint16_t corner : corners)
            indices.push_back(static_cast<uint16_t>(quad * QUAD_VERTICES + corner));
    if (BufferIn(table->indexBuffer))
        FillIndexBuffer(BufferIn(table->indexBuffer), indices.data(), static_cast<uint32_t>(indices.size() * sizeof(uint16_t)));
}

static void EmptyMarks(T_TIRE_MARKS* marks)
{
    marks->queued = marks->nextQuad = 0;
    // Old vertices stay in the buffer but are no longer drawn. Quads still queued are dropped as
    // well.
    marks->table->vertexCount = marks->table->faceCount = 0;
}

T_TIRE_MARKS* CreateTireMarks(t_scene* scene, t_object* object, T_MATERIAL* material, uint32_t quads)
{
    quads = std::min(quads, MOST_QUADS);
    if (quads == 0)
        return nullptr;
    const uint32_t  look = (material->mode & ~uint32_t{VT_ALPHA_MASK}) | VT_ITER_TEX_ALPHA;
    const T_VT_INIT init = {.format = look | VT_TRIANGLE | VT_INDEXED | VT_DYNAMIC_VB,
                            .vertexCount = quads * QUAD_VERTICES, .faceCount = quads * QUAD_FACES, .material = material,
                            .hardwareOnly = true};
    auto* marks = NewSTailOf<T_TIRE_MARKS>(&scene->tireMarks);
    marks->quads = quads;
    marks->table = CreateVertexTable(scene, object, &init);
    BuildVertexTableBuffers(marks->table);
    FillQuadIndices(marks->table, quads);
    // The table was created with counts for the full ring, so they go to zero before anything has
    // been written.
    EmptyMarks(marks);
    object->tireMarks = marks;
    return marks;
}

void FreeTireMarks(t_object* object)
{
    // Taken before the pointer is read, so that no wheel is queueing and no update is writing
    // while the marks are freed.
    const std::lock_guard lock(markLock);
    T_TIRE_MARKS*         marks = object->tireMarks;
    if (!marks)
        return;
    object->tireMarks = nullptr;
    marks->pred->succ = marks->succ;
    marks->succ->pred = marks->pred;
    FreeVertexTable(marks->table);
    FreeMem(marks);
}

void ClearTireMarks(t_object* object)
{
    const std::lock_guard lock(markLock);
    if (object->tireMarks)
        EmptyMarks(object->tireMarks);
}

void ClearSceneTireMarks(t_scene* scene)
{
    const std::lock_guard lock(markLock);
    for (T_TIRE_MARKS* marks : NodesOf<T_TIRE_MARKS>(scene->tireMarks))
        EmptyMarks(marks);
}

// --- Wheels

// From where the wheel was to where it is now. Without marks under it the strip has not begun.
static void QueueQuad(T_MARK_EMITTER* emitter)
{
    const std::lock_guard lock(markLock);
    T_MARK_CURSOR&        cursor = *emitter->cursor;
    T_TIRE_MARKS*         marks = emitter->object->tireMarks;
    if (marks && cursor.started && marks->queued < MOST_QUEUED)
        marks->queue[marks->queued++] = {cursor.last, emitter->edge, emitter->normal, emitter->cut};
    // The cursor moves on even if the queue was full, which leaves a gap rather than one long quad
    // across it. Over an object without marks the strip ends, and the next one fades in again.
    cursor = {.started = marks != nullptr, .last = emitter->edge};
}

static void MakeTransparent(T_MARK_EDGE* edge)
{
    edge->leftColour &= ~ALPHA;
    edge->rightColour &= ~ALPHA;
}

void AddTireMark(T_MARK_EMITTER* emitter)
{
    // The first edge only sets the cursor; the quad comes with the second. 0xFF203040 becomes
    // 0x00203040, so the colour stays and only the alpha goes.
    if (!emitter->cursor->started)
        MakeTransparent(&emitter->edge);
    QueueQuad(emitter);
}

void EndTireMark(T_MARK_EMITTER* emitter)
{
    MakeTransparent(&emitter->edge);
    if (emitter->object)
        QueueQuad(emitter);
    // Has to follow QueueQuad, which sets started again if the object has marks.
    emitter->cursor->started = false;
}

// --- Into the buffers

static const T_TEX_CUT& FindCut(const T_MATERIAL* material, uint8_t number)
{
    static constexpr T_TEX_CUT whole = {0.0f, 0.0f, 1.0f, 1.0f};
    const T_TEXTURE* texture = material->stages[0];
    if (!texture || !texture->cuts || texture->cuts->count == 0)
        return whole;
    // A number past the end takes the last cut: 9 of 4 cuts gives index 3.
    return (*texture->cuts)[std::min<uint32_t>(number, texture->cuts->count - 1)];
}

static void WriteQuad(const T_MARK_SEGMENT& segment, const T_TEX_CUT& cut, T_MARK_VERTEX* out)
{
    const auto& [from, to, normal, number] = segment;
    // The order left, right, left, right is what the corners in FillQuadIndices expect.
    out[0] = {from.left, normal, from.leftColour, cut.u0, cut.v1};
    out[1] = {from.right, normal, from.rightColour, cut.u1, cut.v1};
    out[2] = {to.left, normal, to.leftColour, cut.u0, cut.v0};
    out[3] = {to.right, normal, to.rightColour, cut.u1, cut.v0};
}

// As many as fit before the end of the ring.
static uint32_t WriteQuads(T_TIRE_MARKS* marks, const T_MARK_SEGMENT* segments, uint32_t count)
{
    t_vt* table = marks->table;
    void* vertices;
    // With 100 quads, the next at 98 and 5 queued, this call writes 2 and goes back to 0. The loop
    // in UpdateTireMarks then writes the other 3.
    count = std::min(count, marks->quads - marks->nextQuad);
    if (!LockVertexBuffer(BufferIn(table->vertexBuffer), &vertices, marks->nextQuad * QUAD_VERTICES, count * QUAD_VERTICES,
                          sizeof(T_MARK_VERTEX), LOCK_DISCARD))
        return 0;
    for (uint32_t i = 0; i < count; ++i)
        WriteQuad(segments[i], FindCut(table->material, segments[i].cut), static_cast<T_MARK_VERTEX*>(vertices) + i * QUAD_VERTICES);
    UnlockVertexBuffer(BufferIn(table->vertexBuffer));

    // The count grows until the ring has been filled once and then stays, since after the wrap the
    // older quads behind nextQuad are still shown.
    const uint32_t drawn = std::max(marks->nextQuad + count, table->faceCount / QUAD_FACES);
    table->vertexCount = drawn * QUAD_VERTICES;
    table->faceCount = drawn * QUAD_FACES;
    marks->nextQuad = (marks->nextQuad + count) % marks->quads;
    return count;
}

void UpdateTireMarks(t_scene* scene)
{
    const std::lock_guard lock(markLock);
    for (T_TIRE_MARKS* marks : NodesOf<T_TIRE_MARKS>(scene->tireMarks))
    {
        uint32_t written = 0;
        while (written < marks->queued)
        {
            const uint32_t count = WriteQuads(marks, marks->queue + written, marks->queued - written);
            // The buffer couldn't be locked. What is left moves to the front of the queue below
            // and is tried again at the next update.
            if (count == 0)
                break;
            written += count;
        }
        marks->queued -= written;
        std::copy_n(marks->queue + written, marks->queued, marks->queue);
    }
}
