#include "dynamics/geometry/collision_properties.h"

#include "dynamics/geometry/geometry.h"
#include "exec/core/log.h"
#include "exec/script/script_user.h"
#include "vision/scene/object.h"
#include "vision/scene/property_section.h"

enum T_COLLISION_PROPERTY : uint16_t
{
    PROPERTY_TYPE,
    PROPERTY_MAX_TRIANGLE,
    PROPERTY_SURFACE,
};

static const T_SCRIPT_COMMAND COMMANDS[] = {
    {"TYPE", PROPERTY_TYPE, 1},
    {"MAX_TRIANGLE", PROPERTY_MAX_TRIANGLE, 1},
    {"SURFACE", PROPERTY_SURFACE, 1},
    {},
};

using T_SHAPE_MAKER = cGeom* (*)(t_object* object);

template <class T>
static cGeom* MakeShape(t_object* object)
{
    return new T(object, DEFAULT_TRIANGLE_CAPACITY);
}

static constexpr struct
{
    const char*   name;
    T_SHAPE_MAKER make;
} SHAPES[] = {
    {"AGGREGATE", MakeShape<cGeomAggregate>},
    {"BOX", MakeShape<cGeomOOBB>},
    {"CONE", MakeShape<cGeomCone>},
    {"CYLINDER", MakeShape<cGeomCylinder>},
    {"SPHERE", MakeShape<cGeom>},
    {"MESH", MakeShape<cGeomMesh>},
    {"HULL", MakeShape<cGeomHull>},
    {"GRID", MakeShape<cGeomGrid>},
};

static void BuildShape(t_object* object, const char* word)
{
    object->objectFlags &= ~OBJ_COLLISION;
    for (const auto& shape : SHAPES)
        if (CompareNoCase(shape.name, word) == 0)
        {
            cGeom* built = shape.make(object);      // an aggregate takes the children's shapes first
            delete object->shape;
            object->shape = built;
            return;
        }
    ENGINE_FAULT("Collision type %s not implemented yet ! Object %s", word, object->name);
}

static void CollisionPropertyCommand(uint16_t id, t_sList* fields)
{
    if (id == PROPERTIES_BEGIN || id == PROPERTIES_END)
        return;
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto* object = UserOf<t_object>(cursor);
    if (id == PROPERTY_TYPE)
        BuildShape(object, GetScriptUpperString(&cursor));
    else if (!object->shape)
        return;     // says something about a shape that isn't there
    else if (id == PROPERTY_MAX_TRIANGLE)
        SetTriangleCapacity(object->shape, static_cast<uint32_t>(std::max(GetScriptNumber(&cursor), 0)));
    else
        object->shape->SetSurface(GetSurfaceTypeFromName(GetScriptString(&cursor)));
}

cGeom* ReadCollisionProperties(t_object* object)
{
    ReadObjectPropertySection(object, "COLLISION", COMMANDS, CollisionPropertyCommand, 0);
    cGeom* shape = object->shape;
    object->shape = nullptr;
    return shape;
}
