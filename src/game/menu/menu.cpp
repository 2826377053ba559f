// The interface's life, and the stack of pages.
#include "game/menu/menu.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <span>
#include <utility>

#include "exec/Platform/laptop.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_tool_link.h"
#include "intuition/application/application.h"
#include "picasso/texture/texture_convert.h"

std::string InterfaceFolder(const char* folder)
{
    // Without an application, as after Game_CloseInterface, the general resource folder serves.
    APPLICATION_STATE* application = _GameBase.menu.application;
    return application ? GetAppResourceFolder(application, folder) : MakePath(GetResourceFolder(), folder)->text;
}

const char* Game_Text(uint32_t number)
{
    const char* text = GetFieldInMText(&_GameBase.menu.texts, number);
    // Never null, so the result can serve as a format or become a std::string.
    return text ? text : "";
}

std::string Game_FormatText(uint32_t text, ...)
{
    char    formatted[512];
    va_list values;
    va_start(values, text);
    // The values must match the placeholders of the installed text, which nothing checks here. At
    // most 511 bytes are kept.
    vsnprintf(formatted, sizeof(formatted), Game_Text(text), values);
    va_end(values);
    return formatted;
}

std::string Game_BatteryText()
{
    return GetPowerSource() == POWER_BATTERY ? Game_FormatText(GAME_TEXT_HUD_BATTERY, GetBatteryPercent()) : "";
}

// --- Opening and closing

static T_TEXTURE* NewWhiteTexture()
{
    T_TEXTURE* white = CreateProceduralTexture("InterfaceWhite", MODE_ARGB_8888, 2, 2,
                                               [](T_FCOLOUR* out, void*, float, float) { *out = {1, 1, 1, 1}; }, nullptr);
    // The pixels themselves are opaque: the flag lets the alpha of a tint from Game_FillRect take
    // effect.
    if (white)
        white->textureFlags |= TEXTURE_BLEND;
    return white;
}

bool Game_OpenInterface(APPLICATION_STATE* application, const T_MENU_PAGE* const* pages)
{
    T_GAME_MENU& menu = _GameBase.menu;
    menu.application  = application;
    menu.pages        = pages;
    menu.white        = NewWhiteTexture();
    InitList(&menu.images, "Interface images", nullptr, 0);
    InitList(&menu.titleVehicles, "Title Vehicles", nullptr, 0);
    InitMText(&menu.texts);
    InstallMTextByName(&menu.texts, "Game", "Common");
    // A failure here undoes nothing: what was opened above still needs Game_CloseInterface.
    if (Game_SetInterfaceDesign("Default"))
        return true;
    myprintf(0, "The game's Interface.ini is missing or damaged");
    return false;
}

static uintptr_t BackgroundCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS*)
{
    // The handler belongs to the game window, and the pointer must not outlive it.
    if (command == HANDLER_KILL)
        _GameBase.menu.window = nullptr;
    return 0;
}

void Game_AttachMenu(t_Window* gameWindow)
{
    constexpr int16_t BELOW_GADGETS = 16;
    _GameBase.menu.window           = gameWindow;
    NewHandler(&gameWindow->parts, BackgroundCommand, DrawMenuBackground, "Menu background", BELOW_GADGETS, sizeof(t_Handler), gameWindow);
}

void Game_CloseInterface()
{
    T_GAME_MENU& menu = _GameBase.menu;
    // Pages go first, while the texts, fonts and pictures they may use still exist. The pointer is
    // then shown because Game_FollowPointer may have hidden it.
    Game_CloseMenuPages();
    UnHideMouse();
    Game_ClearTitleVehicles();
    FreeInterfaceImages();
    Game_CloseFonts();
    if (menu.white)
        RemoveResource(std::exchange(menu.white, nullptr));
    FreeMText(&menu.texts);
    menu.application = nullptr;
    menu.pages       = nullptr;
    menu.window      = nullptr;
    menu.notice      = 0;
}

// --- The stack

static std::span<t_Window*> OpenPages()
{
    // From the bottom page to the top one. The span is out of date once a page opens or closes.
    return {_GameBase.menu.stack, _GameBase.menu.depth};
}

const T_MENU_PAGE* Game_FindMenuPage(uint32_t id)
{
    // Each table ends with a null and may itself be null. If both have the id, the game's own page
    // wins.
    for (const T_MENU_PAGE* const* table : {_GameBase.menu.pages, SkinToolLink.pages})
        for (const T_MENU_PAGE* const* page = table; page && *page; ++page)
            if ((*page)->id == id)
                return *page;
    return nullptr;
}

t_Window* Game_CurrentPage()
{
    return OpenPages().empty() ? nullptr : OpenPages().back();
}

uint32_t Game_CurrentPageId()
{
    // 0 stands for no page, so a page can't have it as its id.
    return Game_CurrentPage() ? Game_CurrentPage()->identifier : 0;
}

bool Game_IsMenuOpen()
{
    return Game_CurrentPage() || _GameBase.menu.box;
}

void SetActiveMenuWindow(t_Window* window)
{
    if (window)
        ISetActiveWindow(window);
}

void Game_ActivateMenu()
{
    SetActiveMenuWindow(Game_CurrentPage());
    // The box comes second, so that it and not the page below ends up active.
    SetActiveMenuWindow(_GameBase.menu.box);
}

bool Game_FollowPointer(t_Window* window, T_POINT* last)
{
    const T_POINT now   = {window->mouseX, window->mouseY};
    const bool    moved = now.x != last->x || now.y != last->y;
    *last               = now;
    // Stays set after the first movement, so the pointer doesn't vanish again when it comes to
    // rest.
    _GameBase.menu.followsMouse |= moved;
    if (_GameBase.menu.followsMouse)
        UnHideMouse();
    else if (IGetActiveWindow() == window)
        HideMouse(window);
    return moved;
}

void ForgetMenuWindow(t_Window* window)
{
    T_GAME_MENU& menu = _GameBase.menu;
    if (menu.box == window)
        menu.box = nullptr;
    // Closes the gap: A, B, C without B becomes A, C with a depth of 2. A window that isn't on the
    // stack, such as a box, leaves the depth as it is.
    menu.depth = static_cast<uint32_t>(std::remove(menu.stack, menu.stack + menu.depth, window) - menu.stack);

    // The page on top is also rebuilt when only a box over it has gone, but not once the game
    // window is closed.
    if (cMenuPage* uncovered = cMenuPage::Of(Game_CurrentPage()); uncovered && IsWindowOpen(menu.window))
    {
        uncovered->Rebuild();
        Game_ActivateMenu();
    }
}

static t_Window* PushPage(const T_MENU_PAGE* definition)
{
    constexpr const char* NAMES[MENU_DEPTH] = {"Page 1", "Page 2", "Page 3", "Page 4", "Page 5", "Page 6", "Page 7", "Page 8"};

    T_GAME_MENU& menu   = _GameBase.menu;
    // A page takes the first name that no child of the game window has, whatever its depth, so
    // names of closed pages are used again. With all eight taken, no further page opens.
    const auto   unused = std::ranges::find_if(NAMES, [parent = menu.window](const char* name)
    {
        return !FindNode(parent->children.head, name);
    });
    t_Window*    window = unused != std::end(NAMES) ? Game_OpenPageWindow(definition->id, menu.window, *unused, nullptr) : nullptr;
    cMenuPage*   page   = window ? cMenuPage::Attach(window, definition) : nullptr;
    if (!page)
    {
        RemoveWindow(window);
        return nullptr;
    }
    // Hidden only now that the new page exists, so a failure leaves the old one in view. The call
    // toggles, hence the look at the state first.
    if (t_Window* covered = Game_CurrentPage(); covered && !(covered->state & WINDOW_HIDDEN))
        ToggleWindowHidden(covered);
    menu.stack[menu.depth++] = window;
    // The page is on the stack by now, so Game_CurrentPage already gives it while it is being
    // built.
    page->BuildIfStale();
    Game_ActivateMenu();
    return window;
}

t_Window* OpenMenuPage(uint32_t id)
{
    const T_MENU_PAGE* definition = Game_FindMenuPage(id);
    if (!definition || !IsWindowOpen(_GameBase.menu.window))
        return nullptr;
    if (std::ranges::find(OpenPages(), id, &t_Window::identifier) == OpenPages().end())
        return PushPage(definition);
    // With pages 3, 5 and 7 on the stack, opening 3 closes 7 and then 5.
    while (Game_CurrentPageId() != id)
        PopMenu();
    Game_ActivateMenu();
    return Game_CurrentPage();
}

// A page may not refuse: whoever closes it goes on as if it were gone.
static void ClosePage(t_Window* window)
{
    if (!window)
        return;
    SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
    // The page may have closed itself on the message, so only a window that is still open is
    // removed.
    if (IsWindowOpen(window))
        RemoveWindow(window);
}

void PopMenu()
{
    ClosePage(Game_CurrentPage());
}

void Game_CloseMenuPages()
{
    // Both loops end only if each closed window is also taken out by ForgetMenuWindow: ClosePage
    // itself changes neither the box nor the depth.
    while (_GameBase.menu.box)
        ClosePage(_GameBase.menu.box);
    while (Game_CurrentPage())
        PopMenu();
}
