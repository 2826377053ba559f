// Pages of gadgets with title tabs along the top.
#pragma once

#include "exec/core/text.h"
#include "intuition/gadget/gadget_handler.h"

struct T_TAB_PAGE : t_Node
{
    STRING        title;                // also the node's name
    T_GADGET_LIST gadgets;
    int16_t       tabX, tabY;           // on the screen, set by each display
    int16_t       tabWidth, tabHeight;
};

struct T_TABS
{
    T_LIST_OF<T_TAB_PAGE> pages;        // "Tabs"
    T_TAB_PAGE*           currentPage;  // null: the first one
};

t_Node*     InitTabs(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
bool        IsTabGadget(const t_gadget* gadget);
T_TAB_PAGE* AddTabPage(t_gadget* gadget, const char* title, t_WindowMessage message);
void        SelectTabPage(t_Window* window, t_gadget* gadget, T_TAB_PAGE* page);
