// Walks the chunks of a scene file, depth first. Whatever the sizes in the file say, nothing is read beyond the chunk
// that encloses it.
#include <cstring>

#include "exec/core/log.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/vision_base.h"

// Turns the bytes of a scene into calls of the handlers in the rule tables. ReadSceneChunk checks
// a header and cuts out a reader for that chunk alone, FindRule looks up the tag, and ReadContent
// runs the handler, the nested chunks and the finish, in that order. The depth limit bounds this
// recursion.
constexpr uint32_t DEEPEST_CHUNK = 16;          // sound files need six levels

// The first match wins, containers before the tables. A tag without a rule yields null, and its
// chunk is passed over whole.
static const T_CHUNK_RULE* FindRule(uint16_t tag)
{
    static constexpr T_CHUNK_RULE containers[] = {
        {CHUNK_SCENE_FILE, nullptr, true}, {CHUNK_CONTENT, nullptr, true}, {CHUNK_KEYFRAMER, nullptr, true}};
    for (const std::span<const T_CHUNK_RULE> rules : {std::span<const T_CHUNK_RULE>(containers), ObjectChunks,
                                                      MaterialChunks, KeyframeChunks})
        for (const T_CHUNK_RULE& rule : rules)
            if (rule.tag == tag)
                return &rule;
    return nullptr;
}

std::string ReadChunkText(cByteReader& chunk)
{
    const size_t left = chunk.Left();
    const auto*  text = reinterpret_cast<const char*>(chunk.Take(0));
    const size_t length = left > 0 ? strnlen(text, left) : 0;
    const bool   isWhole = length < left && length <= MOST_NAME;
    // Skipping one byte more than is left spoils the reader on purpose, so callers see the failure
    // through Good().
    chunk.Skip(isWhole ? length + 1 : left + 1);
    return isWhole ? std::string(text, length) : std::string();
}

static void ReadContent(T_SCENE_LOADER& loader, const T_CHUNK_RULE& rule, cByteReader& chunk, uint32_t depth)
{
    if (rule.readFields)
        rule.readFields(loader, chunk);
    // The finish is not run on this path, so a handler must not rely on it after a short read.
    if (!chunk.Good())
    {
        myprintf(1, "%s: chunk %04X ends too early", loader.path.c_str(), rule.tag);
        return;
    }
    while (rule.hasChunks && chunk.Left() > 0 && ReadSceneChunk(loader, chunk, depth + 1))
        ;
    if (rule.finish)
        rule.finish(loader);
}

static void CountProgress(const T_SCENE_LOADER& loader, const uint8_t* position)
{
    // Multiplied in 64 bits, as 50 million bytes times 100 no longer fits in 32.
    if (!(loader.flags & SCENE_LOAD_SUBSCENE))
        _VisionBase.loadProgress = static_cast<uint32_t>(static_cast<uint64_t>(position - loader.file) * 100 / loader.fileSize) +
                                   loader.progressBase;
}

bool ReadSceneChunk(T_SCENE_LOADER& loader, cByteReader& from, uint32_t depth)
{
    const auto     tag = from.Read<uint16_t>();
    const auto     size = from.Read<uint32_t>();
    const size_t   left = from.Left();
    // The size includes the header; testing for the minimum first keeps the subtraction from
    // wrapping.
    if (!from.Good() || size < CHUNK_HEADER_SIZE || size - CHUNK_HEADER_SIZE > left || depth > DEEPEST_CHUNK)
    {
        myprintf(1, "%s: chunk %04X is damaged, its neighbours are left out", loader.path.c_str(), tag);
        return false;
    }
    const size_t   length = size - CHUNK_HEADER_SIZE;
    // This moves the enclosing reader past the chunk, so the next one is found however much the
    // handler reads.
    const uint8_t* data = from.Take(length);
    cByteReader    chunk(data, length);
    if (const T_CHUNK_RULE* rule = FindRule(tag))
        ReadContent(loader, *rule, chunk, depth);
    CountProgress(loader, data + length);
    return true;
}
