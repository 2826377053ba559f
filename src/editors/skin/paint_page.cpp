/*
 * Gives the paint shop's pages their common frame, input and undo handling. Before a frame,
 * BeginFrame places the truck and has the derived page refill m_tiles; DrawTiles then draws that
 * list, and OnMouse and the caption look up the same list by position. Keys, the answer to the
 * export question and the closing of the page arrive through Message, which finds its page object
 * by the window. The skin, its composer and the view live in the shared SkinTool, so the page that
 * opened the tool frees it, after the painted skin has been stored.
 */
#include "editors/skin/paint_page.h"

#include <algorithm>
#include <utility>

#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/menu/display_gadget.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/keyboard.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/bank.h"
#include "tools/frame/paths.h"

constexpr float    TILE_GAP = 8;
// Relies on consecutive codes for the function keys: F1 plus 8 is F9.
constexpr uint16_t KEY_F9   = KEY_F1 + 8;

cPaintPage::cPaintPage(cMenuPage& page) : m_page(page)
{
    constexpr int16_t BEFORE_THE_ROWS = 32;

    t_Window* window = page.Window();
    // Message needs the key releases: they clear m_heldKey and close an undo step.
    window->mask |= IDCMP_KEY_UP | IDCMP_RECEIVE_OBJECT | IDCMP_REQUESTER_ABORT;
    // Of() looks for this very name to tell a paint page from other menu pages, so both must
    // change together.
    AttachPart(window, "Skin", BEFORE_THE_ROWS);
    // The overlay captures nothing and finds its page through Of(). It keeps the view as the user
    // has just left it, then widens the clip to the window's user area, so that DrawOverAll isn't
    // cut off at the preview.
    m_preview = CreateSkinPreviewGadget(window, [](t_Window* own, t_gadget* preview)
    {
        StorePreviewView(preview);
        ClipWindow(own->user.x, own->user.y, own->user.x + own->user.w, own->user.y + own->user.h);
        Of(own)->DrawOverAll();
    });
}

cPaintPage* cPaintPage::Of(const t_Window* window)
{
    // The page's state may be read as a cPaintPage pointer only after the "Skin" part is found, as
    // other menu pages can keep another type there.
    cMenuPage* page = cMenuPage::Of(window);
    return page && FindNode(window->parts.head, "Skin") ? page->State<std::shared_ptr<cPaintPage>>().get() : nullptr;
}

void cPaintPage::Build()
{
    m_page.Subtitle(SkinTool->skin ? TextOf(SkinTool->skin->skin_name) : "");
    m_page.Behind([this] { BeginFrame(); });
    m_page.Side([this](const T_RPOS&) { DrawTiles(); });
    AddRows();
}

cPageRow& cPaintPage::AddSlider(cLabel label, int32_t value, T_AMOUNT_RANGE range, std::function<void(int32_t)> set)
{
    // The value is set before SkinToolApplyChange uses it. No undo step is taken here: BeginFrame
    // waits for the mouse button, so a whole drag becomes one step.
    return m_page.Amount(std::move(label), value, range, Game_ShowNumber, [set](int32_t now)
    {
        set(now);
        SkinToolApplyChange();
    });
}

// --- Messages

uint32_t cPaintPage::Message(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    cPaintPage* page = Of(window);
    if (!page)
        return 0;
    switch (message)
    {
    case ACT_KEY:
        // A held key is one step, however often it repeats.
        if (std::exchange(page->m_heldKey, static_cast<uint16_t>(item)) != item)
            SkinToolUndoSnapshot();
        page->m_page.Rebuild();
        return page->TakeKey(*static_cast<const T_KEY_MSG*>(data));
    // Once the key is up, whatever it changed is closed as one step, and the same key counts as a
    // new press next time.
    case ACT_KEY_UP:
        page->m_heldKey = 0;
        SkinToolUndoSnapshot();
        return 1;
    // The order matters: the derived page finishes first, then the skin is stored, and SkinTool is
    // freed last because both may still use it. Pages opened on top of the first one leave it
    // alone.
    case ACT_TERMINATE:
        page->Close();
        StorePaintedSkin();
        if (SkinTool->firstPage == window->identifier)
            FreeSkinToolState();
        return 0;
    default:
        // AskToExport gave its message box this number, so a "yes" comes back with it. Other
        // messages belong to the derived page.
        if (item != SKIN_TEXT_EXPORT || message != ACT_REQUESTER_OK)
            return page->TakeMessage(item, message, data);
        Export();
        return 1;
    }
}

bool cPaintPage::TakeKey(const T_KEY_MSG& key)
{
    // Resetting the view needs no skin, so it is tested before the check that turns the other keys
    // away.
    if (key.key == KEY_F2)
        ResetPreviewView();
    else if (!SkinTool->skin)
        return false;
    else if (key.key == KEY_F1)
        OpenMenuPage(PAGE_SKIN_HELP);
    else if (key.key == KEY_CTRL_Z)
        SkinUndo();
    else if (key.key == KEY_CTRL_Y)
        SkinRedo();
    else if (key.key != KEY_F9)
        return false;
    else if (!(key.qualifiers & QUALIFIER_REPEATED))        // it would ask about the picture that the press has written
        AskToExport();
    return true;
}

void cPaintPage::Export()
{
    SelectSticker(nullptr);     // without its frame
    const bool isExported = ExportSkinPicture(SkinTool->composer.get(), SkinTool->vehicle.c_str(), SkinTool->skin);
    SetMenuNoticeTimed(isExported ? +GAME_TEXT_DONE : +SKIN_TEXT_NOT_WRITTEN);
}

// Somebody may have worked on the picture since.
void cPaintPage::AskToExport()
{
    const std::string path = ExportedSkinPath(SkinTool->vehicle.c_str(), TextOf(SkinTool->skin->skin_name));
    if (!FileExists(path.c_str()))
        return Export();
    const std::string question = Game_FormatText(SKIN_TEXT_ASK_TO_REPLACE, NameOf(path).c_str());
    Game_NewMsgBox(m_page.Window(), Game_Text(SKIN_TEXT_EXPORT), question.c_str(), BOX_YES_NO | BOX_DEFAULT_1, SKIN_TEXT_EXPORT);
}

// The pointer leads into m_tiles, so it is good only until that list changes, at the latest in the
// next BeginFrame.
const T_TILE* cPaintPage::TileAt(int32_t x, int32_t y) const
{
    const auto tile = std::ranges::find_if(m_tiles, [x, y](const T_TILE& each) { return PointBoxColl(&each.place, x, y); });
    return tile == m_tiles.end() ? nullptr : &*tile;
}

bool cPaintPage::OnMouse(const T_MOUSE_MSG& mouse)
{
    const T_RPOS pictures = GetGadgetRect(RECT_PICTURES);
    if ((mouse.action & ACT_MOUSE_WHEEL) && PointBoxColl(&pictures, mouse.x, mouse.y))
    {
        // May run out of range here; AddPictures clamps it when the next frame is made.
        m_firstPicture += mouse.action == ACT_WHEEL_UP ? -1 : 1;
        return true;
    }
    const T_TILE*  tile    = m_page.IsEditing() ? nullptr : TileAt(mouse.x, mouse.y);
    // The right button counts on pictures only. While a text is being edited there is no tile at
    // all, and the click is left to others.
    const uint16_t buttons = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL | (tile && tile->isPicture ? ACT_RMOUSE_DOWN | ACT_RMOUSE_DBL : 0);
    if (!tile || !(mouse.action & buttons))
        return false;
    if (mouse.action == ACT_LMOUSE_DBL && m_pressedWith == 0)
        return true;        // its first click has opened this page

    // The tiles were made for the skin as it was in the last frame.
    const std::function<void()> press = tile->press;
    // Set before press() runs, so that a page's action can tell a right or double click from a
    // plain one.
    m_pressedWith                     = mouse.action;
    m_page.Rebuild();
    // Closes the step of earlier changes, so that undoing this action doesn't take them back as
    // well.
    SkinToolUndoSnapshot();
    if (!press)
        return true;
    Game_PlayMenuSound(MENU_SOUND_CHOOSE);
    press();
    return true;
}

// --- Tiles

T_TILE& cPaintPage::AddIcon(const T_RPOS& place, SkinIcon icon, cLabel label, std::function<void()> press)
{
    T_TEXTURE_BANK* icons   = SkinTool->icons;
    // The enumerator is the index in the bank, so the order of SkinIcon must match the bank's.
    // Without icons the tile has no picture but can still be pressed.
    T_TEXTURE*      picture = icons && icons->textures.count != 0 ? SetBankActiveTexture(icons, static_cast<uint32_t>(icon)) : nullptr;
    // The reference is good only until the next tile is added, since the vector may move its
    // elements.
    return m_tiles.emplace_back(T_TILE{place, std::move(label), picture, std::move(press)});
}

void cPaintPage::AddCommonIcons(uint32_t copyPage, std::function<void()> remove)
{
    T_RPOS        place = GetGadgetRect(RECT_COMMON_ICONS);
    // Each of the six squares brings a gap along. With a place of 360 by 80 and a gap of 8, the
    // side is min(80, 360 / 6 - 8) = 52.
    const int32_t side  = std::min<int32_t>(place.h, place.w / 6 - Game_Scaled(TILE_GAP));      // on an upright screen all six fit, too
    T_RPOS        bar   = TakeTop(&place, side);
    const auto    next  = [&bar] { return TakeLeft(&bar, bar.h, TILE_GAP); };
    // An empty action makes the tile a disabled one.
    AddIcon(next(), SkinIcon::Undo, SKIN_TEXT_UNDO, CanUndo() ? SkinUndo : nullptr);
    AddIcon(next(), SkinIcon::Redo, SKIN_TEXT_REDO, CanRedo() ? SkinRedo : nullptr);
    if (copyPage)
    {
        AddIcon(next(), SkinIcon::Copy, SKIN_TEXT_COPY, [copyPage] { OpenMenuPage(copyPage); });
        AddIcon(next(), SkinIcon::Delete, SKIN_TEXT_DELETE, std::move(remove));
    }
    // Skips all but two squares and the gap between them, which puts the last two icons at the
    // right end.
    TakeLeft(&bar, bar.w - 2 * bar.h - Game_Scaled(TILE_GAP));
    AddIcon(next(), SkinIcon::ResetView, SKIN_TEXT_RESET_VIEW, ResetPreviewView);
    AddIcon(next(), SkinIcon::Help, PAGE_SKIN_HELP, [] { OpenMenuPage(PAGE_SKIN_HELP); });
}

void cPaintPage::AddPictures(const std::vector<T_PICTURE_ITEM>& items, const char* current,
                             std::function<void(const T_PICTURE_ITEM&)> choose)
{
    // The tiles keep references to the items and bare pointers to their textures, so the caller's
    // vector must stay unchanged for as long as these tiles are in use.
    T_RPOS        strip = GetGadgetRect(RECT_PICTURES);
    const int32_t count = static_cast<int32_t>(items.size()), gap = Game_Scaled(TILE_GAP), arrow = strip.h * 2 / 5;
    // The last picture needs no gap after it, hence the added one: a strip of 800 by 100 with a
    // gap of 8 holds 808 / 108 = 7.
    int32_t       width = strip.h, inSight = (strip.w + gap) / (width + gap);
    if (count > inSight)
    {
        const T_RPOS right = AreaAt(strip.x + strip.w - arrow, strip.y, arrow, strip.h), left = TakeLeft(&strip, arrow, TILE_GAP);
        // Half a width is added to round to the nearest number, and the width is then fitted to
        // it. In that strip the arrows take 40 each, leaving (752 - 40 + 50) / 108 = 7 pictures,
        // each 712 / 7 - 8 = 93 wide. The minimum of 1 prevents a division by zero.
        inSight            = std::max((strip.w - arrow + width / 2) / (width + gap), 1);
        width              = (strip.w - arrow) / inSight - gap;
        const auto scroll  = [this](bool can, int32_t by)
        {
            return can ? std::function<void()>([this, by] { m_firstPicture += by; }) : nullptr;
        };
        AddIcon(left, SkinIcon::Left, "", scroll(m_firstPicture > 0, -inSight));
        AddIcon(right, SkinIcon::Right, "", scroll(m_firstPicture + inSight < count, inSight));
    }
    // The wheel and the arrows move this without a limit. With 10 pictures and 7 in sight it is
    // held to 0 to 3, which keeps the subspan below inside the items.
    m_firstPicture = std::clamp(m_firstPicture, 0, std::max(count - inSight, 0));
    for (const T_PICTURE_ITEM& item : std::span(items).subspan(static_cast<size_t>(m_firstPicture),
                                                               static_cast<size_t>(std::min(count, inSight))))
        m_tiles.push_back({TakeLeft(&strip, width, TILE_GAP), BareNameOf(item.file), item.preview.get(), [choose, &item] { choose(item); },
                           CompareNoCase(item.file.c_str(), current) == 0, true});
}

// --- A frame

T_RPOS cPaintPage::PreviewPlace() const
{
    return GetGadgetRect(RECT_PREVIEW);
}

void cPaintPage::BeginFrame()
{
    // Changes made while a key or button is down are left to grow into one step.
    if (!m_heldKey && !GetMouseButtons())
        SkinToolUndoSnapshot();
    if (m_preview)
        PlaceSkinPreview(m_page.Window(), m_preview, PreviewPlace());
    m_tiles.clear();
    AddTiles();

    // Not below the truck: without a graphics card every pixel counts.
    const T_RPOS truck = PreviewPlace();
    // Fills the stage left of the truck, above it and below it. The band at the truck's height is
    // skipped up to the right edge.
    T_RPOS       rest  = Game_InterfaceArea();
    Game_FillRect(TakeLeft(&rest, truck.x - rest.x), STAGE_COLOUR);
    Game_FillRect(TakeTop(&rest, truck.y - rest.y), STAGE_COLOUR);
    TakeTop(&rest, truck.h);
    Game_FillRect(rest, STAGE_COLOUR);

    // A notice covers it.
    const T_TILE* pointed = TileAt(m_page.Window()->mouseX, m_page.Window()->mouseY);
    // A tile without a label, such as an arrow, leaves the page's own caption in place.
    const cLabel  caption = pointed && !pointed->label.empty() ? pointed->label : Caption();
    Game_DrawText(GetGadgetRect(RECT_NOTICE), caption.c_str(), {Game_Font(FONT_CAPTION), Game_Colour(INK_MUTED), TEXT_AT_CENTRE});
}

void cPaintPage::DrawTiles() const
{
    constexpr float    FRAME        = 4;
    constexpr uint32_t PICTURE_BACK = 0xFF3C424C;       // shows white stickers as well as black ones

    const T_TILE* pointed = _GameBase.menu.followsMouse ? TileAt(m_page.Window()->mouseX, m_page.Window()->mouseY) : nullptr;
    for (const T_TILE& tile : m_tiles)
    {
        const bool   isLit = tile.press && &tile == pointed;
        const T_RPOS inner = Inset(tile.place, Game_Scaled(FRAME), Game_Scaled(FRAME));
        // The first that applies wins: chosen, under the pointer, pressable, disabled. A picture
        // is drawn inside the frame, so this colour stays visible round it, while an icon uses the
        // whole tile.
        Game_FillRect(tile.place, Game_Colour(tile.isOn ? INK_ACCENT : isLit ? INK_DISABLED : tile.press ? INK_LINE : INK_ROW));
        if (tile.isPicture)
            Game_FillRect(inner, PICTURE_BACK);
        Game_DrawImageWithin(tile.picture, tile.isPicture ? inner : tile.place, tile.press ? COLOUR_WHITE : Game_Colour(INK_DISABLED));
    }
}

// --- Names

uint32_t CheckTypedName(std::string* name, size_t leastCharacters)
{
    // "  Red " becomes "  Red" and then "Red". For a name of blanks alone npos + 1 is 0, so the
    // first erase empties it and the second has nothing to do.
    name->erase(name->find_last_not_of(' ') + 1).erase(0, name->find_first_not_of(' '));
    // Counts UTF-8 characters, not bytes: continuation bytes (10xxxxxx) and blanks are left out.
    // "Rö 1" has five bytes and counts as 3.
    const auto beginsCharacter = [](char byte) { return byte != ' ' && (byte & 0xC0) != 0x80; };
    if (static_cast<size_t>(std::ranges::count_if(*name, beginsCharacter)) < leastCharacters)
        return SKIN_TEXT_TOO_SHORT;
    // The check gets a writable copy, so the caller's name stays as typed.
    return Game_CleanName(std::string(*name).data()) ? 0 : +SKIN_TEXT_BAD_NAME;
}
