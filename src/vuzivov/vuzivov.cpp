/*
 * Calls InitFixedAngles and starts ClipVertexSize at ClipVertexBytes(0).
 */
#include "vuzivov/vuzivov.h"

void InitVuzivov()
{
    InitFixedAngles();
    ClipVertexSize = ClipVertexBytes(0);
}
