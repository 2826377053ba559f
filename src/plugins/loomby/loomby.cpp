// The main window: its settings, opening pages, and dragging out a new one.
#include "plugins/loomby/loomby.h"

#include <algorithm>
#include <utility>

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "intuition/gadget/gadget_type.h"
#include "picasso/draw/draw.h"
#include "plugins/loomby/page.h"

// Runs the designer's main window, keeps its settings, and turns files, drops and drags into
// pages. Open reads the stored record, but the pages listed in it wait for the first-run message,
// which leads to ReopenPages. Paths from the file dialog, a drop or that list go through OpenPage,
// which reads the file and hands the result to cPage::Open. A drag in the user area ends in the
// same call with an empty path. WriteSettings and ReadSettings must keep the same field order. The
// entry point returns null if a running designer was activated instead.
extern "C" t_Window* Dll_OpenLoombyWindow(T_CREATE_APPLICATION* create)
{
    return ActivateRunning<cLoomby>() ? nullptr : (new cLoomby)->Open(create);
}

// The settings are read before the windows are restored, and the tool bar is made before
// ChooseTool, which presses one of its buttons.
t_Window* cLoomby::Open(const T_CREATE_APPLICATION* create)
{
    if (!OpenTool(create, "Loomby", IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_FIRSTTIME_RUN,
                  TOOL_WINDOW_FLAGS & ~uint32_t{WF_IN_FRONT_MODIFY}))
        return nullptr;
    AddRecentFileType(State(), 1, 6);
    AddMenus();
    AttachPart(Window(), "WinEditMain", 0);
    ReadSettings(OpenSetup("AppLoomby"));
    // The designer also works without its tool bar: ChooseTool and ToolBarPlace both check for
    // null.
    if ((m_toolBar = LoombyToolBar(this)))
        KeepPlaceOf(m_toolBar, 1);
    ChooseTool(TOOL_SELECTOR);
    RestoreWindows();
    return Window();
}

// Keeps the tool even if there is no bar. Button items follow the tool numbers, so tool 4 presses
// item 0xF004 and releases the others.
void cLoomby::ChooseTool(uint16_t tool)
{
    m_tool = tool;
    if (m_toolBar)
        for (t_gadget* button : m_toolBar->Window()->gadgets->gadgets)
            SetGadgetFlag(button, GADGET_FLAGS_PUSHED, button->itemCode == FIRST_TOOL_ITEM + tool);
}

// --- The stored record: 548 bytes, then the pages that are open

constexpr uint32_t PATH_SIZE   = 256;
// 4 unused bytes, two paths of 256, four numbers of 4 and two places of 8: 4 + 512 + 16 + 16 =
// 548.
constexpr uint32_t RECORD_SIZE = 548;

void cLoomby::ReadSettings(cByteReader record)
{
    // A missing or shorter record leaves the defaults of T_LOOMBY_CONFIG in place.
    if (record.Size() >= RECORD_SIZE)
    {
        record.Skip(4);
        config.lastFolder = ReadTextField(record, PATH_SIZE);
        snprintf(config.backupPath, sizeof(config.backupPath), "%s", ReadTextField(record, PATH_SIZE).c_str());
        // Passes over the record's total size, which WriteSettings puts here.
        record.Skip(4);
        config.flags = record.Read<uint32_t>();
        record.Skip(4);
        const uint32_t pages = record.Read<uint32_t>();
        // The reads in a braced list run from left to right, which keeps them in the stored order
        // x, y, w, h.
        for (T_RPOS* place : {&config.messagesPlace, &config.propertiesPlace})
            *place = {record.Read<int16_t>(), record.Read<int16_t>(), record.Read<int16_t>(), record.Read<int16_t>()};
        m_storedPages = ReadCountedTexts(record, pages);
    }
    if (config.lastFolder.empty())
        config.lastFolder = MakePathFromRoot("Projects\\LoombyFiles")->text;
}

void cLoomby::WriteSettings(cRecordWriter& record)
{
    // Before the first run the stored pages aren't open yet. Writing the open documents then would
    // lose the list.
    const std::vector<std::string> paths = m_storedPages.empty() ? DocumentPaths(this) : m_storedPages;
    // Built ahead of the record, because its size goes into the fixed part.
    cRecordWriter                  list;
    for (const std::string& path : paths)
        list.Text(path);
    record.Zeros(4);
    record.Field(config.lastFolder, PATH_SIZE);
    record.Field(config.backupPath, PATH_SIZE);
    // Total size, flags, an unused zero and the number of pages, as ReadSettings expects them.
    // Without pages the size is 548.
    for (const uint32_t value : {RECORD_SIZE + list.Size(), config.flags, 0u, uint32_t(paths.size())})
        record.Write(value);
    for (const T_RPOS& place : {config.messagesPlace, config.propertiesPlace})
        for (const int16_t value : {place.x, place.y, place.w, place.h})
            record.Write(value);
    record.Write(list.Data(), list.Size());
}

// --- Pages

void cLoomby::OpenPage(const std::string& path)
{
    constexpr int32_t STAGGER = 16;     // pixels

    // An empty path is ignored, so the callers can pass on what they got without a check.
    if (path.empty())
        return;
    config.lastFolder = FolderOf(path);
    if (ActivateDocument(this, path))
        return Tell("Loomby error", FillIn("File %s is already open.", path), BOX_ICON_ERROR);

    std::vector<uint8_t>       bytes;
    // Starts with the failure to read the file. PageReadText may replace it, and once the text is
    // read it is set ahead for the step that is left, opening the window.
    std::string                reason = "it can't be read";
    std::optional<T_PAGE_FILE> page;
    if (ReadWholeFile(path.c_str(), &bytes) && (page = PageReadText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, &reason)))
        reason = "its window is too small";
    // Each page starts further right and down than the last: with 3 child windows open, at 48, 48.
    const int32_t offset = STAGGER * Window()->childCount;
    if (!page || !cPage::Open(this, *page, path, offset, offset))
        Tell("Loomby error", FillIn("Could not open page in file %s", path) + " (" + reason + ")", BOX_ICON_ERROR);
}

void cLoomby::AskAndOpen()
{
    // Makes sure that the folder the dialog starts in exists.
    MakeEntireDirectory(config.lastFolder.c_str());
    OpenPage(AskForFile({.title = "Open Source file", .okText = "Open", .cancelText = "Cancel", .folder = config.lastFolder.c_str(),
                         .defaultPattern = "*.cpp"}));
}

void cLoomby::ReopenPages()
{
    // Emptying the member also tells WriteSettings to write the open documents from now on.
    const std::vector<std::string> paths = std::exchange(m_storedPages, {});
    if (paths.empty())
        return;
    // Asked before the progress bar and the pages open windows of their own.
    t_Window* active   = IGetActiveWindow();
    t_Window* progress = NewProgressBar("Opening documents", uint32_t(paths.size()));
    // Stops when the bar's update returns true or the main window has closed. IsOpen is asked
    // after the update, so that OpenPage doesn't run on a window closed meanwhile.
    for (uint32_t i = 0; i < paths.size() && !UpdateProgressBar(progress, i, paths[i].c_str()) && IsOpen(); ++i)
        OpenPage(paths[i]);
    KillProgressBar(progress);

    // A session that starts again leaves the tool in front that was used last.
    if (active != Window() && FindApplicationState(active))
        ISetActiveWindow(active);
}

uint32_t cLoomby::OnMessage(uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_FIRSTTIME_RUN)
        ReopenPages();
    else if (message == ACT_MENU_OPEN)
        UpdateMenus();
    else if (message == ACT_RECEIVE_OBJECT)
        OpenPage(DroppedPath(item, data));
    // The base class gets the message too, also when it was handled above.
    return cTool::OnMessage(item, message, data);
}

// --- A new page

void cRubberBand::Start(const t_Window* window, const T_MOUSE_MSG& mouse)
{
    m_isOn = true;
    // Kept relative to the user area, as Area computes the pointer's position: mouse 110 with the
    // user area at 10 gives 100.
    m_x    = mouse.x - window->user.x;
    m_y    = mouse.y - window->user.y;
    SetMouseLimits(&window->user);
}

void cRubberBand::End()
{
    // The exchange frees the pointer once for each Start, so OnLetGo may call this with no drag
    // going on.
    if (std::exchange(m_isOn, false))
        FreeMousePointer();
}

T_RPOS cRubberBand::Area(const t_Window* window) const
{
    const int32_t x = window->mouseX - window->user.x, y = window->mouseY - window->user.y;
    // Works for a drag in any direction: from 50 back to 30 gives x 30 and width 20. The :: is
    // needed because the member hides the free function of that name.
    return ::Area(std::min(x, m_x), std::min(y, m_y), std::abs(x - m_x), std::abs(y - m_y));
}

void cRubberBand::Draw(const t_Window* window, uint32_t phase) const
{
    const T_RPOS area = Area(window);
    if (m_isOn)
        DrawDottedBox(window->user.x + area.x, window->user.y + area.y, area.w, area.h, SchemeColour(COLOUR_SYSTEM_TEXT), phase);
}

void cLoomby::DrawPart()
{
    m_band.Draw(Window(), NextDashPhase(&m_dashPhase));
}

bool cLoomby::OnMouse(const T_MOUSE_MSG& mouse)
{
    if (mouse.action == ACT_LMOUSE_DOWN && PointBoxColl(&Window()->user, mouse.x, mouse.y))
    {
        m_band.Start(Window(), mouse);
        return true;
    }
    // A release without a drag that began here is left to others.
    if (mouse.action != ACT_LMOUSE_UP || !m_band.IsOn())
        return false;
    const T_RPOS area = m_band.Area(Window());
    m_band.End();
    const T_PAGE_WINDOW window = {.name = "New Window", .rect = Area(Window()->user.x + area.x, Window()->user.y + area.y, area.w, area.h),
                                  .flags = WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE | WF_BORDER, .mask = IDCMP_TERMINATE};
    // A plain click makes a rectangle smaller than cPage::Open accepts, so it opens nothing. The
    // empty path makes a page without a file.
    cPage::Open(this, {window}, {}, area.x, area.y);
    return true;
}
