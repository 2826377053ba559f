/*
 * Takes points through total_mat, divides by w and maps the result to the screen with the shared
 * scales and offsets, which must be set beforehand. Scene vertices keep view and screen positions
 * side by side, while clip vertices are projected in place. After clipping, the CopyVertexScreen
 * functions reuse the screen position of an already projected scene vertex instead of dividing
 * again.
 */
#include "vuzivov/projection.h"

#include "vuzivov/float4.h"
#include "vuzivov/matrix.h"

float gtecam_scalex;
float gtecam_scaley;
float geom_offsetx;
float geom_offsety;
float near_z;

uint32_t ClipVertexSize = ClipVertexBytes(0);
uint32_t ClipPlaneMask;

void SetGeomOffset(int32_t x, int32_t y)
{
    geom_offsetx = static_cast<float>(x);
    geom_offsety = static_cast<float>(y);
}

static void ProjectVertex(T_VERTICE* vertex, float w)
{
    vertex->rhw = 1.0f / w;
    // With x = 1, w = 2 and both scale and offset 320 this gives 1 * 0.5 * 320 + 320 = 480.
    vertex->screenX = vertex->view.x * vertex->rhw * gtecam_scalex + geom_offsetx;
    vertex->screenY = vertex->view.y * vertex->rhw * gtecam_scaley + geom_offsety;
}

void VPersChecked(T_VERTICE* vertex, float w)
{
    if (w > 0.0f)
    {
        ProjectVertex(vertex, w);
        return;
    }
    // A w that is not a number ends up here too. total_mat is taken to include proj_mat, so
    // dividing by the latter's x and y scales, which must not be 0, leads back to the viewer's
    // space.
    vertex->rhw = 0.0f;
    vertex->view = {vertex->view.x / proj_mat.m[0], vertex->view.y / proj_mat.m[5], w};
}

void VRotTransPers(T_VERTICE* vertex)
{
    const float w = ApplyFMatrixFV(&total_mat, &vertex->position, &vertex->view);
    vertex->projected = 1;
    VPersChecked(vertex, w);
}

void VRotTransPersN(T_VERTICE* vertices, uint32_t count)
{
    // The loop writes view and rhw with one store of four floats, and screenX and screenY with one
    // copy of two. Moving these fields apart would make it overwrite others.
    static_assert(offsetof(T_VERTICE, rhw) == offsetof(T_VERTICE, view) + sizeof(fvector));
    static_assert(offsetof(T_VERTICE, screenY) == offsetof(T_VERTICE, screenX) + sizeof(float));
    const float4 rows[4] = {LoadFloat4(total_mat.m), LoadFloat4(total_mat.m + 4), LoadFloat4(total_mat.m + 8),
                            LoadFloat4(total_mat.m + 12)};
    const bool   mayLieBehind = ClipPlaneMask & CLIP_NEAR;
    const float4 scale = {gtecam_scalex, gtecam_scaley, 0.0f, 0.0f};
    const float4 offset = {geom_offsetx, geom_offsety, 0.0f, 0.0f};
    for (T_VERTICE* vertex = vertices; vertex != vertices + count; ++vertex)
    {
        const fvector& p = vertex->position;
        float4 view = p.x * rows[0] + p.y * rows[1] + p.z * rows[2] + rows[3];
        vertex->projected = 1;
        if (mayLieBehind && !(view[3] > 0.0f))
        {
            // VPersChecked works on the stored view position, so that has to be written first.
            vertex->view = {view[0], view[1], view[2]};
            VPersChecked(vertex, view[3]);
            continue;
        }
        const float  rhw = 1.0f / view[3];
        const float4 screen = view * rhw * scale + offset;
        // The screen position is done and w no longer needed, so its place can carry rhw into the
        // common store.
        view[3] = rhw;
        StoreFloat4(&vertex->view.x, view);                         // with rhw behind it
        memcpy(&vertex->screenX, &screen, 2 * sizeof(float));       // and screenY
    }
}

// Replaces x and y by their screen position, so a vertex must pass through here only once; z stays
// in the viewer's space.
void VPers(T_CLIP_VERTEX* vertex, float w)
{
    vertex->rhw = 1.0f / w;
    vertex->x = vertex->x * vertex->rhw * gtecam_scalex + geom_offsetx;
    vertex->y = vertex->y * vertex->rhw * gtecam_scaley + geom_offsety;
}

static void SetTextureUV(T_CLIP_VERTEX* vertex, int set, float u, float v)
{
    vertex->texture[set].u = u;
    vertex->texture[set].v = v;
}

void VPersUV(T_CLIP_VERTEX* vertex, float u0, float v0, float w)
{
    SetTextureUV(vertex, 0, u0, v0);
    VPers(vertex, w);
}

void VPersUV2(T_CLIP_VERTEX* vertex, float u0, float v0, float u1, float v1, float w)
{
    SetTextureUV(vertex, 1, u1, v1);
    VPersUV(vertex, u0, v0, w);
}

void VRotTransPersAttr(const T_CLIP_VERTEX* source, T_CLIP_VERTEX* destination)
{
    // The copy lets source and destination be the same vertex. At or behind the eye rhw keeps its
    // old value.
    const fvector position = {source->x, source->y, source->z};
    fvector view;
    const float w = ApplyFMatrixFV(&total_mat, &position, &view);
    destination->x = view.x;
    destination->y = view.y;
    destination->z = view.z;
    if (w > 0.0f)
        VPersUV(destination, source->texture[0].u, source->texture[0].v, w);
    else
        destination->texture[0] = source->texture[0];
}

void CopyVertexScreen(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex)
{
    if (vertex->z < near_z)
        return;
    vertex->x = reference->vertex->screenX;
    vertex->y = reference->vertex->screenY;
    vertex->rhw = reference->vertex->rhw;
}

void CopyVertexScreenUV(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex)
{
    CopyVertexScreen(reference, vertex);
    // The texture coordinates are set even when the vertex lies nearer than near_z and keeps its
    // own screen position.
    SetTextureUV(vertex, 0, reference->uv[0][0], reference->uv[0][1]);
}

void CopyVertexScreenUV2(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex)
{
    CopyVertexScreenUV(reference, vertex);
    SetTextureUV(vertex, 1, reference->uv[1][0], reference->uv[1][1]);
}
