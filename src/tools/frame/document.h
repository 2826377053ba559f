// Work that is kept in a file: its path, the checked save, and the question before it is given up. No way through here loses
// a change without the user's word.
//
// A cDocumentWindow is one document in a child window of its tool. A tool whose main window is its document derives from
// cTool and cDocument, and answers MayClose with MayDiscard.
#pragma once

#include <algorithm>

#include "tools/frame/tool.h"

struct T_DOCUMENT_KIND
{
    std::string extension;          // without the point; added to a name that has none
    std::string folder;             // where "Save as" begins without a file; made then
    uint8_t     recentType = 0;     // T_RECENT_FILE_TYPE::fileType; 0: not remembered

    // Empty: the usual words.
    std::string questionTitle = {};
    std::string question = {};      // with one "%s" for the name
    std::string saveTitle = {};     // of the file selector
};

class cDocument
{
public:
    const std::string&         Path() const { return m_path; }      // full; empty without a file
    virtual const std::string& Name() const { return m_name; }      // as the user knows it: its file's, or one of its own
    bool                       HasFile() const { return !m_path.empty(); }
    bool                       IsFile(const std::string& path) const;
    bool                       IsModified() const;
    void                       SetModified(bool modified = true);
    bool                       IsOutdated() const;      // another program has changed its file since it was read or saved

    // All four return with the result, and have told the user of a failure. The window may be closed by then.
    virtual bool Save();                            // asks for a name without a file
    virtual bool SaveAs();                          // asks for a name, and before another file is replaced
    bool         SaveTo(const std::string& path);   // which becomes its file
    bool         MayDiscard();                      // asks when modified; a refusal also stops a closing session

protected:
    cDocument(cToolWindow* window, cTool* tool, T_DOCUMENT_KIND kind);
    ~cDocument() = default;

    void SetFile(const std::string& path);      // it was read from there: a recent file now
    void SetUntitled(const std::string& name);

    virtual bool        Write(const std::string& path) = 0;     // a failure leaves the old file as it was
    virtual std::string AskForPath();                           // empty when cancelled
    virtual void        OnRenamed() {}

    bool MayReplace(const std::string& path);       // asks when there is such a file

    T_DOCUMENT_KIND m_kind;

private:
    void TakeFromOthers(const std::string& path);       // they close, or become untitled with work in them

    cToolWindow* m_view;
    cTool*       m_tool;
    std::string  m_path;
    std::string  m_name;
    uint64_t     m_fileTime = 0;        // when it was changed last, as T_FILE_INFO has it
};

class cDocumentWindow : public cToolWindow, public cDocument
{
public:
    cTool*   Tool() const { return m_parent; }
    uint32_t Number() const { return m_number; }        // rises from one document that is opened to the next

protected:
    cDocumentWindow(cTool* tool, T_DOCUMENT_KIND kind);

    // After SetFile or SetUntitled. False: the object is deleted.
    bool OpenDocumentWindow(uint32_t mask, const T_RPOS& rect = {8, 8, 256, 256}, uint32_t flags = DOCUMENT_WINDOW_FLAGS);

    // An override passes on what it doesn't take: the active document names itself in the tool's title, and keys run commands.
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     OnTerminate() override;
    void     OnRenamed() override;

private:
    cTool*   m_parent;
    uint32_t m_number;
};

// --- The documents of a tool

// The current one first, which commands go to: minimised ones lie behind all others.
template <class T = cDocumentWindow>
std::vector<T*> DocumentsOf(const cTool* tool)
{
    std::vector<T*> documents = ToolsIn<T>(tool->Window()->children);
    const auto      isShown   = [](const T* document) { return !(document->Window()->state & WINDOW_HIDDEN); };
    std::stable_partition(documents.begin(), documents.end(), isShown);
    return documents;
}

template <class T = cDocumentWindow>
T* CurrentDocument(const cTool* tool)
{
    const std::vector<T*> documents = DocumentsOf<T>(tool);
    return documents.empty() ? nullptr : documents.front();
}

void                     NameCurrentDocument(const cTool* tool);        // in the tool's title
std::vector<std::string> DocumentPaths(const cTool* tool);      // to be stored; opened in this order they lie as they do now

// Null when that file isn't open, or no longer: one that is outdated has closed to be opened anew, unless there was work in it.
cDocumentWindow* ActivateDocument(const cTool* tool, const std::string& path);
