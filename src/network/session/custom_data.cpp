/*
 * Keeps the blocks this side offers and the blocks it is fetching, and moves no data over the
 * network itself. An offer that arrives for a noted request opens a fetch, whose chunks go from
 * missing to requested to received until the whole block is taken out. Each fetch counts its open
 * and received chunks, and these counts must match its chunk states. StartOver puts whatever got
 * lost on the way back in line.
 */
#include "network/session/custom_data.h"

#include <algorithm>
#include <cstring>

#include "exec/exec_base.h"

// --- Giving

uint32_t cCustomData::Offer(T_CUSTOM_BYTES bytes, uint32_t size)
{
    const uint32_t id = Crc32(bytes.get(), size);
    // The id is the checksum of the content, so a block offered twice is kept once; the second
    // copy is freed on return.
    if (std::ranges::find(m_offered, id, &T_CUSTOM_DATA::id) == m_offered.end())
        m_offered.push_back({.id = id, .size = size, .bytes = std::move(bytes)});
    return id;
}

std::span<const uint8_t> cCustomData::FindOffered(const T_CUSTOM_CHUNK& chunk) const
{
    const auto offered = std::ranges::find(m_offered, chunk.id, &T_CUSTOM_DATA::id);
    // The sum is made in 64 bits: offset 0xFFFFFC00 plus 1024 would wrap to 0 in 32 bits and pass
    // as inside the block.
    if (offered == m_offered.end() || chunk.size > CUSTOM_CHUNK_SIZE || uint64_t{chunk.offset} + chunk.size > offered->size)
        return {};
    return {offered->bytes.get() + chunk.offset, chunk.size};
}

// --- Fetching

T_CUSTOM_CHUNK cCustomData::T_FETCH::ChunkAt(uint32_t index) const
{
    const uint32_t offset = index * CUSTOM_CHUNK_SIZE;
    // The last chunk is the rest: of 2500 bytes, index 2 starts at 2048 and has 452. The index
    // must be below the chunk count, or the subtraction wraps.
    return {id, index, offset, std::min(size - offset, CUSTOM_CHUNK_SIZE)};
}

bool cCustomData::T_FETCH::FindMissing()
{
    // Going only forward is enough, since a chunk turns missing again only in StartOver, which
    // sets nextChunk back to 0.
    while (nextChunk < chunks.size() && chunks[nextChunk] != Chunk::Missing)
        ++nextChunk;
    return nextChunk < chunks.size();
}

void cCustomData::NoteRequest(const T_CUSTOM_LABEL& label)
{
    m_requests.push_back({label, REQUEST_REPEATS});
}

void cCustomData::CloseRequest(const T_CUSTOM_LABEL& answer)
{
    std::erase_if(m_requests, [&](const T_REQUEST& request)
    {
        const T_CUSTOM_LABEL& asked = request.label;
        return asked.slot == answer.slot && asked.type == answer.type && strcmp(asked.nameA, answer.nameA) == 0 &&
               strcmp(asked.nameB, answer.nameB) == 0;
    });
}

bool cCustomData::HasRoomFor(int32_t slot, uint32_t size) const
{
    // Both totals start with the new fetch itself, so with 15 running a sixteenth still fits. 64
    // bits keep a huge announced size from wrapping.
    uint64_t bytes = size;
    uint32_t count = 1;
    for (const T_FETCH& fetch : m_fetches)
        if (fetch.label.slot == slot)
        {
            bytes += fetch.size;
            ++count;
        }

    // A peer must not be able to run the engine's pool dry.
    const bool poolHasRoom = _ExecBase.hostHeap || size < AvailableMem(MEM_MAIN) / 2;
    return count <= MOST_FETCHES_PER_MEMBER && bytes <= MOST_BYTES_PER_MEMBER && poolHasRoom;
}

void cCustomData::BeginFetch(const T_CUSTOM_LABEL& label, uint32_t id, uint32_t size)
{
    // Comes before the checks, so that a refused offer also ends the repeats of its request.
    CloseRequest(label);
    const bool runs = std::ranges::any_of(m_fetches, [&](const T_FETCH& f) { return f.label.slot == label.slot && f.id == id; });
    if (runs || size == 0 || !HasRoomFor(label.slot, size))
        return;

    T_CUSTOM_BYTES bytes(static_cast<uint8_t*>(AllocMemType(MEM_MAIN, size)));
    // Rounded up: 2500 bytes give 3 chunks. HasRoomFor has already bounded the size, so the sum
    // can't overflow.
    const size_t   chunkCount = (size + CUSTOM_CHUNK_SIZE - 1) / CUSTOM_CHUNK_SIZE;
    if (bytes)
        m_fetches.push_back({{label, id, size, std::move(bytes)}, std::vector(chunkCount, Chunk::Missing)});
}

bool cCustomData::NextChunkToRequest(int32_t* slot, T_CUSTOM_CHUNK* chunk)
{
    // The fetch with the fewest open requests comes first, so that a silent member can't hold up the others.
    T_FETCH* next = nullptr;
    uint32_t open = 0;
    for (T_FETCH& fetch : m_fetches)
    {
        open += fetch.requested;
        // FindMissing has to run first, as it moves nextChunk to the chunk that is marked below.
        // On a tie the older fetch wins.
        if (fetch.FindMissing() && (!next || fetch.requested < next->requested))
            next = &fetch;
    }
    if (!next || open >= MOST_OPEN_CHUNKS)
        return false;

    next->chunks[next->nextChunk] = Chunk::Requested;
    ++next->requested;
    *slot  = next->label.slot;
    *chunk = next->ChunkAt(next->nextChunk);
    return true;
}

void cCustomData::StoreChunk(int32_t slot, const T_CUSTOM_CHUNK& chunk, std::span<const uint8_t> bytes)
{
    const auto fetch = std::ranges::find_if(m_fetches, [&](const T_FETCH& f) { return f.label.slot == slot && f.id == chunk.id; });
    // A chunk that comes twice must not count twice, or the block would pass as finished with a
    // gap in it.
    if (fetch == m_fetches.end() || chunk.index >= fetch->chunks.size() || fetch->chunks[chunk.index] == Chunk::Received)
        return;
    const T_CUSTOM_CHUNK expected = fetch->ChunkAt(chunk.index);
    // The place is worked out from the index, and the sender's figures must agree with it, so
    // nothing is written outside the block.
    if (chunk.offset != expected.offset || chunk.size != expected.size || bytes.size() != expected.size)
        return;

    memcpy(fetch->bytes.get() + expected.offset, bytes.data(), bytes.size());
    // A late answer may find its chunk missing again after StartOver; it is still taken, but the
    // count is 0 by then and would wrap.
    if (fetch->chunks[chunk.index] == Chunk::Requested)
        --fetch->requested;
    fetch->chunks[chunk.index] = Chunk::Received;
    ++fetch->received;
}

std::optional<T_CUSTOM_DATA> cCustomData::TakeFinished()
{
    const auto fetch = std::ranges::find_if(m_fetches, [](const T_FETCH& f) { return f.received == f.chunks.size(); });
    if (fetch == m_fetches.end())
        return std::nullopt;
    // Moves only the T_CUSTOM_DATA part out; the chunk states go with the erased fetch.
    T_CUSTOM_DATA data = std::move(*fetch);
    m_fetches.erase(fetch);
    // A damaged block is freed and gives the same empty result as no finished one. Its request was
    // closed when the fetch began, so it isn't repeated.
    if (Crc32(data.bytes.get(), data.size) != data.id)
        return std::nullopt;
    return data;
}

std::vector<T_CUSTOM_LABEL> cCustomData::StartOver()
{
    for (T_FETCH& fetch : m_fetches)
    {
        std::ranges::replace(fetch.chunks, Chunk::Requested, Chunk::Missing);
        fetch.nextChunk = 0;
        fetch.requested = 0;
    }

    std::vector<T_CUSTOM_LABEL> repeated;
    for (T_REQUEST& request : m_requests)
    {
        repeated.push_back(request.label);
        --request.repeatsLeft;
    }
    // A request is handed out ten times in all, the last time in the call that drops it.
    std::erase_if(m_requests, [](const T_REQUEST& request) { return request.repeatsLeft == 0; });
    return repeated;
}

void cCustomData::ForgetMember(int32_t slot)
{
    // Offered blocks stay, as they belong to no slot.
    std::erase_if(m_fetches, [&](const T_FETCH& fetch) { return fetch.label.slot == slot; });
    std::erase_if(m_requests, [&](const T_REQUEST& request) { return request.label.slot == slot; });
}
