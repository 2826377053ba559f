// Sound chunks of every kind in any order and nesting, with any content. A byte opens the chunk of that number, the next
// says how many bytes of content follow; 0 closes the chunk.
#include "scene_context.h"
#include "vision/file/scene_chunks.h"

static std::vector<uint16_t> tags;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartScenes();
    // A tag that stands in more than one rule table is entered again, which only makes it likelier
    // to be chosen.
    for (const std::span<const T_CHUNK_RULE> rules : {ObjectChunks, MaterialChunks, KeyframeChunks})
        for (const T_CHUNK_RULE& rule : rules)
            tags.push_back(rule.tag);
    return 0;
}

// Writes nested chunks into one buffer: a 2-byte tag, a 4-byte size, then content. Whatever is
// added goes into the innermost open chunk. m_open keeps offsets and not pointers, since the
// buffer moves as it grows.
class cChunkBuilder
{
public:
    void Open(uint16_t tag)
    {
        m_open.push_back(m_bytes.size());
        Add(&tag, sizeof(tag));
        // Four bytes that hold the place of the size until Close overwrites them.
        Add("size", 4);
    }

    void Close()
    {
        // The size counts from the tag, so it includes the header and all nested chunks: 3 bytes
        // of content give 9. A chunk must be open here.
        const auto size = static_cast<uint32_t>(m_bytes.size() - m_open.back());
        memcpy(&m_bytes[m_open.back() + 2], &size, sizeof(size));
        m_open.pop_back();
    }

    void Add(const void* bytes, size_t size)
    {
        const auto* first = static_cast<const uint8_t*>(bytes);
        m_bytes.insert(m_bytes.end(), first, first + size);
    }

    size_t Depth() const { return m_open.size(); }
    const std::vector<uint8_t>& Bytes() const { return m_bytes; }

private:
    std::vector<uint8_t> m_bytes;
    std::vector<size_t>  m_open;
};

// The engine beeps for meshes without any vertices, which takes time.
static void AddTriangle(cChunkBuilder* file)
{
    constexpr fvector  corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    constexpr uint16_t count = 3;
    file->Open(CHUNK_VERTICES);
    file->Add(&count, sizeof(count));
    file->Add(corners, sizeof(corners));
    file->Close();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    cByteReader   input(data, size);
    cChunkBuilder file;
    const auto    flags = input.Read<uint8_t>();
    file.Open(CHUNK_SCENE_FILE);
    while (input.Left() > 0)
    {
        const auto number = input.Read<uint8_t>();
        // At depth 1 a zero is skipped, so the outermost chunk stays open for all that follows.
        if (number == 0 && file.Depth() > 1)
            file.Close();
        if (number == 0)
            continue;
        const uint16_t tag = tags[number % tags.size()];
        file.Open(tag);
        if (tag == CHUNK_MESH)
            AddTriangle(&file);
        const size_t length = std::min<size_t>(input.Read<uint8_t>(), input.Left());
        file.Add(input.Take(length), length);
    }
    // Bytes is complete only after this, since each Close fills in a size.
    while (file.Depth() > 0)
        file.Close();
    TryScene(file.Bytes(), flags & (SCENE_LOAD_WELD | SCENE_LOAD_TEXTURES | SCENE_LOAD_FROZEN | SCENE_LOAD_BLOCKS));
    return 0;
}
