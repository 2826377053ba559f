/*
 * Builds and runs simple statements on one table, chosen with SetTable before any value is read or
 * written. Reads pass through Select and writes through SetValue; both end in Execute, which
 * connects on first use and logs failures.
 */
#include "server/master_browser/db_connection.h"

#include <cstdlib>

#include "host/settings/settings.h"
#include "server/core/logs.h"

T_DATABASE_SETTINGS ReadDatabaseSettings(const std::string& records)
{
    const cHostSettings stored(MASTER_BROWSER_SETTINGS);
    T_DATABASE_SETTINGS settings{.records = records};
    stored.GetText("Database User", &settings.account.user);
    stored.GetText("Database Password", &settings.account.password);
    stored.GetText("Database Socket", &settings.account.socket);
    stored.GetText("User Directory", &settings.userDirectory);
    return settings;
}

cHostDatabase& cDbConnection::Connect()
{
    // The handle is set before the attempt and stays set after a failure, so its error text can be
    // read and later calls don't connect again.
    if (!m_handle && !m_handle.emplace().Connect(m_account, m_database))
    {
        LogDb("Could not connect to database\n");
        LogDb(m_handle->ErrorText() + "\n");
    }
    return *m_handle;
}

bool cDbConnection::Execute(const std::string& statement, T_DATABASE_ROWS* rows)
{
    constexpr size_t LONGEST_LOGGED = 1990;

    if (Connect().Query(statement, rows))
        return true;
    LogDb("Error Executing the query: " + m_handle->ErrorText() + "\n");
    LogDb("Query: " + statement.substr(0, LONGEST_LOGGED) + "\n\n");
    // Later successes here don't set it again.
    m_good = false;
    return false;
}

void cDbConnection::SetTable(const char* table, const char* keyColumn)
{
    m_table     = table;
    m_keyColumn = keyColumn;
}

// Needs the connection even before a query, because the handle does the escaping.
std::string cDbConnection::Quote(const std::string& text)
{
    return "'" + Connect().Escape(text) + "'";
}

std::string cDbConnection::Where(const std::string& key)
{
    return " WHERE `" + m_keyColumn + "` = " + Quote(key);
}

std::string cDbConnection::Select(const std::string& what, const std::string& key)
{
    T_DATABASE_ROWS rows;
    Execute("SELECT " + what + " FROM `" + m_table + "`" + Where(key), &rows);
    // A failed query and a missing key both give an empty text, which the numeric readers turn
    // into 0.
    return rows.empty() ? "" : rows[0][0];
}

uint32_t cDbConnection::CountKey(const std::string& key)
{
    return uint32_t(atoi(Select("COUNT(*)", key).c_str()));
}

std::string cDbConnection::GetValue(const std::string& key, const std::string& column)
{
    return Select("`" + column + "`", key);
}

int32_t cDbConnection::GetInt(const std::string& key, const std::string& column)
{
    return atoi(GetValue(key, column).c_str());
}

bool cDbConnection::SetValue(const std::string& key, const std::string& column, const std::string& value)
{
    // An UPDATE that matches no row still succeeds, so the key is counted first to report a
    // missing one as false.
    return CountKey(key) != 0 && Execute("UPDATE `" + m_table + "` SET `" + column + "` = " + Quote(value) + Where(key));
}

bool cDbConnection::SetInt(const std::string& key, const std::string& column, int32_t value)
{
    return SetValue(key, column, std::to_string(value));
}
