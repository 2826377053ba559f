/*
 * Divides areas of memory into blocks of 16-byte units and keeps the free ones in lists by size,
 * with bit masks that lead straight to a list that is not empty. Alloc and AllocAligned find a
 * block and let Take cut it. Free joins a block with its free neighbours before listing it again,
 * so two free blocks never touch. It reaches them through the flags and the repeated size that
 * Insert writes.
 */
#include "exec/memory/block_heap.h"

#include <algorithm>
#include <bit>

constexpr size_t   UNIT           = 16;             // bytes
constexpr size_t   FRONT          = 8;              // bytes before the caller's memory
constexpr uint32_t SMALLEST_BLOCK = 2;              // units
constexpr uint32_t FREE           = 1;
constexpr uint32_t PREVIOUS_FREE  = 2;
constexpr uint32_t FREE_MARK      = 0x58575655;     // "UVWX"
constexpr uint32_t COLUMN_BITS    = 5;

static uint32_t UnitsOf(const T_HEAP_BLOCK* block)
{
    // The two low bits of extent are the flags FREE and PREVIOUS_FREE.
    return block->extent >> 2;
}

static T_HEAP_BLOCK* Behind(T_HEAP_BLOCK* block, uint32_t units)
{
    return reinterpret_cast<T_HEAP_BLOCK*>(reinterpret_cast<uint8_t*>(block) + units * UNIT);
}

static T_HEAP_BLOCK* Before(T_HEAP_BLOCK* block, uint32_t units)
{
    return reinterpret_cast<T_HEAP_BLOCK*>(reinterpret_cast<uint8_t*>(block) - units * UNIT);
}

static T_HEAP_BLOCK* BlockOf(const void* address)
{
    return reinterpret_cast<T_HEAP_BLOCK*>(static_cast<uint8_t*>(const_cast<void*>(address)) - FRONT);
}

// Where a free block repeats its units, for the block behind it.
static uint32_t& LastWordBefore(T_HEAP_BLOCK* block)
{
    // Valid only while the block has PREVIOUS_FREE; otherwise this word belongs to the block
    // before, which is in use.
    return reinterpret_cast<uint32_t*>(block)[-1];
}

T_HEAP_BLOCK* cBlockHeap::At(uint32_t position) const
{
    // Positions count units from m_base to the caller's memory, not to the block's front. In the
    // lists, 0 means no block.
    return reinterpret_cast<T_HEAP_BLOCK*>(m_base + position * UNIT - FRONT);
}

uint32_t cBlockHeap::PositionOf(const T_HEAP_BLOCK* block) const
{
    return static_cast<uint32_t>((reinterpret_cast<const uint8_t*>(block) + FRONT - m_base) / UNIT);
}

// --- Free lists

cBlockHeap::T_PLACE cBlockHeap::PlaceOf(uint32_t units)
{
    if (units < COLUMNS)
        return {0, units};
    // For 100 units power is 6, so the row is 2 and the column 50 & 31 = 18, a list that 100 and
    // 101 share.
    const uint32_t power = std::bit_width(units) - 1;
    return {power - COLUMN_BITS + 1, units >> (power - COLUMN_BITS) & (COLUMNS - 1)};
}

// The smallest size of the list in which every block has at least so many units.
uint32_t cBlockHeap::RoundToPlace(uint32_t units)
{
    const uint32_t row  = PlaceOf(units).row;
    const uint32_t step = row > 0 ? 1u << (row - 1) : 1;
    // In row 2 the step is 2, so 101 becomes 102: its own list may hold blocks of 100, the next
    // one none that is too small.
    return (units + step - 1) & ~(step - 1);
}

static uint32_t UnitsFor(size_t size)
{
    // The 8 bytes in front count too: 24 bytes take 2 units, 25 take 3.
    return std::max(static_cast<uint32_t>((size + FRONT + UNIT - 1) / UNIT), SMALLEST_BLOCK);
}

void cBlockHeap::Insert(T_HEAP_BLOCK* block, uint32_t units)
{
    const auto [row, column] = PlaceOf(units);
    uint32_t&      first     = m_first[row][column];
    const uint32_t position  = PositionOf(block);

    // This also clears PREVIOUS_FREE, so the block before must be in use.
    block->extent = units << 2 | FREE;
    block->word   = FREE_MARK;
    block->next   = first;
    block->prev   = 0;
    if (first != 0)
        At(first)->prev = position;
    first = position;
    m_usedRows |= 1u << row;
    m_usedColumns[row] |= 1u << column;
    ++m_freeBlocks;

    T_HEAP_BLOCK* behind = Behind(block, units);
    LastWordBefore(behind) = units;
    behind->extent |= PREVIOUS_FREE;
}

void cBlockHeap::Remove(T_HEAP_BLOCK* block)
{
    if (block->next != 0)
        At(block->next)->prev = block->prev;
    if (block->prev != 0)
    {
        At(block->prev)->next = block->next;
    }
    else
    {
        // A block without prev is the first of its list, which is found by size, so extent must
        // still hold the units it was inserted with.
        const auto [row, column] = PlaceOf(UnitsOf(block));
        m_first[row][column]     = block->next;
        if (block->next == 0)
            m_usedColumns[row] &= ~(1u << column);
        if (m_usedColumns[row] == 0)
            m_usedRows &= ~(1u << row);
    }
    --m_freeBlocks;
    Behind(block, UnitsOf(block))->extent &= ~PREVIOUS_FREE;
}

// The first block of the first list that is not empty, from a place on.
T_HEAP_BLOCK* cBlockHeap::FindFrom(T_PLACE place) const
{
    uint32_t columns = m_usedColumns[place.row] >> place.column << place.column;
    if (columns == 0)
    {
        const uint32_t rows = place.row + 1 < ROWS ? m_usedRows >> (place.row + 1) << (place.row + 1) : 0;
        if (rows == 0)
            return nullptr;
        place.row = std::countr_zero(rows);
        columns   = m_usedColumns[place.row];
    }
    return At(m_first[place.row][std::countr_zero(columns)]);
}

// The smallest block of a list that is large enough.
T_HEAP_BLOCK* cBlockHeap::FindInList(uint32_t first, uint32_t units) const
{
    T_HEAP_BLOCK* best = nullptr;
    for (uint32_t position = first; position != 0; position = At(position)->next)
    {
        T_HEAP_BLOCK* block = At(position);
        if (UnitsOf(block) >= units && (!best || UnitsOf(block) < UnitsOf(best)))
            best = block;
    }
    return best;
}

T_HEAP_BLOCK* cBlockHeap::Find(uint32_t units, bool bestFit) const
{
    // In the list of the next larger sizes every block fits; in its own one some may.
    const T_PLACE own    = PlaceOf(units);
    // Without bestFit the block's own list is searched only when this finds nothing. With bestFit
    // the own list comes first, as its blocks are the smaller ones.
    T_HEAP_BLOCK* larger = FindFrom(PlaceOf(RoundToPlace(units)));
    if (larger && !bestFit)
        return larger;

    if (T_HEAP_BLOCK* block = FindInList(m_first[own.row][own.column], units))
        return block;
    return larger ? FindInList(PositionOf(larger), units) : nullptr;
}

// --- Blocks

void cBlockHeap::AddArea(void* start, size_t size)
{
    T_HEAP_BLOCK*  block = BlockOf(static_cast<uint8_t*>(start) + UNIT);
    // One unit goes to the 8 bytes at the start and the 8 of the end mark: 1024 bytes give 63
    // units, with the end at offset 1016.
    const uint32_t units = static_cast<uint32_t>(size / UNIT - 1);

    // The end looks like a block in use, so that nothing merges with it.
    Behind(block, units)->extent = 0;
    // Must follow the writing of the end, because Insert sets PREVIOUS_FREE there.
    Insert(block, units);
}

// Hands out the units of a free block that follow the skipped ones. What remains on either side stays free.
void* cBlockHeap::Take(T_HEAP_BLOCK* block, uint32_t skipped, uint32_t units)
{
    Remove(block);
    const uint32_t rest  = UnitsOf(block) - skipped - units;
    T_HEAP_BLOCK*  taken = Behind(block, skipped);
    // A single unit is too small for a free block, so it goes along with the taken one.
    if (rest >= SMALLEST_BLOCK)
        Insert(Behind(taken, units), rest);
    else
        units += rest;
    // Clears both flags, so it has to come before the skipped part is inserted, which sets
    // PREVIOUS_FREE here again.
    taken->extent = units << 2;
    if (skipped != 0)
        Insert(block, skipped);
    return reinterpret_cast<uint8_t*>(taken) + FRONT;
}

void* cBlockHeap::Alloc(size_t size, bool bestFit)
{
    const uint32_t units = UnitsFor(size);
    T_HEAP_BLOCK*  block = Find(units, bestFit);
    return block ? Take(block, 0, units) : nullptr;
}

void* cBlockHeap::AllocAligned(size_t size, size_t alignment)
{
    const uint32_t step  = static_cast<uint32_t>(alignment / UNIT);
    const uint32_t units = UnitsFor(size);
    // Leaves room for the longest possible skip, step + 1 units.
    T_HEAP_BLOCK*  block = Find(units + step + SMALLEST_BLOCK, false);
    if (!block)
        return nullptr;

    // The units up to the next multiple of step, which must be a power of two. With an alignment
    // of 64, position 5 skips 3 to reach 8. Position 7 would skip 1, too little for a free block,
    // so it skips 5 to reach 12. The alignment counts from m_base.
    uint32_t skipped = -PositionOf(block) & (step - 1);
    if (skipped > 0 && skipped < SMALLEST_BLOCK)
        skipped += step;
    return Take(block, skipped, units);
}

void cBlockHeap::Free(void* address)
{
    T_HEAP_BLOCK* block = BlockOf(address);
    uint32_t      units = UnitsOf(block);

    T_HEAP_BLOCK* behind = Behind(block, units);
    if (behind->extent & FREE)
    {
        Remove(behind);
        units += UnitsOf(behind);
    }
    if (block->extent & PREVIOUS_FREE)
    {
        const uint32_t unitsBefore = LastWordBefore(block);
        // The merged block starts before this one, so the released address needs a mark of its own
        // for IsFree to recognise it.
        block->word                = FREE_MARK;
        block = Before(block, unitsBefore);
        Remove(block);
        units += unitsBefore;
    }

    Insert(block, units);
}

bool cBlockHeap::IsFree(const void* address)
{
    // Take leaves the word as it was, so the answer counts only once the block's owner has written
    // another value there.
    return BlockOf(address)->word == FREE_MARK;
}

bool cBlockHeap::IsSound(const T_HEAP_BLOCK* block) const
{
    const uint8_t* start = reinterpret_cast<const uint8_t*>(block);
    // The bounds come first, before anything is read from the block.
    if (start < m_base || start + sizeof(T_HEAP_BLOCK) > m_end)
        return false;
    if (block->word != FREE_MARK || (block->extent & 3) != FREE || block->next == PositionOf(block))
        return false;
    const size_t room = m_end - start;
    // The size is compared with the room before it is used to reach the repeated units at the
    // block's far end.
    return UnitsOf(block) * UNIT <= room && LastWordBefore(Behind(const_cast<T_HEAP_BLOCK*>(block), UnitsOf(block))) == UnitsOf(block);
}
