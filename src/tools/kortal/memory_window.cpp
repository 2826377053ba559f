// The memory explorer: a map of one pool. A pool knows only its free blocks, so a used block here is all between two of them.
#include <chrono>

#include "exec/exec.h"
#include "exec/memory/memory_pool.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/kortal/kortal.h"

namespace
{
// Indexes into the texts that m_texts loads, so the order here must match theirs; 14 has no name
// here.
enum T_MEMORY_TEXT : uint32_t
{
    TEXT_RANGE, TEXT_SIZE, TEXT_USED, TEXT_FREE, TEXT_BLOCK_NUMBER, TEXT_ADDRESS, TEXT_BLOCK_SIZE, TEXT_PREVIOUS,
    TEXT_NO_PREVIOUS, TEXT_NEXT,
    TEXT_NO_NEXT, TEXT_GAP_BEFORE, TEXT_GAP_AFTER, TEXT_NO_POOLS,
    TEXT_TITLE = 15, TEXT_POOLS, TEXT_POOL, TEXT_MAP, TEXT_KEY_USED, TEXT_KEY, TEXT_KEY_FREE, TEXT_KEY_CHOSEN, TEXT_BLOCK,
};
enum T_MEMORY_ITEM : uint32_t
{
    ITEM_POOLS = 1, ITEM_BLOCK, ITEM_LINE, ITEM_POOLS_GROUP = 251, ITEM_POOL_GROUP, ITEM_BLOCK_GROUP, ITEM_KEY, ITEM_MAP,
};

// A smaller value makes the map longer: at 16, a pool of 1 MiB takes 65536 pixels.
constexpr size_t   BYTES_A_PIXEL = 16;
constexpr uint32_t COLOUR_FREE   = 0xFF707070;

struct T_BLOCK
{
    size_t start, size;     // bytes, from the pool's base
};

// Inverts the free list: sorts it by address, then keeps what lies between the end of one free
// block and the start of the next. In a pool of 100 bytes with free blocks at 0 and 48, 16 bytes
// each, the used ones are {16, 32} and {64, 36}.
std::vector<T_BLOCK> UsedBlocksOf(T_MEM_POOL* pool)
{
    // Only copied while the pool is locked.
    std::vector<std::pair<const uint8_t*, size_t>> free;
    VisitFreeBlocks(pool, [](const void* start, size_t size, void* list)
                    { static_cast<decltype(&free)>(list)->emplace_back(static_cast<const uint8_t*>(start), size); }, &free);
    // The walk below needs rising addresses; the order in which the pool hands over its blocks
    // isn't relied on.
    std::ranges::sort(free);
    // An empty block at the pool's end closes the walk; without it the used bytes behind the last
    // free block would be lost.
    free.emplace_back(pool->end, 0);

    std::vector<T_BLOCK> used;
    const uint8_t*       next = pool->base;
    for (const auto& [start, size] : free)
    {
        // Equal addresses, as when the pool starts with a free block, give no used block, so no
        // entry has a size of 0.
        if (start > next)
            used.push_back({static_cast<size_t>(next - pool->base), static_cast<size_t>(start - next)});
        next = start + size;
    }
    return used;
}

std::string Bytes(uint64_t bytes)
{
    char text[64];
    return MemUnitExact(bytes, text);
}

// The chosen pool, block and map line live in the settings, so they outlast the window: OnItem
// writes them and the next Draw picks them up. The drawing methods share one copy of the used
// blocks, which ReadPool renews.
class cMemoryExplorer : public cToolPage
{
public:
    cMemoryExplorer(cTool* kortal, T_KORTAL_SETTINGS* settings) : m_kortal(kortal), m_settings(settings) {}

    void Open()
    {
        if (!OpenPage(m_kortal, m_texts[TEXT_TITLE], KORTAL_MEMORY, {0, 32, 500, 400}, ICON_CHIP, IDCMP_WINDOW_RESIZE,
                      PAGE_FLAGS | WF_OPEN_FULLSCREEN))
            return;
        for (const auto& [item, text] : {std::pair{ITEM_POOLS_GROUP, TEXT_POOLS}, {ITEM_POOL_GROUP, TEXT_POOL},
                                         {ITEM_BLOCK_GROUP, TEXT_BLOCK},
                                         {ITEM_KEY, TEXT_KEY}, {ITEM_MAP, TEXT_MAP}})
            Add(GADGET_TYPE_GROUP, m_texts[text], item, Area(0, 0, 8, 8), {.flags = GADGET_FLAGS_BOLD});
        t_gadget* pools = Add(GADGET_TYPE_LIST_BOX, "Pools", ITEM_POOLS, Area(0, 0, 64, 64), {.action = ACT_LMOUSE_UP});
        RefreshListBoxEntries(&_ExecBase.memoryPools, pools);
        SetListBoxEntry(pools, Pool() ? GetNodePosition(&_ExecBase.memoryPools, Pool()) : -1);
        Add(GADGET_TYPE_SCROLLBAR, "", ITEM_BLOCK, Area(0, 0, 64, 16),
            {.step = 1, .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
        Add(GADGET_TYPE_SCROLLBAR, "", ITEM_LINE, Area(0, 0, 16, 64),
            {.step = 16, .flags = GADGET_FLAGS_VERTICAL | GADGET_FLAGS_REPORT_DRAG});
        // The gadgets were added with makeshift areas. Layout finds them by number, so it has to
        // come after the last Add.
        Layout();
    }

private:
    // Looks the pool up afresh by its position, since the settings hold a number and no pointer.
    // Null while the list is empty, which Open and Draw check.
    T_MEM_POOL* Pool() const
    {
        t_List* pools = &_ExecBase.memoryPools;
        return IsListEmpty(pools) ? nullptr : static_cast<T_MEM_POOL*>(StepListEntries(pools, m_settings->pool));
    }

    void Layout()
    {
        // The lower limits keep sizes positive in a tiny window: w - 16 is at least 32, and the
        // map's scroll bar, map - f - 12 high, at least 12.
        const int32_t f = LineHeight(), half = Window()->user.w / 2, w = std::max(half - 8, 48),
                      map = std::max(Window()->user.h - 7 * f - 12, f + 24);
        Place(Gadget(ITEM_POOLS_GROUP), Area(4, 4, w, 7 * f - 4));
        Place(Gadget(ITEM_POOLS), Area(12, f + 8, w - 16, 5 * f - 4));
        Place(Gadget(ITEM_MAP), Area(4, 7 * f + 4, w, map));
        // This bar also bounds the map: DrawMap takes its top, height and right edge from it.
        Place(Gadget(ITEM_LINE), Area(w - 20, 8 * f + 8, 16, map - f - 12));
        Place(Gadget(ITEM_POOL_GROUP), Area(half, 4, w, 7 * f - 4));
        Place(Gadget(ITEM_BLOCK_GROUP), Area(half, 7 * f + 4, w, 9 * f + 32));
        Place(Gadget(ITEM_BLOCK), Area(half + 8, 8 * f + 8, w - 16, 16));
        Place(Gadget(ITEM_KEY), Area(half, 16 * f + 40, w, 4 * f + 20));
    }

    void StartPrintingIn(uint32_t group, int32_t below = 0) const
    {
        StartPrinting(Gadget(group)->screen.x + PAGE_GAP, Gadget(group)->screen.y + LineHeight() + 4 + below);
    }

    void PrintLine(uint32_t text, const std::string& word) const { Print("%s\n", m_texts.With(text, word).c_str()); }

    void PrintPool(T_MEM_POOL* pool) const
    {
        const auto     size = static_cast<uint64_t>(pool->end - pool->base);
        // Asked at each draw, while the block list may be some 250 ms old, so the two can differ
        // for a moment.
        const uint64_t free = pool->available(pool);
        StartPrintingIn(ITEM_POOL_GROUP);
        Print("%s\n", pool->name);
        PrintLine(TEXT_RANGE, Formatted("%p - %p", static_cast<void*>(pool->base), static_cast<void*>(pool->end)));
        PrintLine(TEXT_SIZE, Bytes(size));
        SetFontStyle(FONT_BOLD);
        PrintLine(TEXT_USED, Bytes(size - free));
        SetFontStyle(0);
        PrintLine(TEXT_FREE, Bytes(free));
    }

    // Needs an index below the number of blocks; Draw clamps it first.
    void PrintChosenBlock(const T_MEM_POOL* pool, size_t index) const
    {
        const auto address = [&](size_t block) { return Formatted("%p", static_cast<void*>(pool->base + m_blocks[block].start)); };
        // Needs a block with a successor, hence the tests of hasPrevious and hasNext before the
        // calls. For {16, 32} and {64, 36} the gap is 64 - 16 - 32 = 16 bytes.
        const auto gapAfter = [&](size_t block) { return Bytes(m_blocks[block + 1].start - m_blocks[block].start - m_blocks[block].size); };
        // Without the 22 the text would start level with the block scroll bar; it leaves 6 pixels
        // under the bar's 16.
        StartPrintingIn(ITEM_BLOCK_GROUP, 22);
        PrintLine(TEXT_BLOCK_NUMBER, Formatted("%zu / %zu", index + 1, m_blocks.size()));
        PrintLine(TEXT_ADDRESS, address(index));
        PrintLine(TEXT_BLOCK_SIZE, Bytes(m_blocks[index].size));
        const bool hasPrevious = index > 0, hasNext = index + 1 < m_blocks.size();
        PrintLine(hasPrevious ? TEXT_PREVIOUS : TEXT_NO_PREVIOUS, hasPrevious ? address(index - 1) : "");
        PrintLine(hasNext ? TEXT_NEXT : TEXT_NO_NEXT, hasNext ? address(index + 1) : "");
        if (hasPrevious)
            PrintLine(TEXT_GAP_BEFORE, gapAfter(index - 1));
        if (hasNext)
            PrintLine(TEXT_GAP_AFTER, gapAfter(index));
    }

    void DrawKey() const
    {
        const T_RPOS& group = Gadget(ITEM_KEY)->screen;
        int32_t       y     = group.y + LineHeight() + 4;
        for (const auto& [colour, text] : {std::pair{COLOUR_BLACK, TEXT_KEY_USED}, {COLOUR_FREE, TEXT_KEY_FREE},
                                           {COLOUR_WHITE, TEXT_KEY_CHOSEN}})
        {
            DrawRectangle(group.x + PAGE_GAP, y, 12, 12, colour);
            StartPrinting(group.x + PAGE_GAP + 18, y);
            Print("%s", m_texts[text]);
            y += LineHeight() + 4;
        }
    }

    // Line by line, like a text.
    void DrawMap(const T_MEM_POOL* pool)
    {
        const T_RPOS& bar = Gadget(ITEM_LINE)->screen;
        const int32_t x = Gadget(ITEM_MAP)->screen.x + PAGE_GAP, w = bar.x - x - 2;
        // A width of 0 would divide by zero below.
        if (w <= 0 || bar.h <= 0)
            return;
        const auto width = static_cast<size_t>(w);
        // The extra line takes the remainder: 65536 pixels at a width of 200 fill 327 lines and
        // part of another, so 328.
        SetScrollBar(Gadget(ITEM_LINE), static_cast<int32_t>(m_settings->mapLine),
                     static_cast<int32_t>(static_cast<size_t>(pool->end - pool->base) / BYTES_A_PIXEL / width + 1), bar.h);
        // The position is read back from the bar, so the map shows what the bar points to. Both
        // limits are pixel numbers counted from the pool's base.
        const size_t first = static_cast<size_t>(ScrollBarOf(Gadget(ITEM_LINE))->position) * width,
                     last = first + static_cast<size_t>(bar.h) * width;
        DrawRectangle(x, bar.y, w, bar.h, COLOUR_FREE);
        for (size_t index = 0; index < m_blocks.size(); ++index)
        {
            const T_BLOCK& block = m_blocks[index];
            // The start rounds down and the end up, so even a tiny block is seen: 8 bytes at
            // offset 40 run from pixel 2 up to 3, one pixel.
            const size_t   end   = std::min((block.start + block.size + BYTES_A_PIXEL - 1) / BYTES_A_PIXEL, last);
            for (size_t pixel = std::max(block.start / BYTES_A_PIXEL, first), run; pixel < end; pixel += run)
            {
                // A run stops at the end of its line. At a width of 200, pixels 190 to 450 are
                // drawn as runs of 10, 200 and 50.
                run = std::min(end - pixel, width - pixel % width);
                DrawRectangle(x + static_cast<int32_t>(pixel % width), bar.y + static_cast<int32_t>((pixel - first) / width),
                              static_cast<int32_t>(run), 1,
                              index == m_settings->block ? COLOUR_WHITE : COLOUR_BLACK);
            }
        }
    }

    // Seldom: every thread that allocates waits meanwhile.
    void ReadPool(T_MEM_POOL* pool)
    {
        constexpr std::chrono::milliseconds PERIOD{250};

        const auto now = std::chrono::steady_clock::now();
        // Another pool is read at once, the same one at most every 250 ms. The first call always
        // reads, as m_readPool is still null.
        if (pool == m_readPool && now - m_readAt < PERIOD)
            return;
        m_blocks   = UsedBlocksOf(pool);
        m_readPool = pool;
        m_readAt   = now;
        SetWindowSubTitle(Window(), pool->name);
    }

    void Draw() override
    {
        DrawKey();
        T_MEM_POOL* pool = Pool();
        if (!pool)
        {
            StartPrintingIn(ITEM_POOL_GROUP);
            return Print("%s", m_texts[TEXT_NO_POOLS]);
        }
        // Comes before whatever uses m_blocks, which may still belong to the pool chosen earlier.
        ReadPool(pool);
        PrintPool(pool);
        // Has to precede the clamp: with no blocks, size() - 1 would wrap to a huge index.
        if (m_blocks.empty())
            return;
        // The list may have shrunk since the choice: block 9 of a list that now has 4 becomes 3.
        m_settings->block = std::min(m_settings->block, static_cast<uint32_t>(m_blocks.size() - 1));
        SetScrollBar(Gadget(ITEM_BLOCK), static_cast<int32_t>(m_settings->block), static_cast<int32_t>(m_blocks.size()), 1);
        PrintChosenBlock(pool, m_settings->block);
        DrawMap(pool);
    }

    uint32_t OnMessage(uint32_t, uint32_t message, void*) override
    {
        // A resize may come before Open has added its gadgets. ITEM_LINE is added last, so once it
        // exists Layout finds the others too.
        if (message == ACT_WINDOW_RESIZE && Gadget(ITEM_LINE))
            Layout();
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_POOLS)
            m_settings->pool = static_cast<uint32_t>(ListBoxOf(Gadget(item))->current);
        // Stored as the bar has it; Draw fits the block number to the list.
        if (item == ITEM_BLOCK || item == ITEM_LINE)
            (item == ITEM_BLOCK ? m_settings->block : m_settings->mapLine) = static_cast<uint32_t>(ScrollBarOf(Gadget(item))->position);
        return 1;
    }

    cTool*                                m_kortal;
    T_KORTAL_SETTINGS*                    m_settings;
    const cTexts                          m_texts{"Kortal", "Memory"};
    std::vector<T_BLOCK>                  m_blocks;
    // Serves for the comparison in ReadPool and is never dereferenced.
    const T_MEM_POOL*                     m_readPool = nullptr;
    std::chrono::steady_clock::time_point m_readAt;
};
}

void ShowMemoryExplorer(cTool* kortal, T_KORTAL_SETTINGS* settings)
{
    ShowPage<cMemoryExplorer>(kortal, kortal, settings);
}
