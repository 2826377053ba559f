// The palette tool: palettes as documents, and colours taken from pictures.
#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/palette/palette_document.h"
#include "tools/frame/file_menu.h"
#include "tools/frame/frame.h"

namespace
{
// ITEM_NEW to ITEM_EXPORT run from 257 to 264. OnItem also receives the SWATCH_ numbers of the
// current document's commands, so these must not overlap with them.
enum T_ITEM : uint32_t
{
    ITEM_RECENT = 2,
    ITEM_NEW = 257, ITEM_OPEN, ITEM_CLOSE, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT, ITEM_EXPORT,
    ITEM_ABOUT    = 0xB00,
    ITEM_KEYBOARD = 20483,
    MENU_FILE = 0xE000, MENU_TOOLS = 0xE002, MENU_HELP,
};

enum T_TEXT : uint32_t
{
    TEXT_CANCEL = 2, TEXT_UNTITLED = 7, TEXT_OPEN_TITLE, TEXT_OPEN, TEXT_ABOUT_TITLE, TEXT_ABOUT, TEXT_FAILURE,
    TEXT_FILE = 14, TEXT_NOT_OPENED, TEXT_NO_COLOURS, TEXT_HELP = 20, TEXT_ABOUT_ITEM,
};

// UpdateFileMenu, RunFileItem and RecentFileOf get the item numbers of this tool from here. New,
// Open and Export are not among them, so OnItem handles those itself.
constexpr T_FILE_ITEMS FILE_ITEMS = {MENU_FILE, ITEM_CLOSE, 0, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT, ITEM_RECENT};

const T_COMMAND_ROW FILE_COMMANDS[] = {
    {"New", "Create a new document", ITEM_NEW, KEY_CTRL_A + 'N' - 'A'},
    {"Open", "Open an existing document", ITEM_OPEN, KEY_CTRL_A + 'O' - 'A'},
    {"Close", "Close the active document", ITEM_CLOSE},
    {"Export", "Export the document as a text file", ITEM_EXPORT},
    {"Save", "Save the active document", ITEM_SAVE, KEY_CTRL_A + 'S' - 'A'},
    {"Save as", "Save the active document under a new name", ITEM_SAVE_AS},
    {"Save all", "Save all open documents", ITEM_SAVE_ALL},
    {"Exit", "Exit the program", ITEM_EXIT},
};
// These items have no case in OnItem; its default branch passes them on to the current document
// and so to its swatches.
const T_COMMAND_ROW CONTROL_COMMANDS[] = {
    {"Delete", "Delete current palette entry", SWATCH_DELETE, KEY_DELETE},
    {"Pick", "Pick colour", SWATCH_PICK, KEY_SPACE},
};
const T_COMMAND_ROW TOOL_COMMANDS[] = {{"Keyboard", "Customise keyboard", ITEM_KEYBOARD}};

// The stored record: 16 bytes that mean something only while the tool runs, its size, and the documents.
constexpr uint32_t RECORD_UNUSED = 16;
// The 16 bytes above and two 32-bit words, the size and the count of documents. The paths come
// after these.
constexpr uint32_t RECORD_SIZE   = 24;

// Empty when its pixels hold their colours themselves.
std::vector<uint32_t> PaletteOfPicture(const std::string& path)
{
    // Quiet, because a failure here isn't final: ColoursOfFile then tries the file as a texture.
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_QUIET);
    if (!bitmap)
        return {};
    std::vector<uint32_t> colours;
    // The 256 entries are copied out, since the bitmap that holds them is released below.
    if (bitmap->raster.mode == MODE_P_8)
        colours.assign(bitmap->raster.palette, bitmap->raster.palette + 256);
    RemoveResource(bitmap);

    // BMP files leave the alpha 0.
    for (uint32_t& colour : colours)
        colour |= ALPHA_OPAQUE;
    return colours;
}

// A texture in another mode adds nothing. Each one with a palette adds 256 entries, so a bank with
// three of them gives 768, repeats included.
void AppendColours(const T_TEXTURE& texture, std::vector<uint32_t>* colours)
{
    if (texture.mode == MODE_P_8)
        colours->insert(colours->end(), texture.palette, texture.palette + 256);
}

// Of a picture or texture with a palette, or of all such textures in a bank. Other pictures are reduced to 256 colours. None goes
// to the card, which would change their mode.
std::vector<uint32_t> ColoursOfFile(const std::string& path)
{
    if (std::vector<uint32_t> colours = PaletteOfPicture(path); !colours.empty())
        return colours;
    // Both settings have to stand before OpenResource loads the file, so that a picture without a
    // palette is reduced to one and AppendColours finds MODE_P_8.
    SetTextureConversionFormat(MODE_P_8);
    SetTextureConversionMipLevel(1);
    const bool  isBank   = ExtensionOf(path) == "bnk";
    T_RESOURCE* resource = OpenResource(isBank ? &_PicassoBase->textureBanks : &_PicassoBase->textures, path.c_str(),
                                        RES_FULL_PATH | RES_OWN_NAME);
    if (!resource)
        return {};
    std::vector<uint32_t> colours;
    if (isBank)
        for (const T_TEXTURE& texture : static_cast<T_TEXTURE_BANK*>(resource)->textures)
            AppendColours(texture, &colours);
    else
        AppendColours(*static_cast<T_TEXTURE*>(resource), &colours);
    // Released only now that the colours have been copied, as the palettes belong to the textures.
    RemoveResource(resource);
    return colours;
}

class cPaletteTool : public cTool
{
public:
    // The order matters: the commands are registered before the menus that refer to them by
    // number, and the stored documents are opened before the file that was asked for.
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Colour Palette", IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_FIRSTTIME_RUN))
            return nullptr;
        AddRecentFileType(State(), 1, 4);
        RegisterCommands(State(), "File", FILE_COMMANDS);
        RegisterCommands(State(), "Control", CONTROL_COMMANDS);
        RegisterCommands(State(), "Tools", TOOL_COMMANDS);
        AddMenus();

        cByteReader settings = OpenSetup("AppPalette");
        // Skips 16 + 4 bytes and lands on the count, which ReadCountedTexts needs to know how many
        // paths follow. WriteSettings must keep to the same layout.
        settings.Skip(RECORD_UNUSED + sizeof(uint32_t));
        const std::vector<std::string> documents = ReadCountedTexts(settings, settings.Read<uint32_t>());
        RestoreWindows();
        // A stored document whose file has gone is passed over without a message. The file asked
        // for below is not tested like this, so OpenDocument reports it if it can't be opened.
        for (const std::string& path : documents)
            if (FileExists(path.c_str()))
                OpenDocument(path);
        OpenDocument(FileToOpen(create));
        return Window();
    }

    // Takes a bare name as well as a path: "Sunset" becomes "Sunset.pal" in the palettes folder.
    // An empty name does nothing, so callers can pass on an empty answer without a test.
    void OpenDocument(const std::string& name)
    {
        if (name.empty())
            return;
        const std::string path = JoinPath(PalettesFolder(), ExtensionOf(name).empty() ? name + ".pal" : name);
        // A file that is already open has its document activated, which avoids two windows that
        // would save over each other.
        if (ActivateDocument(this, path))
            return;
        if (T_PALETTE* palette = OpenPalette(path.c_str()))
            cPaletteDocument::Open(this, palette, path);
        else
            Tell(m_texts[TEXT_FAILURE], m_texts.With(TEXT_NOT_OPENED, path), BOX_ICON_ERROR);
    }

private:
    void AddMenus()
    {
        // Built at run time, because some of the titles come from m_texts.
        const T_MENU_ROW menus[] = {
            {0, m_texts[TEXT_FILE], MENU_FILE, 'F'},
            {1, nullptr, ITEM_NEW}, {1, nullptr, ITEM_OPEN}, {1, nullptr, ITEM_CLOSE}, {1}, {1, nullptr, ITEM_EXPORT}, {1},
            {1, nullptr, ITEM_SAVE}, {1, nullptr, ITEM_SAVE_AS}, {1, nullptr, ITEM_SAVE_ALL}, {1}, {1, nullptr, ITEM_EXIT},
            {0, "Tools", MENU_TOOLS, 'T'},
            {1, nullptr, ITEM_KEYBOARD},
            {0, m_texts[TEXT_HELP], MENU_HELP, 'H'},
            {1, m_texts[TEXT_ABOUT_ITEM], ITEM_ABOUT, 'A'},
        };
        BuildMenus(Window(), menus, State());
    }

    void WriteSettings(cRecordWriter& record) override
    {
        const std::vector<std::string> paths = DocumentPaths(this);
        // The paths are gathered in a writer of their own, because the record gives its size
        // before them. Two paths that take 40 bytes give a size of 64, then the count 2, then the
        // 40 bytes.
        cRecordWriter                  list;
        for (const std::string& path : paths)
            list.Text(path);
        record.Zeros(RECORD_UNUSED);
        record.Write(RECORD_SIZE + list.Size());
        record.Write(uint32_t(paths.size()));
        record.Write(list.Data(), list.Size());
    }

    // The empty path makes it a document without a file, under the palette's name. Null when there
    // is no palette or no window.
    cPaletteDocument* NewDocument(const std::string& name)
    {
        T_PALETTE* palette = NewPalette(name.c_str());
        return palette ? cPaletteDocument::Open(this, palette, {}) : nullptr;
    }

    void AskAndOpen()
    {
        const std::string folder = PalettesFolder();
        MakeEntireDirectory(folder.c_str());
        OpenDocument(AskForFile({.title = m_texts[TEXT_OPEN_TITLE], .okText = m_texts[TEXT_OPEN], .cancelText = m_texts[TEXT_CANCEL],
                                 .folder = folder.c_str(), .defaultPattern = "*.pal"}));
    }

    // A palette file is opened as a document; a picture, texture or bank only lends its colours to
    // a new, untitled one. Any other file is ignored without a message.
    void Receive(const std::string& path)
    {
        const std::string extension = ExtensionOf(path);
        if (extension == "pal")
            return OpenDocument(path);
        if (extension != "bnk" && !GetResourceFormat(path.c_str(), RESOURCE_TEXTURE))
            return;
        const std::vector<uint32_t> colours = ColoursOfFile(path);
        // The document is made only once there are colours, so a file without any leaves no empty
        // window behind.
        if (colours.empty())
            Tell(m_texts[TEXT_FAILURE], m_texts.With(TEXT_NO_COLOURS, path), BOX_ICON_INFORMATION);
        else if (cPaletteDocument* document = NewDocument(NameOf(path)))
            document->Import(colours);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // There is no return here: the base class gets the message too.
        if (message == ACT_RECEIVE_OBJECT && item == DROPPED_FILE)
            Receive(DroppedPath(item, data));
        // The menu items are brought up to date when a menu is about to be seen, not whenever a
        // document opens or closes.
        if (message == ACT_MENU_OPEN || message == ACT_FIRSTTIME_RUN)
        {
            UpdateFileMenu(this, FILE_ITEMS);
            EnableMenuItem(Window(), ITEM_EXPORT, CurrentDocument(this) != nullptr);
        }
        return cTool::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override
    {
        cPaletteDocument* current = CurrentDocument<cPaletteDocument>(this);
        switch (item)
        {
        // The number is raised before use, so the first is 1. It isn't lowered when a document
        // closes, so names don't repeat while the tool runs.
        case ITEM_NEW:      NewDocument(Formatted("%s-%d", m_texts[TEXT_UNTITLED], ++m_untitled)); break;
        case ITEM_OPEN:     AskAndOpen(); break;
        case ITEM_RECENT:   OpenDocument(RecentFileOf(FILE_ITEMS, item, data)); break;
        case ITEM_KEYBOARD: OpenApplicationCmdEditWindow(Window(), State()); break;
        case ITEM_ABOUT:    TellAbout(this, m_texts[TEXT_ABOUT_TITLE], m_texts[TEXT_ABOUT]); break;
        case ITEM_EXPORT:
            if (current)
                current->Export();
            break;
        default:
            // The file items come first, then the current document. The result is 0 when neither
            // takes the item, or when no document is open.
            return RunFileItem(this, FILE_ITEMS, item) || (current && current->OnItem(item, action, data));
        }
        return 1;
    }

    cTexts  m_texts{"Palette"};
    int32_t m_untitled = 0;
};
}

extern "C" t_Window* Dll_OpenColourPaletteWindow(T_CREATE_APPLICATION* create)
{
    // One tool holds all the palettes: if it runs already, the file opens as a document in it, and
    // null is returned because no new tool window was made.
    cPaletteTool* running = ActivateRunning<cPaletteTool>();
    if (!running)
        return (new cPaletteTool)->Open(create);
    running->OpenDocument(FileToOpen(create));
    return nullptr;
}
