// Lines and triangles that reach behind the viewer, as the card gets them.
#include "picasso_context.h"

#include <bit>
#include <cstring>

#include "vuzivov/matrix.h"

namespace
{
// Sends lines, triangles and primitive lists through the clippers on the Null backend and checks
// the vertices that reach the device. The fixture sets up the projection and clip state that the
// clippers share. Project turns scene points into clip vertices, and Sent runs a draw call while
// the device records, then unpacks the recorded bytes into this struct. Its fields must therefore
// keep the byte layout the device receives.
struct T_SENT_VERTEX
{
    // Ten fields of four bytes make 40 bytes a vertex, so a recorded call of 120 bytes holds
    // three.
    float    x, y, z, rhw;
    uint32_t colour, specular;
    float    uv[4];
};

class cNearClipTest : public cPicassoTest
{
protected:
    cNearClipTest() : cPicassoTest(DisplayBackend::Null)
    {
        // The near distance has to be set before the projection is built from it, and the tests
        // work out their expected cuts from the same variable.
        near_z = 0.5f;
        gtecam_scalex = SCREEN_WIDTH / 2;
        gtecam_scaley = SCREEN_HEIGHT / 2;
        SetGeomOffset(SCREEN_WIDTH / 2, SCREEN_HEIGHT / 2);
        MakePerspectiveProjection(&proj_mat, 1.0f, 4.0f / 3.0f, near_z, 100.0f);
        // The projection alone is the total matrix, with no camera or object transform, so the
        // tests give their points directly in the viewer's space.
        total_mat = proj_mat;
        SetClipVertexFormat(CLIP_COLOUR);
        SetClipPlanes(2);
        ClipPlaneMask = CLIP_SIDES;
    }

    // A point of the scene as the clippers take it: on the screen, or as the viewer sees it when it lies behind.
    static T_CLIP_VERTEX Project(fvector point, uint8_t grey = 0)
    {
        // The transform fills in the view position, the screen position and rhw, and the return
        // below picks from them.
        T_VERTICE vertex = {};
        vertex.position = point;
        VRotTransPers(&vertex);
        // A point with negative depth has no useful screen position, so it keeps view x and y. A
        // point between the viewer and the near plane, such as z = 0.2, still gets screen
        // coordinates.
        const bool behind = vertex.view.z < 0.0f;
        return {behind ? vertex.view.x : vertex.screenX, behind ? vertex.view.y : vertex.screenY, vertex.view.z, vertex.rhw,
                {grey, grey, grey, 255}};
    }

    // Gathers the vertices of the DrawMemory calls that draw causes, in order, and passes over
    // other device calls.
    template <class Function>
    static std::vector<T_SENT_VERTEX> Sent(Function draw)
    {
        std::vector<T_DEVICE_CALL> calls;
        Device().Record(&calls);
        draw();
        // Recording must stop before the local list is read and goes out of scope, since the
        // device was given its address.
        Device().Record(nullptr);

        std::vector<T_SENT_VERTEX> vertices;
        for (const T_DEVICE_CALL& call : calls)
        {
            if (call.call != DeviceCall::DrawMemory)
                continue;
            // Makes room first, then copies into the new tail. With 3 vertices stored and 120
            // bytes arriving, the size becomes 6 and the copy begins at index 3.
            vertices.resize(vertices.size() + call.vertices.size() / sizeof(T_SENT_VERTEX));
            memcpy(&vertices.back() + 1 - call.vertices.size() / sizeof(T_SENT_VERTEX), call.vertices.data(), call.vertices.size());
        }
        return vertices;
    }
};

TEST_F(cNearClipTest, LinesEndWhereTheyPassTheNearPlane)
{
    const fvector front = {0.1f, 0.1f, 2.0f};
    // The first end lies in front of the viewer but nearer than 0.5, the second behind the viewer,
    // so both forms that Project returns are covered. The shares are 1.5 / 1.8 = 0.833 and 1.5 / 5
    // = 0.3.
    for (const fvector& back : {fvector{-0.1f, 0.05f, 0.2f}, fvector{-0.1f, 0.05f, -3.0f}})
    {
        // The point of the line at the near distance, projected by itself.
        const float         share = (near_z - front.z) / (back.z - front.z);
        // Stopping at 0.9999 of the way keeps the expected point just beyond the near plane.
        const T_CLIP_VERTEX expected = Project(front + (back - front) * (share * 0.9999f));
        const T_CLIP_VERTEX a = Project(front, 200), b = Project(back, 100);
        // Both orders must give the same result: the visible end is sent first and the cut end
        // second.
        for (const auto& [from, to] : {std::pair{&a, &b}, std::pair{&b, &a}})
        {
            const auto sent = Sent([from = from, to = to] { zzDrawLineWithZClip(from, to); });
            ASSERT_EQ(sent.size(), 2u);
            EXPECT_NEAR(sent[0].x, a.x, 0.01);
            EXPECT_NEAR(sent[1].x, expected.x, 0.1);
            EXPECT_NEAR(sent[1].y, expected.y, 0.1);
            // Colour is blended by the same share: at 0.3 the grey is 200 - 30 = 170.
            EXPECT_NEAR(int(sent[1].colour & 0xFF), 200 - 100 * share, 1);
        }
    }
    // Both ends are nearer than 0.5, so nothing may be sent.
    const T_CLIP_VERTEX behind = Project({0, 0, -1}), nearer = Project({0, 0, 0.1f});
    EXPECT_TRUE(Sent([&] { zzDrawLineWithZClip(&behind, &nearer); }).empty());
}

// One corner behind leaves two triangles, two leave one, three leave none.
TEST_F(cNearClipTest, TrianglesAreSplitByWhatLiesBehind)
{
    const fvector front[3] = {{0.2f, 0, 3}, {-0.2f, 0.2f, 3}, {0, -0.2f, 3}};
    // Each bit puts one corner behind: 5 is binary 101 and moves corners 0 and 2 to z = -1.
    for (uint32_t behind = 0; behind < 8; ++behind)
    {
        T_CLIP_VERTEX corners[3];
        for (int i = 0; i < 3; ++i)
            corners[i] = Project(behind >> i & 1 ? fvector{front[i].x, front[i].y, -1} : front[i]);
        // Indexed by the number of corners behind. For mask 5 that is 2, so one triangle or at
        // least 3 vertices. It is a lower bound because cutting at the screen's sides can add
        // corners.
        const size_t triangles[] = {1, 2, 1, 0};
        const auto   sent = Sent([&] { DrawTriangleWithZClip(&corners[0], &corners[1], &corners[2]); });
        if (triangles[std::popcount(behind)] == 0)
            EXPECT_TRUE(sent.empty());
        else
            EXPECT_GE(sent.size(), 3 * triangles[std::popcount(behind)]) << "corners behind: " << behind;
        for (const T_SENT_VERTEX& vertex : sent)
        {
            EXPECT_GE(vertex.x, 0);
            EXPECT_LE(vertex.x, SCREEN_WIDTH);
            EXPECT_GE(vertex.z, 0);
        }
    }
}

// On a picture that repeats, 0.05 lies next to 0.95, not at the other end.
TEST_F(cNearClipTest, WrappedTrianglesCrossTheSeam)
{
    // The sent vertices must carry texture coordinates here, so this replaces the colour format
    // chosen by the fixture.
    SetClipVertexFormat(CLIP_UV1);
    SetTextureWrap(0, 1u << 29);
    T_CLIP_VERTEX corners[3] = {};
    const float   u[3] = {0.9f, 0.95f, 0.05f};
    for (int i = 0; i < 3; ++i)
        corners[i].texture[0] = {u[i], 0.5f, {}, 1.0f};
    const auto sent = Sent([&] { DrawWrappedTriangleFlat(&corners[0], &corners[1], &corners[2]); });
    ASSERT_EQ(sent.size(), 3u);
    // 0.05 is sent as 1.05, so u runs 0.15 forward from 0.9 and not back across the picture.
    EXPECT_FLOAT_EQ(sent[2].uv[0], 1.05f);
    EXPECT_FLOAT_EQ(sent[2].uv[1], 0.5f);
    // The shift is made on a copy: the caller's corner keeps its 0.05.
    EXPECT_FLOAT_EQ(corners[2].texture[0].u, 0.05f);
    SetTextureWrap(0, 0);
}

TEST_F(cNearClipTest, ListsDrawTheirPrimitives)
{
    // The points lie at depth 1, beyond the near distance of 0.5, so near clipping doesn't disturb
    // the counts below.
    const T_CLIP_VERTEX vertices[6] = {Project({0, 0, 1}), Project({0.1f, 0, 1}), Project({0, 0.1f, 1}),
                                       Project({0.1f, 0.1f, 1}), Project({0.2f, 0, 1}), Project({0, 0.2f, 1})};
    const T_CLIP_VERTEX* pairs[2][2] = {{&vertices[0], &vertices[1]}, {&vertices[2], &vertices[3]}};
    // The expected vertices follow from the primitive: a loop of 4 has 4 lines and sends 8, a
    // strip of 4 has 3 and sends 6, a fan of 5 has 3 triangles and sends 9, and wire over 6 draws
    // three edges for each of two triangles and sends 12. With pointers, lines go out in pairs and
    // a fan sends nothing.
    const struct { uint32_t entry, count, sent; const void* data; uint32_t stride; } cases[] = {
        {LIST_POINTS, 4, 4, vertices, sizeof(T_CLIP_VERTEX)},
        {LIST_LINE_LOOP, 4, 8, vertices, sizeof(T_CLIP_VERTEX)},
        {LIST_LINES, 4, 6, vertices, sizeof(T_CLIP_VERTEX)},
        {LIST_FAN, 5, 9, vertices, sizeof(T_CLIP_VERTEX)},
        {LIST_TRIANGLES, 6, 6, vertices, sizeof(T_CLIP_VERTEX)},
        {LIST_WIRE, 6, 12, vertices, sizeof(T_CLIP_VERTEX)},
        {uint32_t{LIST_OF_VERTICES_CLIPPED} + LIST_TRIANGLES, 6, 6, vertices, sizeof(T_CLIP_VERTEX)},
        {uint32_t{LIST_OF_POINTERS} + LIST_LINES, 4, 4, pairs, sizeof(pairs[0])},
        {uint32_t{LIST_OF_POINTERS} + LIST_FAN, 4, 0, pairs, sizeof(pairs[0])},
    };
    for (const auto& entry : cases)
        EXPECT_EQ(Sent([&] { DrawPrimitiveList(entry.entry, entry.count, entry.data, entry.stride); }).size(), entry.sent) << entry.entry;
}
}
