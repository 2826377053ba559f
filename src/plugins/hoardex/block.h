// Block resources: what a folder holds, as a tree of names and sizes. Kept as ".blk" files in "Resources\Blocks".
#pragma once

#include <functional>
#include <list>
#include <optional>
#include <string>

#include "exec/resource/resource.h"

class cByteReader;

constexpr uint32_t DEEPEST_BLOCK_FOLDER = 31;       // levels below the scanned one; deeper folders are listed empty

struct T_BLOCK_ENTRY
{
    std::string              name;
    bool                     isFolder = false;
    uint64_t                 size = 0;              // bytes of a file
    std::list<T_BLOCK_ENTRY> entries;               // they stay where they are: the branches of a tree point at them
};
using T_BLOCK_ENTRIES = std::list<T_BLOCK_ENTRY>;

struct T_BLOCK : T_RESOURCE
{
    std::string     folder;                         // that it was built from
    T_BLOCK_ENTRIES entries;
};

// The resource list. The type is registered at the first call, and stays while the resource system runs.
t_List* BlockList();

bool ReadBlock(cByteReader& reader, T_BLOCK* block);      // behind the resource header

// The function hears of every folder, and gives the scan up with false. Nothing then, and for what is no folder.
std::optional<T_BLOCK_ENTRIES> ScanBlockFolder(const std::string& folder, const std::function<bool(const std::string& name)>& entering);
