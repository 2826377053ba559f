// "Maps Params": a row for each of the material's six textures.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/material/material_editor.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/frame.h"

namespace
{
constexpr const char* MAP_NAMES[MATERIAL_SLOTS] = {"Diffuse", "Specular", "Opacity", "Shininess", "Bump", "Reflexion"};
// ITEM_MAP is a multiple of ROW_ITEMS, so the low four bits of an item code are its column.
// MOST_LEVELS has to match the number of choices in the levels box.
constexpr uint32_t    ROW_ITEMS = 0x10, MOST_LEVELS = 9;
constexpr int32_t     WHOLE = 100;      // percent

enum T_COLUMN : uint32_t { COLUMN_USED, COLUMN_AMOUNT, COLUMN_SPINNER, COLUMN_TEXTURE, COLUMN_FORMAT, COLUMN_LEVELS, COLUMNS };

// The usual formats, and the texture's own behind them.
std::vector<uint32_t> FormatsFor(const T_TEXTURE* texture)
{
    // A choice in the format box is a position in this list, not a mode. ShowMaps and OnMapItem
    // both have to build it here, from the same texture, or a position would stand for another
    // format.
    std::vector<uint32_t> modes;
    for (uint32_t mode = 0; mode <= MODE_AI_88; ++mode)
        if (mode <= MODE_P_8 || mode >= MODE_16BIT)
            modes.push_back(mode);
    if (texture && std::ranges::find(modes, texture->mode) == modes.end())
        modes.push_back(texture->mode);
    return modes;
}

// Bump amounts are stored with BUMP_AMOUNT_NONE added, so a stored BUMP_AMOUNT_NONE reads as 0
// percent. SetAmount adds the same offset back.
int32_t AmountOf(const T_MATERIAL* material, uint32_t slot)
{
    return material->amounts[slot] - (slot == SLOT_BUMP ? BUMP_AMOUNT_NONE : 0);
}

void SetAmount(T_MATERIAL* material, uint32_t slot, int32_t percent)
{
    // Clamped before the offset is added, so the limits are percentages for bump too: 130 becomes
    // 100, stored as BUMP_AMOUNT_NONE + 100 for bump and as 100 for the others.
    material->amounts[slot] = static_cast<uint8_t>(std::clamp(percent, 0, WHOLE) + (slot == SLOT_BUMP ? BUMP_AMOUNT_NONE : 0));
    SetMatMixFactor(material);
}
}

void cMaterialEditor::AddMapGadgets()
{
    cToolWindow& part = *m_maps;
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
    {
        const int32_t  y = 28 + slot * 20;
        // Slot 2 starts at 0x120, so its texture button is 0x123; OnMapItem takes the code apart
        // again.
        const uint32_t item = ITEM_MAP + slot * ROW_ITEMS;
        AddCheckBox(part, MAP_NAMES[slot], item + COLUMN_USED, Area(6, y));
        AddTextField(part, "Amount", item + COLUMN_AMOUNT, Area(86, y, 30), m_amountTexts[slot]);
        AddSpinner(part, "Amount", item + COLUMN_SPINNER, 117, y);
        AddButton(part, "None", item + COLUMN_TEXTURE, Area(134, y - 1, 120, 18));
        // Starts without choices, as they depend on the texture; ShowMaps fills it.
        AddDropBox(part, "Dropbox", item + COLUMN_FORMAT, Area(256, y - 1, 102), {});
        AddDropBox(part, "Dropbox", item + COLUMN_LEVELS, Area(360, y - 1, 36), {"1", "2", "3", "4", "5", "6", "7", "8", "9"});
    }
}

bool cMaterialEditor::IsDefault(const T_MATERIAL* material) const
{
    // Compares addresses, not contents: a scene material with the same values as a default is
    // still not one.
    return std::ranges::any_of(m_defaults, [material](const T_MATERIAL& each) { return &each == material; });
}

T_UNUSED_MAPS& cMaterialEditor::UnusedMapsOf(const T_MATERIAL* material)
{
    // Maps that are switched off are kept apart by owner: those of the defaults in the editor,
    // those of scene materials with the edited scene.
    return IsDefault(material) ? m_unusedMaps : m_tool.Edited()->unusedMaps;
}

void cMaterialEditor::ShowMaps()
{
    const T_MATERIAL*    material = Material();
    const T_UNUSED_MAPS& unusedMaps = UnusedMapsOf(material);
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
    {
        const auto       column = [&](uint32_t number) { return m_maps->Gadget(ITEM_MAP + slot * ROW_ITEMS + number); };
        const T_TEXTURE* used = MapOf(material, slot);
        const auto       unused = unusedMaps.find({material, slot});
        // A map that is switched off still shows its name, format and levels, and takes precedence
        // over one in use.
        const T_TEXTURE* shown = unused != unusedMaps.end() ? unused->second : used;

        // Format and levels need a map in use, because ConvertMap works on the material's own map
        // and not on one set aside.
        for (uint32_t number = 0; number < COLUMNS; ++number)
            SetEnabled(column(number), CanChangeMap(material, slot) && (number < COLUMN_FORMAT || used));
        // Ticked when the map shown is the one in use, so a map set aside leaves the box clear.
        column(COLUMN_USED)->value = used && used == shown;
        SetFieldText(m_amountTexts[slot], std::to_string(AmountOf(material, slot)));
        SetGadgetText(column(COLUMN_TEXTURE), shown ? shown->name : "None");
        // Choices count from 0 and levels from 1: 3 levels select choice 2, and 12 are held at 9,
        // choice 8.
        UpdateDropBox(column(COLUMN_LEVELS), shown ? static_cast<int32_t>(std::clamp(shown->levelCount, 1u, MOST_LEVELS)) - 1 : 0);

        const std::vector<uint32_t> modes = FormatsFor(shown);
        EmptyDropBox(column(COLUMN_FORMAT));
        for (const uint32_t mode : modes)
            AddChoice(*m_maps, column(COLUMN_FORMAT), format_names[mode]);
        // FormatsFor appends the mode of a shown texture if it lacks it, so the search finds that
        // mode.
        const auto current = std::ranges::find(modes, shown ? shown->mode : uint32_t{MODE_RGB_565});
        UpdateDropBox(column(COLUMN_FORMAT), static_cast<int32_t>(current - modes.begin()));
    }
}

// The caller hands over one use of the texture along with the pointer: none of the callers counts
// it again or releases it afterwards. Null takes the map off.
void cMaterialEditor::SetMap(T_MATERIAL* material, uint32_t slot, T_TEXTURE* texture)
{
    SetMaterialMap(m_tool.Scene(), material, slot, texture);
    Apply(material);
}

void cMaterialEditor::UseMap(uint32_t slot, bool used)
{
    T_MATERIAL*    material = Material();
    T_UNUSED_MAPS& unusedMaps = UnusedMapsOf(material);
    // insert refuses a second entry for the same material and slot, so a map already set aside is
    // not overwritten, and then the material keeps its map.
    if (T_TEXTURE* texture = MapOf(material, slot); !used && texture && unusedMaps.insert({{material, slot}, texture}).second)
    {
        // Counted before the map comes off the material, so that the entry in the table has a use
        // of its own.
        ++texture->useCount;
        SetMap(material, slot, nullptr);
    }
    else if (used && unusedMaps.contains({material, slot}))
    {
        // extract removes the entry and passes its use on to the material, hence no change to
        // useCount. The entry is gone by the time SetMap runs.
        SetMap(material, slot, unusedMaps.extract({material, slot}).mapped());
    }
}

void cMaterialEditor::ConvertMap(uint32_t slot, uint32_t mode, uint32_t levels)
{
    const T_TEXTURE* texture = MapOf(Material(), slot);
    // On failure the material keeps the map it had. The caller makes sure that there is one, since
    // the message needs its name.
    if (T_TEXTURE* converted = ConvertTexture(texture, mode, levels))
        SetMap(Material(), slot, converted);
    else
        Tell("Scene tool", Formatted("'%s' can't be converted to %s.", texture->name, format_names[mode]), BOX_ICON_ERROR);
}

bool cMaterialEditor::OnMapItem(uint32_t item, const t_gadget* gadget)
{
    // 0x123 gives slot 2 and column 3. A code below ITEM_MAP wraps round to a huge unsigned
    // number, so its slot fails the check below.
    const uint32_t slot = (item - ITEM_MAP) / ROW_ITEMS, column = item % ROW_ITEMS;
    T_MATERIAL*    material = Material();
    if (slot >= MATERIAL_SLOTS || !CanChangeMap(material, slot))
        return false;

    if (column == COLUMN_TEXTURE)
    {
        ChooseTexture(slot);
        return true;
    }

    // A new format is made with a single level, while a new level count keeps the format: choice 2
    // asks for 3 levels. Choosing the format that the texture already has converts nothing.
    const T_TEXTURE* texture = MapOf(material, slot);
    if (column == COLUMN_USED)
        UseMap(slot, gadget->value);
    else if (column == COLUMN_AMOUNT)
        SetAmount(material, slot, atoi(m_amountTexts[slot]));
    else if (column == COLUMN_SPINNER)
        SetAmount(material, slot, AmountOf(material, slot) + TakeSpin());
    else if (column == COLUMN_FORMAT && texture && FormatsFor(texture).at(ChoiceOf(gadget)) != texture->mode)
        ConvertMap(slot, FormatsFor(texture).at(ChoiceOf(gadget)), 1);
    else if (column == COLUMN_LEVELS && texture)
        ConvertMap(slot, texture->mode, ChoiceOf(gadget) + 1);
    // SetMap has applied map changes already; the amounts need this call.
    Apply(material);
    return true;
}

// --- The texture selector. Each picture that is chosen in it shows in the scene at once.

void cMaterialEditor::ChooseTexture(uint32_t slot)
{
    // m_choice has room for one open selector, so further requests are ignored until it is
    // finished.
    if (m_choice)
        return;
    // A map that was set aside goes back on the material first, so that it is the one previewed
    // and restored on Cancel.
    UseMap(slot, true);

    t_List filters;
    InitList(&filters, "Filters", DelNameNode, 0);
    for (const char* pattern : {"*.bmp", "*.tga", "*.tex", "*.3df"})
        NewNameTail(&filters, pattern);

    T_TEXTURE*          texture = MapOf(Material(), slot);
    const std::string   title = Formatted("Open %s texture", MAP_NAMES[slot]), name = texture ? Formatted("%s.TEX", texture->name) : "";
    const std::string   folder = StartFolder(m_tool.config.texturesFolder, "Textures");
    // The init structure borrows the text of title, folder and name, which is why they are named
    // variables and not temporaries. A pixelMode of 0 in the settings is replaced by ARGB 8888.
    const T_TEXSEL_INIT init = {.files     = {.owner = Window(), .id = ID_TEXTURE, .filterIndex = Config().filter, .filterList = &filters,
                                              .title = title.c_str(), .okText = "Open", .cancelText = "Cancel", .folder = folder.c_str(),
                                              .fileName = name.c_str()},
                                .mipLevels = Config().mipLevels,
                                .pixelMode = Config().pixelMode ? Config().pixelMode : uint32_t{MODE_ARGB_8888}, .scale = 1.0f};
    T_TEXSEL*           selector = NewTextureSelector(&init);
    // Done ahead of the null check, so that the names are freed when no selector opens as well.
    EmptyList(&filters, 0);
    if (!selector)
        return;

    SetSelectorPreviewTexture(selector, texture);
    // Chosen pictures replace this map on the material while the selector is open. The extra use
    // keeps it alive until Cancel puts it back or OK releases it.
    if (texture)
        ++texture->useCount;
    m_choice = {selector, Material(), slot, texture};
}

void cMaterialEditor::OnTextureSelector(uint32_t message)
{
    // A copy, because m_choice may be reset on the next lines. It also names the material the
    // selector was opened for, which need not be the current sample any more.
    const T_TEXTURE_CHOICE choice = *m_choice;
    const T_FILE_SELECTOR* files = choice.selector->selector;
    if (message != ACT_REQUESTER_PREVIEW)
        m_choice.reset();
    // Cancel hands the use held by the choice back to the material; a null before leaves the slot
    // without a map.
    if (message != ACT_REQUESTER_PREVIEW && message != ACT_REQUESTER_OK)
        return SetMap(choice.material, choice.slot, choice.before);

    // Remembered on previews too, so a later Cancel undoes the map but not these settings.
    m_tool.config.texturesFolder = files->folder;
    Config().mipLevels = choice.selector->mipLevels;
    Config().pixelMode = choice.selector->pixelMode;
    Config().filter = files->filterIndex;

    const std::string path = JoinPath(files->folder, files->fileName);
    // A missing or unreadable file leaves the material with the map it has.
    if (T_TEXTURE* texture = FileExists(path.c_str()) ? LoadTextureFromSelector(choice.selector) : nullptr)
    {
        if (const std::string name = NameBelow(path, "Textures"); !name.empty() && ExtensionOf(path) == "tex")
            NameSourcePicture(texture, name);
        AllocString(&texture->file, path.c_str());      // its pixels are read there again, to be converted or saved
        SetSelectorPreviewTexture(choice.selector, texture);
        SetMap(choice.material, choice.slot, texture);
    }
    // Gives up the use counted in ChooseTexture. If nothing was loaded, the material still has its
    // own use of the old map.
    if (message == ACT_REQUESTER_OK && choice.before)
        RemoveResource(choice.before);
}
