// Buffered 2D and 3D primitives. Nothing reaches the device before FlushDrawBuffers, which draws in this order:
// opaque shapes, textures and text, then translucent shapes, then rasters.
// Positions are in pixels, colours packed (0xAARRGGBB). Lines leave out their last pixel.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct T_PROGRAM_RESOURCE;

// --- Shapes
void DrawRectangle(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour);
void DrawLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t colour);
void DrawThickLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, float width, uint32_t colour);
void DrawTriangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2, uint32_t colour);
void DrawShadedTriangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                        uint32_t colour0, uint32_t colour1, uint32_t colour2);
void DrawGradientRectangle(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t topLeft, uint32_t topRight,
                           uint32_t bottomLeft, uint32_t bottomRight, bool otherDiagonal);
void DrawBevelRectangle(int32_t x, int32_t y, int32_t w, int32_t h, int32_t bevelWidth, int32_t bevelHeight,
                        uint32_t faceColour, uint32_t edgeColour);
void DrawCircle(int32_t x, int32_t y, float radius, uint32_t colour, uint32_t segments);
void DrawTwoToneCircle(int32_t x, int32_t y, float radius, uint32_t colour1, uint32_t colour2, uint32_t segments);
void DrawFilledCircle(int32_t x, int32_t y, float radius, uint32_t colour, uint32_t quality);  // 8 * quality edges

// --- Frames
enum T_BORDER_SIDES : uint32_t
{
    BORDER_TOP    = 1,
    BORDER_LEFT   = 2,
    BORDER_RIGHT  = 4,
    BORDER_BOTTOM = 8,
};
void DrawOutLineBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour);
void DrawDottedBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, uint32_t phase);       // phase 0 to 4 marches
void DrawWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade);       // raised
void DrawWorkBorderSides(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade, uint32_t sides);
void DrawInverseWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade);    // sunken
void DrawFlatWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade);

// --- World space, not clipped; drawn by Flush3DPrimitives
void Draw3DLine(const fvector* from, const fvector* to, uint32_t colour);
void Draw3DTriangle(const fvector* a, const fvector* b, const fvector* c, uint32_t colour);

// --- The buffers
void InitDrawBuffers();
void KillDrawBuffers();
void FlushDrawBuffers(const T_PROGRAM_RESOURCE* vertexProgram, const T_PROGRAM_RESOURCE* fragmentProgram, bool fullViewport);
void Flush3DPrimitives();
