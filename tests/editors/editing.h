// A race with the editors, and a developer whom the test plays.
//
// With GALLERY=folder in the environment the screen is really drawn, and each Picture is written there.
#pragma once

#include <gtest/gtest.h>

#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "editors/track/track_editor.h"
#include "game/level/level_windows.h"
#include "intuition/intuition.h"
#include "intuition/session/screenshot.h"
#include "support/clashes.h"
#include "support/game_scope.h"
#include "vehicles/world_cars.h"

constexpr char ALONE[]                = "-TRACK 1 -MODE 2 -NUMAI 0";
constexpr char WITH_LAKE_AND_TUNNEL[] = "-TRACK 2 -MODE 2 -NUMAI 0";

// The surface editor also writes into the system's scripts.
class cEditedGame : public cGameInstallation
{
public:
    cEditedGame()
    {
        namespace fs = std::filesystem;
        // The installation's Resources folder is a link, and its target has to be read before the
        // link goes. A real folder then takes its place, with Scripts copied into it and the other
        // entries linked, so what an editor saves reaches the copy alone.
        const fs::path own = Path() + "/System/Resources", built = fs::read_symlink(own);
        fs::remove(own);
        fs::create_directory(own);
        fs::copy(built / "Scripts", own / "Scripts", fs::copy_options::recursive);
        for (const fs::directory_entry& folder : fs::directory_iterator(built))
            if (folder.path().filename() != "Scripts")
                fs::create_symlink(folder.path(), own / folder.path().filename());
    }
};

class cEditing : public cGameScope
{
public:
    explicit cEditing(const cEditedGame& installation, const char* options = ALONE)
        : cGameScope(installation, options, getenv("GALLERY") ? DisplayBackend::Card : DisplayBackend::Null, "1024x768x32", {},
                     RegisterApplications)
    {
        InitEditors();
    }

    static t_Window* Race() { return _GameBase.level.windows[0]; }
    static cCar*     Car() { return FirstCarOf(GameLink.raceWorld); }

    static void Send(t_Window* window, uint32_t item, uint32_t message, void* data = nullptr)
    {
        EnterDisplayPass();
        SendWindowMessage(window, item, message, data);
        LeaveDisplayPass();
    }

    static cEditor* Find(const char* title) { return ToolOf<cEditor>(FindWindowInList(&CurrentScreen()->windowHandler->windows, title)); }

    // As from the context menu. The editor is then the one that is worked on.
    cEditor* Open(T_IN_GAME_ITEM item, const char* title)
    {
        Send(Race(), item, ACT_LMOUSE_UP);
        Pass(3);
        // Null if no window of that title has come up after three passes. That is how a test sees
        // that an editor was refused, and the member is null then as well.
        return editor = Find(title);
    }

    void Close()
    {
        // The member is cleared before the message goes out, so nothing can reach the closed
        // editor through it. An editor has to be open here.
        Send(std::exchange(editor, nullptr)->Window(), 0, ACT_TERMINATE);
        Pass();
    }

    T_EDITOR_ROWS Rows() const
    {
        // Holds the race while the rows are read, which matters as soon as another thread steps
        // it.
        const cPhysicsHold hold;
        return editor->Rows();
    }

    int32_t Position(uint32_t item) const
    {
        // Rows() takes the hold a second time within this one, so holds have to nest.
        const cPhysicsHold hold;
        return FindRow(Rows(), item)->Position();
    }

    // A slider, drop box, check box or list; it doesn't let the race go on.
    void Put(uint32_t item, int32_t position) const
    {
        // The position is written straight into the gadget, and Press() then tells the editor
        // about it. A failed ASSERT leaves just this method, and the test goes on.
        t_gadget* gadget = editor->Control(item);
        ASSERT_NE(gadget, nullptr) << item;
        if (gadget->gadgetType == GADGET_TYPE_SCROLLBAR)
            ScrollBarOf(gadget)->position = position;
        else if (gadget->gadgetType == GADGET_TYPE_DROP_BOX)
            UpdateDropBox(gadget, position);
        else if (gadget->gadgetType == GADGET_TYPE_LIST_BOX)
            SetListBoxEntry(gadget, position);
        else
            gadget->value = position;
        Press(item);
    }

    void Press(uint32_t item) const
    {
        Send(editor->Window(), item, ACT_LMOUSE_UP, editor->Control(item));
        RefreshDisplay();
    }

    void ClickOn(uint32_t item) const
    {
        // The middle of the control on the screen: x 100 and width 40 give 120. Unlike Press(),
        // this goes through a click at that point.
        const T_RPOS area = editor->Control(item)->screen;
        Click(area.x + area.w / 2, area.y + area.h / 2);
    }

    static void Answer(uint32_t button)
    {
        ASSERT_NE(RequesterOf(IGetActiveWindow()), nullptr);
        Send(IGetActiveWindow(), button, ACT_LMOUSE_UP);
        RefreshDisplay();
    }

    static void Picture(const std::string& name)
    {
        const char* folder = getenv("GALLERY");
        if (!folder)
            return;
        // Without GALLERY nothing from here on runs, the check for clashes included.
        Pass(2);
        std::filesystem::create_directories(folder);
        ReportClashes(name);
        SaveScreenShot(ToEnginePath((std::string(folder) + "/" + name + ".png").c_str()).c_str(), 1024, 768);
    }

    // Null until Open() and again after Close(). Put(), Press(), Rows() and the like rely on it
    // being set.
    cEditor* editor = nullptr;

private:
    static void RegisterApplications()
    {
        RegisterApplication("HVN", OpenGameWindow, "AppQDLIcons");
        RegisterApplication("Ferwick", OpenTrackWalkerWindow, "AppWalkerIcons");
    }
};

constexpr uint32_t VEHICLE_OBJECT = 1, VEHICLE_PAGE = 2, VEHICLE_LOAD = 3, VEHICLE_SAVE = 4;

enum T_VEHICLE_PAGE_NUMBER : int32_t
{
    // These are the positions that go to VEHICLE_PAGE, from 0 for the motor to 11 for the radio,
    // so VEHICLE_PAGES comes to 12.
    ON_MOTOR, ON_JET, ON_TRANSMISSION, ON_CHASSIS, ON_STEERING, ON_AERODYNAMICS, ON_SUSPENSIONS, ON_TYRES, ON_SOUND, ON_AUTOPILOT,
    ON_FEEDBACK, ON_RADIO, VEHICLE_PAGES,
};
