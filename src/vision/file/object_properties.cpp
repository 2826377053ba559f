/*
 * Turns the property text of a scene item into settings of objects, materials and cameras, and
 * connects objects with their event handlers. SetObjectUserProperties stores the text and reads
 * three sections with one command table; each line reaches UserPropertyCommand, which chooses the
 * reader by the type of the item. A T_READING carries the chosen material from one line to the
 * next. Some settings only take effect later: KILL leaves a flag for RemoveFlaggedObjects, and
 * EVENT names a handler that BindEventHandler fills in, so the properties have to be read before
 * either runs. Occluders have a section and a callback of their own.
 */
#include "vision/file/object_properties.h"

#include <algorithm>

#include "exec/core/log.h"
#include "vision/collision/collision_blocks.h"
#include "vision/collision/collision_occluder.h"
#include "vision/scene/context.h"
#include "vision/scene/material.h"
#include "vision/scene/property_section.h"
#include "vision/scene/scene.h"
#include "vision/scene/shared_block.h"
#include "vision/water/water.h"

namespace
{
// These ids have to stay below PROPERTIES_BEGIN, since UserPropertyCommand drops ids from there on
// before any reader sees them.
enum T_PROPERTY : uint16_t
{
    PROPERTY_VERSION, PROPERTY_HIDE, PROPERTY_KILL, PROPERTY_LOD_SIZE, PROPERTY_INHERIT_LOD, PROPERTY_ENV_MAP, PROPERTY_SHADOW_MAP,
    PROPERTY_SHADOW_MAP_ID, PROPERTY_OCCLUDER, PROPERTY_TYPE, PROPERTY_MAX_TRIANGLE, PROPERTY_SURFACE, PROPERTY_MESH_ANIM, PROPERTY_EVENT,
    PROPERTY_TIME, PROPERTY_VALUE, PROPERTY_FOV, PROPERTY_ZNEAR, PROPERTY_ZFAR, PROPERTY_DOF, PROPERTY_HIDE_OBJ, PROPERTY_MATERIAL,
    PROPERTY_MIP_BIAS, PROPERTY_Z_BIAS, PROPERTY_ALIGN,
};

// The sections DISPLAY, COLLISION and MATERIAL know all of them. Some only matter to those who build collision shapes.
constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"VERSION", PROPERTY_VERSION, 1}, {"HIDE", PROPERTY_HIDE, 1}, {"KILL", PROPERTY_KILL, 1}, {"LOD_SIZE", PROPERTY_LOD_SIZE, 2},
    {"INHERIT_LOD", PROPERTY_INHERIT_LOD, 1}, {"ENV_MAP", PROPERTY_ENV_MAP, 1}, {"SHADOW_MAP", PROPERTY_SHADOW_MAP, 1},
    {"SHADOW_MAP_ID", PROPERTY_SHADOW_MAP_ID, 1}, {"OCCLUDER", PROPERTY_OCCLUDER, 1}, {"TYPE", PROPERTY_TYPE, 1},
    {"MAX_TRIANGLE", PROPERTY_MAX_TRIANGLE, 1}, {"SURFACE", PROPERTY_SURFACE, 1}, {"MESH_ANIM", PROPERTY_MESH_ANIM, 1},
    {"EVENT", PROPERTY_EVENT, 1}, {"TIME", PROPERTY_TIME, 1}, {"VALUE", PROPERTY_VALUE, 1}, {"FOV", PROPERTY_FOV, 1},
    {"ZNEAR", PROPERTY_ZNEAR, 1}, {"ZFAR", PROPERTY_ZFAR, 1}, {"DOF", PROPERTY_DOF, 1}, {"HIDE_OBJ", PROPERTY_HIDE_OBJ, 1},
    {"MATERIAL", PROPERTY_MATERIAL, 1}, {"MIP_BIAS", PROPERTY_MIP_BIAS, 2}, {"Z_BIAS", PROPERTY_Z_BIAS, 1}, {"ALIGN", PROPERTY_ALIGN, 1}, {}};

// What the reading carries from line to line.
struct T_READING
{
    t_scene*    scene;
    T_MATERIAL* material;           // of the last MATERIAL line
};

// --- Objects

void ReadCollisionType(t_object* object, const char* word)
{
    struct T_TYPE_NAME
    {
        const char*      name;
        T_COLLISION_TYPE type;
        T_EVENT_TEST     test;
    };
    // These set type and event test together, so MESH also clears a test that was there before.
    constexpr T_TYPE_NAME types[] = {{"BOX", COLLISION_BOX, BoxEventTest}, {"PLANE", COLLISION_PLANE, PlaneEventTest},
                                     {"MESH", COLLISION_MESH, nullptr},
                                     {"RECTANGLE", COLLISION_RECTANGLE, BoxEventTest}};
    // For these the object keeps the event test it has; the empty test in the table is not
    // applied.
    constexpr T_TYPE_NAME typesWithoutTest[] = {{"HULL", COLLISION_HULL}, {"MULTIGRID", COLLISION_MULTI_GRID}};
    // Accepted without a fault, but the object keeps its type and test and only gains the
    // collision flag.
    constexpr const char* shapesOnly[] = {"AGGREGATE", "CONE", "CYLINDER", "SPHERE"};
    const auto isWord = [word](const char* name) { return CompareNoCase(word, name) == 0; };

    // Set before the word is looked up, so it holds for every word, known or not.
    object->objectFlags |= OBJ_COLLISION;
    for (const T_TYPE_NAME& each : types)
    {
        if (!isWord(each.name))
            continue;
        object->collisionType = each.type;
        object->eventTest = each.test;
        return;
    }
    for (const T_TYPE_NAME& each : typesWithoutTest)
    {
        if (!isWord(each.name))
            continue;
        object->collisionType = each.type;
        return;
    }
    if (std::none_of(std::begin(shapesOnly), std::end(shapesOnly), isWord))
        ENGINE_FAULT("Collision type %s not implemented yet ! Object %s", word, object->name);
}

void ReadMapFlags(t_object* object, const char* word, uint32_t flag, uint32_t dynamicFlag)
{
    // Any word turns the map on; DYNAMIC adds the second flag. Nothing is cleared here, so a later
    // line can't take back what an earlier one set.
    object->objectFlags |= flag | (CompareNoCase(word, "DYNAMIC") == 0 ? dynamicFlag : 0);
}

void ReadLodSize(t_object* object, T_FIELD_CURSOR* fields)
{
    // Level comes first on the line, then the percentage, and the cursor has to be read in that
    // order. A negative level becomes a huge unsigned number and fails the check below, just as
    // one that is too high does.
    const auto  level = static_cast<uint32_t>(GetScriptNumber(fields));
    const float percent = GetScriptFloat(fields);
    CreateObjectLODRecord(object);
    // The file gives percent, the object keeps a fraction: 25 becomes 0.25.
    if (level < MAX_LODS)
        object->lod->sizes[level] = percent * 0.01f;
}

void ReadInheritLod(t_object* object, bool inherits)
{
    // Both flags go before one is set, so they never stand together and the last line decides. An
    // object without such a line is left as it was.
    object->objectFlags &= ~uint32_t{OBJ_INHERIT_LOD | OBJ_NO_INHERIT_LOD};
    object->objectFlags |= inherits ? OBJ_INHERIT_LOD : OBJ_NO_INHERIT_LOD;
}

void ReadMeshAnimation(t_scene* scene, t_object* object, const char* word)
{
    constexpr T_WATER_CONFIG calmLake = {.flags = 16, .sizeX = 4.0f, .sizeY = 4.0f, .directionalPower = 2.0f,
                                         .waveSpeed = 1.0f, .amplitude = 7.0e-7f,
                                         .wind = {15.0f, 0.0f}, .powerX = 5, .powerY = 5, .seed = 0x1234};
    // Any other word is passed over without a message.
    if (CompareNoCase(word, "WATER") == 0)
        NewWaterAnimation(scene, object->name, object, &calmLake);
}

uintptr_t MillisecondsOf(int32_t seconds)
{
    // A positive time gets one second more: 5 gives 6000, while 0 stays 0. A negative one wraps in
    // 32 bits, so -1 gives 4294966296 and the upper half of a wider result stays empty. The
    // product is formed as a signed int, which limits the input to 2147482 seconds.
    return static_cast<uint32_t>((seconds > 0 ? seconds + 1 : seconds) * 1000);
}

bool ReadObjectProperty(t_scene* scene, t_object* object, uint16_t id, T_FIELD_CURSOR* fields)
{
    switch (id)
    {
    case PROPERTY_HIDE:
        // A zero leaves the object as it is; it doesn't show one that is already hidden.
        if (GetScriptNumber(fields) != 0)
            HideObject(object);
        return true;
    case PROPERTY_KILL: object->objectFlags |= OBJ_KILL; return true;
    case PROPERTY_LOD_SIZE: ReadLodSize(object, fields); return true;
    case PROPERTY_INHERIT_LOD: ReadInheritLod(object, GetScriptNumber(fields) != 0); return true;
    case PROPERTY_ENV_MAP: ReadMapFlags(object, GetScriptString(fields), OBJ_ENV_MAP, OBJ_DYNAMIC_ENV); return true;
    case PROPERTY_SHADOW_MAP: ReadMapFlags(object, GetScriptString(fields), OBJ_SHADOW_MAP, OBJ_DYNAMIC_SHADOW); return true;
    case PROPERTY_SHADOW_MAP_ID: object->shadowBoxIndex = static_cast<uint16_t>(GetScriptNumber(fields)); return true;
    case PROPERTY_TYPE: ReadCollisionType(object, GetScriptString(fields)); return true;
    case PROPERTY_MESH_ANIM: ReadMeshAnimation(scene, object, GetScriptString(fields)); return true;
    case PROPERTY_EVENT:
        object->objectFlags |= OBJ_EVENT;
        object->eventHandler = GetSceneEvent(scene, GetScriptString(fields));
        return true;
    // TIME and VALUE share userData, so of several such lines the last one counts.
    case PROPERTY_TIME: object->userData = MillisecondsOf(GetScriptNumber(fields)); return true;
    case PROPERTY_VALUE: object->userData = static_cast<uint32_t>(GetScriptNumber(fields)); return true;
    // False hands the line on to the material reader, which gets the same cursor. A case that
    // returns false must therefore not have read a field.
    default: return false;
    }
}

// --- Their materials

void ReadMaterialProperty(T_READING* reading, uint16_t id, T_FIELD_CURSOR* fields)
{
    constexpr T_VAL2STRING slots[] = {{SLOT_DIFFUSE, "DIFFUSE"}, {SLOT_REFLEXION, "REFLEXION"}, {SLOT_BUMP, "BUMP"}, {}};
    // A name that isn't found leaves no material, and the lines after it are then skipped instead
    // of going to the material before.
    if (id == PROPERTY_MATERIAL)
        reading->material = static_cast<T_MATERIAL*>(FindNode(reading->scene->materials.head, GetScriptString(fields)));
    if (!reading->material)
        return;
    if (id == PROPERTY_MIP_BIAS)
    {
        const uint32_t slot = FindV2SByString(slots, GetScriptString(fields));
        reading->material->mipBiases[slot] = GetScriptFloat(fields);
    }
    else if (id == PROPERTY_Z_BIAS)
    {
        // Limited before it is narrowed: 300 becomes 255, where the cast alone would make it 44.
        reading->material->zBias = static_cast<uint8_t>(std::clamp(GetScriptNumber(fields), 0, 255));
    }
}

// --- Cameras

void ReadCameraProperty(t_scene* scene, T_3D_CONTEXT* context, uint16_t id, T_FIELD_CURSOR* fields)
{
    constexpr float focus = 1.0f, fieldOfView = 0.7853982f;
    switch (id)
    {
    case PROPERTY_FOV: context->camera.fieldOfView = GetScriptFloat(fields); break;
    case PROPERTY_ZNEAR: context->camera.nearZ = GetScriptFloat(fields); break;
    case PROPERTY_ZFAR: context->camera.farZ = GetScriptFloat(fields); break;
    // Works with the fixed field of view above and not with the camera's own, so it makes no
    // difference whether FOV comes before or after DOF.
    case PROPERTY_DOF: SetDepthOfField(&context->depthOfField, focus, GetScriptFloat(fields), fieldOfView); break;
    case PROPERTY_HIDE_OBJ:
        context->hidden = static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, GetScriptString(fields)));
        break;
    }
}

void UserPropertyCommand(uint16_t id, t_sList* list)
{
    // The first field carries two pointers as integers: the item, and what was handed to
    // ReadObjectPropertySection as its last argument. The types here must match what
    // SetObjectUserProperties passes.
    const auto* first = static_cast<const T_SCRIPT_FIELD*>(FirstField(list));
    auto*       item = reinterpret_cast<T_SCENE_ITEM*>(first->user1);
    auto*       reading = reinterpret_cast<T_READING*>(first->user2);
    T_FIELD_CURSOR fields = FirstField(list);
    // A new section starts without a material, so a MATERIAL line has no effect beyond its own
    // section.
    if (id == PROPERTIES_BEGIN)
        reading->material = nullptr;
    if (id >= PROPERTIES_BEGIN || id == PROPERTY_VERSION)
        return;
    // The type of the item decides which cast is valid. Items that are neither camera nor model
    // are ignored.
    if (item->type == RESOURCE_VIEW_CONTEXT)
        ReadCameraProperty(reading->scene, static_cast<T_3D_CONTEXT*>(item), id, &fields);
    else if (item->type == RESOURCE_MODEL && !ReadObjectProperty(reading->scene, static_cast<t_object*>(item), id, &fields))
        ReadMaterialProperty(reading, id, &fields);
}

// --- Occluders

void OcclusionCommand(uint16_t id, t_sList* list)
{
    const auto*    first = static_cast<const T_SCRIPT_FIELD*>(FirstField(list));
    auto*          item = reinterpret_cast<T_SCENE_ITEM*>(first->user1);
    T_FIELD_CURSOR fields = FirstField(list);
    // The number is read last, and only for a model; TYPE 0 means that the object is no occluder.
    if (id >= PROPERTIES_BEGIN || item->type != RESOURCE_MODEL || GetScriptNumber(&fields) == 0)
        return;
    auto* object = static_cast<t_object*>(item);
    auto* scene = reinterpret_cast<t_scene*>(first->user2);
    // The object is itself the list node, so it has to leave its present list before it can join
    // the occluders. Whoever walks that list while calling this must already hold the next node.
    SubNode(object);
    AddTail(&scene->occluders, object);
    // An occluder no longer takes part in collision, even if a COLLISION section had set the flag.
    object->objectFlags = (object->objectFlags & ~uint32_t{OBJ_COLLISION}) | OBJ_OCCLUDER;
    // A second TYPE line replaces the occluder of the first; deleting null does nothing.
    delete object->occluder;
    object->occluder = new HullOccluder;
    object->occluder->Init(object);
}
}

void SetObjectUserProperties(t_scene* scene, T_SCENE_ITEM* item, const char* text, uint32_t length)
{
    constexpr char lineEnd[] = {'\n', '\r'};        // the last line is complete in any case
    // Ten characters of text take twelve here. No closing zero is added, so the stored length is
    // what marks the end.
    char* copy = NewSharedArray<char>(length + sizeof(lineEnd));
    std::copy_n(text, length, copy);
    std::copy_n(lineEnd, sizeof(lineEnd), copy + length);
    // Released only after the copy is made, so the text passed in may be the item's own present
    // one.
    ReleaseSharedBlock(item->properties.text);
    item->properties = {copy, length + static_cast<uint32_t>(sizeof(lineEnd))};

    // Lives on the stack and is reached through its address, so the callbacks may use it only
    // while the loop below runs.
    T_READING reading = {scene, nullptr};
    // The sections are read in this order wherever they stand in the text; where two set the same
    // property, the later name in the list wins.
    for (const char* section : {"DISPLAY", "COLLISION", "MATERIAL"})
        ReadObjectPropertySection(item, section, COMMANDS, UserPropertyCommand, reinterpret_cast<uintptr_t>(&reading));
}

void ReadOcclusionSection(t_scene* scene, t_object* object)
{
    constexpr static T_SCRIPT_COMMAND commands[] = {{"TYPE", 0, 1}, {}};
    ReadObjectPropertySection(object, "OCCLUSION", commands, OcclusionCommand, reinterpret_cast<uintptr_t>(scene));
}

// Goes through the given list alone and doesn't descend to the children of its objects. The
// current node disappears inside the loop, so the walk must not need it afterwards.
void RemoveFlaggedObjects(t_List* objects)
{
    for (t_object* object : NodesOf<t_object>(*objects))
        if (object->objectFlags & OBJ_KILL)
            RemoveResource(object);
}

// --- Events

void BindEventHandlerToObject(t_object* object, t_HandlerCommand function)
{
    t_Handler* event = object->eventHandler;
    if (!event)
        return;
    T_HANDLER_ARGS args = {0, reinterpret_cast<uintptr_t>(object), 0};
    // The query returns a name in the form of an integer. The function is taken only if that is
    // the name of the object's event; otherwise the event keeps the command it had.
    const auto*    name = reinterpret_cast<const char*>(function(event, HANDLER_QUERY, &args));
    if (!name || CompareNoCase(name, event->name) != 0)
        return;
    // Stored before the first real call, so the event already has its command while HANDLER_INIT
    // runs.
    event->command = function;
    function(event, HANDLER_INIT, &args);
}

// Gives the named event its id and offers the function to the whole object tree. An unknown event
// ends it before any object is asked. Which objects accept depends on the name the function itself
// reports, and HANDLER_INIT goes out once for each of them, even when several share one event.
void BindEventHandler(t_scene* scene, const char* name, uint16_t id, t_HandlerCommand function)
{
    t_Node* event = FindNode(scene->eventHandlers.head, name);
    if (!event)
        return;
    event->type = id;
    ApplyFuncToObjectTree(&scene->root, [function](t_object* object) { BindEventHandlerToObject(object, function); });
}
