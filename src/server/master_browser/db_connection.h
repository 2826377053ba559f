// A connection for one piece of work, and the few shapes of statement that the server needs. It is made at the first statement
// and never made again; every failure goes to the database log and gives an empty text, 0 or false.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/database/database.h"

constexpr char MASTER_BROWSER_SETTINGS[] = "Software\\Pelomir\\MasterBrowser";

struct T_DATABASE_SETTINGS
{
    T_DATABASE_ACCOUNT account       = {"game", "Kq7wRb2M"};
    std::string        userDirectory = "directory";     // the database with the table "users"
    std::string        records       = "records";       // the one with "profiles" and "playerraceinfo"
};

T_DATABASE_SETTINGS ReadDatabaseSettings(const std::string& records);

class cDbConnection
{
public:
    cDbConnection(T_DATABASE_ACCOUNT account, std::string database) : m_account(std::move(account)), m_database(std::move(database)) {}

    bool Execute(const std::string& statement, T_DATABASE_ROWS* rows = nullptr);
    bool Good() const { return m_good; }        // no statement has failed

    // --- Of the row whose key column holds the key. Names of tables and columns are our own; keys and values may be anybody's.
    void        SetTable(const char* table, const char* keyColumn);
    uint32_t    CountKey(const std::string& key);
    std::string GetValue(const std::string& key, const std::string& column);
    int32_t     GetInt(const std::string& key, const std::string& column);
    bool        SetValue(const std::string& key, const std::string& column, const std::string& value);      // false without that row
    bool        SetInt(const std::string& key, const std::string& column, int32_t value);

private:
    cHostDatabase& Connect();
    std::string    Quote(const std::string& text);
    std::string    Where(const std::string& key);
    std::string    Select(const std::string& what, const std::string& key);

    T_DATABASE_ACCOUNT           m_account;
    std::string                  m_database, m_table, m_keyColumn;
    std::optional<cHostDatabase> m_handle;
    bool                         m_good = true;
};
