// The ways into the paint shop, and skins as the Finder shows them.
#include "editors/skin/skin_tool.h"

#include "editors/skin/paint_page.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "game/skin/skin_library.h"
#include "game/skin/skin_tool_link.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "tools/finder/objects.h"

namespace
{
// The list is passed on as a bare array, so a new page has to go in before the closing nullptr.
const T_MENU_PAGE* const PAGES[] = {&SkinListPage, &SkinToolPage,  &SkinColourPage, &SkinMaterialPage, &SkinGrainPage, &SkinStickerPage,
                                    &SkinViewPage, &TruckViewPage, &SkinHelpPage,   &CopyColoursPage,  &CopyGrainPage,
                                    &CopyStickersPage, nullptr};

// With the skin of that file to paint, if one is given.
void OpenSkinTool(const std::string& vehicle, uint32_t page, const std::string& path = "")
{
    // The state has to exist first, because EditSkin and the pages read SkinTool. Without a path
    // no skin is opened, which is enough for the skin list and the view of the truck. If the skin
    // or the page can't be opened, the state is freed again, and an opened skin is closed with it.
    NewSkinToolState(vehicle.c_str(), page);
    if ((!path.empty() && !EditSkin(path)) || !OpenMenuPage(page))
        FreeSkinToolState();
}

void AddTruckRows(cMenuPage& page, const char* vehicleName, const char* skin)
{
    // The path stays empty for a shipped skin, and an empty path is what makes the paint button
    // below refuse and show its hint.
    const std::string vehicle = vehicleName, path = IsShippedSkinName(vehicleName, skin) ? "" : ScanVehicleSkins(vehicleName, skin);
    // Vehicle and path are captured by value because the button is pressed long after this call;
    // the page is held by reference and has to outlive its rows.
    const auto        paint   = [&page, vehicle, path]
    {
        path.empty() ? page.Refuse(SKIN_TEXT_ONLY_OWN) : OpenSkinTool(vehicle, PAGE_SKIN_TOOL, path);
    };
    page.Button(SKIN_TEXT_VIEW, [vehicle] { OpenSkinTool(vehicle, PAGE_TRUCK_VIEW); });
    page.Button(SKIN_TEXT_PAINT_SHOP, [vehicle] { OpenSkinTool(vehicle, PAGE_SKIN_LIST); });
    page.Button(SKIN_TEXT_PAINT_THIS, paint).Hint(path.empty() ? cLabel(SKIN_TEXT_ONLY_OWN) : cLabel());
}

class cSkinFinderObjectPreview final : public cFinderObjectPreview
{
public:
    // Copies the name and one colour, so the skin may be freed as soon as the preview exists. A
    // skin without layers takes the colour of a default layer.
    explicit cSkinFinderObjectPreview(const T_SKIN* skin)
        : m_name(TextOf(skin->skin_name)), m_colour((skin->layer_count > 0 ? skin->layers[0] : T_SKIN_LAYER{}).firstColour | COLOUR_BLACK)
    {
    }

    std::string Name() const override { return m_name; }
    void        Draw(const T_RPOS& area) override { DrawRectangle(area.x, area.y, area.w, area.h, m_colour); }

private:
    std::string m_name;
    uint32_t    m_colour;
};

// Not as a resource: the game needn't run.
std::unique_ptr<cFinderObjectPreview> NewFinderPreview(const std::string& path)
{
    uint8_t* bytes = LoadFile(path.c_str());
    if (!bytes)
        return nullptr;
    // GetLoadFileSize isn't told which file is meant, so no other load may come between LoadFile
    // and this call.
    T_SKIN* skin = ReadSkinFile(bytes, GetLoadFileSize(), path.c_str());
    FreeMem(bytes);
    if (!skin)
        return nullptr;
    // The preview has to be made before the skin is freed, as its name and colour are read from
    // there.
    auto preview = std::make_unique<cSkinFinderObjectPreview>(skin);
    FreeMem(const_cast<char*>(skin->name));
    FreeSkin(skin);
    return preview;
}
}

void InstallSkinTool()
{
    SkinToolLink = {PAGES, AddTruckRows};
    SetFinderPreviewFactory("skin", NewFinderPreview);
}
