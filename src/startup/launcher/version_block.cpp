#include "startup/launcher/version_block.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "exec/core/bytes.h"
#include "host/files/files.h"

// The block is a tree. A node has its length, the length of its value, a mark for text, a key, the value and its
// children, each on a multiple of 4 bytes from the block's start.
namespace
{
constexpr std::u16string_view BLOCK_KEY     = u"VS_VERSION_INFO";
constexpr size_t              NODE_NUMBERS  = 3 * sizeof(uint16_t);     // before the key
constexpr uint32_t            VERSION_MARK  = 0xFEEF04BD;               // begins the value of the whole block

using T_BYTES = std::span<const uint8_t>;

struct T_NODE
{
    std::u16string key;
    size_t         value;           // positions in the block
    size_t         children;
    size_t         end;
};

constexpr size_t Aligned(size_t position)
{
    return (position + 3) & ~size_t{3};
}

bool ReadNode(T_BYTES block, size_t position, T_NODE* node)
{
    cByteReader reader(block.data(), block.size());
    reader.Seek(position);
    const uint16_t length      = reader.Read<uint16_t>();
    const uint16_t valueLength = reader.Read<uint16_t>();
    const bool     isText      = reader.Read<uint16_t>() != 0;
    node->key.clear();
    while (const char16_t character = reader.Read<char16_t>())
        node->key += character;

    node->value    = Aligned(reader.Position());
    node->children = Aligned(node->value + valueLength * (isText ? sizeof(char16_t) : 1));
    node->end      = position + length;
    return reader.Good() && length > 0 && node->end <= block.size();
}

bool FindChild(T_BYTES block, const T_NODE& parent, std::u16string_view key, T_NODE* child)
{
    for (size_t position = parent.children; position < parent.end; position = Aligned(child->end))
    {
        if (!ReadNode(block, position, child))
            return false;
        if (child->key == key)
            return true;
    }
    return false;
}

// Names of products and files: what lies beyond ASCII is left out.
std::string ReadText(T_BYTES block, const T_NODE& node)
{
    cByteReader reader(block.data(), node.end);
    reader.Seek(node.value);
    std::string text;
    while (const char16_t character = reader.Read<char16_t>())
        if (character < 0x80)
            text += static_cast<char>(character);
    return text;
}

std::string ReadName(T_BYTES block, const T_NODE& names, std::u16string_view key)
{
    T_NODE node;
    return FindChild(block, names, key, &node) ? ReadText(block, node) : "";
}

// Four numbers of 16 bits, of which the lower bytes count.
bool ReadVersion(T_BYTES block, const T_NODE& root, uint32_t* version)
{
    cByteReader reader(block.data(), root.end);
    reader.Seek(root.value);
    const uint32_t mark = reader.Read<uint32_t>();
    reader.Skip(sizeof(uint32_t));
    const uint32_t high = reader.Read<uint32_t>();
    const uint32_t low  = reader.Read<uint32_t>();
    *version            = (high >> 16) << 24 | (high & 0xFF) << 16 | (low >> 16 & 0xFF) << 8 | (low & 0xFF);
    return reader.Good() && mark == VERSION_MARK;
}

// Nothing else in a program begins like the block, so there is no need to follow the tables that lead to it.
T_BYTES FindBlock(T_BYTES file)
{
    const auto* key   = reinterpret_cast<const uint8_t*>(BLOCK_KEY.data());
    const auto  found = std::search(file.begin(), file.end(), key, key + BLOCK_KEY.size() * sizeof(char16_t));
    const size_t position = static_cast<size_t>(found - file.begin());
    return found == file.end() || position < NODE_NUMBERS ? T_BYTES() : file.subspan(position - NODE_NUMBERS);
}
}

bool ReadProgramInfo(const char* path, T_PROGRAM_INFO* info)
{
    std::vector<uint8_t> file;
    if (!ReadWholeFile(path, &file))
        return false;

    const T_BYTES block = FindBlock(file);
    T_NODE        root, languages, names;
    uint32_t      version;
    if (!ReadNode(block, 0, &root) || !ReadVersion(block, root, &version))
        return false;
    *info = {.version = version};
    if (!FindChild(block, root, u"StringFileInfo", &languages) || !FindChild(block, languages, u"000004b0", &names))
        return true;
    info->productName  = ReadName(block, names, u"ProductName");
    info->internalName = ReadName(block, names, u"InternalName");
    return true;
}
