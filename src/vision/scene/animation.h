// Animations of a scene: keyframes of objects and cameras, water, particles. The scene's set advances its frame in real
// time before every drawn frame and runs all of them.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "vision/scene/object.h"

struct T_ANIM;
struct T_ANIM_KIND;

enum T_ANIM_SET_FLAGS : uint32_t
{
    ANIM_SET_RUNNING = 0x1,
    ANIM_SET_RESTART = 0x2,
};

struct T_ANIM_SET : t_Handler           // "3D Animation"; its user data is the scene
{
    T_LIST_OF<T_ANIM> anims;        // "Anims"
    float             frameRate;    // frames a second
    float             speed;
    float             frame;
    double            seconds;      // that it has run; never starts again
    uint32_t          setFlags;     // T_ANIM_SET_FLAGS
    uint32_t          frameCount;
    T_TIMEUNIT        time;
};

enum T_ANIM_KIND_NUMBER : uint16_t
{
    ANIM_KEYFRAMES = 1,
    ANIM_WATER     = 2,
    ANIM_PARTICLES = 3,
};

// What an animation does; shared by the animations of copied objects.
struct T_ANIM_KIND
{
    uint16_t kind;                      // T_ANIM_KIND_NUMBER
    uint16_t useCount;
    void   (*update)(T_SCENE_ITEM* item, float frame);
    void   (*prepare)(T_ANIM* anim);    // may be null
    void   (*destroy)(T_ANIM_KIND* kind);
    void*    data;                      // allocated with the record
};

enum T_ANIM_FLAGS : uint32_t
{
    ANIM_RUNNING = 0x1,
    ANIM_LOOP    = 0xC,                 // either bit
};

enum T_ANIM_TRACK : uint32_t { TRACK_POSITION, TRACK_ROTATION, TRACK_FIELD_OF_VIEW, TRACK_ROLL, ANIM_TRACKS };

struct T_ANIM : t_Node
{
    T_ANIM_KIND*  kind;
    T_SCENE_ITEM* item;                 // object or camera
    uint32_t      cursors[ANIM_TRACKS]; // keys used last
    uint32_t      flags;                // T_ANIM_FLAGS
    fvector       orientation[3];       // the item's at the start
    float         speed;
};

// --- Keyframes. Between keys a value is value + step * frames since the key.
struct T_POS_KEY
{
    uint32_t frame;
    uint32_t frameCount;                // to the next key
    fvector  position;
    fvector  step;                      // a frame
};

struct T_ROT_KEY
{
    uint32_t frame;
    uint32_t frameCount;
    float    angle;                     // radians
    float    angleStep;
    FMATRIX  accumulated;               // of all keys before
    fvector  axis;
};

struct T_SCALAR_KEY
{
    uint32_t frame;
    uint32_t frameCount;
    float    value;
    float    step;
};

template <class Key>
struct T_KEY_TRACK
{
    uint32_t keyCount;
    uint32_t frameCount;
    Key*     keys;                      // owned
};

struct T_KEYFRAMES                      // data of ANIM_KEYFRAMES
{
    T_KEY_TRACK<T_POS_KEY>    position;
    T_KEY_TRACK<T_ROT_KEY>    rotation;
    T_KEY_TRACK<T_SCALAR_KEY> fieldOfView;
    T_KEY_TRACK<T_SCALAR_KEY> roll;
};

// --- Making
T_ANIM_SET*  GetSceneAnimSet(t_scene* scene);                               // made at the first call
T_ANIM_KIND* NewObjectAnim(t_scene* scene, const char* name, T_SCENE_ITEM* item);   // keyframes to be filled; or the item's own
T_ANIM_KIND* NewAnimKind(uint16_t kind, size_t dataSize);
T_ANIM*      NewAnim(t_scene* scene, const char* name, T_SCENE_ITEM* item, T_ANIM_KIND* kind);     // keeps the name's pointer
void         CopyObjectAnim(t_scene* scene, T_SCENE_ITEM* copy, const T_SCENE_ITEM* source);   // keyframes, shared
void         DeleteObjectAnim(T_SCENE_ITEM* item);
void         PrepareObjectAnim(T_SCENE_ITEM* item);                         // once its tracks and its place are final

// --- Running
void RunObjectAnim(T_SCENE_ITEM* item, float frame);
void SetObjectAnimFrame(t_object* object, float frame);                     // with all below it
void ApplySceneAnims(t_scene* scene, float frame);
void SetSceneAnimSpeed(t_scene* scene, float speed);                        // 1: as the scene file has it
void SetSceneAnimRunning(t_scene* scene, bool isRunning);                   // a new scene stands still

// --- Control of keyframes; other kinds are left alone
void StartObjectAnimation(T_SCENE_ITEM* item);
void SetObjectAnimFlags(T_SCENE_ITEM* item, uint32_t bits);
void ClearObjectAnimFlags(T_SCENE_ITEM* item, uint32_t bits);
void SetObjectAnimLoop(T_SCENE_ITEM* item, uint32_t bits);
void ResetObjectAnimation(T_SCENE_ITEM* item);
void SetAnimValue(T_SCENE_ITEM* item, float value);                         // speed; of water too
