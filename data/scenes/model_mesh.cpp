/*
 * Builds triangle meshes from rows of points or directly from corners. Lathe, ball and the wall of
 * a cylinder become rows for MakeLoft, which adds texture coordinates and hands them to
 * MakeSurface; that joins neighbouring rows with quads and picks the smoothing groups. Boxes,
 * discs and standing pictures set their own vertices. New triangles pass through AddTriangle,
 * which drops collapsed ones, so callers may let rows or points coincide. T_MODEL_MESH::Add then
 * puts finished parts together.
 */
#include "model_mesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "vuzivov/matrix.h"

constexpr float PI = std::numbers::pi_v<float>;

namespace
{
using T_ROWS = std::vector<std::vector<T_MODEL_VERTEX>>;

bool IsSamePlace(const fvector& a, const fvector& b)
{
    // A tenth of a millimetre in scene metres. Both the search for edges and the dropping of
    // triangles depend on it.
    constexpr float nearest = 1e-4f;
    return FDist(&a, &b) < nearest;
}

// Numbers the strips between rows (or columns) so that neighbours across an edge differ.
template <class Function>
std::vector<uint8_t> NumberStrips(size_t count, const Function& isEdge)
{
    // Strip i lies between rows i - 1 and i; entry 0 belongs to no strip. For rows A, B, B, C the
    // numbers are 0, 0, 1, 1: the collapsed strip B-B takes the new number and B-C keeps it, so
    // A-B and B-C differ. After five the numbers start again.
    constexpr uint8_t groups = 5;           // for each direction: together fewer than 32
    std::vector<uint8_t> numbers(count);
    for (size_t i = 1; i < count; ++i)
        numbers[i] = isEdge(i) ? (numbers[i - 1] + 1) % groups : numbers[i - 1];
    return numbers;
}

std::vector<uint8_t> NumberRows(const T_ROWS& rows)
{
    // Rows must be equally long, since the comparison runs over the length of the later one.
    return NumberStrips(rows.size(), [&](size_t row)
    {
        return std::equal(rows[row].begin(), rows[row].end(), rows[row - 1].begin(),
                          [](const auto& a, const auto& b) { return IsSamePlace(a.position, b.position); });
    });
}

std::vector<uint8_t> NumberColumns(const T_ROWS& rows)
{
    // A column counts as an edge only if it coincides with its neighbour in every row. Points that
    // meet in a single row, as at the pole of a ball, make none.
    return NumberStrips(rows[0].size(), [&](size_t column)
    {
        return std::all_of(rows.begin(), rows.end(),
                           [column](const auto& row) { return IsSamePlace(row[column].position, row[column - 1].position); });
    });
}

// How far each point lies along the row, 0 to 1.
std::vector<float> ShareOfLength(const T_MODEL_ROW& row)
{
    std::vector<float> shares(row.size());
    for (size_t i = 1; i < row.size(); ++i)
        shares[i] = shares[i - 1] + FDist(&row[i], &row[i - 1]);
    // The lower limit avoids a division by zero where the whole row is drawn together in one
    // point. Otherwise points at 0, 1 and 3 metres give 0, 0.33 and 1.
    const float length = std::max(shares.back(), 1e-6f);
    for (float& share : shares)
        share /= length;
    return shares;
}


// How far the row's points have moved on since the row before.
float RowDistance(const T_MODEL_ROW& row, const T_MODEL_ROW& before)
{
    // The mean over the points, paired by index: if one of two points stays and the other moves 2
    // metres, the rows are 1 metre apart.
    float sum = 0;
    for (size_t i = 0; i < row.size(); ++i)
        sum += FDist(&row[i], &before[i]);
    return sum / static_cast<float>(row.size());
}

// Cut to and fro, so that few triangles meet in a corner.
T_MODEL_MESH MakeDisc(float radius, float z, uint32_t sides)
{
    T_MODEL_MESH disc;
    for (uint32_t i = 0; i < sides; ++i)
    {
        const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(sides), x = std::cos(angle), y = std::sin(angle);
        // The circle touches the borders of the picture. The v coordinate falls as y rises because
        // it counts from the top.
        disc.vertices.push_back({{x * radius, y * radius, z}, 0.5f + 0.5f * x, 0.5f - 0.5f * y});
    }
    // Works inwards from both ends of the ring. Six sides give 0-1-5, 1-4-5, 1-2-4 and 2-3-4, with
    // at most three triangles in a corner, where a fan would gather four in one. Group 1 keeps the
    // flat end apart from the cylinder wall, which has group 0.
    for (uint32_t left = 0, right = sides - 1; left + 1 < right; ++left, --right)
    {
        disc.AddTriangle(left, left + 1, right, 1);
        if (left + 1 < right - 1)
            disc.AddTriangle(left + 1, right - 1, right, 1);
    }
    return disc;
}
}

FMATRIX At(const fvector& position, float aboutX, float aboutY, float aboutZ)
{
    constexpr float degree = PI / 180;
    FMATRIX placement = *GetIdentityMatrix();
    FMatMakeZYXRot(&placement, aboutX * degree, aboutY * degree, aboutZ * degree);
    // Set after the turn, so the position itself is not turned.
    PositionOf(placement) = position;
    return placement;
}

// --- Putting together

void T_MODEL_MESH::Add(const T_MODEL_MESH& part, const FMATRIX& placement)
{
    // The part's corners count from 0 and must move up by the vertices already here. The part must
    // be another mesh, because both vectors grow while it is read. Corner order stays as it is, so
    // a mirroring placement would turn the faces inside out.
    const auto first = static_cast<uint32_t>(vertices.size());
    vertices.insert(vertices.end(), part.vertices.begin(), part.vertices.end());
    for (T_MODEL_FACE face : part.faces)
    {
        for (uint32_t& corner : face.corners)
            corner += first;
        faces.push_back(face);
    }
    // Only the new vertices are moved; parts added earlier keep their places.
    for (size_t i = vertices.size() - part.vertices.size(); i < vertices.size(); ++i)
        ApplyFMatrixFV(&placement, &vertices[i].position, &vertices[i].position);
}

void T_MODEL_MESH::Add(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement)
{
    // Faces from here on are the part's, so the material replaces theirs and leaves older faces
    // alone.
    const size_t firstFace = faces.size();
    Add(part, placement);
    for (size_t i = firstFace; i < faces.size(); ++i)
        faces[i].material = material;
}

// The corners must already be in vertices. A triangle with two corners in the same place is left
// out, while its vertices remain, so the number of faces can be smaller than the calls suggest.
// The material is 0 until Add sets another.
void T_MODEL_MESH::AddTriangle(uint32_t a, uint32_t b, uint32_t c, uint8_t smoothing)
{
    const fvector &pa = vertices[a].position, &pb = vertices[b].position, &pc = vertices[c].position;
    if (!IsSamePlace(pa, pb) && !IsSamePlace(pb, pc) && !IsSamePlace(pc, pa))
        faces.push_back({{a, b, c}, 0, smoothing});
}

// Cut from a to c. If a and b coincide, as at the lower pole of a ball, only the second triangle
// remains; if c and d do, only the first.
void T_MODEL_MESH::AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d, uint8_t smoothing)
{
    AddTriangle(a, b, c, smoothing);
    AddTriangle(a, c, d, smoothing);
}

// Replaces the coordinates of the whole mesh, from positions before any later placement. With 4
// metres, x = 6 gives u = 1.5.
void T_MODEL_MESH::MapFromAbove(float metres)
{
    for (T_MODEL_VERTEX& vertex : vertices)
    {
        vertex.u = vertex.position.x / metres;
        vertex.v = -vertex.position.y / metres;
    }
}

// --- Surfaces

T_MODEL_MESH MakeSurface(const T_ROWS& rows)
{
    // Needs at least one row, and rows of equal length: point c of row r becomes vertex r * width
    // + c.
    T_MODEL_MESH mesh;
    for (const auto& row : rows)
        mesh.vertices.insert(mesh.vertices.end(), row.begin(), row.end());

    const std::vector<uint8_t> rowNumbers = NumberRows(rows), columnNumbers = NumberColumns(rows);
    const auto width = static_cast<uint32_t>(rows[0].size());
    for (uint32_t row = 1; row < rows.size(); ++row)
    {
        for (uint32_t column = 1; column < width; ++column)
        {
            // The lower right corner of the quad. With a width of 4, the first quad is 0, 1, 5, 4,
            // counter-clockwise when rows run upwards.
            const uint32_t right = (row - 1) * width + column;
            // One group for each pair of numbers: row 2 and column 3 give 13. The highest is 4 * 5
            // + 4 = 24, below the 32 that a file can hold. The 5 must match the groups in
            // NumberStrips.
            const auto     smoothing = static_cast<uint8_t>(rowNumbers[row] * 5 + columnNumbers[column]);
            mesh.AddQuad(right - 1, right, right + width, right + width - 1, smoothing);
        }
    }
    return mesh;
}

T_MODEL_MESH MakeLoft(const std::vector<T_MODEL_ROW>& rows, const T_LOFT_MAPPING& mapping, bool closed)
{
    std::vector<float> along(rows.size());
    for (size_t row = 1; row < rows.size(); ++row)
        along[row] = along[row - 1] + RowDistance(rows[row], rows[row - 1]);
    // Without a length in metres, one picture covers the whole way. The lower limit is for rows
    // that all lie in the same place.
    const float picture = mapping.metres > 0 ? mapping.metres : std::max(along.back(), 1e-6f);

    T_ROWS mapped;
    for (size_t row = 0; row < rows.size(); ++row)
    {
        T_MODEL_ROW points = rows[row];
        // The first point stands again at the end with its own u. Sharing the vertex would squeeze
        // the whole picture backwards into the last strip.
        if (closed)
            points.push_back(points.front());
        const std::vector<float> across = ShareOfLength(points);
        auto& out = mapped.emplace_back();
        // The first row gets v = 1, the bottom of the picture. Rows at 0, 2 and 6 metres give 1,
        // 0.67 and 0, or 1, 0.5 and -0.5 with pictures of 4 metres.
        for (size_t i = 0; i < points.size(); ++i)
            out.push_back({points[i], across[i] * mapping.across, 1 - along[row] / picture});
    }
    return MakeSurface(mapped);
}

T_MODEL_MESH MakeGround(const T_GROUND& ground)
{
    // A whole number of quads, at least one, so their size bends to fit: 10 metres with quads of 4
    // become three of 3.33.
    const auto steps = [&](float length) { return std::max(1, static_cast<int>(std::lround(length / ground.quad))); };
    const int  columns = steps(ground.x1 - ground.x0), lines = steps(ground.y1 - ground.y0);
    T_ROWS     rows(static_cast<size_t>(lines) + 1);
    for (int line = 0; line <= lines; ++line)
    {
        for (int column = 0; column <= columns; ++column)
        {
            const float x = ground.x0 + (ground.x1 - ground.x0) * static_cast<float>(column) / static_cast<float>(columns);
            const float y = ground.y0 + (ground.y1 - ground.y0) * static_cast<float>(line) / static_cast<float>(lines);
            rows[static_cast<size_t>(line)].push_back({{x, y, ground.height ? ground.height(x, y) : 0}, 0, 0});
        }
    }
    T_MODEL_MESH mesh = MakeSurface(rows);
    mesh.MapFromAbove(ground.metres);
    return mesh;
}

// --- Bodies

T_MODEL_MESH MakeBox(const fvector& half)
{
    // Corners by the bits of their number: 1 right, 2 back, 4 up. Each side begins at its lower left corner.
    constexpr uint8_t sides[6][4] = {{0, 1, 5, 4}, {3, 2, 6, 7}, {1, 3, 7, 5}, {2, 0, 4, 6}, {4, 5, 7, 6}, {2, 3, 1, 0}};
    // In the order of the corners in sides: lower left, lower right, upper right, upper left.
    constexpr float   picture[4][2] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    T_MODEL_MESH mesh;
    for (uint32_t side = 0; side < 6; ++side)
    {
        for (int i = 0; i < 4; ++i)
        {
            const uint8_t corner = sides[side][i];
            const fvector position = {corner & 1 ? half.x : -half.x, corner & 2 ? half.y : -half.y, corner & 4 ? half.z : -half.z};
            mesh.vertices.push_back({position, picture[i][0], picture[i][1]});
        }
        const uint32_t first = side * 4;
        // Opposite sides share a group, which is harmless as they have no corner in common; sides
        // that touch differ, so the edges stay sharp.
        mesh.AddQuad(first, first + 1, first + 2, first + 3, static_cast<uint8_t>(side / 2));
    }
    return mesh;
}

T_MODEL_MESH MakeLathe(const std::vector<T_PROFILE_POINT>& profile, uint32_t sides)
{
    std::vector<T_MODEL_ROW> rows;
    for (const T_PROFILE_POINT& point : profile)
    {
        T_MODEL_ROW& row = rows.emplace_back();
        for (uint32_t i = 0; i < sides; ++i)
        {
            // Rings run counter-clockwise seen from above. Together with a profile that rises,
            // this turns the faces outwards.
            const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(sides);
            row.push_back({std::cos(angle) * point.radius, std::sin(angle) * point.radius, point.z});
        }
    }
    return MakeLoft(rows, {}, true);
}

T_MODEL_MESH MakeCylinder(float radius, float height, uint32_t sides)
{
    T_MODEL_MESH mesh = MakeLathe({{radius, -height / 2}, {radius, height / 2}}, sides);
    mesh.Add(MakeDisc(radius, height / 2, sides));
    T_MODEL_MESH bottom = MakeDisc(radius, height / 2, sides);
    // Half a turn about x brings the disc to the lower end facing down. Mirroring z instead would
    // turn its faces inwards.
    mesh.Add(bottom, 0, At({}, 180));
    return mesh;
}

T_MODEL_MESH MakeBall(float radius, uint32_t sides)
{
    std::vector<T_PROFILE_POINT> profile;
    // Sixteen sides give eight rings of 22.5 degrees. As many triangles as there are sides meet at
    // a pole, so a ball of 24 sides fails the writer's check for TYPE=MESH.
    const uint32_t rings = std::max(sides / 2, 2u);
    for (uint32_t ring = 0; ring <= rings; ++ring)
    {
        const float latitude = PI * (static_cast<float>(ring) / static_cast<float>(rings) - 0.5f);
        profile.push_back({std::cos(latitude) * radius, std::sin(latitude) * radius});
    }
    return MakeLathe(profile, sides);
}

T_MODEL_MESH MakeStandingPicture(float width, float height, uint32_t pictures)
{
    T_MODEL_MESH mesh;
    for (uint32_t i = 0; i < pictures; ++i)
    {
        // Spread over half a turn, as each picture reaches to both sides of the axis: two stand at
        // 0 and 90 degrees. The index is also the smoothing group, so CheckMesh refuses more than
        // 32.
        const float angle = PI * static_cast<float>(i) / static_cast<float>(pictures);
        const float x = std::cos(angle) * width / 2, y = std::sin(angle) * width / 2;
        const auto  first = static_cast<uint32_t>(mesh.vertices.size());
        mesh.vertices.insert(mesh.vertices.end(),
                             {{{-x, -y, 0}, 0, 1}, {{x, y, 0}, 1, 1}, {{x, y, height}, 1, 0}, {{-x, -y, height}, 0, 0}});
        mesh.AddQuad(first, first + 1, first + 2, first + 3, static_cast<uint8_t>(i));
    }
    return mesh;
}
