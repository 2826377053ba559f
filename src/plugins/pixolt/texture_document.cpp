/*
 * Keeps one texture open in a window, from reading through conversion and editing to saving. Three
 * textures carry the state: m_texture is the one that is edited and saved, m_original holds the
 * pixels that conversions start from, and m_shown is the copy on display. What is read comes in
 * through Take, while edits change m_texture in place. After a change of pixels ShowPixels has to
 * rebuild the copy, and it ends in Show, which updates the info line and the window's size. An
 * edit of pixels also has to drop m_original, or the next conversion would bring the old ones
 * back.
 */
#include "plugins/pixolt/texture_document.h"

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "intuition/window/stored_place.h"
#include "picasso/picasso.h"

constexpr uint32_t ITEM_VIEW   = 0x300;
constexpr int32_t  WINDOW_SIZE = 280;       // pixels

// --- Opening and saving

// A picture becomes a texture, and stays its original.
static T_TEXTURE_PIXELS ReadPixels(const T_DOCUMENT_STATE& state)
{
    // For a "tex" file the original stays null, and the stored texture is used as it is. A failed
    // reading or conversion leaves the texture null, which is what callers test.
    T_HELD<T_TEXTURE> source = OpenTextureSource(state.path);
    if (!source || ExtensionOf(state.path) == "tex")
        return {std::move(source), nullptr};
    T_HELD<T_TEXTURE> texture = ConvertTexture(source.get(), state.mode, state.levels);
    return {std::move(texture), std::move(source)};
}

cPixoltDocument* OpenTextureDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    constexpr uint32_t RAW_SIZE = 256;

    // A file of no known kind can only be searched for pictures.
    const bool       isKnown = GetResourceFormat(state.path.c_str(), RESOURCE_TEXTURE) != nullptr;
    // A raw file starts with a blank texture, because Take and Show need one to work on. Its 256 x
    // 256 equals the first values in the search window, which soon replaces it through
    // ShowPreview.
    T_TEXTURE_PIXELS pixels;
    if (isKnown)
        pixels = ReadPixels(state);
    else if (PlainFileExists(state.path.c_str()))
        pixels.texture = NewBlankTexture(MODE_RGB_565, RAW_SIZE, RAW_SIZE);
    if (!pixels.texture)
        return nullptr;
    auto* document = new cTextureDocument(tool, state);
    if (!document->Open(std::move(pixels)))
        return nullptr;
    // The search window is a child of the document's window, so it can't open before that.
    if (!isKnown)
        OpenRawSearchWindow(document);
    return document;
}

// The path is kept apart in m_rawFile, since ShowPreview makes the document untitled and a later
// search still needs the file.
cTextureDocument::cTextureDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
    : cResourceDocument(tool, state, "tex", 1, TEXT_SAVE_TEXTURE), m_rawFile(state.path)
{
}

// The cuts are read from the new texture, so it has to be in place first. A selection made among
// the old cuts would mean nothing here and is dropped.
void cTextureDocument::Take(T_TEXTURE_PIXELS pixels)
{
    m_texture     = std::move(pixels.texture);
    m_original    = std::move(pixels.original);
    m_cuts        = ReadCuts(m_texture.get());
    m_selectedCut = std::nullopt;
}

bool cTextureDocument::Open(T_TEXTURE_PIXELS pixels)
{
    Take(std::move(pixels));
    if (!OpenPixoltWindow(WINDOW_SIZE, WINDOW_SIZE, IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT | IDCMP_REQUESTER_PREVIEW))
        return false;
    // The info line and the view are created before ShowPixels, because Show writes to the one and
    // fills the other.
    m_info = AddInfo();
    AddView("Texture", ITEM_VIEW);

    std::vector<T_MENU_ROW> rows = TextureToolConversionMenu(Texts(), 1);
    rows.insert(rows.begin(), {{1, Texts()[TEXT_SHOW_LEVELS], ITEM_SHOW_LEVELS}, {1, Texts()[TEXT_FILTERING], ITEM_SHOW_FILTERED},
                               {1, Texts()[TEXT_CHROMA_KEY], ITEM_SHOW_CHROMA_KEY, 0, MENU_DISABLED},
                               {1, Texts()[TEXT_HOT_SPOT], ITEM_SHOW_HOT_SPOT},
                               {1, "RGB", ITEM_SHOW_COLOURS}, {1, "Alpha", ITEM_SHOW_ALPHA}, {1},
                               {1, "Search raw...", ITEM_SEARCH_RAW}, {1}});
    rows.insert(rows.end(), {{1}, {1, "Save as...", ITEM_SAVE_LEVELS}});
    AddContextMenu("Texture context", rows);
    ShowPixels();
    return true;
}

void cTextureDocument::ReadAgain()
{
    T_TEXTURE_PIXELS pixels = ReadPixels(State());
    T_TEXTURE*       now    = pixels.texture.get();
    // If the file can't be read now, the document keeps what it has.
    if (!now)
        return;

    // A picture has no place for these.
    if (pixels.original && now->width == m_texture->width && now->height == m_texture->height)
    {
        now->hotX = m_texture->hotX;
        now->hotY = m_texture->hotY;
        CopyCuts(m_texture.get(), now);
    }
    if (pixels.original)
        m_savedAs.clear();      // the picture is another program's now: its texture gets a file of its own
    Take(std::move(pixels));
    SetFile(Path());
    ShowPixels();
}

void cTextureDocument::OnClosed()
{
    cResourceDocument::OnClosed();
    // The textures go with the window, so code that runs after a possible closing has to ask
    // IsOpen before it uses them.
    m_texture  = nullptr;
    m_original = nullptr;
    m_shown    = nullptr;
}

// Under the name of a picture format it is the largest level alone, in full colour, which every format can hold.
static bool WriteTexture(T_TEXTURE* texture, const std::string& path)
{
    if (ExtensionOf(path) == "tex")
        return SaveResourceAs(texture, path.c_str()) != 0;
    const T_HELD<T_TEXTURE> picture = ConvertTexture(texture, MODE_ARGB_8888, 1);
    return picture && SaveResourceAs(picture.get(), path.c_str()) != 0;
}

bool cTextureDocument::Write(const std::string& path)
{
    // A true from WouldLoseLevels ends the saving before anything is written.
    return !WouldLoseLevels(m_texture->textureFlags, path) && WriteTexture(m_texture.get(), path);
}

void cTextureDocument::SaveLevels()
{
    // This is a reference into the config, so the folder of the chosen file is remembered for next
    // time.
    std::string& folder = m_pixolt->config.texturesFolder;
    MakeEntireDirectory(folder.c_str());
    const std::string chosen = AskForFile({.title = "Save mipmap as", .okText = "Save", .cancelText = "Cancel", .folder = folder.c_str(),
                                           .defaultPattern = "*.tex"});
    if (chosen.empty())
        return;
    folder                 = FolderOf(chosen);
    const std::string file = WithExtension(chosen, "tex");
    // Levels without pixels are left out. File numbers run against the level count: with a
    // lastLevel of 8, wall.tex gives wall_8.tex for the largest level, then wall_7.tex and so on.
    for (uint32_t level = 0; level < CountFilledLevels(m_texture.get()); ++level)
    {
        const std::string       path   =
            JoinPath(folder, Formatted("%s_%d.%s", BareNameOf(file).c_str(), m_texture->lastLevel - level, ExtensionOf(file).c_str()));
        // A refusal ends the whole run, as does a failure below; files written before it stay.
        if (!MayReplace(path))
            return;
        const T_HELD<T_TEXTURE> single = TextureOfLevel(m_texture.get(), level);
        if (!single || !MayWriteFile(path.c_str()) || !WriteTexture(single.get(), path))
            return Tell(Texts()[TEXT_ERROR], Texts().With(TEXT_NOT_WRITTEN, path), BOX_ICON_ERROR);
    }
}

// --- Showing

void cTextureDocument::LayOut()
{
    const T_RPOS& user = Window()->user;
    // The sides are held at 1 or more, as a low window can have less height than the info line
    // needs.
    Place(m_view, Area(0, 2, std::max<int32_t>(user.w, 1), std::max(user.h - INFO_HEIGHT - 5, 1)));
    Place(m_info, Area(0, 0, std::max<int32_t>(user.w, 1)));
    Rearrange();
}

void cTextureDocument::ShowPixels()
{
    // The copy is made anew from m_texture, which a change of pixels needs. Show alone will do for
    // the hot spot or for the flags of what is shown.
    m_shown = MakeShownTexture(m_texture.get());
    Show();
}

void cTextureDocument::Show()
{
    constexpr int32_t LEAST_LEVEL = 10, MARGIN = 10, BELOW_AND_ABOVE = 50;      // pixels

    const T_TEXTURE* texture = m_texture.get();
    // Convert compares a requested format with these two values, so they have to follow the
    // texture.
    m_state.mode             = texture->mode;
    m_state.levels           = CountLevels(texture);
    m_hotX                   = texture->hotX;
    m_hotY                   = texture->hotY;
    char size[64];
    // The text is a format string from the tool's texts, so the form that fits these arguments
    // goes along with it. A change to the arguments has to be made in that form too.
    SetGadgetText(m_info, FormatText(CheckedFormat(Texts()[TEXT_TEXTURE_INFO], "%s, (%d,%d), %dx%d %s, %d level%s"),
                                     MemUnit(texture->dataSize, size),
                                     m_hotX, m_hotY, texture->width, texture->height, format_names[texture->mode], int(m_state.levels),
                                     m_state.levels > 1 ? "s" : " "));
    ShowInView(m_shown.get());

    t_Window*  window = Window();
    // The resize flag doubles as a memory of the last layout: it is off while the levels lie in a
    // row. It has to be read before the next line changes it.
    const bool isRow  = !(window->flags & WF_RESIZE);
    window->flags     = m_state.shown & SHOW_LEVELS ? window->flags & ~uint32_t{WF_RESIZE} : window->flags | WF_RESIZE;
    if (m_state.shown & SHOW_LEVELS)
    {
        // A level counts with its side plus 2 pixels, but at least 10. Levels 3 to 5 give 10 + 18
        // + 34, and with the margin 72.
        int32_t width = MARGIN;
        for (uint32_t level = texture->firstLevel; level <= texture->lastLevel; ++level)
            width += std::max((1 << level) + 2, LEAST_LEVEL);
        // A maximised window is restored first, so that the frame is measured and the size set on
        // a normal one.
        if (window->state & WINDOW_MAXIMISED)
            MaxiFFWindow(window, false);
        const int32_t frame = window->rect.h - window->user.h;
        width               = std::max(width, GetFontStringWidth(m_info->font, m_info->name) + 2 * MARGIN);
        // The 5 is the same that LayOut takes off together with INFO_HEIGHT, so the view gets at
        // least the texture's full height.
        SizeWindow(window, int16_t(width), int16_t(texture->height + std::max(frame + INFO_HEIGHT + 5, BELOW_AND_ABOVE)));
    }
    else if (isRow)     // of levels until now: that of a large texture leaves the tool, and takes the borders along
    {
        const T_RPOS place = FitInto(window->rect, window->parent->user);
        ResizeWindow(window, &place);
    }
    LayOut();
}

// The caller has to ask MayDiscard first, since the pixels and cuts held so far are given up here.
void cTextureDocument::ShowPreview(T_HELD<T_TEXTURE> preview)
{
    m_texture     = std::move(preview);
    m_original    = nullptr;
    m_selectedCut = std::nullopt;
    m_cuts.clear();
    SetTitleBarHoverTitle(Window(), m_rawFile.c_str());
    // The document gets a name of its own instead of the raw file's path: dump.bin becomes
    // dump_raw.
    SetUntitled(BareNameOf(m_rawFile) + "_raw");
    // A preview isn't an edit, so the document counts as unmodified although its pixels have
    // changed.
    SetModified(false);
    ShowPixels();
}

// --- Editing

void cTextureDocument::MoveHotSpot(int32_t x, int32_t y)
{
    // The pixels stay as they are, so m_original is kept and the shown copy, which has no hot
    // spot, needn't be rebuilt. Convert takes the hot spot from m_texture and so doesn't lose the
    // move.
    m_texture->hotX = int16_t(x);
    m_texture->hotY = int16_t(y);
    SetModified();
    Show();
}

void cTextureDocument::NoteEditedPixels()
{
    // Convert prefers m_original, which lacks the edit, so it has to go. Later conversions start
    // from the edited pixels.
    m_original = nullptr;
    SetModified();
    ShowPixels();
}

// From the pixels as they were opened: a poorer format that is only tried out costs nothing.
void cTextureDocument::Convert(uint32_t mode, uint32_t levels)
{
    if (mode == m_state.mode && levels == m_state.levels)
        return;
    // Taking a 32-bit texture to RGB 332 and then to RGB 565 makes the 565 from the 32-bit pixels,
    // not from the 332 ones.
    T_HELD<T_TEXTURE> converted = ConvertTexture(m_original ? m_original.get() : m_texture.get(), mode, levels);
    if (!converted)
        return Tell(Texts()[TEXT_ERROR], Formatted("The texture could not be converted to %s.", format_names[mode]), BOX_ICON_ERROR);
    // Hot spot and cuts come from the current texture, because they may have been changed since
    // the original was read.
    converted->hotX = m_texture->hotX;
    converted->hotY = m_texture->hotY;
    CopyCuts(m_texture.get(), converted.get());
    // After the swap, converted holds the former texture. On the first conversion it becomes the
    // original; later the original stays, and the former texture is released on return.
    std::swap(m_texture, converted);
    if (!m_original)
        m_original = std::move(converted);
    SetModified();
    ShowPixels();
}

bool cTextureDocument::PatchColours(const std::string& path, uint32_t level)
{
    const T_HELD<T_TEXTURE> patch = OpenTextureSource(path);
    T_OWN_RASTER            colours;
    if (!patch || !ReadLevel(patch.get(), 0, &colours))
        return false;
    const T_LEVEL from = LevelOf(patch.get(), 0), to = LevelOf(m_texture.get(), level);
    // The colours aren't scaled: the patch has to have exactly the size of the level, and the
    // other levels keep their pixels.
    if (from.width != to.width || from.height != to.height)
    {
        myprintf(0, "PatchMipmapWithTexture: Texture %s not the same size as mipmap %d", path.c_str(), int(m_texture->lastLevel - level));
        return false;
    }
    // Bytes can be copied as they are when the modes agree and no palette is involved. Indices of
    // a patch mean colours of its own palette, so they have to go through ARGB 8888 and be matched
    // to this texture's.
    if (patch->mode != m_texture->mode || patch->palette)
        return WriteLevel(m_texture.get(), level, &colours);
    // Equal mode, width and height make both levels equally large, so to.size fits the source too.
    std::copy_n(from.pixels, to.size, to.pixels);
    return true;
}

bool cTextureDocument::PatchAlpha(const std::string& path, uint32_t level)
{
    const T_HELD<T_BITMAP> mask = OpenOwnBitmap(path);
    const T_LEVEL          to   = LevelOf(m_texture.get(), level);
    // SetLevelAlpha would scale the mask, but a dropped picture stands for one level and has to
    // match it, as in PatchColours.
    if (!mask || !CanEditAlpha(m_texture.get()) || mask->raster.width != to.width || mask->raster.height != to.height)
        return false;
    SetLevelAlpha(m_texture.get(), level, &mask->raster);
    return true;
}

// The level under the pointer, as they lie side by side. With colours hidden it is the alpha that is edited.
void cTextureDocument::Patch(const std::string& path)
{
    const uint32_t count = CountFilledLevels(m_texture.get());
    // With a texture 256 wide, 300 pixels into the row leaves 44 after the largest level, which is
    // less than 128, so level 1 is meant. When the levels aren't shown side by side, x is 0 and
    // level 0 is chosen.
    int32_t        x     = m_state.shown & SHOW_LEVELS ? Window()->mouseX - m_view->screen.x : 0;
    uint32_t       level = 0;
    for (; level + 1 < count && x >= m_texture->width >> level; ++level)
        x -= m_texture->width >> level;
    if (x < 0 || level >= count)
        return;
    // The three colours have to be shown together for this: hiding one of them is enough to turn
    // the drop into an alpha patch.
    if ((m_state.shown & SHOW_COLOURS) == SHOW_COLOURS ? PatchColours(path, level) : PatchAlpha(path, level))
        return NoteEditedPixels();

    const T_LEVEL to = LevelOf(m_texture.get(), level);
    Tell(Texts()[TEXT_ERROR], Formatted("Dropped here, a picture replaces this one. '%s' doesn't have its size of %d x %d.\n"
                                        "Drop it beside the pictures to open it.", NameOf(path).c_str(), int(to.width), int(to.height)),
         BOX_ICON_INFORMATION);
}

bool cTextureDocument::MayEditAlpha()
{
    // CanDo asks whether the mode contains alpha, this whether that alpha can be edited. A command
    // can therefore be offered and still end here with a message.
    if (!CanEditAlpha(m_texture.get()))
        Tell("Generate Alpha Mask", "Cannot generate Alpha mask for this texture format", BOX_ICON_ERROR);
    return CanEditAlpha(m_texture.get());
}

void cTextureDocument::ApplyAlphaMask(const std::string& path)
{
    const T_HELD<T_BITMAP> mask = OpenOwnBitmap(path);
    if (!mask)
        return Tell(Texts()[TEXT_ERROR], Texts().With(TEXT_NOT_OPENED, path), BOX_ICON_ERROR);
    if (!MayEditAlpha())
        return;
    // SetLevelAlpha scales the mask, so one picture serves for the levels of different sizes.
    for (uint32_t level = 0; level < CountFilledLevels(m_texture.get()); ++level)
        SetLevelAlpha(m_texture.get(), level, &mask->raster);
    NoteEditedPixels();
}

// --- Messages

bool cTextureDocument::CanDo(uint32_t item) const
{
    // MODE_A_8 is left out although it contains alpha.
    if (item == ITEM_GENERATE_ALPHA || item == ITEM_OPEN_ALPHA)
        return FormatContainsAlpha(m_texture->mode) && m_texture->mode != MODE_A_8;
    return item == ITEM_SAVE || item == ITEM_SAVE_AS || item == ITEM_CUT || item == ITEM_COPY;
}

uint32_t cTextureDocument::OnMessage(uint32_t item, uint32_t message, void* data)
{
    // The view is null until Open has added it, and a resize that arrives earlier has nothing to
    // lay out.
    if (message == ACT_WINDOW_RESIZE && m_view)
        LayOut();
    else if (message == ACT_RECEIVE_OBJECT && item == DROPPED_FILE)
        Patch(DroppedPath(item, data));
    else if ((message == ACT_REQUESTER_OK || message == ACT_REQUESTER_PREVIEW) && item == ITEM_OPEN_ALPHA)
        for (const std::string& path : m_pixolt->OnSelector(message, data))
            ApplyAlphaMask(path);
    return cResourceDocument::OnMessage(item, message, data);
}

uint32_t cTextureDocument::OnItem(uint32_t item, uint32_t action, void* data)
{
    // The distance from the base item is the value itself: ITEM_LEVELS + 3 asks for three levels
    // in the present mode, while a format item keeps the level count.
    if (IsFormatItem(item))
        Convert(item - ITEM_FORMAT, m_state.levels);
    else if (IsLevelsItem(item))
        Convert(m_state.mode, item - ITEM_LEVELS);
    else if (item == ITEM_SAVE_LEVELS)
        SaveLevels();
    else if (item == ITEM_CUT)
        OpenCutWindow(this);
    else if (item == ITEM_COPY)
        CopyLargestLevel(m_texture.get());
    else if (item == ITEM_SEARCH_RAW && MayDiscard() && IsOpen())
        OpenRawSearchWindow(this);
    else if (item == ITEM_OPEN_ALPHA && MayEditAlpha())
        m_pixolt->OpenPictureSelector(Window(), item, "Open Alpha Mask", "*.bmp");
    else if (item == ITEM_GENERATE_ALPHA && MayEditAlpha())
    {
        // The alpha is written into m_texture itself, so the original and the shown copy are out
        // of date until NoteEditedPixels has run.
        GenerateAlpha(m_texture.get());
        NoteEditedPixels();
    }
    // An action above may have closed the document, and then the base class is no longer called
    // and the result is 0.
    return IsOpen() && cResourceDocument::OnItem(item, action, data);
}
