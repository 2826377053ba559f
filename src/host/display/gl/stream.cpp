#include "host/display/gl/stream.h"

#include <algorithm>
#include <cstring>
#include <utility>

cGlStream::cGlStream()
{
    constexpr GLbitfield ACCESS = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glCreateBuffers(1, &name_);
    glNamedBufferStorage(name_, BYTES + LARGEST_BLOCK, nullptr, ACCESS);
    memory_ = static_cast<uint8_t*>(glMapNamedBufferRange(name_, 0, BYTES + LARGEST_BLOCK, ACCESS));
}

cGlStream::~cGlStream()
{
    for (GLsync fence : drawn_)
        glDeleteSync(fence);
    glDeleteBuffers(1, &name_);
}

uint32_t cGlStream::Write(const void* data, size_t bytes, size_t step)
{
    size_t     offset = (next_ + step - 1) / step * step;
    const bool wraps  = offset + bytes > std::max(ROUND, bytes);
    Leave((wraps ? next_ + PART_BYTES - 1 : next_) / PART_BYTES);
    if (wraps)
        part_ = offset = 0;
    for (size_t part = offset / PART_BYTES; part * PART_BYTES < offset + bytes; ++part)
        Enter(part);
    memcpy(memory_ + offset, data, bytes);
    next_ = offset + bytes;
    return static_cast<uint32_t>(offset);
}

// The draws that read what was written so far have all been asked for.
void cGlStream::Leave(size_t end)
{
    for (; part_ < end; ++part_)
        glDeleteSync(std::exchange(drawn_[part_], glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)));
}

void cGlStream::Enter(size_t part)
{
    if (!drawn_[part])
        return;
    glClientWaitSync(drawn_[part], GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
    glDeleteSync(std::exchange(drawn_[part], nullptr));
}
