// A window over the running race that shows rows. An editor says what its rows are now; all else happens here:
//
//     every display pass    Follow, then the rows are shown
//     a gadget's message    its row writes the value and runs its follow-ups, then its action
//
// Rows are made, read and written with the physics held. An editor closes before its level is freed.
#pragma once

#include "editors/controls/row_pane.h"
#include "exec/Platform/task.h"
#include "tools/frame/window_part.h"

struct T_TEXTURE_BANK;
struct T_XGAME_HANDLER;

// Nothing of the race moves while it lives.
class cPhysicsHold
{
public:
    cPhysicsHold();

private:
    cSemaphoreLock m_control, m_dynamics;
};

class cEditor : public cToolWindow, private cWindowPart
{
public:
    virtual T_EDITOR_ROWS Rows() = 0;

    t_gadget* Control(uint32_t item) const { return m_pane.Find(item); }

protected:
    // Null: the object is deleted. The mask is for further messages.
    t_Window* OpenDocked(t_Window* raceWindow, const char* title, uint32_t mask = 0);
    t_Window* OpenFloating(t_Window* parent, const char* title, T_RPOS userArea);      // it grows with the font

    virtual void Follow() {}                    // the race, before the rows are shown; it may close the window
    virtual void OnConfirmed(uint32_t item) {}
    virtual void OnCapturedMouse(const T_MOUSE_MSG& mouse) {}

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     OnClosed() override;

    T_XGAME_HANDLER* View() const;              // of the window that a docked editor belongs to
    T_TEXTURE_BANK*  m_icons = nullptr;         // of a docked editor's lists, set before it opens; null: the usual ones

    // A yes to its question goes to OnConfirmed.
    T_EDITOR_ROW AskingButton(uint32_t item, const char* label, const char* title, const char* question);

    static void Report(const char* title, const std::string& text);        // a failure, in a box that outlives the editor
    static void ReportSave(bool isSaved, const char* what);

    // All of the mouse goes to OnCapturedMouse, until it is given back or a menu or another window takes it.
    void TakeMouse(uint16_t pointerImage);
    void GiveMouseBack();
    bool HasMouse() const { return m_hasMouse; }

private:
    t_Window* Start();
    void      Refresh();

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    bool     OnKey(const T_KEY_MSG& key) override;
    void     OnLetGo() override { GiveMouseBack(); }

    cRowPane   m_pane{*this};
    t_Window*  m_raceWindow = nullptr;          // null for one that floats
    t_Handler* m_refresher = nullptr;
    bool       m_hasMouse = false;
};
