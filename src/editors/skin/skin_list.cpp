// A truck's own skins: creating, renaming, copying, deleting and baking them, and the way to painting one.
#include <algorithm>

#include "editors/skin/paint_page.h"
#include "game/frontend/pages.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_library.h"
#include "intuition/dialog/message_box.h"

namespace
{
constexpr uint32_t LONGEST_NAME = 60;       // characters: in any alphabet the name of its picture has room for them

const char* Vehicle()
{
    // Points into SkinTool's own string, so it shouldn't be kept across a change of vehicle.
    return SkinTool->vehicle.c_str();
}

// The page from which a skin is picked for painting. Its actions work on the skin files and then
// read the folder again, since m_files is a copy of what lay there and m_index counts in it.
class cSkinList final : public cPaintPage
{
public:
    // Lets PaintPage open this page while no skin is loaded, as one is chosen here first.
    static constexpr bool NEEDS_SKIN = false;

    // Fills m_files before the first AddRows needs it.
    explicit cSkinList(cMenuPage& page) : cPaintPage(page) { ChooseVehicle(Vehicle()); }

private:
    // --- Choosing

    // What the player wears, else the first.
    void ChooseVehicle(const std::string& vehicle)
    {
        // Null when the player has no settings for this truck. The empty path then matches no
        // file, and Choose falls back to the first.
        const auto* worn = static_cast<const T_OBJCONFIG*>(FindNode(Game_LocalPlayer()->objConfigs.head, vehicle.c_str()));
        SelectPreviewVehicle(vehicle);
        BakeOutdatedSkins(Vehicle());
        Choose(worn ? ScanVehicleSkins(Vehicle(), TextOf(worn->skin)) : "");
    }

    void ChooseCategory(uint32_t id)
    {
        T_PLAYER* player = Game_LocalPlayer();
        // The player's category changes first, because the truck to show is then read from that
        // category's settings.
        Game_SelectPlayerCategory(player, id, true);
        ApplyTitleVehicleChoice();
        ChooseVehicle(TextOf(player->categoryConfig->car));
    }

    void Choose(const std::string& path)
    {
        m_files          = ListSkinFiles(Vehicle());
        const auto found = std::ranges::find(m_files, path, &T_SKIN_FILE::path);
        // A path that isn't found gives 0, also for an empty list, so index 0 alone doesn't prove
        // that there is a skin.
        m_index          = found == m_files.end() ? 0 : static_cast<size_t>(found - m_files.begin());
    }

    // Needs a list that isn't empty; the rows that lead here are enabled only then. It answers
    // with a copy, which outlasts a new reading of the list.
    T_SKIN_FILE Chosen() const { return m_files[m_index]; }

    // --- Actions

    void Create()
    {
        const T_VEHICLE_SKINS* set  = FindVehicleSkinSet(Vehicle());
        T_SKIN*                skin = set ? CreateSkinResource(set, FreeSkinName(Vehicle(), "New Skin").c_str()) : nullptr;
        // A skin that exists but is still dirty is reported as not written, yet goes on to be
        // listed. Without a skin the function ends here.
        if (!skin || skin->dirty)
            m_page.Refuse(SKIN_TEXT_NOT_WRITTEN);
        if (!skin)
            return;
        BakeOutdatedSkins(Vehicle());
        // The name belongs to the resource, so it is used before the resource is released.
        Choose(skin->name);
        RemoveResource(skin);
    }

    void Edit()
    {
        if (IsShippedSkinName(Vehicle(), Chosen().skin.c_str()))     // a newer version brought it: he renames his own first
            m_page.Refuse(SKIN_TEXT_NAME_TAKEN);
        else if (EditSkin(Chosen().path))
            OpenMenuPage(PAGE_SKIN_TOOL);
        else
            m_page.Refuse(SKIN_TEXT_DAMAGED);
    }

    void Duplicate()
    {
        const std::string copy = DuplicateSkinFile(Vehicle(), Chosen());
        // An empty path is the sign that the copy failed.
        if (copy.empty())
            return m_page.Refuse(SKIN_TEXT_NOT_WRITTEN);
        BakeOutdatedSkins(Vehicle());
        Choose(copy);
    }

    void Rename(std::string name)
    {
        const T_SKIN_FILE file = Chosen();
        if (name == file.skin)
            return;
        // One character is enough here, while a palette's name needs three. The check also trims
        // the blanks round the name.
        if (const uint32_t refusal = CheckTypedName(&name, 1))
            return m_page.Refuse(refusal);
        // The cause is looked up only after the failure: a name in use gets its own message,
        // anything else counts as a failed write.
        if (!RenameSkinFile(Vehicle(), file, name))
            return m_page.Refuse(IsSkinNameTaken(Vehicle(), name.c_str()) ? SKIN_TEXT_NAME_TAKEN : SKIN_TEXT_NOT_WRITTEN);
        BakeOutdatedSkins(Vehicle());
        Choose(file.path);
    }

    void AskToDelete()
    {
        const std::string question = Game_FormatText(SKIN_TEXT_ASK_TO_DELETE, Chosen().skin.c_str());
        // The box carries this number, and cPaintPage::Message passes the answer on to TakeMessage
        // with it.
        Game_NewMsgBox(m_page.Window(), Game_Text(SKIN_TEXT_DELETE), question.c_str(), BOX_YES_NO | BOX_DEFAULT_1, SKIN_TEXT_DELETE);
    }

    bool TakeMessage(uint32_t item, uint32_t message, void*) override
    {
        if (item != SKIN_TEXT_DELETE || message != ACT_REQUESTER_OK)
            return false;
        if (!DeleteSkinFiles(Vehicle(), Chosen()))
            m_page.Refuse(SKIN_TEXT_NOT_WRITTEN);
        // Runs after a failed deletion too, so that the list shows what is really on the disk.
        BakeOutdatedSkins(Vehicle());
        m_files = ListSkinFiles(Vehicle());
        // Keeps the same place in the list, or the last one: with index 2 and two files left it
        // becomes 1. For an empty list max(0, 1) - 1 gives 0 instead of wrapping round.
        m_index = std::min(m_index, std::max<size_t>(m_files.size(), 1) - 1);
        return true;
    }

    void Update(std::vector<T_SKIN_FILE> files)
    {
        // The list came by value, so dropping files here leaves the page's m_files whole. Those
        // for which KeepFriendsPicture answers true aren't baked.
        std::erase_if(files, [](const T_SKIN_FILE& file) { return KeepFriendsPicture(Vehicle(), file); });
        cSkinComposer composer;
        const auto    fails = [&composer](const T_SKIN_FILE& file) { return !BakeSkinFile(&composer, Vehicle(), file.path.c_str()); };
        // Counting visits all files, so one that fails doesn't keep the rest from being baked; a
        // search would stop at the first. One composer serves them all.
        if (std::ranges::count_if(files, fails) > 0)
            m_page.Refuse(SKIN_TEXT_NOT_WRITTEN);
        else
            SetMenuNoticeTimed(GAME_TEXT_DONE);
    }

    // --- Rows

    void AddChoices()
    {
        const T_CATEGORY* current = _GameBase.system.script.category;
        // Locked while a race runs, and pointless with a single category.
        AddCategoryChoice(m_page, SKIN_TEXT_CATEGORY, current->id, [this](uint32_t id) { ChooseCategory(id); })
            .Enable(PlayableCategories().size() > 1 && !HasGameFlag(GAME_RACE_RUNS));
        AddNodeChoice(m_page, PAGE_TRUCK, NodesIn(current->cars), Vehicle(), [this](const char* name) { ChooseVehicle(name); });

        std::vector<cLabel> names;
        for (const T_SKIN_FILE& file : m_files)
            names.push_back(file.skin);
        // An empty list still shows one entry, "none", but can't be operated, so m_index stays at
        // 0.
        m_page.Choice(TEXT_SKIN, names.empty() ? std::vector<cLabel>{SKIN_TEXT_NONE} : names, static_cast<int32_t>(m_index),
                      [this](int32_t index) { m_index = static_cast<size_t>(index); })
            .Enable(!names.empty());
    }

    void AddRows() override
    {
        const bool any = !m_files.empty();
        // The truck wears the chosen skin as a preview. With no skins in the list it goes back to
        // what the player has on.
        if (T_TITLE_VEHICLE* title = PreviewVehicle(); title && any)
            Game_ApplySkinToTitleModel(title, Chosen().skin.c_str());
        else if (title)
            Game_ApplyPlayerSkinToTitleModel(title, Game_LocalPlayer());

        m_page.Subtitle(GAME_TEXT_SKINS);
        AddChoices();
        m_page.Field(GAME_TEXT_NAME, any ? Chosen().skin : "", LONGEST_NAME, [this](const std::string& name) { Rename(name); }).Enable(any);
        // The preferred button is Create while there are no skins, and Edit as soon as there is
        // one.
        m_page.Button(SKIN_TEXT_CREATE, [this] { Create(); }).Prefer(!any);
        m_page.Button(SKIN_TEXT_EDIT, [this] { Edit(); }).Enable(any).Prefer(any);
        m_page.Button(SKIN_TEXT_DUPLICATE, [this] { Duplicate(); }).Enable(any);
        m_page.Button(SKIN_TEXT_DELETE, [this] { AskToDelete(); }).Enable(any);
        // Goes the same way as updating all, with a list of one.
        m_page.Button(SKIN_TEXT_UPDATE, [this] { Update({Chosen()}); }).Enable(any).Hint(SKIN_TEXT_UPDATE_HINT);
        m_page.Button(SKIN_TEXT_UPDATE_ALL, [this] { Update(m_files); }).Enable(any).Hint(SKIN_TEXT_UPDATE_HINT);
    }

    std::vector<T_SKIN_FILE> m_files;
    size_t                   m_index = 0;       // of the chosen one
};
}

const T_MENU_PAGE SkinListPage = PaintPage<cSkinList>(PAGE_SKIN_LIST, SKIN_TEXT_PAINT_SHOP);
