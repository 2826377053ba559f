// Pixolt's small windows: the list of documents, the choice of the application, and the settings of a new bank.
#include <algorithm>

#include "host/files/files.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/pixolt/document.h"
#include "tools/frame/page.h"

namespace
{
// Common base of the dialogs: they open as children of the tool's window, close by Escape and
// reach settings and texts through m_tool.
class cPixoltDialog : public cToolWindow
{
public:
    explicit cPixoltDialog(cPixolt* tool) : m_tool(tool) {}

protected:
    // On false there is no window, and the callers return before adding gadgets. The position is
    // an offset from the inner area of the tool's window.
    bool OpenDialog(const char* title, int32_t width, int32_t height)
    {
        t_Window* parent = m_tool->Window();
        GrowWithFont();
        return OpenWindow(title, {.rect = Area(parent->user.x + 40, parent->user.y + 20, width, height),
                                  .flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_IN_FRONT | WF_ALTF4,
                                  .mask = IDCMP_KEY | IDCMP_REQUESTER_PREVIEW, .iconBank = parent->iconBank, .parent = parent});
    }

    // A class that overrides this must pass its messages on, as cNewBank does, or Escape stops
    // working.
    uint32_t OnMessage(uint32_t item, uint32_t message, void*) override { return CloseByEscape(this, item, message); }

    cPixolt* m_tool;
};

// Allows one dialog of each class at a time: an open one is found among the children of the tool's
// window and activated. T needs a constructor from cPixolt* and an Open without arguments.
template <class T>
void OpenOnce(cPixolt* tool)
{
    const std::vector<T*> open = ToolsIn<T>(tool->Window()->children);
    if (open.empty())
        (new T(tool))->Open();
    else
        ISetActiveWindow(open.front()->Window());
}

// Lists the open documents and activates, raises or closes the selected ones. Rows and documents
// are matched by position alone, so Draw must keep the list in the order of Documents().
class cWindowList : public cPixoltDialog
{
public:
    using cPixoltDialog::cPixoltDialog;

    void Open()
    {
        constexpr int32_t BUTTON_WIDTH = 80, TOP = 22;

        if (!OpenDialog("Windows", 435, 300))
            return;
        const T_RPOS room = Room();
        Add(GADGET_TYPE_TEXT, m_tool->texts[TEXT_DOCUMENTS], 0, Area(4, 4));
        int32_t y = TOP;
        // The three buttons go down the right side at y = 22, 46 and 70.
        for (const auto& [text, item] : {std::pair{TEXT_ACTIVATE, TO_FRONT}, {TEXT_OK, DONE}, {TEXT_CLOSE, CLOSE_CHOSEN}})
        {
            Add(GADGET_TYPE_BUTTON, m_tool->texts[text], item, Area(4, y, BUTTON_WIDTH, 20), {.flags = GADGET_FLAGS_FROM_RIGHT});
            y += 24;
        }
        // The 12 is three gaps of 4: left of the list, between list and buttons, and right of the
        // buttons.
        m_list = Add(GADGET_TYPE_LIST_BOX, "Doc List box", LIST, Area(4, TOP, room.w - BUTTON_WIDTH - 12, room.h - TOP - 4));
        SetListBoxFlags(ListBoxOf(m_list), LIST_MULTIPLE);
        // Fills the list for the first time, so m_list must be set by now.
        Draw();
    }

private:
    enum : uint32_t { LIST = 1, TO_FRONT, DONE, CLOSE_CHOSEN };

    // Documents come, go and are renamed while the list is open.
    void Draw() override
    {
        std::vector<std::string> names;
        for (const cPixoltDocument* document : m_tool->Documents())
            names.push_back(document->HasFile() ? document->Path() : document->Name());
        // Rebuilding on every draw would throw away the user's selection, which is kept in the
        // entries. The list is left alone until a name, the number or the order changes.
        if (names == m_names)
            return;
        m_names = names;
        EmptyListBox(m_list);
        for (const std::string& name : names)
            AddEntry(m_list, name.c_str());
    }

    std::vector<cPixoltDocument*> Chosen() const
    {
        std::vector<cPixoltDocument*> documents = m_tool->Documents(), chosen;
        // Documents may have come or gone since the last Draw; the smaller count keeps both
        // indexes in range.
        for (int32_t i = 0; i < int32_t(std::min(documents.size(), m_names.size())); ++i)
            if (GetListBoxEntry(m_list, i)->flags & ENTRY_SELECTED)
                chosen.push_back(documents[size_t(i)]);
        return chosen;
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        const bool isDoubleClick = item == LIST && action == ACT_LMOUSE_DBL;
        // Chosen returns its own vector, so closing documents doesn't disturb the loop even if the
        // tool's list changes.
        for (cPixoltDocument* document : Chosen())
        {
            // Asked again for each document, as the vector was made before the earlier ones were
            // closed.
            if (item == CLOSE_CHOSEN && document->IsOpen())
                document->AskToClose();
            else if (item == TO_FRONT || isDoubleClick)
                ISetActiveWindow(document->Window());
            else if (item == LIST)
                WindowToFront(document->Window());
        }
        if (item == DONE || isDoubleClick)
            AskToClose();
        return 1;
    }

    t_gadget*                m_list = nullptr;
    std::vector<std::string> m_names;
};

// Offers the folders directly under the root path as applications and stores the chosen one in the
// tool.
class cApplicationPath : public cPixoltDialog
{
public:
    using cPixoltDialog::cPixoltDialog;

    void Open()
    {
        // Folders that are not offered. The comparison is exact, including upper and lower case.
        constexpr std::string_view NO_APPLICATIONS[] = {"Resources", "System", "Creation", "Include", "Lib",
                                                        "ScreenCopies", "Snapshots", "Update", "FontSL", "Projects", "Plugins"};
        if (!OpenDialog("Set Application path", 340, 300))
            return;
        t_gadget* list = Add(GADGET_TYPE_LIST_BOX, "My Listbox", 1, Area(4, 4, Room().w - 8, Room().h - 8));
        // Has to stay the first entry: OnItem takes position 0 as the root and passes an empty
        // name for it.
        AddEntry(list, "Root");
        std::vector<T_FILE_INFO> entries;
        ListFolder(TextOf(_ResourceBase.rootPath), &entries);
        for (const T_FILE_INFO& entry : entries)
            if (entry.isFolder && std::ranges::count(NO_APPLICATIONS, entry.name) == 0)
                AddEntry(list, entry.name.c_str());
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Items other than the list, and a list with no current entry, both end as null and are
        // reported as not handled.
        const T_LISTBOX_ENTRY* entry = item == 1 ? GetListBoxCurrentEntry(Gadget(item)) : nullptr;
        if (!entry)
            return 0;
        // Comes before AskToClose, as the text belongs to an entry of the list in this window.
        m_tool->SetApplication(ListBoxOf(Gadget(item))->current == 0 ? "" : entry->text);
        AskToClose();
        return 1;
    }
};

// Collects the settings of a new bank, with an optional picture to cut its entries from. Fields
// start from the configuration. Format and level count are written back as soon as they change,
// the others when Create runs, so Cancel doesn't undo a changed format.
class cNewBank : public cPixoltDialog
{
public:
    using cPixoltDialog::cPixoltDialog;

    void Open()
    {
        const cTexts&                texts  = m_tool->texts;
        const T_TEXTURE_TOOL_CONFIG& config = m_tool->config;
        if (!OpenDialog(texts[TEXT_NEW_BANK], 340, 286))
            return;
        AddField(TEXT_LEVELS, LEVELS, 4, 6, m_levels, config.bankLevels,
                 "Enter a number between 1 and 9 for the number of mipmaps wanted (1=No mipmaps)");
        Add(GADGET_TYPE_GROUP, texts[TEXT_ENTRIES], 0, Area(4, 28, Room().w - 8, 104),
            {.flags = GADGET_FLAGS_BOLD | GADGET_FLAGS_NO_BORDER});
        Add(GADGET_TYPE_CHECK_BOX, texts[TEXT_FILTERING], FILTERED, Area(12, 46),
            {.init_val = config.bankFiltered, .hover_text = "Select this to have texture filtering on each entry"});
        Add(GADGET_TYPE_CHECK_BOX, texts[TEXT_HOT_SPOT], OWN_HOT_SPOTS, Area(12, 66),
            {.init_val = config.bankOwnHotSpots, .hover_text = "Select this to have a hot spot for each entry"});
        AddField(TEXT_HOT_X, HOT_X, 12, 86, m_hotX, config.bankHotX, nullptr);
        AddField(TEXT_HOT_Y, HOT_Y, 12, 106, m_hotY, config.bankHotY, nullptr);
        AddFormats();
        Add(GADGET_TYPE_GROUP, texts[TEXT_CUT_FROM], 0, Area(4, 136, Room().w - 8, 88),
            {.flags = GADGET_FLAGS_BOLD | GADGET_FLAGS_NO_BORDER});
        Add(GADGET_TYPE_BUTTON, texts[TEXT_NO_PICTURE], PICTURE, Area(12, 154, Room().w - 24, 20),
            {.hover_text = "Choose a picture that holds all entries side by side"});
        AddField(TEXT_CELL_WIDTH, CELL_WIDTH, 12, 180, m_cellWidth, int32_t(m_cells.width), nullptr);
        AddField(TEXT_CELL_HEIGHT, CELL_HEIGHT, 12, 200, m_cellHeight, int32_t(m_cells.height), nullptr);
        Add(GADGET_TYPE_BUTTON, texts[TEXT_CANCEL], CANCEL, Area(4, 4, 80, 20),
            {.flags = GADGET_FLAGS_FROM_BOTTOM | GADGET_FLAGS_FROM_RIGHT});
        Add(GADGET_TYPE_BUTTON, texts[TEXT_OK], CREATE, Area(4, 4, 80, 20), {.flags = GADGET_FLAGS_FROM_BOTTOM});
        // Last, because it needs the check box and both hot spot fields to exist.
        EnableHotSpot();
    }

private:
    // Labels and groups are added with item 0, so the ids in use start at 1.
    enum : uint32_t
    {
        CREATE = 1, OWN_HOT_SPOTS, FILTERED = 4, FORMAT = 6, HOT_X = 9, HOT_Y, LEVELS = 12, CANCEL, PICTURE, CELL_WIDTH, CELL_HEIGHT,
    };

    using T_NUMBER = char[32];

    // The buffer comes in as a reference to an array, so sizeof gives its 32 bytes and not the
    // size of a pointer. The gadget works on this buffer, which the Take methods and Create parse
    // later, so it must live as long as the window.
    void AddField(uint32_t label, uint32_t item, int32_t x, int32_t y, T_NUMBER& text, int32_t value, const char* hover)
    {
        snprintf(text, sizeof(text), "%d", value);
        Add(GADGET_TYPE_TEXT, m_tool->texts[label], 0, Area(x, y + 1));
        // The limit of 31 characters leaves room for the terminating zero.
        Add(GADGET_TYPE_STRING, "My String", item, Area(124, y, 48),
            {.max = sizeof(text) - 1, .hover_text = hover, .type_data = text, .data_size = sizeof(text)});
    }

    void AddFormats()
    {
        Add(GADGET_TYPE_TEXT, m_tool->texts[TEXT_FORMAT], 0, Area(196, 46));
        t_gadget* box = Add(GADGET_TYPE_DROP_BOX, "Dropbox", FORMAT, Area(196, 64, 120),
                            {.hover_text = "Choose the colour format for encoding the texture bank"});
        for (const uint32_t mode : FORMATS)
            AddEntry(box, format_names[mode]);
        // The box is filled in the order of FORMATS, so a position in one is a position in the
        // other. OnItem relies on this when it reads the choice.
        UpdateDropBox(box, int32_t(std::ranges::find(FORMATS, m_tool->config.mode) - FORMATS));
    }

    // With a hot spot for each entry, the common one has no use and its fields are disabled. The
    // flag is set or cleared alone, leaving the others as they are.
    void EnableHotSpot()
    {
        for (t_gadget* field : {Gadget(HOT_X), Gadget(HOT_Y)})
            field->flags = Gadget(OWN_HOT_SPOTS)->value ? field->flags | GADGET_FLAGS_DISABLED
                                                        : field->flags & ~uint32_t{GADGET_FLAGS_DISABLED};
    }

    // Accepts 1 to MOST_MIP_LEVELS. Anything else is replaced by 1, which is also stored, and the
    // false result stops Create so that the user sees the new value first.
    bool TakeLevels()
    {
        const bool isValid = ParseLong(m_levels) >= 1 && ParseLong(m_levels) <= int32_t(MOST_MIP_LEVELS);
        if (!isValid)
        {
            strcpy(m_levels, "1");
            Tell(m_tool->texts[TEXT_ERROR], m_tool->texts[TEXT_WRONG_LEVELS], BOX_ICON_ERROR);
        }
        m_tool->config.levels = ParseULong(m_levels);
        return isValid;
    }

    // Opens the picture to learn its size; path and size are all that is kept. If it can't be
    // opened, the previous choice stays.
    void TakePicture(const std::string& path)
    {
        const T_HELD<T_BITMAP> picture = OpenOwnBitmap(path);
        if (!picture)
            return Tell(m_tool->texts[TEXT_ERROR], m_tool->texts.With(TEXT_NOT_OPENED, path), BOX_ICON_ERROR);
        m_cells.path    = path;
        m_pictureWidth  = picture->raster.width;
        m_pictureHeight = picture->raster.height;
        SetGadgetText(Gadget(PICTURE), Formatted("%s, %dx%d", NameOf(path).c_str(), m_pictureWidth, m_pictureHeight).c_str());
    }

    bool TakeCells()
    {
        // Parsed as signed numbers, so that a negative entry fails the test below instead of
        // turning into a huge unsigned size.
        const int32_t width = ParseLong(m_cellWidth), height = ParseLong(m_cellHeight);
        m_cells.width  = uint32_t(width);
        m_cells.height = uint32_t(height);
        // Without a picture the cell size doesn't matter and passes unchecked. With one of 256 by
        // 64, cells of 32 by 64 pass and a width of 300 is refused.
        if (m_cells.path.empty() || (width > 0 && height > 0 && width <= m_pictureWidth && height <= m_pictureHeight))
            return true;
        Tell(m_tool->texts[TEXT_ERROR], m_tool->texts[TEXT_NO_CELL], BOX_ICON_ERROR);
        return false;
    }

    void Create()
    {
        T_TEXTURE_TOOL_CONFIG& config = m_tool->config;
        // TakeLevels goes first: it sets config.levels, which is copied into bankLevels below. If
        // it fails, TakeCells isn't run, so the user gets one message.
        if (!TakeLevels() || !TakeCells())
            return;
        config.bankLevels      = uint16_t(config.levels);
        config.bankOwnHotSpots = Gadget(OWN_HOT_SPOTS)->value != 0;
        config.bankFiltered    = Gadget(FILTERED)->value != 0;
        config.bankHotX        = ParseShort(m_hotX);
        config.bankHotY        = ParseShort(m_hotY);
        // The settings must be in the configuration by now, as NewBankDocument is given just the
        // tool and the cells. They stay there even if it fails, and the dialog remains open for
        // another try.
        if (NewBankDocument(m_tool, m_cells))
            AskToClose();
        else
            Tell("New bank error", "The bank could not be created.", BOX_ICON_ERROR);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // The selector answers under the id that OnItem gave it. A preview is taken like a final
        // choice, so the button shows the size while the user browses. If there are several paths,
        // the last one that opens counts.
        if (item == PICTURE && (message == ACT_REQUESTER_OK || message == ACT_REQUESTER_PREVIEW))
            for (const std::string& path : m_tool->OnSelector(message, data))
                TakePicture(path);
        return cPixoltDialog::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        switch (item)
        {
        case CREATE:        Create(); break;
        case PICTURE:       m_tool->OpenPictureSelector(Window(), item, "Open Image", "*.png"); break;
        case CANCEL:        AskToClose(); break;
        case OWN_HOT_SPOTS: EnableHotSpot(); break;
        // Checked as soon as the field reports, and again by Create.
        case LEVELS:        TakeLevels(); break;
        case FORMAT:        m_tool->config.mode = FORMATS[DropBoxOf(Gadget(FORMAT))->current]; break;
        }
        return 1;
    }

    T_NUMBER       m_levels, m_hotX, m_hotY, m_cellWidth, m_cellHeight;
    T_CELL_PICTURE m_cells;
    // Stay 0 until a picture has been opened; TakeCells compares against them once m_cells has a
    // path.
    int32_t        m_pictureWidth = 0, m_pictureHeight = 0;     // pixels
};
}

void OpenWindowList(cPixolt* tool)
{
    OpenOnce<cWindowList>(tool);
}

void OpenApplicationPathWindow(cPixolt* tool)
{
    OpenOnce<cApplicationPath>(tool);
}

void OpenNewBankWindow(cPixolt* tool)
{
    OpenOnce<cNewBank>(tool);
}
