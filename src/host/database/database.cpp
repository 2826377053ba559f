/*
 * Wraps one MySQL client handle. The constructor makes it and sets its options, which must happen
 * before Connect because the client library uses them while connecting. Query sends a statement,
 * fetches the whole answer and copies it into strings. Escape and ErrorText work on the same
 * handle, so an error has to be read before the next statement replaces it.
 */
#include "host/database/database.h"

#include <mysql.h>

#include "host/net/address.h"

namespace
{
constexpr unsigned PORT             = 3306;
constexpr unsigned CONNECT_PATIENCE = 3;        // seconds
constexpr unsigned ANSWER_PATIENCE  = 5;        // seconds

void ReadRows(MYSQL_RES* result, T_DATABASE_ROWS* rows)
{
    while (const MYSQL_ROW row = mysql_fetch_row(result))
    {
        // Rows are added behind whatever the caller's list already holds.
        std::vector<std::string>& values = rows->emplace_back();
        for (unsigned column = 0; column < mysql_num_fields(result); ++column)
            values.emplace_back(row[column] ? row[column] : "");
    }
}
}

cHostDatabase::cHostDatabase() : m_handle(mysql_init(nullptr))
{
    mysql_options(m_handle, MYSQL_SET_CHARSET_NAME, "utf8mb4");
    mysql_options(m_handle, MYSQL_OPT_CONNECT_TIMEOUT, &CONNECT_PATIENCE);
    mysql_options(m_handle, MYSQL_OPT_READ_TIMEOUT, &ANSWER_PATIENCE);
    mysql_options(m_handle, MYSQL_OPT_WRITE_TIMEOUT, &ANSWER_PATIENCE);
}

cHostDatabase::~cHostDatabase()
{
    mysql_close(m_handle);
}

bool cHostDatabase::Connect(const T_DATABASE_ACCOUNT& account, const std::string& database)
{
    // To the client library "localhost" means a socket file.
    const bool        bySocket = !account.socket.empty();
    const std::string host     = bySocket ? "localhost" : AddressText(AnsweringAddress(ADDRESS_LOOPBACK));
    return mysql_real_connect(m_handle, host.c_str(), account.user.c_str(), account.password.c_str(), database.c_str(), PORT,
                              bySocket ? account.socket.c_str() : nullptr, 0) != nullptr;
}

bool cHostDatabase::Query(std::string_view statement, T_DATABASE_ROWS* rows)
{
    if (mysql_real_query(m_handle, statement.data(), statement.size()) != 0)
        return false;
    MYSQL_RES* result = mysql_store_result(m_handle);
    // A statement without columns, such as an INSERT, gives no result and has succeeded. A field
    // count above 0 means that rows were due but couldn't be fetched.
    if (!result)
        return mysql_field_count(m_handle) == 0;
    if (rows)
        ReadRows(result, rows);
    mysql_free_result(result);
    return true;
}

std::string cHostDatabase::Escape(std::string_view text) const
{
    // At worst each byte becomes two, and a closing null follows: 3 bytes need room for 7. The
    // returned length leaves out the null.
    std::string escaped(2 * text.size() + 1, 0);
    escaped.resize(mysql_real_escape_string(m_handle, escaped.data(), text.data(), text.size()));
    return escaped;
}

std::string cHostDatabase::ErrorText() const
{
    return mysql_error(m_handle);
}
