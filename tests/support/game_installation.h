// An installation with the game's files, which a test may change. It shows no splash screens.
#pragma once

#include "support/own_installation.h"

class cGameInstallation : public cOwnInstallation
{
public:
    explicit cGameInstallation(const char* name = "game") : cOwnInstallation(name)
    {
        namespace fs = std::filesystem;
        const fs::path built = fs::path(INSTALLATION_FOLDER) / "HVN";
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(built))
        {
            const fs::path  copy = fs::path(Path()) / "HVN" / entry.path().lexically_relative(built);
            std::error_code error;      // on another disk; or it is gone again, since other tests drive there and write track files
            if (entry.is_directory())
                fs::create_directories(copy);
            else if (fs::create_hard_link(entry, copy, error); error)
                fs::copy_file(entry, copy, error);
        }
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
