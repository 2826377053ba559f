// Shared by the server's tests.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/real_server.h"
#include "support/server_scope.h"

using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// One for the whole program. Each call leaves only these rows in it; Ann, Bob and Eve are the profiles 1, 2 and 3.
inline cPrivateDatabase& FreshDatabase()
{
    static cPrivateDatabase database;
    EXPECT_EQ(database.Query("DELETE FROM profiles; DELETE FROM playerraceinfo; DELETE FROM directory.users;"
                             "INSERT INTO profiles (ProfileID, ProfileName, HighScore, Ranking, Rating) VALUES"
                             "(1, 'Ann', 11, 12, 13), (2, 'Bob', 21, 22, 23), (3, 'Eve', 31, 32, 33)"), "");
    return database;
}

inline bool Holds(const std::string& text, const std::string& part)
{
    return text.find(part) != std::string::npos;
}
