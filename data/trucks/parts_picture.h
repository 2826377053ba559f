// One picture for the small parts of all trucks: grilles, lamps, tread plates. The mesh builders map to it, a painter fills it.
#pragma once

#include "model_mesh.h"
#include "painting.h"

enum class PART
{
    GRILLE,
    HEADLAMP,
    TAIL_LAMP,
    TREAD_PLATE,                // metal to stand on
    LOUVRES,
    CHEVRONS,                   // seen from behind
    AMBER, RED,                 // plain glass and paint
    FAN, NOZZLE, FLAME_HOLDER,  // of a jet: once round it from left to right, its front or middle below
};

// Fits the mesh's whole picture to the part.
T_MODEL_MESH ShowPart(T_MODEL_MESH mesh, PART part);

cPainting PaintParts();

// The lamps beside the steering wheel, from the left: water too hot, damage, ABS, ASR, ESP.
constexpr int DASHBOARD_LAMPS = 5;
T_MODEL_MESH  ShowLamp(T_MODEL_MESH mesh, int lamp, bool isLit);
cPainting     PaintLamps();

cPainting PaintNumberPlate();       // without a text: the game adds the driver's
