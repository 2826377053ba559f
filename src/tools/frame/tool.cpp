#include "tools/frame/tool.h"

#include <algorithm>

#include "exec/exec.h"
#include "intuition/application/tool_setup_file.h"
#include "intuition/intuition.h"
#include "intuition/window/stored_place.h"
#include "tools/frame/document.h"

constexpr uint16_t MAIN_WINDOW = 0;     // its number in a setup

T_TOOL_SETUP* LoadOrOpenToolSetup(const char* name)
{
    T_TOOL_SETUP* setup = LoadToolSetup(name, 0);
    return setup ? setup : OpenToolSetup(name, 0, 0);
}

std::string FileToOpen(const T_CREATE_APPLICATION* create)
{
    // A session gives an empty command line back as two quotes.
    return create->file && strcmp(create->file, "''") != 0 ? create->file : "";
}

// --- Opening

bool cTool::OpenTool(const T_CREATE_APPLICATION* create, const std::string& title, uint32_t mask, uint32_t flags)
{
    return OpenTool(create, title, T_WINDOWOBJINIT{.rect = {create->x, create->y, create->w, create->h}, .flags = flags, .mask = mask});
}

bool cTool::OpenTool(const T_CREATE_APPLICATION* create, const std::string& title, T_WINDOWOBJINIT init)
{
    m_state       = create->state;
    init.iconBank = create->iconBank;
    return OpenWindow(title, init);
}

cByteReader cTool::OpenSetup(const char* name)
{
    T_TOOL_SETUP* setup = LoadOrOpenToolSetup(name);
    if (!setup)
        return {nullptr, 0};
    const cByteReader settings(setup->config, setup->configSize);
    if (FindSetupWindow(setup, MAIN_WINDOW))
    {
        RemoveResource(setup);
        return settings;
    }
    m_setup = setup;
    AddToolSetupObject(m_setup, Window(), SETUP_WINDOW, MAIN_WINDOW);
    return settings;
}

void cTool::RestoreWindows()
{
    if (!m_setup)
        return;

    // A copy: a sub-window that opens may change the setup.
    for (const T_AS_COMMAND& command : std::vector(m_setup->commands, m_setup->commands + m_setup->commandCount))
    {
        t_Window* sized = command.command == SETUP_SIZE ? FindSetupWindow(m_setup, command.object) : nullptr;
        if (command.command == SETUP_OPEN)
        {
            if (command.type == SETUP_WINDOW && command.object != MAIN_WINDOW)
                OpenSubWindow(static_cast<uint16_t>(command.object));
        }
        else if (!sized || (sized->flags & WF_RESIZE))      // or else it has the size that today's font asks for
            GenericToolSetupHandler(m_setup, &command);
        if (sized)
            BringOntoScreen(sized);
    }
    if (CurrentDocument(this))      // they lie in their former order now
        NameCurrentDocument(this);
}

void cTool::KeepPlaceOf(cToolWindow* subWindow, uint16_t number)
{
    subWindow->m_number = number;
    if (m_setup)
        AddToolSetupObject(m_setup, subWindow->Window(), SETUP_WINDOW, number);
}

// At its place, and no smaller than the user has made it.
void cTool::Reopen(cToolWindow* page)
{
    const t_Window* old = page->Window();
    const T_RPOS    size = old->rect, place = old->flags & WF_CLIP_PARENT ? old->relative : size;
    const uint32_t  state = old->state;
    if (page->IsOpen())     // else one that it belongs to has taken it along
        page->AskToClose();
    OpenSubWindow(page->Number());
    t_Window* opened = IGetActiveWindow();
    if (!opened || opened->parent != Window())
        return;
    if ((opened->state ^ state) & WINDOW_MAXIMISED)
        MaxiFFWindow(opened, false);
    if (state & WINDOW_MAXIMISED)
        return;
    if (opened->flags & WF_RESIZE)
        SizeWindow(opened, std::max(opened->rect.w, size.w), std::max(opened->rect.h, size.h));
    IMoveWindow(opened, place.x, place.y, true);
    BringOntoScreen(opened);
}

void cTool::OnFontsChanged()
{
    t_Window*                 active = IGetActiveWindow();
    std::vector<cToolWindow*> pages  = ToolsIn<cToolWindow>(Window()->children);
    std::erase_if(pages, [](const cToolWindow* page) { return page->Number() == 0 || !page->IsSizedByFont(); });
    std::ranges::reverse(pages);        // the front one last
    for (cToolWindow* page : pages)
        Reopen(page);
    if (!pages.empty() && IsWindowOpen(active))
        ISetActiveWindow(active);
}

void cTool::ReopenWith(const std::string& file)
{
    m_reopenText = file;
    SetApplicationCommandLine(m_state, m_reopenText.c_str());
}

uint32_t cTool::OnMessage(uint32_t, uint32_t message, void* data)
{
    return message == ACT_KEY && ExecuteAppCommand(m_state, nullptr, static_cast<const T_KEY_MSG*>(data));
}

// --- Closing

void cTool::SaveSetup()
{
    if (!m_setup)
        return;
    cRecordWriter settings;
    WriteSettings(settings);
    if (settings.Size() > 0)
        WriteToolConfig(m_setup, settings.Data(), settings.Size());
    if (!SaveResource(m_setup) && !_ApplicationBase.locked)
        myprintf(1, "The settings of %s could not be saved", Title().c_str());
}

bool cTool::MayClose()
{
    return !FindModifiedWindow(Window()->children) || WaitForNDependantWindowLeft(Window(), UINT32_MAX);
}

// The documents stay open until the last answer: the setup then lists them by the files they were saved to. After a refusal the answered
// ones close.
bool cTool::SettleDocuments()
{
    std::vector<cDocumentWindow*> settled;
    for (cDocumentWindow* document : DocumentsOf(this))
    {
        if (!document->IsOpen() || !document->IsModified())
            continue;
        if (!document->MayDiscard())
        {
            for (cDocumentWindow* answered : settled)
                if (answered->IsOpen())
                    answered->AskToClose();
            return false;
        }
        document->SetModified(false);
        settled.push_back(document);
    }
    return true;
}

// The setup is saved while the documents and sub-windows are still open: it lists them.
void cTool::OnTerminate()
{
    if (m_closing)
    {
        RefuseClosingSession();
        return;
    }
    m_closing = true;
    TakeShownColours(Window());
    const bool isSettled = SettleDocuments();
    SaveSetup();
    if (isSettled && MayClose() && IsOpen())
        CloseSessionApplication(Window());
    m_closing = false;
}

void cTool::OnClosed()
{
    if (m_setup)
    {
        RemoveToolSetupObjectByObject(m_setup, Window());
        RemoveResource(m_setup);
    }
    m_setup = nullptr;
    if (APPLICATION_STATE* state = FindApplicationState(Window()))
        SetApplicationCommandLine(state, nullptr);
}
