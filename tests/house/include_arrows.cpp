// The modules' includes point one way: what is lower in the house never sees what stands above it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <string>

#include "support/folders.h"

namespace fs = std::filesystem;

// For each folder that has an owner in the build: the folders that it may include.
using T_SIGHT = std::map<std::string, std::set<std::string>>;

static T_SIGHT ReadSight()
{
    T_SIGHT       sight;
    std::ifstream file(BUILD_FOLDER + "/folders.txt");
    for (std::string line; std::getline(file, line);)
    {
        std::istringstream words(line);
        for (std::string folder; words >> folder;)
            sight[line.substr(0, line.find(' '))].insert(folder);
    }
    return sight;
}

// The innermost such folder round the file; empty when there is none.
static std::string OwnerOf(const T_SIGHT& sight, fs::path path)
{
    while (!path.empty() && !sight.contains(path))
        path = path.parent_path();
    return path;
}

static void CheckIncludes(const T_SIGHT& sight, const fs::path& root, const std::string& file)
{
    static const std::regex include("^\\s*#\\s*include\\s*\"([^\"]+)\"");

    const std::string owner = OwnerOf(sight, file);
    ASSERT_FALSE(owner.empty()) << file << " lies in a folder that the build doesn't know";

    // The game and the server run where there is no Qt.
    const bool mayUseQt = owner == "server/windows" || owner == "startup/config";

    std::ifstream text(root / file);
    std::smatch   match;
    for (std::string line; std::getline(text, line);)
    {
        EXPECT_TRUE(mayUseQt || !line.starts_with("#include <Q")) << file << " must not use Qt";
        EXPECT_EQ(line.find("std::views::"), std::string::npos) << file << ": the fuzzers' compiler knows no views";
        if (!line.starts_with('#') || !std::regex_search(line, match, include))
            continue;
        const std::string header = match[1], headerOwner = OwnerOf(sight, header);
        EXPECT_TRUE(sight.at(owner).contains(headerOwner)) << file << " must not include " << header;
        EXPECT_TRUE(!header.ends_with("_internal.h") || headerOwner == owner) << file << ": " << header << " is private to its module";
    }
}

TEST(IncludeArrows, PointDownOnly)
{
    const T_SIGHT  sight = ReadSight();
    const fs::path root  = fs::path(SOURCE_FOLDER) / "src";
    for (const auto& entry : fs::recursive_directory_iterator(root))
        if (entry.path().extension() == ".h" || entry.path().extension() == ".cpp")
            CheckIncludes(sight, root, fs::relative(entry.path(), root));
}
