// What the program asks of its windows. They show and pass commands on; the rules are in main_dialog.h.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct MarvaneApp;

enum T_SERVER_CONTROL : uint32_t
{
    // --- Commands, of buttons and of the tray icon's menu
    COMMAND_SETTINGS = 1002,
    COMMAND_VIEW_LOG = 1004,
    COMMAND_STOP     = 1005,
    COMMAND_QUIT     = 1006,
    COMMAND_RESTART  = 1014,
    COMMAND_START    = 1015,
    COMMAND_UPDATE   = 1034,
    COMMAND_RESTORE  = 32771,
    COMMAND_EXIT     = 32772,

    // --- What is shown
    VALUE_CONNECTIONS  = 1012,
    VALUE_USERS_ONLINE = 1013,
    VALUE_FREE_MEMORY  = 1018,
    VALUE_USED_MEMORY  = 1019,
    VALUE_DEBUG_INFO   = 1044,
    LIST_USERS         = 1025,
    LIST_SESSIONS      = 1049,
};

enum T_SERVER_ICON : uint32_t
{
    ICON_CONSOLE = 107, ICON_CONSOLE_ALERT = 138,
    ICON_AS      = 135, ICON_AS_ALERT      = 136,
    ICON_LB      = 139, ICON_LB_ALERT      = 140,
    ICON_BROWSER = 144, ICON_BROWSER_ALERT = 145,
    ICON_VENUE   = 146, ICON_VENUE_ALERT   = 147,
};

struct T_SESSION_ROW
{
    uint32_t    sessionId;
    std::string name, publicEnd, privateEnd, state;
};

class cServerWindows
{
public:
    virtual ~cServerWindows() = default;

    // --- On the main thread
    virtual bool    OpenModeWindow()     = 0;       // false when the mode has none, or the operator turned back
    virtual int32_t Run()                = 0;       // until Quit or a termination signal
    virtual void    Quit(int32_t code)   = 0;
    virtual bool    EditSettings()       = 0;       // those of the service; true for OK
    virtual void    ShowMainDialog(bool) = 0;       // without a notification area it is minimised, never hidden
    virtual void    ShowTrayIcon(T_SERVER_ICON icon, const std::string& tip) = 0;
    virtual bool    HasTrayIcon() const  = 0;
    virtual void    RemoveTrayIcon()     = 0;

    // --- On any thread. None waits for the main one, and what the window lacks is passed over.
    virtual void Post(std::function<void()> work)                        = 0;
    virtual void SetTrayIcon(T_SERVER_ICON icon)                         = 0;
    virtual void SetValue(T_SERVER_CONTROL control, std::string text)    = 0;
    virtual void SetUsers(std::vector<std::string> lines)                = 0;
    virtual void SetSessions(std::vector<T_SESSION_ROW> rows)            = 0;       // by rising id
};

// The entry of the library. Null without a display. While they exist, ShowMessageBox uses them.
extern "C" cServerWindows* Dll_OpenServerWindows(MarvaneApp* app);
using T_OPEN_WINDOWS = cServerWindows* (*)(MarvaneApp* app);
