// Drawing particles: with programs as quads that the card moves, else as points with a tail.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

#include "exec/exec_base.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "vision/render/render_node.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/scene.h"
#include "vision/sfx/sfx_base.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// The attributes of SetParticuleVertexDeclaration.
struct T_QUAD_VERTEX
{
    fvector  position;              // where the particle began
    uint32_t colour, nextColour;
    float    u, v;
    float    age;                   // 0 to 1
    float    sizeRate;
    fvector  velocity;              // over its life
    float    rotationSpeed;
    float    unused[2];
    float    weight;
    float    rotationAcceleration;
    float    width, height;
    float    angle;
    float    colourShare;           // of the next colour
};
// 21 fields of four bytes. The size is also the stride of the buffer, so a changed field has to be
// changed in the vertex declaration as well.
static_assert(sizeof(T_QUAD_VERTEX) == 84);

struct T_POINT_VERTEX
{
    fvector  position;
    float    size;
    uint32_t colour;
};
static_assert(sizeof(T_POINT_VERTEX) == 20);

// A full batch of quads has 512 * 4 = 2048 vertices, well within what 16-bit indices can reach.
constexpr uint32_t QUAD_CORNERS = 4, QUAD_INDICES = 6;
constexpr uint32_t BATCH_QUADS = 512, BATCH_POINTS = 512;
constexpr uint32_t BATCHES = 4;             // in a buffer: the card reads one while the next are written
enum T_PRIMITIVE_KIND : uint32_t { POINTS = 1, TRIANGLES = 4 };

// --- The buffers

void MakeRing(T_PARTICULE_RING* ring, uint32_t batchVertices, uint32_t stride, uint32_t format)
{
    *ring = {.capacity = BATCHES * batchVertices, .stride = stride};
    // Buffers of the default pool do not survive a loss of the device, so they are released and
    // made anew around it. Should this give null, Lock refuses and nothing is drawn.
    ring->vertices = CreateVertexBuffer(ring->capacity, stride, USAGE_DYNAMIC | USAGE_WRITE_ONLY, format, POOL_DEFAULT);
}

void MakeQuadIndices(T_PARTICULE_RING* ring)
{
    constexpr uint16_t corners[QUAD_INDICES] = {0, 1, 2, 3, 0, 2};
    uint16_t           indices[BATCH_QUADS * QUAD_INDICES];
    // The two triangles of a quad repeat with four added each time: index 7 belongs to quad 1 and
    // becomes 4 + 1 = 5. The highest is 511 * 4 + 3 = 2047.
    for (uint32_t i = 0; i < std::size(indices); ++i)
        indices[i] = static_cast<uint16_t>(i / QUAD_INDICES * QUAD_CORNERS + corners[i % QUAD_INDICES]);
    // The indices count from the start of a batch, and Draw gives the batch's position as base
    // vertex, so this one buffer serves every batch and never changes.
    ring->indices = CreateIndexBuffer(std::size(indices), USAGE_WRITE_ONLY, POOL_MANAGED);
    if (ring->indices)
        FillIndexBuffer(ring->indices, indices, sizeof(indices));
}

// Gives out room for items of some vertices each and draws them whenever a batch is full.
template <class Vertex, uint32_t VERTICES, uint32_t BATCH>
class cBatchWriter
{
public:
    // The number of items must be that of the Next calls to come, since Lock sizes its batches by
    // it. 1200 quads are locked as 512, 512 and 176.
    cBatchWriter(T_PARTICULE_RING* ring, uint32_t items) : m_ring(ring), m_left(items) {}
    // The last batch is drawn here, so the writer has to go out of scope while the programs,
    // stream and textures of its system are still set.
    ~cBatchWriter() { Draw(); }

    // Null when the card takes no more.
    Vertex* Next()
    {
        // Also true at the first call, when both are 0; Draw then returns at once.
        if (m_written == m_room)
            Draw();
        // Draw has set both back to 0, so equality now means that no batch is locked. After a
        // failed lock they stay 0, and the following call tries again.
        if (m_written == m_room && !Lock())
            return nullptr;
        return m_vertices + VERTICES * m_written++;
    }

private:
    bool Lock()
    {
        const uint32_t items = std::min(m_left, BATCH);
        // A batch is never split over the end. With room for 2048 points and the position at 1800,
        // a batch of 512 starts again at 0 and the last 248 places stay unused.
        if (m_ring->position + items * VERTICES > m_ring->capacity)
            m_ring->position = 0;
        void* vertices;
        // At the start of the buffer its old contents are discarded, so the driver can hand out
        // fresh memory while the card still reads the old. Further on, appending promises to leave
        // alone what was written before, and neither has to wait for the card.
        if (items == 0 || !m_ring->vertices ||
            !LockVertexBuffer(m_ring->vertices, &vertices, m_ring->position, items * VERTICES, m_ring->stride,
                              m_ring->position ? LOCK_APPEND : LOCK_DISCARD))
            return false;
        m_vertices = static_cast<Vertex*>(vertices);
        m_room = items;
        m_left -= items;
        return true;
    }

    void Draw()
    {
        if (m_room == 0)
            return;
        // The buffer must be unlocked before the card may draw from it.
        UnlockVertexBuffer(m_ring->vertices);
        // Only the ring of quads has indices, which tells the two kinds apart here. A quad is two
        // triangles.
        if (m_ring->indices)
            DrawIndexedPrimitives(TRIANGLES, static_cast<int32_t>(m_ring->position), 0, m_written * VERTICES, 0, 2 * m_written);
        else
            DrawPrimitives(POINTS, m_ring->position, m_written);
        // Steps over all that was locked, even if less was written, so the next append cannot
        // touch vertices that are waiting to be drawn.
        m_ring->position += m_room * VERTICES;
        // Counts items, so a quad is one but each point of a tail counts separately.
        _SfxBase.shown += m_written;
        m_room = m_written = 0;
    }

    T_PARTICULE_RING* m_ring;
    uint32_t          m_left;               // items that are still to come
    uint32_t          m_room = 0;           // in the locked batch
    uint32_t          m_written = 0;
    Vertex*           m_vertices = nullptr;
};

// Dead particles stay in the tables, so they are skipped here. The drawing calls go through twice,
// to count and to write; both passes find the same particles because DisplayParticuleSystem holds
// the semaphore.
template <class Function>
void ForEachLive(const t_Particule_base* system, const Function& function)
{
    for (const t_Element* element : system->elements)
        for (const T_PARTICULE& particle : element->particles)
            if (particle.remainingLife > 0.0f)
                function(element, particle);
}

// --- Quads

void WriteQuad(const t_Particule_base* system, const t_Element* element, const T_PARTICULE& particle, T_QUAD_VERTEX* out)
{
    constexpr float        quarter = std::numbers::pi_v<float> / 2.0f;
    constexpr T_TEX_CUT    whole = {0.0f, 0.0f, 1.0f, 1.0f};
    const T_TEX_CUT&       cut = particle.cut ? *particle.cut : whole;
    // The particle is not moved from update to update here, so drag enters as one factor on the
    // velocity and one on the weight.
    const T_PARTICULE_DRAG drag = DragOf(system, &particle);
    const float            corners[QUAD_CORNERS][2] = {{cut.u0, cut.v0}, {cut.u0, cut.v1}, {cut.u1, cut.v1}, {cut.u1, cut.v0}};
    // The corners differ only in u, v and angle: all lie at the particle's position, and the
    // angles run from half a turn down in quarters. Age grows from 0, so a life of 4 seconds with
    // 3 left gives 0.25. The next colour exists for each state, as StatesOf allows 6 states at
    // most and there are 7 colours.
    for (uint32_t corner = 0; corner < QUAD_CORNERS; ++corner)
        out[corner] = {.position = particle.position,
                       .colour = system->colourWords[particle.colourState],
                       .nextColour = system->colourWords[particle.colourState + 1],
                       .u = corners[corner][0],
                       .v = corners[corner][1],
                       .age = 1.0f - particle.inverseLife * particle.remainingLife,
                       .sizeRate = element->sizeRate,
                       .velocity = particle.velocity * drag.way,
                       .rotationSpeed = element->rotationSpeed,
                       .weight = particle.weight * drag.fall,
                       .rotationAcceleration = element->rotationAcceleration,
                       .width = particle.size,
                       .height = particle.size,
                       .angle = particle.rotation + quarter * (2.0f - static_cast<float>(corner)),
                       .colourShare = particle.colourTime / particle.colourDuration};
}

void DrawQuads(const t_Particule_base* system)
{
    // The writer wants the number before the first quad, hence the separate count.
    uint32_t count = 0;
    ForEachLive(system, [&](const t_Element*, const T_PARTICULE&) { ++count; });
    cBatchWriter<T_QUAD_VERTEX, QUAD_CORNERS, BATCH_QUADS> writer(&_SfxBase.quads, count);
    ForEachLive(system, [&](const t_Element* element, const T_PARTICULE& particle)
    {
        // Null means that the buffer could not be locked; the quad is left out and the next one
        // tries again.
        if (T_QUAD_VERTEX* quad = writer.Next())
            WriteQuad(system, element, particle, quad);
    });
}

// --- Points

// The faster, the longer the tail.
uint32_t CountPoints(const T_PARTICULE& particle)
{
    constexpr uint8_t points[] = {1, 3, 3, 3, 4, 4, 4, 4, 4, 5, 5, 5, 6, 6, 6, 6, 7, 7, 7, 7, 8};
    // The square of the speed is the index, which saves the root. Speed 3 gives 9 and so 5 points;
    // from about 4.5 on it stays at the last entry, 8.
    const float       square = FDotProduct(particle.velocity, particle.velocity);
    return points[static_cast<uint32_t>(std::min(square, std::size(points) - 1.0f))];
}

void DrawPoints(const t_Particule_base* system)
{
    constexpr float tail = 0.04f;           // seconds
    uint32_t        count = 0;
    ForEachLive(system, [&](const t_Element*, const T_PARTICULE& particle) { count += CountPoints(particle); });
    cBatchWriter<T_POINT_VERTEX, 1, BATCH_POINTS> writer(&_SfxBase.points, count);
    ForEachLive(system, [&](const t_Element*, const T_PARTICULE& particle)
    {
        const uint32_t points = CountPoints(particle);
        // Never divides by 0, as the table starts at 1. The points go backwards from the particle:
        // at speed 3 its 5 points lie 3 * 0.04 / 5 = 0.024 apart.
        const fvector  step = particle.velocity * (-tail / static_cast<float>(points));
        for (uint32_t i = 0; i < points; ++i)
            if (T_POINT_VERTEX* point = writer.Next())
                *point = {particle.position + step * static_cast<float>(i), particle.size, particle.colour};
    });
}

// --- Systems

// The box that darkens a system: its owner's, else the scene's.
const t_object* FindShadedObject(const t_Particule_base* system, const t_scene* scene)
{
    // The owner comes first, so its own box wins over the scene's. A box without a texture counts
    // as none.
    for (const t_object* object : {static_cast<const t_object*>(system->owner), scene ? &scene->root : nullptr})
        if (object && object->shadowBoxNode && object->shadowBoxNode->texture)
            return object;
    return nullptr;
}

bool SetQuadPrograms(const t_Particule_base* system, bool isShaded)
{
    const bool                adds = (system->drawingMode & DRAW_ADD) != 0;
    const T_PROGRAM_RESOURCE* vertex = _SfxBase.programs[2 * isShaded + adds];
    const T_PROGRAM_RESOURCE* fragment = _SfxBase.programs[PARTICULE_FRAGMENT + isShaded];
    // Both are checked before either is set. If one could not be opened, the system is not drawn
    // at all.
    if (!vertex || !fragment)
        return false;
    SetVertexProgram(vertex);
    SetFragmentProgram(fragment);
    SetParticuleVertexDeclaration();
    SetColourWriteMaskN(0, WRITE_GREEN);        // glow alone: the distance stays that of what lies behind
    return true;
}

void SetQuadConstants(const t_Particule_base* system, const t_object* shaded)
{
    constexpr uint32_t lightRegister = 0, heatRegister = 2, vertexLightRegister = 27;
    const t_object*    owner = system->owner;
    // Without an owner the particles are already in world space.
    const FMATRIX*     world = owner ? &owner->absoluteMatrix : GetIdentityMatrix();
    const float        light[4] = {1.0f, 1.0f, 1.0f, system->selfIllumination}, heat[4] = {1.0f, 1.0f, 1.0f, system->heatBlur};
    // A system without an owner gives the same matrix twice, as its space does not move.
    SetWorldConstants(world, owner ? &owner->lastAbsoluteMatrix : world);
    SetVertexProgramConstants(vertexLightRegister, light, 1);
    SetFragmentProgramConstants(lightRegister, light, 1);
    SetFragmentProgramConstants(heatRegister, heat, 1);
    // Only the shaded programs read the box, and shaded is the object that SetQuadPrograms was
    // told of.
    if (!shaded)
        return;
    SetBoxProjectionConstants(shaded, world);
    BindShadowBoxTexture(shaded->shadowBoxNode->texture);
}

void DrawSystem(const t_Particule_base* system, const t_scene* scene)
{
    if (system->liveElements == 0 || !system->texture || (system->owner && system->owner->objectFlags & OBJ_HIDDEN))
        return;
    // Has to choose as CreateParticuleRings does, which makes only one of the two rings.
    const T_PARTICULE_RING& ring = _SfxBase.usesPrograms ? _SfxBase.quads : _SfxBase.points;
    const t_object*         shaded = FindShadedObject(system, scene);
    BindTextureClamped(0, system->texture);
    SetVertexStream(ring.vertices, ring.stride);
    if (!_SfxBase.usesPrograms)
    {
        SetDrawingMode(system->drawingMode);
        SetWorldMatrix(system->owner ? &system->owner->absoluteMatrix : GetIdentityMatrix());
        DrawPoints(system);
    }
    else if (SetQuadPrograms(system, shaded != nullptr))
    {
        SetDrawingMode(system->drawingMode);
        SetIndexBuffer(ring.indices);
        SetQuadConstants(system, shaded);
        DrawQuads(system);
    }
}
}

void CreateParticuleRings()
{
    if (!_SfxBase.isRunning)
        return;
    if (!_SfxBase.usesPrograms)
        return MakeRing(&_SfxBase.points, BATCH_POINTS, sizeof(T_POINT_VERTEX), FORMAT_POINTS);
    // Format 0, because the layout comes from the vertex declaration that SetQuadPrograms sets.
    MakeRing(&_SfxBase.quads, BATCH_QUADS * QUAD_CORNERS, sizeof(T_QUAD_VERTEX), 0);
    MakeQuadIndices(&_SfxBase.quads);
}

void ReleaseParticuleRings()
{
    // Goes through both rings, though only one is made: the other holds nulls. Clearing them lets
    // a second call find nothing to release, and lets Lock refuse until they are made again.
    for (T_PARTICULE_RING* ring : {&_SfxBase.quads, &_SfxBase.points})
    {
        if (ring->vertices)
            ReleaseVertexBuffer(ring->vertices);
        if (ring->indices)
            ReleaseIndexBuffer(ring->indices);
        *ring = {};
    }
}

static bool IsAnythingLive(const t_List* list)
{
    for (const t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        if (system->liveElements > 0)
            return true;
    return false;
}

void DisplayParticuleSystem(t_List* list, t_scene* scene)
{
    constexpr float plainPoint = 1.0f;      // pixels: a card that draws no larger ones shows nothing
    const cSemaphoreLock lock(&_SfxBase.lock);
    // Tested under the semaphore, since the control task may be emitting at the same moment.
    // Leaving here touches no drawing state.
    if (!IsAnythingLive(list) || _PicassoBase->skipDrawing || (!_SfxBase.usesPrograms && GetMaxPointSize() <= plainPoint))
        return;
    // Starts again with every list, so the value shown is that of the list drawn last.
    _SfxBase.shown = 0;
    ForgetRenderCaches();
    SetTextureConstantColour(COLOUR_WHITE);
    SetMipFilter(0, FILTER_NONE);           // their pictures are soft: finding the right level would cost more than the rest of a pixel
    if (_SfxBase.usesPrograms)
        SetSceneConstants(scene);
    else
        SetPointSpriteMode(POINT_SPRITES | POINT_SCALED);
    for (const t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        DrawSystem(system, scene);

    // From here on the states changed above are put back for whatever is drawn next.
    if (!_SfxBase.usesPrograms)
        SetPointSpriteMode(0);
    SetMipFilter(0, FILTER_POINT);
    SetFixedFormatDefault();
    SetFragmentProgram(nullptr);
    // SetQuadPrograms had narrowed this to green.
    SetColourWriteMaskN(0, WRITE_RED | WRITE_GREEN);
    ResetDrawingMode();
    SetDefaultDrawingMode();
    ForgetRenderCaches();
}

void DisplaySceneParticules(t_scene* scene)
{
    if (scene->particles)
        DisplayParticuleSystem(scene->particles, scene);
}
