#include "server/master_browser/users_map.h"

#include <cstring>
#include <mutex>

#include "host/net/address.h"
#include "server/core/logs.h"

namespace
{
constexpr uint32_t RECORD_SIZE = 44;
constexpr uint32_t TIME_OFFSET = 36;
constexpr uint32_t SETTLE_TIME = 30'000;    // milliseconds of silence after which a user may turn up elsewhere

// Calls with the offset of each field but the time.
void WalkFields(auto& user, auto field)
{
    field(0, user.digest);
    field(20, user.sessionId);
    field(24, user.publicEnd.address);
    field(28, user.privateEnd.address);
    field(32, user.publicEnd.port);
    field(34, user.privateEnd.port);
    field(40, user.failures);
}

T_USER_RECORD ReadUser(const uint8_t* record)
{
    T_USER_RECORD user;
    WalkFields(user, [=](uint32_t offset, auto& value) { memcpy(&value, record + offset, sizeof(value)); });
    return user;
}

void WriteUser(uint8_t* record, const T_USER_RECORD& user)
{
    WalkFields(user, [=](uint32_t offset, const auto& value) { memcpy(record + offset, &value, sizeof(value)); });
}

void LogDifference(const char* what, uint32_t recorded, uint32_t claimed)
{
    if (recorded != claimed)
        MBLog("user not valid, %s : %s != %s", what, AddressText(recorded).c_str(), AddressText(claimed).c_str());
}
}

cUsersMapFile::cUsersMapFile(uint32_t records) : cMapFile({"users", RECORD_SIZE, TIME_OFFSET}, records) {}

void cUsersMapFile::MakeFree(uint8_t* record) const
{
    T_USER_RECORD nobody;
    Sha1("na", 2, &nobody.digest);
    WriteUser(record, nobody);
}

std::string cUsersMapFile::KeyOf(const uint8_t* record) const
{
    return {record, record + sizeof(T_SHA1)};
}

int32_t cUsersMapFile::FindUserByDigest(const T_SHA1& digest)
{
    const std::lock_guard guard(*this);
    return Find(KeyOf(reinterpret_cast<const uint8_t*>(&digest)));
}

std::optional<T_USER_RECORD> cUsersMapFile::GetUser(int32_t index)
{
    const std::lock_guard guard(*this);
    const uint8_t*        record = UsedRecord(index);
    return record ? std::optional(ReadUser(record)) : std::nullopt;
}

int32_t cUsersMapFile::AddUser(uint32_t sessionId, const T_USER_CLAIM& user)
{
    const std::lock_guard guard(*this);
    const int32_t         index = FirstFree();
    if (index != NO_RECORD)
    {
        WriteUser(Record(index), {user, sessionId});
        Stamp(Record(index));
    }
    return index;
}

void cUsersMapFile::UpdateUser(int32_t index, uint32_t sessionId, const T_USER_CLAIM& user)
{
    const std::lock_guard guard(*this);
    if (uint8_t* record = UsedRecord(index))
    {
        const T_USER_RECORD before = ReadUser(record);
        WriteUser(record, {{before.digest, user.publicEnd, user.privateEnd}, sessionId, before.failures});
        Stamp(record);
    }
}

bool cUsersMapFile::ValidateUser(int32_t index, const T_USER_CLAIM& user)
{
    const std::lock_guard guard(*this);
    uint8_t*              record = UsedRecord(index);
    if (!record)
        return false;

    T_USER_RECORD known     = ReadUser(record);
    const bool    samePlace = known.publicEnd.address == user.publicEnd.address && known.privateEnd.address == user.privateEnd.address;
    if (CompareSha1(&known.digest, &user.digest) && (samePlace || AgeOf(record) > SETTLE_TIME))
        return true;

    ++known.failures;
    WriteUser(record, known);
    LogDifference("Public IP", known.publicEnd.address, user.publicEnd.address);
    LogDifference("Private IP ", known.privateEnd.address, user.privateEnd.address);
    return false;
}
