/*
 * Ties an object to a window and turns the window's messages, drawing and end into calls of
 * virtual methods. OpenWindow sets Message as the message function, adds a handler to the window's
 * parts and stores the object in userData, where Of finds it again. When that handler is killed,
 * PartCommand calls OnClosed and has the object deleted later. Questions run a loop of their own
 * in WaitForAnswer: the requester's answer arrives through Message and NoteAnswer, which leave it
 * in m_answer and m_chosenFile for the waiting method.
 */
#include "tools/frame/tool_window.h"

#include <algorithm>

#include "exec/Platform/main_thread.h"
#include "intuition/intuition.h"
#include "intuition/session/close_request.h"
#include "intuition/window/stored_place.h"
#include "picasso/text/text.h"
#include "tools/frame/page.h"
#include "tools/frame/paths.h"

// The frame's own requesters: their answers never reach the tool.
constexpr uint32_t ITEM_QUESTION = 0xFFF0;
constexpr uint32_t ITEM_FILE     = 0xFFF1;
// Message tests the range from ITEM_QUESTION to this one, so the numbers have to stay together
// with this one last.
constexpr uint32_t ITEM_NOTICE   = 0xFFF2;

const t_List& TopWindows()
{
    return CurrentScreen()->windowHandler->windows;
}

// --- Life

cToolWindow::~cToolWindow() = default;

cToolWindow* cToolWindow::Of(const t_Window* window)
{
    // The message function tells whose window it is: only with this one does userData hold a
    // cToolWindow, so it is compared before the cast.
    return IsWindowOpen(window) && window->message == Message ? static_cast<cToolWindow*>(window->userData) : nullptr;
}

bool cToolWindow::OpenWindow(const std::string& title, T_WINDOWOBJINIT init)
{
    constexpr int16_t BEFORE_GADGETS = 1;

    m_title      = title;
    // Only the size grows with the font; the position is already in the screen's pixels.
    init.rect    = {init.rect.x, init.rect.y, Grown(init.rect).w, Grown(init.rect).h};
    init.message = Message;
    init.mask |= IDCMP_TERMINATE | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_ABORT;
    m_window = NewWindow(m_title.c_str(), init);
    if (m_window && NewHandler(&m_window->parts, PartCommand, DrawPart, "Tool", BEFORE_GADGETS, sizeof(t_Handler), m_window))
    {
        m_window->userData = this;
        NewGadgetHandler(m_window);
        // A window that has grown may reach past the screen's edge.
        if (m_textWidth > 100)
            BringOntoScreen(m_window);
        return true;
    }
    // Here no handler is in place that would delete the object, so it is done at once. The caller
    // must not touch the object after false.
    RemoveWindow(m_window);
    delete this;
    return false;
}

uintptr_t cToolWindow::PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS*)
{
    auto* tool = static_cast<cToolWindow*>(WindowOf(part)->userData);
    if (command == COMMAND_FONTS_CHANGED)
        tool->OnFontsChanged();
    if (command != HANDLER_KILL)
        return 0;
    tool->OnClosed();
    // One of the object's methods may still be running when its window goes, so the delete is put
    // off.
    CallLater([](void* object) { delete static_cast<cToolWindow*>(object); }, tool);
    return 0;
}

void cToolWindow::DrawPart(t_Handler* part)
{
    const t_Window* window = WindowOf(part);
    ClipWindow(window->user.x, window->user.y, window->user.x + window->user.w, window->user.y + window->user.h);
    static_cast<cToolWindow*>(window->userData)->Draw();
}

void cToolWindow::SetTitle(const std::string& title)
{
    if (title == m_title)
        return;
    m_title        = title;
    // The name points into m_title, whose buffer may have moved with the assignment.
    m_window->name = m_title.c_str();
    if (m_window->flags & WF_TASKBAR)
    {
        // Taken out and put in again, so that the task bar's entry gets the new name.
        RemoveTaskBarWindow(m_window);
        AddTaskBarWindow(m_window);
    }
    NoteWindowListChanged();
}

void cToolWindow::AskToClose()
{
    SendWindowMessage(m_window, 0, ACT_TERMINATE, nullptr);
}

// --- Messages

uint32_t cToolWindow::Message(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    cToolWindow* tool = Of(window);
    if (!tool)
        return 0;
    if (message < ACT_LOOSE_CONTEXT)
        return tool->OnItem(item, message, data);
    if (message >= ACT_REQUESTER_OK && message <= ACT_REQUESTER_TERMINATE && item >= ITEM_QUESTION && item <= ITEM_NOTICE)
    {
        // Nobody waits for a notice. Noting its answer would overwrite that of a question which is
        // open at the same time.
        if (item != ITEM_NOTICE)
            tool->NoteAnswer(message, item == ITEM_FILE ? data : nullptr);
        return 1;
    }
    // A request to close goes to OnTerminate instead. While a question is open it is refused,
    // unless the main loop has ended.
    if (message != ACT_TERMINATE)
        return tool->OnMessage(item, message, data);

    // A caller further up the stack that waits for an answer must get it first.
    if (tool->m_asking && MainLoop.running)
        RefuseClosingSession();
    else
        tool->OnTerminate();
    return 1;
}

uint32_t cToolWindow::OnMessage(uint32_t, uint32_t, void*)
{
    return 0;
}

uint32_t cToolWindow::OnItem(uint32_t, uint32_t, void*)
{
    return 0;
}

void cToolWindow::OnTerminate()
{
    RemoveWindow(m_window);
}

// --- Gadgets

void cToolWindow::GrowWithFont()
{
    constexpr int32_t usualLine = 13, gap = 7;      // the gap to the next line needn't grow

    m_isSizedByFont = true;
    m_textWidth     = WidthInFont(100);
    // The gap counts on both sides: a line of 26 gives 33 * 100 / 20 = 165 percent, not 200. A
    // font smaller than the usual one leaves the height at 100.
    m_textHeight    = std::max((LineHeight() + gap) * 100 / (usualLine + gap), 100);
}

T_RPOS cToolWindow::Grown(const T_RPOS& area) const
{
    // At 150 percent a width of 120 becomes 180. A 0 stays 0, and so keeps its meaning of the
    // gadget's own size.
    return Area(area.x * m_textWidth / 100, area.y * m_textHeight / 100, area.w * m_textWidth / 100, area.h * m_textHeight / 100);
}

T_RPOS cToolWindow::Room() const
{
    // The way back from Grown: 300 pixels at 150 percent are 200. Division rounds down, so what
    // fits in the result also fits in the window.
    return Area(0, 0, m_window->user.w * 100 / m_textWidth, m_window->user.h * 100 / m_textHeight);
}

t_gadget* cToolWindow::Add(uint16_t type, const char* text, uint32_t item, const T_RPOS& area, T_GADGETOBJECTINIT init)
{
    const T_RPOS grown = Grown(area);
    // These fields of init are overwritten whatever the caller put there; the rest is passed on as
    // it came.
    init.type        = type;
    init.item_code   = item;
    init.x           = grown.x;
    init.y           = grown.y;
    init.base_width  = grown.w;
    init.base_height = grown.h;
    if (type == GADGET_TYPE_SLIDER)
    {
        // The knob's size is given in pixels of the usual font too, so it has to grow with the
        // slider.
        const T_RPOS knob = Grown(Area(0, 0, init.mark_width, init.mark_height));
        init.mark_width   = knob.w;
        init.mark_height  = knob.h;
    }
    return NewGadget(m_window->gadgets, text, init);
}

t_Node* cToolWindow::AddEntry(t_gadget* box, const char* text, T_TEXTURE_BANK* icons, uint16_t icon)
{
    // Any type but a list box is taken for a drop box, so the gadget must be one of the two.
    t_List* entries = box->gadgetType == GADGET_TYPE_LIST_BOX ? static_cast<t_List*>(&ListBoxOf(box)->entries) : &DropBoxOf(box)->entries;
    return NewListEntry(m_window->gadgets, text, {.type = box->gadgetType, .icon = icon, .icon_bank = icons, .entry_list = entries});
}

t_gadget* cToolWindow::Gadget(uint32_t item) const
{
    return FindGadgetByItemCode(m_window, item);
}

void cToolWindow::Place(t_gadget* gadget, const T_RPOS& area)
{
    const T_RPOS grown = Grown(area);
    gadget->base.x     = grown.x;
    gadget->base.y     = grown.y;
    // Here 0 keeps the gadget's present size.
    ResizeGadget(gadget, grown.w > 0 ? grown.w : gadget->base.w, grown.h > 0 ? grown.h : gadget->base.h);
}

void cToolWindow::Rearrange()
{
    ReconstructGadgets(m_window->gadgets);
    RebuildScreenLayout();
}

void cToolWindow::SetUserSize(int32_t width, int32_t height)
{
    const T_RPOS& rect  = m_window->rect;
    const T_RPOS  grown = Grown(Area(0, 0, width, height));
    // What the frame takes is the difference between rect and user area. With 310 and 300, a
    // wanted width of 400 makes a window of 410.
    const T_RPOS  sized = Area(rect.x, rect.y, grown.w + rect.w - m_window->user.w, grown.h + rect.h - m_window->user.h);
    ResizeWindow(m_window, &sized);
}

// --- Questions

void cToolWindow::NoteAnswer(uint32_t message, const void* data)
{
    // Other ways of closing the box leave the cancel that WaitForAnswer has set beforehand.
    if (message != ACT_REQUESTER_OK && message != ACT_REQUESTER_ABORT)
        return;
    m_answer = message;
    // The data is null for a plain question. A full path typed as the file name replaces the
    // selector's folder, by JoinPath.
    if (const auto* selector = static_cast<const T_FILE_SELECTOR*>(data); selector && *selector->fileName)
        m_chosenFile = JoinPath(selector->folder, selector->fileName);
}

uint32_t cToolWindow::WaitForAnswer(t_Window* requester)
{
    // Set before the loop, so a requester that goes without an answer counts as cancelled.
    m_answer = ACT_REQUESTER_CANCEL;
    m_asking = true;
    while (MainLoop.running && IsWindowOpen(requester))
    {
        // When a close request is waiting, the requester is asked to go, so that this loop can end
        // and the callers return.
        if (IsCloseWaiting())
            SendWindowMessage(requester, 0, ACT_TERMINATE, nullptr);
        RefreshWhileWaiting();
    }
    m_asking = false;
    // If the owner itself was closed meanwhile, even a yes becomes a cancel: there is no window
    // left to act for.
    return IsOpen() ? m_answer : ACT_REQUESTER_CANCEL;
}

// One box of a title can be open. An older one, which nobody has to answer any more, would hide the news.
void cToolWindow::CloseOlderBox(const std::string& title, uint32_t boxFlags) const
{
    const char* name  = title.c_str();
    t_Window*   older = boxFlags & BOX_FREESTANDING ? IFindWindow(name) : FindWindowInList(&m_window->children, name);
    // Another window may bear the same title, so only one with a requester behind it is closed.
    if (older && RequesterOf(older))
        CloseRequesterWindow(older);
}

uint32_t cToolWindow::Ask(const std::string& title, const std::string& text, uint32_t boxFlags)
{
    // There is one m_answer for each object, so a second question is cancelled at once instead of
    // nesting.
    if (m_asking)
        return ACT_REQUESTER_CANCEL;
    CloseOlderBox(title, boxFlags);
    return WaitForAnswer(NewMsgBox(m_window, title.c_str(), text.c_str(), boxFlags | BOX_MODAL | BOX_WIDE, ITEM_QUESTION));
}

std::string cToolWindow::AskForFile(T_FILE_REQUESTER_INIT init)
{
    init.owner = m_window;
    init.options |= REQUESTER_MODAL;
    return AskWithSelector([&](uint32_t id) { init.id = id; return NewFileSelector(&init); });
}

std::string cToolWindow::AskWithSelector(const std::function<t_Window*(uint32_t id)>& open)
{
    if (m_asking)
        return {};
    // Otherwise an OK without a file name would return the file of an earlier question.
    m_chosenFile.clear();
    return WaitForAnswer(open(ITEM_FILE)) == ACT_REQUESTER_OK ? m_chosenFile : std::string();
}

void cToolWindow::Tell(const std::string& title, const std::string& text, uint32_t icon)
{
    CloseOlderBox(title, icon);
    // Without BOX_MODAL and without a wait; ITEM_NOTICE lets Message swallow the answer.
    NewMsgBox(m_window, title.c_str(), text.c_str(), BOX_OK | BOX_WIDE | icon, ITEM_NOTICE);
}
