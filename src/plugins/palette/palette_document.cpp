/*
 * Shows one palette in a window inside a tool, and saves, imports and exports its colours. Open
 * makes the document and its window, then hands the palette to m_swatches, through which the other
 * methods reach it. The window's place is kept in the palette itself, so a move or resize counts
 * as a change to the document. Other messages go to the swatches first and to the base window only
 * if they return 0.
 */
#include "plugins/palette/palette_document.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "exec/file/file.h"
#include "host/files/files.h"
#include "intuition/dialog/message_box.h"
#include "tools/frame/paths.h"

enum T_DOCUMENT_TEXT : uint32_t
{
    TEXT_SAVE_TITLE = 0, TEXT_QUESTION = 3, TEXT_QUESTION_TITLE = 4, TEXT_FAILURE = 12, TEXT_NOT_SAVED = 13,
};

std::string PalettesFolder()
{
    return MakePathFromResources("Palettes")->text;
}

cPaletteDocument* cPaletteDocument::Open(cTool* tool, T_PALETTE* palette, const std::string& path)
{
    constexpr int32_t IN_REACH = 32;        // pixels of the window that stay inside the tool's

    const cTexts texts("Palette");
    auto* document =
        new cPaletteDocument(tool, {"pal", PalettesFolder(), 1, texts[TEXT_QUESTION_TITLE], texts[TEXT_QUESTION], texts[TEXT_SAVE_TITLE]});
    if (path.empty())
        document->SetUntitled(palette->name);
    else
        document->SetFile(path);

    const T_RPOS& room   = tool->Window()->user;
    const T_RPOS  stored = path.empty() ? Area(8, 8) : palette->place;
    // The stored place is pulled back into the tool's present size: with a room 400 wide, an x of
    // 900 becomes 368, and a negative one becomes 0.
    const T_RPOS  place  = Area(std::max(std::min<int32_t>(stored.x, room.w - IN_REACH), 0),
                                std::max(std::min<int32_t>(stored.y, room.h - IN_REACH), 0), 256, 256);
    if (!document->OpenDocumentWindow(cSwatches::MASK | IDCMP_TITLEBAR, place))
    {
        // Open has taken the palette's use over, so it must give it back when there is no window
        // to hold it.
        RemoveResource(palette);
        return nullptr;
    }
    document->m_swatches.Open(document, palette);
    document->m_swatches.FitWindow();
    if (path.empty())
        document->NotePlace();

    // From here on it is the user who moves it.
    document->Window()->mask |= IDCMP_WINDOW_MOVE | IDCMP_WINDOW_RESIZE;
    return document;
}

void cPaletteDocument::OnClosed()
{
    m_swatches.Close();
}

bool cPaletteDocument::NotePlace()
{
    const t_Window* window = Window();
    const T_RPOS    place  = {window->relative.x, window->relative.y, window->rect.w, window->rect.h};
    // The new place is stored and the old one compared with it, so a message that changes nothing
    // doesn't mark the document as modified.
    const T_RPOS    before = std::exchange(m_swatches.Palette()->place, place);
    return memcmp(&place, &before, sizeof(place)) != 0;
}

bool cPaletteDocument::Write(const std::string& path)
{
    return SaveResourceAs(m_swatches.Palette(), path.c_str()) != 0;
}

// Unused entries of a picture's palette are black, so that comes only once.
void cPaletteDocument::Import(const std::vector<uint32_t>& colours)
{
    // The test ignores the top byte, so 0xFF000000 and 0 are both black. The first black finds the
    // flag false and is added; later ones are skipped.
    bool hasBlack = false;
    for (const uint32_t packed : colours)
    {
        if ((packed & 0xFFFFFF) == 0 && std::exchange(hasBlack, true))
            continue;
        T_RGBA colour;
        IntToRGBA(packed, &colour);
        m_swatches.Add(colour);
    }
    m_swatches.FitWindow();
}

void cPaletteDocument::Export()
{
    std::string text;
    for (const T_PALETTE_ENTRY& entry : m_swatches.Palette()->entries)
        text += Formatted("0x%x\r\n", GetConstantTRGBA(&entry.colour));
    const std::string path = JoinPath(PalettesFolder(), Name() + ".txt");
    MakeEntireDirectory(PalettesFolder().c_str());
    // A no from MayReplace ends here as quietly as a success; only a file that can't be written
    // leads to the message.
    if (!MayReplace(path) || (MayWriteFile(path.c_str()) && SaveFile(path.c_str(), text.data(), text.size()) == FILE_OK))
        return;
    const cTexts texts("Palette");
    Tell(texts[TEXT_FAILURE], texts.With(TEXT_NOT_SAVED, path), BOX_ICON_ERROR);
}

uint32_t cPaletteDocument::OnMessage(uint32_t item, uint32_t message, void* data)
{
    switch (message)
    {
    case ACT_TITLEBAR:
        m_swatches.FitWindow();
        return 1;
    case ACT_WINDOW_MOVE:
    case ACT_WINDOW_RESIZE:     // also of new fonts, which leave it where it is
        if (NotePlace())
            SetModified();
        return 1;
    default:
        return m_swatches.OnMessage(item, message, data) || cDocumentWindow::OnMessage(item, message, data);
    }
}

uint32_t cPaletteDocument::OnItem(uint32_t item, uint32_t, void*)
{
    return m_swatches.OnItem(item);
}
