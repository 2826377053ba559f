#include "dynamics/contact.h"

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
    return AppendContact({CONTACT_SHAPE, CONTACT_SHAPE, shape, other, *frame, depth});
}

T_CONTACT* AddTriangleContact(const cGeom* shape, const T_COLLISION_TRIANGLE* triangle, const FMATRIX* frame, float depth)
{
    return AppendContact({CONTACT_SHAPE, CONTACT_TRIANGLE, shape, triangle, *frame, depth});
}
