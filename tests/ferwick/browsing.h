// The Ferwick over a running race.
#pragma once

#include <gtest/gtest.h>

#include "intuition/gadget/tree.h"
#include "support/tool_desk.h"
#include "tools/walker/page.h"

// Starts a race, opens the walker over it and lets a test pick entries by name and read their
// description.
class cBrowsing : public cGameScope
{
public:
    // With GALLERY set in the environment the real display is used, otherwise none.
    explicit cBrowsing(const cToolInstallation& installation, const char* application = "Ferwick")
        : cGameScope(installation, "-TRACK 1 -MODE 2 -NUMAI 1", getenv("GALLERY") ? DisplayBackend::Card : DisplayBackend::Null,
                     "1024x768x32", {}, InitApplicationsWithoutGame)
    {
        // The game is opened inside a pass and gets three more before the walker starts, so there
        // is a race to look at.
        cToolDesk::InPass(OpenGame);
        Pass(3);
        Open(application);
    }
    // Runs before the base class is destroyed, which thus finds the main loop told to stop.
    ~cBrowsing() { MainLoop.running = 0; }

    void Open(const char* application = "Ferwick") { walker = ToolOf<cWalker>(cToolDesk::Start(application, {}, {0, 0, 1024, 720})); }
    void Choose(uint32_t item) const { cToolDesk::Choose(walker->Window(), item); }

    // The first entry with the last name, below entries with the others.
    bool Select(const std::vector<std::string>& names) const
    {
        // Names go from the outermost to the entry itself and are matched backwards while
        // climbing. Levels between may be left out: {"A", "C"} finds C below B below A. The entry
        // itself must bear the last name.
        const bool found = walker->tree.Select([&](const T_WALKER_ITEM& item)
        {
            auto name = names.rbegin();
            for (const T_WALKER_ITEM* step = &item; step && name != names.rend(); step = step->above)
                if (*name == step->entry->name)
                    ++name;
                else if (step == &item)
                    return false;
            return name == names.rend();
        });
        Pass(2);
        return found;
    }

    std::string Description() const
    {
        const T_WALKER_ITEM* item = walker->tree.Selected();
        std::string          text;
        // Without a selection, or for an entry that has no description, the text stays empty.
        for (const std::string& column : item && item->describe ? item->describe() : T_COLUMNS{})
            text += column;
        return text;
    }

    cWalker* walker = nullptr;
};
