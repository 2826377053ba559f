// What the opened device can do, and how much of its memory is taken.
#include <algorithm>
#include <atomic>
#include <iterator>

#include "picasso/display/device.h"
#include "picasso/display/display.h"
#include "picasso/display/display_modes.h"
#include "picasso/picasso_base.h"

// These linear values stand until ReadDeviceLimits replaces them with what the card's caps allow.
T_FILTER_LIMITS FilterLimits = {FILTER_LINEAR, FILTER_LINEAR, FILTER_LINEAR};

namespace
{
std::atomic<uint32_t> videoMemory[3];       // bytes, by T_VIDEO_MEMORY

// The highest filter that the caps allow; from anisotropic down to point.
uint32_t HighestFilter(uint32_t caps, uint32_t anisotropic, uint32_t linear, uint32_t point)
{
    if (caps & anisotropic)
        return FILTER_ANISOTROPIC;
    if (caps & linear)
        return FILTER_LINEAR;
    return caps & point ? FILTER_POINT : FILTER_NONE;
}
}

// Needs an opened device and an existing _PicassoBase, since it reads the caps of the one and
// writes the point size into the other.
void ReadDeviceLimits()
{
    const T_CARD_CAPS& caps = Device().Caps();
    FilterLimits.minification = HighestFilter(caps.filters, FILTER_MIN_ANISOTROPIC, FILTER_MIN_LINEAR, FILTER_MIN_POINT);
    FilterLimits.magnification = HighestFilter(caps.filters, FILTER_MAG_ANISOTROPIC, FILTER_MAG_LINEAR, FILTER_MAG_POINT);
    // The 0 in the anisotropic place can match no caps bit, so the mip filter is linear at best.
    FilterLimits.mip = HighestFilter(caps.filters, 0, FILTER_MIP_LINEAR, FILTER_MIP_POINT);
    _PicassoBase->maxPointSize = caps.maxPointSize;
}

uint32_t GetDisplayCapsFlags()
{
    return Device().Caps().textureOperations;
}

void GetDisplayInfo(uint32_t code, uint32_t* out)
{
    switch (code)
    {
    case INFO_MAX_TEXTURE_WIDTH:  *out = Device().Caps().maxTextureWidth; break;
    case INFO_MAX_TEXTURE_ASPECT: *out = Device().Caps().maxTextureAspect; break;
    case INFO_ADAPTORS:           *out = GetAdaptorCount(); break;
    case INFO_TEXTURE_STAGES:     *out = Device().Caps().textureStages; break;
    case INFO_TEXTURE_PERIOD:     *out = 1; break;
    default: break;
    }
}

uint32_t GetVideoMemoryUsed(uint32_t kind)
{
    return kind < std::size(videoMemory) ? videoMemory[kind].load() : 0;
}

uint32_t GetFreeVideoMemory()
{
    // The first term is widened to 64 bits so that the sum of three 32-bit counters can't wrap.
    // When more is taken than textureMemory holds, the answer is 0 and not a huge number.
    const uint64_t used = uint64_t{videoMemory[VIDEO_FRAME_BUFFERS]} + videoMemory[VIDEO_TEXTURES] + videoMemory[VIDEO_GEOMETRY];
    return used < _PicassoBase->textureMemory ? static_cast<uint32_t>(_PicassoBase->textureMemory - used) : 0;
}

// Set, Add and Sub index the counters directly, so kind must be below 3; only GetVideoMemoryUsed
// checks it.
void SetVideoMemory(uint32_t kind, uint32_t bytes)
{
    videoMemory[kind] = bytes;
}

void AddVideoMemory(uint32_t kind, uint32_t bytes)
{
    videoMemory[kind] += bytes;
}

void SubVideoMemory(uint32_t kind, uint32_t bytes)
{
    uint32_t used = videoMemory[kind];
    // A failed exchange loads the current count into used, and the subtraction is worked out anew.
    // The min stops at zero: taking 150 from 100 leaves 0 instead of wrapping.
    while (!videoMemory[kind].compare_exchange_weak(used, used - std::min(used, bytes)))
    {
    }
}
