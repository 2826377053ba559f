#include "tools/frame/document.h"

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "tools/frame/paths.h"
#include "tools/frame/texts.h"

namespace
{
enum T_DOCUMENT_TEXT : uint32_t
{
    TEXT_SAVE_CHANGES, TEXT_SAVE_AS, TEXT_SAVE, TEXT_CANCEL, TEXT_REPLACE, TEXT_NOT_SAVED, TEXT_FAILURE, TEXT_OUTDATED,
};

std::string Words(uint32_t number, const std::string& ofTheTool = {})
{
    return ofTheTool.empty() ? cTexts("Tools", "Document")[number] : ofTheTool;
}
}

// --- What it is

cDocument::cDocument(cToolWindow* window, cTool* tool, T_DOCUMENT_KIND kind) : m_kind(std::move(kind)), m_view(window), m_tool(tool)
{
}

bool cDocument::IsFile(const std::string& path) const
{
    return HasFile() && IsSameFile(m_path.c_str(), path.c_str());
}

bool cDocument::IsModified() const
{
    return (m_view->Window()->state & WINDOW_MODIFIED) != 0;
}

void cDocument::SetModified(bool modified)
{
    uint32_t& state = m_view->Window()->state;
    state           = modified ? state | WINDOW_MODIFIED : state & ~uint32_t{WINDOW_MODIFIED};
}

static uint64_t FileTime(const std::string& path)
{
    T_FILE_INFO info;
    return GetFileInfo(path.c_str(), &info) ? info.modified : 0;
}

bool cDocument::IsOutdated() const
{
    const uint64_t now = HasFile() ? FileTime(m_path) : 0;
    return now != 0 && now != m_fileTime;
}

void cDocument::SetFile(const std::string& path)
{
    m_path     = FullPath(path);
    m_name     = BareNameOf(m_path);
    m_fileTime = FileTime(m_path);
    AddRecentFile(m_tool->State(), m_path.c_str(), m_kind.recentType);
    OnRenamed();
}

void cDocument::SetUntitled(const std::string& name)
{
    m_path.clear();
    m_name = name;
    OnRenamed();
}

// --- Saving

bool cDocument::SaveTo(const std::string& path)
{
    TakeShownColours(m_view->Window());
    if (!MayWriteFile(path.c_str()) || !Write(path))
    {
        m_view->Tell(Words(TEXT_FAILURE), FillIn(Words(TEXT_NOT_SAVED), path), BOX_ICON_ERROR);
        return false;
    }
    SetModified(false);
    SetFile(path);
    TakeFromOthers(path);
    return true;
}

// What another program has written since is newer than an unchanged document.
bool cDocument::Save()
{
    if (!HasFile())
        return SaveAs();
    if (IsOutdated() && !IsModified())
        return true;
    return (!IsOutdated() || MayReplace(m_path)) && SaveTo(std::string(m_path));
}

std::string cDocument::AskForPath()
{
    const std::string suffix  = '.' + m_kind.extension;
    const std::string pattern = '*' + suffix;
    const std::string folder  = HasFile() ? FolderOf(m_path) : m_kind.folder;
    const std::string name    = HasFile() ? NameOf(m_path) : Name() + suffix;
    const std::string title = Words(TEXT_SAVE_AS, m_kind.saveTitle), save = Words(TEXT_SAVE), cancel = Words(TEXT_CANCEL);
    if (!folder.empty())
        MakeEntireDirectory(folder.c_str());
    const std::string path = m_view->AskForFile({.title = title.c_str(), .okText = save.c_str(), .cancelText = cancel.c_str(),
                                                 .folder = folder.empty() ? nullptr : folder.c_str(), .fileName = name.c_str(),
                                                 .defaultPattern = pattern.c_str()});
    return path.empty() ? path : WithExtension(path, m_kind.extension);
}

bool cDocument::MayReplace(const std::string& path)
{
    if (!PlainFileExists(path.c_str()))
        return true;
    const uint32_t question = IsFile(path) && IsOutdated() ? TEXT_OUTDATED : TEXT_REPLACE;
    constexpr uint32_t noFirst = BOX_YES_NO | BOX_ICON_QUESTION | BOX_DEFAULT_1;
    return m_view->Ask(Words(TEXT_SAVE_AS), FillIn(Words(question), NameOf(path)), noFirst) == ACT_REQUESTER_OK;
}

bool cDocument::SaveAs()
{
    const std::string path = AskForPath();
    return !path.empty() && ((IsFile(path) && !IsOutdated()) || MayReplace(path)) && SaveTo(path);
}

// Another document of this file would write over it with the next "Save all". So it closes, or goes on without a file if it holds unsaved
// work.
void cDocument::TakeFromOthers(const std::string& path)
{
    for (cDocumentWindow* other : DocumentsOf(m_tool))
    {
        if (other == this || !other->IsFile(path))
            continue;
        if (!HasUnsavedWork(other->Window()))
            other->AskToClose();
        if (!other->IsOpen())
            continue;
        other->SetUntitled(std::string(other->Name()));
        other->SetModified();
    }
}

bool cDocument::MayDiscard()
{
    TakeShownColours(m_view->Window());
    if (!IsModified())
        return true;
    const std::string title  = m_kind.questionTitle.empty() ? m_tool->Title() : m_kind.questionTitle;
    const uint32_t    answer = m_view->Ask(title, FillIn(Words(TEXT_SAVE_CHANGES, m_kind.question), Name()),
                                           BOX_YES_NO_CANCEL | BOX_ICON_QUESTION);
    if (answer == ACT_REQUESTER_ABORT || (answer == ACT_REQUESTER_OK && Save()))
        return true;
    RefuseClosingSession();
    return false;
}

// --- In a window of its own

static uint32_t s_lastNumber = 0;

cDocumentWindow::cDocumentWindow(cTool* tool, T_DOCUMENT_KIND kind)
    : cDocument(this, tool, std::move(kind)), m_parent(tool), m_number(++s_lastNumber)
{
}

void NameCurrentDocument(const cTool* tool)
{
    const cDocumentWindow* current = CurrentDocument(tool);
    SetWindowSubTitle(tool->Window(), current ? current->Name().c_str() : "");
}

bool cDocumentWindow::OpenDocumentWindow(uint32_t mask, const T_RPOS& rect, uint32_t flags)
{
    t_Window* parent = m_parent->Window();
    mask |= IDCMP_GAIN_CONTEXT | IDCMP_LOOSE_CONTEXT | IDCMP_KEY;
    if (!OpenWindow(Name(), {.rect = rect, .flags = flags, .mask = mask, .iconBank = parent->iconBank, .parent = parent}))
        return false;
    WindowToFront(Window());
    NameCurrentDocument(m_parent);
    return true;
}

uint32_t cDocumentWindow::OnMessage(uint32_t, uint32_t message, void* data)
{
    if (message == ACT_GAIN_CONTEXT)
        SetWindowSubTitle(m_parent->Window(), Name().c_str());
    if (message == ACT_LOOSE_CONTEXT && Window()->state & WINDOW_HIDDEN)        // maybe to a window that is no document
        NameCurrentDocument(m_parent);
    if (message != ACT_KEY || ExecuteAppCommand(m_parent->State(), Window(), static_cast<const T_KEY_MSG*>(data)))
        return message == ACT_KEY;
    t_Window* tool = m_parent->Window();
    return tool->menu && SendHandlerCommand(tool->menu, COMMAND_KEY, data);      // its menus open by key from here too
}

// A tool that is closed already has asked before.
void cDocumentWindow::OnTerminate()
{
    if (m_parent->IsOpen() && !MayDiscard())
        return;
    RemoveWindow(Window());
    if (m_parent->IsOpen())
        NameCurrentDocument(m_parent);
}

void cDocumentWindow::OnRenamed()
{
    if (!IsOpen())
        return;
    SetTitle(Name());
    NameCurrentDocument(m_parent);
}

// --- The documents of a tool

cDocumentWindow* ActivateDocument(const cTool* tool, const std::string& path)
{
    for (cDocumentWindow* document : DocumentsOf(tool))
        if (document->IsFile(path))
        {
            if (document->IsOutdated() && !document->IsModified())
                document->AskToClose();
            if (!document->IsOpen())
                return nullptr;
            ISetActiveWindow(document->Window());
            return document;
        }
    return nullptr;
}

std::vector<std::string> DocumentPaths(const cTool* tool)
{
    std::vector<std::string> paths;
    for (const cDocumentWindow* document : DocumentsOf(tool))
        if (document->HasFile())
            paths.insert(paths.begin(), document->Path());
    return paths;
}
