// Tire marks: a ring of quads on every drivable mesh. Wheels queue quads on the control task, the display task writes
// them into the vertex buffers once a frame; one lock guards the queues.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct T_MATERIAL;
struct T_TIRE_MARKS;

struct T_MARK_EDGE
{
    fvector  left, right;
    uint32_t leftColour, rightColour;       // 0xAARRGGBB
};

// A wheel's strip; zero bytes are a valid start.
struct T_MARK_CURSOR
{
    bool        started;
    T_MARK_EDGE last;
};

struct T_MARK_EMITTER
{
    T_MARK_CURSOR* cursor;
    t_object*      object;          // under the wheel; EndTireMark accepts none
    T_MARK_EDGE    edge;            // where the wheel touches now
    fvector        normal;
    uint8_t        cut;             // picture of the material's texture
};

T_TIRE_MARKS* CreateTireMarks(t_scene* scene, t_object* object, T_MATERIAL* material, uint32_t quads);
void          FreeTireMarks(t_object* object);
void          ClearTireMarks(t_object* object);
void          ClearSceneTireMarks(t_scene* scene);
void          AddTireMark(T_MARK_EMITTER* emitter);
void          EndTireMark(T_MARK_EMITTER* emitter);
void          UpdateTireMarks(t_scene* scene);
