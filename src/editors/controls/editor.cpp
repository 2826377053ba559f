/*
 * Opens an editor docked beside a race or floating, and keeps it going from a display handler. A
 * pass lets the editor follow the race, makes its rows and gives them to the pane. A gadget's
 * message makes the rows again, has the pane write the value, and lets the physics go before the
 * row's own action runs. Opening ends in Start, which registers the handler with a bare pointer to
 * the editor, so OnClosed has to release it.
 */
#include "editors/controls/editor.h"

#include "dynamics/world.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/replay/replay_controls.h"
#include "intuition/dialog/message_box.h"
#include "intuition/dialog/requester.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/dock.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "tools/controls/controls.h"
#include "tools/frame/page.h"
#include "tools/frame/texts.h"

// Members are built in the order of their declaration: control is locked before dynamics, and they
// are let go in reverse. Code that takes both must keep this order, or two threads may wait for
// each other.
cPhysicsHold::cPhysicsHold() : m_control(&_ExecBase.control), m_dynamics(&DynamicsWorld->lock) {}

// --- Life

t_Window* cEditor::OpenDocked(t_Window* raceWindow, const char* title, uint32_t mask)
{
    constexpr int32_t usualWidth = 340;
    if (FindDockedWindow(raceWindow, title))
    {
        // One docked window per title. The object frees itself, so it must come from new, and
        // nobody may touch it after the null.
        delete this;
        return nullptr;
    }
    m_raceWindow = raceWindow;
    if (!OpenWindow(title, {.rect = Area(0, 0, PaneWidth(raceWindow, usualWidth), raceWindow->user.h), .flags = WF_CHILD | WF_CLIP_PARENT,
                            .mask = mask, .icon = -1, .iconBank = m_icons, .parent = raceWindow}))
        return nullptr;
    if (DockWindow(Window(), DOCK_LEFT, WF_BORDER | WF_TITLE | WF_CLOSE))
        Window()->parent->name = title;
    return Start();
}

// Leaves m_raceWindow null: View must not be called then, and Escape toggles the pause instead of
// going to a race window.
t_Window* cEditor::OpenFloating(t_Window* parent, const char* title, T_RPOS userArea)
{
    constexpr uint32_t flags = WF_CHILD | WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_IN_FRONT | WF_IN_FRONT_MODIFY | WF_TASKBAR;
    AdjustSizeFromFont(&userArea.w, &userArea.h, _IntBase.prefs.gadgetFont);
    if (!OpenWindow(title, {.rect = userArea, .flags = flags, .iconBank = _GameBase.system.window->iconBank, .parent = parent}))
        return nullptr;
    RecalcUserSize(Window());
    SetUserSize(userArea.w, userArea.h);
    GrowToAtLeast(*this, 0, 0);     // onto the screen
    return Start();
}

// Gadgets are made and removed before any window is drawn.
t_Window* cEditor::Start()
{
    constexpr int16_t beforeGadgets = 2;
    AttachPart(Window(), "Editor", beforeGadgets);
    const auto refresh = [](t_Handler* handler) { static_cast<cEditor*>(handler->userData)->Refresh(); };
    // The captureless lambda passes as a plain function, and the editor travels in userData.
    m_refresher = NewHandler(_IntBase.displayHandlers, nullptr, refresh, "Editor", DISPLAY_EDITORS, sizeof(t_Handler), this);
    Refresh();
    return Window();
}

// Another editor shows the pointer again in its next pass. A question that nobody would hear the answer to goes, too.
void cEditor::OnClosed()
{
    if (t_Window* question = FindBlockingRequester(Window()))
        CloseRequesterWindow(question);
    if (m_refresher)
        ReleaseHandler(std::exchange(m_refresher, nullptr));
    GiveMouseBack();
    if (HasGameFlag(GAME_RACE_RUNS) && Game_IsRaceInFront())
        HideGamePointer();
}

T_XGAME_HANDLER* cEditor::View() const
{
    return static_cast<T_XGAME_HANDLER*>(m_raceWindow->userData);
}

// --- Rows

void cEditor::Refresh()
{
    Follow();
    // Follow may have closed the window, and all below needs it. Follow itself runs without the
    // physics held.
    if (!IsOpen())
        return;
    if (m_raceWindow && IGetActiveWindow() == Window()->parent && !GetMouseButtons() && !Window()->parent->held)
        ISetActiveWindow(Window());     // the dock's frame would swallow the race's keys
    UnHideMouse();
    const cPhysicsHold hold;
    m_pane.Show(Rows());
}

uint32_t cEditor::OnItem(uint32_t item, uint32_t action, void*)
{
    // A copy, since the rows die with the block below. The hold ends there too, so the action may
    // take its time or open a box.
    T_ROW_ACTION then;
    {
        const cPhysicsHold  hold;
        const T_EDITOR_ROWS rows = Rows();
        const T_EDITOR_ROW* row  = FindRow(rows, item);
        if (!row || !row->isEnabled)
            return 0;
        m_pane.Take(*row, item);
        then = row->action;
    }
    // The value was taken whatever the action was. A slider thus writes all through a drag, while
    // the row's action waits for the release.
    if (then && action == ACT_LMOUSE_UP)
        then();
    return 1;
}

uint32_t cEditor::OnMessage(uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_REQUESTER_OK)
        OnConfirmed(item);
    if (message == ACT_CAPTURED_MOUSE)
        OnCapturedMouse(*static_cast<const T_MOUSE_MSG*>(data));
    return 1;
}

// --- Keys: they either type or drive

// Else steering would also move the slider that was touched last.
bool cEditor::OnKey(const T_KEY_MSG& key)
{
    T_KEY_MSG passed = key;
    if (m_pane.IsTyping())
    {
        if (key.key != KEY_ESCAPE)
            return false;
        // Escape drops the typed text and then goes on below like any other Escape.
        m_pane.DropTyped();
    }
    if (m_hasMouse && key.key == KEY_ESCAPE)
        GiveMouseBack();
    else if (m_raceWindow)
        SendWindowMessage(m_raceWindow, CommandOf(key), ACT_KEY, &passed);
    else if (key.key == KEY_ESCAPE)
        Game_SetPause(PAUSE_TOGGLE);
    return true;
}

// --- The mouse

void cEditor::TakeMouse(uint16_t pointerImage)
{
    CaptureMouse(Window());
    SetMouseImage(pointerImage);
    LockMouseImage();
    m_hasMouse = true;
}

void cEditor::GiveMouseBack()
{
    // The flag is cleared first, so a second call, or one that comes back through OnLetGo, does
    // nothing, and the image is unlocked once per lock.
    if (!std::exchange(m_hasMouse, false))
        return;
    ReleaseMouse(Window());
    UnLockMouseImage();
}

// --- Boxes

T_EDITOR_ROW cEditor::AskingButton(uint32_t item, const char* label, const char* title, const char* question)
{
    // As a child of a docked editor it would lie below another editor's floating window.
    constexpr uint32_t flags = BOX_YES_NO | BOX_ICON_QUESTION | BOX_MODAL | BOX_WIDE | BOX_FREESTANDING;
    // The lambda keeps the pointers to title and question, not their text, so these must outlive
    // the row. The box carries the button's item, by which OnConfirmed knows the question.
    return ButtonRow(item, label, [=, this] { NewMsgBox(Window(), title, question, flags, item); });
}

void cEditor::ReportSave(bool isSaved, const char* what)
{
    if (!isSaved)
        Report("Not saved", Formatted("Could not save %s.", what));
}

void cEditor::Report(const char* title, const std::string& text)
{
    // The text goes in as an argument, so a percent sign in it is printed and not read as a
    // format.
    myprintf(0, "%s", text.c_str());
    if (IsWindowOpen(_GameBase.system.window))
        NewMsgBox(_GameBase.system.window, title, text.c_str(), BOX_OK | BOX_ICON_ERROR | BOX_WIDE, 0);
}
