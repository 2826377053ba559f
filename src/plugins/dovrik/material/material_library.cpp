// "Get Material": puts one of the scene's materials into the editor's current sample.
#include "intuition/window/clip.h"
#include "plugins/dovrik/material/material_editor.h"

namespace
{
enum T_ITEM : uint32_t { ITEM_SOURCE = 1, ITEM_METHOD, ITEM_LIST = 0xA000, ITEM_OK = 0xF000, ITEM_CANCEL };

constexpr T_RPOS LIST_CORNER = {156, 30};

// There are no libraries: the scene is the one source, and its materials are edited in place.
constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_GROUP, "Browse From:", {4, 2, 146, 108}},
    {GADGET_TYPE_RADIOBUTTON, "Material Library", {12, 19}, ITEM_SOURCE},
    {GADGET_TYPE_RADIOBUTTON, "Material Editor", {12, 36}, ITEM_SOURCE},
    {GADGET_TYPE_RADIOBUTTON, "Selected", {12, 53}, ITEM_SOURCE},
    {GADGET_TYPE_RADIOBUTTON, "Scene", {12, 70}, ITEM_SOURCE},
    {GADGET_TYPE_RADIOBUTTON, "New", {12, 87}, ITEM_SOURCE},
    {GADGET_TYPE_GROUP, "Method:", {4, 112, 146, 40}},
    {GADGET_TYPE_RADIOBUTTON, "Copy", {12, 129}, ITEM_METHOD},
    {GADGET_TYPE_RADIOBUTTON, "Instance", {70, 129}, ITEM_METHOD},
    {GADGET_TYPE_GROUP, "File:", {4, 154, 146, 68}},
    {GADGET_TYPE_BUTTON, "Open", {12, 171, 130, 19}},
    {GADGET_TYPE_BUTTON, "Save", {12, 194, 62, 19}},
    {GADGET_TYPE_BUTTON, "Save As", {78, 194, 64, 19}},
    {GADGET_TYPE_GROUP, "Show", {4, 224, 146, 188}},
    {GADGET_TYPE_CHECK_BOX, "Materials", {12, 241}},
    {GADGET_TYPE_CHECK_BOX, "Maps", {12, 258}},
    {GADGET_TYPE_CHECK_BOX, "Both", {12, 275}},
    {GADGET_TYPE_CHECK_BOX, "2D Maps", {12, 298}},
    {GADGET_TYPE_CHECK_BOX, "3D Maps", {12, 315}},
    {GADGET_TYPE_CHECK_BOX, "Compositors", {12, 332}},
    {GADGET_TYPE_CHECK_BOX, "Colour Modifiers", {12, 349}},
    {GADGET_TYPE_CHECK_BOX, "All", {12, 366}},
    {GADGET_TYPE_CHECK_BOX, "Sub Material/Maps", {12, 389}},
};

constexpr std::pair<const char*, uint16_t> VIEW_BUTTONS[] = {
    {"Viewlist", ICON_LIST}, {"SmallIcons", ICON_MATERIALS}, {"LargeIcons", ICON_OBJECT}, {"Reset", ICON_GET_MATERIAL},
    {"ClearLib", ICON_RESET}};

// Works on a copy of the editor's sample array: a choice in the list replaces the entry of the
// current slot, and the whole array goes back through SetSamples. The editor has the choice at
// once, so OK just closes the window, while Cancel has to restore the earlier array.
class cMaterialLibrary : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

    void ForgetScene() override;

private:
    void     AddGadgets() override;
    void     Refresh() override;
    void     Arrange() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    std::optional<cMaterialEditor::T_SAMPLES> m_before;     // from the first choice on
};

void cMaterialLibrary::AddGadgets()
{
    AddFixedControls(*this, FIXED);
    // Buttons count from 0 in the order of FIXED: source 3 is "Scene" and method 1 is "Instance".
    // That matches OnItem, which hands over the scene's own pointers and copies no material.
    ChooseRadioButton(*this, ITEM_SOURCE, 3);
    ChooseRadioButton(*this, ITEM_METHOD, 1);
    int32_t x = LIST_CORNER.x;
    // x moves on by 22 for buttons 20 wide: 156, 178, 200, 222, 244.
    for (const auto& [name, icon] : VIEW_BUTTONS)
        SetEnabled(AddIconButton(*this, name, 0, Area(std::exchange(x, x + 22), 6, 20, 20), icon), false);
    // The 1 by 1 size is provisional; Arrange gives the list its real one.
    AddListBox(*this, "MaterialList", ITEM_LIST, Area(LIST_CORNER.x, LIST_CORNER.y, 1, 1));
    AddButton(*this, "OK", ITEM_OK, {4, 418, 70, 20});
    AddButton(*this, "Cancel", ITEM_CANCEL, {80, 418, 70, 20});
}

void cMaterialLibrary::Arrange()
{
    const T_RPOS room = Room();
    // The list takes what its corner and a margin of 4 leave: a room 330 wide gives 330 - 156 - 4
    // = 170.
    Place(Gadget(ITEM_LIST), Area(LIST_CORNER.x, LIST_CORNER.y, room.w - LIST_CORNER.x - 4, room.h - LIST_CORNER.y - 4));
    Rearrange();
}

void cMaterialLibrary::ForgetScene()
{
    // The saved samples and the list lines both hold plain pointers to materials, so neither may
    // outlast the scene.
    m_before.reset();
    EmptyListBox(Gadget(ITEM_LIST));
}

void cMaterialLibrary::Refresh()
{
    // Emptied first, or a second Refresh would list the materials twice. Without a scene the list
    // stays empty.
    EmptyListBox(Gadget(ITEM_LIST));
    if (m_tool.Scene())
        for (const T_MATERIAL* material : m_tool.Scene()->materials)
            AddListLine(*this, Gadget(ITEM_LIST), material->name, ICON_OBJECT, material);
}

uint32_t cMaterialLibrary::OnItem(uint32_t item, uint32_t action, void*)
{
    cMaterialEditor*       editor = FindPanel<cMaterialEditor>(m_tool);
    const T_LISTBOX_ENTRY* entry = GetListBoxCurrentEntry(Gadget(ITEM_LIST));
    if (item == ITEM_LIST && entry)
    {
        cMaterialEditor::T_SAMPLES samples = editor->Samples();
        // value_or keeps an array that is already saved: after choosing A and then B, Cancel still
        // returns to the samples from before A.
        m_before = m_before.value_or(samples);
        samples[editor->Slot()] = reinterpret_cast<T_MATERIAL*>(entry->userWord);
        editor->SetSamples(samples);
    }
    // Without a choice there is nothing saved, and Cancel leaves the samples alone.
    if (item == ITEM_CANCEL && m_before)
        editor->SetSamples(*m_before);
    // A double click has already set the sample above, so here it acts like OK.
    if (item == ITEM_OK || item == ITEM_CANCEL || (item == ITEM_LIST && action == ACT_LMOUSE_DBL))
        AskToClose();
    return 1;
}
}

void WorldToolMaterialLibrary(WorldToolState& tool)
{
    constexpr int32_t      width = 330;
    // Choices go into the editor's current slot, so the editor has to be open first.
    const cMaterialEditor* editor = cMaterialEditor::Show(tool);
    if (!editor)
        return;

    const T_RPOS& taken = editor->Window()->rect;
    // Goes to the side that the editor's middle is not on. On a screen 1024 wide, an editor at 100
    // with width 400 has its middle at 300, left of 512, so x = 1024 - 330 - 20 = 674.
    const int32_t x = taken.x + taken.w / 2 < ScreenMaxX / 2 ? ScreenMaxX - width - 20 : 0;
    ShowPanel<cMaterialLibrary>(tool, {"Get Material", Area(x, 30, width, 442), ICON_OBJECT, PANEL_GET_MATERIAL, false, WF_RESIZE});
}

void WorldToolMaterialLibraryClose(WorldToolState& tool)
{
    if (cMaterialLibrary* library = FindPanel<cMaterialLibrary>(tool))
        library->AskToClose();
}
