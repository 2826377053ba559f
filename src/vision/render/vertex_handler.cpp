// The batches of a scene's drawing: their life, their state changes and their queues.
#include "vision/render/vertex_handler.h"

#include <algorithm>

#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"

// Keeps a scene's drawing batches in a list ordered by priority, where each handler stores just
// the state changes against the one before it. Tables share a handler through a use count; during
// a frame they are queued in it, perhaps sorted, drawn and dropped. Because the changes are
// relative, adding or removing a handler means working out its successor's again, and handlers
// have to be applied in list order without leaving one out.
constexpr uint32_t FIRST_MODE = DRAW_CONSTANT_COLOUR;       // before the first handler, as ResetDrawingMode leaves it
constexpr uint32_t QUEUE_STEP = 32;

// Opaque tables come before those that only test alpha, blended ones after them, added ones last; within each kind
// those that lie on others come later.
static int16_t HandlerPriority(uint32_t mode, uint32_t materialKey)
{
    // A larger product gives a lower priority: mode 0x100 with key 0 gives -1, with key 1 -2, and
    // mode 0x10000 with key 0 gives -256. Masked modes reach at most 0x1FF after the shift, so
    // keys up to 63 stay within 15 bits (511 * 64 = 32704); above that the product can wrap.
    return static_cast<int16_t>(-static_cast<int32_t>((mode >> 8) * (materialKey + 1) & 0x7FFF));
}

static T_VERTEX_HANDLER* FindVertexHandler(const t_scene* scene, uint32_t mode, uint32_t materialKey)
{
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        if (handler->mode == mode && handler->materialKey == materialKey)
            return handler;
    return nullptr;
}

T_VERTEX_HANDLER* GetVertexHandler(t_scene* scene, uint32_t mode, uint32_t materialKey)
{
    // Handlers store the masked mode, so the search must compare with the same bits; otherwise
    // formats that differ elsewhere would never find their handler.
    mode &= HANDLER_MODE_MASK;
    if (T_VERTEX_HANDLER* known = FindVertexHandler(scene, mode, materialKey))
    {
        ++known->useCount;
        return known;
    }
    auto* handler = static_cast<T_VERTEX_HANDLER*>(NewHandler(&scene->vertexHandlers, nullptr, DrawHandlerPrograms, "Vertex handler",
                                                              HandlerPriority(mode, materialKey), sizeof(T_VERTEX_HANDLER), scene));
    if (!handler)
        return nullptr;
    handler->scene = scene;
    handler->useCount = 1;
    handler->mode = mode;
    handler->materialKey = materialKey;
    AddTable(&handler->queue, sizeof(t_vt*), QUEUE_STEP);
    // Scene and mode have to be in place by now. Apart from the new handler just its successor has
    // a new predecessor, so those two are enough.
    UpdateHandlerStates(handler);
    if (T_VERTEX_HANDLER* next = NextOf(handler))
        UpdateHandlerStates(next);
    return handler;
}

void FreeVertexHandler(t_Node* node)
{
    SubTable(&static_cast<T_VERTEX_HANDLER*>(node)->queue);
    DelHandler(node);
}

void ReleaseVertexHandler(T_VERTEX_HANDLER* handler)
{
    if (--handler->useCount > 0)
        return;
    // The scene is read before the handler that holds it is freed.
    t_scene* scene = handler->scene;
    FreeVertexHandler(handler);
    UpdateSceneHandlerStates(scene);
}

// --- What each one changes

void UpdateSceneHandlerStates(t_scene* scene)
{
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        UpdateHandlerStates(handler);
}

uint32_t UpdateHandlerStates(T_VERTEX_HANDLER* handler)
{
    const bool      isFirst = handler->scene->vertexHandlers.head == handler;
    // The head has no handler before it, so its pred must not be read as one.
    const uint32_t  before = isFirst ? FIRST_MODE : static_cast<T_VERTEX_HANDLER*>(handler->pred)->mode;
    const uint32_t* masks = _PicassoBase->shaderLevel ? ProgramModeMasks : FixedModeMasks;

    void (*decoded)(uint32_t) = nullptr;
    handler->changeCount = 0;
    for (uint32_t group = 0; group < MODE_GROUPS; ++group)
    {
        if (!((before ^ handler->mode) & masks[group]))
            continue;
        // Neighbouring groups can share a decode function; it then runs once for the run of them,
        // before the first fill. A group without a change is passed over and does not break the
        // run.
        if (ModeFunc.decode[group] != decoded)
            ModeFunc.decode[group](handler->mode);
        decoded = ModeFunc.decode[group];
        T_MODE_CHANGE& change = handler->changes[handler->changeCount++];
        change.apply = ModeFunc.apply[group];
        ModeFunc.fill[group](&change.state, handler->mode);
    }
    return handler->changeCount;
}

void ApplyHandlerStates(const T_VERTEX_HANDLER* handler)
{
    for (uint32_t i = 0; i < handler->changeCount; ++i)
        handler->changes[i].apply(&handler->changes[i].state);
    NoteDrawingMode(handler->mode);
    SelectPolygonRasteriser(handler->mode);
}

// --- The queue

void QueueVertexTable(t_vt* table)
{
    if (!table->handler)
        return;
    // A table may be queued more than once, and the field counts its entries.
    AddTableEntryResize(&table->handler->queue, &table, QUEUE_STEP);
    ++table->queued;
}

void UnqueueVertexTable(t_vt* table)
{
    if (!table->queued)
        return;
    T_TABLE*   queue = &table->handler->queue;
    const auto tables = EntriesOf<t_vt*>(*queue);
    // Takes out each entry of the table and keeps the order of the rest: A B A C without A becomes
    // B C, count 2. The write position has to follow the count, or the next entry would be added
    // behind a gap. Call this while the table still has its handler.
    queue->count = static_cast<uint32_t>(std::remove(tables.begin(), tables.end(), table) - tables.begin());
    queue->next = queue->data + queue->count * sizeof(t_vt*);
    table->queued = 0;
}

void SortHandlerQueue(T_VERTEX_HANDLER* handler)
{
    if (handler->mode & (VT_BLEND | VT_ADD | VT_TRANSLUCENT))
        return;
    std::ranges::stable_sort(handler->queue, {}, [](const t_vt* table)
    {
        // Squared distance from the camera, which is the origin of view space, orders as well as
        // the distance itself. Tables without an owner count as 0 and come first.
        const fvector centre = table->owner ? table->owner->centre.view : fvector{};
        return FDotProduct(centre, centre);
    });
}

void EmptyHandlerQueue(T_VERTEX_HANDLER* handler)
{
    // The marks are cleared through the entries, so this comes before the queue is emptied.
    for (t_vt* table : QueuedTables(handler))
        table->queued = 0;
    EmptyTable(&handler->queue);
}

void EmptySceneHandlerQueues(t_scene* scene)
{
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        EmptyHandlerQueue(handler);
}
