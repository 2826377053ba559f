// The debug display of objects, by the world's debug flags: forces, shapes, their bounds and gathered triangles, axes.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

class cGeom;
class cObject;

// Called while the object is displayed. Colours are 0xAARRGGBB.
void DrawObjectDebug(const cObject* object, uint32_t arrowColour);

void DrawShapeDebug(const FMATRIX* matrix, const cGeom* shape);
void DrawShapeBounds(const cGeom* shape);
