/*
 * Keeps a count of users in a header just before each block. Callers hold the address behind the
 * header, and stepping one header back finds the count.
 */
#include "vision/scene/shared_block.h"

#include "exec/memory/memory.h"

namespace
{
// The alignment pads the header to 16 bytes.
struct alignas(16) T_BLOCK_HEADER
{
    uint32_t users;
};

T_BLOCK_HEADER* HeaderOf(const void* block)
{
    return static_cast<T_BLOCK_HEADER*>(const_cast<void*>(block)) - 1;
}
}

void* NewSharedBlock(size_t bytes)
{
    auto* header = static_cast<T_BLOCK_HEADER*>(AllocMemC(sizeof(T_BLOCK_HEADER) + bytes));
    if (!header)
        return nullptr;
    header->users = 1;
    return header + 1;
}

void AddSharedBlockUser(const void* block)
{
    if (block)
        ++HeaderOf(block)->users;
}

void ReleaseSharedBlock(const void* block)
{
    if (block && --HeaderOf(block)->users == 0)
        FreeMem(HeaderOf(block));
}
