/*
 * Gives the tool's document windows their common behaviour, and gives textures and banks, which
 * are saved as resources, their saving rules and their view. A document takes its id and texts
 * when it is built, and its window has to be open before gadgets are added or the title is set.
 * For textures and banks, m_state.shown holds the view's switches: OnItem changes them and calls
 * Show, ShowInView turns them into flags of the gadget, and DrawOverView marks the hot spot on
 * top. The clipboard functions pass pictures on as 32-bit colours, whatever mode they come in.
 */
#include "plugins/pixolt/document.h"

#include <algorithm>

#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"

// --- All kinds

cPixoltDocument::cPixoltDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, T_DOCUMENT_KIND kind)
    : cDocumentWindow(tool, std::move(kind)), m_pixolt(tool), m_state(state)
{
    // Texts() reads m_pixolt, which isn't set until the base class has been built, so these two
    // can't be part of the kind that is handed to it.
    m_kind.questionTitle = Texts()[TEXT_QUESTION_TITLE];
    m_kind.question      = Texts()[TEXT_QUESTION];
    // The id that counts is the one returned here, not the one in the given state.
    // OpenPixoltWindow uses it to keep the window's place.
    m_state.id           = tool->TakeId(state.id);
}

// m_state.path is the path that the document was opened with. Path() also follows a save under
// another name, so the copy takes that one.
T_DOCUMENT_STATE cPixoltDocument::State() const
{
    T_DOCUMENT_STATE state = m_state;
    state.path             = Path();
    return state;
}

// Beside the others while there is room, else staggered over them.
static T_RPOS FindAGoodPos(const cPixolt* tool, int32_t width, int32_t height)
{
    // The offsets run 0, 20, 40 up to 100 and then start again: with seven documents, 7 % 6 * 20
    // gives 20.
    constexpr int32_t STAGGER = 20, STAGGER_STEPS = 6;

    const T_RPOS& room      = tool->Window()->user;
    const auto    documents = tool->Documents();
    int32_t       right     = 0;
    // Finds the right edge of the window that reaches farthest. With room for 1000 pixels and an
    // edge at 600, a width of 300 goes to x 600, while one of 500 is staggered. Heights aren't
    // looked at.
    for (const cPixoltDocument* document : documents)
        right = std::max(right, document->Window()->relative.x + document->Window()->rect.w);
    const int32_t offset = int32_t(documents.size()) % STAGGER_STEPS * STAGGER;
    return right + width <= room.w ? Area(right, 0, width, height) : Area(offset, offset, width, height);
}

bool cPixoltDocument::OpenPixoltWindow(int32_t width, int32_t height, uint32_t mask)
{
    constexpr uint32_t FLAGS = DOCUMENT_WINDOW_FLAGS | WF_MAXIMISE | WF_MINIMISE | WF_ALTF4;

    if (!m_state.path.empty())
        SetFile(m_state.path);
    if (!OpenDocumentWindow(mask, FindAGoodPos(m_pixolt, width, height), FLAGS))
        return false;
    // OnRenamed leaves the title alone while the window is closed, so it has to run once the
    // window is open.
    OnRenamed();
    m_pixolt->KeepPlaceOf(this, uint16_t(m_state.id));
    return true;
}

void cPixoltDocument::OnRenamed()
{
    cDocumentWindow::OnRenamed();
    // A document without a file keeps the title that it has.
    if (!IsOpen() || !HasFile())
        return;
    SetTitle(NameOf(Path()));
    SetTitleBarHoverTitle(Window(), Path().c_str());
}

void cPixoltDocument::CopyMaximizeStateToSisters()
{
    // The XOR leaves only windows whose maximised bit differs from this one's, so this window
    // itself is passed over and nothing is left to do once all agree. Windows that can't be
    // resized stay as they are.
    for (const cPixoltDocument* sister : m_pixolt->Documents())
        if ((sister->Window()->state ^ Window()->state) & WINDOW_MAXIMISED && (sister->Window()->flags & WF_RESIZE))
            MaxiFFWindow(sister->Window(), false);
}

uint32_t cPixoltDocument::OnMessage(uint32_t item, uint32_t message, void* data)
{
    // Relies on the codes of the function keys following one another.
    constexpr uint32_t KEY_F6 = KEY_F1 + 5;
    // The message still goes on to the base class below, as only F6 is kept from it.
    if (message == ACT_WINDOW_RESIZE && (m_state.type == DOCUMENT_BANK || m_state.type == DOCUMENT_FONT))
        CopyMaximizeStateToSisters();
    if (message != ACT_KEY || item != KEY_F6)
        return cDocumentWindow::OnMessage(item, message, data);
    const std::vector<cPixoltDocument*> documents = m_pixolt->Documents();
    // F6 activates the document after this one, and the remainder leads from the last to the
    // first: of three, index 2 goes to (2 + 1) % 3 = 0. A single document activates itself.
    const size_t                        own       = size_t(std::ranges::find(documents, this) - documents.begin());
    return ISetActiveWindow(documents[(own + 1) % documents.size()]->Window());
}

T_HELD<T_BITMAP> OpenOwnBitmap(const std::string& path)
{
    return T_HELD<T_BITMAP>(OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_QUIET));
}

// --- The clipboard

void CopyPicture(T_RASTER* picture)
{
    T_OWN_RASTER colours;       // a copy would have no palette
    ConvertRaster(picture, &colours, MODE_ARGB_8888);
    T_CLIP_RASTER copied = {&colours, 0, 0, int16_t(colours.width), int16_t(colours.height)};
    ClipBoardAction(CLIP_COPY, &copied, CLIP_RASTER);
}

void CopyLargestLevel(const T_TEXTURE* texture)
{
    // Level 0 is the largest. If it can't be read, the clipboard keeps what it had.
    T_OWN_RASTER colours;
    if (texture && ReadLevel(texture, 0, &colours))
        CopyPicture(&colours);
}

T_HELD<T_TEXTURE> PastePicture()
{
    T_OWN_RASTER picture;
    // An empty clipboard shows as a raster without data. The picture then stays empty too, and the
    // result is null.
    if (auto* copied = static_cast<T_RASTER*>(FindClipType(CLIP_RASTER)->storage); copied->data)
        ConvertRaster(copied, &picture, MODE_ARGB_8888);
    // The creation below takes neither the format nor the number of levels as an argument, so both
    // have to be set before it.
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(1);
    return T_HELD<T_TEXTURE>(picture.data ? CreateTextureFromRaster(&picture, "Pixolt", CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA)
                                          : nullptr);
}

// --- Textures and banks: saving

cResourceDocument::cResourceDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, const char* extension,
                                     uint8_t recentType, uint32_t saveTitle)
    : cPixoltDocument(tool, state, {.extension = extension, .recentType = recentType, .saveTitle = tool->texts[saveTitle]})
{
}

// Returns the tool's own setting by reference, so AskForPath changes the configuration by
// assigning to it.
std::string& cResourceDocument::Folder() const
{
    return m_state.type == DOCUMENT_BANK ? m_pixolt->config.banksFolder : m_pixolt->config.texturesFolder;
}

static bool LiesBelow(const std::string& path, const std::string& folder)
{
    // The backslash takes part in the comparison, so that C:\App doesn't count as holding
    // C:\AppData\x. Case is ignored, and the folder itself doesn't lie below itself. The folder
    // must come without a backslash at its end.
    return CompareNoCase(path.substr(0, folder.size() + 1).c_str(), (folder + '\\').c_str()) == 0;
}

// Into the chosen application, unless it lies there or has been given its name. A picture is never replaced by its texture.
bool cResourceDocument::Save()
{
    if (!HasFile())
        return SaveAs();
    const std::string& application = m_pixolt->config.application;
    const bool         isResource  = ExtensionOf(Path()) == m_kind.extension;
    // With no application chosen, a resource is saved wherever it lies.
    const bool         isInPlace   = application.empty() || LiesBelow(Path(), FolderOf(m_pixolt->ApplicationFolder("Resources")));
    // An unchanged file that exists counts as saved without being written. One that has changed or
    // vanished goes through the plain save of the base class.
    if (Path() == m_savedAs || (isResource && isInPlace))
        return (!IsModified() && FileExists(Path().c_str())) || cDocument::Save();      // a packed file stays so

    // From here on the document's name is kept but its folder and extension are not: a picture
    // wall.png becomes "wall" with the kind's extension in the application's folder.
    const char*       folder = m_state.type == DOCUMENT_BANK ? "Resources\\TextureBanks" : "Resources\\Textures";
    const std::string path   = JoinPath(m_pixolt->ApplicationFolder(folder), Name() + '.' + m_kind.extension);
    // The user hasn't picked this path, so a file on disk there is replaced only after a yes. Any
    // other answer ends the save with false and writes nothing.
    if (PlainFileExists(path.c_str())
        && Ask(m_kind.saveTitle, Texts().With(TEXT_REPLACE, path), BOX_YES_NO | BOX_ICON_QUESTION | BOX_DEFAULT_1) != ACT_REQUESTER_OK)
        return false;
    return SaveTo(path);
}

bool cResourceDocument::WouldLoseLevels(uint32_t textureFlags, const std::string& path)
{
    // Only writing over the document's own file matters: under another path, the file with all its
    // levels remains.
    if (!(textureFlags & TEXTURE_LEVELS_CUT) || !IsFile(path))
        return false;
    Ask(Texts()[TEXT_ERROR], Texts()[TEXT_LEVELS_CUT], BOX_OK | BOX_ICON_WARNING);
    return true;
}

std::string cResourceDocument::AskForPath()
{
    const std::string suffix = '.' + m_kind.extension, pattern = '*' + suffix, name = Name() + suffix;
    // A resource starts the dialog in its own folder. A picture, or a document without a file,
    // starts in the folder of the settings.
    const std::string folder = HasFile() && ExtensionOf(Path()) == m_kind.extension ? FolderOf(Path()) : Folder();
    MakeEntireDirectory(folder.c_str());
    const std::string path =
        AskForFile({.title = m_kind.saveTitle.c_str(), .okText = Texts()[TEXT_SAVE], .cancelText = Texts()[TEXT_CANCEL],
                    .folder = folder.c_str(), .fileName = name.c_str(), .defaultPattern = pattern.c_str()});
    if (path.empty())
        return {};
    // The folder is remembered as soon as a path is chosen, even if the replacement is refused
    // below.
    Folder()                 = FolderOf(path);
    const std::string chosen = FullPath(WithExtension(path, m_kind.extension));
    // MayReplace comes last, so it is called only when the path is the document's own file, was
    // not written by "Save as" and isn't a resource.
    if (IsFile(chosen) && chosen != m_savedAs && ExtensionOf(chosen) != m_kind.extension && !MayReplace(chosen))
        return {};      // the picture that it was made from
    return chosen;
}

bool cResourceDocument::SaveAs()
{
    if (!cDocument::SaveAs())
        return false;
    // Path() is the new one only after the base class has succeeded. From now on Save writes to it
    // directly, even outside the application.
    m_savedAs = Path();
    return true;
}

// --- Textures and banks: the view

namespace
{
struct T_SHOW_ITEM
{
    uint32_t item;
    // May hold several bits. They count as on only when all of them are set.
    uint32_t flags;     // T_SHOW_FLAGS
};
constexpr T_SHOW_ITEM SHOW_ITEMS[] = {{ITEM_SHOW_LEVELS, SHOW_LEVELS}, {ITEM_SHOW_FILTERED, SHOW_FILTERED},
                                      {ITEM_SHOW_CHROMA_KEY, SHOW_CHROMA_KEY},
                                      {ITEM_SHOW_HOT_SPOT, SHOW_HOT_SPOT}, {ITEM_SHOW_COLOURS, SHOW_COLOURS},
                                      {ITEM_SHOW_ALPHA, SHOW_ALPHA}};

// Pairs of a document's switch and the gadget's flag. The hot spot has no pair because
// DrawOverView draws it.
constexpr std::pair<uint32_t, uint32_t> VIEW_FLAGS[] = {
    {SHOW_LEVELS, VIEW_ALL_LEVELS}, {SHOW_FILTERED, VIEW_SAMPLING_1}, {SHOW_RED, VIEW_RED},
    {SHOW_GREEN, VIEW_GREEN}, {SHOW_BLUE, VIEW_BLUE}, {SHOW_ALPHA, VIEW_ALPHA}};
}

// Needs an open window, and has to come before ShowInView, key presses and clicks, which all use
// m_view. The callback captures nothing and finds its document through the window.
t_gadget* cResourceDocument::AddView(const char* name, uint32_t item)
{
    T_TEXTURE_VIEW view = {.level = 1, .after = [](t_Window* window, t_gadget*) { ToolOf<cResourceDocument>(window)->DrawOverView(); }};
    AttachPart(Window(), "texdoc", 2);
    return m_view = Add(GADGET_TYPE_TEXTURE, name, item, {}, {.flags = GADGET_FLAGS_NO_BORDER, .type_data = &view});
}

t_gadget* cResourceDocument::AddInfo(uint32_t flags)
{
    flags |= GADGET_FLAGS_FROM_BOTTOM | GADGET_FLAGS_PASSIVE | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_PUSHED;
    return Add(GADGET_TYPE_BUTTON, "", 0, Area(0, 0, 1, INFO_HEIGHT), {.flags = flags});
}

void cResourceDocument::ShowInView(T_TEXTURE* shown)
{
    T_TEXTURE_VIEW* view = TextureViewOf(m_view);
    view->texture        = shown;
    // The flags are built anew each time, so a switch that was turned off leaves nothing behind.
    // The view keeps the bare pointer, so the texture must live as long as it is shown.
    view->flags          = VIEW_BORDER;
    for (const auto& [ours, theirs] : VIEW_FLAGS)
        view->flags |= m_state.shown & ours ? theirs : 0;
}

void cResourceDocument::DrawOverView()
{
    constexpr int32_t ARM = 3;      // pixels

    const T_TEXTURE* shown = TextureViewOf(m_view)->texture;
    if (!shown || !(m_state.shown & SHOW_HOT_SPOT))
        return;
    // With all levels shown, the largest stands unscaled in the top left corner. Otherwise it is
    // stretched over the whole gadget.
    const T_RPOS   area   = m_state.shown & SHOW_LEVELS ? Area(m_view->screen.x, m_view->screen.y, shown->width, shown->height)
                                                        : m_view->screen;
    // The half aims at the middle of a texel: 64 texels across 256 pixels put hot spot 10 at 4 *
    // 10.5 = 42.
    const int32_t  x      = area.x + int32_t(float(area.w) / shown->width * (float(m_hotX) + 0.5f));
    const int32_t  y      = area.y + int32_t(float(area.h) / shown->height * (float(m_hotY) + 0.5f));
    // The hot spot may lie outside the texture. Only the texel that is read is clamped, so the
    // mark stays in its true place.
    const size_t   place  = size_t(std::clamp(m_hotY, 0, shown->height - 1)) * shown->width
                          + size_t(std::clamp(m_hotX, 0, shown->width - 1));
    // Holds only for textures with 32 bits per pixel, such as MakeShownTexture makes.
    const uint32_t texel  = reinterpret_cast<const uint32_t*>(shown->data)[place];
    const uint32_t ground = m_state.shown & SHOW_LEVELS ? m_view->colour[0] : COLOUR_BLACK;     // seen through a transparent one
    // The top bit is set from alpha 128 upwards. Below that the ground decides the contrast,
    // unless alpha isn't shown and the colour is seen anyway.
    const bool     isSeen = texel >> 31 || !(m_state.shown & SHOW_ALPHA);
    const uint32_t colour = ALPHA_OPAQUE | ContrastColourI(COLOUR_WHITE, isSeen ? texel : ground);

    // Shapes would be drawn below the texture that waits in the same buffers.
    FlushDrawBuffers(nullptr, nullptr, true);
    if (T_TEXTURE_BANK* pointers = CurrentScreen()->mouseDisplay->pointers)
    {
        SetConstantColour(colour);
        DrawImage(pointers, POINTER_POINT, float(x), float(y));
        // The constant colour stays in force for later drawing, so it is set back.
        SetConstantColour(COLOUR_WHITE);
    }
    DrawLine(x - ARM, y, x + ARM + 1, y, colour);
    DrawLine(x, y - ARM, x, y + ARM + 1, colour);
}

void cResourceDocument::AddContextMenu(const char* title, std::span<const T_MENU_ROW> rows)
{
    AddMenuRows(InitContextMenu(&m_menu, title), rows);
}

void cResourceDocument::OpenMenu()
{
    // The check marks are taken from the state each time the menu opens, so nothing else has to
    // keep them in step.
    for (const T_SHOW_ITEM& entry : SHOW_ITEMS)
        FindModMenuFlags(&m_menu, entry.item, MENU_CHECKED, (m_state.shown & entry.flags) == entry.flags, 1);
    CheckConversion(&m_menu, m_state.mode, m_state.levels);
    OpenContextMenu(&m_menu, Window()->mouseX, Window()->mouseY, nullptr, nullptr);
}

void cResourceDocument::OnClosed()
{
    EmptyList(&m_menu.items, 0);
}

bool cResourceDocument::OnKey(const T_KEY_MSG& key)
{
    // Each comparison is 0 or 1, so KEY_LEFT gives dx = 0 - 1 = -1. Other keys give 0 for both and
    // are reported as not handled.
    const int32_t dx = (key.key == KEY_RIGHT) - (key.key == KEY_LEFT), dy = (key.key == KEY_DOWN) - (key.key == KEY_UP);
    if ((dx == 0 && dy == 0) || !TextureViewOf(m_view)->texture)
        return false;
    MoveHotSpot(m_hotX + dx, m_hotY + dy);
    return true;
}

uint32_t cResourceDocument::OnItem(uint32_t item, uint32_t action, void*)
{
    const T_TEXTURE* shown = TextureViewOf(m_view)->texture;
    const T_RPOS&    area  = m_view->screen;
    if (const auto* entry = std::ranges::find(SHOW_ITEMS, item, &T_SHOW_ITEM::item); entry != std::end(SHOW_ITEMS))
    {
        // Turns all bits of the entry off if all are on, else all on: for a mask of 7, a state of
        // 5 becomes 7, and the next time 0.
        m_state.shown = (m_state.shown & entry->flags) == entry->flags ? m_state.shown & ~entry->flags : m_state.shown | entry->flags;
        Show();
    }
    else if (action == ACT_RMOUSE_UP)
        OpenMenu();
    else if (item == m_view->itemCode && action == ACT_LMOUSE_DBL && shown)
    {
        const bool isScaled = !(m_state.shown & SHOW_LEVELS);
        const auto along    = [isScaled](int32_t at, int32_t size, int32_t pixels)
        {
            // A click at 100 in a view 256 wide with 64 texels gives 100 * 64 / 256 = 25. The
            // result can equal the number of texels, one past the last, which is why DrawOverView
            // clamps before it reads.
            return std::clamp(isScaled ? at * pixels / size : at, 0, pixels);
        };
        MoveHotSpot(along(Window()->mouseX - area.x, area.w, shown->width), along(Window()->mouseY - area.y, area.h, shown->height));
    }
    return 1;
}
