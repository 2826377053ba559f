// Fonts, textures, banks and bitmaps.
#include "intuition/gadget/texture_view.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/text/font.h"
#include "picasso/texture/bank.h"
#include "tools/walker/branches.h"
#include "tools/walker/page.h"

namespace
{
constexpr uint32_t ITEM_REAL_SIZE = 0x607, ITEM_BILINEAR = 0x608;
// The only bits that ReadSettings takes over from a stored block.
constexpr uint32_t STORED_FLAGS = VIEW_SAMPLING_1 | VIEW_ALL_LEVELS;

constexpr T_MENU_ROW   MENU[] = {{0, "Texture", 0x1000}, {1, "Real Size", ITEM_REAL_SIZE}, {1, "Bilinear", ITEM_BILINEAR}};
constexpr T_NAMED_BITS TEXTURE_FLAGS[] = {{0x1, "Bilinear"}, {0x2, "Chroma key"}, {0x4, "Transparent"}, {0x8, "Intensity"},
                                          {0x10, "Cut coord"}};
constexpr T_NAMED_BITS BANK_FLAGS[] = {{BANK_OWN_HOT_SPOTS, "Multi hot spot"}};

std::string FlagsText(uint32_t flags, std::span<const T_NAMED_BITS> names)
{
    // The first character of the joined names is left out below. An empty text is dealt with
    // first, as it has no character to skip; flags of 0 without names then read just "0".
    const std::string set = NamesOfBits(flags, names);
    return set.empty() ? Formatted("%u", flags) : Formatted("%u (%s)", flags, set.c_str() + 1);
}

const char* FormatName(uint32_t mode)
{
    // A mode beyond the known ones is cut to RASTER_MODES, so the table needs an entry at that
    // index too.
    return format_names[std::min<uint32_t>(mode, RASTER_MODES)];
}

std::string Pair(int32_t first, int32_t second)
{
    return Formatted("%d,%d", first, second);
}

std::string Address(const void* address)
{
    return Formatted("%p", address);
}

T_COLUMNS Describe(const T_FONT* font)
{
    // A font may be without a texture, and the size line is then left out.
    return {Line("N Open", font->useCount) + Line("Height", font->lineHeight) + Line("Ascent", font->base)
            + (font->texture ? Line("Tex size", ExactSize(font->texture->dataSize)) : "")};
}

T_COLUMNS Describe(const T_TEXTURE* t)
{
    // The texture unit is fixed text; all other lines are read from the texture.
    return {Line("Width,Height", Pair(t->width, t->height)) + Line("Hot spot", Pair(t->hotX, t->hotY))
                + Line("Flags", FlagsText(t->textureFlags, TEXTURE_FLAGS)) + Line("Address", Address(t->data))
                + Line("Size", Formatted("0x%x", t->dataSize)) + Line("Small Lod", t->firstLevel) + Line("Large Lod", t->lastLevel),
            Line("TMU", 0) + Line("Format", FormatName(t->mode)) + Line("Nb Open", t->useCount)};
}

T_COLUMNS Describe(const T_TEXTURE_BANK* bank)
{
    // Size, hot spot, address, flags and format of a bank are those of its first texture. An empty
    // bank has no such texture, so only its own counts and flags are shown.
    const T_TEXTURE*  first = bank->textures.count > 0 ? bank->textures.begin() : nullptr;
    const std::string flags = Line("Bank Flags", FlagsText(bank->bankFlags, BANK_FLAGS));
    if (!first)
        return {Line("N Open", bank->useCount) + Line("N Image", 0), flags};
    return {Line("Width,Height", Pair(first->width, first->height)) + Line("Hot spot", Pair(first->hotX, first->hotY))
                + Line("N Open", bank->useCount) + Line("Address", Address(first->data)) + Line("N Image", bank->textures.count),
            flags + Line("Tex Flags", FlagsText(first->textureFlags, TEXTURE_FLAGS)) + Line("Format", FormatName(first->mode))};
}

T_COLUMNS Describe(const T_RASTER& raster)
{
    return {Line("Width,Height", Pair(raster.width, raster.height)) + Line("Format", FormatName(raster.mode))
            + Line("Size", RoundSize(raster.size))};
}

class cTexturePage : public cWalkerPage
{
public:
    explicit cTexturePage(cWalker& walker) : cWalkerPage(walker, TEXTURE_PAGE) {}

    cWalkerPage* Open()
    {
        // The view starts with a border and with all levels on, before any stored settings are
        // read.
        T_TEXTURE_VIEW view = {.flags = VIEW_BORDER | VIEW_ALL_LEVELS};
        if (!OpenPage("Picasso Walker", 7, GADGET_TYPE_TEXTURE, {.type_data = &view}))
            return nullptr;
        // The callback is set once the page is open, since View reaches into the gadget that
        // OpenPage creates. It has no captures and finds the page through the window.
        View().after = [](t_Window* window, t_gadget*) { ToolOf<cTexturePage>(window)->AfterView(); };
        MakeMenu(MENU);
        return this;
    }

private:
    T_TEXTURE_VIEW& View() const { return *TextureViewOf(m_view); }

    // All flags are written, but reading takes only the two in STORED_FLAGS and always sets the
    // border, so other bits in a block have no effect.
    void WriteSettings(cRecordWriter& writer) const override { writer.Write(View().flags); }
    void ReadSettings(cByteReader reader) override { View().flags = VIEW_BORDER | (reader.Read<uint32_t>() & STORED_FLAGS); }

    // The gadget has the resource from here to the end of its drawing.
    void Draw() override
    {
        cWalkerPage::Draw();
        const T_WALKER_ITEM* item = Shown();
        const uint16_t       type = item ? item->object->type : 0;
        T_TEXTURE_VIEW&      view = View();
        // The type decides the cast, and the pointers that do not fit are set to null. A font is
        // shown through its texture, which may be missing; a bitmap leaves both null and is drawn
        // in AfterView.
        view.bank = type == RESOURCE_TEXTURE_BANK ? static_cast<T_TEXTURE_BANK*>(item->object) : nullptr;
        view.texture = type == RESOURCE_TEXTURE ? static_cast<T_TEXTURE*>(item->object)
                     : type == RESOURCE_FONT    ? static_cast<T_FONT*>(item->object)->texture : nullptr;
        view.mode = view.bank ? int32_t{VIEW_BANK_GRID} : 0;
    }

    // Runs after the gadget has drawn. Clearing both pointers keeps the gadget from holding on to
    // a resource that may be freed before the next Draw sets them again.
    void AfterView()
    {
        View().texture = nullptr;
        View().bank = nullptr;
        // Bitmaps are not given to the gadget, so their raster is copied to the view's place here,
        // over what the gadget drew and clipped to its area. A raster without data is left out.
        if (const T_WALKER_ITEM* item = Shown(); item && item->object->type == RESOURCE_BITMAP)
            if (const T_RASTER& raster = static_cast<T_BITMAP*>(item->object)->raster; raster.data)
                WriteRasterClip(&raster, m_view->screen.x, m_view->screen.y, &m_view->screen);
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        // Each choice turns over one bit, so choosing it again restores the former state.
        if (item == ITEM_REAL_SIZE || item == ITEM_BILINEAR)
            View().flags ^= item == ITEM_REAL_SIZE ? VIEW_ALL_LEVELS : VIEW_SAMPLING_1;
        // The marks are set at every call and not only after a toggle, so they also follow flags
        // that came from stored settings. This has to precede OpenMenu, or the menu would open
        // with old marks.
        CheckMenuItem(Window(), ITEM_REAL_SIZE, View().flags & VIEW_ALL_LEVELS);
        CheckMenuItem(Window(), ITEM_BILINEAR, View().flags & VIEW_SAMPLING_1);
        if (item == WALKER_VIEW && action == ACT_RMOUSE_UP)
            OpenMenu("Picasso context");
        return 1;
    }
};
}

cWalkerPage* OpenTexturePage(cWalker& walker)
{
    return (new cTexturePage(walker))->Open();
}

T_COLUMNS DescribePicture(const t_Node* resource)
{
    // Each case casts to the type it has just checked; whatever is left is read as a bitmap, so
    // only picture resources may be passed.
    switch (resource->type)
    {
    case RESOURCE_FONT:         return Describe(static_cast<const T_FONT*>(resource));
    case RESOURCE_TEXTURE:      return Describe(static_cast<const T_TEXTURE*>(resource));
    case RESOURCE_TEXTURE_BANK: return Describe(static_cast<const T_TEXTURE_BANK*>(resource));
    default:                    return Describe(static_cast<const T_BITMAP*>(resource)->raster);
    }
}

std::string DescribeVideoMemory()
{
    // Adds up the data sizes of the textures in the base's list, all under the first unit; the
    // second is fixed at 0.
    size_t bytes = 0;
    for (const T_TEXTURE* texture : _PicassoBase->textures)
        bytes += texture->dataSize;
    return Formatted("Total Video Mem allocated :\nTmu 0 : %zu\nTmu 1 : 0\n", bytes);
}
