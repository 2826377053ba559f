// Where the objects of a view lie.
#include <algorithm>

#include "exec/core/utf8.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/text/text.h"
#include "tools/finder/icon_view.h"

constexpr int32_t LARGE_ICON = 32;
constexpr int32_t SMALL_ICON = 16;
constexpr int32_t MARGIN     = 8;

// Measured in the gadget font, the same font that FirstLineOf adds up character by character.
static int32_t WidthOf(const std::string& text)
{
    return GetFontStringWidth(_IntBase.prefs.gadgetFont, text.c_str());
}

// Bytes of the first line: up to a space or in front of a point where there is one, else as many characters as fit.
static size_t FirstLineOf(const std::string& text, int32_t width)
{
    // atBreak stays 0 until a break is found, so a point at the very start counts as none and no
    // first line comes out empty. With 8 pixels a character and a width of 64, "Holiday.txt"
    // overflows at its ninth character and gives 7: "Holiday", then ".txt".
    size_t fits = 0, atBreak = 0;
    for (int32_t used = 0; fits < text.size();)
    {
        uint16_t     code;
        const size_t next = static_cast<size_t>(Utf8Decode(&text[fits], &code) - text.data());
        // Noted before the width is tested, so a space or point that itself no longer fits can
        // still be the break.
        if (code == ' ' || code == '.')
            atBreak = fits;
        used += GetCharWidth(_IntBase.prefs.gadgetFont, code);
        // The first character is taken even when it is wider than the line; otherwise the result
        // could be 0 bytes.
        if (used > width && fits > 0)
            return atBreak > 0 ? atBreak : fits;
        // Goes on by at least one byte, whatever the decoder returns, so the loop ends.
        fits = std::max(next, fits + 1);
    }
    return text.size();
}

// Two lines at most: the second one is cut when it is drawn.
static std::vector<std::string> WrapLabel(const std::string& label, int32_t width)
{
    const size_t end = FirstLineOf(label, width);
    if (end == label.size())
        return {label};
    // A space at the break is dropped, while a point opens the second line. label[end] exists here
    // because the case of a whole label has already returned.
    return {label.substr(0, end), label.substr(label[end] == ' ' ? end + 1 : end)};
}

// Of a label beside a small icon, above and below it.
static int32_t Overhang(int32_t lineHeight)
{
    // Such a label is lineHeight + 4 high and centred on the icon. A line of 20 gives (24 - 16) /
    // 2 = 4 pixels on each side, one of 12 gives 0.
    return std::max((lineHeight + 4 - SMALL_ICON) / 2, 0);
}

// Relative to the icon.
void cIconView::MeasureLabel(T_FINDER_OBJECT* object) const
{
    // Needs m_iconSize, m_labelWidth and m_lineHeight, which Arrange sets first. In the details
    // the label is as wide as its column, not as its text.
    const int32_t oneLine = m_lineHeight + 4;
    const int32_t beside  = -Overhang(m_lineHeight);
    object->iconRect      = {0, 0, m_iconSize, m_iconSize};
    object->lines.clear();
    if (m_look.view == VIEW_TINY_ICONS)
        object->labelRect = {};
    else if (m_look.view == VIEW_DETAILS)
        object->labelRect = {SMALL_ICON + 2, beside, m_labelWidth, oneLine};
    else if (m_look.view != VIEW_LARGE_ICONS)
        object->labelRect = {SMALL_ICON + 2, beside, WidthOf(object->label) + 8, oneLine};
    else
    {
        object->lines      = WrapLabel(object->label, m_labelWidth);
        // With one line, front and back are the same string. The limit is needed because the
        // second line may be longer than the width.
        const int32_t wide = std::min(std::max(WidthOf(object->lines.front()), WidthOf(object->lines.back())), m_labelWidth) + 2;
        // Centred below the icon, so x is negative for a wide label: 66 pixels give (32 - 66) / 2
        // = -17.
        object->labelRect  = {(LARGE_ICON - wide) / 2, LARGE_ICON + 2, wide, static_cast<int32_t>(object->lines.size()) * m_lineHeight + 4};
    }
}

static void MoveObjectTo(T_FINDER_OBJECT* object, int32_t x, int32_t y)
{
    // The label moves by the distance the icon is about to move, so it must go before the icon's
    // old place is overwritten.
    object->labelRect.x += x - object->iconRect.x;
    object->labelRect.y += y - object->iconRect.y;
    object->iconRect.x = x;
    object->iconRect.y = y;
}

void cIconView::PlaceOnGrid(int32_t areaWidth, int32_t areaHeight)
{
    constexpr int32_t SMALL_CELL = 128;
    constexpr int32_t TINY_CELL  = 20;

    const uint16_t view   = m_look.view;
    const int32_t  line   = std::max(m_lineHeight + 6, SMALL_ICON + 1);
    int32_t        widest = 0;
    for (const T_FINDER_OBJECT& object : objects)
        widest = std::max(widest, object.labelRect.w);

    // Large icons start far enough in for the label that sticks out on their left: with a label
    // width of 64, x is 20 and the widest label begins at 20 - 17 = 3.
    const int32_t left = view == VIEW_LARGE_ICONS ? (m_labelWidth - LARGE_ICON) / 2 + 4 : view == VIEW_TINY_ICONS ? 2 : MARGIN;
    const int32_t top  = view == VIEW_TINY_ICONS ? 2 : view == VIEW_LARGE_ICONS ? MARGIN : MARGIN + Overhang(m_lineHeight);
    int32_t       x = left, y = top;
    const auto    alongRow = [&](int32_t step, int32_t needed, int32_t rowHeight)
    {
        // The step leads to the next place, and a new row starts if that one doesn't fit. The
        // first object of a row stays even in an area that is too narrow.
        x += step;
        if (x + needed > areaWidth)
            x = left, y += rowHeight;
    };
    for (T_FINDER_OBJECT& object : objects)
    {
        MoveObjectTo(&object, x, y);
        // Small icons take whole cells of 128, as many as the label needs: a label of 120 with its
        // icon makes 138, rounded up to 256.
        if (view == VIEW_LARGE_ICONS)
            alongRow(m_labelWidth + MARGIN, m_labelWidth, std::max(64, LARGE_ICON + 2 * m_lineHeight + MARGIN));
        else if (view == VIEW_SMALL_ICONS)
            alongRow((object.labelRect.w + SMALL_ICON + 2 + SMALL_CELL - 1) / SMALL_CELL * SMALL_CELL, SMALL_CELL, line);
        else if (view == VIEW_TINY_ICONS)
            alongRow(TINY_CELL, TINY_CELL, TINY_CELL);
        else
            y += line;
        // A list fills columns from the top. Each column is as wide as the widest label, so a long
        // name can't reach into the next one.
        if (view == VIEW_LIST && y + SMALL_ICON + 2 > areaHeight)
            x += widest + SMALL_ICON + 2, y = top;
    }
}

void cIconView::Arrange(const T_FINDER_FOLDER& folder, int32_t areaWidth, int32_t areaHeight)
{
    int16_t wrapWidth = 64, unused = 64;
    AdjustSizeFromFont(&wrapWidth, &unused, _IntBase.prefs.gadgetFont);
    // These four fields come before the two steps below, which read them.
    m_look       = folder.look;
    m_iconSize   = m_look.view == VIEW_LARGE_ICONS ? LARGE_ICON : SMALL_ICON;
    m_lineHeight = GetFontHeight(_IntBase.prefs.gadgetFont);
    m_labelWidth = m_look.view == VIEW_DETAILS ? std::max(m_look.columns[0] - 2 * SMALL_ICON, 4) : wrapWidth;
    for (T_FINDER_OBJECT& object : objects)
        MeasureLabel(&object);
    // Gives all objects a place first; those without a stored one keep it.
    PlaceOnGrid(areaWidth, areaHeight);

    // inView is indexed by the view and read only when this holds, as otherwise stored is the end
    // of the map.
    const bool byHand = m_look.view <= VIEW_SMALL_ICONS && !(m_look.display & SHOW_ARRANGED) && !folder.positions.empty();
    width = height = 0;
    for (T_FINDER_OBJECT& object : objects)
    {
        const auto stored = byHand ? folder.positions.find({object.name, object.kind}) : folder.positions.end();
        if (stored != folder.positions.end() && stored->second.inView[m_look.view].x != T_FINDER_POSITION::NONE)
            MoveObjectTo(&object, stored->second.inView[m_look.view].x, stored->second.inView[m_look.view].y);
        for (const T_VIEW_RECT& rect : {object.iconRect, object.labelRect})
        {
            width  = std::max(width, rect.x + rect.w);
            height = std::max(height, rect.y + rect.h);
        }
    }
}

void cIconView::ScrollTo(const T_FINDER_OBJECT& object, int32_t areaWidth, int32_t areaHeight)
{
    constexpr int32_t AROUND = 4;

    // The icon comes last, so it wins where the area can't show both.
    for (const T_VIEW_RECT& rect : {object.labelRect, object.iconRect})
    {
        // Moves no further than needed, and the left edge wins over the right one. For x 300 and w
        // 32 in an area of 200, scrolling from 0 gives 300 + 32 + 4 - 200 = 136.
        scrollX = std::max(std::min(std::max(scrollX, rect.x + rect.w + AROUND - areaWidth), rect.x - AROUND), 0);
        scrollY = std::max(std::min(std::max(scrollY, rect.y + rect.h + AROUND - areaHeight), rect.y - AROUND), 0);
    }
}

// --- Finding

T_FINDER_OBJECT* cIconView::ObjectAt(int32_t x, int32_t y, bool markedToo)
{
    // The first hit in the order of the list wins. The pointer holds until the list is changed.
    const auto hit = std::ranges::find_if(objects, [&](const T_FINDER_OBJECT& object)
                                          { return (markedToo || !object.marked) && object.Touches({x, y, 1, 1}); });
    return hit == objects.end() ? nullptr : &*hit;
}

size_t cIconView::Neighbour(int32_t dx, int32_t dy) const
{
    constexpr int64_t COST_OF_ASIDE = 16;

    size_t  best  = current;
    int64_t least = INT64_MAX;
    for (size_t i = 0; i < objects.size(); ++i)
    {
        const int64_t x = objects[i].iconRect.x - objects[current].iconRect.x, y = objects[i].iconRect.y - objects[current].iconRect.y;
        // Being aside costs 16 times as much as distance ahead. To the right, an object at (72, 0)
        // costs 72 and beats one at (40, 10) with 40 + 160 = 200. The sum in abs() is the sideways
        // distance for steps along one axis.
        const int64_t ahead = x * dx + y * dy, cost = ahead + COST_OF_ASIDE * std::abs(x * dy + y * dx);
        // Leaves out the current object itself, whose distance is 0; of equal costs the earlier
        // one stays.
        if (ahead > 0 && cost < least)
            least = cost, best = i;
    }
    return best;
}

size_t cIconView::FindByPrefix(const std::string& prefix, size_t from) const
{
    // Begins with from itself, which may lie past the end. An empty list never reaches the
    // division.
    for (size_t step = 0; step < objects.size(); ++step)
    {
        const size_t i = (from + step) % objects.size();
        if (CompareNoCase(objects[i].label.substr(0, prefix.size()).c_str(), prefix.c_str()) == 0)
            return i;
    }
    return objects.size();
}

// --- Marks

void cIconView::MarkAll(bool marked)
{
    for (T_FINDER_OBJECT& object : objects)
        object.marked = marked;
}

size_t cIconView::CountMarked() const
{
    return static_cast<size_t>(std::ranges::count(objects, true, &T_FINDER_OBJECT::marked));
}
