// "Environment": the scene's sky, sun and fog.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/windows/panel.h"
#include "vision/vision.h"

namespace
{
enum T_ITEM : uint32_t
{
    ITEM_SKY_NAME = 12, ITEM_SKY_PICTURE, ITEM_GROUND_MODE = 15, ITEM_SKY_MODE = 17, ITEM_GROUND_PICTURE = 22, ITEM_FOG_MODE,
    ITEM_DENSITY = 29, ITEM_PLANETS, ITEM_PLANET_PICTURE = 41, ITEM_PLANET_NAME = 43,
};

// Ties a colour button to its entry in the background's colour table. The position in SWATCHES is
// the index into m_colours too.
struct T_SWATCH
{
    const char* name;
    uint32_t    item;       // also the id of its selector
    uint32_t    colour;     // T_BACKGND_COLOUR
    T_RPOS      area;
};

constexpr T_SWATCH SWATCHES[] = {
    {"Top colour", 4, BACKGND_SKY_AMBIENT, {232, 20, 40, 18}},  {"Med colour", 5, BACKGND_SKY_DIFFUSE, {232, 42, 40, 18}},
    {"Low Colour", 6, BACKGND_SKY_SPECULAR, {232, 64, 40, 18}}, {"Ground colour", 19, BACKGND_LEVEL, {232, 158, 40, 18}},
    {"Fog Colour", 27, BACKGND_FOG, {232, 262, 40, 18}},        {"Object colour", 35, BACKGND_SUN, {232, 356, 40, 18}},
    {"Halo colour", 36, BACKGND_SUN_SECOND, {232, 378, 40, 18}},
};

constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_GROUP, "Sky", {4, 2, 392, 134}},
    {GADGET_TYPE_TEXT, "Top :", {168, 22}},
    {GADGET_TYPE_TEXT, "Medium :", {168, 44}},
    {GADGET_TYPE_TEXT, "Low :", {168, 66}},
    {GADGET_TYPE_TEXT, "Texture :", {168, 111}},
    {GADGET_TYPE_BUTTON, "None", {232, 108, 156, 19}, ITEM_SKY_NAME},
    {GADGET_TYPE_GROUP, "Ground", {4, 140, 392, 100}},
    {GADGET_TYPE_TEXT, "Colour :", {168, 160}},
    {GADGET_TYPE_TEXT, "Texture :", {168, 215}},
    {GADGET_TYPE_BUTTON, "None", {232, 212, 156, 19}, 21},
    {GADGET_TYPE_GROUP, "Fog", {4, 244, 392, 76}},
    {GADGET_TYPE_TEXT, "Colour :", {168, 264}},
    {GADGET_TYPE_TEXT, "Density :", {168, 292}},
    {GADGET_TYPE_GROUP, "Stars and planets", {4, 324, 392, 114}},
    {GADGET_TYPE_LIST_BOX, "Planets", {12, 342, 112, 62}, ITEM_PLANETS},
    {GADGET_TYPE_BUTTON, "Add", {12, 409, 46, 20}, 31},
    {GADGET_TYPE_BUTTON, "Remove", {62, 409, 62, 20}, 32},
    {GADGET_TYPE_GROUP, "Settings", {130, 338, 260, 94}},
    {GADGET_TYPE_TEXT, "Object colour :", {138, 358}},
    {GADGET_TYPE_TEXT, "Halo colour :", {138, 380}},
    {GADGET_TYPE_TEXT, "Texture :", {138, 408}},
    {GADGET_TYPE_BUTTON, "None", {232, 405, 152, 19}, ITEM_PLANET_NAME},
    {GADGET_TYPE_GROUP, "Clouds", {4, 442, 392, 70}},
    {GADGET_TYPE_LIST_BOX, "Clouds", {12, 459, 200, 44}, 7},
    {GADGET_TYPE_BUTTON, "Add", {220, 459, 82, 20}, 9},
    {GADGET_TYPE_BUTTON, "Remove", {306, 459, 82, 20}, 10},
    {GADGET_TYPE_BUTTON, "New Button", {220, 483, 82, 20}, 8},
    {GADGET_TYPE_BUTTON, "Properties", {306, 483, 82, 20}, 14},
};

// --- The fog's slider. At the same position all kinds look alike.

constexpr int32_t DENSEST = 16383;
// The linear fog is kept as a range that shrinks as the slider moves right: position 0 gives
// 1048576, the last position 1048576 / 16384 = 64.
constexpr float   LINEAR_RANGE = 0x100000;      // metres at position 0
// The two exponential kinds grow evenly instead: the last position gives 16383 * 2.05e-6, about
// 0.0336.
constexpr float   DENSITY_STEP = 2.05e-6f;      // a metre

// The inverse of the conversion in SetFog. The field density holds a range for FOG_KIND_RANGE and
// a density for the other kinds, so the kind decides how it is read.
float SliderPositionOf(const T_FOG* fog)
{
    if (fog->kind != FOG_KIND_RANGE)
        return fog->density / DENSITY_STEP;
    // A range of 64 gives 1048576 / 64 - 1 = 16383. A range of zero would divide by zero and is
    // shown as position 0.
    return fog->density > 0.0f ? LINEAR_RANGE / fog->density - 1.0f : 0.0f;
}

// Takes a slider position, not a density, so that callers need not know which of the two meanings
// the kind has.
void SetFog(t_scene* scene, uint32_t kind, float position)
{
    scene->fog->kind = kind;
    GenerateFog(scene->fog, 255, kind == FOG_KIND_RANGE ? LINEAR_RANGE / (position + 1.0f) : position * DENSITY_STEP);
    // The background's table holds the colour that is edited; the fog has a packed copy, which
    // TakeColour renews as well.
    scene->fog->colour = GetConstantTRGBA(&scene->background->colours[BACKGND_FOG]);

    // The first material stands for all of them: if it already carries VT_FOGGED, the scene is not
    // switched again. A scene without materials is left alone.
    const T_MATERIAL* material = FirstOf(scene->materials);
    if (material && !(material->mode & VT_FOGGED))
        EnableSceneFog(scene);
}

class cEnvironment : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

    void ForgetScene() override;

private:
    void     AddGadgets() override;
    void     Refresh() override;
    void     Draw() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    // The message itself is not looked at: whatever the selector reports, the colour that the
    // swatch holds at that moment is taken.
    void     OnSelector(uint32_t id, uint32_t) override { TakeColour(id); }

    void TakeColour(uint32_t item);
    void ShowTexture(uint32_t pictureItem, uint32_t nameItem, T_TEXTURE* texture);

    T_EDITED_COLOUR m_colours[std::size(SWATCHES)];
};

void cEnvironment::AddGadgets()
{
    // One description serves all three pictures. It names no texture, because Draw puts the
    // current one into each view.
    T_TEXTURE_VIEW view = {.flags = VIEW_SAMPLING_1 | VIEW_BORDER};
    const T_GADGETOBJECTINIT picture = {.flags = GADGET_FLAGS_PASSIVE, .type_data = &view};

    AddFixedControls(*this, FIXED);
    // The order of the names is the stored mode, counted from 0: "Flat" is 2 for the sky but 1 for
    // the ground.
    AddRadioButtons(*this, {"Disabled", "Clear Screen", "Flat", "Gouraud", "Textured (Spherical)", "Textured (Lambert)"}, ITEM_SKY_MODE,
                    {12, 20, 0, 18});
    AddRadioButtons(*this, {"Disabled", "Flat", "Textured"}, ITEM_GROUND_MODE, {12, 158, 0, 18});
    AddRadioButtons(*this, {"Exponential", "Exponential 2", "Linear"}, ITEM_FOG_MODE, {12, 261, 0, 18});
    Add(GADGET_TYPE_TEXTURE, "Sky Texture", ITEM_SKY_PICTURE, {284, 20, 104, 82}, picture);
    Add(GADGET_TYPE_TEXTURE, "Ground texture", ITEM_GROUND_PICTURE, {338, 156, 50, 50}, picture);
    Add(GADGET_TYPE_TEXTURE, "Planet texture", ITEM_PLANET_PICTURE, {336, 353, 48, 48}, picture);
    AddSlider(*this, "Density", ITEM_DENSITY, {232, 292, 156}, 0, DENSEST, 16);
    for (size_t i = 0; i < std::size(SWATCHES); ++i)
        m_colours[i].AddSwatch(*this, SWATCHES[i].name, SWATCHES[i].item, SWATCHES[i].area);
}

// Uses the scene without a check. That holds because the panel needs a scene: on a rebuild without
// one, the base class asks the window to close instead of calling this.
void cEnvironment::Refresh()
{
    const t_scene*   scene = m_tool.Scene();
    const t_backgnd* background = scene->background;
    ChooseRadioButton(*this, ITEM_SKY_MODE, background->mode);
    ChooseRadioButton(*this, ITEM_GROUND_MODE, m_tool.Edited()->groundMode);
    // Fog kinds count from 1 and choices from 0, so "Linear", the third button, is kind 3. OnItem
    // adds the 1 again.
    ChooseRadioButton(*this, ITEM_FOG_MODE, scene->fog->kind - 1);
    SetSlider(Gadget(ITEM_DENSITY), SliderPositionOf(scene->fog));
    for (size_t i = 0; i < std::size(SWATCHES); ++i)
        m_colours[i].Set(background->colours[SWATCHES[i].colour]);

    // There is no ground to lay a texture on.
    for (t_gadget* gadget : Window()->gadgets->gadgets)
        if (gadget->gadgetType == GADGET_TYPE_RADIOBUTTON && std::string_view(gadget->name).starts_with("Textured"))
            SetEnabled(gadget, gadget->itemCode == ITEM_SKY_MODE && m_tool.Edited()->SkyTexture());

    // Refresh runs again after each change of the scene, so the list is emptied first; otherwise
    // "Sun" would be added once more each time.
    EmptyListBox(Gadget(ITEM_PLANETS));
    if (background->sunTexture)
        AddListLine(*this, Gadget(ITEM_PLANETS), "Sun", ICON_SUN);
}

void cEnvironment::ShowTexture(uint32_t pictureItem, uint32_t nameItem, T_TEXTURE* texture)
{
    TextureViewOf(Gadget(pictureItem))->texture = texture;
    SetGadgetText(Gadget(nameItem), texture ? texture->name : "None");
}

// Every frame: the material editor may have put another texture into the sky.
void cEnvironment::Draw()
{
    // Without an edited scene both views get null and the name "None", so neither keeps pointing
    // at a texture of a scene that has gone.
    const cEditedScene* edited = m_tool.Edited();
    ShowTexture(ITEM_SKY_PICTURE, ITEM_SKY_NAME, edited ? edited->SkyTexture() : nullptr);
    ShowTexture(ITEM_PLANET_PICTURE, ITEM_PLANET_NAME, edited ? edited->scene->background->sunTexture : nullptr);
}

// An open selector would later report to TakeColour, which writes straight into the scene's
// background. The swatch's item id is also the id of its requester, so it is enough to cancel by
// that.
void cEnvironment::ForgetScene()
{
    for (const T_SWATCH& swatch : SWATCHES)
        CancelRequester(Window(), swatch.item);
}

void cEnvironment::TakeColour(uint32_t item)
{
    t_scene* scene = m_tool.Scene();
    for (size_t i = 0; i < std::size(SWATCHES); ++i)
    {
        if (SWATCHES[i].item != item)
            continue;
        scene->background->colours[SWATCHES[i].colour] = m_colours[i].rgb;
        // The medium sky colour doubles as the tool's own background colour, and the fog colour
        // has its copy in the fog; both must change together with the table.
        if (SWATCHES[i].colour == BACKGND_SKY_DIFFUSE)
            m_tool.config.backgroundColour = m_colours[i].Packed();
        if (SWATCHES[i].colour == BACKGND_FOG)
            scene->fog->colour = m_colours[i].Packed();
    }
    // Comes after the loop, so that the environment is applied with the table and both copies
    // already up to date.
    m_tool.Edited()->ApplyEnvironment();
    m_tool.Redraw();
}

uint32_t cEnvironment::OnItem(uint32_t item, uint32_t action, void* data)
{
    t_scene*    scene = m_tool.Scene();
    const auto* gadget = static_cast<const t_gadget*>(data);
    for (size_t i = 0; i < std::size(SWATCHES); ++i)
    {
        // A colour dropped on the swatch is taken at once. Another action on it opens the
        // selector, whose reports arrive through OnSelector.
        if (SWATCHES[i].item == item && action == ACT_LMOUSE_DROP)
            TakeColour(item);
        else if (SWATCHES[i].item == item)
            m_colours[i].OpenSelector(*this, item, SWATCHES[i].name);
    }

    // Swatches end in the default branch: TakeColour has already applied and redrawn, and opening
    // a selector changes nothing yet.
    switch (item)
    {
    case ITEM_SKY_MODE:    scene->background->mode = ChoiceOf(gadget); break;
    case ITEM_GROUND_MODE: m_tool.Edited()->groundMode = ChoiceOf(gadget); break;
    // The slider's position is kept, not the number behind it. It is worked out before SetFog
    // overwrites the kind: position 1000 is a density of 0.00205, and after a change to "Linear" a
    // range of 1048576 / 1001, about 1048.
    case ITEM_FOG_MODE:    SetFog(scene, ChoiceOf(gadget) + 1, SliderPositionOf(scene->fog)); break;
    // A fog of kind 0 has no button of its own. Moving the slider turns it into kind 1, the first
    // choice.
    case ITEM_DENSITY:     SetFog(scene, std::max(scene->fog->kind, 1u), static_cast<float>(SliderOf(gadget)->value)); break;
    default:               return 1;
    }
    m_tool.Edited()->ApplyEnvironment();
    m_tool.Redraw();
    return 1;
}
}

void WorldToolEnvironmentWindow(WorldToolState& tool)
{
    ShowPanel<cEnvironment>(tool, {"Environment", {42, 42, 400, 516}, ICON_ENVIRONMENT, PANEL_ENVIRONMENT, true});
}
