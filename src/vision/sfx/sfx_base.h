// What the particle sources share.
#pragma once

#include "exec/Platform/task.h"
#include "picasso/display/card.h"
#include "vision/sfx/particle.h"

struct T_PROGRAM_RESOURCE;

enum T_PARTICULE_PROGRAM : uint32_t
{
    PARTICULE_VERTEX_BLEND, PARTICULE_VERTEX_ADD, PARTICULE_VERTEX_BOX_BLEND, PARTICULE_VERTEX_BOX_ADD,
    PARTICULE_FRAGMENT, PARTICULE_FRAGMENT_BOX, PARTICULE_PROGRAMS,
};

// Vertices are written one behind the other, and from the start again once the buffer is full.
struct T_PARTICULE_RING
{
    T_CARD_BUFFER* vertices;
    T_CARD_BUFFER* indices;         // of quads; null for points
    uint32_t       position;        // vertex that is written next
    uint32_t       capacity;        // vertices
    uint32_t       stride;          // bytes
};

struct T_SFX_BASE
{
    bool                isRunning;
    bool                usesPrograms;       // fixed at the start, as particles are stored differently
    t_Semaphore         lock;               // "Particle"
    t_Particule_base*   systems;            // all there are, in any list
    t_List              freeElements;
    t_List              blocks;             // of elements
    T_PROGRAM_RESOURCE* programs[PARTICULE_PROGRAMS];
    T_PARTICULE_RING    quads;              // one of the two is in use
    T_PARTICULE_RING    points;
    int32_t             shown;              // drawn in the last view
};
extern T_SFX_BASE _SfxBase;

// Seconds that an update lasts.
float GetParticulePeriod();

// --- Elements
t_Element* TakeParticuleElement(t_Particule_base* system);
void       ReturnParticuleElement(t_Particule_base* system, t_Element* element);

// --- Air that brakes the particles that the card moves: how much of their way and of their fall it leaves them
struct T_PARTICULE_DRAG
{
    float way, fall;
};
T_PARTICULE_DRAG DragOf(const t_Particule_base* system, const T_PARTICULE* particle);

// --- Colours over a particle's life
void UpdateParticuleColour(const t_Particule_base* system, T_PARTICULE* particle, float seconds);
void StepParticuleColourState(const t_Particule_base* system, T_PARTICULE* particle, float seconds);
