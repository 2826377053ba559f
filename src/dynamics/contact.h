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
    uint8_t     firstSurface;   // T_SURFACE_TYPE
    uint8_t     secondSurface;
    uint16_t    times;          // that it counts: both directions of a pair may find the same touch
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

// Contacts that were added one after the other.
struct T_CONTACT_RANGE
{
    uint32_t first;
    uint32_t end;
};
void RepeatContacts(const T_CONTACT_RANGE& range);      // they count once more

// --- Solving
inline uint32_t GetContactSurface(const T_CONTACT* contact) { return contact->firstSurface; }
inline uint32_t GetContactOtherSurface(const T_CONTACT* contact) { return contact->secondSurface; }

// Pushes the bodies of the two parties apart, and slows their sliding.
void SolveContact(const T_CONTACT* contact);
