// What the paint shop's pages share: the truck beside the panel, tiles above and below it, the common keys, and making an
// undo step of a change once all buttons and keys are released.
//
//     const T_MENU_PAGE GrainPage = PaintPage<cGrainPage>(PAGE_GRAIN);
#pragma once

#include "editors/skin/preview.h"
#include "game/menu/page.h"
#include "tools/frame/window_part.h"

enum T_SKIN_RECT : uint32_t
{
    RECT_PREVIEW = RECT_FIRST_SKIN_TOOL,
    RECT_COMMON_ICONS,
    RECT_PICTURES,
    RECT_STICKER_ICONS,
    RECT_COLOUR_CHOICE,
};

// Of the bank "SkinTool".
enum class SkinIcon : uint32_t
{
    Undo, Redo, Delete, Copy, ResetView, Help, New, Left, Up, Right, Down,
    FlipH, FlipV, MirrorH, MirrorV, MirrorFlipH, MirrorFlipV, Behind, ToFront,
};

// A square that shows an icon or a picture, and acts when it is pressed.
struct T_TILE
{
    T_RPOS                place;
    cLabel                label;            // shown while the pointer rests on it
    T_TEXTURE*            picture;
    std::function<void()> press;            // none: it is disabled
    bool                  isOn      = false;
    bool                  isPicture = false;
};

class cPaintPage : protected cWindowPart
{
public:
    static constexpr bool NEEDS_SKIN = true;

    explicit cPaintPage(cMenuPage& page);
    virtual ~cPaintPage() = default;

    static cPaintPage* Of(const t_Window* window);      // null for any other window
    static uint32_t    Message(t_Window* window, uint32_t item, uint32_t message, void* data);
    void               Build();

    const std::vector<T_TILE>& Tiles() const { return m_tiles; }
    T_SKIN_PICK                PickAt(int16_t x, int16_t y) const { return PickSkinPoint(m_preview, x, y); }

protected:
    // --- A page's own
    virtual void     AddRows() = 0;
    virtual void     AddTiles() {}                      // before each frame
    virtual void     DrawOverAll() {}
    virtual cLabel   Caption() const { return SKIN_TEXT_VIEW_CAPTION; }
    virtual T_RPOS   PreviewPlace() const;
    virtual bool     TakeKey(const T_KEY_MSG& key);
    virtual bool     TakeMessage(uint32_t, uint32_t, void*) { return false; }
    virtual void     Close() {}

    bool OnMouse(const T_MOUSE_MSG& mouse) override;
    void OnLetGo() override { m_heldKey = 0; }

    // --- For it
    T_TILE& AddIcon(const T_RPOS& place, SkinIcon icon, cLabel label, std::function<void()> press);
    void    AddCommonIcons(uint32_t copyPage, std::function<void()> remove);
    void    AddPictures(const std::vector<T_PICTURE_ITEM>& items, const char* current, std::function<void(const T_PICTURE_ITEM&)> choose);

    // A slider whose every move changes the skin.
    cPageRow& AddSlider(cLabel label, int32_t value, T_AMOUNT_RANGE range, std::function<void(int32_t)> set);

    cMenuPage& m_page;
    t_gadget*  m_preview;
    uint16_t   m_pressedWith = 0;       // the mouse action that has pressed a tile last

private:
    void          BeginFrame();
    void          DrawTiles() const;
    void          AskToExport();
    static void   Export();
    const T_TILE* TileAt(int32_t x, int32_t y) const;

    std::vector<T_TILE> m_tiles;
    int32_t             m_firstPicture = 0;     // in sight
    uint16_t            m_heldKey      = 0;
};

template <class Page>
constexpr T_MENU_PAGE PaintPage(uint32_t id, uint32_t title = 0, uint32_t flags = 0)
{
    const auto create = [](cMenuPage& page)
    {
        if (!SkinTool || (!SkinTool->skin && Page::NEEDS_SKIN))
            return;
        auto& own = page.State<std::shared_ptr<cPaintPage>>();
        if (!own)
            own = std::make_shared<Page>(page);
        own->Build();
    };
    return {.title = title ? title : id, .id = id, .create = create, .message = cPaintPage::Message, .flags = flags};
}

extern const T_MENU_PAGE SkinListPage, SkinToolPage, SkinColourPage, SkinMaterialPage, SkinGrainPage, SkinStickerPage, SkinViewPage,
    TruckViewPage, SkinHelpPage, CopyColoursPage, CopyGrainPage, CopyStickersPage;

// A name from the keyboard, without blanks round it. The game text says why it can't be part of a file's name; 0: it can.
uint32_t CheckTypedName(std::string* name, size_t leastCharacters);
