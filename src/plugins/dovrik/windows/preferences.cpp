// "Preferences" and "Viewport options".
#include "intuition/intuition.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"
#include "vision/scene/animation.h"

namespace
{
// Two option panels that write straight into the tool's settings, with no Ok or Cancel: one edits
// the tool's config, the other the lighting mode and LOD bias of the current viewport. Controls
// are made in AddGadgets, filled from the settings in Refresh or Draw, and read back in OnItem,
// which then redraws the tool. Both panels inherit closing on Escape. The loading options come
// from one table that serves both to build the check boxes and to read them. The functions at the
// end open the panels, one of them going straight on to the colour selector.
class cOptionsPanel : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

private:
    // Returns true for Escape alone, so any other key is reported as not handled here.
    bool OnKey(const T_KEY_MSG& key) override
    {
        if (key.key == KEY_ESCAPE)
            AskToClose();
        return key.key == KEY_ESCAPE;
    }
};

// --- Preferences

enum T_PREFERENCES_ITEM : uint32_t
{
    // These codes share one number space with the item codes in LOAD_BOXES, so a new entry must
    // avoid those as well.
    ID_NORMALS_COLOUR = 1, ITEM_NORMALS_LENGTH, ITEM_AXIS_LENGTH = 4, ITEM_NORMALS_TEXT = 6, ITEM_AXIS_TEXT, ITEM_SPEED = 10,
    ITEM_TYPED,     // both text fields
    ITEM_WELD = 17, ITEM_NORMALS_COLOUR = 194,
};

constexpr float WELD_STEP = 0.001f, FARTHEST_WELD = 10.0f;      // metres
constexpr int   FASTEST = 60;

struct T_LOAD_BOX
{
    const char* text;
    uint32_t    item;
    uint32_t    options;        // T_LOAD_OPTIONS
    // The box is ticked when the flag is clear, for flags that switch something off.
    bool        isInverse = false;
};

// AddGadgets and OnItem both walk this table, so a new loading option needs a line here and no
// code, as long as the group box has room for another 18 pixels.
constexpr T_LOAD_BOX LOAD_BOXES[] = {
    {"Weld vertices", 33, LOAD_WELD},
    {"Initial lighting", 34, LOAD_NO_LIGHTING, true},
    {"Build collision database", 36, LOAD_COLLISION},
    {"Search for file objects", 40, LOAD_OBJECT_FILES},
    {"Cut in blocks", 64, LOAD_BLOCKS},
};

constexpr T_FIXED_CONTROL PREFERENCES_FIXED[] = {
    {GADGET_TYPE_GROUP, "Lines size", {4, 2, 272, 62}},
    {GADGET_TYPE_TEXT, "Normals", {12, 20}},
    {GADGET_TYPE_TEXT, "Axis", {12, 40}},
    {GADGET_TYPE_GROUP, "Loading options", {4, 68, 272, 114}},
    {GADGET_TYPE_GROUP, "Animation", {4, 186, 272, 42}},
    {GADGET_TYPE_TEXT, "Speed", {12, 204}},
};

class cPreferences : public cOptionsPanel
{
public:
    using cOptionsPanel::cOptionsPanel;

    // The selector's window goes to KeepPlace, which ignores null, so a selector that didn't open
    // does no harm.
    void ChooseColour() { m_tool.KeepPlace(m_colour.OpenSelector(*this, ID_NORMALS_COLOUR, "Normals colour"), PANEL_NORMALS_COLOUR); }

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    // Whatever the selector reports, the colour is read again from m_colour, so the arguments
    // don't matter.
    void     OnSelector(uint32_t, uint32_t) override { TakeColour(); }
    void     TakeColour();

    T_EDITED_COLOUR m_colour;
    // The text fields edit these buffers directly. The longest weld distance this panel sets,
    // "10.0000", takes 8 of the 12 characters with its end.
    char            m_weldText[12] = {}, m_speedText[8] = {};
};

void cPreferences::AddGadgets()
{
    AddFixedControls(*this, PREFERENCES_FIXED);
    AddSlider(*this, "Normals", ITEM_NORMALS_LENGTH, {70, 20, 136}, 1, 255);
    AddLabel(*this, "", ITEM_NORMALS_TEXT, {214, 20, 30});
    AddSlider(*this, "Axis", ITEM_AXIS_LENGTH, {70, 40, 136}, 1, 64);
    AddLabel(*this, "", ITEM_AXIS_TEXT, {214, 40, 30});
    // The colour is read from the config here and not in Refresh, so a change made elsewhere
    // doesn't reach an open panel.
    m_colour.Set(m_tool.config.normalsColour);
    m_colour.AddSwatch(*this, "Normals colour", ITEM_NORMALS_COLOUR, {250, 18, 18, 18});

    // Each box takes the present y and leaves it 18 lower: 85, 103, 121 and so on. Comparing with
    // isInverse flips the tick: with LOAD_NO_LIGHTING set, true != true leaves "Initial lighting"
    // unticked.
    int32_t y = 85;
    for (const T_LOAD_BOX& box : LOAD_BOXES)
        AddCheckBox(*this, box.text, box.item, Area(12, std::exchange(y, y + 18)),
                    ((m_tool.config.loadOptions & box.options) != 0) != box.isInverse);
    // The slider counts in steps of WELD_STEP, so 10 m make 10000 steps. The quotient is rounded
    // because 0.001 has no exact float, and cutting it off could lose the last step.
    AddSlider(*this, "Weld distance", ITEM_WELD, {120, 86, 86}, 0, static_cast<int32_t>(std::lround(FARTHEST_WELD / WELD_STEP)));
    AddTextField(*this, "Weld distance", ITEM_TYPED, {212, 85, 56}, m_weldText);
    AddSlider(*this, "Speed", ITEM_SPEED, {70, 204, 136}, 1, FASTEST);
    AddTextField(*this, "Speed", ITEM_TYPED, {212, 203, 56}, m_speedText);
}

void cPreferences::Refresh()
{
    const WorldToolConfig& config = m_tool.config;
    SetSlider(Gadget(ITEM_NORMALS_LENGTH), config.normalsLength);
    SetSlider(Gadget(ITEM_AXIS_LENGTH), config.axisLength);
    // Converts metres to slider steps, the reverse of OnItem: 0.25 m stand at step 250.
    SetSlider(Gadget(ITEM_WELD), config.weldDistance / WELD_STEP);
    SetSlider(Gadget(ITEM_SPEED), config.animationSpeed);
    SetGadgetText(Gadget(ITEM_NORMALS_TEXT), std::to_string(config.normalsLength).c_str());
    SetGadgetText(Gadget(ITEM_AXIS_TEXT), std::to_string(config.axisLength).c_str());
    SetFieldText(m_weldText, Formatted("%2.4f", config.weldDistance));
    SetFieldText(m_speedText, std::to_string(config.animationSpeed));
}

void cPreferences::TakeColour()
{
    m_tool.config.normalsColour = m_colour.Packed();
    m_tool.Redraw();
}

uint32_t cPreferences::OnItem(uint32_t item, uint32_t action, void*)
{
    WorldToolConfig& config = m_tool.config;
    // Reads the slider of the item at hand, so it may be called only in the cases whose item is a
    // slider. The largest position, 10000 for the weld distance, fits in 16 bits.
    const auto       position = [&] { return static_cast<int16_t>(SliderOf(Gadget(item))->value); };
    switch (item)
    {
    case ITEM_NORMALS_LENGTH: config.normalsLength = position(); break;
    case ITEM_AXIS_LENGTH:    config.axisLength = position(); break;
    case ITEM_SPEED:          config.animationSpeed = position(); break;
    case ITEM_WELD:           config.weldDistance = position() * WELD_STEP; break;
    // A colour dropped on the swatch is taken at once; any other action opens the selector. Both
    // return early, as TakeColour does its own redraw and no other setting has changed.
    case ITEM_NORMALS_COLOUR: action == ACT_LMOUSE_DROP ? TakeColour() : ChooseColour(); return 1;
    case ITEM_TYPED:
        // Both fields have the same item code, so both are read whichever was edited. With 0.0f as
        // the first argument of std::max, a NaN fails the comparison and ends as 0.
        config.weldDistance = std::min(std::max(0.0f, float(TypedNumber(m_weldText, 0))), FARTHEST_WELD);
        // atoi gives 0 for an empty or unreadable text, which the clamp turns into 1; 500 becomes
        // 60.
        config.animationSpeed = static_cast<uint16_t>(std::clamp(atoi(m_speedText), 1, FASTEST));
        break;
    }
    // The check boxes have no case above and are found here by their code. The test mirrors the
    // one in AddGadgets: ticking "Initial lighting" gives true != true, so LOAD_NO_LIGHTING is
    // cleared.
    for (const T_LOAD_BOX& box : LOAD_BOXES)
        if (box.item == item)
            SetFlagsFromCondition(&config.loadOptions, (Gadget(item)->value != 0) != box.isInverse, box.options);

    // A loaded scene takes the speed at once; without one the value just waits in the config.
    if (m_tool.Scene())
        SetSceneAnimSpeed(m_tool.Scene(), config.animationSpeed);
    // Brings slider, label and text field of a value back in step, and replaces a typed number by
    // the one it was limited to.
    Refresh();
    m_tool.Redraw();
    return 1;
}

// Shared by both functions that open this panel, so that they can't differ in its title, place or
// number.
constexpr T_PANEL_KIND PREFERENCES = {"Preferences", {20, 60, 280, 232}, ICON_LIST, PANEL_PREFERENCES};

// --- Viewport options, always of the current one

enum T_OPTIONS_ITEM : uint32_t { ITEM_BIAS_TEXT = 5, ITEM_BIAS = 256, ITEM_LIGHTING = 512 };

// Keeps no viewport of its own: Draw and OnItem both ask for the current one, so after a change of
// viewport the panel edits the new one.
class cViewportOptions : public cOptionsPanel
{
public:
    using cOptionsPanel::cOptionsPanel;

private:
    void AddGadgets() override
    {
        constexpr T_FIXED_CONTROL groups[] = {{GADGET_TYPE_GROUP, "Real time lighting modes", {4, 2, 192, 114}},
                                              {GADGET_TYPE_GROUP, "LOD Bias", {4, 120, 192, 42}}};
        AddFixedControls(*this, groups);
        // All five buttons have the same item code and differ by their position, which is stored
        // as the lighting mode. Reordering the texts would change the meaning of stored modes.
        AddRadioButtons(*this, {"None", "Diffuse", "Specular", "Diffuse+Specular", "Automatic"}, ITEM_LIGHTING, {12, 19, 0, 18});
        AddLabel(*this, "", ITEM_BIAS_TEXT, {12, 138, 72});
        AddSlider(*this, "LOD Bias", ITEM_BIAS, {88, 138, 100}, -MOST_LOD_BIAS, MOST_LOD_BIAS);
    }

    void Draw() override
    {
        const T_VP_CONFIG& orbit = m_tool.CurrentView().Config().orbit;
        ChooseRadioButton(*this, ITEM_LIGHTING, orbit.lightingMode);
        SetSlider(Gadget(ITEM_BIAS), orbit.lodBias);
        SetGadgetText(Gadget(ITEM_BIAS_TEXT), Formatted("Models: %d", orbit.lodBias).c_str());
    }

    uint32_t OnItem(uint32_t item, uint32_t, void* data) override
    {
        T_VP_CONFIG& orbit = m_tool.CurrentView().Config().orbit;
        // The radio buttons share a code, so the choice is taken from the gadget that comes with
        // the message; the slider is found by its item.
        if (item == ITEM_LIGHTING)
            orbit.lightingMode = static_cast<uint8_t>(ChoiceOf(static_cast<t_gadget*>(data)));
        else if (item == ITEM_BIAS)
            orbit.lodBias = static_cast<int8_t>(SliderOf(Gadget(item))->value);
        m_tool.Redraw();
        return 1;
    }
};
}

void WorldToolPreferencesWindow(WorldToolState& tool)
{
    ShowPanel<cPreferences>(tool, PREFERENCES);
}

void WorldToolNormalsColour(WorldToolState& tool)
{
    // The selector belongs to the panel, so the panel is opened first, and nothing more happens if
    // there is none.
    if (cPreferences* preferences = ShowPanel<cPreferences>(tool, PREFERENCES))
        preferences->ChooseColour();
}

void WorldToolViewportOptions(WorldToolState& tool)
{
    ShowPanel<cViewportOptions>(tool, {"Viewport options", {20, 50, 200, 166}, ICON_VIEWS});
}
