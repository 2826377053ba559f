// A font: its sheet of glyphs, and the one that was clicked, enlarged.
#include <algorithm>

#include "intuition/intuition.h"
#include "picasso/card_options.h"
#include "picasso/picasso.h"
#include "plugins/pixolt/document.h"

namespace
{
constexpr uint32_t ITEM_BOUNDARIES = 1, ITEM_SHEET = 2;
constexpr int32_t  SIDE = 256;      // of both views, pixels

class cFontDocument final : public cPixoltDocument
{
public:
    // The document holds the font from here on. It starts with the glyph of 'A', so that the
    // enlarged view has one before the first click.
    cFontDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, T_FONT* font)
        : cPixoltDocument(tool, state, {.extension = "fnt", .recentType = 3}), m_font(font), m_chosen(GetGlyph(font, 'A'))
    {
    }

    cPixoltDocument* Open()
    {
        // When this fails the object has already been deleted, so no member may be touched after
        // it.
        if (!OpenPixoltWindow(2 * SIDE + 24, SIDE + 60, IDCMP_WINDOW_RESIZE))
            return nullptr;
        T_TEXTURE_VIEW sheet = {.flags = VIEW_SAMPLING_1, .texture = m_font->texture, .after = DrawBoundaries};
        Add(GADGET_TYPE_CHECK_BOX, "Display character boundaries", ITEM_BOUNDARIES, Area(4, 4), {.flags = GADGET_FLAGS_FROM_BOTTOM});
        Add(GADGET_TYPE_TEXTURE, "Bitmap Image", ITEM_SHEET, Area(4, 4, SIDE, SIDE),
            {.flags = GADGET_FLAGS_NO_BORDER, .type_data = &sheet});
        Add(GADGET_TYPE_USER, "Char display", 0, Area(4, 4, SIDE, SIDE),
            {.flags = GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_FROM_RIGHT, .user_display = DrawChosen});
        return this;
    }

private:
    // A sheet of alpha alone is drawn in black.
    uint32_t Ground() const { return m_font->texture && m_font->texture->mode == MODE_A_8 ? COLOUR_WHITE : COLOUR_BLACK; }

    void Draw() override
    {
        const T_RPOS& sheet = Gadget(ITEM_SHEET)->screen;
        DrawRectangle(sheet.x, sheet.y, sheet.w, sheet.h, Ground());
    }

    // With its place on the shown sheet.
    template <class Function>
    void ForEachGlyph(Function function) const
    {
        // A glyph's u, v, du and dv are fractions of the sheet, which is shown 256 pixels wide and
        // high: u 0.25 gives an offset of 64, and du 0.05 a width of 12 + 1, as the fraction is
        // cut off.
        const T_RPOS& sheet = Gadget(ITEM_SHEET)->screen;
        for (const T_GLYPH* page : m_font->pages)
            for (const T_GLYPH& glyph : std::span(page, page ? 256 : 0))
                if (glyph.present)
                    function(glyph, Area(sheet.x + int32_t(glyph.u * SIDE), sheet.y + int32_t(glyph.v * SIDE), int32_t(glyph.du * SIDE) + 1,
                                         int32_t(glyph.dv * SIDE) + 1));
    }

    static void DrawBoundaries(t_Window* window, t_gadget*)
    {
        constexpr uint32_t PLAIN = 0xA000C000, CHOSEN = 0xFEFF4040;

        const cFontDocument* document = ToolOf<cFontDocument>(window);
        const bool           showAll  = document->Gadget(ITEM_BOUNDARIES)->value != 0;
        document->ForEachGlyph([=](const T_GLYPH& glyph, const T_RPOS& box)
        {
            // The chosen glyph keeps its box even when the check box is off.
            if (showAll || &glyph == document->m_chosen)
                DrawOutLineBox(box.x, box.y, box.w, box.h, &glyph == document->m_chosen ? CHOSEN : PLAIN);
        });
    }

    // The whole sheet is drawn enlarged, and clipped to the glyph.
    static void DrawChosen(t_Window* window, t_gadget* gadget)
    {
        const cFontDocument* document = ToolOf<cFontDocument>(window);
        const T_GLYPH&       glyph    = *document->m_chosen;
        T_TEXTURE*           sheet    = document->m_font->texture;
        const T_RPOS&        view     = gadget->screen;
        // Drawn before the sheet is tested, so the view has its ground even without a texture.
        DrawRectangle(view.x, view.y, view.w, view.h, document->Ground());
        if (!sheet)
            return;
        // A whole number of pixels per texel, so that the glyph fills at most three quarters of
        // the view where it can: 192 / 20 = 9 for a line height of 20. The line height keeps a
        // full stop from being blown up to full size, and the 1 prevents a division by zero.
        const int32_t zoom = std::max(SIDE * 3 / 4 / std::max<int32_t>({glyph.width, glyph.height, document->m_font->lineHeight, 1}), 1);
        const T_RPOS  box  = Area(view.x + (SIDE - glyph.width * zoom) / 2, view.y + (SIDE - glyph.height * zoom) / 2,
                                  glyph.width * zoom, glyph.height * zoom);
        // The size of the whole sheet at this zoom. A sheet of 256 becomes 2304 wide at zoom 9,
        // and a glyph at u 0.25 moves it 576 to the left, which brings the glyph's corner to the
        // corner of the box.
        const float   width = float(sheet->width * zoom), height = float(sheet->height * zoom);
        // Has to come before the drawing, or the neighbouring glyphs would show around the chosen
        // one.
        ClipInsideWindowRect(&box);
        DrawTextureRect(sheet, box.x - glyph.u * width, box.y - glyph.v * height, width, height);
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        // The search doesn't stop at the first hit, so where boxes overlap the last glyph wins. A
        // click beside all of them keeps the old choice.
        if (item == ITEM_SHEET && action == ACT_LMOUSE_DOWN)
            ForEachGlyph([this](const T_GLYPH& glyph, const T_RPOS& box)
            {
                if (PointBoxColl(&box, Window()->mouseX, Window()->mouseY))
                    m_chosen = &glyph;
            });
        return 1;
    }

    bool Write(const std::string&) override { return true; }        // nothing of it can change
    // m_chosen points into the font, so it can't be used after this.
    void OnClosed() override { m_font = nullptr; }

    T_HELD<T_FONT> m_font;
    const T_GLYPH* m_chosen;
};
}

cPixoltDocument* OpenFontDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    constexpr uint32_t FLAGS = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_ACTIVATE | RES_FULL_PATH;

    T_FONT* font = OpenResourceAs<T_FONT>(&_FontBase.fonts, state.path.c_str(), FLAGS, 1);
    // The new document takes over the font. Open gives null if its window fails, just as a font
    // that can't be opened does.
    return font ? (new cFontDocument(tool, state, font))->Open() : nullptr;
}
