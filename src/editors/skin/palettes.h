// The palettes of the colour page: the files in "Resources\Palettes", one of them open in a window on the page.
#pragma once

#include <string>
#include <vector>

#include "exec/core/types.h"

struct t_Window;

class cSkinPalettes
{
public:
    explicit cSkinPalettes(t_Window* page);     // with the first one; "Default" is made when there is none

    static std::vector<std::string> Names();
    const std::string&              Name() const { return m_name; }
    t_Window*                       Window() const { return m_window; }        // null for a damaged file
    bool                            CanRename() const;
    bool                            CanDelete() const { return CanRename() && Names().size() > 1; }

    bool Save() const;      // also before the page closes

    // Each answers with the game text that says what went wrong, or 0. Changes are saved first.
    uint32_t Open(const std::string& name);     // one that is missing is made, all grey
    uint32_t Add();
    uint32_t Rename(std::string name);
    uint32_t Delete();

    void Place(const T_RPOS& place) const;      // on the screen

private:
    t_Window*   m_page;
    t_Window*   m_window = nullptr;
    std::string m_name;
};
