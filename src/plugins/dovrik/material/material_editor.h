// "Material Editor": eight samples, and the material of the current one edited in place. Two parts below them fold open
// and shut: its colours and numbers, and its maps.
#pragma once

#include "plugins/dovrik/windows/panel.h"
#include "tools/viewport/view_drawing.h"

struct T_TEXSEL;

class cMaterialEditor : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;
    using T_SAMPLES = std::array<T_MATERIAL*, MATERIAL_SAMPLES>;

    static cMaterialEditor* Show(WorldToolState& tool);

    void ForgetScene() override;
    void ChooseColour(uint32_t colour);

    const T_SAMPLES& Samples() const { return m_samples; }
    void             SetSamples(const T_SAMPLES& samples);
    uint16_t         Slot() const { return Config().slot; }

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;       // of its parts too
    bool     OnKey(const T_KEY_MSG& key) override;

    static constexpr int16_t  WIDTH = 400, FOLDED_HEIGHT = 24;
    static constexpr uint32_t COLOURS = 3;              // ambient, diffuse, specular
    static constexpr uint32_t CHANNELS = 6, NUMBERS = 5;

private:
    enum T_ITEM : uint32_t
    {
        ID_TEXTURE = 0,
        ITEM_NUMBER_SPINNER = 0x10, ITEM_CURVE = 22, ITEM_NAME = 39, ITEM_CHANNEL_SPINNER = 0xC0,
        ITEM_MAP = 0x100,       // 16 item codes for each
        ITEM_SAMPLE = 0xAA00, ITEM_GET = 0xBB00, ITEM_RESET_MATERIAL = 0xBB03,
        ITEM_COLOUR = 0xCA00,   // also the ids of their selectors
        ITEM_TWO_SIDED = 0xCB00, ITEM_WIRE, ITEM_CURRENT_COLOUR = 0xCC00, ITEM_CHANNEL_TEXT = 0xCF00, ITEM_NUMBER_TEXT = 0xD010,
        ITEM_FOLD_BASIC = 0xEB00, ITEM_FOLD_MAPS = 0xEB02,
    };

    void AddGadgets() override;
    void Refresh() override;
    void OnSelector(uint32_t id, uint32_t message) override;
    void OnTerminate() override;
    void OnClosed() override;

    T_MATERIAL_EDITOR_CONFIG& Config() const { return m_tool.config.materials; }
    T_MATERIAL*               Material() const { return m_samples[Slot()]; }

    void    Fold();
    void    BindSamples();
    void    ChooseSample(uint16_t slot);
    void    ResetMaterial(T_MATERIAL* material, uint32_t slot);
    void    DrawSample(uint32_t slot, const T_RPOS& area);
    void    ShowMaterial();
    void    Apply(T_MATERIAL* material);
    void    EndSelectors(bool keep);
    int32_t TakeSpin() const;       // how far a spinner was dragged up

    static void AddSpinner(cToolWindow& part, const char* name, uint32_t item, int32_t x, int32_t y);

    // --- material_values.cpp
    void AddValueGadgets();
    void ReadColours();
    void ShowValues();
    bool OnValueItem(uint32_t item, uint32_t action, const t_gadget* gadget);
    void TakeColour(uint32_t colour, bool withOpacity);
    void SetChannel(uint32_t channel, float value);
    void DrawCurve(const T_RPOS& area) const;

    // --- material_maps.cpp
    void AddMapGadgets();
    void ShowMaps();
    bool OnMapItem(uint32_t item, const t_gadget* gadget);
    void SetMap(T_MATERIAL* material, uint32_t slot, T_TEXTURE* texture);
    void UseMap(uint32_t slot, bool used);
    void ConvertMap(uint32_t slot, uint32_t mode, uint32_t levels);
    void ChooseTexture(uint32_t slot);
    void OnTextureSelector(uint32_t message);

    bool           IsDefault(const T_MATERIAL* material) const;     // of a sample without one of the scene's materials
    T_UNUSED_MAPS& UnusedMapsOf(const T_MATERIAL* material);

    // While the texture selector is open.
    struct T_TEXTURE_CHOICE
    {
        T_TEXSEL*   selector;
        T_MATERIAL* material;
        uint32_t    slot;
        T_TEXTURE*  before;     // one use; may be null
    };

    cToolWindow*    m_basic = nullptr;
    cToolWindow*    m_maps = nullptr;
    t_scene*        m_sampleScene = nullptr;        // null when it is missing
    T_SAMPLES       m_samples = {};
    T_MATERIAL      m_defaults[MATERIAL_SAMPLES] = {};      // for samples that the scene has no material for
    std::string     m_defaultNames[MATERIAL_SAMPLES];
    T_UNUSED_MAPS   m_unusedMaps;                           // of those
    cCachedView     m_pictures[MATERIAL_SAMPLES];
    T_EDITED_COLOUR m_colours[COLOURS];
    char            m_name[64] = {}, m_channelTexts[CHANNELS][8] = {}, m_numberTexts[NUMBERS][8] = {};
    char            m_amountTexts[MATERIAL_SLOTS][8] = {};

    std::optional<T_TEXTURE_CHOICE> m_choice;
};
