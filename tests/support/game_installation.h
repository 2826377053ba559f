// An installation with the game's files, which a test may change. It shows no splash screens.
#pragma once

#include "support/own_installation.h"

class cGameInstallation : public cOwnInstallation
{
public:
    explicit cGameInstallation(const char* name = "game") : cOwnInstallation(name)
    {
        namespace fs = std::filesystem;
        const fs::path  built = fs::path(INSTALLATION_FOLDER) / "HVN";
        std::error_code onOtherDisk;
        fs::copy(built, Path() + "/HVN", fs::copy_options::recursive | fs::copy_options::create_hard_links, onOtherDisk);
        if (onOtherDisk)
            fs::copy(built, Path() + "/HVN", fs::copy_options::recursive | fs::copy_options::skip_existing);
        for (const char* written : {"Replays", "Ghosts", "Skins", "Palettes"})      // by whoever has played in this checkout
            fs::remove_all(Resource(written));
        for (const char* line : {"SPLASH_SCREENS", "END_SCREENS"})
            Edit("Scripts/Games/HVN.ini", line, "//");
    }

    std::filesystem::path Resource(const std::string& file) const { return Path() + "/HVN/Resources/" + file; }

    // Never write into a file that is there: it is the built installation's too.
    void Replace(const std::string& file, const std::string& text) const
    {
        std::filesystem::remove(Resource(file));
        std::filesystem::create_directories(Resource(file).parent_path());
        Write(Resource(file), text);
    }

    // The first place where the text stands.
    void Edit(const std::string& file, const std::string& text, const std::string& newText) const
    {
        std::string content = Read(Resource(file));
        Replace(file, content.replace(content.find(text), text.size(), newText));
    }
};
