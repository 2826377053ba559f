// Textures, buffers, layouts and programs: made and filled by any thread, seen by the card at its next use.
#include <algorithm>
#include <bit>
#include <utility>

#include "host/display/card.h"
#include "host/display/device.h"
#include "host/display/device_locks.h"

namespace
{
// Adds up the mip chain, halving both sides per level but never below 1: an 8x2 texture counts
// 8x2, 4x1, 2x1 and 1x1. CreateTexture reserves this sum and ReleaseTexture works it out again
// from the kept info, so that info mustn't change in between.
uint64_t TextureBytes(const T_CARD_TEXTURE_INFO& info)
{
    uint64_t bytes = 0;
    for (uint32_t level = 0; level < info.levels; ++level)
        bytes += uint64_t{CardRowBytes(info.format, std::max(info.width >> level, 1u))} *
                 CardRowCount(info.format, std::max(info.height >> level, 1u));
    return info.cube ? bytes * 6 : bytes;
}

// A thing that is gone is bound nowhere.
template <class Thing>
void Unbind(Thing** slot, const Thing* gone, T_DEVICE_STATES* states, uint32_t changes)
{
    // A slot that holds something else by now is left alone, and no needless change is marked.
    if (*slot != gone)
        return;
    *slot = nullptr;
    states->changed |= changes;
}

void UnbindTexture(T_DEVICE_STATES* states, const T_CARD_TEXTURE* gone)
{
    for (T_CARD_TEXTURE*& slot : states->textures)
        Unbind(&slot, gone, states, CHANGED_TEXTURES);
    // SetRenderTarget refuses an empty slot 0, so that slot falls back to the back buffer, while
    // the others may become empty.
    for (T_CARD_SURFACE& target : states->targets)
        if (target.texture == gone)
            target = &target == &states->targets[0] ? BACK_BUFFER : NO_CARD_SURFACE;
    if (states->depthTarget.texture == gone)
        states->depthTarget = DEVICE_DEPTH;
    states->changed |= CHANGED_TARGETS;
}
}

// --- Memory

bool cDisplayDevice::Reserve(uint64_t bytes, uint32_t pool)
{
    // Adding first and testing the sum after keeps two threads from both taking the last free
    // bytes. With 900 of 1000 used, a request for 200 gives 1100, is taken back and fails; one for
    // 100 just fits.
    if (m_usedBytes.fetch_add(bytes) + bytes > m_caps.textureMemory)
    {
        m_usedBytes -= bytes;
        return false;
    }
    m_defaultPoolObjects += pool == POOL_DEFAULT;
    return true;
}

// Undoes one successful Reserve and needs the same size and pool, or the totals drift.
void cDisplayDevice::GiveBack(uint64_t bytes, uint32_t pool)
{
    m_usedBytes -= bytes;
    m_defaultPoolObjects -= pool == POOL_DEFAULT;
}

// --- Textures

void cDisplayDevice::FitTexture(T_CARD_TEXTURE_INFO* info) const
{
    info->width  = std::clamp(info->width, 1u, m_caps.maxTextureWidth);
    info->height = std::clamp(info->height, 1u, m_caps.maxTextureHeight);
    if (info->cube)
        info->width = info->height = std::max(info->width, info->height);
    if (!IsTextureFormat(info->format))
        info->format = CARD_A8R8G8B8;
    // The full chain runs down to 1x1: a longest side of 256 has a bit width of 9, for 256, 128
    // and so on to 1. Zero asks for that chain, and a larger count is cut to it.
    const uint32_t levels = static_cast<uint32_t>(std::bit_width(std::max(info->width, info->height)));
    info->levels          = info->levels == 0 ? levels : std::min(info->levels, levels);
}

T_DEVICE_RESULT cDisplayDevice::CreateTexture(const T_CARD_TEXTURE_INFO& info, T_CARD_TEXTURE** texture)
{
    *texture                 = nullptr;
    T_CARD_TEXTURE_INFO fits = info;
    FitTexture(&fits);
    // Here the limits refuse rather than adjust: a value that FitTexture had to alter fails the
    // call. A level count of 0 is the exception, since it asks to be filled in.
    if (fits.width != info.width || fits.height != info.height || fits.format != info.format ||
        (info.levels != 0 && fits.levels != info.levels))
        return DEVICE_INVALID_CALL;
    if (!Reserve(TextureBytes(fits), fits.pool))
        return DEVICE_OUT_OF_VIDEO_MEMORY;
    *texture = new T_CARD_TEXTURE{.info = fits};
    return DEVICE_OK;
}

void cDisplayDevice::ReleaseTexture(T_CARD_TEXTURE* texture)
{
    if (!texture)
        return;
    // The info has to be read before the job below is queued, as that job deletes the texture.
    GiveBack(TextureBytes(texture->info), texture->info.pool);
    {
        // Locks left open are dropped, so a later texture at the same address can't be taken for a
        // locked one, and a late UnlockSurface finds nothing to write.
        const std::lock_guard guard(m_locksGuard);
        std::erase_if(m_locks, [texture](const T_SURFACE_LOCK& lock) { return lock.surface.texture == texture; });
    }
    // Jobs queued earlier, such as an unlock's write, may still hold the texture, so it is
    // unbound, forgotten by the card and deleted in a job of its own, in that order. The job keeps
    // a bare pointer to the states, which have to outlive it.
    m_card->Later([states = m_states.get(), texture](cCardBackend& card) {
        UnbindTexture(states, texture);
        card.Forget(texture);
        delete texture;
    });
}

const T_CARD_TEXTURE_INFO& cDisplayDevice::TextureInfo(const T_CARD_TEXTURE* texture) const
{
    return texture->info;
}

void cDisplayDevice::MakeMipLevels(T_CARD_TEXTURE* texture)
{
    {
        const std::lock_guard guard(m_locksGuard);
        // All level bits are set before the job is queued, so a lock that follows reads the
        // generated pixels instead of starting from zeros.
        for (uint32_t& levels : texture->written)
            levels = ~0u;
    }
    m_card->Later([texture](cCardBackend& card) { card.MakeMipLevels(texture); });
}

// --- Buffers

T_DEVICE_RESULT cDisplayDevice::CreateBuffer(uint32_t bytes, uint32_t pool, T_CARD_BUFFER** buffer)
{
    *buffer = nullptr;
    if (bytes == 0)
        return DEVICE_INVALID_CALL;
    if (!Reserve(bytes, pool))
        return DEVICE_OUT_OF_VIDEO_MEMORY;
    *buffer = new T_CARD_BUFFER{.bytes = std::vector<uint8_t>(bytes), .pool = pool};
    return DEVICE_OK;
}

T_DEVICE_RESULT cDisplayDevice::CreateVertexBuffer(uint32_t bytes, uint32_t, uint32_t pool, T_CARD_BUFFER** buffer)
{
    return CreateBuffer(bytes, pool, buffer);
}

T_DEVICE_RESULT cDisplayDevice::CreateIndexBuffer(uint32_t bytes, uint32_t, uint32_t pool, T_CARD_BUFFER** buffer)
{
    return CreateBuffer(bytes, pool, buffer);
}

void cDisplayDevice::ReleaseBuffer(T_CARD_BUFFER* buffer)
{
    if (!buffer)
        return;
    GiveBack(buffer->bytes.size(), buffer->pool);
    m_card->Later([states = m_states.get(), buffer](cCardBackend& card) {
        Unbind(&states->vertexBuffer, buffer, states, CHANGED_INPUT);
        Unbind(&states->indexBuffer, buffer, states, CHANGED_INPUT);
        card.Forget(buffer);
        delete buffer;
    });
}

uint32_t cDisplayDevice::BufferBytes(const T_CARD_BUFFER* buffer) const
{
    return static_cast<uint32_t>(buffer->bytes.size());
}

void* cDisplayDevice::LockBuffer(T_CARD_BUFFER* buffer, uint32_t offset, uint32_t bytes, uint32_t flags)
{
    const uint32_t size = BufferBytes(buffer);
    // Subtracting instead of adding keeps a huge offset plus length from wrapping past the test. A
    // nonzero lockBytes means that the buffer is already locked, and a second lock gets null.
    if (offset > size || bytes > size - offset || buffer->lockBytes != 0)
        return nullptr;
    buffer->lockOffset = offset;
    // Zero bytes asks for the rest: offset 60 in a buffer of 100 locks 40.
    buffer->lockBytes  = bytes ? bytes : size - offset;
    buffer->lockFlags  = flags;
    return buffer->bytes.data() + offset;
}

void cDisplayDevice::UnlockBuffer(T_CARD_BUFFER* buffer)
{
    // Clearing lockBytes opens the buffer for the next lock, after a read-only one too.
    const uint32_t offset = buffer->lockOffset, count = std::exchange(buffer->lockBytes, 0);
    if (count == 0 || buffer->lockFlags & LOCK_READ_ONLY)
        return;
    const uint8_t* bytes = buffer->bytes.data() + offset;
    if (m_card->IsMine())
    {
        if (cCard::cUse card(*m_card); card)
            card->WriteBuffer(buffer, offset, bytes, count);
        return;
    }
    // The job gets its own copy, because the caller may lock the buffer again and write over these
    // bytes before the job runs.
    m_card->Later([buffer, offset, copy = std::vector<uint8_t>(bytes, bytes + count)](cCardBackend& card) {
        card.WriteBuffer(buffer, offset, copy.data(), static_cast<uint32_t>(copy.size()));
    });
}

// --- Layouts and programs

T_VERTEX_LAYOUT* cDisplayDevice::CreateVertexLayout(const T_VERTEX_ELEMENT* elements, uint32_t count)
{
    return new T_VERTEX_LAYOUT{std::vector<T_VERTEX_ELEMENT>(elements, elements + count)};
}

void cDisplayDevice::ReleaseVertexLayout(T_VERTEX_LAYOUT* layout)
{
    if (!layout)
        return;
    m_card->Later([states = m_states.get(), layout](cCardBackend& card) {
        Unbind(&states->vertexLayout, layout, states, CHANGED_SHADERS | CHANGED_INPUT);
        card.Forget(layout);
        delete layout;
    });
}

T_DEVICE_RESULT cDisplayDevice::CreateProgram(const void* code, size_t bytes, bool isVertex, T_CARD_PROGRAM** program)
{
    *program = nullptr;
    T_SHADER_INFO info;
    // The code must parse and be of the kind asked for: vertex code given to CreateFragmentProgram
    // fails here, and *program stays null.
    if (!ReadShaderInfo(code, bytes, &info) || info.isVertex != isVertex)
        return DEVICE_INVALID_CALL;
    const uint8_t* first = static_cast<const uint8_t*>(code);
    *program             = new T_CARD_PROGRAM{std::vector<uint8_t>(first, first + bytes), info};
    return DEVICE_OK;
}

T_DEVICE_RESULT cDisplayDevice::CreateVertexProgram(const void* code, size_t bytes, T_CARD_PROGRAM** program)
{
    return CreateProgram(code, bytes, true, program);
}

T_DEVICE_RESULT cDisplayDevice::CreateFragmentProgram(const void* code, size_t bytes, T_CARD_PROGRAM** program)
{
    return CreateProgram(code, bytes, false, program);
}

void cDisplayDevice::ReleaseProgram(T_CARD_PROGRAM* program)
{
    if (!program)
        return;
    m_card->Later([states = m_states.get(), program](cCardBackend& card) {
        Unbind(&states->vertexProgram, program, states, CHANGED_SHADERS | CHANGED_INPUT);
        Unbind(&states->fragmentProgram, program, states, CHANGED_SHADERS);
        card.Forget(program);
        delete program;
    });
}
