/*
 * Builds upright walls and roofs from single rectangles, and makes the matrices that stand objects
 * beside the road or on it.
 */
#include "panels.h"

#include "vuzivov/matrix.h"

void AddPanel(T_MODEL_MESH* mesh, uint16_t material, const fvector& corner, const fvector& right, const fvector& up, const T_PART& part)
{
    T_MODEL_MESH panel;
    // From the lower left corner round to the upper left; v grows downwards, so the lower edge
    // takes v1.
    panel.vertices = {{corner, part.u0, part.v1}, {corner + right, part.u1, part.v1}, {corner + right + up, part.u1, part.v0},
                      {corner + up, part.u0, part.v0}};
    panel.AddQuad(0, 1, 2, 3);
    mesh->Add(panel, material);
}

// Each wall starts at its lower left corner as seen from outside, so all panels face outwards. The
// front is the side at low.y.
void AddHouse(T_MODEL_MESH* mesh, uint16_t material, const fvector& low, const fvector& high, float picture, bool hasFront)
{
    const fvector size = high - low, up = {0, 0, size.z};
    // A wall of 20 m with a picture of 8 m gets u1 = 2.5.
    const T_PART  length = {0, 0, size.x / picture, size.z / picture}, depth = {0, 0, size.y / picture, size.z / picture};
    if (hasFront)
        AddPanel(mesh, material, low, {size.x, 0, 0}, up, length);
    AddPanel(mesh, material, {high.x, high.y, low.z}, {-size.x, 0, 0}, up, length);
    AddPanel(mesh, material, {high.x, low.y, low.z}, {0, size.y, 0}, up, depth);
    AddPanel(mesh, material, {low.x, high.y, low.z}, {0, -size.y, 0}, up, depth);
    AddPanel(mesh, material, {low.x, low.y, high.z}, {size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.x / picture, size.y / picture});
}

FMATRIX PlaceBeside(const cRoad& road, float distance, float side, float aside)
{
    const T_ROAD_POINT point = road.At(distance);
    FMATRIX            place = *GetIdentityMatrix();
    // side is 1 for left or -1 for right. Both axes turn with it, which keeps this a rotation and
    // not a mirror image.
    AxisOf(place, 0) = point.ahead * side;
    AxisOf(place, 1) = point.left * side;
    PositionOf(place) = road.Beside(distance, side * aside);
    return place;
}

FMATRIX TruckPlacement(const T_ROAD_POINT& point, const fvector& position)
{
    FMATRIX placement = *GetIdentityMatrix();
    AxisOf(placement, 0) = point.left;
    AxisOf(placement, 1) = point.ahead * -1;
    PositionOf(placement) = position;
    return placement;
}
