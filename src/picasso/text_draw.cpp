// Glyphs as textured quads.
#include <initializer_list>

#include "picasso/drawing_mode.h"
#include "picasso/quad.h"
#include "picasso/text_run.h"

namespace
{
// Draws a text as one textured quad for each visible glyph, with a second quad for bold.
// PrintBMFText walks the text and passes glyphs to a cGlyphQuads, which clips them and writes
// their vertices into space reserved for 64 quads at a time. A full run is committed as a texture
// batch before the next is reserved, and the destructor commits the rest. Walking also moves the
// entry's position behind the text.
constexpr uint32_t RESERVED_GLYPHS = 64;
constexpr uint32_t SHEET_TEXT_MODE = 0x15019;       // a coloured sheet, tinted

constexpr float ITALIC_SHIFT = 0.75f;               // of the width of "A"
// On a sheet 256 pixels wide this is half a pixel.
constexpr float ITALIC_MARGIN = 1.0f / 512.0f;      // keeps the next glyph on the sheet out of the slanted edge

// Writes the quads of one text straight into the vertex table and counts them once at the end.
class cGlyphQuads
{
public:
    explicit cGlyphQuads(const T_TEXT_ENTRY& entry) : m_font(*entry.font), m_scale(_FontBase.scale)
    {
        // One shift for all glyphs of the text, so their slants match: an "A" 12 pixels wide gives
        // 9.
        if (entry.style & FONT_ITALIC)
            m_slant = ITALIC_SHIFT * float(GetCharWidth(entry.font, 'A'));
    }

    ~cGlyphQuads() { Commit(); }

    void Draw(const T_GLYPH* glyph, int32_t x, int32_t y)
    {
        const float left = float(x) + m_scale * glyph->xOffset, top = float(y) + m_scale * glyph->yOffset;
        T_QUAD      quad = {left, top, left + m_scale * glyph->width, top + m_scale * glyph->height,
                            {glyph->u, glyph->v, glyph->u + glyph->du, glyph->v + glyph->dv}};
        // Clipping comes first, so a glyph that is dropped takes no room in the table.
        if (!ClipQuad(&quad) || !Reserve())
            return;

        // The colour comes from the texture factor.
        FillTexturedQuad(m_out, quad, 0);
        if (m_slant != 0.0f)
            Slant(m_out);
        m_out += QUAD_VERTICES;
    }

private:
    // All three pointers start as null, so the first glyph comes through here as well. After a
    // failed reservation they are null again, and the next glyph tries anew.
    bool Reserve()
    {
        if (m_out != m_end)
            return true;
        // Has to precede the reservation: Commit counts from m_first, which is about to move.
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
        // The vertices are counted only when a batch refers to them.
        if (AddTextureBatch(&DrawBuffers.textures, m_font.texture, mode, FILTER_LINEAR, vertices / QUAD_VERTICES))
            CommitVertices(&DrawBuffers.textures.vertices, vertices);
    }

    void Slant(T_TEX_VERTEX* quad) const
    {
        // The quad is two triangles, so the top right corner appears twice, as vertices 1 and 5.
        // Both have to move alike or the triangles would come apart.
        for (int top : {0, 1, 5})
            quad[top].x += m_slant;
        for (int right : {1, 3, 5})
            quad[right].u -= ITALIC_MARGIN;
    }

    const T_FONT& m_font;
    float         m_scale;
    float         m_slant = 0.0f;
    T_TEX_VERTEX* m_first = nullptr;
    T_TEX_VERTEX* m_out = nullptr;
    T_TEX_VERTEX* m_end = nullptr;
};
}

void PrintBMFText(T_TEXT_ENTRY* entry)
{
    // A font of another type draws nothing and leaves the position where it was.
    if (entry->font->type != RESOURCE_FONT)
        return;

    cGlyphQuads quads(*entry);
    const bool  bold = entry->style & FONT_BOLD;
    WalkText(entry, [&](const T_GLYPH* glyph, int32_t x, int32_t y)
    {
        quads.Draw(glyph, x, y);
        // The second copy lies one pixel to the right, which matches the pixel that cFontMetrics
        // adds to the advance of bold characters.
        if (bold)
            quads.Draw(glyph, x + 1, y);
    });
}
