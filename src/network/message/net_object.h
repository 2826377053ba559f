// A message: its identifier, then fields in the order that both sides know. Little-endian, without padding.
//
//     CNetObjectMTU lap(NET_EVENT_LAP);            if (object.IsType(NET_EVENT_LAP))
//     lap.WriteU32(time);                          {
//     UDPSession.SendForward(lap, TO_ALL);             const uint32_t time = object.ReadU32();
//                                                      if (object.Good()) ...
//
// A field that doesn't fit, or a read past the end, makes the object bad: later writes do nothing and later reads give zeros.
// So read all fields, ask Good() once, and only then act. A bad object is never sent.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "exec/file/digest.h"
#include "vuzivov/vector.h"

constexpr size_t NET_MTU     = 1250;    // bytes of the largest datagram
constexpr size_t NET_ID_SIZE = 4;

// This one grows as it is written; those that are sent have a fixed size (below).
class CNetObject
{
public:
    CNetObject() = default;
    explicit CNetObject(uint32_t id) { Begin(id); }
    CNetObject(const CNetObject&) = delete;
    CNetObject& operator=(const CNetObject&) = delete;

    uint32_t                 Id() const { return m_id; }
    std::span<const uint8_t> Bytes() const { return {m_data, m_size}; }
    bool                     Good() const { return m_good; }

    void Clear();
    bool Assign(std::span<const uint8_t> bytes);            // a copy, ready to be read; false when it doesn't fit or has no identifier
    void AttachBuffer(const void* buffer, size_t length);   // to be read where it lies, as long as it lies there

    bool SaveToFile(const char* path) const;
    bool LoadFromFile(const char* path);

    // --- Writing
    void Begin(uint32_t id);
    void BeginSignature(const char* signature);
    void WriteU8(uint8_t value) { Append(&value, sizeof(value)); }
    void WriteU16(uint16_t value) { Append(&value, sizeof(value)); }
    void WriteU32(uint32_t value) { Append(&value, sizeof(value)); }
    void WriteFloat(float value) { Append(&value, sizeof(value)); }
    void WriteDouble(double value) { Append(&value, sizeof(value)); }
    void WriteVector(const fvector& value) { Append(&value, sizeof(value)); }
    void WriteQuaternion(const FQUATERNION& value) { Append(&value, sizeof(value)); }
    void WriteMatrix(const FMATRIX& value);                 // column by column
    void WriteBytes(const void* data, size_t length);       // these four: a 32-bit length, then the bytes
    void WriteString(std::string_view text) { WriteBytes(text.data(), text.size()); }
    void WriteDigest(const T_SHA1& digest) { WriteBytes(&digest, sizeof(digest)); }
    void WriteObject(const CNetObject& object);

    // --- Reading. The first three begin again behind the identifier.
    void ParseHeader();
    bool IsType(uint32_t id);                               // another kind leaves the object bad until the next of these three
    bool IsTypeSignature(const char* signature);
    bool HasMoreData() const { return m_good && m_position < m_size; }

    uint8_t     ReadU8() { return Read<uint8_t>(); }
    uint16_t    ReadU16() { return Read<uint16_t>(); }
    uint32_t    ReadU32() { return Read<uint32_t>(); }
    float       ReadFloat() { return Read<float>(); }
    double      ReadDouble() { return Read<double>(); }
    fvector     ReadVector() { return Read<fvector>(); }
    FQUATERNION ReadQuaternion() { return Read<FQUATERNION>(); }
    FMATRIX     ReadMatrix();
    T_SHA1      ReadDigest();

    // These pass the whole field, however little of it they keep.
    std::span<const uint8_t> ViewBytes();                   // where they lie
    size_t      ReadBytes(void* out, size_t most);          // out may be null
    size_t      ReadString(char* out, size_t most);         // out holds one byte more, for the terminator
    CNetObject* ReadObject(CNetObject* target);             // a copy; null when it is empty or too large for the target
    CNetObject* ViewObject(CNetObject* target);             // attached where it lies; null when it is empty

    template <size_t SIZE>
    size_t ReadString(char (&out)[SIZE]) { return ReadString(out, SIZE - 1); }

protected:
    CNetObject(uint8_t* storage, size_t capacity) : m_fixed(storage), m_fixedCapacity(capacity) {}

private:
    void           Append(const void* bytes, size_t length);
    const uint8_t* Take(size_t length);
    void           Read(void* out, size_t length);

    template <class T>
    T Read()
    {
        T value;
        Read(&value, sizeof(T));
        return value;
    }

    const uint8_t*       m_data     = nullptr;      // the fixed storage, the grown one, or an attached buffer
    size_t               m_size     = 0;
    size_t               m_position = 0;            // of the next read
    uint32_t             m_id       = 0;
    bool                 m_good     = true;
    bool                 m_attached = false;
    uint8_t*             m_fixed    = nullptr;
    size_t               m_fixedCapacity = 0;
    std::vector<uint8_t> m_grown;
};

template <size_t CAPACITY>
class CNetObjectFixed : public CNetObject
{
public:
    CNetObjectFixed() : CNetObject(m_storage, CAPACITY) {}
    explicit CNetObjectFixed(uint32_t id) : CNetObjectFixed() { Begin(id); }

private:
    uint8_t m_storage[CAPACITY];
};

using CNetObjectMTU  = CNetObjectFixed<NET_MTU>;
using CNetObject1024 = CNetObjectFixed<1024>;       // a car's state

// A game's or a member's description as an object inside a message.
template <class T_RECORD>
void WriteRecord(CNetObject* message, const T_RECORD& record)
{
    CNetObjectMTU object;
    record.Serialize(&object);
    message->WriteObject(object);
}

template <class T_RECORD>
bool ReadRecord(CNetObject* message, T_RECORD* record)
{
    CNetObject object;
    return message->ViewObject(&object) && record->Unserialize(&object);
}

// Copies at most so many bytes, never half a character, and fills the rest of out with zeros. Returns the bytes kept.
size_t CopyNetText(char* out, size_t most, std::string_view text);

template <size_t SIZE>
size_t CopyNetText(char (&out)[SIZE], std::string_view text) { return CopyNetText(out, SIZE - 1, text); }
