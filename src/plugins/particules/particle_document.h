// A script of particle systems in the particle editor. Those that are selected in its list burn in the preview.
#pragma once

#include "tools/script_editor/script_document.h"
#include "vision/scene/context.h"
#include "vision/sfx/particle.h"

enum T_PARTICLE_COMMAND : uint32_t
{
    PARTICLE_CUT = 512, PARTICLE_COPY, PARTICLE_PASTE, PARTICLE_DELETE, PARTICLE_MATERIAL, PARTICLE_TEXTURE_GROUP, PARTICLE_ATTACH,
    PARTICLE_SMALL_PANE = 768, PARTICLE_PANE_ON_RIGHT,
};

class cParticleDocument : public cScriptDocument
{
public:
    explicit cParticleDocument(cScriptEditor* editor);

    void RunCommand(uint32_t item) override;
    void SetAlpha(uint32_t state, uint8_t alpha);

    t_Particule_base* Current() const { return static_cast<t_Particule_base*>(m_current); }
    const t_List&     Systems() const { return m_elements; }

private:
    bool     WriteScript(const std::string& path) override;
    void     Read(const std::string& path) override;
    t_Node*  NewElement(const char* name) override;
    STRING*  NameOfElement(t_Node* element) override;
    bool     TakeFile(uint32_t id, const std::string& path, const std::string& name) override;
    void     DrawPreview(const T_RPOS& visible) override;
    bool     TakeSlider(uint32_t item) override;
    void     OnClosed() override;

    void DeleteCurrent();
    void Paste();
    void StartPreview();
    void AimCamera(const T_RPOS& visible);

    // --- particle_controls.cpp
    void ListControls() override;
    void ListColourControls(t_Particule_base* system);
    void OnControl(uint32_t item, uint32_t action, const t_gadget* gadget) override;
    void OnColour(uint32_t id) override;
    void SetColour(uint32_t state, uint32_t colour);

    static constexpr uint32_t STATES = 6;       // of the seven colours
    static constexpr uint32_t ID_TEXTURE = 1, ID_COLOUR = 3;

    t_Handler*       m_stepper = nullptr;       // among the control handlers; made with the first preview, as the next
    t_scene*         m_stage = nullptr;         // nothing but a white light
    T_3D_CONTEXT     m_context = {};
    T_EDITED_COLOUR  m_colours[STATES];
    t_Particule_base m_none = {};               // what the controls show without a current element

    std::map<const t_Node*, T_PARTICULE_EMITTER> m_emitters;
};

void OpenImageGroupWindow(cParticleDocument* document);
void OpenAttachWindow(cParticleDocument* document);
void OpenAlphaPopup(cParticleDocument* document, uint32_t state, const T_RPOS& swatch);

// --- The clipboard type "Particule". Copy takes a system, paste the list that gets it.
constexpr uint32_t CLIP_PARTICULE = 0x50415254;

void RegisterParticleClipboard();
