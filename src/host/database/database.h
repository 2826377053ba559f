// A connection to a MariaDB or MySQL server on this machine. No call waits longer than a few seconds.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct T_DATABASE_ACCOUNT
{
    std::string user;
    std::string password;
    std::string socket;         // host path; empty for 127.0.0.1:3306
};

using T_DATABASE_ROWS = std::vector<std::vector<std::string>>;      // NULL reads as the empty text

class cHostDatabase
{
public:
    cHostDatabase();
    ~cHostDatabase();
    cHostDatabase(const cHostDatabase&) = delete;
    cHostDatabase& operator=(const cHostDatabase&) = delete;

    // Once. A connection that is lost stays lost, and its open transaction is undone.
    bool Connect(const T_DATABASE_ACCOUNT& account, const std::string& database);

    bool        Query(std::string_view statement, T_DATABASE_ROWS* rows);       // rows may be null
    std::string Escape(std::string_view text) const;                            // to stand between quotes
    std::string ErrorText() const;

private:
    struct st_mysql* m_handle;
};
