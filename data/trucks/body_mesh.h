// The mesh of a truck's body. Faces in the skin's material find their place on the livery by the way they look, unless a zone is named.
#pragma once

#include <optional>
#include <vector>

#include "livery_map.h"
#include "model_mesh.h"

constexpr uint8_t CAB_SURFACES = 6;             // smoothing groups 0 to 5 are those of the cab's shell

class cBodyMesh
{
public:
    explicit cBodyMesh(uint16_t skin) : m_skin(skin) {}

    // Three or four corners, counter-clockwise seen from outside.
    void AddPanel(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing, std::optional<LIVERY> zone = {});
    void AddPart(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement = *GetIdentityMatrix());

    // With the mirror image on the other side of the truck.
    void AddPanelPair(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing, std::optional<LIVERY> zone = {});
    void AddPartPair(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement = *GetIdentityMatrix());

    // A smoothing group for a surface with edges to all that it touches. There are enough for neighbours to differ.
    uint8_t NewSurface();

    T_MODEL_MESH mesh;

private:
    uint16_t m_skin;
    uint8_t  m_surface = 0;
};

fvector MirrorPoint(const fvector& point);      // on the other side
