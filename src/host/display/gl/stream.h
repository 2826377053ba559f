// A ring in card memory for data that one draw reads: vertices from memory, values of the shaders. Writing never waits for the
// card unless the whole ring is still in use. It turns within ROUND bytes: the memory behind them is touched, and taken, only by a
// call that needs more.
#pragma once

#include <epoxy/gl.h>

#include <cstddef>
#include <cstdint>

class cGlStream
{
public:
    cGlStream();
    ~cGlStream();

    // For the next draw. The offset is a multiple of the step; LARGEST_BLOCK bytes behind it can be addressed.
    uint32_t Write(const void* data, size_t bytes, size_t step);
    GLuint   Name() const { return m_name; }

    static constexpr size_t BYTES         = 32 << 20;       // most that one call takes
    static constexpr size_t ROUND         = 8 << 20;        // several frames
    static constexpr size_t LARGEST_BLOCK = 4096;

private:
    void Leave(size_t end);
    void Enter(size_t part);

    static constexpr size_t PARTS      = 16;
    static constexpr size_t PART_BYTES = BYTES / PARTS;

    GLuint      m_name = 0;
    uint8_t*    m_memory;
    size_t      m_next = 0;
    size_t      m_part = 0;             // first one that isn't left yet
    GLsync      m_drawn[PARTS] = {};    // reached when the card has read the part
};
