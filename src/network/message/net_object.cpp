#include "network/message/net_object.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "host/files/files.h"
#include "network/message/messages.h"

static_assert(std::endian::native == std::endian::little, "numbers are copied to and from the wire as they are");
static_assert(sizeof(fvector) == 3 * sizeof(float) && sizeof(FQUATERNION) == 4 * sizeof(float));

constexpr int MATRIX_SIDE = 4;

size_t CopyNetText(char* out, size_t most, std::string_view text)
{
    const auto continuesCharacter = [](char byte) { return (byte & 0xC0) == 0x80; };

    size_t length = std::min(text.size(), most);
    while (length > 0 && length < text.size() && continuesCharacter(text[length]))
        --length;
    if (length > 0)
        memmove(out, text.data(), length);
    memset(out + length, 0, most + 1 - length);
    return length;
}

void CNetObject::Clear()
{
    m_grown.clear();
    m_data     = m_fixed;
    m_size     = 0;
    m_position = 0;
    m_id       = 0;
    m_good     = true;
    m_attached = false;
}

bool CNetObject::Assign(std::span<const uint8_t> bytes)
{
    Clear();
    Append(bytes.data(), bytes.size());
    ParseHeader();
    return m_good;
}

void CNetObject::AttachBuffer(const void* buffer, size_t length)
{
    m_data     = static_cast<const uint8_t*>(buffer);
    m_size     = length;
    m_attached = true;
    ParseHeader();
}

bool CNetObject::SaveToFile(const char* path) const
{
    return WriteWholeFile(path, m_data, m_size);
}

bool CNetObject::LoadFromFile(const char* path)
{
    std::vector<uint8_t> bytes;
    return ReadWholeFile(path, &bytes) && Assign(bytes);
}

// --- Writing

void CNetObject::Append(const void* bytes, size_t length)
{
    m_good = m_good && !m_attached && (!m_fixed || length <= m_fixedCapacity - m_size);
    if (!m_good || length == 0)
        return;
    if (!m_fixed)
        m_grown.resize(m_size + length);
    uint8_t* storage = m_fixed ? m_fixed : m_grown.data();
    memcpy(storage + m_size, bytes, length);
    m_data = storage;
    m_size += length;
}

void CNetObject::Begin(uint32_t id)
{
    Clear();
    WriteU32(id);
    m_id       = id;
    m_position = m_size;
}

void CNetObject::BeginSignature(const char* signature)
{
    Begin(MessageId(signature));
}

void CNetObject::WriteMatrix(const FMATRIX& value)
{
    for (int column = 0; column < MATRIX_SIDE; ++column)
        for (int row = 0; row < MATRIX_SIDE; ++row)
            WriteFloat(value.m[row * MATRIX_SIDE + column]);
}

void CNetObject::WriteBytes(const void* data, size_t length)
{
    WriteU32(static_cast<uint32_t>(length));
    Append(data, length);
}

void CNetObject::WriteObject(const CNetObject& object)
{
    m_good = m_good && object.m_good;
    WriteBytes(object.m_data, object.m_size);
}

// --- Reading

const uint8_t* CNetObject::Take(size_t length)
{
    m_good = m_good && length <= m_size - m_position;
    if (!m_good)
        return nullptr;
    m_position += length;
    return m_data + m_position - length;
}

void CNetObject::Read(void* out, size_t length)
{
    if (const uint8_t* bytes = Take(length))
        memcpy(out, bytes, length);
    else
        memset(out, 0, length);
}

void CNetObject::ParseHeader()
{
    m_good     = true;
    m_position = 0;
    m_id       = ReadU32();
}

bool CNetObject::IsType(uint32_t id)
{
    ParseHeader();
    m_good = m_good && m_id == id;
    return m_good;
}

bool CNetObject::IsTypeSignature(const char* signature)
{
    return IsType(MessageId(signature));
}

FMATRIX CNetObject::ReadMatrix()
{
    FMATRIX value;
    for (int column = 0; column < MATRIX_SIDE; ++column)
        for (int row = 0; row < MATRIX_SIDE; ++row)
            value.m[row * MATRIX_SIDE + column] = ReadFloat();
    return value;
}

T_SHA1 CNetObject::ReadDigest()
{
    T_SHA1 digest{};
    ReadBytes(&digest, sizeof(digest));
    return digest;
}

std::span<const uint8_t> CNetObject::ViewBytes()
{
    const uint32_t length = ReadU32();
    const uint8_t* bytes  = Take(length);
    return {bytes, bytes ? length : 0};
}

size_t CNetObject::ReadBytes(void* out, size_t most)
{
    const std::span<const uint8_t> bytes = ViewBytes();
    const size_t                   kept  = std::min(bytes.size(), most);
    if (out && kept > 0)
        memcpy(out, bytes.data(), kept);
    return kept;
}

size_t CNetObject::ReadString(char* out, size_t most)
{
    const std::span<const uint8_t> bytes = ViewBytes();
    return CopyNetText(out, most, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

CNetObject* CNetObject::ReadObject(CNetObject* target)
{
    return target->Assign(ViewBytes()) ? target : nullptr;
}

CNetObject* CNetObject::ViewObject(CNetObject* target)
{
    const std::span<const uint8_t> bytes = ViewBytes();
    target->AttachBuffer(bytes.data(), bytes.size());
    return target->Good() ? target : nullptr;
}
