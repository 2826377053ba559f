// The keyframer's chunks: who hangs on whom, copies and dummies, and the tracks of animations.
#include <cmath>
#include <numbers>

#include "exec/memory/memory.h"
#include "vision/file/object_properties.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/scene/animation.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

// --- Nodes

template <bool IsTarget>
static void StartNode(T_SCENE_LOADER& loader, cByteReader&)
{
    // The chunks that follow fill this newest node through loader.node. loader.item stays null
    // until the header or the instance name brings an item, and until then StartTrack leaves
    // tracks out.
    loader.node = &loader.nodes.emplace_back();
    loader.node->parentId = NO_PARENT_NODE;
    loader.node->isTarget = IsTarget;
    loader.item = nullptr;
}

static void DropNode(T_SCENE_LOADER& loader)
{
    // Only the newest node can be dropped this way. With both pointers null the rest of its chunks
    // have no effect: the handlers ask for the node, the tracks for the item.
    loader.nodes.pop_back();
    loader.node = nullptr;
    loader.item = nullptr;
}

static void SetNodeItem(T_SCENE_LOADER& loader, T_SCENE_ITEM* item)
{
    loader.node->item = item;
    loader.item = item;
}

static t_object* CreateNodeObject(T_SCENE_LOADER& loader, const char* name, uint32_t flags)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    init.flags = flags;
    return CreateSubObject(&loader.scene->root, name, &init);
}

static T_SCENE_ITEM* FindItem(const t_List& list, const std::string& name)
{
    return static_cast<T_SCENE_ITEM*>(FindResourceInTree(list.head, name.c_str()));
}

// What a camera looks at is an object of its own, which may move.
static void CreateTarget(T_SCENE_LOADER& loader, std::string camera)
{
    constexpr std::string_view extension = ".TARGET";
    // Both "Cam" and "Cam.TARGET" lead to the camera Cam and a target named Cam.Target. The ending
    // is compared with case.
    if (camera.ends_with(extension))
        camera.resize(camera.size() - extension.size());
    auto*             context = static_cast<T_3D_CONTEXT*>(FindItem(loader.scene->contexts, camera));
    const std::string name = camera + ".Target";
    // A target without a camera gets OBJ_INSTANCE, which lets FindPlacedMatrix place it by a track
    // of one key. With a camera it is only hidden, and such a track doesn't place it.
    t_object*         target = CreateNodeObject(loader, name.c_str(), context ? uint32_t{OBJ_HIDDEN} : OBJ_HIDDEN | OBJ_INSTANCE);
    loader.node->name = name;
    SetNodeItem(loader, target);
    if (!context || !target)
        return;
    context->target = target;
    context->aim = {};
    target->targetRoot = context;
    if (context->properties.text)
        SetObjectUserProperties(loader.scene, target, context->properties.text, context->properties.size);
}

static void FindNodeItem(T_SCENE_LOADER& loader)
{
    const t_scene*     scene = loader.scene;
    const std::string& name = loader.node->name;
    // The first match wins: an object goes before a camera of the same name, a camera before a
    // light.
    for (const t_List* list : std::initializer_list<const t_List*>{&scene->root.subResources, &scene->contexts, &scene->lights})
    {
        if (T_SCENE_ITEM* item = FindItem(*list, name))
        {
            SetNodeItem(loader, item);
            return;
        }
    }
    // A node that names nothing in the scene is dropped, unless its name begins with
    // DUMMY_NODE_NAME: that one stays without an item, for ReadInstanceName to create the dummy.
    if (CompareNoCase(name.substr(0, sizeof(DUMMY_NODE_NAME) - 1).c_str(), DUMMY_NODE_NAME) != 0)
        DropNode(loader);
}

static void ReadNodeHeader(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const std::string name = ReadChunkText(chunk);
    chunk.Skip(2 * sizeof(uint16_t));
    const auto parentId = chunk.Read<uint16_t>();
    if (!loader.node || !chunk.Good())
        return;
    loader.node->name = name;
    loader.node->parentId = parentId;
    if (loader.node->isTarget)
        CreateTarget(loader, name);
    else
        FindNodeItem(loader);
}

static void ReadNodeId(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    if (loader.node)
        loader.node->id = chunk.Read<uint16_t>();
}

static void ReadPivot(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const auto x = chunk.Read<float>(), y = chunk.Read<float>(), z = chunk.Read<float>();
    // One test covers all three, since an infinity or NaN in one of them carries into the sum.
    if (!loader.node || !std::isfinite(x + y + z))
        return;
    // The pivot follows the scale recorded for the item, so the header must have come before: (2,
    // 0, 1) with a scale of 0.5 becomes (1, 0, 0.5). Without a record the scale is 1.
    const auto  scale = loader.scales.find(loader.node->item);
    const float factor = scale == loader.scales.end() ? 1.0f : scale->second;
    loader.node->pivot = fvector{x, y, z} * factor;
}

// --- Dummies and copies

static void CreateDummy(T_SCENE_LOADER& loader, const std::string& name)
{
    constexpr char groupMark = '_';
    // A leading underscore makes a group and is cut from the name, as isGroup moves the pointer on
    // by 1: "_Lamp" becomes an OBJ_LOD_GROUP called Lamp, "Lamp" an OBJ_DUMMY.
    const bool     isGroup = name.starts_with(groupMark);
    const uint32_t frozen = loader.flags & SCENE_LOAD_FROZEN ? uint32_t{OBJ_FROZEN} : 0;
    const uint32_t flags = (isGroup ? OBJ_LOD_GROUP : OBJ_DUMMY) | OBJ_INHERIT_V | OBJ_SPHERE_TEST | frozen;
    t_object*      dummy = CreateNodeObject(loader, name.c_str() + isGroup, flags);
    if (dummy)
        dummy->objectNumber = loader.objectNumber++;
    SetNodeItem(loader, dummy);
}

// A collision mesh lies in the world for good, so its copies get geometry of their own.
static bool IsFixed(const t_object* object)
{
    return object->objectFlags & OBJ_FROZEN && object->collisionType == COLLISION_MESH;
}

// A copy moves by its own tracks alone. Only an object from an object file has children yet, and its copy is one as well.
static void CreateCopy(T_SCENE_LOADER& loader, const std::string& name)
{
    auto*      original = static_cast<t_object*>(loader.node->item);
    const bool isFixed = IsFixed(original);
    // Done on the original before cloning, so that neither it nor the copy stays frozen. Parts
    // that are fixed collision meshes keep the flag.
    ApplyFuncToObjectTree(original, [](t_object* each)
    {
        if (!IsFixed(each))
            each->objectFlags &= ~uint32_t{OBJ_FROZEN};
    });
    t_object* copy = CloneObject(original, name.c_str(), CLONE_ENVIRONMENT_MAP);
    if (!copy)
        return;
    DeleteObjectAnim(copy);
    ApplyFuncToObjectTree(copy, [&](t_object* each)
    {
        each->objectFlags |= original->objectFlags & OBJ_FILE_OBJECT;
        each->objectNumber = loader.objectNumber++;
    });
    if (original->objectFlags & OBJ_FILE_OBJECT)
        loader.fileObjects.insert(copy);
    copy->userData = reinterpret_cast<uintptr_t>(copy);
    loader.node->name = name;
    loader.node->hasOwnGeometry = isFixed;
    loader.node->geometryPlace = copy->relativeMatrix;
    // From here on the tracks go to the copy, no longer to the original that the header found.
    SetNodeItem(loader, copy);
}

static void ReadInstanceName(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const std::string name = ReadChunkText(chunk);
    if (!loader.node || !chunk.Good())
        return;
    // The header must have come before: its name tells a dummy, its item is the original of a
    // copy. Cameras and lights are not copied.
    if (CompareNoCase(loader.node->name.c_str(), DUMMY_NODE_NAME) == 0)
        CreateDummy(loader, name);
    else if (loader.node->item && loader.node->item->type == RESOURCE_MODEL)
        CreateCopy(loader, name);
}

// --- Tracks

// One key places dummies and copies, which have no place of their own.
static FMATRIX* FindPlacedMatrix(T_SCENE_LOADER& loader)
{
    auto* object = loader.item->type == RESOURCE_MODEL ? static_cast<t_object*>(loader.item) : nullptr;
    return object && object->objectFlags & (OBJ_DUMMY | OBJ_INSTANCE) ? &object->relativeMatrix : nullptr;
}

// The keys that the chunk has room for; 0 leaves the track out.
static uint32_t StartTrack(T_SCENE_LOADER& loader, cByteReader& chunk, size_t keySize, uint32_t countMask = UINT32_MAX)
{
    constexpr size_t unused = 10;           // flags and two reserved words
    chunk.Skip(unused);
    const uint32_t keys = chunk.Read<uint32_t>() & countMask;
    // Dividing keeps a huge count from overflowing a product. With 36 bytes left and 18 for each
    // key a count of 3 doesn't fit; skipping past the end then spoils the reader, so Good() fails
    // and the track is left out.
    if (chunk.Left() / keySize < keys)
        chunk.Skip(chunk.Left() + 1);
    return loader.item && chunk.Good() ? keys : 0;
}

struct T_KEY_TIME
{
    uint32_t frame;
};

static T_KEY_TIME ReadKeyTime(cByteReader& chunk)
{
    // Takes 6 bytes and keeps the low 16 bits of the frame. The key sizes of the tracks include
    // them: 6 + 12 for a position, 6 + 16 for a turn, 6 + 4 for a scalar.
    const uint32_t frame = chunk.Read<uint32_t>() & 0xFFFF;
    chunk.Skip(sizeof(uint16_t));
    return {frame};
}

// Lights don't move.
static T_KEYFRAMES* GetKeyframes(T_SCENE_LOADER& loader)
{
    if (loader.item->type == RESOURCE_LIGHT)
        return nullptr;
    T_ANIM_KIND* kind = NewObjectAnim(loader.scene, loader.item->name, loader.item);
    return kind && kind->kind == ANIM_KEYFRAMES ? static_cast<T_KEYFRAMES*>(kind->data) : nullptr;
}

template <class Key>
static Key* AllocTrack(T_KEY_TRACK<Key>* track, uint32_t keys)
{
    // A track that comes twice replaces the earlier one. Without memory keyCount is 0, in step
    // with the null pointer.
    if (track->keys)
        FreeMem(track->keys);
    track->keys = static_cast<Key*>(AllocMemC(keys * sizeof(Key)));
    track->keyCount = track->keys ? keys : 0;
    return track->keys;
}

// Reads all keys and joins each to the one before with link(before, key, a frame's share of the way); 0 for keys of one frame.
template <class Key, class Read, class Link>
static void FillTrack(T_SCENE_LOADER& loader, cByteReader& chunk, T_KEY_TRACK<Key>* track, uint32_t count,
                      const Read& read, const Link& link)
{
    Key* keys = AllocTrack(track, count);
    for (uint32_t i = 0; keys && i < count; ++i)
    {
        keys[i].frame = ReadKeyTime(chunk).frame;
        read(&keys[i]);
        // The key read last sets the length, so keys should come in rising order: one at frame 30
        // makes a track of 31 frames, counted from 0.
        track->frameCount = keys[i].frame + 1;
        if (i == 0)
            continue;
        // Keys at 10 and 30 lie 20 frames apart, which makes a share of 0.05. A key that goes
        // back, 5 after 12, gives 0 instead of wrapping the unsigned difference.
        const uint32_t frames = keys[i].frame - std::min(keys[i].frame, keys[i - 1].frame);
        keys[i - 1].frameCount = frames;
        link(&keys[i - 1], keys[i], frames ? 1.0f / static_cast<float>(frames) : 0.0f);
    }
    T_ANIM_SET* set = GetSceneAnimSet(loader.scene);
    set->frameCount = std::max(set->frameCount, track->frameCount);
}

static fvector ReadPosition(cByteReader& chunk)
{
    // All 12 bytes are read even when the result is thrown away, so that the next key begins at
    // the right place.
    const auto x = chunk.Read<float>(), y = chunk.Read<float>(), z = chunk.Read<float>();
    return std::isfinite(x + y + z) ? fvector{x, y, z} : fvector{};
}

// The item's place in the world while the file is read.
static FMATRIX* GetItemMatrix(T_SCENE_ITEM* item)
{
    switch (item->type)
    {
    case RESOURCE_MODEL: return &static_cast<t_object*>(item)->relativeMatrix;
    case RESOURCE_VIEW_CONTEXT: return &static_cast<T_3D_CONTEXT*>(item)->camera.matrix;
    default: return &static_cast<T_LIGHT*>(item)->camera.matrix;
    }
}

static void ReadPositionTrack(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr size_t keySize = 18;
    const uint32_t   count = StartTrack(loader, chunk, keySize);
    if (count == 1)
    {
        ReadKeyTime(chunk);
        if (FMATRIX* matrix = FindPlacedMatrix(loader))
            PositionOf(*matrix) = ReadPosition(chunk);
        return;
    }
    T_KEYFRAMES* keyframes = count > 1 ? GetKeyframes(loader) : nullptr;
    if (!keyframes)
        return;
    // step is the way per frame: from x = 0 to x = 10 in 20 frames it is 10 * 0.05 = 0.5.
    FillTrack(loader, chunk, &keyframes->position, count, [&](T_POS_KEY* key) { key->position = ReadPosition(chunk); },
              [](T_POS_KEY* before, const T_POS_KEY& key, float share) { before->step = (key.position - before->position) * share; });
    // The keys count from the parent. A mesh has its place in the world already.
    if (keyframes->position.keyCount > 0 && !loader.scales.contains(loader.item))
        PositionOf(*GetItemMatrix(loader.item)) = keyframes->position.keys[0].position;
}

struct T_KEY_TURN
{
    float   angle;
    fvector axis;
};

static T_KEY_TURN ReadTurn(cByteReader& chunk)
{
    const auto angle = chunk.Read<float>();
    return {std::isfinite(angle) ? angle : 0.0f, ReadPosition(chunk)};
}

// A key holds the turn since the key before; in memory it stands where it begins.
static void ReadRotationTrack(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr size_t keySize = 22;
    const uint32_t   count = StartTrack(loader, chunk, keySize);
    if (count == 1)
    {
        ReadKeyTime(chunk);
        const T_KEY_TURN turn = ReadTurn(chunk);
        if (FMATRIX* matrix = FindPlacedMatrix(loader))
        {
            // The rotation is written over the matrix, so the position is kept aside and put back
            // after it.
            const fvector position = PositionOf(*matrix);
            FQUATERNION   rotation;
            FQuaternionFromAxisAngle(&turn.axis, &rotation, turn.angle);
            FQuaternionToFMatrix(&rotation, matrix);
            PositionOf(*matrix) = position;
        }
        return;
    }
    T_KEYFRAMES* keyframes = count > 1 ? GetKeyframes(loader) : nullptr;
    if (!keyframes)
        return;
    // Carries a turn from read to link, which FillTrack calls one after the other for the same
    // key. A second key at frame 20 with the angle 1 thus gives the first key, at frame 0, the
    // angle 1 and a step of 0.05.
    T_KEY_TURN turn = {};
    FillTrack(loader, chunk, &keyframes->rotation, count, [&](T_ROT_KEY*) { turn = ReadTurn(chunk); },
              [&turn](T_ROT_KEY* before, const T_ROT_KEY&, float share)
              {
                  before->angle = turn.angle;
                  before->angleStep = turn.angle * share;
                  before->axis = turn.axis;
              });
}

template <T_KEY_TRACK<T_SCALAR_KEY> T_KEYFRAMES::*Track>
static void ReadScalarTrack(T_SCENE_LOADER& loader, cByteReader& chunk, float unit)
{
    // Track names the member to fill. Unlike a position or a turn, a single key has no effect
    // here, and only the low 16 bits of the count are used.
    constexpr size_t keySize = 10;
    const uint32_t   count = StartTrack(loader, chunk, keySize, 0xFFFF);
    T_KEYFRAMES*     keyframes = count > 1 ? GetKeyframes(loader) : nullptr;
    if (!keyframes)
        return;
    FillTrack(loader, chunk, &(keyframes->*Track), count,
              [&](T_SCALAR_KEY* key)
              {
                  const auto value = chunk.Read<float>();
                  // Converted on reading, so the steps come out in the same unit: a roll of 90 is
                  // stored as about 1.571.
                  key->value = std::isfinite(value) ? value * unit : 0.0f;
              },
              [](T_SCALAR_KEY* before, const T_SCALAR_KEY& key, float share) { before->step = (key.value - before->value) * share; });
}

static void ReadFieldOfViewTrack(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    ReadScalarTrack<&T_KEYFRAMES::fieldOfView>(loader, chunk, 1.0f);
}

static void ReadRollTrack(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    ReadScalarTrack<&T_KEYFRAMES::roll>(loader, chunk, std::numbers::pi_v<float> / 180.0f);
}

static void ReadFrameRate(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    loader.frameRate = chunk.Read<int32_t>();
}

// The handlers work on the node and the item that earlier ones left in the loader, so a node's
// chunks must come in order: its start, the header, the instance name if there is one, then the
// tracks. Only CHUNK_TARGET_NODE starts a target, for which the header creates an object instead
// of looking for one.
static constexpr T_CHUNK_RULE rules[] = {
    {CHUNK_OBJECT_NODE, StartNode<false>, true},
    {CHUNK_LIGHT_NODE, StartNode<false>, true},
    {CHUNK_SPOT_NODE, StartNode<false>, true},
    {CHUNK_CAMERA_NODE, StartNode<false>, true},
    {CHUNK_TARGET_NODE, StartNode<true>, true},
    {CHUNK_NODE_HEADER, ReadNodeHeader},
    {CHUNK_NODE_ID, ReadNodeId},
    {CHUNK_INSTANCE_NAME, ReadInstanceName},
    {CHUNK_PIVOT, ReadPivot},
    {CHUNK_POSITION_TRACK, ReadPositionTrack},
    {CHUNK_ROTATION_TRACK, ReadRotationTrack},
    {CHUNK_FOV_TRACK, ReadFieldOfViewTrack},
    {CHUNK_ROLL_TRACK, ReadRollTrack},
    {CHUNK_FRAME_RATE, ReadFrameRate},
};
constinit const std::span<const T_CHUNK_RULE> KeyframeChunks = rules;
