/*
 * Reads and writes the walker's stored setup as one binary record: a fixed head with counts, then
 * ten bookmark paths, the selection path and the page blocks. The head holds the step and block
 * counts that the variable part needs, so both directions must keep exactly the same order.
 * Reading fills a separate setup and takes it over only if the whole record was good.
 */
#include "tools/walker/settings.h"

#include <algorithm>

constexpr uint16_t VERSION = 4;
// Six words (12 bytes), the size and the selection's step count (8), the unused slots (40 * 10 =
// 400) and ten bookmark counts (20) make 440. Change it together with the head in Write.
constexpr uint32_t HEAD_SIZE = 440;
constexpr size_t   UNUSED_SLOT_BYTES = 40 * WALKER_BOOKMARKS;

static T_TREE_PATH ReadPath(cByteReader& reader, uint32_t steps)
{
    T_TREE_PATH path;
    // Checking the reader as well ends the loop when the data runs out before the promised number
    // of steps.
    while (path.size() < steps && reader.Good())
    {
        reader.Skip(sizeof(uint32_t));      // the tag
        const auto length = reader.Read<uint32_t>(), occurrence = reader.Read<uint32_t>();
        // The stored length includes the closing zero: "abc" has length 4, and strnlen cuts it
        // back to 3 without reading past the field.
        if (const auto* name = reinterpret_cast<const char*>(reader.Take(length)))
            path.push_back({std::string(name, strnlen(name, length)), occurrence});
    }
    return path;
}

static void WritePath(cRecordWriter& writer, const T_TREE_PATH& path, uint32_t tag)
{
    for (const T_PATH_STEP& step : path)
    {
        writer.Write(tag);
        writer.Write(static_cast<uint32_t>(step.name.size() + 1));
        writer.Write(step.occurrence);
        writer.Write(step.name.c_str(), step.name.size() + 1);
    }
}

void T_WALKER_SETUP::Read(cByteReader reader)
{
    if (reader.Read<uint16_t>() != 0 || reader.Read<uint16_t>() != VERSION)
        return;

    T_WALKER_SETUP stored;
    stored.treeWidth = reader.Read<uint16_t>();
    const auto blockCount = reader.Read<uint16_t>();
    stored.flags = reader.Read<uint16_t>();
    reader.Skip(sizeof(uint16_t) + sizeof(uint32_t));       // the size
    const auto selectionSteps = reader.Read<uint32_t>();
    reader.Skip(UNUSED_SLOT_BYTES);
    // The counts of all ten paths come first, because the paths follow one another without a
    // separator.
    uint16_t steps[WALKER_BOOKMARKS];
    reader.Read(steps, sizeof(steps));

    for (uint32_t slot = 0; slot < WALKER_BOOKMARKS; ++slot)
        stored.bookmarks[slot] = ReadPath(reader, steps[slot]);
    stored.selection = ReadPath(reader, selectionSteps);
    while (stored.blocks.size() < blockCount && reader.Good())
    {
        const auto id = reader.Read<uint32_t>(), size = reader.Read<uint32_t>();
        if (const uint8_t* bytes = reader.Take(size))
            stored.blocks.push_back({id, {bytes, bytes + size}});
    }
    if (reader.Good())
        *this = stored;
}

void T_WALKER_SETUP::Write(cRecordWriter& writer) const
{
    // The tail is built first, since the head in front of it must state the total size; with an
    // empty tail that is 440.
    cRecordWriter tail;
    // Slot 0 is tagged 10 and slot 9 is tagged 1, which leaves 0 for the selection.
    for (uint32_t slot = 0; slot < WALKER_BOOKMARKS; ++slot)
        WritePath(tail, bookmarks[slot], WALKER_BOOKMARKS - slot);
    WritePath(tail, selection, 0);
    for (const T_PAGE_BLOCK& block : blocks)
    {
        tail.Write(block.id);
        tail.Write(static_cast<uint32_t>(block.bytes.size()));
        tail.Write(block.bytes.data(), block.bytes.size());
    }

    for (const uint16_t word : {uint16_t{0}, VERSION, treeWidth, static_cast<uint16_t>(blocks.size()), flags, uint16_t{0}})
        writer.Write(word);
    writer.Write(HEAD_SIZE + tail.Size());
    writer.Write(static_cast<uint32_t>(selection.size()));
    writer.Zeros(UNUSED_SLOT_BYTES);
    for (const T_TREE_PATH& path : bookmarks)
        writer.Write(static_cast<uint16_t>(path.size()));
    writer.Write(tail.Data(), tail.Size());
}

// Both id and size must match, as two pages share an id. The pointer leads into the vector, so
// adding or removing blocks can make it invalid.
T_PAGE_BLOCK* T_WALKER_SETUP::FindBlock(uint32_t id, size_t size)
{
    const auto block = std::ranges::find_if(blocks, [=](const T_PAGE_BLOCK& each) { return each.id == id && each.bytes.size() == size; });
    return block == blocks.end() ? nullptr : &*block;
}
