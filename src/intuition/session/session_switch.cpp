// Going from one session to another: the questions before, and what must not happen in between.
#include <algorithm>
#include <cstdio>
#include <string>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session_file.h"
#include "intuition/session/session_internal.h"
#include "intuition/window/window.h"

namespace
{
// The item codes with which the answers come.
enum T_SESSION_QUESTION : uint32_t
{
    QUESTION_CREATE   = 0x5E00,     // not 0, which every plain message has
    QUESTION_PASSWORD = 0x5E01,
    QUESTION_QUIT     = 0x5E02,
    // For boxes that only tell something: AnswerSessionQuestion does nothing with it.
    NO_QUESTION       = 0x5E03,
};

// Numbers in _SessionBase.texts. 0 and 1 of the same table are taken by the report of a damaged
// session.
enum T_COMMON_TEXT : uint32_t
{
    TEXT_MISSING  = 3,
    TITLE_MISSING = 4,
};

enum T_PASSWORD_TEXT : uint32_t
{
    TITLE_PASSWORD = 0,
    TEXT_PASSWORD  = 1,
    TITLE_WRONG    = 2,
    TEXT_WRONG     = 3,
};

// Numbers in _SessionBase.quitTexts, where 2 and 3 belong to the question about unsaved work.
enum T_QUIT_TEXT : uint32_t
{
    TITLE_QUIT = 0,
    TEXT_QUIT  = 1,
};

// Where the user wants to go, while questions are open.
struct T_SWITCH
{
    char name[SESSION_NAME_SIZE];
    // 32 characters of up to four bytes and the final zero: 129 bytes.
    char password[4 * PASSWORD_CHARACTERS + 1];
    bool save;
};
// There is one for all questions, so a later request takes the place of an earlier one that still
// waits for its password.
T_SWITCH s_switch;
}

t_Window* AnyWindow()
{
    // The active window may have closed in the meantime. The fallback is the first window of the
    // screen, and the result is null when there is no handler.
    if (IsWindowOpen(_IntBase.activeWindow))
        return _IntBase.activeWindow;
    const T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    return handler ? FirstOf(handler->windows) : nullptr;
}

// --- Opening

static bool OpenNamedSession(const char* name)
{
    return OpenResource(&_SessionBase.sessions, name, 0) != nullptr;
}

static void OpenLogin()
{
    OpenDesktop(nullptr);
    NewLoginWindow();
}

void OpenSessionOrLogin(const char* name)
{
    // A failure matters only when no session is current; otherwise there is still something to
    // work in.
    if (OpenNamedSession(name) || _SessionBase.current)
        return;
    // The login comes first, so that AnyWindow finds an owner for the question.
    OpenLogin();
    OfferNewSession(AnyWindow(), name);
}

// The name is a copy: it often comes from a menu or a window that closes now.
static void Switch(std::string name, bool save)
{
    // False means that the user stays where he is: a window refused, he cancelled after a failed
    // save, or a session is just opening or closing.
    if (CloseSession(save))
        OpenSessionOrLogin(name.c_str());
}

void ReloadCurrentSession()
{
    // Keeps two reloads from running into each other; each return gives the lock back.
    const cSemaphoreLock lock(&_SessionBase.reload);
    if (!_SessionBase.currentName)
        return;
    // A copy, because currentName goes away with the session that is closed next.
    const std::string name = _SessionBase.currentName;
    if (!CloseSession(true))
        return;
    // Counted only when the old session has really closed. The log shows the number in brackets.
    ++_SessionBase.openCounter;
    OpenSessionOrLogin(name.c_str());
}

void EndSession()
{
    // Made before closing, which sets currentName to null.
    MakeSessionName(_SessionBase.sessionName, sizeof(_SessionBase.sessionName), _SessionBase.currentName);
    if (CloseSession(true))
        OpenLogin();
}

static void LeaveOutApplications(const std::vector<std::string>& names)
{
    // The flag is set both ways, so nothing remains of what the session before left out.
    for (T_APPLICATION* application : _ApplicationBase.applications)
        application->leftOut = std::find(names.begin(), names.end(), application->name) != names.end();
}

void CreateSession(const T_NEW_SESSION& wanted)
{
    // Copied before closing, as the way back if the new session can't be saved.
    const std::string previous = _SessionBase.current ? _SessionBase.currentName : "";
    if (_SessionBase.locked || !CloseSession(wanted.save))
        return;
    // The old session must be closed by now. Saving writes what is in the shared bases, so look,
    // password and applications are set up for the new session first, and would otherwise end up
    // in the old one.
    T_RESOURCE* session = CreateResource(&_SessionBase.sessions, wanted.name.c_str(), nullptr, 0);
    ResetLook();
    SetSessionPassword(wanted.password.c_str());
    LeaveOutApplications(wanted.leftOut);
    const bool saved = session && SaveResource(session);
    // Created only to write the file. It goes before the opening, which builds the session anew
    // from that file.
    if (session)
        RemoveResource(session);
    // Without an earlier session nothing is opened here: CloseSession then closed no windows, so
    // those from before are still there.
    if (saved)
        OpenSessionOrLogin(wanted.name.c_str());
    else if (!previous.empty())
        OpenSessionOrLogin(previous.c_str());
}

// --- Questions

void OfferNewSession(t_Window* owner, const char* name)
{
    const std::string text = FormatText(CheckedFormat(SessionText(&_SessionBase.texts, TEXT_MISSING), "%s"), name);
    // Kept beyond this call, because the answer brings only an item code and not the name. A name
    // that is too long is cut.
    snprintf(_SessionBase.newSessionName, sizeof(_SessionBase.newSessionName), "%s", name);
    myprintf(1, "There is no session %s", name);
    NewMsgBox(owner, SessionText(&_SessionBase.texts, TITLE_MISSING), text.c_str(),
              BOX_OK_CANCEL | BOX_ICON_QUESTION | BOX_MODAL | BOX_WIDE, QUESTION_CREATE);
}

static void AskPassword(t_Window* owner)
{
    const T_MTEXT*            texts = &_SessionBase.passwordTexts;
    const T_MESSAGE_BOX_FIELD field = {s_switch.password, PASSWORD_CHARACTERS, sizeof(s_switch.password)};
    // The box works on this buffer, so what was typed for an earlier question must go first.
    s_switch.password[0]            = 0;
    NewMsgBoxEx(owner, SessionText(texts, TITLE_PASSWORD), SessionText(texts, TEXT_PASSWORD),
                BOX_ONE_FIELD | BOX_ICON_QUESTION | BOX_MODAL | BOX_WIDE, QUESTION_PASSWORD, &field, nullptr, nullptr);
}

void SwitchSession(t_Window* owner, const char* name, bool save)
{
    if (!SessionExists(name))
    {
        OfferNewSession(owner, name);
        return;
    }
    // Without a password there is nothing to wait for. Otherwise name and choice are put into
    // s_switch, and TakePassword goes on when the answer comes.
    if (!ReadSessionPassword(name).Asks())
    {
        Switch(name, save);
        return;
    }
    snprintf(s_switch.name, sizeof(s_switch.name), "%s", name);
    s_switch.save = save;
    AskPassword(owner);
}

static void TakePassword(t_Window* owner)
{
    const T_MTEXT* texts   = &_SessionBase.passwordTexts;
    // The password is read from the file again, as only the name was kept. The typed text is wiped
    // right after the comparison, whether it matched or not.
    const bool     matches = MatchesPassword(ReadSessionPassword(s_switch.name), s_switch.password);
    FillMem(s_switch.password, sizeof(s_switch.password), 0);
    if (matches)
        Switch(s_switch.name, s_switch.save);
    else
        NewMsgBox(owner, SessionText(texts, TITLE_WRONG), SessionText(texts, TEXT_WRONG), BOX_OK | BOX_ICON_WARNING | BOX_MODAL,
                  NO_QUESTION);
}

void AskToQuit(t_Window* owner)
{
    const T_MTEXT* texts = &_SessionBase.quitTexts;
    NewMsgBox(owner, SessionText(texts, TITLE_QUIT), SessionText(texts, TEXT_QUIT), BOX_OK_CANCEL | BOX_ICON_QUESTION | BOX_MODAL,
              QUESTION_QUIT);
}

uint32_t AnswerSessionQuestion(t_Window* owner, uint32_t item, uint32_t message)
{
    // Any other answer changes nothing and leaves the message to others; 1 means that it was dealt
    // with here.
    if (message != ACT_REQUESTER_OK)
        return 0;
    switch (item)
    {
    case QUESTION_CREATE:
        OpenNewSessionWindow(owner, _SessionBase.current != nullptr);
        return 1;
    case QUESTION_PASSWORD:
        TakePassword(owner);
        return 1;
    case QUESTION_QUIT:
        // When a window refuses, the program goes on, but the question still counts as answered.
        // Without a current session CloseSession returns true at once.
        if (CloseSession(true))
            RequestQuit();
        return 1;
    default:
        return 0;
    }
}
