/*
 * Keeps a scene's collision octree in a .cdb file beside the scene, so that it need not be built
 * at each load. LoadCollisionDataBase fills the block grid and then reads the file or, where it
 * can't be used, builds the octree and writes a new one. Triangles are stored as references into
 * the scene's own tables, so a file fits just the geometry it was made from, and the version and
 * load flags at its head are checked before anything else. The writer and the reader mirror each
 * other word for word, so a change to one needs the same in the other and a new CDB_VERSION.
 */
#include "vision/collision/collision_database.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "vision/collision/collision_blocks.h"
#include "vision/collision/collision_nodes.h"
#include "vision/file/scene_file.h"
#include "vision/scene/scene.h"

// The file: version, load flags, depth, min, max, step, then the root branch. A branch is a word 0 and, for each child, a
// presence word with the child's node behind it. A leaf is its count and that many references.
static constexpr int32_t  CDB_VERSION = 11;
// Both limits go to the octree's builder. The reader also holds a file to DEPTH_LIMIT.
static constexpr uint32_t LEAF_LIMIT = 20;
static constexpr uint32_t DEPTH_LIMIT = 400;

// Read straight from the file as raw bytes, so the order and width of the members are part of the
// format. The writer puts out the same three values one by one.
struct T_TRIANGLE_REFERENCE
{
    uint16_t objectNumber;
    uint16_t tableIndex;
    uint16_t face;
};
static constexpr size_t REFERENCE_SIZE = 6;
static_assert(sizeof(T_TRIANGLE_REFERENCE) == REFERENCE_SIZE);

// Load flags that don't change the geometry read as a level's: the build and the game then write the same file.
static uint32_t GeometryFlags()
{
    constexpr uint32_t others = SCENE_LOAD_TEXTURES | SCENE_LOAD_COLLISION_REQUIRED | SCENE_LOAD_CHECK_SOURCES;
    // The listed bits are replaced by those of a level load and the rest are kept. Two runs that
    // differ only in SCENE_LOAD_TEXTURES therefore get the same word.
    return (static_cast<uint32_t>(ResourceOpenArgument) & ~others) | (SCENE_LOAD_LEVEL & others);
}

static std::string PathOf(const t_scene* scene)
{
    std::string path(strlen(scene->name) + 1, '\0');
    StripExt(path.data(), scene->name);
    // Going through c_str() drops the zeros left behind the shortened name; otherwise the
    // extension would land after them. A scene "desert.vsf" gives "desert.cdb".
    return std::string(path.c_str()) + ".cdb";
}

// --- Writing

namespace
{

class cNodeWriter : public cGrowingWriter
{
public:
    void WriteNode(const T_OCTREE_NODE* node)
    {
        if (node->kind == OCTREE_LEAF)
            WriteLeaf(static_cast<const T_OCTREE_LEAF*>(node));
        else
            WriteBranch(static_cast<const T_OCTREE_BRANCH*>(node));
    }

private:
    void WriteLeaf(const T_OCTREE_LEAF* leaf)
    {
        // The count also tells the node's kind, since 0 stands for a branch. A leaf written here
        // must therefore hold at least one triangle.
        Write(leaf->count);
        for (const T_COLLISION_TRIANGLE* triangle : *leaf)
            Write(triangle->owner->objectNumber, triangle->tableIndex, triangle->face);
    }

    void WriteBranch(const T_OCTREE_BRANCH* branch)
    {
        Write(uint32_t{0});
        for (const T_OCTREE_NODE* child : branch->children)
        {
            // A missing child takes this one word and nothing more, which keeps the children in
            // their places when read back.
            Write(uint32_t{child != nullptr});
            if (child)
                WriteNode(child);
        }
    }
};

}

static void CountMesh(T_RESOURCE* resource, uintptr_t user)
{
    // The user value carries the address of the caller's counter.
    if (IsCollisionMesh(static_cast<t_object*>(resource)))
        ++*reinterpret_cast<uint32_t*>(user);
}

// Returns the number of collision meshes, not a size. Zero means that there was nothing to write
// and no file was touched.
uint32_t WriteCollisionDataBase(const t_scene* scene)
{
    uint32_t meshes = 0;
    ApplyFuncToHListData(const_cast<t_object*>(&scene->root), CountMesh, reinterpret_cast<uintptr_t>(&meshes));
    if (meshes == 0 || !scene->octree)
        return 0;

    cNodeWriter writer;
    writer.Write(CDB_VERSION, GeometryFlags(), scene->octree->depth);
    // Written by component but read back as whole vectors, which works as long as an fvector is
    // three packed floats.
    for (const fvector& corner : {scene->octree->min, scene->octree->max, scene->octree->step})
        writer.Write(corner.x, corner.y, corner.z);
    writer.WriteNode(scene->octree->root);

    const std::string path = PathOf(scene);
    if (SaveFile(path.c_str(), writer.Data(), writer.Size()) != FILE_OK)
        ENGINE_FAULT("Could not write to file %s, check Write permissions", path.c_str());
    return meshes;
}

// --- Reading

namespace
{

class cNodeReader
{
public:
    cNodeReader(cByteReader* reader, T_OCTREE* octree, const T_TRIANGLE_INDEX& index)
        : m_reader(reader), m_octree(octree), m_index(index)
    {
    }

    // The root is made along with the octree, so its word 0 is taken here and only its children
    // are read. A file whose root is a leaf is refused.
    bool ReadRoot() { return m_reader->Read<uint32_t>() == 0 && ReadBranch(m_octree->root, 1); }

private:
    bool ReadBranch(T_OCTREE_BRANCH* branch, uint32_t level)
    {
        // Bounds the recursion, with the root at level 1, so a damaged file can't run the stack
        // out.
        if (level > DEPTH_LIMIT)
            return false;
        // A presence word other than 1 leaves the child empty. Single reads aren't checked; Good()
        // answers for them after the loop.
        for (T_OCTREE_NODE*& child : branch->children)
            if (m_reader->Read<uint32_t>() == 1 && !ReadNode(&child, level))
                return false;
        return m_reader->Good();
    }

    bool ReadNode(T_OCTREE_NODE** node, uint32_t level)
    {
        const uint32_t count = m_reader->Read<uint32_t>();
        // Checks the count against what is left before looping over it: with 60 bytes left, a leaf
        // can hold at most 10 references.
        if (count > m_reader->Left() / REFERENCE_SIZE)
            return false;
        if (count == 0)
        {
            T_OCTREE_BRANCH* branch = NewOctreeBranch(m_octree);
            *node = branch;
            return ReadBranch(branch, level + 1);
        }

        std::vector<T_COLLISION_TRIANGLE*> triangles;
        for (uint32_t i = 0; i < count; ++i)
            if (T_COLLISION_TRIANGLE* triangle = ReadTriangle())
                triangles.push_back(triangle);
        // References that can't be resolved are dropped without failing the file. If none is left,
        // no leaf is made and the reading goes on.
        if (!triangles.empty())
            *node = NewOctreeLeaf(m_octree, triangles);
        return true;
    }

    T_COLLISION_TRIANGLE* ReadTriangle()
    {
        T_TRIANGLE_REFERENCE reference;
        m_reader->Read(&reference, sizeof reference);
        // The object number and table index find a run of triangles, and the face counts within
        // it. With first 120 and count 8, face 5 is triangle 125, while face 8 is refused.
        const auto table = m_index.find({reference.objectNumber, reference.tableIndex});
        if (table != m_index.end() && reference.face < table->second.count)
            return &m_octree->triangles[table->second.first + reference.face];

        // A file of another scene misses thousands: one box is enough.
        static constexpr char message[] = "Could not find triangle described by cdb in scene";
        if (m_hasReported)
            myprintf(0, "%s", message);
        else
            ENGINE_FAULT("%s", message);
        m_hasReported = true;
        return nullptr;
    }

    cByteReader*            m_reader;
    T_OCTREE*               m_octree;
    const T_TRIANGLE_INDEX& m_index;
    bool                    m_hasReported = false;
};

}

static bool IsFinite(const fvector& v)
{
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

// Null when the bytes are no octree of this scene under these load flags.
static T_OCTREE* ReadOctree(const t_scene* scene, cByteReader* reader)
{
    if (reader->Read<int32_t>() != CDB_VERSION || reader->Read<uint32_t>() != GeometryFlags())
        return nullptr;

    T_TRIANGLE_INDEX index;
    // Gives the index that the references are resolved with, so it must come before the nodes are
    // read.
    T_OCTREE* octree = NewOctree(scene, &index);
    octree->depth = reader->Read<int32_t>();
    for (fvector* corner : {&octree->min, &octree->max, &octree->step})
        reader->Read(corner, sizeof *corner);
    // The box is checked before the nodes, since damaged bytes can come out as NaN or infinity. On
    // any failure the partly filled octree is freed as a whole.
    if (IsFinite(octree->min) && IsFinite(octree->max) && IsFinite(octree->step) && cNodeReader(reader, octree, index).ReadRoot())
        return octree;
    FreeOctree(octree);
    return nullptr;
}

bool ReadCollisionDataBase(t_scene* scene)
{
    constexpr uint32_t encryptedCopyFirst = 1;
    uint8_t* bytes = LoadFile(PathOf(scene).c_str(), encryptedCopyFirst);
    if (!bytes)
        return false;
    // GetLoadFileSize takes no file, so it has to be asked before another one is loaded.
    cByteReader reader(bytes, GetLoadFileSize());
    T_OCTREE* octree = ReadOctree(scene, &reader);
    FreeMem(bytes);
    if (!octree)
        return false;
    // The old octree goes only once the new one is complete, so a failed read leaves the scene as
    // it was.
    FreeSceneOctree(scene);
    scene->octree = octree;
    return true;
}

bool CollisionDataBaseIsOlder(const t_scene* scene)
{
    const std::string path = PathOf(scene);
    // With a .crf copy beside it, the database never counts as older, whatever the times say.
    if (PlainFileExists((path + ".crf").c_str()))
        return false;
    T_FILETIME sceneTime, databaseTime;
    // Equal times don't count as older, nor does a file whose time can't be read.
    return GetFileModifiedData(scene->name, &sceneTime) && GetFileModifiedData(path.c_str(), &databaseTime) &&
           CompareFileDate(&sceneTime, &databaseTime) > 0;
}

// --- Loading

// Without its collision the level would let every truck fall through.
[[noreturn]] static void EndProgram(const char* reason)
{
    ENGINE_FAULT("%s", reason);
    // _Exit neither flushes streams nor runs destructors, so pending output has to be pushed out
    // first.
    fflush(nullptr);
    _Exit(EXIT_FAILURE);
}

// The reason begins the line that tells of the new file.
static void Rebuild(t_scene* scene, const char* reason)
{
    BuildCollisionOctree(scene, LEAF_LIMIT, DEPTH_LIMIT);
    // The line is logged only when the scene has collision meshes. The octree just built serves
    // this run in either case.
    if (WriteCollisionDataBase(scene) != 0)
        myprintf(1, "%s %s.cdb", reason, scene->name);
}

// With exitOnFailure a missing or unreadable file ends the program, but an outdated one is still
// rebuilt. The age is tested before the reading, so an old file isn't read for nothing. The block
// grid is filled first and doesn't depend on the file.
void LoadCollisionDataBase(t_scene* scene, bool exitOnFailure, float cellSize)
{
    FillSceneBlockGrid(scene, cellSize);

    if (!FileExists(PathOf(scene).c_str()))
    {
        if (exitOnFailure)
            EndProgram("Collision file not valid");
        Rebuild(scene, "cdb file not found or invalid, created");
    }
    else if (CollisionDataBaseIsOlder(scene))
        Rebuild(scene, "cdb file older than vsf, updated");
    else if (ReadCollisionDataBase(scene))
        myprintf(3, "Reading %s Collision DataBase", scene->name);
    else if (exitOnFailure)
        EndProgram("Can't read collision file");
    else
        Rebuild(scene, "Couldn't read collision file, created");
}
