// The file "users": where each installation of the game has been seen, by its digest. All who have raced with it know that, so it
// has a record for each place: whoever turns up with it elsewhere hinders nobody.
#pragma once

#include "exec/file/digest.h"
#include "server/core/server_role.h"
#include "server/master_browser/map_file.h"

// The identity that a player claims, and his addresses.
struct T_USER_CLAIM
{
    T_SHA1     digest{};
    T_ENDPOINT publicEnd;       // as the master browser sees him
    T_ENDPOINT privateEnd;      // in his own network
};

struct T_USER_RECORD : T_USER_CLAIM
{
    uint32_t sessionId = 0;
    uint32_t failures  = 0;     // of validations

    static constexpr T_MAP_LAYOUT LAYOUT = {.file = "users", .recordSize = 44, .timeOffset = 36};

    static void WalkFields(auto& user, auto field)
    {
        field(0, user.digest);
        field(20, user.sessionId);
        field(24, user.publicEnd.address);
        field(28, user.privateEnd.address);
        field(32, user.publicEnd.port);
        field(34, user.privateEnd.port);
        field(40, user.failures);
    }

    static T_USER_RECORD Free();        // with the digest of "na"
    std::string          Key() const;
};

class cUsersMapFile : public cRecordFile<T_USER_RECORD>
{
public:
    explicit cUsersMapFile(uint32_t records = MAP_RECORDS) : cRecordFile(records) {}

    int32_t                      FindUser(const T_USER_CLAIM& user);      // by his digest and his place
    int32_t                      AddUser(uint32_t sessionId, const T_USER_CLAIM& user);     // NO_RECORD when full of users who play
    void                         UpdateUser(int32_t index, uint32_t sessionId, const T_USER_CLAIM& user);   // one who is valid

    // The record must have this digest and these addresses.
    bool ValidateUser(int32_t index, const T_USER_CLAIM& user);
};
