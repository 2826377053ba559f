// An empty installation in a folder of its own, with the resource and script systems running on it.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>

#include "exec/exec.h"
#include "host/files/files.h"

class cDataTest : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder / "System/Resources/Scripts");
        InitResources(Path("").c_str());
        InitScripts();
    }

    void TearDown() override
    {
        KillResources();
        std::filesystem::remove_all(m_folder);
    }

    // Engine path of a file in the installation.
    std::string Path(const std::string& name) const { return ToEnginePath((m_folder / name).c_str()); }

    std::string Write(const std::string& name, std::string_view bytes) const
    {
        std::ofstream(m_folder / name, std::ios::binary) << bytes;
        return Path(name);
    }

    std::string Read(const std::string& name) const
    {
        std::ostringstream bytes;
        bytes << std::ifstream(m_folder / name, std::ios::binary).rdbuf();
        return bytes.str();
    }

    bool Exists(const std::string& name) const { return std::filesystem::exists(m_folder / name); }

    const std::filesystem::path m_folder = std::filesystem::current_path() / "installation";
};
