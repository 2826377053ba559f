/*
 * Stores equal-sized entries in one block that is replaced by a larger one when it fills up.
 * SetCount keeps count and next in step, and adding, removing, copying and resizing all go through
 * it. Adding either fails on a full table or first grows it through ResizeTable, which moves the
 * entries. InitTable or AddTable has to come first, as the entry size set there drives every
 * address. Nothing here locks.
 */
#include "exec/core/table.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"

static uint8_t* SlotAt(const T_TABLE* table, uint32_t index)
{
    return table->data + size_t{index} * table->entrySize;
}

static void SetCount(T_TABLE* table, uint32_t count)
{
    table->count = count;
    table->next  = SlotAt(table, count);
}

static bool IsFull(const T_TABLE* table)
{
    // One slot always stays free: capacity 4 is full at 3 entries. Adding to count instead of
    // subtracting from capacity makes a table of capacity 0 full, too.
    return table->count + 1 >= table->capacity;
}

// Null when the size doesn't fit a table or no memory is left.
static uint8_t* AllocSlots(uint32_t entrySize, uint64_t capacity)
{
    const uint64_t bytes = entrySize * capacity;
    // The limit keeps byteSize, a 32-bit field, from overflowing.
    return bytes <= UINT32_MAX ? static_cast<uint8_t*>(AllocMem(bytes)) : nullptr;
}

void InitTable(T_TABLE* table, uint32_t entrySize)
{
    *table = {.entrySize = entrySize};
}

void AddTable(T_TABLE* table, uint32_t entrySize, uint32_t capacity)
{
    InitTable(table, entrySize);
    table->data = AllocSlots(entrySize, capacity);
    if (!table->data)
    {
        char size[64];
        ENGINE_FAULT("AddTable error: No table (could not allocate %s)", MemUnit(uint64_t{capacity} * entrySize, size));
        // The table stays empty with capacity 0 but knows its entry size, so a later ResizeTable
        // can still give it memory.
        return;
    }
    table->next     = table->data;
    table->capacity = capacity;
    table->byteSize = capacity * entrySize;
}

void SubTable(T_TABLE* table)
{
    if (table->data)
        FreeMem(table->data);
    // Keeps the entry size, so the table can be filled again by the calls that grow it.
    InitTable(table, table->entrySize);
}

void EmptyTable(T_TABLE* table)
{
    SetCount(table, 0);
}

bool ResizeTable(T_TABLE* table, uint32_t extra)
{
    const uint64_t capacity = uint64_t{table->capacity} + extra;
    uint8_t*       data     = AllocSlots(table->entrySize, capacity);
    if (!data)
    {
        char size[64];
        ENGINE_FAULT("ResizeTable: Could not allocate %s", MemUnit(capacity * table->entrySize, size));
        // The old block and its entries are untouched at this point, so the table remains usable.
        return false;
    }

    if (table->data)
    {
        memcpy(data, table->data, size_t{table->count} * table->entrySize);
        FreeMem(table->data);
    }
    table->data     = data;
    table->capacity = static_cast<uint32_t>(capacity);
    table->byteSize = table->capacity * table->entrySize;
    // The count is the same, but next still points into the freed block and must be worked out
    // anew.
    SetCount(table, table->count);
    return true;
}

bool AddTableEntry(T_TABLE* table, const void* entry)
{
    if (IsFull(table))
        return false;
    if (entry)
        memcpy(table->next, entry, table->entrySize);
    SetCount(table, table->count + 1);
    return true;
}

bool AddTableEntryResize(T_TABLE* table, const void* entry, uint32_t grow)
{
    // A table without slots needs a grow of at least 2: with 1 it gets capacity 1, which still
    // counts as full, and the entry is refused.
    if (IsFull(table) && !ResizeTable(table, grow))
        return false;
    return AddTableEntry(table, entry);
}

void* NewTableEntry(T_TABLE* table, uint32_t grow)
{
    return AddTableEntryResize(table, nullptr, grow) ? SlotAt(table, table->count - 1) : nullptr;
}

void* GetTableEntry(const T_TABLE* table, uint32_t index)
{
    if (!table->data || table->capacity == 0)
        return nullptr;
    // Limited by capacity, not count: with capacity 8, 3 entries and index 20 this is slot 7,
    // which holds no entry in use.
    return SlotAt(table, std::min(index, table->capacity - 1));
}

void CopyTable(const T_TABLE* source, T_TABLE* destination)
{
    constexpr uint32_t SPARE_SLOTS = 5;

    if (source->entrySize != destination->entrySize)
    {
        ENGINE_FAULT("CopyTable: Source and dest entry sizes are different. Copy failed");
        return;
    }
    // For 10 entries into capacity 4 this adds 10 - 4 + 5 = 11 slots, giving 15. If that fails,
    // the destination keeps its old contents.
    if (source->count >= destination->capacity
        && !ResizeTable(destination, source->count - destination->capacity + SPARE_SLOTS))
        return;

    if (source->count > 0)
        memcpy(destination->data, source->data, size_t{source->count} * source->entrySize);
    SetCount(destination, source->count);
}

bool RemoveTableEntry(T_TABLE* table, const void* entry, int32_t index)
{
    if (table->count == 0)
        return false;

    int64_t position = index;
    // An address 24 bytes into the data is entry 2 when entries have 12 bytes.
    if (index == -1)
        position = (static_cast<const uint8_t*>(entry) - table->data) / static_cast<int64_t>(table->entrySize);
    if (position < 0 || position >= table->count)
        return false;

    uint8_t* slot = SlotAt(table, static_cast<uint32_t>(position));
    // Closes the gap and keeps the order; the ranges overlap, hence memmove. Removing entry 1 of 5
    // moves three entries, removing the last moves none. Later entries change index and address.
    memmove(slot, slot + table->entrySize, table->next - slot - table->entrySize);
    SetCount(table, table->count - 1);
    return true;
}

void SortTable(T_TABLE* table, int (*compare)(const void* a, const void* b))
{
    // qsort promises no order among entries that compare equal.
    if (table->count > 1)
        qsort(table->data, table->count, table->entrySize, compare);
}

uintptr_t ApplyFuncToTable(T_TABLE* table, uintptr_t (*function)(void* entry))
{
    uintptr_t result = 0;
    // Count and address are read anew for each entry, so the function may add entries. If it
    // removes its own, the next one slides into slot i and is skipped.
    for (uint32_t i = 0; i < table->count; ++i)
        result = function(SlotAt(table, i));
    return result;
}

uintptr_t ApplyFuncToTableData(T_TABLE* table, uintptr_t (*function)(void* entry, void* data), void* data)
{
    uintptr_t result = 0;
    for (uint32_t i = 0; i < table->count; ++i)
        result = function(SlotAt(table, i), data);
    return result;
}
