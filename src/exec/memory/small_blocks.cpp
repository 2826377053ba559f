#include "exec/memory/small_blocks.h"

#include <algorithm>
#include <bit>
#include <mutex>

constexpr size_t PAGE_BYTES  = 64 * 1024;
constexpr size_t PAGE_SPACE = PAGE_BYTES - 8;        // the heap keeps the rest
constexpr size_t ALIGNMENT  = 16;
constexpr size_t SIZE_WORD  = sizeof(uint32_t);

// One for each 64 KB of the pool. Neighbours may belong to different threads, which mustn't share a cache line.
struct alignas(64) T_PAGE
{
    T_PAGE*   next;         // in the lane's list; only while the page has free slots
    T_PAGE*   prev;
    uint64_t* freeBits;     // one for each slot
    uint16_t* sizes;        // of the blocks in use, behind the bits
    uint16_t  slots;        // 0 where there is no page of small blocks
    uint16_t  freeSlots;
    uint16_t  slotSize;     // bytes
    uint16_t  firstWord;    // of the free bits that can have one set
    uint8_t   lane;
    uint8_t   list;
};

// --- Inside a page

// The lowest free slot: blocks made one after the other lie one after the other.
static uint32_t TakeSlot(T_PAGE* page, size_t size)
{
    uint32_t word = page->firstWord;
    while (page->freeBits[word] == 0)
        ++word;
    const uint32_t slot = word * 64 + std::countr_zero(page->freeBits[word]);
    page->freeBits[word] &= page->freeBits[word] - 1;
    page->firstWord   = static_cast<uint16_t>(word);
    page->sizes[slot] = static_cast<uint16_t>(size);
    --page->freeSlots;
    return slot;
}

// --- Sizes of slots: steps of 16 bytes up to 256, then eight steps to each power of two

static uint32_t ListOf(size_t size)
{
    const uint32_t last = static_cast<uint32_t>((size - 1) / ALIGNMENT);
    if (last < 8)
        return last;
    const uint32_t shift = std::bit_width(last) - 4;
    return shift * 8 + (last >> shift);
}

static uint16_t SlotSizeOf(uint32_t list)
{
    const uint32_t shift = list < 8 ? 0 : list / 8 - 1;
    const size_t   size  = ((list - shift * 8 + 1) << shift) * ALIGNMENT;
    return static_cast<uint16_t>(std::min(size, LARGEST_SMALL_BLOCK));
}

// --- Pages

static void Link(T_PAGE** first, T_PAGE* page)
{
    page->next = *first;
    page->prev = nullptr;
    if (page->next)
        page->next->prev = page;
    *first = page;
}

static void Unlink(T_PAGE** first, T_PAGE* page)
{
    if (page->next)
        page->next->prev = page->prev;
    if (page->prev)
        page->prev->next = page->next;
    else
        *first = page->next;
}

size_t cSmallBlocks::TableSize(size_t poolSize)
{
    return (poolSize / PAGE_BYTES + 1) * sizeof(T_PAGE);
}

T_PAGE* cSmallBlocks::PageOf(const void* address) const
{
    return m_pages + (static_cast<const uint8_t*>(address) - m_base) / PAGE_BYTES;
}

uint8_t* cSmallBlocks::StartOf(const T_PAGE* page) const
{
    return m_base + (page - m_pages) * PAGE_BYTES;
}

// What describes the slots comes from the heap as well. There it lies close together and stays in the cache.
bool cSmallBlocks::SetUpPage(T_PAGE* page, uint16_t slotSize)
{
    const size_t slots = PAGE_SPACE / slotSize;
    const size_t words = (slots + 63) / 64;
    uint64_t*    bits  = static_cast<uint64_t*>(m_heap->Alloc(words * sizeof(uint64_t) + slots * sizeof(uint16_t), false));
    if (!bits)
        return false;

    std::fill_n(bits, words, ~uint64_t{0});
    if (slots % 64 != 0)
        bits[words - 1] = (uint64_t{1} << slots % 64) - 1;
    page->freeBits  = bits;
    page->sizes     = reinterpret_cast<uint16_t*>(bits + words);
    page->slots     = static_cast<uint16_t>(slots);
    page->freeSlots = page->slots;
    page->slotSize  = slotSize;
    page->firstWord = 0;
    return true;
}

T_PAGE* cSmallBlocks::TakePage(uint16_t slotSize)
{
    std::lock_guard lock(*m_heapLock);
    T_PAGE*         page = m_emptyPages;
    if (page)
        m_emptyPages = page->next;
    else if (void* start = m_heap->AllocAligned(PAGE_SPACE, PAGE_BYTES))
        page = PageOf(start);

    if (!page || SetUpPage(page, slotSize))
        return page;
    page->next   = m_emptyPages;
    m_emptyPages = page;
    return nullptr;
}

T_PAGE* cSmallBlocks::NewPage(T_LANE* lane, uint32_t list)
{
    T_PAGE* page = TakePage(SlotSizeOf(list));
    if (!page)
        return nullptr;
    page->lane = static_cast<uint8_t>(lane - m_lanes);
    page->list = static_cast<uint8_t>(list);
    Link(&lane->pages[list], page);
    return page;
}

void cSmallBlocks::PutAside(T_LANE* lane, T_PAGE* page)
{
    Unlink(&lane->pages[page->list], page);
    std::lock_guard lock(*m_heapLock);
    m_heap->Free(page->freeBits);
    page->next   = m_emptyPages;
    m_emptyPages = page;
}

void cSmallBlocks::ReturnEmptyPages()
{
    std::lock_guard lock(*m_heapLock);
    while (T_PAGE* page = m_emptyPages)
    {
        m_emptyPages = page->next;
        page->slots  = 0;
        m_heap->Free(StartOf(page));
    }
}

// --- Blocks

// A thread stays with its lane until it meets another one there.
cSmallBlocks::T_LANE* cSmallBlocks::LockLane()
{
    static thread_local uint32_t s_lane;
    if (!m_lanes[s_lane].lock.try_lock())
    {
        s_lane = (s_lane + 1) % LANES;
        m_lanes[s_lane].lock.lock();
    }
    return &m_lanes[s_lane];
}

void* cSmallBlocks::Alloc(size_t size)
{
    const uint32_t  list = ListOf(size);
    T_LANE*         lane = LockLane();
    std::lock_guard lock(lane->lock, std::adopt_lock);
    T_PAGE*         page = lane->pages[list] ? lane->pages[list] : NewPage(lane, list);
    if (!page)
        return nullptr;

    void* address = StartOf(page) + TakeSlot(page, size) * page->slotSize;
    if (page->freeSlots == 0)
        Unlink(&lane->pages[list], page);
    lane->used += size + SIZE_WORD;
    return address;
}

bool cSmallBlocks::IsSmall(const void* address) const
{
    return PageOf(address)->slots != 0;
}

uint32_t cSmallBlocks::SlotOf(const void* address) const
{
    return static_cast<uint32_t>(static_cast<const uint8_t*>(address) - m_base) % PAGE_BYTES / PageOf(address)->slotSize;
}

uint32_t cSmallBlocks::SizeOf(const void* address) const
{
    return PageOf(address)->sizes[SlotOf(address)];
}

void cSmallBlocks::Free(void* address)
{
    T_PAGE*         page = PageOf(address);
    T_LANE&         lane = m_lanes[page->lane];
    std::lock_guard lock(lane.lock);

    // A block that is freed twice stays free. An empty page has given up its bits.
    const uint32_t slot = SlotOf(address);
    const uint64_t bit  = uint64_t{1} << slot % 64;
    if (page->freeSlots == page->slots || (page->freeBits[slot / 64] & bit))
        return;

    page->freeBits[slot / 64] |= bit;
    page->firstWord = std::min<uint16_t>(page->firstWord, slot / 64);
    lane.used -= page->sizes[slot] + SIZE_WORD;
    if (page->freeSlots++ == 0)
        Link(&lane.pages[page->list], page);
    if (page->freeSlots == page->slots)
        PutAside(&lane, page);
}

uint64_t cSmallBlocks::GetUsed()
{
    uint64_t used = 0;
    for (T_LANE& lane : m_lanes)
    {
        std::lock_guard lock(lane.lock);
        used += lane.used;
    }
    return used;
}
