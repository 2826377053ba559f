#include "tools/frame/page.h"

#include <algorithm>

#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/text/text.h"
#include "tools/frame/menus.h"

int32_t LineHeight()
{
    return GetFontHeight(_IntBase.prefs.gadgetFont);
}

int32_t WidthInFont(int32_t usual)
{
    int16_t width = static_cast<int16_t>(usual), noHeight = 0;
    AdjustSizeFromFont(&width, &noHeight, _IntBase.prefs.gadgetFont);
    return width;
}

int32_t PaneWidth(const t_Window* window, int32_t usual)
{
    return std::clamp(window->user.w / 2, usual, WidthInFont(usual));
}

void StartPrinting(int32_t x, int32_t y)
{
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    SetConsoleXY(x, y);
}

uint32_t CloseByEscape(cToolWindow* dialog, uint32_t item, uint32_t message)
{
    if (message != ACT_KEY || item != KEY_ESCAPE)
        return 0;
    dialog->AskToClose();
    return 1;
}

void AddExitMenu(cTool* tool)
{
    static constexpr T_COMMAND_ROW COMMANDS[] = {{"Exit", "Close this window", ITEM_ONLY_EXIT}};
    static constexpr T_MENU_ROW    MENUS[]    = {{0, "File", 0xE000, 'F'}, {1, nullptr, ITEM_ONLY_EXIT}};
    RegisterCommands(tool->State(), "File", COMMANDS);
    BuildMenus(tool->Window(), MENUS, tool->State());
}

bool cToolPage::OpenPage(cToolWindow* owner, const std::string& title, uint16_t number, T_RPOS rect, int16_t icon,
                         uint32_t mask, uint32_t flags)
{
    AdjustSizeFromFont(&rect.w, &rect.h, _IntBase.prefs.gadgetFont);
    t_Window* parent = owner->Window();
    if (!OpenWindow(title,
                    {.rect = rect, .flags = flags, .mask = mask, .icon = icon, .iconBank = icon == NO_OWN_ICON ? nullptr : parent->iconBank,
                     .parent = parent}))
        return false;
    WindowToFront(Window());
    m_isSizedByFont = true;
    if (auto* tool = dynamic_cast<cTool*>(owner); tool && number != 0)
        tool->KeepPlaceOf(this, number);
    return true;
}

t_gadget* cToolPage::AddRow(uint16_t type, const char* text, uint32_t item, T_GADGETOBJECTINIT init, int32_t height)
{
    t_gadget* gadget = Add(type, text, item, Area(PAGE_GAP, m_nextRow, type == GADGET_TYPE_CHECK_BOX ? 0 : InnerWidth(), height), init);
    m_nextRow += gadget->base.h + (type == GADGET_TYPE_TEXT ? 2 : PAGE_GAP);
    return gadget;
}

void cToolPage::FitToRows()
{
    SetUserSize(Window()->user.w, m_nextRow);
}

t_gadget* cGadgetRow::Add(uint16_t type, const char* text, uint32_t item, int32_t width, const T_GADGETOBJECTINIT& init)
{
    const T_RPOS area   = Area(m_x, m_y, WidthInFont(width), type == GADGET_TYPE_SLIDER ? LineHeight() : 0);
    t_gadget*    gadget = m_window->Add(type, text, item, area, init);
    m_window->Place(gadget, Area(m_x, m_y + (LineHeight() + 6 - gadget->base.h) / 2));
    m_x += gadget->base.w + PAGE_GAP;
    return gadget;
}
