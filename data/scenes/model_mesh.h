// Meshes for the scenes of the installation: simple bodies in metres, put together.
//
//     T_MODEL_MESH truck;
//     truck.Add(MakeBox({1.2f, 2.8f, 0.3f}), chassis, At({0, 0, 0.9f}));
//     truck.Add(MakeCylinder(0.35f, 1.1f, 16), chrome, At({0.9f, 0, 0.8f}, 0, 90));
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "vuzivov/vector.h"

struct T_MODEL_VERTEX
{
    fvector position;
    float   u, v;               // 0, 0 is the upper left corner of the picture
};

struct T_MODEL_FACE
{
    uint32_t corners[3];        // counter-clockwise, seen from outside
    uint16_t material;          // number in the scene
    uint8_t  smoothing;         // group, 0 to 31: the faces of one group that meet at a corner look round there
};

struct T_MODEL_MESH
{
    std::vector<T_MODEL_VERTEX> vertices;
    std::vector<T_MODEL_FACE>   faces;

    void Add(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement = *GetIdentityMatrix());
    void Add(const T_MODEL_MESH& part, const FMATRIX& placement = *GetIdentityMatrix());       // with its own materials
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c, uint8_t smoothing = 0);
    void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d, uint8_t smoothing = 0);
    void MapFromAbove(float metres);                                    // the picture repeats after so many
};

// A placement: turned by so many degrees about the x axis, then y, then z, then moved.
FMATRIX At(const fvector& position, float aboutX = 0, float aboutY = 0, float aboutZ = 0);

// --- Bodies around the origin. Each side of a box and each end of a cylinder shows a whole picture.
T_MODEL_MESH MakeBox(const fvector& half);
T_MODEL_MESH MakeCylinder(float radius, float height, uint32_t sides);              // stands along z
T_MODEL_MESH MakeBall(float radius, uint32_t sides);

// Turned about the z axis. The profile runs upwards outside; where it should have an edge, a point stands twice.
// The picture goes round once, and down from the last point to the first.
struct T_PROFILE_POINT { float radius, z; };
T_MODEL_MESH MakeLathe(const std::vector<T_PROFILE_POINT>& profile, uint32_t sides);

// --- Surfaces through rows of equally many points, seen from the side where points run to the right and rows upwards.
// A row that stands twice makes an edge. Closed: the last point of each row is followed by the first.
using T_MODEL_ROW = std::vector<fvector>;
struct T_LOFT_MAPPING
{
    float across = 1;           // pictures over the width of a row
    float metres = 0;           // length of a picture along the rows; 0: one picture over all of them
};
T_MODEL_MESH MakeLoft(const std::vector<T_MODEL_ROW>& rows, const T_LOFT_MAPPING& mapping = {}, bool closed = false);

// The same with texture coordinates at every point.
T_MODEL_MESH MakeSurface(const std::vector<std::vector<T_MODEL_VERTEX>>& rows);

// A ground of quads, seen from above. The picture repeats after so many metres.
struct T_GROUND
{
    float    x0, y0, x1, y1;
    float    quad;              // side of a quad, about
    float    metres;
    std::function<float(float x, float y)> height;      // empty: 0
};
T_MODEL_MESH MakeGround(const T_GROUND& ground);

// One upright picture, or several crossed ones, for trees. Seen from both sides with a two-sided material.
T_MODEL_MESH MakeStandingPicture(float width, float height, uint32_t pictures = 1);
