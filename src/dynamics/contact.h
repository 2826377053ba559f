// The contacts of the current substep. Shapes report them, the solver turns them into forces in the same order.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

class cGeom;
struct T_COLLISION_TRIANGLE;

enum T_CONTACT_KIND : uint16_t
{
    CONTACT_NONE,
    CONTACT_SHAPE = 1,
    CONTACT_SURFACE = 2,        // a record that carries a surface number
    CONTACT_TRIANGLE = 3,
};

struct T_CONTACT
{
    uint16_t    firstKind;      // T_CONTACT_KIND
    uint16_t    secondKind;
    const void* first;
    const void* second;
    FMATRIX     frame;          // tangent, binormal, normal towards the first party, point; in the world
    float       depth;          // m along the normal, negative while the parties overlap
};

struct T_CONTACT_TABLE
{
    T_CONTACT* contacts;
    uint32_t   capacity;
    uint32_t   count;
};

// The world's table. Null while there is no world: contacts are dropped then, as when the table is full.
extern T_CONTACT_TABLE* ContactTable;

T_CONTACT* AddContact(const cGeom* shape, const cGeom* other, const FMATRIX* frame, float depth);
T_CONTACT* AddTriangleContact(const cGeom* shape, const T_COLLISION_TRIANGLE* triangle, const FMATRIX* frame, float depth);

// --- Solving
// Surface types of the two parties.
uint32_t GetContactSurface(const T_CONTACT* contact);
uint32_t GetContactOtherSurface(const T_CONTACT* contact);

// Pushes the bodies of the two parties apart, and slows their sliding.
void SolveContact(const T_CONTACT* contact);
