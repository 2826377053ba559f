// The mesh of a truck's body. Faces in the skin's material find their place on the livery by the way they look.
#pragma once

#include <vector>

#include "model_mesh.h"

class cBodyMesh
{
public:
    explicit cBodyMesh(uint16_t skin) : m_skin(skin) {}

    // Three or four corners, counter-clockwise seen from outside.
    void AddPanel(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing);
    void AddPart(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement);

    // With the mirror image on the other side of the truck.
    void AddPanelPair(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing);
    void AddPartPair(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement);

    T_MODEL_MESH mesh;

private:
    uint16_t m_skin;
};

fvector MirrorPoint(const fvector& point);      // on the other side
