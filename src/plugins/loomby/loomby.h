// Loomby, the page designer: windows are drawn with real gadgets, and kept as sources that open them.
#pragma once

#include "intuition/menu/menu.h"
#include "tools/frame/frame.h"
#include "tools/frame/window_part.h"

// Commands and the items of the menus. What the main window has no use for goes to the current page.
enum T_LOOMBY_ITEM : uint32_t
{
    ITEM_RECENT = 2,
    ITEM_OPEN = 256, ITEM_CLOSE, ITEM_CLOSE_ALL, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT,
    ITEM_UNDO, ITEM_REDO, ITEM_CUT, ITEM_COPY, ITEM_PASTE, ITEM_SELECT_ALL, ITEM_SELECT_NONE, ITEM_INVERT_SELECTION,
    ITEM_RENUMBER, ITEM_SETTINGS, ITEM_CENTRE_X, ITEM_CENTRE_Y, ITEM_SIZE_TO_CONTENT, ITEM_FLIP, ITEM_TAB_ORDER, ITEM_KEYBOARD,
    ITEM_ABOUT = 1281,

    // Of the context menus.
    ITEM_SIZE_TO_TEXT = 0xE004, ITEM_ALIGN_LEFT, ITEM_ALIGN_TOP, ITEM_SAME_SIZE, ITEM_PROPERTIES = 0xE00F,
    ITEM_FIT_WINDOW = 0xF001, ITEM_WINDOW_PROPERTIES, ITEM_ACTIONS, ITEM_FONT, ITEM_DELETE,

    MENU_FILE = 0xF000, MENU_EDIT, MENU_LAYOUT, MENU_TOOLS, MENU_HELP, MENU_CENTRE = 0xF020,
};

// What a drag on a page makes. The tool bar has those up to the drop box; the others come from files only.
enum T_PAGE_TOOL : uint16_t
{
    TOOL_SELECTOR, TOOL_CHECK_BOX, TOOL_LIST_BOX, TOOL_RADIO_BUTTON, TOOL_SLIDER_X, TOOL_SLIDER_Y, TOOL_TEXT, TOOL_STRING, TOOL_TREE,
    TOOL_SCROLL_BAR_Y, TOOL_SCROLL_BAR_X, TOOL_GROUP, TOOL_BUTTON, TOOL_DROP_BOX, TOOL_COLOUR, TOOL_TEXTURE, TOOL_SCENE, TOOL_USER,
};

enum T_LOOMBY_FLAGS : uint32_t      // stored: the numbers are fixed
{
    LOOMBY_OPTIMISE      = 1,
    LOOMBY_ORDER_BY_TYPE = 2,
    LOOMBY_BACKUPS       = 4,
};

struct T_LOOMBY_CONFIG
{
    std::string lastFolder;
    char        backupPath[256] = "Backup";     // relative to the page's folder, or absolute; empty: beside it as ".bak"
    uint32_t    flags = LOOMBY_OPTIMISE | LOOMBY_ORDER_BY_TYPE | LOOMBY_BACKUPS;
    T_RPOS      messagesPlace = {};             // of a page's two windows; width 0: none stored
    T_RPOS      propertiesPlace = {};
};

// A rectangle that is dragged out in a window's user area, with the pointer kept inside.
class cRubberBand
{
public:
    bool   IsOn() const { return m_isOn; }
    void   Start(const t_Window* window, const T_MOUSE_MSG& mouse);
    void   End();
    T_RPOS Area(const t_Window* window) const;      // up to the pointer, in the user area
    void   Draw(const t_Window* window, uint32_t phase) const;

private:
    bool    m_isOn = false;
    int32_t m_x = 0, m_y = 0;
};

class cLoomby final : public cTool, cWindowPart
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create);

    uint16_t ChosenTool() const { return m_tool; }      // T_PAGE_TOOL
    void     ChooseTool(uint16_t tool);
    T_RPOS   ToolBarPlace() const { return m_toolBar ? m_toolBar->Window()->rect : T_RPOS{}; }

    T_LOOMBY_CONFIG config;

private:
    void WriteSettings(cRecordWriter& record) override;
    void ReadSettings(cByteReader record);

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    bool     OnMouse(const T_MOUSE_MSG& mouse) override;
    void     OnLetGo() override { m_band.End(); }
    void     DrawPart() override;

    void AddMenus();
    void UpdateMenus();
    void AskAndOpen();
    void OpenPage(const std::string& path);
    void ReopenPages();

    std::vector<std::string> m_storedPages;     // until the first run
    cToolWindow*             m_toolBar = nullptr;
    uint16_t                 m_tool = TOOL_SELECTOR;
    cRubberBand              m_band;
    uint32_t                 m_dashPhase = 0;
};

constexpr uint32_t FIRST_TOOL_ITEM = 0xF000;        // of the tool bar's buttons, by T_PAGE_TOOL

cToolWindow* LoombyToolBar(cLoomby* loomby);
void         LoombySettingsWindow(cLoomby* loomby);
