// What the Ferwick keeps between runs: the block of the setup "AppFerwick".
#pragma once

#include <array>

#include "tools/frame/record.h"
#include "tools/walker/tree.h"

enum T_WALKER_FLAGS : uint16_t
{
    WALKER_SORTED       = 0x1,
    WALKER_ANCHOR       = 0x2,
    WALKER_MAIN_HANDLER = 0x4,
    WALKER_LODS         = 0x8,
    WALKER_TRANSPARENT  = 0x10,
};

constexpr uint32_t WALKER_BOOKMARKS = 10;

// A page's settings. The two track pages have the same id, and are told apart by their sizes.
struct T_PAGE_BLOCK
{
    uint32_t             id;
    std::vector<uint8_t> bytes;
};

struct T_WALKER_SETUP
{
    void Read(cByteReader reader);      // a record that is damaged or of another version changes nothing
    void Write(cRecordWriter& writer) const;

    T_PAGE_BLOCK* FindBlock(uint32_t id, size_t size);

    uint16_t                                  treeWidth = 128;      // pixels
    uint16_t                                  flags = WALKER_SORTED;
    std::array<T_TREE_PATH, WALKER_BOOKMARKS> bookmarks;
    T_TREE_PATH                               selection;
    std::vector<T_PAGE_BLOCK>                 blocks;
};
