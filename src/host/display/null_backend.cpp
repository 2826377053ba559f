// A card that draws nothing. What is written to a surface can be read again.
#include <algorithm>
#include <cstring>
#include <map>
#include <tuple>

#include "host/display/backend.h"

namespace
{
// Keeps each surface as a byte vector in main memory, under its kind, texture, face and level.
// Read and Write share CopyRows, which finds or makes the vector and hands each row of the
// rectangle to a lambda that copies one way or the other. Drawing, clearing, presenting and making
// levels do nothing, so pixels change only by writing. MakeScreen has to come before the screen's
// surfaces are used, since their size and formats come from its parameters.
class cNullBackend : public cCardBackend
{
public:
    void MakeScreen(const T_DEVICE_PARAMETERS& parameters) override
    {
        m_screen = parameters;
        // The new screen may have another size or format, under which the old bytes would mean
        // something else. Textures keep theirs.
        m_surfaces.erase(KeyOf(BACK_BUFFER));
        m_surfaces.erase(KeyOf(DEVICE_DEPTH));
    }

    void Present(const T_GAMMA_RAMP*) override {}
    void Clear(T_DEVICE_STATES&, uint32_t, uint32_t, float) override {}
    void Draw(T_DEVICE_STATES&, const T_DRAW_CALL&) override {}

    bool Read(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, uint8_t* pixels) override
    {
        // The lambda holds pixels by reference and moves it on by each row, so the caller's rows
        // lie packed without padding.
        CopyRows(surface, part, [&pixels](uint8_t* row, size_t bytes) { memcpy(pixels, row, bytes); pixels += bytes; });
        return true;
    }

    void Write(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, const uint8_t* pixels) override
    {
        CopyRows(surface, part, [&pixels](uint8_t* row, size_t bytes) { memcpy(row, pixels, bytes); pixels += bytes; });
    }

    void MakeMipLevels(T_CARD_TEXTURE*) override {}
    void WriteBuffer(T_CARD_BUFFER*, uint32_t, const uint8_t*, uint32_t) override {}

    void Forget(T_CARD_TEXTURE* texture) override
    {
        // Takes all faces and levels. The key holds the address, so a later texture at the same
        // place would otherwise find these pixels.
        std::erase_if(m_surfaces, [texture](const auto& entry) { return std::get<1>(entry.first) == texture; });
    }
    void Forget(T_CARD_BUFFER*) override {}
    void Forget(T_CARD_PROGRAM*) override {}
    void Forget(T_VERTEX_LAYOUT*) override {}

private:
    using T_KEY = std::tuple<SurfaceKind, T_CARD_TEXTURE*, uint32_t, uint32_t>;

    // The presented picture is the back buffer's.
    static T_KEY KeyOf(const T_CARD_SURFACE& surface)
    {
        const SurfaceKind kind = surface.kind == SurfaceKind::FrontBuffer ? SurfaceKind::BackBuffer : surface.kind;
        return {kind, surface.texture, surface.face, surface.level};
    }

    template <class Copy>
    void CopyRows(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, Copy copy)
    {
        uint32_t w = m_screen.width, h = m_screen.height;
        uint32_t format = surface.kind == SurfaceKind::Depth ? m_screen.depthFormat : m_screen.format;
        if (surface.kind == SurfaceKind::Texture)
        {
            const T_CARD_TEXTURE_INFO& info = surface.texture->info;
            // Each level halves the size but stops at 1: level 7 of 256 x 64 is 2 x 1.
            w                               = std::max(info.width >> surface.level, 1u);
            h                               = std::max(info.height >> surface.level, 1u);
            format                          = info.format;
        }
        const size_t          pitch  = CardRowBytes(format, w);
        std::vector<uint8_t>& pixels = m_surfaces[KeyOf(surface)];
        // A surface touched for the first time reads as zeros. At an unchanged size this does
        // nothing, and earlier pixels stay.
        pixels.resize(pitch * CardRowCount(format, h));

        // Position and size go through the same functions: left and bytes count bytes, top and
        // rows count stored rows. Nothing is clipped, so the rectangle has to lie within the
        // surface.
        const size_t left = CardRowBytes(format, part.x), bytes = CardRowBytes(format, part.w);
        const size_t top  = CardRowCount(format, part.y), rows = CardRowCount(format, part.h);
        for (size_t row = top; row < top + rows; ++row)
            copy(pixels.data() + row * pitch + left, bytes);
    }

    T_DEVICE_PARAMETERS                     m_screen{};
    std::map<T_KEY, std::vector<uint8_t>>   m_surfaces;
};
}

std::unique_ptr<cCardBackend> MakeNullBackend()
{
    return std::make_unique<cNullBackend>();
}
