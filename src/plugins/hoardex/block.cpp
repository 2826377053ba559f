// A file holds the counted path of the folder and a list. A list is a 32-bit count and its entries; an entry is a counted
// name, one byte that is 1 for a folder, and then the folder's list or the file's size in 64 bits.
#include "plugins/hoardex/block.h"

#include <algorithm>
#include <memory>

#include "exec/file/file.h"
#include "host/files/files.h"
#include "tools/frame/paths.h"
#include "tools/frame/record_file.h"

namespace
{
// Turns a folder on disk into a tree of entries, and writes and reads that tree as a record.
// WriteEntries and ReadEntries mirror each other field by field and have to change together, as
// nothing in the data names its fields. BlockHandler offers these functions to the resource system
// as commands, and BlockList registers it along with the shared list before handing that out.
t_List s_blocks;

// A file "a" of 10 bytes alone in a list gives the count 1, the counted name, a byte 0 and the
// 64-bit 10. An empty folder still writes its count of 0, which the reader relies on.
void WriteEntries(cRecordWriter& record, const T_BLOCK_ENTRIES& entries)
{
    record.Write(uint32_t(entries.size()));
    for (const T_BLOCK_ENTRY& entry : entries)
    {
        record.Text(entry.name);
        record.Write(uint8_t{entry.isFolder});
        if (entry.isFolder)
            WriteEntries(record, entry.entries);
        else
            record.Write(entry.size);
    }
}

bool ReadEntries(cByteReader& reader, uint32_t depth, T_BLOCK_ENTRIES* entries)
{
    const uint32_t count = reader.Read<uint32_t>();
    // Scan fills lists down to depth 31 and leaves the folders in those empty. So a list at depth
    // 32 is accepted with a count of 0 and refused with more, which also bounds the recursion for
    // a damaged file.
    if (count > 0 && depth > DEEPEST_BLOCK_FOLDER)
        return false;
    // The count comes from the file and may promise more than there is, so the loop also ends as
    // soon as the reader runs out.
    for (uint32_t i = 0; i < count && reader.Good(); ++i)
    {
        T_BLOCK_ENTRY& entry = entries->emplace_back();
        entry.name           = ReadCountedText(reader);
        entry.isFolder       = reader.Read<uint8_t>() != 0;
        if (!entry.isFolder)
            entry.size = reader.Read<uint64_t>();
        else if (!ReadEntries(reader, depth + 1, &entry.entries))
            return false;
    }
    return reader.Good();
}

bool WriteBlock(const T_BLOCK* block)
{
    cRecordWriter record;
    record.Text(block->folder);
    WriteEntries(record, block->entries);
    return SaveRecord(block->name, RESOURCE_BLOCK, record);
}

T_BLOCK* LoadBlock(const char* path)
{
    // Holds the block until the read has succeeded, so that one that was read halfway is deleted
    // on return.
    auto       block = std::make_unique<T_BLOCK>();
    const bool read  = LoadRecord(path, RESOURCE_BLOCK, [&block](cByteReader& reader) { return ReadBlock(reader, block.get()); });
    return read ? block.release() : nullptr;
}

void FreeBlock(t_Node* node)
{
    // The node leaves its list first, or its neighbours would point at freed memory.
    SubNode(node);
    delete static_cast<T_BLOCK*>(node);
}

uintptr_t BlockHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Means something only for the free and save commands. For the open command the same value is
    // a path.
    auto* block = reinterpret_cast<T_BLOCK*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:        return reinterpret_cast<uintptr_t>(new T_BLOCK{});
    case HANDLER_INIT:          return args->object;
    case HANDLER_KILL:          SubResourceList(&s_blocks, 0); return 0;
    case RESOURCE_COMMAND_FREE: delete block; return 0;
    case RESOURCE_COMMAND_SAVE: return WriteBlock(block);
    case RESOURCE_COMMAND_OPEN: return reinterpret_cast<uintptr_t>(LoadBlock(reinterpret_cast<const char*>(args->value)));
    default:                    return 0;
    }
}

// Links to folders are not followed: they may lead in a circle.
bool Scan(const std::string& folder, uint32_t depth, const std::function<bool(const std::string&)>& entering, T_BLOCK_ENTRIES* entries)
{
    std::vector<T_FILE_INFO> found;
    ListFolder(folder.c_str(), &found);
    // Folders come first, and within both groups the order of ListFolder is kept.
    std::stable_partition(found.begin(), found.end(), std::mem_fn(&T_FILE_INFO::isFolder));
    for (const T_FILE_INFO& info : found)
    {
        entries->push_back({info.name, info.isFolder, info.isFolder ? 0 : info.size});
        // The entry is already in the list, so a folder that is not entered is still shown, but
        // empty. False starts with the entering function and passes up through each level, which
        // ends the whole scan.
        if (info.isFolder && !info.isLink && depth < DEEPEST_BLOCK_FOLDER
            && !(entering(info.name) && Scan(JoinPath(folder, info.name), depth + 1, entering, &entries->back().entries)))
            return false;
    }
    return true;
}
}

t_List* BlockList()
{
    constexpr uint32_t TAG = 0x00424C4B;        // "BLK"
    // The resource system is asked, not a static flag, so a later call registers the type again if
    // the handler has gone.
    if (!FindResourceHandler(RESOURCE_BLOCK))
    {
        const T_RESOURCEH_INIT init = {.type = RESOURCE_BLOCK, .version = 1, .tag = TAG, .command = BlockHandler, .name = "Blocks",
                                       .folder = "Resources\\Blocks\\", .extension = ".blk"};
        NewResourceHandler(&init);
        AddResourceList(&s_blocks, "Blocks", FreeBlock, RESOURCE_BLOCK);
    }
    return &s_blocks;
}

bool ReadBlock(cByteReader& reader, T_BLOCK* block)
{
    block->folder = ReadCountedText(reader);
    return ReadEntries(reader, 0, &block->entries);
}

std::optional<T_BLOCK_ENTRIES> ScanBlockFolder(const std::string& folder, const std::function<bool(const std::string& name)>& entering)
{
    T_BLOCK_ENTRIES entries;
    // An empty folder gives an empty list, which a caller can tell from no result.
    if (!DirectoryExists(folder.c_str()) || !Scan(folder, 0, entering, &entries))
        return std::nullopt;
    return entries;
}
