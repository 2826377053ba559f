// One palette in a window of the palette tool.
#pragma once

#include "tools/frame/document.h"
#include "tools/palette/swatches.h"

std::string PalettesFolder();

class cPaletteDocument : public cDocumentWindow
{
public:
    // Takes the palette's use over. Without a path it has no file, and goes by the palette's name.
    static cPaletteDocument* Open(cTool* tool, T_PALETTE* palette, const std::string& path);

    void Import(const std::vector<uint32_t>& colours);
    void Export();

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

private:
    using cDocumentWindow::cDocumentWindow;

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     OnClosed() override;
    bool     Write(const std::string& path) override;

    bool NotePlace();       // false: it is as before

    cSwatches m_swatches;
};
