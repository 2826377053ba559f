// The main window: opening, the bar with the application, files and selectors.
#include "plugins/pixolt/pixolt.h"

#include <algorithm>

#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/pixolt/document.h"

// --- Opening and closing

extern "C" t_Window* Dll_OpenTextureToolWindow(T_CREATE_APPLICATION* create)
{
    // A file is handed to a tool that already runs, and null is returned since no window was made
    // for it. Without a file a further tool opens beside the running one.
    const std::string file    = FileToOpen(create);
    cPixolt*          running = file.empty() ? nullptr : ActivateRunning<cPixolt>();
    if (!running)
        return (new cPixolt)->Open(create);
    running->OpenFile(file);
    return nullptr;
}

// The order matters: the setup is read before the application is set, stored documents open before
// RestoreWindows, and the file asked for comes last. Null means that the tool window itself didn't
// open; a document that fails doesn't change the result.
t_Window* cPixolt::Open(const T_CREATE_APPLICATION* create)
{
    constexpr uint32_t MASK = IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_FIRSTTIME_RUN | IDCMP_REQUESTER_PREVIEW;
    constexpr uint8_t  RECENT_FILES = 4;

    if (!OpenTool(create, create->application, MASK))
        return nullptr;
    for (const uint8_t type : {1, 2, 3})
        AddRecentFileType(State(), type, RECENT_FILES);
    AddMenus();
    AddInfoBar();

    const std::string file   = FileToOpen(create);
    const cByteReader stored = OpenSetup(create->instanceName ? create->instanceName : create->application);
    // Started for a single file outside a restored session, the tool leaves the stored setup
    // aside: config keeps its defaults, and the documents of last time stay closed.
    if (file.empty() || (create->sessionFlags & SESSION_START_RESTORED))
        config = ReadTextureToolConfig(stored);
    SetApplication(config.application);
    // Files that have gone since are passed over here, because OpenDocument would show an error
    // box for them.
    for (const T_DOCUMENT_STATE& document : config.documents)
        if (FileExists(document.path.c_str()))
            OpenDocument(document);
    RestoreWindows();
    // Without a file the path is empty, which OpenDocument turns down silently. A file that was
    // just restored as the same kind isn't opened twice.
    OpenFile(file);
    return Window();
}

void cPixolt::WriteSettings(cRecordWriter& record)
{
    // The list is rebuilt from what is open now. Documents() yields rising ids, so TakeId can
    // grant them again when they are asked for in the stored order. A document without a file has
    // nothing to be read from next time.
    config.documents.clear();
    for (const cPixoltDocument* document : Documents())
        if (document->HasFile())
            config.documents.push_back(document->State());
    WriteTextureToolConfig(record, config);
}

// --- The application

static int16_t InfoBarHeight()
{
    // DrawPart puts the text one pixel below the bar's top, which leaves the other pixel under it.
    return int16_t(GetFontHeight(_IntBase.prefs.gadgetFont) + 2);
}

void cPixolt::AddInfoBar()
{
    // The rebuild step takes the bar's height off the user area, and DrawPart paints in the strip
    // freed below it, so both have to use InfoBarHeight. The height stops at 0 in a window too low
    // for the bar.
    NewWindowRebuild(Window(), AttachPart(Window(), "infobar", 10), REBUILD_TITLE,
                     [](t_Window*, t_Handler*, T_RPOS* rect) { rect->h = int16_t(std::max(rect->h - InfoBarHeight(), 0)); });
    RecalcUserSize(Window());
}

void cPixolt::DrawPart()
{
    const T_RPOS& user = Window()->user;
    const T_RPOS  bar  = Area(user.x, user.y + user.h, user.w, InfoBarHeight());
    ClipWindow(bar.x, bar.y, bar.x + bar.w, bar.y + bar.h);
    DrawRectangle(bar.x, bar.y, bar.w, bar.h, SchemeColour(COLOUR_SYSTEM_BACK));
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(FONT_BOLD);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    SetConsoleXY(bar.x + 4, bar.y + 1);
    Print("Application is %s", config.application.empty() ? "Root" : config.application.c_str());
    // Bold is switched off again, or text drawn afterwards would inherit it.
    SetFontStyle(0);
}

void cPixolt::SetApplication(const std::string& folder)
{
    // Open passes config.application itself, so the string may be assigned to itself, which
    // std::string allows.
    config.application = folder;
    SetApplicationResourcePath(State(), config.application.c_str());
}

std::string cPixolt::ApplicationFolder(const char* folder) const
{
    // For the application Demo and the folder Resources this is the folder Resources inside Demo,
    // below the resource root.
    return FullPath(JoinPath(config.application.empty() ? "System" : config.application, folder), TextOf(_ResourceBase.rootPath));
}

// --- Documents

std::vector<cPixoltDocument*> cPixolt::Documents() const
{
    std::vector<cPixoltDocument*> documents = DocumentsOf<cPixoltDocument>(this);
    std::ranges::sort(documents, {}, [](const cPixoltDocument* document) { return document->State().id; });
    return documents;
}

uint32_t cPixolt::TakeId(uint32_t wanted)
{
    // A wanted id is granted if it isn't below the next free one, so ids rise without repeats.
    // With 0x1000 next, 0x1003 is granted and 0x1004 is next; 0x1001 asked for after that gets
    // 0x1004. An id of 0, or one from 32767 up, gets the next free one as well.
    const uint32_t id = wanted >= m_nextId && wanted < UINT16_MAX / 2 ? wanted : m_nextId;
    m_nextId          = id + 1;
    return id;
}

cPixoltDocument* cPixolt::OpenDocument(const T_DOCUMENT_STATE& state)
{
    // By T_DOCUMENT_TYPE.
    constexpr T_OPEN_DOCUMENT KINDS[] = {OpenBitmapDocument, OpenTextureDocument, OpenBankDocument, OpenFontDocument, OpenFilmDocument};

    // The type may come from a stored byte, so it is checked before it picks from KINDS.
    if (state.path.empty() || state.type >= std::size(KINDS))
        return nullptr;
    // The same path can be open once per kind, for instance as a bitmap and as a texture.
    for (cPixoltDocument* open : Documents())
        if (open->IsFile(state.path) && open->State().type == state.type)
        {
            // Unsaved edits outweigh a newer file: a modified document is brought forward as it
            // is.
            if (!open->IsModified())
                open->ReadAgain();
            ISetActiveWindow(open->Window());
            return open;
        }
    cPixoltDocument* document = KINDS[state.type](this, state);
    if (!document)
        Tell(texts[TEXT_ERROR], texts.With(TEXT_NOT_OPENED, state.path), BOX_ICON_ERROR);
    return document;
}

cPixoltDocument* cPixolt::OpenFile(const std::string& path)
{
    const std::string extension = ExtensionOf(path);
    // Other extensions count as textures, where OpenTextureDocument sends a file of unknown format
    // to the raw search.
    const uint8_t     type      = extension == "fnt" ? DOCUMENT_FONT
                                : extension == "bnk" ? DOCUMENT_BANK
                                : extension == "bmp" ? DOCUMENT_BITMAP : DOCUMENT_TEXTURE;
    return OpenDocument({.path = path, .type = type, .levels = config.levels, .mode = config.mode});
}

// --- Selectors

static bool HasSelector(const t_Window* window)
{
    // A selector can belong to a document's window, so the search goes down through the children
    // of children.
    for (const t_Window* child : window->children)
        if (FileSelectorOf(child) || HasSelector(child))
            return true;
    return false;
}

bool cPixolt::IsSelectorOpen() const
{
    return HasSelector(Window());
}

void cPixolt::OpenPictureSelector(t_Window* owner, uint32_t item, const char* title, const char* pattern)
{
    if (IsSelectorOpen())
        return;
    // For a narrower purpose, such as an alpha mask, textures and banks aren't offered as patterns
    // and multiple choice is off.
    const bool forAllKinds = item == ITEM_OPEN;
    t_List     patterns;
    InitList(&patterns, "Patterns", DelNameNode, 0);
    for (const char* offered : {"*.png", "*.tga", "*.jpg", "*.tex", "*.bnk", "*.*"})
        if (forAllKinds || (strcmp(offered, "*.tex") != 0 && strcmp(offered, "*.bnk") != 0))
            NewNameTail(&patterns, offered);
    // The folder used last may have been removed meanwhile; the application's own then takes its
    // place.
    const std::string   folder = DirectoryExists(config.bitmapsFolder.c_str()) ? config.bitmapsFolder : ApplicationFolder("Resources");
    const T_TEXSEL_INIT init   = {.files     = {.owner = owner, .flags = forAllKinds ? uint32_t{FILE_SELECTOR_MULTIPLE} : 0, .id = item,
                                                .filterIndex = config.patternIndex, .filterList = &patterns,
                                                .title = title, .okText = "Open",
                                                .cancelText = texts[TEXT_CANCEL], .folder = folder.c_str(), .defaultPattern = pattern},
                                  .mipLevels = 1, .pixelMode = MODE_ARGB_8888, .scale = 1, .opensBitmaps = true};
    NewTextureSelector(&init);
    EmptyList(&patterns, 0);
}

void cPixolt::OpenFontSelector()
{
    const T_FONTSEL_INIT init = {.files = {.owner = Window(), .id = ITEM_OPEN_FONT, .title = "Open Font", .okText = texts[TEXT_OPEN],
                                           .folder = config.fontsFolder.c_str(), .defaultPattern = "*.fnt"}};
    if (!IsSelectorOpen())
        NewFontSelector(&init);
}

// Several names are separated by commas, and each may hold some: the longest text that names a file is one.
static std::vector<std::string> ChosenFiles(const T_FILE_SELECTOR* selector)
{
    const std::string        names = selector->fileName;
    std::vector<std::string> paths;
    for (size_t start = 0, end = 0; start < names.size(); start = end + 1)
    {
        // The lambda sees end by reference, so the loop tests a shorter text after each cut. With
        // "a,b.png,c.png" and an existing file "a,b.png" it tries the whole, cuts at the second
        // comma, finds that file, and goes on behind the comma with "c.png". If nothing exists,
        // the piece up to the next comma is returned, and the attempt to open it reports the
        // failure.
        const auto path = [&] { return JoinPath(selector->folder, names.substr(start, end - start)); };
        end             = names.size();
        for (size_t comma = end; !PlainFileExists(path().c_str()) && comma != std::string::npos && comma > start;)
        {
            end   = comma;
            comma = names.rfind(',', end - 1);
        }
        paths.push_back(path());
    }
    return paths;
}

static void ShowPreview(T_TEXSEL* selector)
{
    const bool isPicture = GetResourceFormat(selector->selector->fileName, RESOURCE_TEXTURE) != nullptr;
    T_TEXTURE* texture   = isPicture ? LoadTextureFromSelector(selector) : nullptr;
    // Null is passed on too, when the file is no picture or didn't load.
    SetSelectorPreviewTexture(selector, texture);
    if (texture)
        RemoveResource(texture);
}

std::vector<std::string> cPixolt::OnSelector(uint32_t message, void* data)
{
    // userData is read whatever the message, so data has to come from a texture selector. Fonts
    // have their own branch in OnMessage because their userData is a T_FONTSEL.
    const auto* files    = static_cast<const T_FILE_SELECTOR*>(data);
    auto*       pictures = static_cast<T_TEXSEL*>(files->userData);
    if (message == ACT_REQUESTER_PREVIEW)
        ShowPreview(pictures);
    if (message != ACT_REQUESTER_OK)
        return {};
    // Folder and pattern are remembered on confirmation. A preview has returned no paths by now,
    // so the callers' loops do nothing for it.
    config.patternIndex  = uint16_t(files->filterIndex);
    config.bitmapsFolder = files->folder;
    return ChosenFiles(files);
}

// A picture that is chosen in a selector opens as a bitmap; dropped, it becomes a texture.
void cPixolt::OpenChosen(uint32_t item, const std::string& path)
{
    // The film item decides before the format is looked at. The next test goes by resource format,
    // whereas OpenFile goes by extension.
    if (item == ITEM_OPEN_FILM)
        OpenDocument({.path = path, .type = DOCUMENT_FILM});
    else if (GetResourceFormat(path.c_str(), RESOURCE_BITMAP))
        OpenDocument({.path = path, .type = DOCUMENT_BITMAP});
    else
        OpenFile(path);
}

uint32_t cPixolt::OnMessage(uint32_t item, uint32_t message, void* data)
{
    const bool isAnswer = message == ACT_REQUESTER_OK || message == ACT_REQUESTER_PREVIEW;
    if (message == ACT_MENU_OPEN || message == ACT_FIRSTTIME_RUN)
        UpdateMenus();
    else if (message == ACT_RECEIVE_OBJECT)
        OpenFile(DroppedPath(item, data));
    else if (isAnswer && (item == ITEM_OPEN || item == ITEM_OPEN_FILM))
        for (const std::string& path : OnSelector(message, data))
            OpenChosen(item, path);
    else if (isAnswer && item == ITEM_OPEN_FONT)
    {
        const auto* files  = static_cast<const T_FILE_SELECTOR*>(data);
        // A preview is enough to remember the fonts folder, unlike with pictures.
        config.fontsFolder = files->folder;
        if (message == ACT_REQUESTER_PREVIEW)
            LoadFontFromSelector(static_cast<T_FONTSEL*>(files->userData), true);
        else
            OpenDocument({.path = JoinPath(files->folder, files->fileName), .type = DOCUMENT_FONT});
    }
    // The branches above add to the frame's handling and don't replace it: cTool gets the message
    // in either case.
    return cTool::OnMessage(item, message, data);
}
