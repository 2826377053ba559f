// What the builders have put into the installation, by kind of file.
#pragma once

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "host/files/files.h"
#include "support/folders.h"

inline std::vector<std::filesystem::path> FindFiles(const std::string& extension, const std::string& below = "")
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(std::filesystem::path(INSTALLATION_FOLDER) / below))
        if (entry.path().extension() == extension)
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// The half of the installation that a file belongs to: its textures lie there.
inline std::string HalfOf(const std::filesystem::path& file)
{
    const auto below = std::filesystem::relative(file, INSTALLATION_FOLDER);
    return ToEnginePath((std::filesystem::path(INSTALLATION_FOLDER) / *below.begin()).c_str());
}
