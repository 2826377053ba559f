// The requests of the records service. Each is a command and its fields, every one closed by "|"; an upload adds ">" and its data.
// An answer is a status byte, then:
//
//     GET_PROFILES_NAME   the names, each closed by "|"             DOWNLOAD_PROFILE              a stored player
//     ..._RANKING         place, name and value of each line, so    DOWNLOAD_RECORDS, _WRECORDS   a block of records
//     CREATE              the account's certificate bundle, locked with its password
#pragma once

#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "network/online/ssl_client.h"

// Beside T_ONLINE_RESULT, and the service's own reasons for a refusal.
enum T_PROFILE_RESULT : int32_t
{
    PROFILE_IS_DEFAULT     = -60,
    PROFILE_NAME_TAKEN     = -59,    // of the player, in another account
    PROFILE_NO_ROOM        = -58,    // for him in this one
    PROFILE_DAMAGED_ANSWER = -52,
    PROFILE_NO_CONNECTION  = -50,
    PROFILE_DONE           = 1,
    PROFILE_CONNECTED      = 2,
};

struct T_ACCOUNT
{
    std::string name;
    std::string password;
};

// Calls block. One thread at a time.
class ProfileTransport
{
public:
    // Reads the account that the user's folder keeps. False when it keeps none.
    bool Setup(const std::string& keyFolder, const std::string& userFolder);
    bool SavePass() const;

    void    FindService();      // before the first Connect, on the display task
    int32_t Connect();          // PROFILE_CONNECTED, or why not
    void    Idle();

    // The answer's status. ONLINE_NOT_SENT for a field that holds one of the two separators.
    int32_t Request(const char* command, std::initializer_list<std::string_view> fields, std::span<const uint8_t> data = {});
    std::vector<uint8_t>     Answer() const;        // behind the status
    std::vector<std::string> AnswerFields() const;  // each closed by "|"
    int32_t                  KeepBundle();          // the answer, as this account's

    T_ACCOUNT account;          // with whose bundle it connects, when the user's folder has one that its password opens

    std::function<bool()> isGivenUp;    // from when on no answer is waited for

private:
    SSLClient   m_client;
    std::string m_userFolder;
    bool        m_knowsService = false;
};
