// The login window: a session and a user.
#include <algorithm>
#include <cstdio>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/session/dialog_form.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/user.h"
#include "intuition/window/window.h"

namespace
{
enum T_LOGIN_ITEM : uint32_t
{
    ITEM_SESSION         = 1,
    ITEM_RECENT_SESSIONS = 2,
    ITEM_OPEN            = 3,
    ITEM_QUIT            = 4,
    ITEM_USER            = 5,
    ITEM_RECENT_USERS    = 6,
};

enum T_COMMON_TEXT : uint32_t
{
    TITLE_NO_NAME   = 5,
    TITLE_LOGIN     = 7,
    TEXT_SESSION    = 8,
    TEXT_NAME       = 9,
    TEXT_SESSIONS   = 10,
    TEXT_OPEN       = 11,
    TEXT_QUIT       = 12,
    TEXT_USERS      = 13,
    TEXT_USER       = 14,
    TEXT_RECENT     = 15,
    TEXT_NO_NAME    = 16,
};

const char* Text(uint32_t number)
{
    return SessionText(&_SessionBase.texts, number);
}

// --- Choices

void ShowNames(t_Window* window, uint32_t item, const t_List& names)
{
    t_gadget*                box   = FindGadgetByItemCode(window, item);
    const T_GADGETOBJECTINIT entry = {.type = GADGET_TYPE_DROP_BOX, .icon = NO_ICON, .entry_list = &DropBoxOf(box)->entries};
    EmptyDropBox(box);
    for (const t_Node* name : NodesOf<t_Node>(names))
        NewListEntry(window->gadgets, name->name, entry);
    UpdateDropBox(box, 0);
}

template <size_t SIZE>
void TakeChoice(t_Window* window, uint32_t item, char (&name)[SIZE])
{
    if (const T_DROP_BOX_ENTRY* entry = GetDropBoxEntry(FindGadgetByItemCode(window, item)))
        snprintf(name, SIZE, "%s", entry->name);
}

void EnableOpening(t_Window* window)
{
    t_gadget*  button   = FindGadgetByItemCode(window, ITEM_OPEN);
    const bool complete = _SessionBase.sessionName[0] && _SessionBase.userName[0];
    button->flags       = complete ? button->flags & ~GADGET_FLAGS_DISABLED : button->flags | GADGET_FLAGS_DISABLED;
}

void ChooseUser(t_Window* window)
{
    TakeChoice(window, ITEM_RECENT_USERS, _SessionBase.userName);
    ReadUserLists();
    ShowNames(window, ITEM_RECENT_SESSIONS, _SessionBase.recentSessions);
}

// --- Logging in

void LogIn(t_Window* window)
{
    char session[SESSION_NAME_SIZE];
    if (!IsUserName(_SessionBase.userName) || !MakeSessionName(session, sizeof(session), _SessionBase.sessionName))
    {
        NewMsgBox(window, Text(TITLE_NO_NAME), Text(TEXT_NO_NAME), BOX_OK | BOX_ICON_INFORMATION, ITEM_OPEN);
        return;
    }
    SetCurrentUser(_SessionBase.userName);
    SwitchSession(window, session, false);
}

uint32_t LoginItem(t_Window* window, uint32_t item, uint32_t message)
{
    switch (item)
    {
    case ITEM_SESSION:
    case ITEM_USER:
        EnableOpening(window);
        if (message == ACT_LMOUSE_DBL)
            LogIn(window);
        return 1;
    case ITEM_RECENT_SESSIONS:
        TakeChoice(window, item, _SessionBase.sessionName);
        EnableOpening(window);
        return 1;
    case ITEM_RECENT_USERS:
        ChooseUser(window);
        EnableOpening(window);
        return 1;
    case ITEM_OPEN: LogIn(window); return 1;
    case ITEM_QUIT: RequestQuit(); return 1;
    default:        return 0;
    }
}

uint32_t LoginMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    switch (message)
    {
    case ACT_TERMINATE:
        RemoveWindow(window);
        return 1;
    case ACT_KEY:
        if (item != KEY_ESCAPE)
            return 0;
        TerminateWindowList(&CurrentScreen()->windowHandler->windows);
        RequestQuit();
        return 1;
    case ACT_FIRSTTIME_RUN:
        EnableOpening(window);
        return 1;
    case ACT_REQUESTER_OK:
    case ACT_REQUESTER_CANCEL:
        return AnswerSessionQuestion(window, item, message);
    default:
        return LoginItem(window, item, message);
    }
}
}

// Reports every change and Enter.
template <size_t SIZE>
static T_GADGETOBJECTINIT NameField(uint32_t item, char (&name)[SIZE])
{
    constexpr int32_t CHARACTERS = 31;
    return {.type = GADGET_TYPE_STRING, .item_code = item, .max = CHARACTERS, .flags = GADGET_FLAGS_REPORT_DRAG,
            .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL, .type_data = name, .data_size = SIZE};
}

t_Window* NewLoginWindow()
{
    t_Window* window = NewDialog(Text(TITLE_LOGIN), {.flags = WF_TITLE | WF_MOVE | WF_BORDER,
                                                     .mask = IDCMP_TERMINATE | IDCMP_KEY | IDCMP_FIRSTTIME_RUN | IDCMP_REQUESTER_OK
                                                           | IDCMP_REQUESTER_CANCEL,
                                                     .message = LoginMessage});
    if (!window)
        return nullptr;
    cDialogForm form(window, {Text(TEXT_NAME), Text(TEXT_SESSIONS), Text(TEXT_USER), Text(TEXT_RECENT)});
    form.StartGroup(Text(TEXT_SESSION));
    form.Add(Text(TEXT_NAME), NameField(ITEM_SESSION, _SessionBase.sessionName));
    form.Add(Text(TEXT_SESSIONS), {.type = GADGET_TYPE_DROP_BOX, .item_code = ITEM_RECENT_SESSIONS});
    form.EndGroup();
    form.StartGroup(Text(TEXT_USERS));
    form.Add(Text(TEXT_USER), NameField(ITEM_USER, _SessionBase.userName));
    form.Add(Text(TEXT_RECENT), {.type = GADGET_TYPE_DROP_BOX, .item_code = ITEM_RECENT_USERS});
    form.EndGroup();
    AddDialogButton(window, Text(TEXT_OPEN), {.item_code = ITEM_OPEN, .flags = GADGET_FLAGS_DISABLED});
    AddDialogButton(window, Text(TEXT_QUIT), {.item_code = ITEM_QUIT, .flags = GADGET_FLAGS_FROM_RIGHT});

    ShowNames(window, ITEM_RECENT_SESSIONS, _SessionBase.recentSessions);
    ShowNames(window, ITEM_RECENT_USERS, _SessionBase.users);
    ActivateStringGadget(window, FindGadgetByItemCode(window, ITEM_USER));
    return window;
}

t_Window* OpenLoginWindow(const char* session)
{
    T_SESSION_BASE& base = _SessionBase;
    ReadStartUser();
    if (session && *session)
        MakeSessionName(base.sessionName, sizeof(base.sessionName), session);
    t_Window* window = NewLoginWindow();
    AddSessionHandlers();
    if (base.autoLaunch && base.sessionName[0])
        SwitchSession(window, base.sessionName, false);
    return base.current ? nullptr : window;
}
