// The main window of an editor whose documents are scripts with one section of named things: particle systems, lens
// flares. It has the File commands and keeps the open documents from one session to the next.
#pragma once

#include "tools/frame/document.h"
#include "tools/frame/menus.h"
#include "tools/frame/paths.h"

class cScriptDocument;

struct T_SCRIPT_EDITOR_KIND
{
    const char* title;
    const char* setup;          // name of its tool setup
    const char* section;        // of its scripts
    const char* folder;         // of its scripts, below "Resources"
    const char* openTitle;      // of the two file selectors
    const char* saveTitle;
    const char* questionTitle;
    const char* aboutTitle;
    const char* aboutText;
    uint16_t    version;        // of its stored record; 0: that has no such word
};

enum T_SCRIPT_EDITOR_ITEM : uint32_t
{
    SCRIPT_NEW = 1, SCRIPT_OPEN, SCRIPT_CLOSE, SCRIPT_SAVE, SCRIPT_SAVE_AS, SCRIPT_SAVE_ALL, SCRIPT_EXIT,
    SCRIPT_ABOUT = 22,
    SCRIPT_OWN_COMMANDS = 512,      // from here to the next: they go to the current document
    SCRIPT_KEYBOARD = 1024,
    SCRIPT_RECENT_FILE = 4098,
};

inline bool IsScript(const std::string& path) { return ExtensionOf(path) == "ini"; }

class cScriptEditor : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create);

    // An empty path makes a new one. Null, and the user is told, when the file is no such script.
    cScriptDocument* OpenDocument(const std::string& path);
    void             ShowRecentFiles();

    static constexpr uint8_t RECENT_SCRIPTS = 1;

    const T_SCRIPT_EDITOR_KIND& kind;
    std::string                 scriptsFolder;      // where the selectors begin, as the next one
    std::string                 texturesFolder;

protected:
    explicit cScriptEditor(const T_SCRIPT_EDITOR_KIND& editorKind);

    virtual cScriptDocument*            NewDocument() = 0;
    virtual std::span<const T_MENU_ROW> AddOwnCommands() = 0;       // registers them; the menus between "File" and "Tools"
    virtual void                        UpdateOwnMenus() = 0;

private:
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     WriteSettings(cRecordWriter& settings) override;

    void AddCommands();
    void UpdateMenus();
    void ChooseDocument();
    void SaveAll();
    bool ReadSettings(cByteReader settings);
    void ReopenDocument(cByteReader& settings);

    static constexpr uint16_t FIRST_DOCUMENT = 4096;        // number in the tool setup

    int32_t  m_untitled = 0;
    uint16_t m_nextNumber = FIRST_DOCUMENT;
};
