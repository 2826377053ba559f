// Vertex handlers draw a scene's tables in batches: one handler for each pair of drawing mode and depth bias. The walk
// over the objects only queues tables; then the handlers draw, opaque ones first, and set what differs from the one before.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/table.h"
#include "picasso/display/drawing_mode.h"
#include "vision/render/vision_program.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_3D_CONTEXT;
struct T_MATERIAL;
struct T_TEXTURE;

struct T_MODE_CHANGE
{
    void       (*apply)(const T_MODE_STATE* state);
    T_MODE_STATE state;
};

struct T_VERTEX_HANDLER : t_Handler     // its refresh function draws the queue
{
    t_scene*          scene;
    uint32_t          useCount;                 // tables bound to it
    uint32_t          mode;                     // the tables' drawing mode
    uint32_t          materialKey;              // their z bias
    T_MODE_CHANGE     changes[MODE_GROUPS];     // against the handler before
    uint32_t          changeCount;
    T_TABLE_OF<t_vt*> queue;                    // of this frame
};

constexpr uint32_t HANDLER_MODE_MASK = 0x1FFFB;     // of a table's format

T_VERTEX_HANDLER* GetVertexHandler(t_scene* scene, uint32_t mode, uint32_t materialKey);   // one use more
void              ReleaseVertexHandler(T_VERTEX_HANDLER* handler);
void              FreeVertexHandler(t_Node* handler);                   // the destructor of the scene's list
uint32_t          UpdateHandlerStates(T_VERTEX_HANDLER* handler);       // number of changes
void              UpdateSceneHandlerStates(t_scene* scene);             // of all; after a change of the program level, too
void              ApplyHandlerStates(const T_VERTEX_HANDLER* handler);

// --- The queue
void QueueVertexTable(t_vt* table);
void UnqueueVertexTable(t_vt* table);                       // it is about to be freed
void SortHandlerQueue(T_VERTEX_HANDLER* handler);           // near ones first: what they hide needs no colours. Blended ones stay
void EmptyHandlerQueue(T_VERTEX_HANDLER* handler);
void EmptySceneHandlerQueues(t_scene* scene);

inline const T_TABLE_OF<t_vt*>& QueuedTables(const T_VERTEX_HANDLER* handler)
{
    return handler->queue;
}

// --- Drawing the queue
void DrawHandlerPrograms(t_Handler* handler);               // each table with the programs of its material
void DrawHandlerPlain(t_Handler* handler);                  // all with the override, without textures
void DrawHandlerFixed(T_VERTEX_HANDLER* handler);           // without programs

// Passes of their own use one pair for all tables. A pair of nulls ends that.
void SetProgramOverride(const T_PROGRAM_PAIR& pair);

// --- Constants of the programs. What was loaded last is not loaded again until ForgetRenderCaches.
void     ForgetRenderCaches();
void     SetCurrentPrograms(const T_PROGRAM_PAIR& pair);
void     SetSceneConstants(const t_scene* scene);           // lights, fog and the active context; null scene: the lights stay
void     SetContextConstants(const T_3D_CONTEXT* context);
void     SetNodeConstants(const t_vt* table);
void     SetWorldConstants(const FMATRIX* world, const FMATRIX* lastWorld);
void     SetMaterialConstants(const T_MATERIAL* material);
void     BindMaterialTexture(uint32_t stage, T_TEXTURE* texture);   // as the texture says
bool     SetNodeShadowConstants(const t_vt* table);         // true when a shadow map was bound
void     SetNodeFixedState(const t_vt* table);              // the same for fixed-function drawing

// --- For particles and flares
void SetTransposedConstants(const FMATRIX* matrix);
void SetBoxProjectionConstants(const t_object* object, const FMATRIX* world);
void SetColourConstant(const float colour[4]);
void SetAlphaColourConstant(const T_MATERIAL* material, float alpha);       // null: white
bool BindShadowBoxTexture(T_TEXTURE* texture);

// What takes a world position to a table's projected texture: the box of the owner seen from above, in its parent's space.
void CalcProjectorMatrix(const t_object* object, FMATRIX* out);
