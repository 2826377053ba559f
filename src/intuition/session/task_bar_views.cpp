// The views of the task bar, and the setup in which a session keeps them.
#include <algorithm>
#include <vector>

#include "exec/exec.h"
#include "intuition/application/tool_setup.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"

// --- Views

T_TASKBAR_VIEW* AddTaskBarView(t_Window* taskBar)
{
    // The new view goes to the end of the list and has no type yet; SetTaskBarView gives it one.
    T_TASKBAR_VIEW* view = NewTailOf<T_TASKBAR_VIEW>(&TaskBarOf(taskBar)->views, "View");
    NoteWindowListChanged();
    return view;
}

void SetTaskBarView(T_TASKBAR* bar, T_TASKBAR_VIEW* view, uint32_t type)
{
    // A type is a position in viewTypes. With three types 0 to 2 are valid, and 3 leaves the view
    // as it was.
    if (type >= CountListEntries(&bar->viewTypes))
        return;
    const auto* viewType = static_cast<const T_TASKBAR_VIEW_TYPE*>(StepListEntries(&bar->viewTypes, type));
    view->draw           = viewType->draw;
    view->viewName       = viewType->name;
    view->viewType       = type;
}

void AddViewType(t_Window* taskBar, T_TASKBAR_DRAW draw, const char* name)
{
    T_TASKBAR*     bar  = TaskBarOf(taskBar);
    // Counted before the new type is appended, so the count is the position it will get: 0 for the
    // first, 1 for the second.
    const uint32_t type = CountListEntries(&bar->viewTypes);
    if (auto* viewType = NewTailOf<T_TASKBAR_VIEW_TYPE>(&bar->viewTypes, name))
        viewType->draw = draw;
    // A bar whose menus aren't built gets the type in its list but no entry to choose it by.
    if (taskBar->menu)
        AddViewTypeToMenu(bar, name, type);
}

// --- The setup's block: two words of an earlier time, its size, the number of views, both widths, then the views' types.

constexpr uint32_t HEAD_SIZE  = 20;
// StoreViews writes these bytes as 0 and RestoreViews skips them. With the size, the count and two
// widths of 2 bytes the head is 8 + 4 + 4 + 2 + 2 = 20 bytes.
constexpr uint32_t OLD_WORDS  = 8;
constexpr char     SETUP_NAME[] = "TaskBar";

void OpenTaskBarSetup()
{
    T_SESSION_BASE& base = _SessionBase;
    // The stored setup is preferred, and a new one is opened only if loading gives none. Both can
    // fail, and then taskBarSetup stays null.
    base.taskBarSetup    = LoadToolSetup(SETUP_NAME, 0);
    if (!base.taskBarSetup)
        base.taskBarSetup = OpenToolSetup(SETUP_NAME, 0, 0);
    if (base.taskBarSetup)
        AddToolSetupObject(base.taskBarSetup, CurrentScreen()->windowHandler->taskBar, SETUP_WINDOW, 0);
}

static void RestoreViews(T_TASKBAR* bar, const T_TOOL_SETUP* setup)
{
    cByteReader reader(setup->config, setup->configSize);
    // The size that follows the old words is skipped too; the reader goes by configSize.
    reader.Skip(OLD_WORDS + sizeof(uint32_t));
    const uint32_t count      = reader.Read<uint32_t>();
    const int16_t  quickWidth = reader.Read<int16_t>();
    const int16_t  viewsWidth = reader.Read<int16_t>();
    // Nothing in the bar has been changed up to here, so a block that is too short leaves the
    // defaults. The count is checked by division, which can't overflow: 12 bytes left allow three
    // views at most.
    if (!reader.Good() || count > reader.Left() / sizeof(uint32_t))
        return;

    // A width below 0 leaves the default. They are those of a horizontal bar, whatever this one is.
    t_Window*     window = static_cast<t_Window*>(bar->userData);
    // Half of the present screen is the limit, as the setup may come from a wider one.
    const int16_t widest = static_cast<int16_t>(ScreenMaxX / 2);
    if (quickWidth >= 0)
        bar->quickLaunchWidth = std::min(quickWidth, widest);
    if (viewsWidth >= 0)
        bar->viewsWidth = std::min(viewsWidth, widest);
    for (uint32_t i = 0; i < count; ++i)
    {
        const uint32_t type = reader.Read<uint32_t>();
        // Tested before the view is added: SetTaskBarView would refuse an unknown type too, but an
        // empty view would be left in the bar.
        if (type < CountListEntries(&bar->viewTypes))
            SetTaskBarView(bar, AddTaskBarView(window), type);
    }
}

// The bar itself stays where it was created, whatever the screen was like when the setup was stored.
static void RestoreMenus(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    // Commands for object 0 are dropped, except for detaching, which always goes through.
    if (command->command == SETUP_DETACH || command->object != 0)
        GenericToolSetupHandler(setup, command);
}

void RestoreTaskBar()
{
    T_TASKBAR* bar = CurrentTaskBar();
    if (!bar || !_SessionBase.taskBarSetup)
        return;
    SetActiveWindow1(static_cast<t_Window*>(bar->userData));
    ExecuteToolSetup(_SessionBase.taskBarSetup, RestoreMenus);
    // Appends to the views that are there already, so a second restore would add them again.
    RestoreViews(bar, _SessionBase.taskBarSetup);
}

static void StoreViews(const T_TASKBAR* bar, T_TOOL_SETUP* setup)
{
    const uint32_t       count = CountListEntries(&bar->views);
    // Three views make a block of 20 + 3 * 4 = 32 bytes. The order of the writes below has to
    // match the reads in RestoreViews.
    std::vector<uint8_t> block(HEAD_SIZE + count * sizeof(uint32_t));
    cByteWriter          writer(block.data(), block.size());
    writer.Write(uint64_t{0});
    writer.Write(static_cast<uint32_t>(block.size()));
    writer.Write(count);
    writer.Write(bar->quickLaunchWidth);
    writer.Write(bar->viewsWidth);
    for (const T_TASKBAR_VIEW* view : bar->views)
        writer.Write(view->viewType);
    WriteToolConfig(setup, block.data(), static_cast<uint32_t>(block.size()));
}

void SaveTaskBarSetup()
{
    const T_TASKBAR* bar = CurrentTaskBar();
    if (!bar || !_SessionBase.taskBarSetup)
        return;
    // The block must be in the setup before the resource is saved.
    StoreViews(bar, _SessionBase.taskBarSetup);
    SaveResource(_SessionBase.taskBarSetup);
}

void CloseTaskBar()
{
    // The bar first: its views draw from the buffers.
    if (T_TASKBAR* bar = CurrentTaskBar())
        RemoveWindow(static_cast<t_Window*>(bar->userData));
    FreeViewBuffers();
    if (_SessionBase.taskBarSetup)
        RemoveResource(_SessionBase.taskBarSetup);
    // RestoreTaskBar and SaveTaskBarSetup test this pointer and do nothing from now on.
    _SessionBase.taskBarSetup = nullptr;
}
