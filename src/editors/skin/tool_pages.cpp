// The menu of the skin that is being painted, the truck alone, copying from another skin, and the help.
#include "editors/skin/paint_page.h"
#include "game/game_base.h"
#include "game/menu/display_gadget.h"
#include "game/skin/skin_library.h"
#include "intuition/dialog/message_box.h"

namespace
{
// --- Leaving

// A page that asks whether to save before it is left.
class cAskingPage : public cPaintPage
{
public:
    using cPaintPage::cPaintPage;

protected:
    // Sends "Back" through the question about saving. A page derived from this one has to call it
    // from its own AddRows, or the player leaves without being asked.
    void AddRows() override
    {
        m_page.OnBack([this] { LeaveSkinTool(); });
    }

    // A player who saves a skin wants to race in it.
    static bool Save()
    {
        // If writing fails, the player keeps the skin he had in his configuration, and the caller
        // stays on the page.
        if (!SaveEditedSkin())
            return false;
        NoteSavedSkin();        // from the view he paints on
        Game_UpdatePlayerObjConfig(Game_LocalPlayer(), SkinTool->vehicle.c_str(), TextOf(SkinTool->skin->skin_name));
        return true;
    }

private:
    void LeaveSkinTool()
    {
        if (!IsEditedSkinUnsaved())
            return PopMenu();
        // The answer comes later, to TakeMessage, with GAME_TEXT_SAVE as its item.
        Game_NewMsgBox(m_page.Window(), Game_Text(GAME_TEXT_QUIT), Game_Text(SKIN_TEXT_ASK_TO_SAVE), BOX_YES_NO_CANCEL, GAME_TEXT_SAVE);
    }

    bool TakeMessage(uint32_t item, uint32_t message, void*) override
    {
        if (item != GAME_TEXT_SAVE)
            return false;
        // Discarding has to come before PopMenu: closing a skin that still counts as unsaved would
        // bake it.
        if (message == ACT_REQUESTER_ABORT)
            DiscardSkinChanges();
        // Leaves after a refusal or after a save that worked. Cancel and a failed save stay on the
        // page, but the message still counts as taken.
        if (message == ACT_REQUESTER_ABORT || (message == ACT_REQUESTER_OK && Save()))
            PopMenu();
        return true;
    }
};

class cToolPage final : public cAskingPage
{
public:
    using cAskingPage::cAskingPage;

private:
    void AddRows() override
    {
        cAskingPage::AddRows();
        // The number of the page serves as its label as well.
        for (const uint32_t page : {PAGE_COLOURS, PAGE_STICKERS, PAGE_MATERIAL, PAGE_GRAIN})
            m_page.Link(page, page);
        m_page.Link(SKIN_TEXT_VIEW, PAGE_SKIN_VIEW);
    }

    void AddTiles() override { AddCommonIcons(0, nullptr); }
    // The skin stays open while the player goes from page to page below this menu, and is closed
    // with the menu itself.
    void Close() override { CloseEditedSkin(); }
};

// --- The truck alone

template <class Page>
class cViewPage final : public Page
{
public:
    using Page::Page;

private:
    T_RPOS PreviewPlace() const override
    {
        T_RPOS area = Game_InterfaceArea();
        // The truck gets everything from the top of the interface down to the notice: from 40 to a
        // notice at 640 that is 600 high.
        return TakeTop(&area, GetGadgetRect(RECT_NOTICE).y - area.y);
    }

    void AddRows() override
    {
        Page::AddRows();
        // The base is a template parameter, so m_page is only found through this.
        this->m_page.PlaceRows([] { return GetGadgetRect(RECT_HINT); });       // only "Back"
    }
};

// Opened without a path, so there is no skin of the player's to ask about: AddRows is empty and
// "Back" simply leaves.
class cTruckPage : public cPaintPage
{
public:
    static constexpr bool NEEDS_SKIN = false;
    using cPaintPage::cPaintPage;

protected:
    void AddRows() override {}
};

// --- Copying. The skin shows each choice at once; only the one that is taken becomes a step.

template <void (*Copy)(T_SKIN*, const T_SKIN*, bool)>
class cCopyPage final : public cPaintPage
{
public:
    // Whether the skin was changed is noted before anything is shown on it, so that Close can pass
    // on the old state.
    explicit cCopyPage(cMenuPage& page) : cPaintPage(page), m_files(ListSkinFiles(SkinTool->vehicle.c_str())),
                                          m_wasDirty(SkinTool->skin->dirty)
    {
        std::erase_if(m_files, [](const T_SKIN_FILE& file) { return file.path == SkinTool->skin->name; });
        // Closes a step that is still open, so that dropping the shown choice can't take earlier
        // work with it. The selection goes too, because copying may replace the stickers.
        SkinToolUndoSnapshot();
        SelectSticker(nullptr);
        // The first file is shown at once, before any row gets the focus.
        if (!m_files.empty())
            Show(m_files.front());
    }

private:
    static bool Show(const T_SKIN_FILE& file)
    {
        T_SKIN* source = OpenSkinFile(file.path.c_str());
        if (!source)
            return false;
        // The source is removed right after copying, so the edited skin may keep nothing that
        // belongs to it. The layers are then fitted to the vehicle before the result is drawn.
        Copy(SkinTool->skin, source, true);
        RemoveResource(source);
        FitSkinLayers(FindVehicleSkinSet(SkinTool->vehicle.c_str()), SkinTool->skin);
        ShowEditedSkin();
        return true;
    }

    void Take(const T_SKIN_FILE& file)
    {
        // Shown again, so the result doesn't depend on the row having had the focus before.
        if (!Show(file))
            return m_page.Refuse(SKIN_TEXT_DAMAGED);
        SkinToolApplyChange();
        SkinToolUndoSnapshot();
        // Set before PopMenu, because Close passes it on, and a choice that was taken has to leave
        // the skin marked as changed.
        m_wasDirty = true;
        PopMenu();
    }

    void AddRows() override
    {
        if (m_files.empty())
            m_page.Heading(SKIN_TEXT_NONE);
        // The rows refer to the entries of m_files, which therefore mustn't change once the rows
        // are made.
        for (const T_SKIN_FILE& file : m_files)
            m_page.Button(file.skin, [this, &file] { Take(file); }).OnFocus([&file] { Show(file); });
    }

    bool TakeKey(const T_KEY_MSG&) override { return false; }       // nothing may undo or write what is only shown
    // Takes back a choice that was only shown. After Take the step is already closed, so the copy
    // stays.
    void Close() override { DropOpenChange(m_wasDirty); }

    std::vector<T_SKIN_FILE> m_files;
    bool                     m_wasDirty;
};

// --- Help

// Named as on the page "Controls".
std::string KeyName(uint32_t scanCode)
{
    return Game_GetElementName(FindDevice(KEYBOARD_DEVICE), scanCode);
}

void CreateHelpPage(cMenuPage& page)
{
    constexpr uint32_t SHIFT = 42, HOME = 199, PAGE_UP = 201, END = 207, PAGE_DOWN = 209, DELETE = 211;

    const std::string               turnKeys = KeyName(PAGE_UP) + ", " + KeyName(PAGE_DOWN);
    // The special keys are named by the keyboard device from their scan codes, the letters stand
    // as they are typed. All texts are put together once, when the page is created.
    const std::pair<cLabel, cLabel> keys[]   = {
        {SKIN_TEXT_ARROWS, SKIN_TEXT_MOVE},
        {"+   –", SKIN_TEXT_SIZE},
        {turnKeys, SKIN_TEXT_ANGLE},
        {Game_FormatText(SKIN_TEXT_WITH_CTRL, turnKeys.c_str()), std::string(Game_Text(SKIN_TEXT_ANGLE)) + " 0°, 90°, 180°"},
        {KeyName(SHIFT), SKIN_TEXT_WITH_SHIFT},
        {KeyName(HOME) + ", " + KeyName(END), SKIN_TEXT_UPRIGHT},
        {"h   v", SKIN_TEXT_FLIP},
        {"m   M", SKIN_TEXT_MIRROR},
        {"H   V", SKIN_TEXT_FLIP_MIRROR},
        {KeyName(DELETE), SKIN_TEXT_DELETE},
        {SKIN_TEXT_RIGHT_BUTTON, SKIN_TEXT_REPLACE},
        {Game_FormatText(SKIN_TEXT_WITH_CTRL, "Z"), SKIN_TEXT_UNDO},
        {Game_FormatText(SKIN_TEXT_WITH_CTRL, "Y"), SKIN_TEXT_REDO},
        {"F2", SKIN_TEXT_RESET_VIEW},
        {"F4", Game_FormatText(SKIN_TEXT_TEXTURE_SIZE, SkinTool ? SkinTool->texture_size : 0)},
        {"F9", SKIN_TEXT_EXPORT},
    };
    cTable table({{SKIN_TEXT_KEY, 1}, {SKIN_TEXT_EFFECT, 1.8f}});
    for (const auto& [key, effect] : keys)
        table.AddLine({key, effect});
    page.Behind([] { Game_FillRect(Game_InterfaceArea(), STAGE_COLOUR); });
    // The table is a local, so the function that draws it later has to hold its own copy.
    page.Side([table](const T_RPOS& area) { table.Draw(area); });
}
}

const T_MENU_PAGE SkinToolPage     = PaintPage<cToolPage>(PAGE_SKIN_TOOL, SKIN_TEXT_PAINT_SHOP, PAGE_LARGE_ROWS);
// The same view serves twice: here for the skin being painted, with the question on leaving, and
// below for the truck without one.
const T_MENU_PAGE SkinViewPage     = PaintPage<cViewPage<cAskingPage>>(PAGE_SKIN_VIEW, SKIN_TEXT_VIEW, PAGE_NO_PANEL);
const T_MENU_PAGE TruckViewPage    = PaintPage<cViewPage<cTruckPage>>(PAGE_TRUCK_VIEW, SKIN_TEXT_VIEW, PAGE_NO_PANEL);
// The function that copies is a template argument, so the three pages differ only in what they
// take over.
const T_MENU_PAGE CopyColoursPage  = PaintPage<cCopyPage<CopyColours>>(PAGE_COPY_COLOURS);
const T_MENU_PAGE CopyGrainPage    = PaintPage<cCopyPage<CopyGrain>>(PAGE_COPY_GRAIN);
const T_MENU_PAGE CopyStickersPage = PaintPage<cCopyPage<CopyStickers>>(PAGE_COPY_STICKERS);
// Made without PaintPage, so it needs no open skin, nor even the tool's state.
const T_MENU_PAGE SkinHelpPage     = {.title = PAGE_SKIN_HELP, .id = PAGE_SKIN_HELP, .create = CreateHelpPage};
