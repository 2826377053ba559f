// "Sim": the numbers of a crash test, each with a slider and a text field.
#include <numbers>

#include "intuition/gadget/slider.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"

namespace
{
constexpr float    PI = std::numbers::pi_v<float>;
constexpr int32_t  STEPS = 1000;
constexpr uint32_t ITEM_ALGORITHM = 21, ITEM_START = 43;

// One row of controls. The three item ids must be unique over the whole window, because OnItem
// finds the row by comparing the incoming id with them.
struct T_PARAMETER
{
    const char* label;
    const char* hint;
    uint32_t    labelItem, sliderItem, textItem;
    // The amount one slider notch adds. With STEPS notches the slider covers lowest to lowest +
    // 1000 * step: Ra runs from 1 to 11, "H angle" from -PI to PI.
    float       step;
    float       lowest = 0.0f;
};

// The row number is also the index into crashTest.parameters and m_texts, so the order must follow
// that of the parameters. The assertion below compares only the counts and does not notice two
// swapped rows.
constexpr T_PARAMETER PARAMETERS[] = {
    {"Kh", "Elasticity modulus", 1, 11, 49, 0.05f},
    {"Kd", "Damping factor", 2, 12, 50, 0.001f},
    {"Ra", "Elastic limit", 3, 13, 51, 0.01f, 1.0f},
    {"Rm", "Maximal elongation", 4, 14, 52, 0.01f, 1.0f},
    {"Kep", "Elasto-plastic constant", 5, 15, 53, 0.05f},
    {"Kr", "Rotation constant (bend)", 6, 16, 54, 0.2f},
    {"Krep", "elasto-plastic rotation constant", 29, 33, 25, 0.2f},
    {"BRa", "Maximal elastic delta angle (bend)", 9, 19, 57, PI / STEPS},
    {"BRm", "Maximal delta angle (bend)", 10, 20, 58, PI / STEPS},
    {"ooVmass", "one over vertice global mass", 7, 17, 55, 0.1f},
    {"g", "acceleration g", 8, 18, 56, 1.0f},
    {"H angle", "Collision horizontal angle", 30, 34, 26, 2 * PI / STEPS, -PI},
    {"V angle", "Collision vertical angle", 31, 35, 27, PI / STEPS, -PI / 2},
    {"Strength", "Collision strength", 32, 36, 28, 10.0f},
    {"Distance", "Collision distance", 37, 39, 41, 2.0f},
    {"Speed", "Collision speed", 38, 40, 42, 5.0f},
};
static_assert(std::size(PARAMETERS) == std::size(T_CRASH_TEST{}.parameters));

constexpr std::pair<const char*, const char*> ALGORITHMS[] = {
    {"Pivot", "Select pivot algorithm"},
    {"Oriented Elasticity", "Select oriented elasticity algorithm"},
    {"Unoriented Elasticity", "Select unoriented elasticity algorithm"},
    {"Bend+unoriented", "Select bend+unoriented elasticity algorithm"},
};

class cCrashWindow : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    // Each text field is given its own buffer here: Refresh writes the formatted value into it and
    // OnItem parses it again.
    char m_texts[std::size(PARAMETERS)][32] = {};
};

void cCrashWindow::AddGadgets()
{
    constexpr int32_t row = 20;
    int32_t           y = 8;
    for (size_t i = 0; i < std::size(PARAMETERS); ++i, y += row)
    {
        const T_PARAMETER& parameter = PARAMETERS[i];
        Add(GADGET_TYPE_TEXT, parameter.label, parameter.labelItem, Area(8, y, 63), {.hover_text = parameter.hint});
        AddSlider(*this, parameter.hint, parameter.sliderItem, Area(74, y, 116), 0, STEPS);
        AddTextField(*this, parameter.label, parameter.textItem, Area(198, y - 1, 72), m_texts[i]);
    }

    Add(GADGET_TYPE_GROUP, "Mode", 0, Area(6, y + 2, 264, 98));
    // The four buttons share one id, and their order is the algorithm number stored in crashTest.
    // The y of the last row carries over: after 16 rows it is 328, so the buttons stand at 347,
    // 366, 385 and 404.
    for (const auto& [name, hint] : ALGORITHMS)
        Add(GADGET_TYPE_RADIOBUTTON, name, ITEM_ALGORITHM, Area(16, y += row - 1), {.hover_text = hint});
    Add(GADGET_TYPE_BUTTON, "Crash test", ITEM_START, Area(6, y + 30, 116, 22),
        {.flags = GADGET_FLAGS_DISABLED, .hover_text = "start crash test"});

    // Scene() needs no check here, as the panel is opened with needsScene set.
    m_tool.crashCurve.BuildOnce(FirstOf<t_object>(m_tool.Scene()->root.subResources));
    m_tool.Redraw();
}

void cCrashWindow::Refresh()
{
    ChooseRadioButton(*this, ITEM_ALGORITHM, m_tool.crashTest.algorithm);
    for (size_t i = 0; i < std::size(PARAMETERS); ++i)
    {
        const float value = m_tool.crashTest.parameters[i];
        SetFieldText(m_texts[i], Formatted("%3.3f", value));
        // The inverse of the sum in OnItem: an Ra of 6 gives (6 - 1) / 0.01, notch 500.
        SetSlider(Gadget(PARAMETERS[i].sliderItem), (value - PARAMETERS[i].lowest) / PARAMETERS[i].step);
    }
}

uint32_t cCrashWindow::OnItem(uint32_t item, uint32_t, void* data)
{
    if (item == ITEM_ALGORITHM)
        m_tool.crashTest.algorithm = ChoiceOf(static_cast<t_gadget*>(data));
    for (size_t i = 0; i < std::size(PARAMETERS); ++i)
    {
        // Notch 500 of Ra gives 1 + 500 * 0.01 = 6.
        if (item == PARAMETERS[i].sliderItem)
            m_tool.crashTest.parameters[i] = PARAMETERS[i].lowest + SliderOf(Gadget(item))->value * PARAMETERS[i].step;
        else if (item == PARAMETERS[i].textItem)
            m_tool.crashTest.parameters[i] = float(TypedNumber(m_texts[i], 0));
    }
    // Slider and text field show the same number, so whichever was used, the other has to follow.
    // A typed number also comes back with three decimals.
    Refresh();
    return 1;
}
}

void WorldToolCrashTestWindow(WorldToolState& tool)
{
    ShowPanel<cCrashWindow>(tool, {"Sim", {551, 50, 276, 462}, ICON_VIEWS, PANEL_NOT_KEPT, true, WF_ALTF4});
}
