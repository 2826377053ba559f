// A window inside a tool of which there is one at a time, and which the tool's setup brings back.
#pragma once

#include "tools/frame/tool.h"

constexpr uint32_t PAGE_FLAGS = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_CLIP_PARENT;
constexpr int32_t  PAGE_GAP   = 8;      // pixels round and between its gadgets

// Activates the owner's child of that class, or makes one. T has a constructor for the arguments and a method Open.
template <class T, class... Arguments>
void ShowPage(const cToolWindow* owner, Arguments... arguments)
{
    const std::vector<T*> open = ToolsIn<T>(owner->Window()->children);
    if (open.empty())
        (new T(arguments...))->Open();
    else
        ISetActiveWindow(open.front()->Window());
}

class cToolPage : public cToolWindow
{
protected:
    static constexpr int16_t NO_OWN_ICON = -1;

    // Setup number 0: it isn't stored. The size grows with the font. False: the object is deleted.
    bool OpenPage(cToolWindow* owner, const std::string& title, uint16_t number, T_RPOS rect, int16_t icon, uint32_t mask = 0,
                  uint32_t flags = PAGE_FLAGS);

    // --- Gadgets from the top down, as wide as the page unless they have a size of their own
    t_gadget* AddRow(uint16_t type, const char* text, uint32_t item, T_GADGETOBJECTINIT init = {}, int32_t height = 0);
    void      FitToRows();
    int32_t   InnerWidth() const { return Window()->user.w - 2 * PAGE_GAP; }

    int32_t m_nextRow = PAGE_GAP;
};

// Gadgets side by side, on one middle line. A width grows with the font, and 0 is the gadget's own.
class cGadgetRow
{
public:
    cGadgetRow(cToolWindow* window, int32_t x, int32_t y) : m_window(window), m_x(x), m_y(y) {}

    t_gadget* Add(uint16_t type, const char* text, uint32_t item, int32_t width, const T_GADGETOBJECTINIT& init = {});

private:
    cToolWindow* m_window;
    int32_t      m_x, m_y;
};

uint32_t CloseByEscape(cToolWindow* dialog, uint32_t item, uint32_t message);     // its OnMessage; the mask has IDCMP_KEY

int32_t LineHeight();                                       // of the gadget font
int32_t WidthInFont(int32_t usual);                         // in it, of what is so wide in the usual font
int32_t PaneWidth(const t_Window* window, int32_t usual);   // the same, but at most half of the window, and at least the usual width
void    StartPrinting(int32_t x, int32_t y);                // in that font, plain, in the colour of a window's texts

// Commands and menu of a tool that has only "Exit".
constexpr uint32_t ITEM_ONLY_EXIT = 0x100;
void               AddExitMenu(cTool* tool);
