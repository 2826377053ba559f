// Glyphs as textured quads.
#include <cmath>

#include "picasso/display/drawing_mode.h"
#include "picasso/draw/quad.h"
#include "picasso/text/text_run.h"

namespace
{
constexpr uint32_t RESERVED_GLYPHS = 64;
constexpr uint32_t SHEET_TEXT_MODE = 0x15019;       // a coloured sheet, tinted

constexpr float ITALIC_SLOPE = 0.25f;               // pixels to the right for each pixel above the base line

// Writes the quads of one text straight into the vertex table and counts them once at the end.
class cGlyphQuads
{
public:
    explicit cGlyphQuads(const T_TEXT_ENTRY& entry)
        : m_font(*entry.font), m_scale(entry.scale), m_slope(entry.style & FONT_ITALIC ? ITALIC_SLOPE : 0.0f) {}

    ~cGlyphQuads() { Commit(); }

    void Draw(const T_GLYPH* glyph, int32_t x, int32_t y)
    {
        const float left = float(x) + m_scale * glyph->xOffset, top = float(y) + m_scale * glyph->yOffset;
        T_QUAD      quad = {left, top, left + m_scale * glyph->width, top + m_scale * glyph->height,
                            {glyph->u, glyph->v, glyph->u + glyph->du, glyph->v + glyph->dv}};
        if (!ClipQuad(&quad) || !Reserve())
            return;

        // The colour comes from the texture factor.
        FillTexturedQuad(m_out, quad, 0);
        if (m_slope != 0.0f)
            Slant(m_out, float(y) + m_scale * m_font.base);
        m_out += QUAD_VERTICES;
    }

private:
    bool Reserve()
    {
        if (m_out != m_end)
            return true;
        Commit();
        m_first = m_out = ReserveVertices(&DrawBuffers.textures.vertices, RESERVED_GLYPHS * QUAD_VERTICES);
        m_end = m_out ? m_out + RESERVED_GLYPHS * QUAD_VERTICES : nullptr;
        return m_out != nullptr;
    }

    void Commit()
    {
        const auto vertices = static_cast<uint32_t>(m_out - m_first);
        if (!vertices)
            return;
        const uint32_t mode = m_font.texture->mode == MODE_A_8 ? _FontBase.drawingMode : SHEET_TEXT_MODE;
        // Whole scales keep the pixels of the letters whole too.
        const uint32_t filter = m_scale == std::floor(m_scale) ? FILTER_POINT : FILTER_LINEAR;
        if (AddTextureBatch(&DrawBuffers.textures, m_font.texture, mode, filter, vertices / QUAD_VERTICES))
            CommitVertices(&DrawBuffers.textures.vertices, vertices);
    }

    void Slant(T_TEX_VERTEX* quad, float baseLine) const
    {
        for (uint32_t i = 0; i < QUAD_VERTICES; ++i)
            quad[i].x += m_slope * (baseLine - quad[i].y);
    }

    const T_FONT& m_font;
    float         m_scale;
    float         m_slope;
    T_TEX_VERTEX* m_first = nullptr;
    T_TEX_VERTEX* m_out = nullptr;
    T_TEX_VERTEX* m_end = nullptr;
};
}

void PrintBMFText(T_TEXT_ENTRY* entry)
{
    if (entry->font->type != RESOURCE_FONT)
        return;

    cGlyphQuads quads(*entry);
    const bool  bold = entry->style & FONT_BOLD;
    WalkText(entry, [&](const T_GLYPH* glyph, int32_t x, int32_t y)
    {
        quads.Draw(glyph, x, y);
        if (bold)
            quads.Draw(glyph, x + 1, y);
    });
}
