// Giving tables what their material says.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "picasso/picasso_base.h"
#include "vision/render/render.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

// What a table keeps whatever its material says.
constexpr uint32_t TABLE_BITS = VT_FALL_IN | VT_LOCKED_ROUTINE | VT_COLLISION | VT_DYNAMIC_IB | VT_DYNAMIC_VB | VT_INDEXED;

static uint32_t CombineTexture(uint32_t format) { return format & VT_TEXTURE_MASK; }
// Compares the texture part alone, so two combines that differ just in their other bits count as
// the same.
static bool     IsCombine(uint32_t format, uint32_t combine) { return CombineTexture(format) == (combine & VT_TEXTURE_MASK); }

static uint32_t MergeFormat(uint32_t tableFormat, uint32_t mode)
{
    const uint32_t own = PrimitiveOf(tableFormat);
    const uint32_t asked = PrimitiveOf(mode) == VT_WIRE_FRAME ? VT_WIRE_FRAME : VT_TRIANGLE;
    // Tables of triangles switch between filled and wire frame as the material asks. Other
    // primitives stay what they are, since their indices or vertices do not describe faces.
    const uint32_t primitive = HasTriangles(own) ? asked : own;

    // No material asks for this alpha: the table has it from whoever writes its vertices.
    const bool     hasOwnAlpha = (tableFormat & VT_ALPHA_MASK) == VT_ITER_TEX_ALPHA;
    const uint32_t kept = TABLE_BITS | (hasOwnAlpha ? uint32_t{VT_ALPHA_MASK} : 0);
    // Bits in kept come from the table even where the mode has them set; the primitive is taken
    // out of the mode and put in separately, and the rest is the material's.
    return (tableFormat & kept) | (mode & ~(kept | VT_PRIMITIVE_MASK)) | primitive;
}

// --- Texture coordinates for meshes that have none

static bool HasCoordinates(const t_vt* table)
{
    // One coordinate other than 0 is enough to count as mapped. A table whose first set is all
    // zeros, or which is empty, counts as unmapped.
    return std::any_of(table->vertices, table->vertices + table->vertexCount,
                       [](const T_STATIC_VERTEX& vertex) { return vertex.uv[0][0] != 0.0f || vertex.uv[0][1] != 0.0f; });
}

static void MapSphere(t_vt* table, float shift)
{
    constexpr float pi = std::numbers::pi_v<float>;
    for (uint32_t i = 0; i < table->vertexCount; ++i)
    {
        const fvector& normal = table->vertices[i].normal;
        // Longitude gives u and latitude gives v: the normal (1, 0, 0) lands at (0.5, 0.5), or at
        // u = 0 with a shift of 0.5, and (0, 0, 1) has v = 0.
        table->vertices[i].uv[0][0] = (std::atan2(normal.y, normal.x) + pi) / (2.0f * pi) - shift;
        // Rounding can leave a unit normal slightly above 1, for which asin would return NaN;
        // hence the clamp.
        table->vertices[i].uv[0][1] = (pi / 2.0f - std::asin(std::clamp(normal.z, -1.0f, 1.0f))) / pi;
    }
}

static void CopySecondSet(t_vt* table)
{
    for (uint32_t i = 0; i < table->vertexCount; ++i)
        std::copy_n(table->vertices[i].uv[0], 2, table->vertices[i].uv[1]);
}

static void MapUnmapped(t_vt* table, uint32_t oldFormat)
{
    // Coordinates that came with the mesh are not overwritten.
    if (HasCoordinates(table))
        return;
    const bool hadPicture = IsCombine(oldFormat, VT_TEX) || IsCombine(oldFormat, VT_MULT) || IsCombine(oldFormat, VT_BUMP_ENV);
    if (table->format & ~oldFormat & VT_ONE_TEXTURE_SET && !hadPicture && HasLightingMode(table->format))
        MapSphere(table, 0.0f);
    // Can apply after the mapping above, and then its shifted coordinates are the ones that stay.
    if (!CombineTexture(oldFormat) &&
        (IsCombine(table->format, VT_TEX) || IsCombine(table->format, VT_DOT3) || IsCombine(table->format, VT_BUMP_ENV)))
        MapSphere(table, 0.5f);
}

static void UpdateCoordinates(t_vt* table, uint32_t oldFormat)
{
    // Has to come first, because the second set is copied from the first, which may be made just
    // here.
    MapUnmapped(table, oldFormat);
    if (IsCombine(table->format, VT_MULT) &&
        (IsCombine(oldFormat, VT_TEX) || IsCombine(oldFormat, VT_DOT3) || IsCombine(oldFormat, VT_MIX)))
        CopySecondSet(table);
}

// Where tangents have taken the place of the colours and are no longer needed.
static void RestoreColours(t_vt* table)
{
    for (uint32_t i = 0; table->hasTangents && i < table->vertexCount; ++i)
        std::fill_n(table->vertices[i].colour, 4, uint8_t{0xFF});
    table->hasTangents = false;
}

static void UpdateVertices(t_vt* table, uint32_t oldFormat)
{
    // The order counts: tangents depend on the coordinates, and the vertex buffer is built from
    // the finished vertices.
    UpdateCoordinates(table, oldFormat);
    if (NeedsTangentSpace(table->format))
        CalcTangentSpace(table);
    else
        RestoreColours(table);
    BuildVertexBuffer(table);
}

void ApplyMaterialToVT(T_MATERIAL* material, t_vt* table, uint32_t update)
{
    // Kept from before the merge, as the coordinate steps compare old and new format to see which
    // textures are newly in use.
    const uint32_t oldFormat = table->format;
    table->material = material;
    table->format = MergeFormat(oldFormat, material->mode);
    // Tables without vertices in memory get the new format alone, as with UPDATE_PARAMETERS.
    if (update != UPDATE_PARAMETERS && table->vertices)
        UpdateVertices(table, oldFormat);
    // Comes last because the routines are chosen for the table with its new format and material. A
    // table without a handler is passed with a null scene.
    SelectVertexTableRoutines(table->handler ? table->handler->scene : nullptr, table);
}

// --- After a change

static void UpdateTables(t_object* object, T_MATERIAL* material, uint32_t update)
{
    ApplyFuncToObjectTree(object, [=](t_object* part)
    {
        ApplyFuncToObjectAllLODVTList(part, [=](t_vt* table)
        {
            // Goes by pointer, so a material of the same name elsewhere is left alone. Tables of
            // all levels of detail are visited.
            if (table->material == material)
                ApplyMaterialToVT(material, table, update);
        });
    });
}

void UpdateMaterialInObject(t_object* object, T_MATERIAL* material, uint32_t update)
{
    // The derived values and the mode word are worked out once, before the walk, since
    // ApplyMaterialToVT merges that mode into the tables.
    CalcMaterialColours(material);
    UpdateMaterialStages(material);
    UpdateTables(object, material, update);
}

void UpdateMaterialInScene(t_scene* scene, T_MATERIAL* material, uint32_t update)
{
    UpdateMaterialInObject(&scene->root, material, update);
}
