// Stickers: dropped on the truck from a strip of pictures, then dragged, turned, sized and mirrored.
#include <cmath>
#include <numbers>
#include <utility>

#include "dynamics/device/device.h"
#include "editors/skin/paint_page.h"
#include "editors/skin/sticker_edit.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/keyboard.h"
#include "intuition/window/regions.h"
#include "picasso/picasso_base.h"

namespace
{
constexpr float DEGREE = std::numbers::pi_v<float> / 180;

// Many keyboards need Shift for their other "+".
bool IsKeypadPlusDown()
{
    constexpr uint8_t SCAN_CODE = 0x4E, DOWN = 0x80;
    // Any attached device with key states will do; the held state is one bit of the byte, hence
    // the mask.
    for (const t_device* device : _DeviceBase.devices)
        if (device->keys && (device->keys[SCAN_CODE] & DOWN))
            return true;
    return false;
}

void DeleteSelectedSticker()
{
    if (!SkinTool->selected)
        return;
    // The selection is cleared before the sticker is freed, because SkinToolApplyChange builds the
    // skin with whatever is selected.
    DeleteSticker(std::exchange(SkinTool->selected, nullptr));
    SkinToolApplyChange();
}

// The pointer has two modes: m_dropping while it carries a picture from the strip, m_drag while it
// moves a sticker of the skin. Both end in OnMouse when a button is released, or in OnLetGo. Moves
// change the skin at once, but the undo step is only closed on release, so a whole drag is undone
// in one go.
class cStickerPage final : public cPaintPage
{
public:
    using cPaintPage::cPaintPage;

private:
    struct T_DRAG
    {
        uint8_t  mirror;        // of the copy that is held
        fvector2 offset;        // from the sticker's centre to where it is held
        T_POINT  pointer;       // when it was last moved
    };

    cLabel Caption() const override
    {
        return m_tellsSize ? cLabel(Game_FormatText(SKIN_TEXT_TEXTURE_SIZE, SkinTool->texture_size)) : SKIN_TEXT_STICKER_CAPTION;
    }

    // The next page starts without a selected sticker, and the skin is built again if there was
    // one.
    void Close() override { SelectSticker(nullptr); }

    // --- Rows and icons

    void AddRows() override
    {
        const T_STICKER_VALUES now = SkinTool->selected ? *SkinTool->selected : T_STICKER_VALUES{.size = 1, .colour = 0xFFFFFFFF};
        const auto             add = [this](uint32_t label, int32_t value, T_AMOUNT_RANGE range, void (*set)(T_STICKER_VALUES&, int32_t))
        {
            const auto change = [set](int32_t chosen)
            {
                // Looked up when the slider moves, not when the row was made, as the sticker may
                // have been deselected or deleted since.
                if (SkinTool->selected)
                    set(*SkinTool->selected, chosen);
            };
            AddSlider(label, value, range, change).Enable(SkinTool->selected);
        };
        // The angle is kept in radians and shown in whole degrees, so it is rounded for display
        // only; the stored angle changes when the slider is used.
        add(SKIN_TEXT_ANGLE, static_cast<int32_t>(std::lround(now.angle / DEGREE)), {-180, 180, 5},
            [](T_STICKER_VALUES& sticker, int32_t degrees) { sticker.angle = static_cast<float>(degrees) * DEGREE; });
        add(SKIN_TEXT_SIZE, now.size, {1, LARGEST_STICKER}, [](T_STICKER_VALUES& sticker, int32_t size) { sticker.size = size; });
        add(SKIN_TEXT_OPACITY, static_cast<int32_t>(now.colour >> 24), {1, 255},
            [](T_STICKER_VALUES& sticker, int32_t alpha)
            {
                // Opacity is the top byte of the colour and the other three stay: 0xFF336699 with
                // alpha 128 becomes 0x80336699. The range starts at 1, so the slider can't make a
                // sticker vanish.
                sticker.colour = (sticker.colour & 0xFFFFFF) | static_cast<uint32_t>(alpha) << 24;
            });
    }

    // In a grid of six columns.
    T_TILE& AddStickerIcon(int32_t column, int32_t row, SkinIcon icon, uint32_t label, std::function<void(T_SKIN_STICKER*)> change)
    {
        const T_RPOS  grid = GetGadgetRect(RECT_STICKER_ICONS);
        // The last column needs no gap after it, so one gap is added before dividing. A grid 292
        // wide with a gap of 8 gives a step of 300 / 6 = 50 and icons of 42, and the sixth ends at
        // 5 * 50 + 42 = 292. The smaller step of the two directions keeps the icons square and
        // inside the area.
        const int32_t gap = Game_Scaled(8), step = std::min((grid.w + gap) / 6, (grid.h + gap) / 5);
        const auto    press = [change]
        {
            // The tile may outlive the selection it was made for, so the press asks again.
            if (!SkinTool->selected)
                return;
            change(SkinTool->selected);
            SkinToolApplyChange();
        };
        return AddIcon(AreaAt(grid.x + column * step, grid.y + row * step, step - gap, step - gap), icon, label,
                       SkinTool->selected ? std::function<void()>(press) : nullptr);
    }

    void AddFlagIcons()
    {
        constexpr struct { SkinIcon icon; uint32_t label; uint8_t flag; } FLAGS[] = {
            {SkinIcon::FlipH, SKIN_TEXT_FLIP_H, STICKER_FLIP_H},
            {SkinIcon::FlipV, SKIN_TEXT_FLIP_V, STICKER_FLIP_V},
            {SkinIcon::MirrorH, SKIN_TEXT_MIRROR_H, STICKER_MIRROR_H},
            {SkinIcon::MirrorV, SKIN_TEXT_MIRROR_V, STICKER_MIRROR_V},
            {SkinIcon::MirrorFlipH, SKIN_TEXT_MIRROR_FLIP_H, STICKER_FLIP_MIRROR_H},
            {SkinIcon::MirrorFlipV, SKIN_TEXT_MIRROR_FLIP_V, STICKER_FLIP_MIRROR_V}};
        const uint8_t flags  = SkinTool->selected ? SkinTool->selected->stickerFlags : 0;
        int32_t       column = 0;
        for (const auto& each : FLAGS)
        {
            T_TILE& tile = AddStickerIcon(column++, 0, each.icon, each.label,
                                          [each](T_SKIN_STICKER* sticker) { ToggleStickerFlag(sticker, each.flag); });
            // The mirrored copy can only be flipped while a mirror is on, so without one these two
            // tiles lose their press.
            if ((each.flag & (STICKER_FLIP_MIRROR_H | STICKER_FLIP_MIRROR_V)) && !(flags & (STICKER_MIRROR_H | STICKER_MIRROR_V)))
                tile.press = nullptr;
            // A flag can stay set after its mirror was switched off; it isn't shown as on while
            // its tile can't be pressed.
            tile.isOn = tile.press && (flags & each.flag);
        }
    }

    void AddTiles() override
    {
        // The arrows go through the same code as the keys, without Shift or Ctrl, so each press
        // moves by one and stops at the edge of the skin.
        const auto move    = [](uint16_t key) { return [key](T_SKIN_STICKER* sticker) { ApplyStickerKey(sticker, key, false, false); }; };
        // The node has to leave the list before it is added again. The head of the list is the
        // bottom and the tail is the top, which is why AddHead puts a sticker behind the others.
        const auto reorder = [](void (*add)(t_List*, t_Node*))
        {
            return [add](T_SKIN_STICKER* sticker)
            {
                SubNode(sticker);
                add(&SkinTool->skin->stickers, sticker);
            };
        };
        AddCommonIcons(PAGE_COPY_STICKERS, SkinTool->selected ? DeleteSelectedSticker : nullptr);
        AddFlagIcons();
        AddStickerIcon(0, 2, SkinIcon::Behind, SKIN_TEXT_BEHIND, reorder(AddHead));
        AddStickerIcon(1, 2, SkinIcon::ToFront, SKIN_TEXT_TO_FRONT, reorder(AddTail));
        AddStickerIcon(3, 3, SkinIcon::Left, SKIN_TEXT_LEFT, move(KEY_LEFT));
        AddStickerIcon(4, 2, SkinIcon::Up, SKIN_TEXT_UP, move(KEY_UP));
        AddStickerIcon(5, 3, SkinIcon::Right, SKIN_TEXT_RIGHT, move(KEY_RIGHT));
        AddStickerIcon(4, 4, SkinIcon::Down, SKIN_TEXT_DOWN, move(KEY_DOWN));
        // Only the address of the item is kept, so the list of pictures has to stay as it is until
        // the button is released.
        AddPictures(SkinTool->sticker_items, "", [this](const T_PICTURE_ITEM& item) { m_dropping = &item; });
    }

    // --- Keys

    bool TakeKey(const T_KEY_MSG& key) override
    {
        constexpr uint32_t SMALLEST_TEXTURE = 256;

        // For "+" Shift only counts with the keypad key. Where Shift is needed to type a plus,
        // that key still adds 1, while Shift with the keypad plus doubles the size.
        const bool shift = (key.qualifiers & QUALIFIER_SHIFT) && (key.key != '+' || IsKeypadPlusDown());
        // Every key ends a drag, since it may delete or move the very sticker that is held.
        m_drag.reset();
        // Set anew by each key, so the caption tells the texture size until a key other than F4 is
        // pressed.
        m_tellsSize = key.key == KEY_F4;
        if (key.key == KEY_DELETE)
            DeleteSelectedSticker();
        else if (key.key == KEY_F4)
        {
            // F4 doubles the size up to the smaller of the two limits and then starts over: with a
            // limit of 1024 it goes 256, 512, 1024, 256. A held key counts once, but its repeats
            // are still taken.
            const bool isLargest = SkinTool->texture_size >= std::min<uint32_t>(SKIN_SIDE, _PicassoBase->maxTextureSize);
            if (!(key.qualifiers & QUALIFIER_REPEATED))
                SetSkinTextureSize(isLargest ? SMALLEST_TEXTURE : SkinTool->texture_size * 2);
        }
        else if (SkinTool->selected && ApplyStickerKey(SkinTool->selected, CommandOf(key), shift, key.qualifiers & QUALIFIER_CTRL))
            SkinToolApplyChange();
        else
            return cPaintPage::TakeKey(key);
        return true;
    }

    // --- The mouse

    bool IsReplacing() const { return m_pressedWith & (ACT_RMOUSE_DOWN | ACT_RMOUSE_DBL); }

    // Always the topmost one, whatever is selected; null where the pointer isn't on the skin.
    T_SKIN_STICKER* StickerAt(const std::optional<fvector2>& point) const
    {
        return point ? FindStickerAt(SkinTool->skin, *point).sticker : nullptr;
    }

    void Drop(const T_PICTURE_ITEM& item, const T_MOUSE_MSG& mouse)
    {
        const std::optional<fvector2> point = PickAt(mouse.x, mouse.y).point;
        if (!point)
            return;
        // Only the right button replaces, and only if there is a sticker at the point; otherwise
        // the picture lands on top as a new one.
        T_SKIN_STICKER* sticker = DropSticker(SkinTool->skin, item.file.c_str(), *point, IsReplacing() ? StickerAt(point) : nullptr);
        if (!sticker)
            return m_page.Refuse(SKIN_TEXT_DAMAGED);
        // DropSticker may just have deleted the sticker that was selected, so the new one has to
        // be put in its place before the skin is built.
        SkinTool->selected = sticker;
        SkinToolApplyChange();
    }

    // False where there is no sticker: the press then turns the view.
    bool Grab(const T_MOUSE_MSG& mouse)
    {
        const std::optional<fvector2> point = PickAt(mouse.x, mouse.y).point;
        if (!point)
            return false;
        // Giving the selected sticker as the one above makes repeated presses on one spot step
        // down through the pile.
        T_STICKER_HIT hit = FindStickerAt(SkinTool->skin, *point, SkinTool->selected);
        // Shift leaves the sticker where it is and drags a copy of it. The copy has the same
        // values, so the mirror that was hit holds for it too.
        if (hit.sticker && (mouse.qualifiers & QUALIFIER_SHIFT))
        {
            SkinTool->selected = hit.sticker = AddSticker(SkinTool->skin, hit.sticker->name, *hit.sticker);
            SkinToolApplyChange();
        }
        SelectSticker(hit.sticker);
        if (!hit.sticker)
            return false;
        // The point is mirrored back first, so that a drag by the mirrored copy moves the sticker
        // itself the right way. With the centre at 300, 200 and the hold at 310, 195 the offset is
        // 10, -5; a pointer at 410, 195 then puts the centre at 400, 200.
        const fvector2 held = Mirrored(*point, hit.mirror);
        m_drag              = {hit.mirror, {held.x - hit.sticker->x, held.y - hit.sticker->y}, {mouse.x, mouse.y}};
        return true;
    }

    void DragTo(int16_t x, int16_t y)
    {
        const T_POINT                 before = std::exchange(m_drag->pointer, {x, y});
        // A pointer that hasn't moved changes nothing, so a plain click selects a sticker without
        // marking the skin as changed.
        const std::optional<fvector2> point  = before.x != x || before.y != y ? PickAt(x, y).point : std::nullopt;
        if (!point || !SkinTool->selected)
            return;
        const fvector2 held = Mirrored(*point, m_drag->mirror);
        MoveStickerTo(SkinTool->selected, {held.x - m_drag->offset.x, held.y - m_drag->offset.y});
        SkinToolApplyChange();
    }

    bool OnMouse(const T_MOUSE_MSG& mouse) override
    {
        const bool isRelease = mouse.action & (ACT_LMOUSE_UP | ACT_RMOUSE_UP);
        if (isRelease && (m_dropping || m_drag))
        {
            // The last move or the drop comes first, then the mode ends, and the snapshot turns
            // everything since the press into one undo step.
            if (m_dropping)
                Drop(*m_dropping, mouse);
            else
                DragTo(mouse.x, mouse.y);
            OnLetGo();
            SkinToolUndoSnapshot();
            m_page.Rebuild();
            return true;
        }
        // A left press on the preview may take hold of a sticker; any other message is left to the
        // base page.
        if (!(mouse.action & (ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL)) || !m_preview || !PointBoxColl(&m_preview->screen, mouse.x, mouse.y))
            return cPaintPage::OnMouse(mouse);
        m_page.Rebuild();
        return Grab(mouse);
    }

    void OnLetGo() override
    {
        cPaintPage::OnLetGo();
        m_dropping = nullptr;
        m_drag.reset();
    }

    // Before anything of the page is drawn, so that the truck shows the sticker where the pointer is.
    void DrawPart() override
    {
        const t_Window* window = m_page.Window();
        // While the right button carries a picture, the sticker that it would replace is selected,
        // so the player sees which one goes.
        if (m_dropping && IsReplacing())
            SelectSticker(StickerAt(PickAt(window->mouseX, window->mouseY).point));
        // Follows the pointer on every draw while the left button is down; the final position
        // comes with the release in OnMouse.
        if (m_drag && (GetMouseButtons() & ACT_LMOUSE_DOWN))
            DragTo(window->mouseX, window->mouseY);
    }

    void DrawOverAll() override
    {
        const t_Window* window = m_page.Window();
        // The picture is as high as the strip that it came from, and centred on the pointer.
        const int32_t   side   = GetGadgetRect(RECT_PICTURES).h;
        if (m_dropping)
            Game_DrawImageWithin(m_dropping->preview.get(), AreaAt(window->mouseX - side / 2, window->mouseY - side / 2, side, side));
        if (m_drag)
            SetMouseImage(POINTER_MOVE);
    }

    const T_PICTURE_ITEM* m_dropping = nullptr;     // the pointer carries it
    std::optional<T_DRAG> m_drag;                   // of the selected sticker
    bool                  m_tellsSize = false;      // of the textures: the last key has changed that of the whole game
};
}

const T_MENU_PAGE SkinStickerPage = PaintPage<cStickerPage>(PAGE_STICKERS);
