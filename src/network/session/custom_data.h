// The books on blocks of data that members fetch from each other in chunks, such as a truck's skin. The session does the sending.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "exec/memory/memory.h"
#include "network/session/session_info.h"

constexpr uint32_t CUSTOM_CHUNK_SIZE = 1024;    // bytes

struct T_FREE_ENGINE_MEMORY
{
    void operator()(uint8_t* block) const { FreeMem(block); }
};
using T_CUSTOM_BYTES = std::unique_ptr<uint8_t[], T_FREE_ENGINE_MEMORY>;

// What is asked for or offered, and by whom.
struct T_CUSTOM_LABEL
{
    int32_t  slot = 0;
    uint32_t type = 0;
    char     nameA[NET_TEXT_SIZE]{};
    char     nameB[NET_TEXT_SIZE]{};
};

struct T_CUSTOM_DATA
{
    T_CUSTOM_LABEL label;
    uint32_t       id   = 0;    // CRC-32 of the bytes
    uint32_t       size = 0;
    T_CUSTOM_BYTES bytes;
};

struct T_CUSTOM_CHUNK
{
    uint32_t id;
    uint32_t index;
    uint32_t offset;
    uint32_t size;
};

class cCustomData
{
public:
    static constexpr uint32_t MOST_OPEN_CHUNKS        = 16;         // so that the answers fit into any receive buffer
    static constexpr uint32_t MOST_FETCHES_PER_MEMBER = 16;
    static constexpr uint32_t MOST_BYTES_PER_MEMBER   = 16 << 20;
    static constexpr uint32_t REQUEST_REPEATS         = 10;

    // --- Giving
    uint32_t                 Offer(T_CUSTOM_BYTES bytes, uint32_t size);        // returns the id
    std::span<const uint8_t> FindOffered(const T_CUSTOM_CHUNK& chunk) const;    // empty when there is no such piece

    // --- Fetching
    void NoteRequest(const T_CUSTOM_LABEL& label);
    void BeginFetch(const T_CUSTOM_LABEL& label, uint32_t id, uint32_t size);   // unless it runs already, or is too much
    bool NextChunkToRequest(int32_t* slot, T_CUSTOM_CHUNK* chunk);              // false while enough are open
    void StoreChunk(int32_t slot, const T_CUSTOM_CHUNK& chunk, std::span<const uint8_t> bytes);
    std::optional<T_CUSTOM_DATA> TakeFinished();

    // Takes all that is still open as lost: its chunks come up again, and the requests to repeat are returned.
    std::vector<T_CUSTOM_LABEL> StartOver();

    void ForgetMember(int32_t slot);
    void Clear() { *this = {}; }

private:
    enum class Chunk : uint8_t
    {
        Missing,
        Requested,
        Received,
    };

    struct T_FETCH : T_CUSTOM_DATA
    {
        std::vector<Chunk> chunks;
        uint32_t           nextChunk = 0;       // none before it is missing
        uint32_t           requested = 0;
        uint32_t           received  = 0;

        T_CUSTOM_CHUNK ChunkAt(uint32_t index) const;
        bool           FindMissing();
    };

    struct T_REQUEST
    {
        T_CUSTOM_LABEL label;
        uint32_t       repeatsLeft;
    };

    void CloseRequest(const T_CUSTOM_LABEL& answer);
    bool HasRoomFor(int32_t slot, uint32_t size) const;

    std::vector<T_CUSTOM_DATA> m_offered;
    std::vector<T_FETCH>       m_fetches;
    std::vector<T_REQUEST>     m_requests;      // that no offer has answered yet
};
