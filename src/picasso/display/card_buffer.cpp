// Vertex and index buffers of the 3D layer.
#include <algorithm>
#include <cstring>

#include "picasso/display/device.h"
#include "picasso/display/display.h"
#include "picasso/texture/card_texture.h"
#include "vuzivov/vector.h"

namespace
{
// Both kinds of buffer pass through here, because without hardware transform the device processes
// the vertices in software and a buffer has to be created for that.
uint32_t AddProcessingUsage(uint32_t usage)
{
    return Device().Caps().hardwareTransform ? usage : usage | USAGE_SOFTWARE_VERTICES;
}

// Turns a creation's outcome into the buffer, or null on failure, and books the size that the
// device reports. ReleaseBuffer asks for the size in the same way, so the two entries cancel out.
T_CARD_BUFFER* CountBuffer(T_DEVICE_RESULT result, T_CARD_BUFFER* buffer)
{
    if (result != DEVICE_OK)
        return nullptr;
    AddVideoMemory(VIDEO_GEOMETRY, Device().BufferBytes(buffer));
    return buffer;
}

void ReleaseBuffer(T_CARD_BUFFER* buffer)
{
    if (!buffer)
        return;
    // The size has to be read before the release, since the buffer can't be asked afterwards.
    SubVideoMemory(VIDEO_GEOMETRY, Device().BufferBytes(buffer));
    Device().ReleaseBuffer(buffer);
}

// A null buffer counts as a failed lock. *out is null after either, so callers need only test the
// result.
bool LockBytes(T_CARD_BUFFER* buffer, void** out, uint32_t offset, uint32_t size, uint32_t flags)
{
    *out = buffer ? Device().LockBuffer(buffer, offset, size, flags) : nullptr;
    return *out != nullptr;
}

bool CopyBuffer(T_CARD_BUFFER* target, T_CARD_BUFFER* source, uint32_t size)
{
    void *to, *from;
    if (!LockBytes(target, &to, 0, size, 0))
        return false;
    const bool locked = LockBytes(source, &from, 0, size, LOCK_READ_ONLY);
    if (locked)
    {
        memcpy(to, from, size);
        Device().UnlockBuffer(source);
    }
    // The target is locked by now, so it must be unlocked even when the source couldn't be. Its
    // contents are unchanged then, and the caller gets false.
    Device().UnlockBuffer(target);
    return locked;
}
}

T_CARD_BUFFER* CreateVertexBuffer(uint32_t count, uint32_t stride, uint32_t usage, uint32_t, uint32_t pool)
{
    T_CARD_BUFFER*        buffer = nullptr;
    const T_DEVICE_RESULT result = Device().CreateVertexBuffer(count * stride, AddProcessingUsage(usage), pool, &buffer);
    return CountBuffer(result, buffer);
}

void ReleaseVertexBuffer(T_CARD_BUFFER* buffer)
{
    ReleaseBuffer(buffer);
}

// Counts in vertices: first 10, count 4 and stride 32 lock 128 bytes from byte 320.
bool LockVertexBuffer(T_CARD_BUFFER* buffer, void** out, uint32_t first, uint32_t count, uint32_t stride, uint32_t flags)
{
    return LockBytes(buffer, out, first * stride, count * stride, flags);
}

void UnlockVertexBuffer(T_CARD_BUFFER* buffer)
{
    Device().UnlockBuffer(buffer);
}

// A source vertex starts with a pointer to its position, a buffer vertex with the position itself.
// The attributes behind it are copied as they stand.
bool FillVertexBuffer(T_CARD_BUFFER* buffer, const void* vertices, uint32_t count, uint32_t sourceStride,
                      uint32_t bufferStride, uint32_t flags)
{
    void* locked;
    if (!LockVertexBuffer(buffer, &locked, 0, count, bufferStride, flags))
        return false;

    // The shorter of the two vertices limits what is copied after the position. Each stride must
    // be at least as large as its leading part, or the unsigned subtraction wraps to a huge size.
    const size_t   attributes = std::min(sourceStride - sizeof(fvector*), bufferStride - sizeof(fvector));
    const uint8_t* source = static_cast<const uint8_t*>(vertices);
    uint8_t*       out = static_cast<uint8_t*>(locked);
    for (uint32_t i = 0; i < count; ++i)
    {
        const fvector* point;
        memcpy(&point, source, sizeof(point));
        memcpy(out, point, sizeof(fvector));
        memcpy(out + sizeof(fvector), source + sizeof(point), attributes);
        source += sourceStride;
        out += bufferStride;
    }
    UnlockVertexBuffer(buffer);
    return true;
}

bool CopyVertexBuffer(T_CARD_BUFFER* target, T_CARD_BUFFER* source, uint32_t size)
{
    return CopyBuffer(target, source, size);
}

void SetVertexStream(T_CARD_BUFFER* buffer, uint32_t stride)
{
    Device().SetVertexBuffer(buffer, stride);
}

// --- Indices

T_CARD_BUFFER* CreateIndexBuffer(uint32_t count, uint32_t usage, uint32_t pool)
{
    T_CARD_BUFFER*        buffer = nullptr;
    // Indices are 16 bits wide, so 300 of them take 600 bytes.
    const T_DEVICE_RESULT result = Device().CreateIndexBuffer(count * sizeof(uint16_t), AddProcessingUsage(usage), pool, &buffer);
    return CountBuffer(result, buffer);
}

void ReleaseIndexBuffer(T_CARD_BUFFER* buffer)
{
    ReleaseBuffer(buffer);
}

bool LockIndexBuffer(T_CARD_BUFFER* buffer, void** out, uint32_t offset, uint32_t size, uint32_t flags)
{
    return LockBytes(buffer, out, offset, size, flags);
}

void UnlockIndexBuffer(T_CARD_BUFFER* buffer)
{
    Device().UnlockBuffer(buffer);
}

// Unlike the count in CreateIndexBuffer, size is in bytes here.
bool FillIndexBuffer(T_CARD_BUFFER* buffer, const uint16_t* indices, uint32_t size, uint32_t flags)
{
    void* locked;
    if (!LockIndexBuffer(buffer, &locked, 0, size, flags))
        return false;
    memcpy(locked, indices, size);
    UnlockIndexBuffer(buffer);
    return true;
}

bool CopyIndexBuffer(T_CARD_BUFFER* target, T_CARD_BUFFER* source, uint32_t size)
{
    return CopyBuffer(target, source, size);
}

void SetIndexBuffer(T_CARD_BUFFER* buffer)
{
    Device().SetIndexBuffer(buffer);
}
