// The main window of a tool: one instance of an application, with what it keeps from one session to the next.
#pragma once

#include "exec/core/bytes.h"
#include "intuition/application/application.h"
#include "tools/frame/record.h"
#include "tools/frame/tool_window.h"

struct T_AS_COMMAND;

// The stored one of that name, else a new and empty one. Given back with RemoveResource.
T_TOOL_SETUP* LoadOrOpenToolSetup(const char* name);

// Of an open function's argument; empty without one.
std::string FileToOpen(const T_CREATE_APPLICATION* create);

class cTool : public cToolWindow
{
public:
    APPLICATION_STATE* State() const { return m_state; }

    void KeepPlaceOf(cToolWindow* subWindow, uint16_t number);      // from 1; it comes back through OpenSubWindow

protected:
    // At the argument's place, with its icon bank. False: the object is deleted.
    bool OpenTool(const T_CREATE_APPLICATION* create, const std::string& title, uint32_t mask, uint32_t flags = TOOL_WINDOW_FLAGS);
    bool OpenTool(const T_CREATE_APPLICATION* create, const std::string& title, T_WINDOWOBJINIT init);      // at a place of its own

    // Binds the window to the setup, and reads the stored settings: none at the first start, and any bytes in a damaged file.
    // Of several instances only the first has the setup.
    cByteReader   OpenSetup(const char* name);
    void          RestoreWindows();             // places, torn-off menus and sub-windows as they were stored
    T_TOOL_SETUP* Setup() const { return m_setup; }

    void ReopenWith(const std::string& file);   // what the session gives the open function when it starts the tool again

    virtual void WriteSettings(cRecordWriter&) {}
    virtual void OpenSubWindow(uint16_t) {}
    virtual bool MayClose();                    // asks the child windows when one of them is modified

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;      // keys run commands
    void     OnTerminate() override;
    void     OnClosed() override;               // an override calls it
    void     OnFontsChanged() override;         // kept windows whose size comes from the font open anew

private:
    bool SettleDocuments();     // asks about those with work in them
    void SaveSetup();
    void Reopen(cToolWindow* page);

    APPLICATION_STATE* m_state = nullptr;
    T_TOOL_SETUP*      m_setup = nullptr;
    std::string        m_reopenText;
    bool               m_closing = false;       // its documents are being asked
};
