/*
 * Runs the main window of a script editor, with its commands, its documents and the record that
 * brings both folders and the open files back in the next session. Open makes the window, adds the
 * commands and then reads the record, which reopens documents one by one. Menu, recent files,
 * dropped files and the record all end in OpenDocument, which checks the file and gives each new
 * window its number. Commands that OnItem doesn't handle itself go to the current document.
 */
#include "tools/script_editor/script_editor.h"

#include <ranges>
#include <utility>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/file_menu.h"
#include "tools/frame/frame.h"
#include "tools/script_editor/script_document.h"

constexpr size_t FOLDER_FIELD = 256;        // bytes in the stored record

static std::string SystemFolder(const char* kind)
{
    return MakePath(TextOf(_ResourceBase.systemPath), "Resources", kind)->text;
}

// These folders hold until ReadSettings finds others in the record.
cScriptEditor::cScriptEditor(const T_SCRIPT_EDITOR_KIND& editorKind)
    : kind(editorKind), scriptsFolder(SystemFolder(kind.folder)), texturesFolder(SystemFolder("Textures"))
{
}

t_Window* cScriptEditor::Open(const T_CREATE_APPLICATION* create)
{
    constexpr uint32_t mask = IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_QUERY_OBJECT | IDCMP_FIRSTTIME_RUN;
    constexpr uint8_t  recentFiles = 4;

    if (!OpenTool(create, kind.title, mask))
        return nullptr;
    Window()->background = SchemeColour(COLOUR_MENU_TEXTAPPLICATIONBACK);
    AddRecentFileType(State(), RECENT_SCRIPTS, recentFiles);
    AddCommands();
    // Without a usable record the window gets a decent size instead. Reading also reopens the
    // documents, so the commands are in place before it.
    if (!ReadSettings(OpenSetup(kind.setup)))
        GrowToAtLeast(*this, 900, 680);
    // After ReadSettings, when the windows of the reopened documents exist.
    RestoreWindows();
    return Window();
}

// --- Commands

void cScriptEditor::AddCommands()
{
    // Counts on the codes of the Ctrl keys following the alphabet: N gives KEY_CTRL_A + 13.
    constexpr auto          ctrl = [](char letter) { return static_cast<uint16_t>(KEY_CTRL_A + letter - 'A'); };
    constexpr T_COMMAND_ROW fileCommands[] = {
        {"New", "Create a new document", SCRIPT_NEW, ctrl('N')},
        {"Open", "Open a document", SCRIPT_OPEN, ctrl('O')},
        {"Close", "Close the current document", SCRIPT_CLOSE},
        {"Save", "Save the current document", SCRIPT_SAVE, ctrl('S')},
        {"Save as", "Save the current document with a new name", SCRIPT_SAVE_AS},
        {"Save all", "Save all open documents", SCRIPT_SAVE_ALL}};
    constexpr T_COMMAND_ROW toolCommands[] = {{"Keyboard", "Redefine keyboard shortcuts", SCRIPT_KEYBOARD}};
    constexpr T_MENU_ROW    fileMenu[] = {
        {0, "File", 0, 'F'},
        {1, nullptr, SCRIPT_NEW}, {1, nullptr, SCRIPT_OPEN}, {1, nullptr, SCRIPT_CLOSE}, {1},
        {1, nullptr, SCRIPT_SAVE}, {1, nullptr, SCRIPT_SAVE_AS}, {1, nullptr, SCRIPT_SAVE_ALL}, {1},
        {1, "Exit", SCRIPT_EXIT, 'x'}};
    constexpr T_MENU_ROW lastMenus[] = {{0, "Tools", 0, 'T'}, {1, nullptr, SCRIPT_KEYBOARD},
                                        {0, "Help", 0, 'H'}, {1, "About", SCRIPT_ABOUT, 'A'}};

    RegisterCommands(State(), "File", fileCommands);
    // Registers the derived editor's commands and gives its menu rows, so it has to run before the
    // menus are built.
    const std::span<const T_MENU_ROW> ownMenus = AddOwnCommands();
    RegisterCommands(State(), "Tool", toolCommands);
    BuildMenus(Window(), fileMenu, State());
    BuildMenus(Window(), ownMenus, State());
    BuildMenus(Window(), lastMenus, State());
}

void cScriptEditor::ShowRecentFiles()
{
    // The File menu is known by its New item, not by its place in the bar.
    for (t_Menu* menu : Window()->menu->menus)
        if (FindMenuByItemCode(menu, SCRIPT_NEW))
            AddRecentFilesToMenu(menu, State(), RECENT_SCRIPTS, SCRIPT_RECENT_FILE);
}

void cScriptEditor::UpdateMenus()
{
    // The pointer to the current document serves as the flag: null disables these items.
    for (const uint32_t item : {SCRIPT_CLOSE, SCRIPT_SAVE, SCRIPT_SAVE_AS, SCRIPT_SAVE_ALL})
        EnableMenuItem(Window(), item, CurrentDocument(this));
    UpdateOwnMenus();
}

uint32_t cScriptEditor::OnMessage(uint32_t item, uint32_t message, void* data)
{
    switch (message)
    {
    case ACT_MENU_OPEN:     UpdateMenus(); return 1;
    case ACT_FIRSTTIME_RUN: ShowRecentFiles(); return 1;
    case ACT_QUERY_OBJECT:  return IsScript(DroppedPath(item, data));
    case ACT_RECEIVE_OBJECT:
        if (const std::string path = DroppedPath(item, data); !path.empty())
            OpenDocument(path);
        return 1;
    default:
        return cTool::OnMessage(item, message, data);
    }
}

uint32_t cScriptEditor::OnItem(uint32_t item, uint32_t, void* data)
{
    // These commands work without a document and return from here; what is left needs one.
    switch (item)
    {
    case SCRIPT_NEW:      OpenDocument(""); return 1;
    case SCRIPT_OPEN:     ChooseDocument(); return 1;
    case SCRIPT_SAVE_ALL: SaveAll(); return 1;
    case SCRIPT_EXIT:     AskToClose(); return 1;
    case SCRIPT_ABOUT:    TellAbout(this, kind.aboutTitle, kind.aboutText); return 1;
    case SCRIPT_KEYBOARD: OpenApplicationCmdEditWindow(Window(), State()); return 1;
    case SCRIPT_RECENT_FILE:
        if (const char* path = GetRecentFileOfItem(static_cast<const t_Menu*>(data)))
        {
            scriptsFolder = FolderOf(path);
            OpenDocument(path);
        }
        return 1;
    }

    cScriptDocument* document = CurrentDocument<cScriptDocument>(this);
    // A document that still waits for an answer takes no further command.
    if (!document || document->IsAsking())
        return 0;
    // A derived editor's commands have to lie from SCRIPT_OWN_COMMANDS to just below
    // SCRIPT_KEYBOARD, or they don't reach RunCommand.
    if (item == SCRIPT_CLOSE)
        document->AskToClose();
    else if (item == SCRIPT_SAVE)
        document->Save();
    else if (item == SCRIPT_SAVE_AS)
        document->SaveAs();
    else if (item >= SCRIPT_OWN_COMMANDS && item < SCRIPT_KEYBOARD)
        document->RunCommand(item);
    return 1;
}

// --- Documents

void cScriptEditor::ChooseDocument()
{
    const std::string folder = StartFolder(scriptsFolder, kind.folder);
    const std::string path = AskForFile({.title = kind.openTitle, .okText = "Open", .cancelText = "Cancel", .folder = folder.c_str(),
                                         .defaultPattern = "*.ini"});
    // With no file chosen, the remembered folder stays too.
    if (path.empty())
        return;
    scriptsFolder = FolderOf(path);
    OpenDocument(path);
}

void cScriptEditor::SaveAll()
{
    for (cDocumentWindow* document : DocumentsOf(this))
        if (document->IsOpen() && document->IsModified())
            document->Save();
}

static bool HasSection(const std::string& path, const char* section)
{
    t_Script* script = PlainFileExists(path.c_str()) ? OpenScript(path.c_str()) : nullptr;
    if (!script)
        return false;
    // Turned into a bool while the script is still held, as it is released on the next line.
    const bool isThere = FindMarker(script, section);
    RemoveResource(script);
    return isThere;
}

cScriptDocument* cScriptEditor::OpenDocument(const std::string& path)
{
    // A file that is open already is brought forward, not opened twice. An empty path skips this,
    // so New makes another document each time.
    if (cDocumentWindow* open = path.empty() ? nullptr : ActivateDocument(this, path))
        return static_cast<cScriptDocument*>(open);
    // Checked before NewDocument, so a wrong file leaves no window behind.
    if (!path.empty() && !HasSection(path, kind.section))
    {
        Tell(kind.title, Formatted("'%s' can't be read, or has no section [%s].", path.c_str(), kind.section), BOX_ICON_ERROR);
        return nullptr;
    }

    cScriptDocument* document = NewDocument();
    // The counter goes up for untitled documents alone. After a failure there is nothing to
    // delete, since Open has done that.
    if (!document->Open(path, path.empty() ? Formatted("New Document %d", ++m_untitled) : ""))
        return nullptr;
    // Taken after the window has opened, so a failed attempt uses up no number.
    document->number = m_nextNumber++;
    KeepPlaceOf(document, document->number);
    return document;
}

// --- The stored record

void cScriptEditor::WriteSettings(cRecordWriter& settings)
{
    // Collected apart, because their count and total size are written in front of them.
    cRecordWriter entries;
    uint32_t      count = 0;
    auto          documents = DocumentsOf<cScriptDocument>(this);
    // The record is reopened from front to back, so the first of DocumentsOf is stored last and
    // opened last.
    std::ranges::reverse(documents);
    for (const cScriptDocument* document : documents)
    {
        // An untitled document has no file to reopen.
        if (!document->HasFile())
            continue;
        WriteDocumentEntry(entries, document->Entry(), kind.version != 0);
        ++count;
    }

    if (kind.version)
        settings.Write(uint32_t{kind.version} << 16);
    settings.Zeros(4);
    settings.Field(scriptsFolder, FOLDER_FIELD);
    settings.Field(texturesFolder, FOLDER_FIELD);
    // The size of the whole record; 16 is this word and the three after it. With a version word, 4
    // + 4 + 256 + 256 = 520 bytes stand before it, which makes 536 and the entries.
    settings.Write(settings.Size() + 16 + entries.Size());
    settings.Write(m_untitled);
    settings.Write(count);
    settings.Write(uint32_t{m_nextNumber});
    settings.Write(entries.Data(), entries.Size());
}

bool cScriptEditor::ReadSettings(cByteReader settings)
{
    // A kind of version 0 has no such word, and nothing is read for it.
    if (kind.version && settings.Read<uint32_t>() != uint32_t{kind.version} << 16)
        return false;
    settings.Skip(4);
    const std::string scripts = ReadTextField(settings, FOLDER_FIELD), textures = ReadTextField(settings, FOLDER_FIELD);
    // Passes over the total size and the counter of untitled documents.
    settings.Skip(8);
    const uint32_t count = settings.Read<uint32_t>();
    // The next number isn't taken from here: ReopenDocument works it out from the entries.
    settings.Skip(4);
    // Tested before any member changes, so a record that is too short leaves the folders as they
    // were.
    if (!settings.Good())
        return false;

    scriptsFolder = scripts.empty() ? scriptsFolder : scripts;
    texturesFolder = textures.empty() ? texturesFolder : textures;
    // A damaged entry ends the loop, however high the stored count is.
    for (uint32_t i = 0; i < count && settings.Good(); ++i)
        ReopenDocument(settings);
    return true;
}

// Under its old number, by which the setup knows its place.
void cScriptEditor::ReopenDocument(cByteReader& settings)
{
    const T_DOCUMENT_ENTRY entry = ReadDocumentEntry(settings, kind.version != 0);
    if (!settings.Good() || entry.path.empty())
        return;

    // OpenDocument numbers a window from m_nextNumber, so the old number is put there for the
    // call. If 7 was next and the entry has 5, the window gets 5, the counter goes to 6, and the
    // larger of 7 and 6 is kept; an entry with 9 leaves 10. This takes FIRST_DOCUMENT to be no
    // higher than 5.
    const uint16_t next = std::exchange(m_nextNumber, std::max(entry.number, FIRST_DOCUMENT));
    if (cScriptDocument* document = OpenDocument(entry.path))
        document->Restore(entry);
    m_nextNumber = std::max(next, m_nextNumber);
}
