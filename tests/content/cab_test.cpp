// The shell of a truck's cab, as its builder makes it from a description.
#include <gtest/gtest.h>

#include <cmath>

#include "cab.h"

// An outline is most often drawn with an edge where the windows begin or end.
TEST(Cab, WindowsMayReachToAnEdge)
{
    T_TRUCK truck;
    for (const float height : {0.3f, truck.sill, truck.lintel, 2.8f})
        truck.edges.push_back({.height = height, .front = -3, .half = 1.2f, .corner = 0.25f, .sharp = 1});
    T_TRUCK_MATERIALS materials = {};
    materials.glass = 1;
    cBodyMesh body(materials.body);
    cCab(truck).AddShell(&body, materials);

    float glass = 0;
    for (const T_MODEL_FACE& face : body.mesh.faces)
        for (const uint32_t corner : face.corners)
        {
            const fvector& place = body.mesh.vertices[corner].position;
            ASSERT_TRUE(std::isfinite(place.x + place.y + place.z));
            if (face.material == materials.glass)
                glass = std::max(glass, place.z);
        }
    EXPECT_FLOAT_EQ(glass, truck.lintel);
}
