/*
 * Ties the elements of a script to a pane of controls and a preview, and leaves what differs
 * between editors to virtual methods. Input arrives in OnMessage and OnItem, changes the current
 * element, the selection, the look or a field, and is then shown by ShowControls or BuildPane.
 * ShowControls refreshes the gadgets that exist, while BuildPane makes them anew, as a change in
 * the set of controls requires. The list box and m_selected hold plain pointers to the nodes of
 * m_elements, so they are good as long as those nodes are.
 */
#include "tools/script_editor/script_document.h"

#include <algorithm>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/frame.h"
#include "tools/viewport/view_drawing.h"

// --- Life

static T_DOCUMENT_KIND KindOf(const cScriptEditor* editor)
{
    return {"ini", StartFolder(editor->scriptsFolder, editor->kind.folder), cScriptEditor::RECENT_SCRIPTS, editor->kind.questionTitle,
            "The Document '%s' has not been saved, save before closing ?", editor->kind.saveTitle};
}

// The pane just keeps the reference for now; its gadgets come with BuildPane, once the window is
// open.
cScriptDocument::cScriptDocument(cScriptEditor* editor, t_NodeDestructor destructor, const T_DOCUMENT_LOOK& firstLook)
    : cDocumentWindow(editor, KindOf(editor)), look(firstLook), m_editor(editor), m_pane(*this)
{
    InitList(&m_elements, editor->kind.section, destructor, 0);
}

// Each one a little beside the one before, and as large as the editor leaves room for.
static T_RPOS PlaceOfNewDocument(const cTool* editor)
{
    constexpr int32_t step = 22, places = 5, narrowest = 549, lowest = 300;
    const T_RPOS&     room = editor->Window()->user;
    // With 7 documents the remainder is 2 and the inset 4 + 2 * 22 = 48; at 10 it is back at 4.
    const int32_t     inset = 4 + step * static_cast<int32_t>(DocumentsOf(editor).size() % places);
    return Area(inset, inset, std::max(room.w - inset - step, narrowest), std::max(room.h - inset - 4, lowest));
}

bool cScriptDocument::Open(const std::string& path, const std::string& untitled)
{
    constexpr uint32_t mask = IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT | IDCMP_QUERY_OBJECT | IDCMP_SELECTORS;

    if (path.empty())
        SetUntitled(untitled);
    else
        SetFile(path);
    if (!OpenDocumentWindow(mask, PlaceOfNewDocument(m_editor), DOCUMENT_WINDOW_FLAGS | WF_MAXIMISE | WF_MINIMISE | WF_ALTF4))
        return false;
    Window()->minWidth = 320;
    Window()->minHeight = 120;

    if (!path.empty())
    {
        // The resource folders are set before the script is read, and both come before BuildPane,
        // which lists the elements.
        UseResourcesBeside(m_editor->State(), path);
        Read(path);
    }
    // Made without a place, which Arrange gives it at the end of BuildPane; so it has to exist
    // before that call.
    m_preview = Add(GADGET_TYPE_USER, "Display", ITEM_PREVIEW, {}, {
        .flags = GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER, .action = ACT_RMOUSE_DOWN,
        .user_display = [](t_Window* window, t_gadget*) { ToolOf<cScriptDocument>(window)->Display(); }});
    BuildPane();
    return true;
}

// The engine takes a script that it can't create for a fault of the program.
bool cScriptDocument::Write(const std::string& path)
{
    const bool isNew = !PlainFileExists(path.c_str());
    // An empty file tries out the path, so one that can't be created ends here and doesn't reach
    // WriteScript.
    if (isNew && SaveFile(path.c_str(), "", 0) != FILE_OK)
        return false;
    const bool isWritten = WriteScript(path);
    // Takes away just the file made above. One that was there before stays, even if writing it
    // failed.
    if (isNew && !isWritten)
        RemoveFile(path.c_str());
    return isWritten;
}

void cScriptDocument::OnRenamed()
{
    cDocumentWindow::OnRenamed();
    // A path set before the window is open leaves the editor's folder as it was.
    if (IsOpen() && HasFile())
        m_editor->scriptsFolder = FolderOf(Path());
    m_editor->ShowRecentFiles();
}

void cScriptDocument::OnClosed()
{
    // The pointers to elements are dropped before the list that owns them is emptied.
    m_current = nullptr;
    m_selected.clear();
    EmptyList(&m_elements, 0);
    SetPicture("");
}

T_DOCUMENT_ENTRY cScriptDocument::Entry() const
{
    // Without a current element the -1 is stored as 65535, which Restore takes for none, being
    // beyond the end of a shorter list.
    T_DOCUMENT_ENTRY entry = {Path(), look, number, static_cast<uint16_t>(m_current ? GetNodePosition(&m_elements, m_current) : -1)};
    for (const t_Node* element : m_selected)
        entry.selected.push_back(GetNodePosition(&m_elements, element));
    // The selection may be in another order than the list; the places are stored in rising order.
    std::ranges::sort(entry.selected);
    return entry;
}

void cScriptDocument::Restore(const T_DOCUMENT_ENTRY& entry)
{
    // The script may have changed since the entry was stored, so places are checked against the
    // list of now: place 7 of 5 elements is dropped.
    const uint32_t count = CountListEntries(&m_elements);
    look = entry.look;
    // Follows the copy of the look, because SetPicture empties look.picture again if the file
    // doesn't open.
    SetPicture(entry.look.picture);
    for (const uint32_t place : entry.selected)
        if (place < count)
            m_selected.push_back(StepListEntries(&m_elements, place));
    SetCurrent(entry.current < count ? StepListEntries(&m_elements, entry.current) : nullptr);
    BuildPane();
}

// --- The pane

void cScriptDocument::BuildPane()
{
    // A section's button asks for this from inside the pane, whose list of gadgets is then the current one.
    t_Gaget_Handler* gadgets = Window()->gadgets;
    SaveSetGadgetList(gadgets, &gadgets->gadgets);
    m_pane.Create(look.pane & PANE_SMALL ? 128 : 256);
    ShowControls();
    // The list box was made by ShowControls just now and is still empty. Arrange comes last, as it
    // needs the new frame's width.
    FillList();
    Arrange();
    RestoreGadgetList(gadgets);
}

void cScriptDocument::Arrange()
{
    const T_RPOS& user = Window()->user;
    // In a window 700 wide a pane of 256 leaves 444 for the preview, and on the right the pane
    // starts at 444. In a very narrow window the preview keeps a width of 1 rather than zero or
    // less.
    const int32_t pane = m_pane.Frame()->base.w, preview = std::max(user.w - pane, 1);
    const bool    isOnRight = look.pane & PANE_ON_RIGHT;
    Place(m_pane.Frame(), Area(isOnRight ? preview : 0, 0, pane, user.h));
    Place(m_preview, Area(isOnRight ? 0 : pane, 0, preview, user.h));
    Rearrange();
}

void cScriptDocument::ShowControls()
{
    m_pane.Begin();
    ListControls();
    m_pane.End();
    SendMessageToAllWindowList(&Window()->children, ACT_INTERNAL_REBUILD);
}

void cScriptDocument::Changed()
{
    SetModified();
    ShowControls();
}

void cScriptDocument::NameControl()
{
    m_pane.Label("Name");
    m_pane.Control(ITEM_NAME, [this](const T_RPOS& area)
    {
        t_gadget* field = AddTextField(*this, "Element name", ITEM_NAME, area, m_name);
        StringOf(field)->flags &= static_cast<uint16_t>(~STRING_TELLS_END);       // a user who goes elsewhere wants no new element
        AllocString(&field->hoverText, "Enter adds an element of this name, Shift and Enter renames the current one");
        return field;
    });
}

void cScriptDocument::ListControl(const char* hint, uint16_t flags)
{
    constexpr int32_t rows = 8;
    m_pane.Control(ITEM_LIST, [&](const T_RPOS& area)
    {
        // With a font 12 high a line takes 16, and the box 8 * 16 + 4 = 132.
        const int32_t line = GetFontHeight(_IntBase.prefs.gadgetFont) + 4;
        return AddListBox(*this, hint, ITEM_LIST, Area(area.x, area.y, area.w, rows * line + 4), flags);
    });
}

bool cScriptDocument::Section(uint32_t bit, const char* title)
{
    // Sections of 5, binary 101, open bits 0 and 2; the button of bit 2 has the item ITEM_SECTION
    // + 2, from which OnItem gets the bit back.
    return m_pane.Section(ITEM_SECTION + bit, title, look.sections >> bit & 1);
}

// --- The elements

void cScriptDocument::FillList()
{
    t_gadget* list = m_pane.Find(ITEM_LIST);
    // With no list box in the pane there is nothing to fill; m_current and m_selected hold the
    // state until it is back.
    if (!list)
        return;
    EmptyListBox(list);
    // Each line carries the pointer to its element, which OnList reads back. So the box has to be
    // filled again after elements come, go or get another name.
    for (t_Node* element : NodesOf<t_Node>(m_elements))
        AddListLine(*this, list, element->name, NO_ICON, element);
    if (m_current)
        SetListBoxEntry(list, GetNodePosition(&m_elements, m_current));
    // Runs over all lines, so that those outside the selection lose their mark too.
    for (T_LISTBOX_ENTRY* entry : ListBoxOf(list)->entries)
        SetMarked(entry, std::ranges::count(m_selected, reinterpret_cast<t_Node*>(entry->userWord)));
}

void cScriptDocument::CancelSelectors()
{
    // Modal requesters stay open, and so do child windows that are no requesters.
    for (t_Window* child : LiveNodesOf<t_Window>(Window()->children))
        if (const T_REQUESTER* requester = RequesterOf(child); requester && !(requester->options & REQUESTER_MODAL))
            CancelRequester(Window(), requester->id);
}

void cScriptDocument::SetCurrent(t_Node* element)
{
    // A selector's result goes to whatever element is current, so one left open would edit the new
    // element. Choosing the same element again keeps its selectors.
    if (element != m_current)
        CancelSelectors();
    m_current = element;
    SetFieldText(m_name, element ? element->name : "");
    ShowControls();
}

// Scripts find an element by its name, and quote it.
void cScriptDocument::OnName()
{
    std::string name = m_name;
    // Done before the search, so that a"b finds or makes the element ab.
    std::erase(name, '"');
    if (CountNonSpaces(name.c_str()) == 0)
        return;

    t_Node* element = FindNode(m_elements.head, name.c_str());
    // Renaming needs Shift, a current element and a name that no other element has. With Shift and
    // the name of another element, that one becomes current and nothing is renamed; with Shift but
    // no current element, a free name makes a new one.
    if (m_current && GetKeyboardFlags() & QUALIFIER_SHIFT && (!element || element == m_current))
    {
        element = m_current;
        element->name = AllocString(NameOfElement(element), name.c_str());
        SetModified();
    }
    else if (!element)
    {
        element = NewElement(name.c_str());
        SetModified();
    }
    if (element)
        m_selected = {element};
    // Before FillList, which takes the line to highlight from m_current.
    SetCurrent(element);
    FillList();
}

void cScriptDocument::OnList()
{
    t_gadget*        list = m_pane.Find(ITEM_LIST);
    T_LISTBOX_ENTRY* current = GetListBoxCurrentEntry(list);
    if (!current)
        return;
    // In a list of single choice the current line is marked here, so that the loop below finds it.
    if (!(ListBoxOf(list)->flags & LIST_MULTIPLE))
        SetMarked(current, true);

    // Built anew from the marks, in the order of the lines.
    m_selected.clear();
    for (const T_LISTBOX_ENTRY* entry : ListBoxOf(list)->entries)
        if (entry->flags & ENTRY_SELECTED)
            m_selected.push_back(reinterpret_cast<t_Node*>(entry->userWord));
    SetCurrent(reinterpret_cast<t_Node*>(current->userWord));
}

uint32_t cScriptDocument::OnItem(uint32_t item, uint32_t action, void* data)
{
    // The subtraction below is unsigned, so an item under ITEM_SECTION wraps to a huge number and
    // fails the test. ITEM_SECTION + 3 passes and flips 1 << 3, which is 8.
    constexpr uint32_t sections = 32;
    if (item == ITEM_NAME)
    {
        OnName();
    }
    else if (item == ITEM_LIST)
    {
        OnList();
    }
    else if (item - ITEM_SECTION < sections)
    {
        look.sections ^= 1u << (item - ITEM_SECTION);
        // Opening or closing a section changes which controls are listed, so a refresh by
        // ShowControls isn't enough.
        BuildPane();
    }
    else if (TakeSlider(item))
    {
        Changed();
    }
    else if (m_current)
    {
        OnControl(item, action, static_cast<const t_gadget*>(data));
    }
    return 1;
}

// --- Selectors

void cScriptDocument::ChooseTexture(uint32_t id, const char* title)
{
    // The init holds a bare pointer to this text, which therefore has to live in a variable until
    // the selector is made.
    const std::string   folder = StartFolder(m_editor->texturesFolder, "Textures");
    const T_TEXSEL_INIT init   = {.files     = {.owner = Window(), .id = id, .title = title, .okText = "Ok", .cancelText = "Cancel",
                                                .folder = folder.c_str(), .defaultPattern = "*.tex"},
                                  .mipLevels = 1, .pixelMode = MODE_ARGB_8888, .scale = 1.0f};
    // One selector for each id: asking again while it is open makes no second one.
    if (!FindRequester(Window(), id))
        NewTextureSelector(&init);
}

void cScriptDocument::ChooseBank(uint32_t id, const char* title)
{
    const std::string           folder = StartFolder("", "TextureBanks");
    const T_FILE_REQUESTER_INIT init = {.owner = Window(), .id = id, .title = title, .okText = "Ok", .cancelText = "Cancel",
                                        .folder = folder.c_str(), .defaultPattern = "*.bnk"};
    if (!FindRequester(Window(), id))
        NewFileSelector(&init);
}

// A script finds the resources of its own application by their short names, and all others by their paths.
static std::string ScriptNameOf(APPLICATION_STATE* application, const std::string& path)
{
    const std::string extension = ExtensionOf(path);
    const char*       kind = extension == "bnk" ? "TextureBanks" : "Textures";
    // The backslash at the end keeps a neighbour such as Resources2 from passing for the folder
    // Resources.
    const bool        isOwn = FullPath(path).starts_with(FullPath(GetAppResourceFolder(application, "Resources")) + '\\');
    // Anything but a tex or bnk keeps its path, even inside the application's own folder, and so
    // does a file for which NameBelow gives nothing.
    const std::string name = isOwn && (extension == "tex" || extension == "bnk") ? NameBelow(path, kind) : "";
    return name.empty() ? path : name;
}

void cScriptDocument::OnFileSelector(uint32_t id, uint32_t message, const T_FILE_SELECTOR* selector)
{
    const std::string path = JoinPath(selector->folder, selector->fileName);
    auto*             textures = static_cast<T_TEXSEL*>(selector->userData);
    const bool        exists = FileExists(path.c_str());
    if (message == ACT_REQUESTER_PREVIEW && textures)
    {
        T_TEXTURE* texture = exists ? LoadTextureFromSelector(textures) : nullptr;
        SetSelectorPreviewTexture(textures, texture);
        if (texture)
            RemoveResource(texture);
    }
    // Previews end here too, with the element and the remembered folder unchanged.
    if (message != ACT_REQUESTER_OK)
        return;

    if (textures)
    {
        m_editor->texturesFolder = selector->folder;
        SetSelectorPreviewTexture(textures, nullptr);       // or the element would share that copy
    }
    // Comes before ScriptNameOf, which measures the path against the application's resource
    // folder.
    UseResourcesBeside(m_editor->State(), Path());
    // TakeFile isn't tried on a missing file; that and its refusal give the same message.
    if (exists && TakeFile(id, path, ScriptNameOf(m_editor->State(), path)))
        Changed();
    else
        Tell(m_editor->kind.title, FillIn("'%s' can't be opened.", path), BOX_ICON_ERROR);
}

void cScriptDocument::OnSelector(uint32_t id, uint32_t message, const void* data)
{
    // Messages are dropped once their selector can't be found or no element is current to take the
    // result.
    const t_Window* selector = FindRequester(Window(), id);
    if (!m_current || !selector)
        return;
    if (FileSelectorOf(selector))
        return OnFileSelector(id, message, static_cast<const T_FILE_SELECTOR*>(data));

    // Closed by its button, a colour selector leaves the colour that it showed.
    OnColour(id);
    // While colours are being tried out the document isn't marked; closing the selector marks it.
    if (message == ACT_REQUESTER_OK || message == ACT_REQUESTER_TERMINATE)
        SetModified();
}

uint32_t cScriptDocument::OnMessage(uint32_t item, uint32_t message, void* data)
{
    // In a selector's message the item is the selector's id, so these are sorted out first. A
    // resize that comes before the pane exists goes on to the base class.
    if (IsSelectorMessage(message))
        OnSelector(item, message, data);
    else if (message == ACT_WINDOW_RESIZE && m_pane.Frame())
        Arrange();
    else if (message == ACT_RECEIVE_OBJECT)
        OnDrop(item, data);
    else if (message == ACT_QUERY_OBJECT)
        return IsScript(DroppedPath(item, data)) || GetResourceFormat(DroppedPath(item, data).c_str(), RESOURCE_BITMAP);
    else
        return cDocumentWindow::OnMessage(item, message, data);
    return 1;
}

// --- The preview

void cScriptDocument::SetPicture(const std::string& path)
{
    if (m_picture)
        RemoveResource(m_picture);
    FreeRaster(&m_scaledPicture);
    // Back to a size of zero, so that DrawBackground sees a difference and scales the next
    // picture.
    m_scaledPicture = {};
    m_picture = nullptr;
    if (FileExists(path.c_str()))
        m_picture = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_OWN_NAME | RES_FULL_PATH | RES_QUIET,
                                             BITMAP_SCREEN_MODE);
    // Keeps the path just when the picture opened, so Entry doesn't store one that failed here.
    look.picture = m_picture ? path : "";
}

void cScriptDocument::OnDrop(uint32_t kind, const void* data)
{
    const std::string path = DroppedPath(kind, data);
    if (IsScript(path))
    {
        m_editor->OpenDocument(path);
    }
    else if (!path.empty())
    {
        SetPicture(path);
    }
    else if (kind == DROPPED_COLOUR && PointBoxColl(&m_preview->screen, Window()->mouseX, Window()->mouseY))
    {
        // A picture would cover the new colour. Files are taken anywhere in the window, a colour
        // just over the preview.
        SetPicture("");
        look.colour = GetConstantTRGBA(static_cast<const T_RGBA*>(data));
    }
}

void cScriptDocument::DrawBackground(const T_RPOS& visible)
{
    const T_RPOS& area = m_preview->screen;
    SetDepthBufferMode(DEPTH_W);
    ClearScreen(look.colour | COLOUR_BLACK);
    SetDepthBufferMode(DEPTH_OFF);
    if (!m_picture)
        return;

    // The scaled copy is kept from one drawing to the next and made again when the preview has
    // another size. It fills the whole area, whatever the proportions of the picture.
    if (m_scaledPicture.width != area.w || m_scaledPicture.height != area.h)
    {
        m_scaledPicture.mode = m_picture->raster.mode;
        ResizeRaster(&m_picture->raster, &m_scaledPicture, area.w, area.h, RESIZE_AVERAGE);
    }
    // Placed by the whole preview and cut to the visible part, so a partly covered window shows
    // the right piece of the picture.
    DrawRasterClipped(&m_scaledPicture, area.x, area.y, &visible);
}

void cScriptDocument::Display()
{
    // Lives to the end of the function, so the background and the preview are both drawn inside
    // it.
    const cDrawing3D drawing;
    const T_RPOS     visible = drawing.Visible(m_preview->screen);
    if (visible.w < 2 || visible.h < 2)
        return;
    DrawBackground(visible);
    DrawPreview(visible);
}
