// A script of lens flares in the lens-flare editor. The preview shows the current one round a sun that the right button drags.
#pragma once

#include "tools/script_editor/script_document.h"
#include "vision/sfx/lens_flare.h"

// Of an image, and of a preview, which shows the images from DETAIL_LOW up to its own.
enum T_FLARE_DETAIL : uint16_t { DETAIL_OFF, DETAIL_LOW, DETAIL_MEDIUM, DETAIL_HIGH };

enum T_FLARE_COMMAND : uint32_t
{
    FLARE_DETAIL = 768,     // and the detail
    FLARE_EDIT_INFO = 772,
};

class cFlareDocument : public cScriptDocument
{
public:
    cFlareDocument(cScriptEditor* editor, T_TEXTURE* sun);

    void RunCommand(uint32_t item) override;

    uint16_t detail = DETAIL_HIGH;

private:
    bool     WriteScript(const std::string& path) override;
    void     Read(const std::string& path) override;
    t_Node*  NewElement(const char* name) override;
    STRING*  NameOfElement(t_Node* element) override;
    bool     TakeFile(uint32_t id, const std::string& path, const std::string& name) override;
    void     DrawPreview(const T_RPOS& visible) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    void DrawFlare(const T_RPOS& visible, const fvector& sun) const;
    void MarkImage(const T_RPOS& visible, const fvector& sun);

    T_GLIMMET*       Current() const { return static_cast<T_GLIMMET*>(m_current); }
    T_GLIMMET_IMAGE* Image();       // the current one; null when the flare has none

    // --- flare_controls.cpp
    void     ListControls() override;
    void     ListHaloControls(T_GLIMMET* flare);
    void     ListSlots(const T_GLIMMET* flare);
    void     ListImageControls(T_GLIMMET* flare);
    void     OnControl(uint32_t item, uint32_t action, const t_gadget* gadget) override;
    void     OnColour(uint32_t id) override;
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     ChooseSlot(uint32_t slot);
    void     DeleteSlot(uint32_t slot);

    static float WidthOf(const T_TEXTURE* picture);     // pixels at scale 1; a usual width while there is none

    static constexpr uint32_t ID_HALO = 1, ID_BANK = 2, ID_COLOUR = 4;

    T_TEXTURE*      m_sun;              // the editor's; may be null
    uint32_t        m_image = 0;
    T_EDITED_COLOUR m_colour;
    T_GLIMMET       m_none = {};        // what the controls show without a current flare
};
