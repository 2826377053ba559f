// Outlines, arrows and axes for the tools and the physics. They queue 3D lines and triangles, which the next
// Flush3DPrimitives draws. Colours are 0xAARRGGBB.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct t_object;

enum T_BOX_STYLE : uint32_t
{
    BOX_EDGES   = 0,
    BOX_CORNERS = 1,        // the first and last quarter of every edge
};

// --- Of objects
void DrawObjectBoundingBox(t_object* object, uint32_t colour, uint32_t style);
void DrawObjectSphere(const t_object* object, uint32_t colour);
void DrawObjectAxes(const t_object* object, bool atCentre);

// --- Shapes; a matrix carries the points into the world
void DrawProjectedLine(const T_VERTICE* a, const T_VERTICE* b);     // on the screen, cut at the near plane
void DrawCornerBrackets(const fvector* a, const fvector* b, uint32_t colour);
void DrawTriangleLines(const fvector* a, const fvector* b, const fvector* c, uint32_t colour);
void DrawWireSphere(const FMATRIX* matrix, const fvector* centre, float radius, uint32_t colour);
void DrawDebugCross(const fvector* point, uint32_t colour, float radius);
void DrawDebugCrossMatrix(const FMATRIX* matrix, const fvector* point, uint32_t colour, float radius);
void DrawDebugTriangleMatrix(const FMATRIX* matrix, const fvector* a, const fvector* b, const fvector* c, uint32_t colour);
void DrawDebugBox(const fvector* centre, const fvector* halfExtents, uint32_t colour, uint32_t style);
void DrawDebugBoxMatrix(const FMATRIX* matrix, const fvector* centre, const fvector* halfExtents, uint32_t colour, uint32_t style);

// Solid arrows as long as their direction.
void DrawDebugArrow(const fvector* origin, const fvector* direction, uint32_t colour, float radius, uint32_t segments);
void DrawDebugArrowMesh(const fvector* origin, const fvector* direction, const fvector* up, uint32_t colour, float radius,
                        uint32_t segments);
void DrawDebugAxes(const FMATRIX* matrix, const t_object* object, bool atCentre);      // null object: one metre long
