// NoteBook: a text file in an editor.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/raster/colour.h"
#include "tools/frame/frame.h"

namespace
{
// The two save items follow ITEM_EXIT and so are 0x101 and 0x102. Commands, menu rows and the
// switch in OnItem share these numbers.
enum T_NOTEBOOK_ITEM : uint32_t { ITEM_TEXT = 1, ITEM_EXIT = 0x100, ITEM_SAVE, ITEM_SAVE_AS };

// The key of Save is counted on from KEY_CTRL_A: 'S' - 'A' is 18, so it stands 18 above it.
constexpr T_COMMAND_ROW COMMANDS[] = {{"Save", "Save the text", ITEM_SAVE, KEY_CTRL_A + 'S' - 'A'},
                                      {"Save as", "Save the text under a new name", ITEM_SAVE_AS},
                                      {"Exit", "Close this window", ITEM_EXIT}};
constexpr T_MENU_ROW    MENUS[]    = {{0, "File", 0xE000, 'F'}, {1, nullptr, ITEM_SAVE}, {1, nullptr, ITEM_SAVE_AS},
                                      {1}, {1, nullptr, ITEM_EXIT}};

constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";      // some editors begin a file with it

class cNoteBook : public cTool, public cDocument
{
public:
    cNoteBook() : cDocument(this, this, {.extension = "txt", .folder = MakeUserPath(_SessionBase.userName, "Desktop")}) {}

    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Note book", IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT))
            return nullptr;
        // The menu rows with a null text give only an item number, the same as in COMMANDS, so the
        // commands are registered first.
        RegisterCommands(State(), "File", COMMANDS);
        BuildMenus(Window(), MENUS, State());
        m_editor = Add(GADGET_TYPE_TEXT_EDITOR, "Text", ITEM_TEXT, TextArea(),
                       {.flags = GADGET_FLAGS_REPORT_DRAG, .action = ACT_LMOUSE_DOWN});
        TextEditorOf(m_editor)->flags |= EDITOR_LINE_BREAK;
        SetCurrentGadget(Window(), m_editor);
        // This comes before Read, so the document still has a name when there is no file or the
        // file is refused.
        SetUntitled("Notes");
        Read(FileToOpen(create));
        return Window();
    }

private:
    T_RPOS TextArea() const
    {
        // The lower bound of 1 keeps the size positive in a tiny window: a width of 3 less two
        // margins would be -1.
        constexpr int32_t MARGIN = 2;
        return Area(MARGIN, MARGIN, std::max(Window()->user.w - 2 * MARGIN, 1), std::max(Window()->user.h - 2 * MARGIN, 1));
    }

    std::string Text() const { return ReadEditorText(TextEditorOf(m_editor)->editor); }

    // Each refusal returns before a member or the editor is touched, so a failed read leaves the
    // former text, file and modified state as they were.
    void Read(const std::string& path)
    {
        if (path.empty())
            return;
        uint8_t* file = LoadFile(path.c_str());
        if (!file)
            return Tell("Note book", FillIn("'%s' can't be read.", path), BOX_ICON_ERROR);
        // The text is built with its length, not up to the first zero, so that the search below
        // can find a zero byte. LoadEditorText gets a plain C string, which would end there.
        std::string text(reinterpret_cast<const char*>(file), GetLoadFileSize());
        FreeMem(file);
        if (text.find('\0') != std::string::npos)
            return Tell("Note book", FillIn("'%s' holds no plain text.", path), BOX_ICON_ERROR);

        // Both flags describe the file as it was read, and Write follows them. The three bytes of
        // the mark are then skipped, so they don't show up as text.
        m_hasMark = text.starts_with(UTF8_MARK);
        m_hasCr   = text.find('\r') != std::string::npos;
        LoadEditorText(m_editor, text.c_str() + (m_hasMark ? UTF8_MARK.size() : 0));
        // Read back from the editor, not copied from the file, so that OnItem later compares two
        // texts that came out the same way.
        m_saved = Text();
        SetModified(false);
        SetFile(path);
    }

    // With the mark and the line ends that the file had.
    bool Write(const std::string& path) override
    {
        const std::string text = Text();
        std::string       file = m_hasMark ? std::string(UTF8_MARK) + text : text;
        // A file that had no '\r', or a new document, is written without any: "a\r\nb" goes out as
        // "a\nb". Only the copy is changed; the editor's own text goes to m_saved.
        if (!m_hasCr)
            std::erase(file, '\r');
        if (SaveFile(path.c_str(), file.data(), file.size()) != FILE_OK)
            return false;
        // Set only after the file is written, so a failed save leaves the old text to compare
        // with.
        m_saved = text;
        return true;
    }

    void OnRenamed() override
    {
        SetWindowSubTitle(Window(), NameOf(Path()).c_str());
        SetTitleBarHoverTitle(Window(), Path().c_str());
        ReopenWith(Path());
        NoteWindowListChanged();        // the task bar shows the name too
    }

    bool MayClose() override { return MayDiscard() && cTool::MayClose(); }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // The editor is null until Open has added it, and a resize before that has nothing to
        // place.
        if (message == ACT_WINDOW_RESIZE && m_editor)
            Place(m_editor, TextArea());
        else if (message == ACT_RECEIVE_OBJECT && item == DROPPED_COLOUR)
            Window()->background = GetConstantTRGBA(static_cast<const T_RGBA*>(data));
        else if (message == ACT_RECEIVE_OBJECT)
        {
            const std::string path = DroppedPath(item, data);
            // MayDiscard may ask the user, so IsOpen is tested after it: nothing is read into a
            // window that was closed meanwhile.
            if (MayDiscard() && IsOpen())
                Read(path);
        }
        else
            return cTool::OnMessage(item, message, data);
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        switch (item)
        {
        case ITEM_TEXT:    SetModified(Text() != m_saved); break;       // what is undone was never changed
        case ITEM_SAVE:    Save(); break;
        case ITEM_SAVE_AS: SaveAs(); break;
        case ITEM_EXIT:    AskToClose(); break;
        }
        return 1;
    }

    t_gadget*   m_editor = nullptr;
    // The editor's text at the last load or save; empty for a new document.
    std::string m_saved;
    bool        m_hasMark = false;
    bool        m_hasCr = false;
};
}

extern "C" t_Window* Dll_OpenNoteBookWindow(T_CREATE_APPLICATION* create)
{
    return (new cNoteBook)->Open(create);
}
