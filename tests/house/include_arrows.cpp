// The modules' includes point one way: what is lower in the house never sees what stands above it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <string>

namespace fs = std::filesystem;

// Sound and network stand beside the 3D side of the house; the input devices are shared with the server.
const std::map<std::string, std::string> allowed = {
    {"host", "host"},
    {"exec", "host exec"},
    {"vuzivov", "host exec vuzivov"},
    {"picasso", "host exec vuzivov picasso"},
    {"intuition", "host exec vuzivov picasso intuition"},
    {"vision", "host exec vuzivov picasso intuition vision"},
    {"dynamics/device", "host exec vuzivov dynamics/device"},
    {"dynamics", "host exec vuzivov picasso intuition vision dynamics dynamics/device"},
    {"sound", "host exec vuzivov sound"},
    {"network", "host exec vuzivov network"},
    {"vehicles", "host exec vuzivov picasso intuition vision dynamics dynamics/device sound network vehicles"},
    {"game", "host exec vuzivov picasso intuition vision dynamics dynamics/device sound network vehicles game"},
    {"motion_client", "host motion_client"},
};

std::string ModuleOf(const std::string& path)
{
    if (path.starts_with("dynamics/device/"))
        return "dynamics/device";
    return path.substr(0, path.find('/'));
}

TEST(IncludeArrows, PointDownOnly)
{
    const fs::path root = fs::path(HVN_SOURCE_DIR) / "src";
    const std::regex include("^\\s*#\\s*include\\s*\"([^\"]+)\"");
    for (const auto& entry : fs::recursive_directory_iterator(root))
    {
        const std::string extension = entry.path().extension();
        if (extension != ".h" && extension != ".cpp")
            continue;
        const std::string file = fs::relative(entry.path(), root);
        const auto rule = allowed.find(ModuleOf(file));
        if (rule == allowed.end())
            continue;

        std::ifstream text(entry.path());
        std::smatch match;
        for (std::string line; std::getline(text, line);)
        {
            if (!std::regex_search(line, match, include))
                continue;
            const std::string target = match[1];
            EXPECT_NE(target.find('/'), std::string::npos) << file << " includes " << target << ": name it from src/";
            const std::string seen = " " + rule->second + " ";
            EXPECT_NE(seen.find(" " + ModuleOf(target) + " "), std::string::npos) << file << " must not include " << target;
        }
    }
}
