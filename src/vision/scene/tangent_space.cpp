// Tangents of surfaces with a normal map. The programs read them from the vertex colour.
#include <cmath>
#include <vector>

#include "picasso/picasso_base.h"
#include "vision/scene/vertex_table.h"

bool NeedsTangentSpace(uint32_t format)
{
    if (_PicassoBase->shaderLevel == 0)
        return false;
    constexpr uint32_t normalMapped = 0x20;
    return format & normalMapped ||
           (_PicassoBase->shaderLevel > 1 && (format & VT_BUMP_ENV & VT_TEXTURE_MASK) == (VT_BUMP_ENV & VT_TEXTURE_MASK));
}

// Where the texture's u grows on the face: along each axis from the plane through (axis, u, v) of the corners.
static fvector CalcFaceTangent(const t_vt* table, uint32_t face)
{
    constexpr float smallest = 1.0e-12f;        // area of the face on the texture
    const T_STATIC_VERTEX* corners[3] = {FaceCorner(table, face, 0), FaceCorner(table, face, 1), FaceCorner(table, face, 2)};
    const auto along = [&](float fvector::*axis)
    {
        const auto way = [&](int corner)
        {
            return fvector{corners[corner]->point->position.*axis - corners[0]->point->position.*axis,
                           corners[corner]->uv[0][0] - corners[0]->uv[0][0], corners[corner]->uv[0][1] - corners[0]->uv[0][1]};
        };
        const fvector plane = FCrossProduct(way(1), way(2));
        return std::fabs(plane.x) > smallest ? -plane.y / plane.x : 0.0f;
    };
    return {along(&fvector::x), along(&fvector::y), along(&fvector::z)};
}

// Faces without texture area leave none: any direction along the surface will do.
static void MakeTangentUnit(fvector* tangent, const fvector& normal)
{
    if (FVectorNormal(tangent, tangent) != 0.0f)
        return;
    const fvector across = std::fabs(normal.z) < 0.9f ? fvector{0.0f, 0.0f, 1.0f} : fvector{1.0f, 0.0f, 0.0f};
    *tangent = FCrossProduct(across, normal);
    FVectorNormal(tangent, tangent);
}

static uint8_t PackAxis(float part)
{
    const float value = (part + 1.0f) * 127.5f;
    return value >= 256.0f ? 255 : static_cast<uint8_t>(value);
}

void CalcTangentSpace(t_vt* table)
{
    if (!NeedsTangentSpace(table->format) || !table->vertices || !HasTriangles(table->format) || !(table->format & VT_INDEXED))
        return;
    std::vector<fvector> tangents(table->vertexCount);
    for (uint32_t face = 0; face < table->faceCount; ++face)
    {
        const fvector tangent = CalcFaceTangent(table, face);
        for (const uint16_t corner : table->faces[face].corners)
            tangents[corner] += tangent;
    }
    for (uint32_t i = 0; i < table->vertexCount; ++i)
    {
        fvector& tangent = tangents[i];
        MakeTangentUnit(&tangent, table->vertices[i].normal);
        uint8_t* colour = table->vertices[i].colour;
        colour[0] = PackAxis(tangent.z);
        colour[1] = PackAxis(tangent.y);
        colour[2] = PackAxis(tangent.x);
        colour[3] = 255;
    }
    table->hasTangents = true;
}
