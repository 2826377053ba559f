/*
 * Does half-open rectangle arithmetic on T_RPOS values and on tables of them, and draws through
 * such tables. Tests and intersections work on single rectangles, while the table functions loop
 * over them and append their results with AddRegion. Subtraction splits what a hole leaves into
 * pieces that don't overlap each other, so a table can hold the uncovered part of an area. The
 * Fill, Draw and Display functions then issue one drawing call per region.
 */
#include "intuition/window/regions.h"

#include <algorithm>

#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/raster.h"
#include "picasso/texture/texture.h"

constexpr uint32_t REGION_GROW = 32;

// The right and bottom edges are outside: x = 10 with w = 5 covers 10 to 14. A width or height of
// zero or less contains no point.
bool PointBoxColl(const T_RPOS* area, int32_t x, int32_t y)
{
    return x >= area->x && x < area->x + area->w && y >= area->y && y < area->y + area->h;
}

bool RectanglesOverlap(const T_RPOS* a, const T_RPOS* b)
{
    // Rectangles that merely touch don't overlap: with 0 to 10 and 10 to 20, 10 < 10 fails. The
    // size tests are needed because a zero-width rectangle at 5 would pass the edge tests against
    // 0 to 10.
    return a->x < b->x + b->w && b->x < a->x + a->w && a->y < b->y + b->h && b->y < a->y + a->h
        && a->w > 0 && a->h > 0 && b->w > 0 && b->h > 0;
}

// The first match in table order wins. The result points into the table itself, so don't keep it
// while regions are being added.
T_RPOS* FindRectangleAtPoint(const T_TABLE* regions, int32_t x, int32_t y)
{
    for (T_RPOS& area : EntriesOf<T_RPOS>(*regions))
        if (PointBoxColl(&area, x, y))
            return &area;
    return nullptr;
}

// x1 and y1 are exclusive. Results are narrowed to 16 bits, so corners and sizes must fit.
static T_RPOS FromCorners(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    return {static_cast<int16_t>(x0), static_cast<int16_t>(y0), static_cast<int16_t>(x1 - x0), static_cast<int16_t>(y1 - y0)};
}

uint16_t BorderZoneAtPoint(const T_RPOS* frame, int32_t x, int32_t y, int32_t band)
{
    constexpr int32_t CORNER = 8;

    const int32_t x0     = frame->x;
    const int32_t y0     = frame->y;
    const int32_t x1     = x0 + frame->w;
    const int32_t y1     = y0 + frame->h;
    const bool    left   = x < x0 + CORNER;
    const bool    right  = x > x1 - CORNER;
    const bool    top    = y < y0 + CORNER;
    const bool    bottom = y > y1 - CORNER;

    struct T_BAND
    {
        T_RPOS   area;
        bool     firstCorner, secondCorner;
        uint16_t zones[3];      // first corner, second corner, between
    };
    // The first strip that contains the point decides, and its corner flags then pick the zone.
    // With a frame at x 100, w 200 and a band of 4, the left strip is columns 100 to 103 and the
    // right one 297 to 300, one past the frame's last column. Corners reach 8 pixels along a side
    // whatever the band is.
    const T_BAND bands[] = {
        {FromCorners(x0, y0, x1, y0 + band), left, right, {ZONE_TOP_LEFT, ZONE_TOP_RIGHT, ZONE_TOP}},
        {FromCorners(x0, y1 - band + 1, x1, y1 + 1), left, right, {ZONE_BOTTOM_LEFT, ZONE_BOTTOM_RIGHT, ZONE_BOTTOM}},
        {FromCorners(x0, y0, x0 + band, y1), top, bottom, {ZONE_TOP_LEFT, ZONE_BOTTOM_LEFT, ZONE_LEFT}},
        {FromCorners(x1 - band + 1, y0, x1 + 1, y1), top, bottom, {ZONE_TOP_RIGHT, ZONE_BOTTOM_RIGHT, ZONE_RIGHT}},
    };
    for (const T_BAND& side : bands)
        if (PointBoxColl(&side.area, x, y))
            return side.zones[side.firstCorner ? 0 : side.secondCorner ? 1 : 2];
    return ZONE_NONE;
}

bool IntersectRectangles(const T_RPOS* a, const T_RPOS* b, T_RPOS* out)
{
    // The edges are computed before out is written, so out may be one of the inputs, as in
    // ClipRectangleToScreen.
    const int32_t x0 = std::max(a->x, b->x);
    const int32_t y0 = std::max(a->y, b->y);
    const int32_t x1 = std::min(a->x + a->w, b->x + b->w);
    const int32_t y1 = std::min(a->y + a->h, b->y + b->h);
    *out = FromCorners(x0, y0, std::max(x0, x1), std::max(y0, y1));
    return out->w > 0 && out->h > 0;
}

void ClipRectangleToScreen(T_RPOS* area)
{
    const T_RPOS screen = FromCorners(ScreenMinX, ScreenMinY, ScreenMaxX, ScreenMaxY);
    IntersectRectangles(area, &screen, area);
}

void AddRegion(T_TABLE* regions, const T_RPOS* area)
{
    AddTableEntryResize(regions, area, REGION_GROW);
}

static void AddPiece(T_TABLE* pieces, int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    // Drops empty and inverted pieces, so SubtractRectangle needn't check which sides of the hole
    // lie inside the area.
    if (x0 >= x1 || y0 >= y1)
        return;
    const T_RPOS piece = FromCorners(x0, y0, x1, y1);
    AddRegion(pieces, &piece);
}

void SubtractRectangle(const T_RPOS* area, const T_RPOS* hole, T_TABLE* pieces)
{
    if (!RectanglesOverlap(area, hole))
    {
        AddRegion(pieces, area);
        return;
    }
    // For an area of 100 by 100 at 0, 0 and a hole of 20 by 10 at 30, 40, the pieces are rows 0 to
    // 39 and 50 to 99 in full width, then columns 0 to 29 and 50 to 99 of rows 40 to 49.
    const int32_t right  = area->x + area->w;
    const int32_t bottom = area->y + area->h;
    const int32_t top0   = std::max(area->y, hole->y);
    const int32_t top1   = std::min(bottom, hole->y + hole->h);

    // Above and below take the whole width; left and right only the rows of the hole.
    AddPiece(pieces, area->x, area->y, right, hole->y);
    AddPiece(pieces, area->x, hole->y + hole->h, right, bottom);
    AddPiece(pieces, area->x, top0, hole->x, top1);
    AddPiece(pieces, hole->x + hole->w, top0, right, top1);
}

void SubtractFromRegions(T_TABLE* regions, const T_RPOS* hole)
{
    // Pieces of those already looked at go behind the others and are moved to the front at the end.
    const uint32_t count = regions->count;
    bool           hit   = false;
    for (uint32_t i = 0; i < count; ++i)
        hit = hit || RectanglesOverlap(&EntriesOf<T_RPOS>(*regions)[i], hole);
    if (!hit)
        return;

    for (uint32_t i = 0; i < count; ++i)
    {
        // A copy, because SubtractRectangle appends to the same table and may make it grow. A
        // region that misses the hole is appended unchanged.
        const T_RPOS area = EntriesOf<T_RPOS>(*regions)[i];
        SubtractRectangle(&area, hole, regions);
    }
    T_RPOS* entries = EntriesOf<T_RPOS>(*regions).first;
    // With 2 old regions and 3 appended pieces, entries 2 to 4 move to 0 to 2 and the count
    // becomes 3. The next pointer must follow the count, or later additions would land in the
    // wrong place.
    std::copy(entries + count, entries + regions->count, entries);
    regions->count -= count;
    regions->next = regions->data + size_t{regions->count} * regions->entrySize;
}

void IntersectRegions(const T_TABLE* regions, const T_RPOS* area, T_TABLE* pieces)
{
    // Emptied before regions is read, so the two must be different tables.
    EmptyTable(pieces);
    for (const T_RPOS& region : EntriesOf<T_RPOS>(*regions))
    {
        T_RPOS piece;
        if (IntersectRectangles(&region, area, &piece))
            AddRegion(pieces, &piece);
    }
}

bool RectangleMeetsRegions(const T_RPOS* area, const T_TABLE* regions)
{
    for (const T_RPOS& region : EntriesOf<T_RPOS>(*regions))
        if (RectanglesOverlap(area, &region))
            return true;
    return false;
}

void FillRegions(const T_TABLE* regions, uint32_t colour)
{
    for (const T_RPOS& region : EntriesOf<T_RPOS>(*regions))
        DrawRectangle(region.x, region.y, region.w, region.h, colour);
}

void DrawTextureRegions(const T_TABLE* regions, T_TEXTURE* texture, const T_RPOS* destination)
{
    for (const T_RPOS& region : EntriesOf<T_RPOS>(*regions))
        DrawTextureUV(texture, destination->x, destination->y, destination->w, destination->h,
                      region.x, region.y, region.w, region.h, 1.0f, 1.0f);
}

void DisplayRasterRegions(const T_TABLE* regions, const T_RASTER* raster, int32_t x, int32_t y)
{
    for (const T_RPOS& region : EntriesOf<T_RPOS>(*regions))
        WriteRasterClip(raster, x, y, &region);
}
