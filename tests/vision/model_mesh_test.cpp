// The bodies that the scenes of the installation are built from.
#include "scene_file_context.h"

// Checks the bodies by their volume, a placement by where it takes a point, and the writer of
// scenes by what it turns down. The volume comes from the faces alone, so it reveals holes and
// faces that look inwards without a list of expected triangles. Each refusal is tested on a fresh
// model that is first shown to be good.
class cModelMesh : public cSceneFileTest
{
protected:
    // Of a closed body, from its faces alone: wrong when one of them is missing or turned round.
    static float VolumeOf(const T_MODEL_MESH& mesh)
    {
        float volume = 0;
        for (const T_MODEL_FACE& face : mesh.faces)
        {
            // Each face spans a tetrahedron with the origin, whose signed volume is a sixth of
            // this triple product. What lies outside the body cancels out when the faces are
            // closed and all look outwards.
            const fvector side = FCrossProduct(mesh.vertices[face.corners[0]].position, mesh.vertices[face.corners[1]].position);
            volume += FDotProduct(side, mesh.vertices[face.corners[2]].position) / 6;
        }
        return volume;
    }
};

TEST_F(cModelMesh, BodiesAreClosedAndSeenFromOutside)
{
    constexpr float pi = 3.14159265f;
    // The first and last row shrink to a point and so close the ends. Between them stands a
    // triangle of area 2 * 2 / 2 = 2 with a height of 3: volume 6.
    const std::vector<T_MODEL_ROW> prism = {{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}}, {{-1, -1, 0}, {1, -1, 0}, {0, 1, 0}},
                                            {{-1, -1, 3}, {1, -1, 3}, {0, 1, 3}},
                                            {{0, 0, 3}, {0, 0, 3}, {0, 0, 3}}};
    struct T_CASE { const char* name; T_MODEL_MESH mesh; float volume; };
    // The box takes half sizes: 2 * 4 * 6 = 48. The round bodies have flat sides and fall a little
    // short of the exact volume, the 64-sided cylinder by about 0.16 percent, which the half
    // percent below allows for.
    for (const T_CASE& each : {T_CASE{"box", MakeBox({1, 2, 3}), 48}, {"cylinder", MakeCylinder(2, 5, 64), 20 * pi},
                               {"odd cylinder", MakeCylinder(2, 5, 63), 20 * pi},
                               {"ball", MakeBall(3, 64), 36 * pi}, {"loft", MakeLoft(prism, {}, true), 6}})
        EXPECT_NEAR(VolumeOf(each.mesh), each.volume, each.volume * 0.005f) << each.name;
}

TEST_F(cModelMesh, PlacementsTurnAgainstTheClock)
{
    fvector point = {1, 0, 0};
    // The turn comes before the shift: (1, 0, 0) goes to (0, 1, 0) and then to (10, 1, 0). The
    // other way round it would end at (0, 11, 0).
    const FMATRIX placement = At({10, 0, 0}, 0, 0, 90);
    ApplyFMatrixFV(&placement, &point, &point);
    EXPECT_THAT(point, LiesAt(fvector{10, 1, 0}, 1e-5f));
}

TEST_F(cModelMesh, ScenesThatTheEngineCouldNotLoadAreRefused)
{
    // The model must be accepted before it is spoilt, or a refusal could have another cause. A
    // refused scene must not leave a file behind either.
    const auto isRefused = [this](const std::function<void()>& spoil)
    {
        m_model = {};
        m_model.materials = {{.name = "Plain"}};
        AddBox("Box", {0, 0, 0});
        const bool isGood = WriteScene(PathOf("Good.vsf").c_str(), m_model);
        spoil();
        return isGood && !WriteScene(PathOf("Bad.vsf").c_str(), m_model) && !std::filesystem::exists(m_folder / "Bad.vsf");
    };
    EXPECT_TRUE(isRefused([&] { AddBox("Box", {5, 0, 0}); }));
    // No object is called Bux, so the lid has no parent to hang on.
    EXPECT_TRUE(isRefused([&] { AddBox("Lid", {5, 0, 0}, {1, 1, 1}, "Bux"); }));
    EXPECT_TRUE(isRefused([&] { m_model.objects[0].mesh.faces[0].material = 7; }));
    EXPECT_TRUE(isRefused([&]
    {
        // 300 * 300 squares have 301 * 301 = 90601 corners, more than the 16-bit counts of the
        // file can hold.
        m_model.objects[0].mesh.Add(MakeGround({.x0 = 0, .y0 = 0, .x1 = 300, .y1 = 300, .quad = 1, .metres = 1}), 0);
    }));
    EXPECT_TRUE(isRefused([&]
    {
        m_model.objects[0].mesh = MakeBall(1, 24);
        m_model.objects[0].properties = "[COLLISION]\nTYPE=MESH\n";
    }));
}
