// "Lighting options": which lights shine, and the calculation of stored shadows.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/scene/shadow_bake.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"
#include "vision/scene/light.h"

namespace
{
enum T_ITEM : uint32_t
{
    ITEM_USE = 1, ITEM_LIST, ITEM_CALCULATE = 16, ITEM_SAVE_MAPS, ITEM_BLUR, ITEM_PASSES_TEXT, ITEM_RADIUS_TEXT, ITEM_PASSES, ITEM_RADIUS,
};

// One bit of lightMask for each light, in the order of the scene's list. Later lights have no bit;
// they are shown as marked and cannot be switched here.
constexpr uint32_t MASKED_LIGHTS = 32;

constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_GROUP, "Lights", {4, 2, 192, 184}},
    {GADGET_TYPE_BUTTON, "Properties", {12, 157, 176, 20}, 3},
    {GADGET_TYPE_GROUP, "Shadows", {4, 190, 192, 150}},
    {GADGET_TYPE_GROUP, "Blur", {12, 252, 176, 80}},
};

class cLighting : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    void ShowSettings();
    void SwitchLights();
    void CalculateShadows();
    void SaveMaps();
};

// The check boxes and sliders get their state only here; what ShowSettings renews later are the
// radio buttons, the two labels and the "Calculate shadows" button.
void cLighting::AddGadgets()
{
    AddFixedControls(*this, FIXED);
    AddRadioButtons(*this, {"Use all lights", "Use selected lights"}, ITEM_USE, {12, 19, 0, 18});
    AddListBox(*this, "Light List", ITEM_LIST, {12, 58, 176, 94}, LIST_MULTIPLE);
    AddButton(*this, "Calculate shadows", ITEM_CALCULATE, {12, 207, 176, 20});
    AddCheckBox(*this, "Save maps", ITEM_SAVE_MAPS, {12, 232}, m_tool.HasFlag(WORLD_SAVE_MAPS));
    AddCheckBox(*this, "Enable", ITEM_BLUR, {20, 268}, m_tool.HasFlag(WORLD_BLUR));
    AddLabel(*this, "", ITEM_PASSES_TEXT, {20, 289, 80});
    AddLabel(*this, "", ITEM_RADIUS_TEXT, {20, 309, 80});
    // Positions 0 to 8 stand for 1 to 9 passes, so OnItem adds the 1 back.
    SetSlider(AddSlider(*this, "Passes of the blur", ITEM_PASSES, {104, 289, 76}, 0, 8), m_tool.config.blurPasses - 1.0f);
    // Only two positions: 0 is a radius of 4, 1 is a radius of 8.
    SetSlider(AddSlider(*this, "Neighbours of a texel in the blur", ITEM_RADIUS, {104, 309, 76}, 0, 1), m_tool.config.blurRadius == 8);
}

void cLighting::ShowSettings()
{
    ChooseRadioButton(*this, ITEM_USE, m_tool.HasFlag(WORLD_SELECTED_LIGHTS));
    SetGadgetText(Gadget(ITEM_PASSES_TEXT), Formatted("N pass : %d", m_tool.config.blurPasses).c_str());
    SetGadgetText(Gadget(ITEM_RADIUS_TEXT), Formatted("N radius : %d", m_tool.config.blurRadius).c_str());
    // This window also opens without a scene. CalculateShadows uses the edited scene unchecked and
    // relies on its button being disabled then.
    SetEnabled(Gadget(ITEM_CALCULATE), m_tool.Scene());
}

void cLighting::Refresh()
{
    // Masking the type with 3 keeps the index inside these four entries.
    constexpr uint16_t icons[] = {ICON_BULB, ICON_POINT_LIGHT, ICON_BULB, ICON_SUN};       // by the light's type

    ShowSettings();
    EmptyListBox(Gadget(ITEM_LIST));
    if (!m_tool.Scene())
        return;
    uint32_t number = 0;
    for (const T_LIGHT* light : m_tool.Scene()->lights)
    {
        // The shift is reached only for numbers below 32, as a wider one is undefined. A mask of 5
        // marks the lights 0 and 2.
        SetMarked(AddListLine(*this, Gadget(ITEM_LIST), light->name, icons[light->type & 3]),
                  number >= MASKED_LIGHTS || m_tool.config.lightMask >> number & 1);
        ++number;
    }
}

// Carries the marks of the list back into the mask. An entry's place is taken as its light's
// number, which works because Refresh adds the lines in the order of the scene's lights.
void cLighting::SwitchLights()
{
    if (!m_tool.Scene())
        return;
    uint32_t number = 0;
    // The number grows only inside the condition, so it stops at 32 and further entries are passed
    // over. Bits beyond the end of a shorter list keep their value.
    for (const T_LISTBOX_ENTRY* entry : ListBoxOf(Gadget(ITEM_LIST))->entries)
        if (number < MASKED_LIGHTS)
            SetFlagsFromCondition(&m_tool.config.lightMask, entry->flags & ENTRY_SELECTED, 1u << number++);
    WorldToolApplyLightMask(m_tool.config, m_tool.Scene());
}

// Called after a calculation and when the box is ticked, so ticking it later also saves the
// shadows already there. The message appears only if the saving itself was tried and failed.
void cLighting::SaveMaps()
{
    if (m_tool.HasFlag(WORLD_SAVE_MAPS) && m_tool.Scene() && !WorldToolSaveShadowMaps(*m_tool.Edited()))
        Tell("Scene tool", "The shadow maps could not be saved.", BOX_ICON_ERROR);
}

// Each report shows a frame: one for every five percent is enough.
void cLighting::CalculateShadows()
{
    constexpr uint32_t  step = 5;
    // A blur that is switched off is passed on as zero passes; the configured count stays for the
    // next time.
    const T_SHADOW_BLUR blur = {m_tool.HasFlag(WORLD_BLUR) ? m_tool.config.blurPasses : 0u, m_tool.config.blurRadius};
    t_Window*           bar = NewProgressBar("Calculating shadows...", 100);
    // No percentage divided by 5 gives this number, so the first report is always shown.
    uint32_t            shown = UINT32_MAX;
    WorldToolCalcShadows(*m_tool.Edited(), blur, [&](const char* name, uint32_t percent)
    {
        // Reports are grouped by percent / 5: 10 to 14 are all group 2, and only the first of them
        // updates the bar. A skipped report returns false, a shown one the answer of
        // UpdateProgressBar.
        return std::exchange(shown, percent / step) != percent / step
            && UpdateProgressBar(bar, percent, Formatted("%s\n %u/100 done", name, percent).c_str());
    });
    KillProgressBar(bar);

    // A new box brings an object and a material.
    SendMessageToAllWindowList(&m_tool.Window()->children, ACT_INTERNAL_REBUILD);
    // The maps are written last, after the bar is gone and the other windows have been told of the
    // new contents.
    SaveMaps();
}

uint32_t cLighting::OnItem(uint32_t item, uint32_t, void* data)
{
    const auto* gadget = static_cast<const t_gadget*>(data);
    switch (item)
    {
    case ITEM_USE:       m_tool.SetFlag(WORLD_SELECTED_LIGHTS, ChoiceOf(gadget) == 1); SwitchLights(); break;
    case ITEM_LIST:      SwitchLights(); break;
    case ITEM_CALCULATE: CalculateShadows(); break;
    case ITEM_SAVE_MAPS: m_tool.SetFlag(WORLD_SAVE_MAPS, gadget->value); SaveMaps(); break;
    case ITEM_BLUR:      m_tool.SetFlag(WORLD_BLUR, gadget->value); break;
    case ITEM_PASSES:    m_tool.config.blurPasses = static_cast<uint16_t>(SliderOf(gadget)->value + 1); break;
    case ITEM_RADIUS:    m_tool.config.blurRadius = SliderOf(gadget)->value ? 8 : 4; break;
    }
    // Runs for each item, so that the labels follow the sliders and show the stored number, not
    // the slider's position.
    ShowSettings();
    m_tool.Redraw();
    return 1;
}
}

void WorldToolLightingWindow(WorldToolState& tool)
{
    ShowPanel<cLighting>(tool, {"Lighting options", {194, 245, 200, 344}, ICON_BULB, PANEL_LIGHTS});
}
