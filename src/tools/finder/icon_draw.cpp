// How the objects of a view look.
#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/picasso.h"
#include "tools/finder/finder_texts.h"
#include "tools/finder/icon_view.h"
#include "tools/frame/texts.h"
#include "tools/frame/tool_window.h"

constexpr uint32_t SEE_THROUGH = 0x60FFFFFF;

// The title's hue, bright and pale: a tint that leaves an icon readable.
static uint32_t FinderHilightColour()
{
    T_RGBA colour;
    T_HSIA hsia;
    IntToRGBA(SchemeColour(COLOUR_TITLE_ACTIVE), &colour);
    RGBToHSI(&colour, &hsia);
    // Full saturation may leave components at 0. Those are raised to half, so 0, 0, 255 becomes
    // 128, 128, 255.
    hsia.saturation = hsia.intensity = 255.0f;
    HSIToRGB(&hsia, &colour);
    for (float* component : {&colour.r, &colour.g, &colour.b})
        if (*component < 1.0f)
            *component = 128.0f;
    return GetConstantTRGBA(&colour) | ALPHA_OPAQUE;
}

static uint32_t LabelColour(const T_VIEW_STYLE& style)
{
    T_RGBA back;
    IntToRGBA(style.background, &back);
    // Weighs the components by how bright they look: pure blue gives about 28 and gets white text,
    // a grey of 200 gets black.
    return 0.30f * back.r + 0.59f * back.g + 0.11f * back.b < 128.0f ? COLOUR_WHITE : COLOUR_BLACK;
}

static void DrawIcon(const T_FINDER_OBJECT& object, const T_VIEW_RECT& area, const T_VIEW_STYLE& style)
{
    if (object.preview)
        return object.preview->Draw(Area(area.x, area.y, area.w, area.h));
    if (!object.shortcut)
    {
        const bool isOpen = object.kind == OBJECT_FOLDER && std::ranges::count(style.openFolders, object.name) > 0;
        return DrawIconResize(object.iconBank, isOpen ? uint16_t{ICON_OPEN_FOLDER} : object.icon, area.x, area.y, area.h);
    }
    // The bank is looked up by name at each drawing. Bank and icon are chosen together, since an
    // icon's number has a meaning only within its bank; without the bank a plain file icon is
    // shown.
    auto* bank = static_cast<T_TEXTURE_BANK*>(FindNode(_PicassoBase->textureBanks.head, object.shortcut->iconBank.c_str()));
    DrawIconResize(bank ? bank : style.icons, bank ? object.shortcut->icon : uint16_t{ICON_FILE}, area.x, area.y, area.h);
    if (object.labelRect.w == 0)
        return;         // in the task bar all are shortcuts, and too small for the mark
    // The icon has to be out of the buffers before the mark is drawn over it.
    FlushDrawBuffers(nullptr, nullptr, true);
    DrawIconResize(style.icons, ICON_SHORTCUT_MARK, area.x, area.y, area.h);
}

void cIconView::DrawLabel(const T_FINDER_OBJECT& object, const T_VIEW_RECT& label) const
{
    SetConsoleXY(label.x + 1, label.y + 1);
    if (object.lines.empty())
        DisplayDDText(object.label.c_str(), label.w);
    for (size_t i = 0; i < object.lines.size(); ++i)
    {
        // Centres each line. In a label 80 wide a text of 60 starts 10 further right; one of 90 is
        // too wide and starts at 1, like a label of a single line.
        const int32_t free = std::max(label.w - GetStringWidth(object.lines[i].c_str()), 2);
        SetConsoleXY(label.x + free / 2, label.y + 1 + static_cast<int32_t>(i) * m_lineHeight);
        DisplayDDText(object.lines[i].c_str(), label.w);
    }
}

void cIconView::DrawColumns(const T_FINDER_OBJECT& object, int32_t x, int32_t y, const cTexts& texts) const
{
    // Indexed by the distance from OBJECT_DRIVE, so the order must be that of the object kinds.
    static constexpr uint32_t TYPE_OF_KIND[] = {TEXT_DRIVE, TEXT_FOLDER, TEXT_FILE, TEXT_SHORTCUT, TEXT_APPLICATION, TEXT_FOLDER};

    // Two buffers, as a drive shows both numbers in one row.
    char        size[64], freeSpace[64];
    const char* type = texts[TYPE_OF_KIND[object.kind - OBJECT_DRIVE]];
    std::array<const char*, 3> cells = {object.kind == OBJECT_FILE ? MemUnit(object.size, size) : "", type, ""};
    if (object.kind == OBJECT_DRIVE)
        cells = {type, MemUnit(object.size, size), MemUnit(object.freeSpace, freeSpace)};
    for (size_t i = 0; i < cells.size(); ++i)
    {
        // The first column is the name, which DrawLabel has drawn. With the default widths and x
        // at 0, the cells start at 130, 194 and 258.
        x += m_look.columns[i];
        SetConsoleXY(x + 2, y);
        DisplayDDText(cells[i], m_look.columns[i + 1] - 4);
    }
}

// The origin is where the view's point 0, 0 lies on the screen. The object must be an element of
// the view's own list, not a copy, as the drop target and the current object are recognised by
// their address.
void cIconView::DrawObject(const T_FINDER_OBJECT& object, int32_t originX, int32_t originY, const T_VIEW_STYLE& style, bool dragged) const
{
    const auto onScreen = [=](const T_VIEW_RECT& rect) { return T_VIEW_RECT{rect.x + originX, rect.y + originY, rect.w, rect.h}; };
    // Marked objects are lit in the active window alone, a drop target in an inactive one too.
    const bool lit      = (object.marked && style.active) || &object == style.dropTarget;
    SetTextureConstantColour(dragged ? SEE_THROUGH : lit ? FinderHilightColour() : COLOUR_WHITE);
    DrawIcon(object, onScreen(object.iconRect), style);
    // The tint would otherwise stay set for whatever is drawn next.
    SetTextureConstantColour(COLOUR_WHITE);

    const T_VIEW_RECT label = onScreen(object.labelRect);
    if (label.w == 0)
        return;
    if (lit)
        DrawRectangle(label.x - 2, label.y - 1, label.w + 5, label.h, SchemeColour(COLOUR_TITLE_ACTIVE) | ALPHA_OPAQUE);
    SetConsoleColour(lit ? SchemeColour(COLOUR_MENU_TEXTHI) : LabelColour(style));
    DrawLabel(object, label);
    if (dragged)
        return;
    // The lit rectangle lies behind the label alone, so the columns go back to the colour that
    // suits the background.
    SetConsoleColour(LabelColour(style));
    if (m_look.view == VIEW_DETAILS)
        DrawColumns(object, originX, label.y + 1, *style.texts);
    if (style.active && &object == &objects[current])
        DrawDottedBox(label.x - 2, label.y - 1, label.w + 4, label.h - 1,
                      ContrastColourH(lit ? SchemeColour(COLOUR_TITLE_ACTIVE) : style.background) | ALPHA_OPAQUE, 0);
}

void cIconView::Draw(const T_RPOS& area, const T_VIEW_STYLE& style) const
{
    // The visible part in the view's own coordinates; objects outside it are skipped. With the
    // area at 100 and a scroll of 30, an object at 50 is drawn at 120.
    const T_VIEW_RECT shown = {m_look.view == VIEW_DETAILS ? 0 : scrollX, scrollY, area.w, area.h};
    for (const T_FINDER_OBJECT& object : objects)
        if (object.Touches(shown))
            DrawObject(object, area.x - scrollX, area.y - scrollY, style, false);
}

void cIconView::DrawDragged(int32_t originX, int32_t originY, const T_VIEW_STYLE& style) const
{
    const T_SCREEN_DESC& screen = CurrentScreen()->desc;
    // Dragged objects may be anywhere on the screen, so they are tested against all of it, shifted
    // into the view's coordinates: with an origin of 200 the screen begins at -200.
    for (const T_FINDER_OBJECT& object : objects)
        if (object.marked && object.Touches({-originX, -originY, screen.width, screen.height}))
            DrawObject(object, originX, originY, style, true);
}
