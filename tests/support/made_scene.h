// Scenes made by hand: objects with one mesh each, as the scene reader leaves them.
#pragma once

#include <array>
#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"

using T_FACE = std::array<uint16_t, 3>;

// Faces hold indices into the vertices. They have 16 bits, so a mesh can use 65536 vertices at
// most.
struct T_TEST_MESH
{
    std::vector<fvector> vertices;
    std::vector<T_FACE>  faces;
};

// An upright box around the origin, seen from outside.
inline T_TEST_MESH BoxMesh(const fvector& half)
{
    T_TEST_MESH mesh;
    // The bits of i choose the signs of x, y and z: vertex 5 has bits 0 and 2 and lies at +x, -y,
    // +z.
    for (int i = 0; i < 8; ++i)
        mesh.vertices.push_back({i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z});
    // Two triangles a side, in the order -z, +z, -y, +y, -x, +x. They run counterclockwise seen
    // from outside, so the cross product of their edges points outwards.
    mesh.faces = {{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6}, {0, 1, 4}, {1, 5, 4},
                  {2, 6, 3}, {3, 6, 7}, {0, 4, 2}, {2, 4, 6}, {1, 3, 5}, {3, 7, 5}};
    return mesh;
}

// A square field of ground around the origin, n quads a side, with the height as a function of the place.
template <class T_HEIGHT>
T_TEST_MESH GroundMesh(int n, float quad, T_HEIGHT height)
{
    // Gives (n + 1)² vertices and 2n² faces: n = 4 with quads of 40 makes 25 vertices from -80 to
    // 80, and 32 faces. Beyond n = 255 the indices no longer fit into 16 bits.
    T_TEST_MESH mesh;
    const float edge = -0.5f * n * quad;
    for (int row = 0; row <= n; ++row)
        for (int column = 0; column <= n; ++column)
        {
            const float x = edge + column * quad, y = edge + row * quad;
            mesh.vertices.push_back({x, y, height(x, y)});
        }
    for (int row = 0; row < n; ++row)
        for (int column = 0; column < n; ++column)
        {
            // The quad's corner at the smallest x and y; above is the same column one row on. For
            // n = 4, row 1 and column 2 they are 7 and 12. Both triangles face +z.
            const auto corner = static_cast<uint16_t>(row * (n + 1) + column);
            const auto above = static_cast<uint16_t>(corner + n + 1);
            mesh.faces.push_back({corner, static_cast<uint16_t>(corner + 1), above});
            mesh.faces.push_back({static_cast<uint16_t>(corner + 1), static_cast<uint16_t>(above + 1), above});
        }
    return mesh;
}

inline T_TEST_MESH FlatGround(int n, float quad)
{
    return GroundMesh(n, quad, [](float, float) { return 0.0f; });
}

// Owns all that its objects point to, so these are valid as long as it lives. It must stay where
// it is: the children of the root hold the address of scene.root.
class cTestScene
{
public:
    explicit cTestScene(std::string name = "Test.vsf") : m_name(std::move(name))
    {
        scene.name = m_name.c_str();
        PrepareObject(&scene.root, "SceneRoot", nullptr);
        scene.root.objectFlags = OBJ_INHERIT_V | OBJ_FROZEN;
    }

    t_object* Add(const char* name, const T_TEST_MESH& mesh, t_object* parent = nullptr)
    {
        t_object* object = &m_objects.emplace_back();
        PrepareObject(object, name, parent ? parent : &scene.root);
        AddTail(&object->parent->subResources, object);
        // Counted after the object was added, so numbers start at 1.
        object->objectNumber = static_cast<uint16_t>(m_objects.size());
        // Has to come before AddTable, whose corners point into the object's vertices.
        SetVertices(object, mesh.vertices);
        AddTable(object, mesh);
        return object;
    }

    t_object* AddGround(const T_TEST_MESH& mesh)
    {
        t_object* object = Add("Ground", mesh);
        // Replaces the flags as a whole; the frozen ground then takes part in collision with its
        // triangles.
        object->objectFlags = OBJ_COLLISION | OBJ_FROZEN;
        object->collisionType = COLLISION_MESH;
        return object;
    }

    // An object without geometry that stands in the world with these half extents.
    t_object* AddZone(const char* name, const fvector& position, const fvector& half, uint32_t flags)
    {
        t_object* object = Add(name, {});
        PositionOf(object->relativeMatrix) = position;
        // An empty mesh leaves the extents alone in SetVertices, so they are given here.
        object->halfExtents = half;
        object->objectFlags = flags;
        return object;
    }

    t_scene scene = {};

private:
    static void PrepareObject(t_object* object, const char* name, t_object* parent)
    {
        object->name = name;
        object->type = RESOURCE_MODEL;
        object->flags = RES_HIERARCHICAL;
        object->parent = parent;
        InitList(&object->subResources, "Children", nullptr, RESOURCE_MODEL);
        object->relativeMatrix = *GetIdentityMatrix();
    }

    void SetVertices(t_object* object, const std::vector<fvector>& positions)
    {
        // Made in its full size at once: the object keeps a pointer to the data, which growth
        // would move.
        std::vector<T_VERTICE>& vertices = m_vertices.emplace_back(positions.size());
        fvector min = {1e9f, 1e9f, 1e9f}, max = {-1e9f, -1e9f, -1e9f};
        for (size_t i = 0; i < positions.size(); ++i)
        {
            const fvector& p = vertices[i].position = positions[i];
            min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
            max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
        }
        object->vertices = vertices.data();
        object->vertexCount = static_cast<uint32_t>(vertices.size());
        object->boundingBox = &m_boxes.emplace_back();
        // Without points min is still 1e9 and max -1e9, which would make half extents of -1e9.
        if (positions.empty())
            return;
        // Points from (0, 0, 0) to (2, 4, 6) give the centre (1, 2, 3) and the same half extents.
        object->centre.position = (min + max) * 0.5f;
        object->halfExtents = (max - min) * 0.5f;
        // Measured from the centre of the box to the farthest vertex, not from the object's
        // origin. It can be less than half the diagonal of the box.
        for (const T_VERTICE& vertex : vertices)
            object->radius = std::max(object->radius, FDist(&vertex.position, &object->centre.position));
    }

    void AddTable(t_object* object, const T_TEST_MESH& mesh)
    {
        auto* list = &m_lists.emplace_back();
        InitList(list, "VTList", nullptr, RESOURCE_VERTEX_TABLE);
        object->vertexTables = list;

        // One corner for each vertex, under the same index, so the faces of the mesh can be taken
        // over unchanged.
        std::vector<T_STATIC_VERTEX>& corners = m_corners.emplace_back(mesh.vertices.size());
        for (size_t i = 0; i < corners.size(); ++i)
            corners[i].point = &object->vertices[i];
        std::vector<T_VIT_ENTRY>& faces = m_faces.emplace_back();
        for (const T_FACE& face : mesh.faces)
            faces.push_back({{face[0], face[1], face[2]}, 0});

        t_vt* table = &m_tables.emplace_back();
        table->format = VT_TRIANGLE | VT_INDEXED | VT_COLLISION;
        table->vertices = corners.data();
        table->vertexCount = static_cast<uint32_t>(corners.size());
        table->faces = faces.data();
        table->faceCount = static_cast<uint32_t>(faces.size());
        table->owner = object;
        AddTail(list, table);
    }

    std::string m_name;
    // Deques here and below, because adding at the end leaves the earlier elements in place, and
    // the scene holds pointers to them.
    std::deque<t_object> m_objects;
    std::deque<std::vector<T_VERTICE>> m_vertices;
    std::deque<std::vector<T_STATIC_VERTEX>> m_corners;
    std::deque<std::vector<T_VIT_ENTRY>> m_faces;
    std::deque<T_LIST_OF<t_vt>> m_lists;
    std::deque<t_vt> m_tables;
    std::deque<t_vt> m_boxes;
};
