// The window in which a file's bytes are tried out as a picture, which its document shows.
#include <algorithm>

#include "host/files/files.h"
#include "intuition/intuition.h"
#include "picasso/picasso_base.h"
#include "plugins/pixolt/raw_decode.h"
#include "plugins/pixolt/texture_document.h"

namespace
{
enum T_RAW_ITEM : uint32_t
{
    ITEM_OFFSET = 1, ITEM_WIDTH, ITEM_HEIGHT, ITEM_PALETTE, ITEM_BYTES, ITEM_STEP, ITEM_MODULO, ITEM_SWIZZLE,
};

// A change to a bar or field runs OnItem and then Decode, which builds a new preview from m_file
// and hands it to the document. The bytes are kept here, so trying another layout doesn't read the
// file again.
class cRawSearch : public cToolWindow
{
public:
    void Open(cTextureDocument* document, std::vector<uint8_t> file)
    {
        m_document           = document;
        m_file               = std::move(file);
        const T_RPOS& beside = document->Window()->rect;
        GrowWithFont();
        if (!OpenWindow("Search raw file for images", {.rect = Area(std::min(beside.x + beside.w, ScreenMaxX - 393), beside.y, 393, 183),
                                                       .flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD,
                                                       .parent = document->Window()}))
            return;
        // The cap keeps the bars' ranges inside int32_t for huge files. The palette can lie before
        // or after its usual place, hence its range on both sides of 0.
        const int32_t size = int32_t(std::min<size_t>(m_file.size(), INT32_MAX / 2)), height = Room().h - 10;
        AddBar(ITEM_OFFSET, "Bitmap offset", Area(363, 5, 16, height), 0, size, GADGET_FLAGS_VERTICAL);
        AddBar(ITEM_PALETTE, "Palette offset", Area(331, 5, 16, height), -size / 2, size / 2, GADGET_FLAGS_VERTICAL);
        AddBar(ITEM_MODULO, "Modulo", Area(4, 4, 200, 16), 0, 2048, GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_FROM_BOTTOM);
        AddBar(ITEM_SWIZZLE, "Colour Swizzle", Area(4, 24, 200, 16), 0, 4, GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_FROM_BOTTOM);
        int32_t y = 4;
        for (T_FIELD& field : m_fields)
        {
            Add(GADGET_TYPE_TEXT, field.label, 0, Area(92, y + 1));
            // The field's own buffer goes to the gadget, and Number reads the typed text from
            // there. One character is left for the terminator.
            Add(GADGET_TYPE_STRING, "My String", field.item, Area(4, y, 80),
                {.max = sizeof(field.text) - 1, .hover_text = field.label, .type_data = field.text, .data_size = sizeof(field.text)});
            y += 19;
        }
        // Decode reads the bars and fields, so the first preview has to wait until they exist.
        Decode();
    }

private:
    struct T_FIELD
    {
        uint32_t    item;
        const char* label;
        char        text[16];
    };

    void AddBar(uint32_t item, const char* label, const T_RPOS& area, int32_t min, int32_t max, uint32_t flags)
    {
        Add(GADGET_TYPE_SCROLLBAR, "My ScrollBar", item, area,
            {.min = min, .max = max, .flags = flags | GADGET_FLAGS_REPORT_DRAG, .hover_text = label});
        if (flags & GADGET_FLAGS_HORIZONTAL)
            Add(GADGET_TYPE_TEXT, label, 0, Area(area.x + area.w + 8, area.y + 1), {.flags = GADGET_FLAGS_FROM_BOTTOM});
    }

    int32_t Position(uint32_t item) const { return ScrollBarOf(Gadget(item))->position; }
    // The item has to be one of the four in m_fields, as the search result is used directly.
    int32_t Number(uint32_t item) const { return ParseLong(std::ranges::find(m_fields, item, &T_FIELD::item)->text); }

    void Decode()
    {
        constexpr int32_t USUAL_LIMIT = 8192;

        const int32_t largest = _PicassoBase->maxTextureSize ? int32_t(_PicassoBase->maxTextureSize) : USUAL_LIMIT;
        const int32_t width = Number(ITEM_WIDTH), height = Number(ITEM_HEIGHT);
        // Both sides have to fit before either is taken over: 300 x 9000 exceeds the limit of
        // 8192, so the last pair stays in use, for instance while a number is still being typed.
        if (std::min(width, height) >= 1 && std::max(width, height) <= std::min(largest, USUAL_LIMIT))
        {
            m_width  = uint32_t(width);
            m_height = uint32_t(height);
        }
        // A step below 1 is raised to 1, so the bar can still move.
        ScrollBarOf(Gadget(ITEM_OFFSET))->step = std::clamp(Number(ITEM_STEP), 1, INT32_MAX / 2);

        T_HELD<T_TEXTURE> preview = NewBlankTexture(MODE_RGB_565, m_width, m_height);
        if (!preview)
            return;
        const T_RAW_LAYOUT layout = {Position(ITEM_OFFSET), Position(ITEM_PALETTE), Number(ITEM_BYTES),
                                     Position(ITEM_MODULO), Position(ITEM_SWIZZLE)};
        // With a byte count outside 1 to 4 DecodeRaw writes nothing, and the blank texture is
        // shown.
        DecodeRaw(m_file, layout, m_width, {reinterpret_cast<uint16_t*>(preview->data), preview->dataSize / sizeof(uint16_t)});
        m_document->ShowPreview(std::move(preview));
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Labels have item 0. A preview replaces the document's pixels, so MayDiscard is asked
        // first; IsOpen comes after it, in case this window has closed meanwhile.
        if (item != 0 && m_document->MayDiscard() && IsOpen())
            Decode();
        return 1;
    }

    cTextureDocument*    m_document = nullptr;
    std::vector<uint8_t> m_file;
    uint32_t             m_width = 256, m_height = 256;     // the last that could be shown
    T_FIELD m_fields[4] = {{ITEM_WIDTH, "Width", "256"}, {ITEM_HEIGHT, "Height", "256"}, {ITEM_BYTES, "Nb Cols", "2"},
                           {ITEM_STEP, "Step", "256"}};
};
}

void OpenRawSearchWindow(cTextureDocument* document)
{
    std::vector<uint8_t> file;
    // A document has one search window: an open one is brought forward, and the file isn't read
    // again. If the file can't be read, no window opens.
    if (const auto open = ToolsIn<cRawSearch>(document->Window()->children); !open.empty())
        ISetActiveWindow(open.front()->Window());
    else if (ReadWholeFile(document->RawFile().c_str(), &file))
        (new cRawSearch)->Open(document, std::move(file));
}
