// Lists of rectangles (tables of T_RPOS): what windows see of each other.
#pragma once

#include <cstdint>

#include "exec/core/table.h"
#include "exec/core/types.h"

struct T_RASTER;
struct T_TEXTURE;

bool    PointBoxColl(const T_RPOS* area, int32_t x, int32_t y);
bool    RectanglesOverlap(const T_RPOS* a, const T_RPOS* b);
T_RPOS* FindRectangleAtPoint(const T_TABLE* regions, int32_t x, int32_t y);

// Zones of a window frame: 1 top, 2 bottom, 3 left, 4 right, 5 top-left, 6 top-right, 7 bottom-right, 8 bottom-left.
enum T_BORDER_ZONE : uint16_t
{
    ZONE_NONE, ZONE_TOP, ZONE_BOTTOM, ZONE_LEFT, ZONE_RIGHT,
    ZONE_TOP_LEFT, ZONE_TOP_RIGHT, ZONE_BOTTOM_RIGHT, ZONE_BOTTOM_LEFT,
};
uint16_t BorderZoneAtPoint(const T_RPOS* frame, int32_t x, int32_t y, int32_t band);

bool IntersectRectangles(const T_RPOS* a, const T_RPOS* b, T_RPOS* out);       // false when nothing is left
void ClipRectangleToScreen(T_RPOS* area);

void AddRegion(T_TABLE* regions, const T_RPOS* area);
void SubtractRectangle(const T_RPOS* area, const T_RPOS* hole, T_TABLE* pieces);        // adds up to four pieces
void SubtractFromRegions(T_TABLE* regions, const T_RPOS* hole);
void IntersectRegions(const T_TABLE* regions, const T_RPOS* area, T_TABLE* pieces);     // replaces the pieces
bool RectangleMeetsRegions(const T_RPOS* area, const T_TABLE* regions);
void FillRegions(const T_TABLE* regions, uint32_t colour);
void DrawTextureRegions(const T_TABLE* regions, T_TEXTURE* texture, const T_RPOS* destination);
void DisplayRasterRegions(const T_TABLE* regions, const T_RASTER* raster, int32_t x, int32_t y);
