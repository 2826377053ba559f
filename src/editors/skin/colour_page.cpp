// The colours of a skin's zones, and its motif. A colour is mixed with sliders or in a box, or dragged from a palette.
#include <algorithm>
#include <utility>

#include "editors/skin/paint_page.h"
#include "editors/skin/palettes.h"
#include "editors/skin/sticker_edit.h"
#include "game/game_base.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/colour_gadget.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "tools/frame/finder_drop.h"
#include "tools/palette/palette_window.h"
#include "vision/scene/material.h"

namespace
{
// The box, the bar and the flat swatch share this item, as a change in one of them is handled in
// the same way: the zone takes m_colour.
constexpr uint32_t ITEM_SELECTOR = 256;

// --- Zones

const T_VEHICLE_SKINS& SkinSet()
{
    // The vehicle must have a skin set, because the result is dereferenced unchecked. Zone
    // pointers kept by the page point into this set.
    return *FindVehicleSkinSet(SkinTool->vehicle.c_str());
}

// Null for a zone that stands for no colour.
uint32_t* ColourOf(const T_SKIN_ZONE* zone)
{
    T_SKIN* skin = SkinTool->skin;
    // The base colour has to be handled first, as its layer value is a marker and not an index
    // into the layers.
    if (zone->layer == ZONE_BASE_COLOUR)
        return &skin->base_colour;
    // The cast turns a negative layer into a huge number, so one comparison rejects both ends: -1
    // becomes 4294967295. A zone may also name a layer that this skin doesn't have.
    if (static_cast<uint32_t>(zone->layer) >= skin->layer_count || zone->which < 0 || zone->which > 1)
        return nullptr;
    return zone->which == 0 ? &skin->layers[zone->layer].firstColour : &skin->layers[zone->layer].secondColour;
}

// Tells whether the motif is nearly opaque at a point of the skin, whose coordinates run from 0 to
// SKIN_SIDE.
bool IsOnMotif(const fvector2& point)
{
    constexpr uint8_t COVERS = 200;

    T_TEXTURE* motif = SkinTool->skin->motif_texture;
    // The pixels are read into memory at the first question. A motif that can't be read counts as
    // not being there.
    if (!motif || (!motif->data && !ReadTextureToRaster(motif)))
        return false;
    const auto texel = [](float at, uint16_t size)
    {
        // Half of SKIN_SIDE on a motif 256 wide gives texel 128. The far edge would give 256, one
        // too many, and is held at 255.
        return static_cast<size_t>(std::clamp<float>(at * size / SKIN_SIDE, 0, size - 1.0f));
    };
    return reinterpret_cast<const T_COLOUR*>(motif->data)[texel(point.y, motif->height) * motif->width +
                                                          texel(point.x, motif->width)].a > COVERS;
}

// The zone that gives this part of the truck its colour, or null.
const T_SKIN_ZONE* ZoneOf(const T_SKIN_PICK& pick)
{
    // Stays empty if no binding has the material's name. An empty optional equals no zone's layer,
    // so the result is then null.
    std::optional<int32_t> layer;
    for (const T_SKIN_MATERIAL* binding : SkinSet().bindings)
        if (pick.material && CompareNoCase(binding->name, pick.material->name) == 0)
            layer = binding->layer == 0 && pick.point && IsOnMotif(*pick.point) ? ZONE_BASE_COLOUR : binding->layer;
    for (const T_SKIN_ZONE* zone : SkinSet().zones)
        if (zone->layer == layer && zone->which == 0)
            return zone;
    return nullptr;
}

T_SKIN_STICKER* StickerOf(const T_SKIN_PICK& pick)
{
    return pick.point ? FindStickerAt(SkinTool->skin, *pick.point).sticker : nullptr;
}

void ChooseMotif(const std::string& file)
{
    // An empty file takes the motif away, which is what the page's common icon uses.
    SetSkinMotif(SkinTool->skin, file);
    SkinToolApplyChange();
}

class cColourPage final : public cPaintPage
{
public:
    explicit cColourPage(cMenuPage& page) : cPaintPage(page), m_palettes(page.Window()), m_zone(FirstOf(SkinSet().zones))
    {
        // The gadgets are made once, without a place; AddTiles places them. They hold the
        // addresses of m_colour and m_hsi, so the page must stay where it is while they exist.
        m_box    = AddSelectorGadget(GADGET_TYPE_COLOUR_BOX, 0);
        m_bar    = AddSelectorGadget(GADGET_TYPE_COLOUR_BAR, GADGET_FLAGS_VERTICAL);
        m_swatch = AddSelectorGadget(GADGET_TYPE_COLOUR_FLAT, 0);
    }

private:
    cLabel Caption() const override { return SKIN_TEXT_COLOUR_CAPTION; }

    void Close() override
    {
        // The frame around a sticker must not outlast the page, and edited palettes are written
        // only now.
        SelectSticker(nullptr);
        if (!m_palettes.Save())
            SetMenuNoticeTimed(SKIN_TEXT_NOT_WRITTEN);
    }

    // --- The selector

    t_gadget* AddSelectorGadget(uint16_t type, uint32_t flags)
    {
        T_COLOUR_GADGET colour = {.rgb = &m_colour, .hsi = &m_hsi, .channel = CHANNEL_HUE};
        return NewGadget(m_page.Window()->gadgets, "", {.type = type, .item_code = ITEM_SELECTOR,
                                                        .flags = flags | GADGET_FLAGS_REPORT_DRAG |
                                                                 GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_NEVER_CLIP,
                                                        .type_data = &colour});
    }

    // A grey keeps the hue that it was mixed from.
    void ShowZoneColour()
    {
        const uint32_t* colour = ColourOf(m_zone);
        // This return is what keeps the hue. After the selector has painted a zone, the zone's
        // colour equals m_colour and m_hsi is left alone; converting a grey back from its RGB
        // value would lose the hue. The zone's colour is made opaque first, because it may be
        // stored without its alpha.
        if (!colour || (*colour | COLOUR_BLACK) == GetConstantTRGBA(&m_colour))
            return;
        IntToRGBA(*colour | COLOUR_BLACK, &m_colour);
        RGBToHSI(&m_colour, &m_hsi);
    }

    void Paint(const T_SKIN_ZONE* zone, uint32_t colour)
    {
        m_zone = zone;
        m_page.Rebuild();
        // The exchange stores the colour and gives back the old one, so the skin is applied again
        // only if something changed. A zone without a colour can still become the current one.
        if (uint32_t* own = ColourOf(zone); own && std::exchange(*own, colour | COLOUR_BLACK) != (colour | COLOUR_BLACK))
            SkinToolApplyChange();
    }

    void Report(uint32_t failure)
    {
        // Zero stands for success, so the palette calls can pass their result straight in.
        if (failure)
            m_page.Refuse(failure);
    }

    void AskToDeletePalette()
    {
        const std::string question = Game_FormatText(SKIN_TEXT_ASK_TO_DELETE, m_palettes.Name().c_str());
        // The last argument returns as the item in TakeMessage, where an OK deletes the palette.
        Game_NewMsgBox(m_page.Window(), Game_Text(SKIN_TEXT_DELETE_PALETTE), question.c_str(), BOX_YES_NO | BOX_DEFAULT_1,
                       SKIN_TEXT_DELETE_PALETTE);
    }

    // --- Rows: the zones come first

    void AddChannelRow(uint32_t label, uint32_t shift)
    {
        const uint32_t now = GetConstantTRGBA(&m_colour);
        m_page.Amount(label, static_cast<int32_t>(now >> shift & 0xFF), {0, 255, 3}, Game_ShowNumber,
                      [this, now, shift](int32_t value)
                      {
                          // One byte is cleared and replaced, and the others stay as they were
                          // when the row was built. With 0xFF204060 and a shift of 8 the slider
                          // shows 64; moving it to 128 gives 0xFF208060. Paint asks for a rebuild,
                          // which gives all three rows the new value.
                          Paint(m_zone, (now & ~(0xFFu << shift)) | static_cast<uint32_t>(value) << shift);
                      })
            .Enable(ColourOf(m_zone));
    }

    void AddRows() override
    {
        constexpr uint32_t LONGEST_NAME = 64;

        // Must come before the channel rows, which read m_colour.
        ShowZoneColour();
        m_canDeletePalette = m_palettes.CanDelete();
        // One row for each zone, in the set's order and before any other row. DrawOverAll and
        // ZoneOfRowAt walk the rows and the zones side by side and would pair them wrongly if a
        // row were added above or a zone left out.
        for (const T_SKIN_ZONE* zone : SkinSet().zones)
            m_page.Button(zone->text_id ? cLabel(static_cast<uint32_t>(zone->text_id)) : zone->name, [this, zone] { m_zone = zone; });
        AddChannelRow(SKIN_TEXT_RED, 16);
        AddChannelRow(SKIN_TEXT_GREEN, 8);
        AddChannelRow(SKIN_TEXT_BLUE, 0);

        const std::vector<std::string> names = cSkinPalettes::Names();
        const auto                     index = static_cast<int32_t>(std::ranges::find(names, m_palettes.Name()) - names.begin());
        // The list is copied into the callback so that the chosen number means the same name that
        // was shown.
        m_page.Choice(SKIN_TEXT_PALETTE, {names.begin(), names.end()}, index,
                      [this, names](int32_t chosen) { Report(m_palettes.Open(names[static_cast<size_t>(chosen)])); });
        m_page.Field(GAME_TEXT_NAME, m_palettes.Name(), LONGEST_NAME, [this](const std::string& name) { Report(m_palettes.Rename(name)); })
            .Enable(m_palettes.CanRename());
        m_page.PlaceRows([]
        {
            T_RPOS rows = GetGadgetRect(RECT_ROWS);
            // The rows end a quarter of a row above the colour choice, whatever the height of
            // their own area.
            return TakeTop(&rows, GetGadgetRect(RECT_COLOUR_CHOICE).y - rows.y - Game_RowHeight() / 4);
        });
    }

    // --- Below the rows

    void PlaceGadget(t_gadget* gadget, const T_RPOS& place) const
    {
        const T_RPOS& user = m_page.Window()->user;
        // A gadget's place counts from the window's user area, so the window's own offset is taken
        // off.
        if (gadget)
            gadget->base = gadget->rect = AreaAt(place.x - user.x, place.y - user.y, place.w, place.h);
    }

    void AddTiles() override
    {
        constexpr int32_t PALETTE_ROWS = 5;         // 32 colours and a free place
        constexpr float   GAP          = 8;

        T_RPOS        area = GetGadgetRect(RECT_COLOUR_CHOICE);
        // Three icons and two gaps have to fit the height, and an icon may take at most an eighth
        // of the width. An area of 400 by 200 with a gap of 8 allows 61 by height and 50 by width,
        // so 50 is used.
        const int32_t gap = Game_Scaled(GAP), icon = std::min((area.h - 2 * gap) / 3, area.w / 8);
        const int32_t palette = area.h / PALETTE_ROWS * PALETTE_COLUMNS + gap / 2;
        // The box gets what the others leave: the palette, one and a half icons for the column and
        // the bar, and three gaps. Each TakeLeft cuts its piece off the area, so the order of the
        // calls is the order on the screen, and the palette gets the remainder.
        PlaceGadget(m_box, TakeLeft(&area, area.w - palette - icon * 3 / 2 - 3 * gap, GAP));
        PlaceGadget(m_bar, TakeLeft(&area, icon / 2, GAP));
        T_RPOS column = TakeLeft(&area, icon, GAP);
        m_palettes.Place(area);

        PlaceGadget(m_swatch, TakeTop(&column, icon, GAP));
        AddIcon(TakeTop(&column, icon, GAP), SkinIcon::New, SKIN_TEXT_NEW_PALETTE, [this] { Report(m_palettes.Add()); });
        // A lambda that captures can't become a plain function pointer, so the type is spelled out
        // to give both branches a common one. The plus sign below does the same for a lambda
        // without captures.
        AddIcon(TakeTop(&column, icon), SkinIcon::Delete, SKIN_TEXT_DELETE_PALETTE,
                m_canDeletePalette ? std::function<void()>([this] { AskToDeletePalette(); }) : nullptr);
        AddCommonIcons(PAGE_COPY_COLOURS, SkinTool->skin->motif_texture ? +[] { ChooseMotif(""); } : nullptr);
        AddPictures(SkinTool->motif_items, TextOf(SkinTool->skin->motif_name), [](const T_PICTURE_ITEM& item) { ChooseMotif(item.file); });
    }

    // Each zone's colour on its row, that of the current one wide and framed.
    void DrawOverAll() override
    {
        auto row = m_page.Rows().begin();
        for (const T_SKIN_ZONE* zone : SkinSet().zones)
        {
            // The row advances before the zone can be skipped, which keeps the two in step.
            T_RPOS place = Inset((row++)->Place(), Game_RowMargin(), Game_RowHeight() / 6);
            if (place.h <= 0 || !ColourOf(zone))
                continue;
            // What is cut off on the left is not painted: of a width of 160 the current zone keeps
            // 80 and the others 20.
            TakeLeft(&place, place.w * (zone == m_zone ? 4 : 7) / 8);
            Game_FillRect(place, Game_Colour(zone == m_zone ? INK_TEXT : INK_DISABLED));
            Game_FillRect(Inset(place, Game_Scaled(3), Game_Scaled(3)), *ColourOf(zone) | COLOUR_BLACK);
        }
    }

    // --- Colours that the pointer carries

    void DrawPart() override
    {
        // The sticker that would take it is framed.
        t_Window*  window    = m_page.Window();
        t_Window*  palette   = m_palettes.Window();
        const bool isCarried = CurrentScreen()->mouseDisplay->extra;
        // Runs with each drawing, so the frame follows the pointer and goes when nothing is
        // carried.
        SelectSticker(isCarried ? StickerOf(PickAt(window->mouseX, window->mouseY)) : nullptr);

        // The keys belong to the palette only while the pointer is there.
        if (palette && IGetActiveWindow() == palette && !isCarried && !PointBoxColl(&palette->rect, window->mouseX, window->mouseY))
            SetActiveWindow1(window);
    }

    const T_SKIN_ZONE* ZoneOfRowAt(int16_t x, int16_t y) const
    {
        // Depends on the zones being the first rows, as AddRows places them.
        auto row = m_page.Rows().begin();
        for (const T_SKIN_ZONE* zone : SkinSet().zones)
            if (PointBoxColl(&(row++)->Place(), x, y))
                return zone;
        return nullptr;
    }

    void TakeDroppedColour(uint32_t colour)
    {
        int16_t x, y;
        GetMouseXY(&x, &y);
        const T_SKIN_PICK pick = PickAt(x, y);
        SelectSticker(nullptr);
        // A sticker comes before the zone beneath it. Off the vehicle, the drop may still hit a
        // zone's row, and if it hits neither it changes nothing.
        if (T_SKIN_STICKER* sticker = StickerOf(pick))
        {
            sticker->colour = colour | COLOUR_BLACK;
            SkinToolApplyChange();
        }
        else if (const T_SKIN_ZONE* zone = pick.material ? ZoneOf(pick) : ZoneOfRowAt(x, y))
            Paint(zone, colour);
    }

    bool TakeMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message == ACT_RECEIVE_OBJECT && item == DROPPED_COLOUR)
            TakeDroppedColour(GetConstantTRGBA(static_cast<const T_RGBA*>(data)));
        else if (message < ACT_LOOSE_CONTEXT && item == ITEM_SELECTOR)
            Paint(m_zone, GetConstantTRGBA(&m_colour));
        else if (message == ACT_REQUESTER_OK && item == SKIN_TEXT_DELETE_PALETTE)
            Report(m_palettes.Delete());
        else
            return false;
        return true;
    }

    cSkinPalettes      m_palettes;
    // Set in AddRows and read in AddTiles, so both show the same state of the palette.
    bool               m_canDeletePalette = false;
    const T_SKIN_ZONE* m_zone;                  // whose colour the selector has
    T_RGBA             m_colour = {};
    // The colour of m_colour in its other form. It is kept beside it because a grey's hue can't be
    // worked out from RGB.
    T_HSIA             m_hsi    = {};
    t_gadget*          m_box;                   // the selector's gadgets
    t_gadget*          m_bar;
    t_gadget*          m_swatch;
};
}

const T_MENU_PAGE SkinColourPage = PaintPage<cColourPage>(PAGE_COLOURS);
