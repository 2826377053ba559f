/*
 * Records which user plays from which addresses, and checks later claims against that. AddUser
 * gives an index, by which UpdateUser and ValidateUser reach the record; UpdateUser also renews
 * the stamp, which keeps a present user's record from being replaced when the file is full.
 */
#include "server/master_browser/users_map.h"

#include "host/net/address.h"
#include "server/core/logs.h"

constexpr uint32_t LEAST_ABSENCE = 10 * 60'000; // milliseconds after which no listed game names him any more

static void LogDifference(const char* what, uint32_t recorded, uint32_t claimed)
{
    if (recorded != claimed)
        MBLog("user not valid, %s : %s != %s", what, AddressText(recorded).c_str(), AddressText(claimed).c_str());
}

T_USER_RECORD T_USER_RECORD::Free()
{
    T_USER_RECORD nobody;
    Sha1("na", 2, &nobody.digest);
    return nobody;
}

std::string T_USER_RECORD::Key() const
{
    // Raw bytes, appended by length since zeros may be among them. Of the two ends only the
    // addresses count.
    std::string key(reinterpret_cast<const char*>(&digest), sizeof(digest));
    for (const uint32_t address : {publicEnd.address, privateEnd.address})
        key.append(reinterpret_cast<const char*>(&address), sizeof(address));
    return key;
}

int32_t cUsersMapFile::FindUser(const T_USER_CLAIM& user)
{
    const std::lock_guard guard(*this);
    return Find(T_USER_RECORD{user}.Key());
}

// A full file costs the user who has been away longest his record. He gets another one when he comes back.
int32_t cUsersMapFile::AddUser(uint32_t sessionId, const T_USER_CLAIM& user)
{
    const T_USER_RECORD added{user, sessionId};
    const int32_t       index = Add(added);
    // If all records were stamped within the last 10 minutes, Replace finds none either and the
    // result is NO_RECORD.
    return index != NO_RECORD ? index : Replace(added, LEAST_ABSENCE);
}

void cUsersMapFile::UpdateUser(int32_t index, uint32_t sessionId, const T_USER_CLAIM& user)
{
    // Held across both steps, so that no other program replaces the record between the change and
    // its stamp.
    const std::lock_guard guard(*this);
    const bool            isKnown = Change(index, [&](T_USER_RECORD& known)
    {
        known.publicEnd  = user.publicEnd;
        known.privateEnd = user.privateEnd;
        known.sessionId  = sessionId;
    });
    if (isKnown)
        Stamp(index);
}

bool cUsersMapFile::ValidateUser(int32_t index, const T_USER_CLAIM& user)
{
    // Stays false for an unused record, where Change never calls the lambda. A failed claim is
    // counted in the record but doesn't stamp it.
    bool isValid = false;
    Change(index, [&](T_USER_RECORD& known)
    {
        isValid = known.Key() == T_USER_RECORD{user}.Key();
        if (isValid)
            return;
        ++known.failures;
        LogDifference("Public IP", known.publicEnd.address, user.publicEnd.address);
        LogDifference("Private IP ", known.privateEnd.address, user.privateEnd.address);
    });
    return isValid;
}
