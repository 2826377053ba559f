// One texture: its conversion, levels, hot spot, alpha and cuts.
#pragma once

#include <optional>

#include "plugins/pixolt/cuts.h"
#include "plugins/pixolt/document.h"

struct T_TEXTURE_PIXELS
{
    T_HELD<T_TEXTURE> texture, original;
};

class cTextureDocument final : public cResourceDocument
{
public:
    cTextureDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);
    bool Open(T_TEXTURE_PIXELS pixels);

    bool CanDo(uint32_t item) const override;
    void ReadAgain() override;

    // --- For the cut window. While that is open, mouse and keys work on the cuts.
    const T_TEXTURE*    Texture() const { return m_texture.get(); }
    const T_PIXEL_CUTS& Cuts() const { return m_cuts; }
    void                SetCuts(const T_PIXEL_CUTS& cuts);
    void                EndCutting();

    int32_t cutStepX = 16, cutStepY = 16;       // pixels

    // --- For the raw search. A preview takes the texture's place, and the document no longer has a file to be saved over.
    const std::string& RawFile() const { return m_rawFile; }
    void               ShowPreview(T_HELD<T_TEXTURE> preview);

private:
    bool     Write(const std::string& path) override;
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnClosed() override;
    void     Show() override;
    void     MoveHotSpot(int32_t x, int32_t y) override;

    void Take(T_TEXTURE_PIXELS pixels);
    void LayOut();
    void ShowPixels();
    void NoteEditedPixels();
    void Convert(uint32_t mode, uint32_t levels);
    void SaveLevels();
    void Patch(const std::string& path);
    bool PatchColours(const std::string& path, uint32_t level);
    bool PatchAlpha(const std::string& path, uint32_t level);
    bool MayEditAlpha();
    void ApplyAlphaMask(const std::string& path);

    // In cutting.cpp.
    void   DrawOverView() override;
    bool   OnMouse(const T_MOUSE_MSG& mouse) override;
    bool   OnKey(const T_KEY_MSG& key) override;
    T_RPOS PlaceOfCut(const T_PIXEL_CUT& cut) const;
    bool   IsCutting() const;

    T_HELD<T_TEXTURE> m_texture;
    T_HELD<T_TEXTURE> m_original;       // what conversions start from, until pixels are edited; null: the texture itself
    T_HELD<T_TEXTURE> m_shown;
    t_gadget*         m_info = nullptr;
    std::string       m_rawFile;

    T_PIXEL_CUTS          m_cuts;
    std::optional<size_t> m_selectedCut;
};

void OpenCutWindow(cTextureDocument* document);
void OpenRawSearchWindow(cTextureDocument* document);
