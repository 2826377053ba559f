// The hardware buffers of vertex tables.
#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "picasso/texture/card_texture.h"
#include "vision/scene/vertex_table.h"

static uint32_t BufferUsage(bool dynamic) { return dynamic ? USAGE_WRITE_ONLY | USAGE_DYNAMIC : uint32_t{USAGE_WRITE_ONLY}; }
// LoseVertexTableBuffers drops the buffers of the dynamic kind, those in POOL_DEFAULT, and leaves
// the managed ones.
static uint32_t BufferPool(bool dynamic) { return dynamic ? POOL_DEFAULT : POOL_MANAGED; }
constexpr uint32_t FILL_ALL = LOCK_NO_SYSTEM_LOCK | LOCK_DISCARD;

static uint32_t IndicesPerFace(uint32_t format)
{
    const uint32_t primitive = PrimitiveOf(format);
    // Zero for points makes BuildIndexBuffer return without a buffer.
    return primitive == VT_POINT ? 0 : primitive == VT_LINE ? 2 : 3;
}

void BuildVertexBuffer(t_vt* table)
{
    // A table without vertices in main memory still gets a buffer, sized by vertexRoom and left
    // unfilled.
    const uint32_t count = table->vertices ? table->vertexCount : table->vertexRoom;
    if (count == 0)
        return;
    const bool dynamic = table->format & VT_DYNAMIC_VB;
    // An existing buffer keeps its size and is only filled again. RenewVertexTableBuffers is the
    // way to a new one.
    if (!table->vertexBuffer->object)
    {
        myprintf(3, "Creating vertex buffer %s", table->name);
        table->vertexBuffer->object = CreateVertexBuffer(count, table->hardwareStride, BufferUsage(dynamic),
                                                         table->hardwareFormat, BufferPool(dynamic));
    }
    // When creation fails the object stays null, and filling is skipped.
    if (table->vertexBuffer->object && table->vertices)
        FillVertexBuffer(BufferIn(table->vertexBuffer), table->vertices, table->vertexCount, sizeof(T_STATIC_VERTEX),
                         table->hardwareStride, FILL_ALL);
}

static void FillIndices(t_vt* table, uint32_t perFace)
{
    void*          indices;
    // In bytes: 100 triangles with 3 indexes of 2 bytes take 600.
    const uint32_t size = table->faceCount * perFace * sizeof(uint16_t);
    if (!LockIndexBuffer(BufferIn(table->indexBuffer), &indices, 0, size, FILL_ALL))
        return;
    auto* next = static_cast<uint16_t*>(indices);
    for (uint32_t face = 0; face < table->faceCount; ++face)
        for (uint32_t corner = 0; corner < perFace; ++corner)
            *next++ = table->faces[face].corners[corner];
    UnlockIndexBuffer(BufferIn(table->indexBuffer));
}

void BuildIndexBuffer(t_vt* table)
{
    const uint32_t perFace = IndicesPerFace(table->format), count = table->faces ? table->faceCount : table->faceRoom;
    if (!(table->format & VT_INDEXED) || count * perFace == 0)
        return;
    const bool dynamic = table->format & VT_DYNAMIC_IB;
    if (!table->indexBuffer->object)
    {
        myprintf(3, "Creating index buffer %s", table->name);
        table->indexBuffer->object = CreateIndexBuffer(count * perFace, BufferUsage(dynamic), BufferPool(dynamic));
    }
    if (table->indexBuffer->object && table->faces)
        FillIndices(table, perFace);
}

void BuildVertexTableBuffers(t_vt* table)
{
    BuildVertexBuffer(table);
    BuildIndexBuffer(table);
}

static void DestroyVertexBuffer(void* buffer)
{
    // A reference may hold no buffer yet, as after NewSharedRef(nullptr).
    if (buffer)
        ReleaseVertexBuffer(static_cast<T_CARD_BUFFER*>(buffer));
}

static void DestroyIndexBuffer(void* buffer)
{
    if (buffer)
        ReleaseIndexBuffer(static_cast<T_CARD_BUFFER*>(buffer));
}

void ReleaseVertexTableBuffers(t_vt* table)
{
    ReleaseSharedRef(table->vertexBuffer, DestroyVertexBuffer);
    ReleaseSharedRef(table->indexBuffer, DestroyIndexBuffer);
}

// Fresh references replace the old ones instead of being cleared in place, so copies of the table
// that share the old ones keep their buffers.
void RenewVertexTableBuffers(t_vt* table)
{
    ReleaseVertexTableBuffers(table);
    table->vertexBuffer = NewSharedRef(nullptr);
    table->indexBuffer = NewSharedRef(nullptr);
    BuildVertexTableBuffers(table);
}

// Bits are only added. Usage and pool are fixed when a buffer is created, so a changed format
// needs new buffers.
void SetVertexTableDynamic(t_vt* table, uint32_t bits)
{
    table->format |= bits;
    RenewVertexTableBuffers(table);
}

void LoseVertexTableBuffers(t_vt* table)
{
    // The reference itself stays and just its object becomes null. Every table sharing it sees the
    // loss, and the next BuildVertexTableBuffers creates the buffer again.
    const auto lose = [](T_SHARED_REF* cell, void (*destroy)(void*))
    {
        destroy(cell->object);
        cell->object = nullptr;
    };
    if (table->format & VT_DYNAMIC_VB)
        lose(table->vertexBuffer, DestroyVertexBuffer);
    if (table->format & VT_DYNAMIC_IB)
        lose(table->indexBuffer, DestroyIndexBuffer);
}
