// Vertex normals of a mesh, smooth within each smoothing group.
#include <bit>

#include "exec/core/log.h"
#include "vision/mesh/mesh.h"
#include "vision/scene/object.h"

constexpr uint16_t NO_VERTEX = 0xFFFF;

namespace
{
// Gathers the groups that had faces without area, so that an object gets one report after the loop
// over its groups.
struct T_DEGENERATE_REPORT
{
    struct T_GROUP
    {
        uint32_t number;        // as the modelling package counts them, from 1
        uint32_t faces;
    };
    std::vector<T_GROUP> groups;

    // Without groups it prints nothing, a single group fits on one line, and more give the total
    // and then a list. A face that lies in two groups counts twice in the total.
    void Log(const char* object) const
    {
        uint32_t total = 0;
        for (const T_GROUP& group : groups)
            total += group.faces;
        if (groups.size() == 1)
            myprintf(3, "--%lu Degenerated triangles in object %s, smooth group %lu", static_cast<unsigned long>(total), object,
                     static_cast<unsigned long>(groups[0].number));
        if (groups.size() < 2)
            return;
        myprintf(3, "--%lu Degenerated triangles in object %s", static_cast<unsigned long>(total), object);
        myprintf(3, "--{");
        for (const T_GROUP& group : groups)
            myprintf(3, "----in smooth group %lu", static_cast<unsigned long>(group.number));
        myprintf(3, "--}");
    }
};

uint32_t SmoothingOf(const T_MESH_DESC& mesh, size_t face)
{
    // A mesh without smoothing data counts as one group, bit 0.
    return mesh.smoothing.empty() ? 1 : mesh.smoothing[face];
}

// The positions of a face's corners; false when the mesh lacks one of them.
bool FindCorners(const t_object* object, const T_MESH_DESC& mesh, const T_MESH_FACE& face, uint32_t positions[3])
{
    for (int corner = 0; corner < 3; ++corner)
    {
        // Such a corner drops the face silently, while an index out of range is logged below.
        if (face.corners[corner] == NO_VERTEX)
            return false;
        const bool isThere = face.corners[corner] < mesh.VertexCount();
        positions[corner] = isThere ? mesh.PositionOf(face.corners[corner]) : NO_VERTEX;
        if (isThere && positions[corner] < mesh.positions.size())
            continue;
        myprintf(1, "Problem in normals calculations for object %s", object->name);
        return false;
    }
    return true;
}
}

// m_normals holds one block of m_positions normals for each bit in the union, the lowest bit
// first. A union of 0b1010 makes two blocks.
cMeshNormals::cMeshNormals(const t_object* object, const T_MESH_DESC& mesh, const uint8_t* leftOut) : m_positions(mesh.positions.size())
{
    for (size_t face = 0; face < mesh.faces.size(); ++face)
        m_union |= SmoothingOf(mesh, face);
    m_normals.resize(m_positions * std::popcount(m_union));

    T_DEGENERATE_REPORT degenerate;
    fvector*            block = m_normals.data();
    for (uint32_t groups = m_union; groups; groups &= groups - 1, block += m_positions)
    {
        // The lowest bit still set: 0b1010 gives 0b0010, and the loop then clears it.
        const uint32_t bit = groups & -groups;
        uint32_t       flatFaces = 0;
        for (size_t face = 0; face < mesh.faces.size(); ++face)
        {
            uint32_t corners[3];
            // A face with several smoothing bits adds its normal to the block of each.
            if (!(SmoothingOf(mesh, face) & bit) || (leftOut && leftOut[face]) || !FindCorners(object, mesh, mesh.faces[face], corners))
                continue;
            const fvector& origin = mesh.positions[corners[0]];
            fvector        normal = FCrossProduct(mesh.positions[corners[1]] - origin, mesh.positions[corners[2]] - origin);
            // The sum takes normals of length 1, so a large face weighs no more than a small one.
            if (FVectorNormal(&normal, &normal) == 0.0f)
            {
                ++flatFaces;
                continue;
            }
            for (const uint32_t corner : corners)
                block[corner] += normal;
        }
        if (flatFaces)
            degenerate.groups.push_back({static_cast<uint32_t>(std::countr_zero(bit)) + 1, flatFaces});
    }
    degenerate.Log(object->name);

    // What no face of the group uses points along x, as all that has no direction.
    for (fvector& normal : m_normals)
        if (FVectorNormal(&normal, &normal) == 0.0f)
            normal = {1.0f, 0.0f, 0.0f};
}

// The bit must be in the union. The union's bits below it count the blocks before its own: for
// 0b1010 and bit 0b1000 that is one, so the second block is returned.
const fvector* cMeshNormals::OfGroup(uint32_t bit) const
{
    return &m_normals[m_positions * std::popcount(m_union & (bit - 1))];
}
