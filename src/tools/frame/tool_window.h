// A window with an object behind it. The object is made with new, and belongs to its window from OpenWindow on: however the
// window goes, OnClosed is called, and the object is deleted once the display pass is over. So a method may go on after
// something has closed its window, as long as it asks IsOpen before it touches gadgets.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "intuition/gadget/gadget.h"
#include "intuition/window/window.h"

struct T_FILE_REQUESTER_INIT;

constexpr uint32_t TOOL_WINDOW_FLAGS = WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE | WF_BORDER | WF_MAXIMISE | WF_MINIMISE
                                     | WF_IN_FRONT_MODIFY | WF_TASKBAR | WF_ALTF4;
constexpr uint32_t DOCUMENT_WINDOW_FLAGS = WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_CLIP_PARENT;

constexpr T_RPOS Area(int32_t x, int32_t y, int32_t w = 0, int32_t h = 0)
{
    return {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(w), static_cast<int16_t>(h)};
}

class cToolWindow
{
public:
    cToolWindow() = default;
    cToolWindow(const cToolWindow&) = delete;
    cToolWindow& operator=(const cToolWindow&) = delete;
    virtual ~cToolWindow();     // comes late: what others can see is given back in OnClosed

    static cToolWindow* Of(const t_Window* window);     // null for any other window, and for a closed one

    t_Window*          Window() const { return m_window; }
    bool               IsOpen() const { return IsWindowOpen(m_window); }
    const std::string& Title() const { return m_title; }
    void               SetTitle(const std::string& title);
    void               AskToClose();                    // as its close button does
    uint16_t           Number() const { return m_number; }      // in its tool's setup; 0: it isn't kept
    bool               IsSizedByFont() const { return m_isSizedByFont; }

    // --- Gadgets. A width or height of 0 is the type's own; for a button that takes GADGET_FLAGS_AUTOSIZE.
    t_gadget* Add(uint16_t type, const char* text, uint32_t item, const T_RPOS& area, T_GADGETOBJECTINIT init = {});
    t_Node*   AddEntry(t_gadget* listOrDropBox, const char* text, T_TEXTURE_BANK* icons = nullptr, uint16_t icon = 0);
    t_gadget* Gadget(uint32_t item) const;
    void      Place(t_gadget* gadget, const T_RPOS& area);      // counts from the next Rearrange
    void      Rearrange();
    void      SetUserSize(int32_t width, int32_t height);       // the window grows or shrinks around its user area

    // For gadgets at fixed places, which are made for the usual font. Called before OpenWindow, or before the first gadget of a
    // window that has a size of its own. From then on all places and sizes here count in pixels of that font: in a larger one
    // they grow as its texts do.
    void   GrowWithFont();
    T_RPOS Room() const;                    // the user area's size, counted so
    T_RPOS Grown(const T_RPOS& area) const; // in the screen's pixels

    // --- Questions. They block the window and return with the answer; all else goes on meanwhile, and may close it.
    uint32_t    Ask(const std::string& title, const std::string& text, uint32_t boxFlags);     // ACT_REQUESTER_OK, _ABORT (no) or _CANCEL
    std::string AskForFile(T_FILE_REQUESTER_INIT init);     // the full path; empty when cancelled. Owner and id are filled in
    std::string AskWithSelector(const std::function<t_Window*(uint32_t id)>& open);     // any that answers as a file selector
    bool        IsAsking() const { return m_asking; }

    void Tell(const std::string& title, const std::string& text, uint32_t icon);       // doesn't wait; BOX_ICON_

protected:
    // The message function and the mask's bits for closing and requesters are filled in. False: the object is deleted.
    bool OpenWindow(const std::string& title, T_WINDOWOBJINIT init);

    virtual uint32_t OnMessage(uint32_t item, uint32_t message, void* data);       // ACT_ messages of the mask
    virtual uint32_t OnItem(uint32_t item, uint32_t action, void* data);           // gadgets, menu items and commands
    virtual void     OnTerminate();     // asked to close: removes the window
    virtual void     OnClosed() {}      // children are gone, gadgets not yet
    virtual void     OnFontsChanged() {}
    virtual void     Draw() {}          // below the gadgets, clipped to the user area

    bool m_isSizedByFont = false;

private:
    friend class cTool;

    static uint32_t  Message(t_Window* window, uint32_t item, uint32_t message, void* data);
    static uintptr_t PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args);
    static void      DrawPart(t_Handler* part);

    void     NoteAnswer(uint32_t message, const void* data);
    uint32_t WaitForAnswer(t_Window* requester);
    void     CloseOlderBox(const std::string& title, uint32_t boxFlags) const;

    t_Window*   m_window = nullptr;
    uint16_t    m_number = 0;
    int32_t     m_textWidth = 100, m_textHeight = 100;      // percent of the usual font's
    std::string m_title;
    bool        m_asking = false;
    uint32_t    m_answer = 0;
    std::string m_chosenFile;
};

template <class T>
T* ToolOf(const t_Window* window)
{
    return dynamic_cast<T*>(cToolWindow::Of(window));
}

// Front to back.
template <class T>
std::vector<T*> ToolsIn(const t_List& windows)
{
    std::vector<T*> tools;
    for (const t_Window* window : NodesOf<t_Window>(windows))
        if (T* tool = ToolOf<T>(window))
            tools.push_back(tool);
    return tools;
}

const t_List& TopWindows();

// The running instance of a tool, in whichever form it was started; null without one.
template <class T>
T* FindRunning()
{
    const std::vector<T*> tools = ToolsIn<T>(TopWindows());
    return tools.empty() ? nullptr : tools.front();
}

template <class T>
T* ActivateRunning()
{
    T* tool = FindRunning<T>();
    if (tool)
        ISetActiveWindow(tool->Window());
    return tool;
}
