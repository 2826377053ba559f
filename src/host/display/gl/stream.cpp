/*
 * Hands out room in a persistently mapped buffer by moving an offset forward, and begins again at
 * zero when a round is full. Parts that the offset has passed get a fence, and that fence is
 * waited for before the part is written again.
 */
#include "host/display/gl/stream.h"

#include <algorithm>
#include <cstring>
#include <utility>

cGlStream::cGlStream()
{
    constexpr GLbitfield ACCESS = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glCreateBuffers(1, &m_name);
    glNamedBufferStorage(m_name, BYTES + LARGEST_BLOCK, nullptr, ACCESS);
    m_memory = static_cast<uint8_t*>(glMapNamedBufferRange(m_name, 0, BYTES + LARGEST_BLOCK, ACCESS));
}

cGlStream::~cGlStream()
{
    for (GLsync fence : m_drawn)
        glDeleteSync(fence);
    glDeleteBuffers(1, &m_name);
}

uint32_t cGlStream::Write(const void* data, size_t bytes, size_t step)
{
    size_t     offset = (m_next + step - 1) / step * step;
    // With 7 MiB used, 2 more would end at 9, past the round's 8, and go to offset 0. A 20 MiB
    // block at offset 0 stays there, as the limit rises to its size.
    const bool wraps  = offset + bytes > std::max(ROUND, bytes);
    Leave((wraps ? m_next + PART_BYTES - 1 : m_next) / PART_BYTES);
    if (wraps)
        m_part = offset = 0;
    for (size_t part = offset / PART_BYTES; part * PART_BYTES < offset + bytes; ++part)
        Enter(part);
    memcpy(m_memory + offset, data, bytes);
    m_next = offset + bytes;
    return static_cast<uint32_t>(offset);
}

// The draws that read what was written so far have all been asked for.
void cGlStream::Leave(size_t end)
{
    for (; m_part < end; ++m_part)
        glDeleteSync(std::exchange(m_drawn[m_part], glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)));
}

void cGlStream::Enter(size_t part)
{
    if (!m_drawn[part])
        return;
    glClientWaitSync(m_drawn[part], GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
    glDeleteSync(std::exchange(m_drawn[part], nullptr));
}
