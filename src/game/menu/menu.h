// What the game shows beside the race: the stack of pages, notices and boxes. The core names no page: a front end hands in
// its table, and pages are opened by number.
//
//     Game_OpenInterface(application, pages);     texts and "Interface.ini"; from here on texts, fonts and images can be had
//     Game_AttachMenu(gameWindow);                from here on pages and boxes can be opened
//     OpenMenuPage(id); ... PopMenu();
//     Game_CloseInterface();
//
// Only the display task calls what is declared here; notices may be set from any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "exec/language/language.h"
#include "game/menu/game_texts.h"
#include "game/menu/interface_design.h"
#include "game/menu/interface_draw.h"
#include "game/menu/interface_image.h"
#include "intuition/window/message.h"

class cMenuPage;
struct APPLICATION_STATE;
struct T_CATEGORY;
struct T_NAME_NODE;
struct T_POINT;
struct T_TITLE_VEHICLE;

enum T_MENU_PAGE_FLAGS : uint32_t
{
    PAGE_NO_WAY_BACK = 0x1,         // the frame adds no "Back" row, and Escape is the page's own
    PAGE_NO_PANEL    = 0x2,         // the frame draws nothing: the page has the whole window
    PAGE_LARGE_ROWS  = 0x4,         // for a few buttons
};

struct T_MENU_PAGE
{
    uint32_t        title;          // game text
    uint32_t        text;           // game text below the title; 0: none
    uint32_t        id;
    void          (*create)(cMenuPage& page);       // adds the rows (page.h); runs again whenever the page is rebuilt or uncovered
    t_WindowMessage message;        // sees the window's messages before the frame; non-zero: handled. May be null.
    uint32_t        flags;          // T_MENU_PAGE_FLAGS
};

constexpr uint32_t MENU_DEPTH = 8;

struct T_GAME_MENU
{
    APPLICATION_STATE*        application;          // in whose folder pictures, fonts and scripts lie
    const T_MENU_PAGE* const* pages;                // ends with null; may be null
    t_Window*                 window;               // the parent of all pages
    t_Window*                 stack[MENU_DEPTH];    // the open pages; only the last one is shown
    uint32_t                  depth;
    t_Window*                 box;                  // the last box that was opened, while it is open
    bool                      followsMouse;         // it was used after the last key: only then the pointer is shown

    T_MTEXT                texts;
    T_INTERFACE_DESIGN     design;
    T_LIST_OF<T_NAME_NODE> images;                  // those of Game_InterfaceImage
    T_TEXTURE*             white;                   // tinted, it fills surfaces
    T_TEXTURE_BANK*        trophies[TROPHY_KINDS];  // each at its first use

    T_LIST_OF<T_TITLE_VEHICLE> titleVehicles;   // "Title Vehicles"
    const T_CATEGORY*          titleCategory;   // whose they are

    std::atomic<uint32_t>     notice;               // game text; 0: none
    std::atomic<uint32_t>     noticeEnd;            // on the millisecond clock; 0: it stays
    std::atomic<uint32_t>     noticePage;           // on which alone it is shown; 0: on all
};

bool Game_OpenInterface(APPLICATION_STATE* application, const T_MENU_PAGE* const* pages);       // false without "Interface.ini"
void Game_AttachMenu(t_Window* gameWindow);         // the window then shows the menu background while no level is loaded
void Game_CloseInterface();                         // also after a failed open

// --- The stack. A page leaves it however its window is closed.
t_Window* OpenMenuPage(uint32_t id);                // null for an unknown one; one that is open already is uncovered
void      PopMenu();
void      Game_CloseMenuPages();                    // all of them, and an open box
t_Window* Game_CurrentPage();                       // the top of the stack, also over a race; null when none is open
uint32_t  Game_CurrentPageId();                     // 0 when none is open
bool      Game_IsMenuOpen();                        // a page or a box
void      SetActiveMenuWindow(t_Window* window);    // null does nothing
void      Game_ActivateMenu();                      // the open box, else the current page

// Each frame of a window that is led by keys or by the mouse: hides the pointer meanwhile, or shows it. True: it was moved since "last".
bool Game_FollowPointer(t_Window* window, T_POINT* last);

const T_MENU_PAGE* Game_FindMenuPage(uint32_t id);      // null: the front end has none of that number

// --- One line below the pages, or below that one. Text 0 takes it away.
void SetMenuNotice(uint32_t text, uint32_t page = 0);
void SetMenuNoticeTimed(uint32_t text, uint32_t milliseconds = 2000);
void SetMenuNoticeIfNone(uint32_t text);        // timed, for a failure: the notice that is shown has told why
bool Game_ShowsNotice();

// --- Boxes. Flags and answers are those of NewMsgBox, without the types with fields: the owner gets ACT_REQUESTER_OK, _CANCEL,
// _ABORT or _RETRY with the identifier as item, and the answer stays in _IntBase.messageBoxResult. With BOX_MODAL the call waits
// for it and returns null. A null owner is the game window.
t_Window* Game_NewMsgBox(t_Window* owner, const char* title, const char* text, uint32_t flags, uint32_t identifier);

// These ask for a text, which the answer brings as its data. What is typed takes the place of the offered one, which counts when the
// game closes the box.
t_Window* Game_NewTextBox(t_Window* owner, const char* title, const char* text, const char* offered, uint32_t mostCharacters,
                          uint32_t identifier);
t_Window* Game_NewChoiceBox(t_Window* owner, const char* title, const std::vector<std::string>& choices, uint32_t identifier);

// --- For work that keeps the display task busy: each draws and presents a frame at once.
void Game_DisplayAlert(const char* text);
void Game_DisplayLoading(const char* level, float progress);        // the level's picture and name over a bar; progress 0 to 1
