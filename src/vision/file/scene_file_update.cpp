// Writes a scene file anew with a few changes in it. All else stays as it is there, byte for byte.
#include <algorithm>

#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "vision/file/material_maps.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_file.h"
#include "vision/file/scene_loader.h"
#include "vision/scene/material.h"
#include "vuzivov/matrix.h"

namespace
{
// One chunk within the file's bytes, which it only points to: they must outlive it. TakeChunk
// makes sure that size is at least that of the header, otherwise the subtraction in Content would
// wrap around.
struct T_CHUNK
{
    uint16_t       tag;
    const uint8_t* header;
    uint32_t       size;        // with the header

    cByteReader Content() const { return {header + CHUNK_HEADER_SIZE, size - CHUNK_HEADER_SIZE}; }
};

// False at the end, and where the file is damaged: the reader is no longer good then.
bool TakeChunk(cByteReader& from, T_CHUNK* chunk)
{
    if (from.Left() == 0)
        return false;
    const size_t start = from.Position();
    chunk->tag = from.Read<uint16_t>();
    chunk->size = from.Read<uint32_t>();
    // Back to the start, so that Take covers the header as well and a chunk can be copied in one
    // piece.
    from.Seek(start);
    // A size below that of the header can't be right, and a size of 0 would keep the loop on the
    // same spot for ever. Asking for one byte more than is left makes the reader fail instead, as
    // a size beyond the end does by itself.
    chunk->header = from.Take(chunk->size < CHUNK_HEADER_SIZE ? from.Left() + 1 : chunk->size);
    return from.Good();
}

// The text in the first chunk of that kind.
std::string TextIn(cByteReader parent, uint16_t tag)
{
    // The reader came by value, so the caller's own position doesn't move. Without such a chunk
    // the text is empty.
    for (T_CHUNK chunk; TakeChunk(parent, &chunk);)
        if (cByteReader content = chunk.Content(); chunk.tag == tag)
            return ReadChunkText(content);
    return {};
}

fvector ReadVector(cByteReader& from)
{
    // Declarators are initialised from left to right, which keeps the three reads in the order of
    // the file.
    const auto x = from.Read<float>(), y = from.Read<float>(), z = from.Read<float>();
    return {x, y, z};
}

// Walks through an old scene file and writes the new one at the same time. CopyAll goes down
// through the containers; each chunk below is either a material to replace, an object to move, or
// copied unchanged. Chunks whose content may change are opened and closed anew, because their size
// may change with it. made and isWhole tell afterwards whether all changes found their place and
// the old file could be read throughout.
class cUpdate
{
public:
    cUpdate(const T_SCENE_CHANGES& changes, T_RFILE* file) : m_changes(changes), m_file(file) {}

    void CopyAll(cByteReader from, std::span<const uint16_t> containers = CONTAINERS)
    {
        for (T_CHUNK chunk; TakeChunk(from, &chunk);)
        {
            // Only the next container on the way down is opened. With the list used up, inside
            // CHUNK_CONTENT, the test for empty() keeps front() from being called on nothing.
            if (!containers.empty() && chunk.tag == containers.front())
            {
                StartChunk(m_file, chunk.tag);
                CopyAll(chunk.Content(), containers.subspan(1));
                EndChunk(m_file);
            }
            else if (!ReplaceMaterial(chunk) && !MoveObject(chunk))
            {
                Copy(chunk);
            }
        }
        // TakeChunk also ends the loop at damage; only the reader's state tells that from the
        // regular end.
        isWhole = isWhole && from.Good();
    }

    size_t made = 0;        // changes
    bool   isWhole = true;

private:
    static constexpr uint16_t CONTAINERS[] = {CHUNK_SCENE_FILE, CHUNK_CONTENT};     // of materials and objects, the outer one first

    void Copy(const T_CHUNK& chunk) { WriteStruct(m_file, chunk.header, chunk.size); }

    // Writes the material from the running scene instead of the old chunk, then adds the old maps
    // that it doesn't know of. False means nothing was written, and the caller goes on with the
    // chunk.
    bool ReplaceMaterial(const T_CHUNK& chunk)
    {
        if (chunk.tag != CHUNK_MATERIAL || m_changes.materials.empty())
            return false;
        const std::string name = TextIn(chunk.Content(), CHUNK_MATERIAL_NAME);
        const auto        found = std::ranges::find_if(m_changes.materials, [&](const T_MATERIAL* each) { return each->name == name; });
        if (found == m_changes.materials.end())
            return false;
        StartChunk(m_file, chunk.tag);
        WriteMaterialContent(m_file, *found);
        CopyMissingMaps(chunk.Content(), *found);
        EndChunk(m_file);
        ++made;
        return true;
    }

    // The material doesn't know of pictures that couldn't be opened, such as all those of another program's model.
    void CopyMissingMaps(cByteReader before, const T_MATERIAL* now)
    {
        for (T_CHUNK chunk; TakeChunk(before, &chunk);)
        {
            const auto slot = static_cast<uint32_t>(std::ranges::find(MAP_CHUNKS, chunk.tag) - std::begin(MAP_CHUNKS));
            // Skips parts that aren't maps, and maps that WriteMaterialContent has written
            // already, which would otherwise be there twice.
            if (slot == std::size(MAP_CHUNKS) || HasNamedMap(now, slot))
                continue;
            const std::string picture = TextIn(chunk.Content(), CHUNK_MAP_NAME);
            // An empty slot alone doesn't say why it is empty. The old map stays when its picture
            // lies elsewhere than on the art drive or PathOfMissingMap gives a path for it;
            // otherwise the slot is taken as meant to be empty, and the map goes.
            if (!IsOnArtDrive(picture) || !PathOfMissingMap(picture).empty())
                Copy(chunk);
        }
    }

    bool MoveObject(const T_CHUNK& chunk)
    {
        if (chunk.tag != CHUNK_OBJECT)
            return false;
        cByteReader       content = chunk.Content();
        // Moves the reader past the name, so that the loop below starts at the first chunk of the
        // object.
        const std::string name = ReadChunkText(content);
        const auto        found = m_changes.ways.find(name);
        if (found == m_changes.ways.end())
            return false;
        StartChunk(m_file, chunk.tag);
        WriteText(m_file, name.c_str());
        for (T_CHUNK part; TakeChunk(content, &part);)
            part.tag == CHUNK_MESH ? MoveMesh(part, found->second) : Copy(part);
        EndChunk(m_file);
        isWhole = isWhole && content.Good();
        return true;
    }

    // Both its vertices and its own axes are in the world.
    void MoveMesh(const T_CHUNK& mesh, const FMATRIX& way)
    {
        // Vertices and placement must go the same way: if only one of them moved, the object's
        // axes would no longer fit its geometry.
        cByteReader content = mesh.Content();
        StartChunk(m_file, mesh.tag);
        for (T_CHUNK part; TakeChunk(content, &part);)
        {
            if (part.tag == CHUNK_VERTICES)
                MoveVertices(part, way);
            else if (part.tag == CHUNK_PLACEMENT)
                MovePlacement(part, way);
            else
                Copy(part);
        }
        EndChunk(m_file);
        isWhole = isWhole && content.Good();
        // Counted for the mesh, not for the object: one without a mesh adds nothing to made.
        ++made;
    }

    void MoveVertices(const T_CHUNK& chunk, const FMATRIX& way)
    {
        cByteReader content = chunk.Content();
        // The count stays as it was, only the positions change. For 3 vertices the content is 2 +
        // 3 * 12 = 38 bytes before and after.
        const auto  count = content.Read<uint16_t>();
        StartChunk(m_file, chunk.tag);
        WriteValues(m_file, count);
        for (uint32_t i = 0; i < count; ++i)
        {
            fvector position = ReadVector(content);
            ApplyFMatrixFV(&way, &position, &position);
            WriteValues(m_file, position);
        }
        EndChunk(m_file);
        isWhole = isWhole && content.Good();
    }

    void MovePlacement(const T_CHUNK& chunk, const FMATRIX& way)
    {
        cByteReader content = chunk.Content();
        // The file has only the axes and the position; whatever else the matrix holds comes from
        // the identity.
        FMATRIX     place = *GetIdentityMatrix();
        for (int axis = 0; axis < 3; ++axis)
            AxisOf(place, axis) = ReadVector(content);
        PositionOf(place) = ReadVector(content);
        MulFMatrix(&way, &place, &place);
        WriteValueChunk(m_file, chunk.tag, AxisOf(place, 0), AxisOf(place, 1), AxisOf(place, 2), PositionOf(place));
        isWhole = isWhole && content.Good();
    }

    // Only a reference, so the changes must live as long as the update.
    const T_SCENE_CHANGES& m_changes;
    T_RFILE*               m_file;
};
}

std::vector<uint8_t> SceneFileContent(const char* path)
{
    uint8_t* file = LoadCryptFile(path);
    if (!file)
        return {};
    // Copied so that the caller owns the bytes and the loaded block can be freed at once.
    std::vector<uint8_t> content(file, file + GetLoadFileSize());
    FreeMem(file);
    return content;
}

// A pass that only measures touches no file.
bool CanUpdateScene(std::span<const uint8_t> content, const T_SCENE_CHANGES& changes)
{
    T_RFILE* nothing = OpenChunkFile("", "wps", 0);
    if (!nothing)
        return false;
    cUpdate update(changes, nothing);
    update.CopyAll({content.data(), content.size()});
    CloseChunkFile(nothing);
    // Two materials and one moved object need made to be 3; a name that the file lacks leaves it
    // short. Empty content has to be refused on its own, since without any changes it would pass
    // as whole with 0 of 0 made.
    return !content.empty() && update.isWhole && update.made == changes.materials.size() + changes.ways.size();
}

bool SaveUpdatedScene(const char* path, std::span<const uint8_t> content, const T_SCENE_CHANGES& changes)
{
    // The result tells of the writing only; made and isWhole aren't looked at. Ask CanUpdateScene
    // first, with the same content and changes.
    return WriteChunkFile(path, [&](T_RFILE* file) { cUpdate(changes, file).CopyAll({content.data(), content.size()}); });
}
