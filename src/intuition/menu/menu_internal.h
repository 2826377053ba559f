// What the sources of the menus share.
#pragma once

#include "intuition/menu/menu.h"
#include "intuition/window/window.h"

struct t_TitleBar_Object;

constexpr uint32_t MENU_CHOICE = ACT_LMOUSE_UP;     // the action that a choice carries

// --- Items
t_Menu*  NewMenuItem(t_List* list, const char* text, const T_MENUOBJECTINIT& init);
t_Menu*  CopyMenuItem(t_List* list, t_Menu* source);        // shows what the source shows
t_Menu*  CopyMenuTree(t_List* list, t_Menu* source);        // with all that is below it
void     MeasureMenuItem(t_Menu* item);
void     MeasureMenuBox(t_Menu* menu);
void     SelectInRadioGroup(t_Menu* item);
uint16_t ShownMenuFlags(const t_Menu* item);                // a copy shows its source's
bool     IsSelectable(const t_Menu* item);

// --- Drawing
void UseMenuFont(const t_Menu* item);
void DrawMenuItem(t_Menu* item, const T_RPOS& area, bool highlighted, uint32_t colour);
void DrawMenuSeparator(const T_RPOS& area);

// --- The strip
struct T_CHILD_BUTTON                                       // draw data of a MENU_CHILD_BUTTON
{
    t_Window*          window;
    t_TitleBar_Object* button;
};
T_RPOS   GetMenuStripRect(const T_MENU_HANDLER* strip);
uint32_t MenuStripMouse(T_MENU_HANDLER* strip, const T_MOUSE_MSG* message);
uint32_t MenuStripKey(T_MENU_HANDLER* strip, const T_KEY_MSG* message);
void     LeaveMenuStrip(T_MENU_HANDLER* strip);
void     OpenNextStripMenu(T_MENU_HANDLER* strip, bool forward);       // with the keyboard

// --- The box
T_MENU_BOX_HANDLER* OpenedMenuBox();                        // null while no menu is open
void                CloseMenuBox();
void                OpenSubMenu(t_Menu* parent, t_Menu* item);      // in place of the one that is open
void                CloseSubMenu(T_MENU_BOX_HANDLER* box, t_Menu* item);
void                DrawMenuBoxes(const T_MENU_BOX_HANDLER* box);
T_RPOS              GetDragStrip(const t_Menu* root);       // empty without one
uint32_t            MenuBoxMouse(T_MENU_BOX_HANDLER* box, const T_MOUSE_MSG* message);
uint32_t            MenuBoxKey(T_MENU_BOX_HANDLER* box, const T_KEY_MSG* message);
void                TrackMenuPointer(T_MENU_BOX_HANDLER* box);
void                ChooseMenuItem(T_MENU_BOX_HANDLER* box, t_Menu* item, uint32_t action);
void                StartMenuKeyboard(T_MENU_BOX_HANDLER* box);        // highlights the first item
void                ForgetOpenMenu(const t_Menu* menu);     // about to be freed

// --- Torn off
void UpdateMenuWindows();       // those of the active window's tool offer what it can do now, as a menu does that opens
