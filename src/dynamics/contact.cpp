/*
 * Collects touches as records in the world's contact table: both adding functions build a record
 * that counts once, and AppendContact stores it or returns null when there is no table or no room.
 */
#include "dynamics/contact.h"

#include "dynamics/geometry/geom.h"
#include "vision/scene/material.h"

T_CONTACT_TABLE* ContactTable;

static T_CONTACT* AppendContact(const T_CONTACT& contact)
{
    if (!ContactTable || ContactTable->count >= ContactTable->capacity)
        return nullptr;
    T_CONTACT* record = &ContactTable->contacts[ContactTable->count++];
    *record = contact;
    return record;
}

T_CONTACT* AddContact(const cGeom* shape, const cGeom* other, const FMATRIX* frame, float depth)
{
    return AppendContact({CONTACT_SHAPE, CONTACT_SHAPE, static_cast<uint8_t>(shape->surface), static_cast<uint8_t>(other->surface), 1,
                          shape, other, *frame, depth});
}

T_CONTACT* AddTriangleContact(const cGeom* shape, const T_COLLISION_TRIANGLE* triangle, const FMATRIX* frame, float depth)
{
    // A triangle without a material counts as undefined ground.
    const uint8_t ground = triangle->material ? triangle->material->surface : uint8_t{SURFACE_UNDEFINED};
    return AppendContact({CONTACT_SHAPE, CONTACT_TRIANGLE, static_cast<uint8_t>(shape->surface), ground, 1, shape,
                          triangle, *frame, depth});
}

// The range must lie within the records already added. An empty one touches nothing, not even a
// table that is null.
void RepeatContacts(const T_CONTACT_RANGE& range)
{
    for (uint32_t i = range.first; i < range.end; ++i)
        ++ContactTable->contacts[i].times;
}
