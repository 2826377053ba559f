// Surfaces: reading, writing and drawing into them.
#include <algorithm>
#include <utility>

#include "host/display/card.h"
#include "host/display/device.h"
#include "host/display/device_locks.h"

namespace
{
// The locked area plays no part, so two locks on separate corners of one level still clash.
bool IsSame(const T_CARD_SURFACE& a, const T_CARD_SURFACE& b)
{
    return a.kind == b.kind && a.texture == b.texture && a.face == b.face && a.level == b.level;
}

// Blocks of compressed pixels can't be split.
bool FitsBlocks(const T_CARD_RECT& part, uint32_t format, uint32_t w, uint32_t h)
{
    // An edge must lie on a multiple of 4 or at the level's end: in a level 10 wide, x 8 with w 2
    // ends at 10 and fits, while x 4 with w 2 ends at 6 and doesn't.
    const auto ends = [](uint32_t end, uint32_t size) { return end % 4 == 0 || end == size; };
    return !IsCompressedFormat(format) || (part.x % 4 == 0 && part.y % 4 == 0 && ends(part.x + part.w, w) && ends(part.y + part.h, h));
}
}

cDisplayDevice::T_SURFACE_SIZE cDisplayDevice::SurfaceSize(const T_CARD_SURFACE& surface) const
{
    switch (surface.kind)
    {
    case SurfaceKind::None:     return {0, 0};
    case SurfaceKind::Texture:  break;
    default:                    return {m_parameters.width, m_parameters.height};
    }
    const T_CARD_TEXTURE_INFO& info = surface.texture->info;
    // A size of 0 by 0 tells the callers that there is no such level or face. Otherwise each side
    // is halved per level down to 1, so level 7 of 256x64 is 2x1.
    if (surface.level >= info.levels || surface.face >= (info.cube ? 6u : 1u))
        return {0, 0};
    return {std::max(info.width >> surface.level, 1u), std::max(info.height >> surface.level, 1u)};
}

uint32_t cDisplayDevice::SurfaceFormat(const T_CARD_SURFACE& surface) const
{
    switch (surface.kind)
    {
    case SurfaceKind::None:     return CARD_NONE;
    case SurfaceKind::Depth:    return m_parameters.depthFormat;
    case SurfaceKind::Texture:  return surface.texture->info.format;
    default:                    return m_parameters.format;
    }
}

// A texture level that nobody filled yet has nothing to read, and a loading thread needn't wait for the card.
bool cDisplayDevice::NeedsReading(const T_CARD_SURFACE& surface, uint32_t flags)
{
    if (flags & LOCK_DISCARD)
        return false;
    // The card itself can fill these without a trace in the written bits, so they are read back
    // unless the caller discards.
    if (surface.kind != SurfaceKind::Texture || surface.texture->info.usage & (USAGE_RENDER_TARGET | USAGE_DEPTH | USAGE_AUTOMATIC_MIPS))
        return true;
    const std::lock_guard guard(m_locksGuard);
    // Bit n stands for level n: with a value of 5, levels 0 and 2 are read and level 1 starts from
    // zeros.
    return surface.texture->written[surface.face] >> surface.level & 1;
}

T_DEVICE_RESULT cDisplayDevice::LockSurface(const T_CARD_SURFACE& surface, const T_CARD_RECT* rectangle,
                                            uint32_t flags, T_LOCKED_PIXELS* locked)
{
    *locked                   = {};
    const T_SURFACE_SIZE size = SurfaceSize(surface);
    const uint32_t     format = SurfaceFormat(surface);
    const T_CARD_RECT    part = rectangle ? *rectangle : T_CARD_RECT{0, 0, size.w, size.h};
    // The zero test also catches a missing level, and the subtractions can't wrap as a sum could:
    // x 0xFFFFFFF0 plus w 0x20 would come out as 0x10.
    if (part.w == 0 || part.h == 0 || part.x > size.w || part.w > size.w - part.x || part.y > size.h || part.h > size.h - part.y)
        return DEVICE_INVALID_CALL;
    if (!FitsBlocks(part, format, size.w, size.h) || (surface.kind == SurfaceKind::FrontBuffer && !(flags & LOCK_READ_ONLY)))
        return DEVICE_INVALID_CALL;

    // The pitch follows the locked part, not the whole surface, so callers must step from row to
    // row by it.
    const uint32_t pitch = CardRowBytes(format, part.w);
    T_SURFACE_LOCK lock{surface, part, flags, std::vector<uint8_t>(size_t{pitch} * CardRowCount(format, part.h))};
    if (NeedsReading(surface, flags))
    {
        // The card is read before m_locksGuard is taken, so a slow read doesn't hold up the locks
        // of other threads.
        cCard::cUse card(*m_card);
        if (!card || !card->Read(surface, part, lock.pixels.data()))
            return DEVICE_INVALID_CALL;
    }

    const std::lock_guard guard(m_locksGuard);
    for (const T_SURFACE_LOCK& other : m_locks)
        if (IsSame(other.surface, surface))
            return DEVICE_INVALID_CALL;
    *locked = {lock.pixels.data(), pitch};
    // Moving the vector hands over its memory, so the pointer given to the caller stays valid.
    m_locks.push_back(std::move(lock));
    return DEVICE_OK;
}

void cDisplayDevice::UnlockSurface(const T_CARD_SURFACE& surface)
{
    const std::lock_guard guard(m_locksGuard);
    const auto lock = std::find_if(m_locks.begin(), m_locks.end(),
                                   [&](const T_SURFACE_LOCK& other) { return IsSame(other.surface, surface); });
    if (lock == m_locks.end())
        return;
    if (!(lock->flags & LOCK_READ_ONLY))
    {
        // Marked under the guard before the write is queued, so a lock that follows knows that it
        // has to read.
        if (surface.kind == SurfaceKind::Texture)
            surface.texture->written[surface.face] |= 1u << surface.level;
        // The pixels move into the job, so the caller mustn't use the locked pointer from here on.
        m_card->Later([surface, part = lock->rectangle, pixels = std::move(lock->pixels)](cCardBackend& card)
        {
            card.Write(surface, part, pixels.data());
        });
    }
    m_locks.erase(lock);
}

T_DEVICE_RESULT cDisplayDevice::SetRenderTarget(uint32_t slot, const T_CARD_SURFACE& surface)
{
    Note(DeviceCall::RenderTarget, slot, static_cast<uint32_t>(surface.kind), surface.level);
    const T_SURFACE_SIZE size = SurfaceSize(surface);
    // Slot 0 needs a real surface; the others also accept none, which empties them.
    if (slot >= RENDER_TARGETS || (slot == 0 && size.w == 0))
        return DEVICE_INVALID_CALL;
    if (surface.kind == SurfaceKind::Texture && (size.w == 0 || !(surface.texture->info.usage & USAGE_RENDER_TARGET)))
        return DEVICE_INVALID_CALL;
    m_states->targets[slot] = surface;
    m_states->changed |= CHANGED_TARGETS | CHANGED_VIEWPORT;
    // A new first target resets the viewport to its full size, so a viewport of the caller's own
    // has to be set after this call.
    if (slot == 0)
        m_states->viewport = {0, 0, static_cast<int32_t>(size.w), static_cast<int32_t>(size.h), 0, 1};
    return DEVICE_OK;
}

T_DEVICE_RESULT cDisplayDevice::SetDepthTarget(const T_CARD_SURFACE& surface)
{
    Note(DeviceCall::DepthTarget, 0, static_cast<uint32_t>(surface.kind));
    // A surface of kind None passes, which leaves the draws without a depth surface.
    if (surface.kind == SurfaceKind::Texture && !IsDepthFormat(surface.texture->info.format))
        return DEVICE_INVALID_CALL;
    m_states->depthTarget = surface;
    m_states->changed |= CHANGED_TARGETS;
    return DEVICE_OK;
}
