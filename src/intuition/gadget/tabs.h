// Pages of gadgets with title tabs along the top.
#pragma once

#include "exec/text.h"
#include "intuition/gadget/gadget.h"

struct T_TAB_PAGE : t_Node
{
    STRING          title;              // also the node's name
    t_List          gadgets;
    int16_t         tabX, tabY;         // on the screen, set by each display
    int16_t         tabWidth, tabHeight;
    t_WindowMessage message;            // hears of the page's gadgets; null: the window's own
};

struct T_TABS
{
    t_List      pages;                  // "Tabs": T_TAB_PAGE
    t_gadget*   currentChild;           // took the last press; gets the keys
    T_TAB_PAGE* currentPage;
};

t_Node*     InitTabs(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
T_TAB_PAGE* AddTabPage(t_gadget* gadget, const char* title, t_WindowMessage message);
void        SelectTabPage(t_Window* window, t_gadget* gadget, T_TAB_PAGE* page);
