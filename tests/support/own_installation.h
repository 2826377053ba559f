// An installation that a test may change: programs write below their users' folders.
//
// With GALLERY_FONT=Sans12 in the environment its desktop has that font.
#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <string>

#include "support/folders.h"

// The built texts, fonts and icons with the users as they are delivered.
class cOwnInstallation
{
public:
    explicit cOwnInstallation(const char* name) : m_root(ScratchFolder() / name)
    {
        namespace fs = std::filesystem;
        fs::remove_all(m_root);
        fs::create_directories(m_root / "System/Users");
        fs::create_directory_symlink(fs::path(INSTALLATION_FOLDER) / "System/Resources", m_root / "System/Resources");
        fs::copy(fs::path(SOURCE_FOLDER) / "data/System/Users", m_root / "System/Users", fs::copy_options::recursive);
        if (const char* font = getenv("GALLERY_FONT"))
            ChooseFont(font);
    }

    // Of all texts on the desktop, from the next session on.
    void ChooseFont(const std::string& font) const
    {
        const std::filesystem::path session = User("Default", "Sessions/Game/session.ini");
        Write(session, std::regex_replace(Read(session), std::regex("_FONT=\".*\""), "_FONT=\"" + font + '"'));
    }

    std::string Path() const { return m_root.string(); }

    std::filesystem::path User(const char* user, const char* file = "") const { return m_root / "System/Users" / user / file; }

    static std::string Read(const std::filesystem::path& path)
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    static void Write(const std::filesystem::path& path, const std::string& text)
    {
        std::ofstream(path, std::ios::binary) << text;
    }

private:
    // ./test starts each test in a folder of its own. A developer who starts one elsewhere may have a game there, which must stay.
    static std::filesystem::path ScratchFolder()
    {
        const std::filesystem::path here = std::filesystem::current_path(), build = std::filesystem::canonical(BUILD_FOLDER);
        return here.string().starts_with((build / "tests/scratch").string()) ? here : build / "scratch";
    }

    std::filesystem::path m_root;
};
