// The desktop of a session: task bar, menus and the session's own windows.
#include "exec/file/file.h"
#include "gallery.h"
#include "intuition/desk.h"
#include "intuition/session/session_file.h"

namespace
{
void ShowTaskBar()
{
    cDesk::StartNotes(60, 60);
    cDesk::StartNotes(200, 160);
    t_Window* last = cDesk::StartNotes(340, 260);
    SetWindowSubTitle(last, "C:\\Notes\\A long name of a file.txt");
    T_TASKBAR* bar = CurrentTaskBar();
    // Adds three views, of the types 0, 4 and 1, to the window that the bar keeps in its userData.
    for (const uint32_t type : {0u, 4u, 1u})
        SetTaskBarView(bar, AddTaskBarView(static_cast<t_Window*>(bar->userData)), type);
    ISetActiveWindow(last);
    cInterface::Pass(3);
}

void ShowStartMenu()
{
    ShowTaskBar();
    OpenStartMenu(CurrentTaskBar(), 500, 740);
    cInterface::MoveMouse(530, 690);
    // Sleeping after each pass lets real time go by while the mouse rests at 530, 690, for
    // whatever in the menu goes by the clock.
    for (int i = 0; i < 80; ++i, ESleep(10))
        cInterface::Pass();
}

void ShowViewsMenu()
{
    ShowTaskBar();
    // ShowTaskBar has added views by now, so the list has a first one. Press and release hit the
    // same point in it, which makes a right click.
    const T_RPOS area = FirstOf(CurrentTaskBar()->views)->area;
    cInterface::Mouse(ACT_RMOUSE_DOWN, area.x + 20, area.y + 4);
    cInterface::Mouse(ACT_RMOUSE_UP, area.x + 20, area.y + 4);
}

void ShowNewSession()
{
    OpenNewSessionWindow(nullptr, true);
}

void ShowLogin()
{
    CloseSession(true);
    OpenDesktop(nullptr);
    NewLoginWindow();
}

void ShowMissing()
{
    ShowLogin();
    SwitchSession(AnyWindow(), "Rally", false);
}

void ShowQuit()
{
    AskToQuit(CurrentScreen()->windowHandler->taskBar);
}

void ShowPassword()
{
    SetSessionPassword("secret");
    SaveResource(_SessionBase.current);
    SwitchSession(CurrentScreen()->windowHandler->taskBar, "Game", true);
}

void ShowCommandEditor()
{
    t_Window* notes = cDesk::StartNotes(60, 60);
    OpenApplicationCmdEditWindow(notes, cDesk::StateOf(notes));
    cInterface::Pass();
    // Control codes follow the alphabet, so 'S' - 'A' = 18 steps past Ctrl+A give Ctrl+S.
    cInterface::Key(KEY_CTRL_A + 'S' - 'A');
}

void ShowDamaged()
{
    CloseSession(false);
    t_Script* script = OpenScript(SessionFilePath("Game"));
    // The 16 bytes are 9 for the section name, 2 for the line end and 5 for "APPLI", so the file
    // stops within its second line, with no terminating zero.
    SaveFile(SessionFilePath("Game"), "[Desktop]\r\nAPPLI", 16);
    RemoveResource(script);
    OpenSessionOrLogin("Game");
}
}

// Each name serves twice: as the word that picks the page on the command line and as the name of
// its picture.
const T_GALLERY_PAGE DeskPages[] = {
    {"task_bar", ShowTaskBar}, {"start_menu", ShowStartMenu}, {"views_menu", ShowViewsMenu}, {"new_session", ShowNewSession},
    {"login", ShowLogin}, {"missing_session", ShowMissing}, {"quit", ShowQuit}, {"password", ShowPassword},
    {"customise_keyboard", ShowCommandEditor}, {"damaged_session", ShowDamaged}, {},
};
