/*
 * Keeps one palette file at a time open in a window on the colour page. Adding, renaming and
 * deleting work out which name comes next and then go through Open, which saves the old palette,
 * replaces the window and sets m_name. A failure travels back as the number of a game text, with 0
 * for success.
 */
#include "editors/skin/palettes.h"

#include <algorithm>
#include <cstring>

#include "editors/skin/paint_page.h"
#include "exec/file/file.h"
#include "game/system/game_system.h"
#include "host/files/files.h"
#include "tools/frame/paths.h"
#include "tools/palette/palette_window.h"

constexpr const char* DEFAULT_PALETTE = "Default";

static std::string PaletteFolder()
{
    return Game_GetFolder("Resources\\Palettes");
}

static std::string PathOf(const std::string& name)
{
    return PaletteFolder() + name + ".pal";
}

cSkinPalettes::cSkinPalettes(t_Window* page) : m_page(page)
{
    const std::vector<std::string> names = Names();
    if (const uint32_t failure = Open(names.empty() ? DEFAULT_PALETTE : names.front()))
        SetMenuNoticeTimed(failure);
}

std::vector<std::string> cSkinPalettes::Names()
{
    std::vector<T_FILE_INFO> files;
    std::vector<std::string> names;
    ListFolder(PaletteFolder().c_str(), &files);
    for (const T_FILE_INFO& file : files)
        if (!file.isFolder && ExtensionOf(file.name) == "pal")
            names.push_back(BareNameOf(file.name));
    return names;
}

bool cSkinPalettes::CanRename() const
{
    return CompareNoCase(m_name.c_str(), DEFAULT_PALETTE) != 0;
}

bool cSkinPalettes::Save() const
{
    // Without a window there is nothing to lose, so that counts as saved.
    return !m_window || SavePaletteWindow(m_window);
}

uint32_t cSkinPalettes::Open(const std::string& name)
{
    constexpr uint32_t COLOURS = 32;

    // A failed save leaves the old palette open, with its name and colours.
    if (!Save())
        return SKIN_TEXT_NOT_WRITTEN;
    RemoveWindow(m_window);
    MakeEntireDirectory(PaletteFolder().c_str());
    // Set even when the file then proves damaged, so that the palette can still be renamed or
    // deleted.
    m_name   = name;
    m_window = OpenPaletteWindow(m_page, PathOf(name).c_str(), GetGadgetRect(RECT_COLOUR_CHOICE), COLOURS);
    ISetActiveWindow(m_page);
    if (!m_window)
        return SKIN_TEXT_DAMAGED;
    m_window->flags |= WF_NO_BACK | WF_SEETHROUGH;
    // Writes a new palette at once, so that Names() and the search for a free name find its file.
    return Save() ? 0 : +SKIN_TEXT_NOT_WRITTEN;
}

uint32_t cSkinPalettes::Add()
{
    const std::string wanted = Game_Text(SKIN_TEXT_NEW_PALETTE);
    std::string       name   = wanted;
    // Tries the plain name, then the name with 2, 3 and so on until no such file exists.
    for (uint32_t number = 2; FileExists(PathOf(name).c_str()); ++number)
        name = wanted + " " + std::to_string(number);
    return Open(name);
}

uint32_t cSkinPalettes::Rename(std::string name)
{
    constexpr size_t LEAST_CHARACTERS = 3;

    const std::string oldPath = PathOf(m_name);
    if (const uint32_t refusal = CheckTypedName(&name, LEAST_CHARACTERS); refusal || name == m_name)
        return refusal;
    // A change of case alone, "red" to "Red", may find the palette's own file and isn't a clash.
    if (FileExists(PathOf(name).c_str()) && CompareNoCase(name.c_str(), m_name.c_str()) != 0)
        return SKIN_TEXT_NAME_TAKEN;
    if (!Save() || !RenameHostFile(oldPath.c_str(), PathOf(name).c_str()))
        return SKIN_TEXT_NOT_WRITTEN;
    return Open(name);
}

uint32_t cSkinPalettes::Delete()
{
    const std::vector<std::string> names   = Names();
    const std::string              deleted = m_name;
    const auto                     own     = std::ranges::find(names, deleted);
    if (!CanDelete())
        return 0;
    // The neighbour before it opens, or the one after the first: of A, B and C, deleting B opens
    // A, and deleting A opens B.
    const uint32_t failure = Open(own == names.begin() ? names[1] : own[-1]);
    // If Open couldn't save, m_name is still the old one and its file must stay.
    return m_name == deleted || !RemoveFile(PathOf(deleted).c_str()) ? +SKIN_TEXT_NOT_WRITTEN : failure;
}

void cSkinPalettes::Place(const T_RPOS& place) const
{
    // Resizes only on a real change of place.
    if (m_window && memcmp(&m_window->rect, &place, sizeof(place)) != 0)
        ResizeWindow(m_window, &place);
}
