// Follow values tie live numbers of the game to 3D objects: needles, bars, lamps and digits of a dashboard. The game
// declares named sources; objects name them in the FOLLOW_VAL section of their properties.
//
//     InitFollowValueList(&group, scene, "Dash");
//     T_FOLLOW_VALUE* speed = NewFollowValue(&group.sources, "SPEED"); ... its data, type and range ...
//     BindFollowValues(&scene->root.subResources, &group);
//     RemoveFollowValues(&group);
//     every frame: RefreshFollowValue for every source
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct T_DIGIT_DISPLAY;
struct T_FOLLOW_VALUE;
struct T_MATERIAL;

enum T_FOLLOW_KIND : uint16_t
{
    FOLLOW_POS, FOLLOW_ROT, FOLLOW_SCALE, FOLLOW_ANIM, FOLLOW_DIGIT, FOLLOW_SHOW, FOLLOW_HIDE, FOLLOW_COLOR, FOLLOW_ALIGN,
    FOLLOW_BLINK, FOLLOW_OPACITY, FOLLOW_TIME, FOLLOW_MATERIAL_ANIM, FOLLOW_TEXTURE_ANIM,
};

enum T_FOLLOW_DATA : uint16_t
{
    FOLLOW_U8, FOLLOW_S8, FOLLOW_U16, FOLLOW_S16, FOLLOW_U32, FOLLOW_S32, FOLLOW_FLOAT,
    FOLLOW_BITS = 9,            // 1 when all bits of the natural high are set in the word
};

enum T_FOLLOW_SIDE : uint32_t { FOLLOW_LEFT, FOLLOW_RIGHT, FOLLOW_TOP, FOLLOW_BOTTOM };

using T_FOLLOW_APPLY = void (*)(T_FOLLOW_VALUE* source, float value);

struct T_FOLLOW_VALUE : t_Node
{
    t_object*        object;                 // null while unbound
    uint16_t         kind;                   // T_FOLLOW_KIND
    uint16_t         dataType;               // T_FOLLOW_DATA
    const void*      data;                   // the game's variable
    float            offset, scale;          // (data + offset) * scale
    float            naturalLow, naturalHigh; // range of the source
    float            inputLow, inputHigh;    // clamped to this
    float            outputMin, outputMax;   // and mapped to this
    uint32_t         alignment;              // bit n: T_FOLLOW_SIDE n
    uint32_t         cameraMask;             // bit n clear: hidden in that camera, as for the next two
    uint32_t         gameModeMask;
    uint32_t         gameSubModeMask;
    uint32_t         axis;                   // 0 x, 1 y, 2 z
    fvector          base;                   // row of the object's matrix that turns or grows
    fvector          position;               // of the object when it was bound
    T_MATERIAL*      material;               // whose colour, opacity or picture follows, or null
    T_DIGIT_DISPLAY* digits;                 // owned, or null
    T_FOLLOW_APPLY   apply;                  // null before the section has named a kind
};

struct T_FOLLOW_VALUE_LIST
{
    t_scene*                  scene;
    bool                      report;               // unknown names of sources
    bool                      privateMaterials;     // objects get materials of their own
    T_LIST_OF<T_FOLLOW_VALUE> sources;
    T_FOLLOW_VALUE*           current;              // of the section being read
};

// What the exclusions of the sources refer to; the game sets them.
extern uint32_t CurrentCameraIndex;
extern uint32_t CurrentGameMode;
extern uint32_t CurrentGameSubMode;

void            InitFollowValueList(T_FOLLOW_VALUE_LIST* group, t_scene* scene, const char* name);
T_FOLLOW_VALUE* NewFollowValue(t_List* list, const char* name);
void            BindFollowValues(t_List* objects, T_FOLLOW_VALUE_LIST* group);
void            RemoveFollowValues(T_FOLLOW_VALUE_LIST* group);     // those that no object asked for
void            RefreshFollowValue(T_FOLLOW_VALUE* source);
float           EvaluateFollowValue(const T_FOLLOW_VALUE* source);
