// "Basic Params": the material's three colours and its numbers.
#include <cmath>

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/material/material_editor.h"
#include "tools/frame/texts.h"
#include "vision/scene/vertex_table.h"

namespace
{
// Index into the colour tables and m_colours. The diffuse colour is the one whose alpha carries
// the material's opacity.
constexpr uint32_t    DIFFUSE = 1;
constexpr const char* COLOUR_NAMES[] = {"Ambiant", "Diffuse", "Specular"};
// In the same order as COLOUR_NAMES, the swatches and the radio buttons, as one index serves them
// all.
constexpr T_FCOLOUR T_MATERIAL::*COLOUR_FIELDS[] = {&T_MATERIAL::ambient, &T_MATERIAL::diffuse, &T_MATERIAL::specular};

// Describes one row, so that showing, typing and dragging share their code. The material's value
// runs from 0 to most and its text from 0 to mostShown.
struct T_NUMBER
{
    const char* label;
    const char* spinner;
    int32_t     most;           // of the material's value
    int32_t     mostShown;      // what the text says for that
    int32_t (*get)(const T_MATERIAL* material);
    void (*set)(T_MATERIAL* material, uint8_t value);
};

// With the field as a template argument the lambdas capture nothing, which lets them convert to
// the plain function pointers of T_NUMBER.
template <auto field>
constexpr T_NUMBER Number(const char* label, const char* spinner, int32_t most, int32_t mostShown)
{
    return {label, spinner, most, mostShown, [](const T_MATERIAL* material) -> int32_t { return material->*field; },
            [](T_MATERIAL* material, uint8_t value) { material->*field = value; }};
}

// A row's position is also its offset from ITEM_NUMBER_TEXT and ITEM_NUMBER_SPINNER, and its index
// in m_numberTexts.
constexpr T_NUMBER NUMBER_ROWS[] = {
    Number<&T_MATERIAL::glossiness>("Shininess:", "ShinS", 255, 100),
    Number<&T_MATERIAL::specularLevel>("Shin. Strengh:", "ShinSS", 100, 100),
    Number<&T_MATERIAL::selfIllumination>("Self-Illumination:", "SelfS", 255, 100),
    Number<&T_MATERIAL::opacity>("Opacity:", "OpacityS", 255, 100),
    Number<&T_MATERIAL::zBias>("Z Bias:", "ZBiasS", 16, 16),
};

void SetNumber(T_MATERIAL* material, const T_NUMBER& number, int32_t value)
{
    const uint8_t bias = material->zBias;
    // Clamped before the cast, as 300 would otherwise wrap to 44 in eight bits.
    number.set(material, static_cast<uint8_t>(std::clamp(value, 0, number.most)));
    // Comparing before and after finds a change of zBias without asking which row it was. The
    // other rows leave lineWidth alone; a zBias of 3 makes it 4.
    if (material->zBias != bias)
        material->lineWidth = material->zBias + 1;      // all that a scene file knows of it
}

constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_TEXT, "Shading", {8, 30}},
    {GADGET_TYPE_DROP_BOX, "Shading", {62, 28, 96}, 38},
    {GADGET_TYPE_CHECK_BOX, "Face map", {312, 29}, 0xCB02},
    {GADGET_TYPE_TEXT, "Highlight", {208, 132}},
    {GADGET_TYPE_CHECK_BOX, "Soften", {8, 234}, 0xD000},
};

// Channels 0 to 2 are red, green and blue, 3 to 5 hue, saturation and intensity, in the order of
// the letters beside the fields. The reference points into colour, so writing to it edits the
// colour; the other model has to be brought into line afterwards, as SetChannel does.
float& ChannelOf(T_EDITED_COLOUR& colour, uint32_t channel)
{
    float* const channels[] = {&colour.rgb.r, &colour.rgb.g, &colour.rgb.b, &colour.hsi.hue, &colour.hsi.saturation, &colour.hsi.intensity};
    return *channels[channel];
}

// How bright the highlight is, 0 to 1, where the cosine to its middle is t.
float CalcSpecularValue(const T_MATERIAL* material, float t)
{
    // Level 50 and glossiness 4 give 0.5 at t = 1, and 0.5 * 0.5^2 = 0.125 at t = 0.5. More
    // glossiness makes the curve narrower, more level makes it higher.
    return std::min(material->specularLevel * 0.01f * std::pow(t, material->glossiness * 0.5f), 1.0f);
}
}

void cMaterialEditor::AddValueGadgets()
{
    constexpr int32_t     top = 56, row = 22, numberRow = 20;
    constexpr const char* letters[CHANNELS] = {"R", "G", "B", "H", "S", "I"};
    cToolWindow&          part = *m_basic;

    AddFixedControls(part, FIXED);
    AddCheckBox(part, "2-Sided", ITEM_TWO_SIDED, {172, 29});
    AddCheckBox(part, "Wire", ITEM_WIRE, {250, 29});
    SetEnabled(AddIconButton(part, "LinkAD", 14, {6, top + 10, 18, 18}, ICON_LINK), false);
    SetEnabled(AddIconButton(part, "LinkDS", 15, {6, top + 32, 18, 18}, ICON_LINK), false);
    AddRadioButtons(part, {COLOUR_NAMES[0], COLOUR_NAMES[1], COLOUR_NAMES[2]}, ITEM_CURRENT_COLOUR, {30, top, 0, row});
    for (uint32_t colour = 0; colour < COLOURS; ++colour)
        m_colours[colour].AddSwatch(part, Formatted("%s Colour", COLOUR_NAMES[colour]).c_str(), ITEM_COLOUR + colour,
                                    Area(116, top + colour * row - 1, 72, 18));

    for (uint32_t channel = 0; channel < CHANNELS; ++channel)
    {
        // Two columns of three: channel 4, saturation, lands at x = 208 + 96 = 304 and y = 56 + 22
        // = 78.
        const int32_t x = 208 + channel / 3 * 96, y = top + channel % 3 * row;
        AddLabel(part, letters[channel], 0, Area(x, y + 1));
        AddTextField(part, letters[channel], ITEM_CHANNEL_TEXT + channel, Area(x + 16, y, 56), m_channelTexts[channel]);
        AddSpinner(part, Formatted("%sS", letters[channel]).c_str(), ITEM_CHANNEL_SPINNER + channel, x + 74, y);
    }

    for (uint32_t number = 0; number < NUMBERS; ++number)
    {
        const int32_t y = 132 + number * numberRow;
        AddLabel(part, NUMBER_ROWS[number].label, 0, Area(8, y + 1));
        AddTextField(part, NUMBER_ROWS[number].label, ITEM_NUMBER_TEXT + number, Area(116, y, 56), m_numberTexts[number]);
        AddSpinner(part, NUMBER_ROWS[number].spinner, ITEM_NUMBER_SPINNER + number, 174, y);
    }

    // The curve sits in a folding part, whose parent is the editor's window, so the callback looks
    // up the editor through window->parent.
    part.Add(GADGET_TYPE_USER, "Specular curve", ITEM_CURVE, {208, 149, 184, 100},
             {.flags = GADGET_FLAGS_PASSIVE,
              .user_display = [](t_Window* window, t_gadget* gadget)
              { ToolOf<cMaterialEditor>(window->parent)->DrawCurve(gadget->screen); }});
}

void cMaterialEditor::DrawCurve(const T_RPOS& area) const
{
    // For the area 184 wide half is 91, and i runs up to 90. Dividing by half + 2 keeps t above 0
    // even at the outer ends: 1 - 90 / 93 is about 0.03.
    const int32_t half = (area.w - 2) / 2, middle = area.x + area.w / 2;
    const auto    heightAt = [&](int32_t i)
    {
        const float t = 1.0f - static_cast<float>(i) / (half + 2);
        // Screen y grows downwards, hence 1 minus the brightness. In an area 100 high, full
        // brightness is 4 below the top and none is 96 below it.
        return area.y + 4 + static_cast<int32_t>((1.0f - CalcSpecularValue(Material(), t)) * (area.h - 8));
    };

    DrawRectangle(area.x, area.y, area.w, area.h, SchemeColour(COLOUR_WORK_AREA));
    DrawInverseWorkBorder(area.x, area.y, area.w, area.h, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    // Draws outwards from the middle, both sides with the same heights, as the highlight is
    // symmetrical.
    for (int32_t i = 1; i < half; ++i)
        for (const int32_t side : {-1, 1})
            DrawLine(middle + side * (i - 1), heightAt(i - 1), middle + side * i, heightAt(i), COLOUR_BLACK);
}

// Not after every change: a grey colour would lose the hue that is being edited.
void cMaterialEditor::ReadColours()
{
    for (uint32_t colour = 0; colour < COLOURS; ++colour)
    {
        T_RGBA rgb;
        FColourToRGBA(&(Material()->*COLOUR_FIELDS[colour]), &rgb);
        // Alpha comes from the opacity, not from the converted colour; ambient and specular have
        // none and count as opaque.
        rgb.a = colour == DIFFUSE ? Material()->opacity : 255.0f;
        m_colours[colour].Set(rgb);
    }
}

void cMaterialEditor::ShowValues()
{
    const T_MATERIAL* material = Material();
    // The box says the opposite of the flag: two-sided means that nothing is culled.
    m_basic->Gadget(ITEM_TWO_SIDED)->value = !(material->mode & VT_CULLED);
    m_basic->Gadget(ITEM_WIRE)->value = PrimitiveOf(material->mode) == VT_WIRE_FRAME;
    ChooseRadioButton(*m_basic, ITEM_CURRENT_COLOUR, Config().colour);
    // The opacity row changes the material without ReadColours, so the alpha of both colour models
    // is brought up to date here. The hue being edited is left as it is.
    m_colours[DIFFUSE].rgb.a = m_colours[DIFFUSE].hsi.alpha = material->opacity;

    for (uint32_t channel = 0; channel < CHANNELS; ++channel)
        SetFieldText(m_channelTexts[channel], Formatted("%.0f", ChannelOf(m_colours[Config().colour], channel)));
    for (uint32_t i = 0; i < NUMBERS; ++i)
    {
        const T_NUMBER& number = NUMBER_ROWS[i];
        // Adding half of most rounds to the nearest: a glossiness of 127 gives (12700 + 127) / 255
        // = 50, where plain division would say 49.
        SetFieldText(m_numberTexts[i], std::to_string((number.get(material) * number.mostShown + number.most / 2) / number.most));
    }
}

void cMaterialEditor::TakeColour(uint32_t colour, bool withOpacity)
{
    RGBAToFColour(&m_colours[colour].rgb, &(Material()->*COLOUR_FIELDS[colour]));
    // The opacity changes just when the caller asks for it. Channel edits and dropped colours pass
    // false, so they leave the material's transparency alone.
    if (colour == DIFFUSE && withOpacity)
        Material()->opacity = static_cast<uint8_t>(std::lround(m_colours[colour].rgb.a));
    Apply(Material());
}

void cMaterialEditor::SetChannel(uint32_t channel, float value)
{
    T_EDITED_COLOUR& colour = m_colours[Config().colour];
    // Hue is an angle up to 360, the others end at 255: 300 typed for red becomes 255, but stays
    // 300 for hue.
    ChannelOf(colour, channel) = std::min(std::max(0.0f, value), channel == CHANNEL_HUE ? 360.0f : 255.0f);
    // The model that was edited leads and the other is derived from it. Converting the other way
    // would overwrite the new value.
    if (channel < CHANNEL_HUE)
        RGBToHSI(&colour.rgb, &colour.hsi);
    else
        HSIToRGB(&colour.hsi, &colour.rgb);
    TakeColour(Config().colour, false);
}

void cMaterialEditor::ChooseColour(uint32_t colour)
{
    constexpr int32_t margin = 10, down = 185;
    // Opening can fail, and then there is no window to place.
    t_Window*         selector = m_colours[colour].OpenSelector(*this, ITEM_COLOUR + colour, COLOUR_NAMES[colour]);
    if (!selector)
        return;

    // On the other side of the screen.
    const bool isRight = Window()->rect.x + Window()->rect.w / 2 > ScreenMaxX / 2;
    // Colours 0, 1 and 2 go to y = 10, 195 and 380, one below the other. On a low screen they move
    // up so that their lower edge stays visible.
    IMoveWindow(selector, static_cast<int16_t>(isRight ? margin : ScreenMaxX - selector->rect.w - margin),
                static_cast<int16_t>(std::min<int32_t>(margin + down * colour, ScreenMaxY - selector->rect.h)), true);
    // Each colour has a number of its own, so the three selectors don't share one remembered
    // place.
    m_tool.KeepPlace(selector, static_cast<uint16_t>(PANEL_MATERIAL_COLOUR + colour));
}

// Returns true for items it has dealt with and false for the rest, which also skips Apply.
bool cMaterialEditor::OnValueItem(uint32_t item, uint32_t action, const t_gadget* gadget)
{
    T_MATERIAL* material = Material();
    // The subtraction is unsigned: an item below the base wraps to a huge number, so one
    // comparison checks both ends of the range. The tests below work the same way.
    if (const uint32_t colour = item - ITEM_COLOUR; colour < COLOURS)
    {
        action == ACT_LMOUSE_DROP ? TakeColour(colour, false) : ChooseColour(colour);
        return true;
    }
    if (item == ITEM_CURRENT_COLOUR)
    {
        // Another colour to edit changes nothing in the material, so the texts are refreshed
        // without Apply.
        Config().colour = static_cast<uint16_t>(ChoiceOf(gadget));
        ShowValues();
        return true;
    }

    if (const uint32_t typed = item - ITEM_CHANNEL_TEXT; typed < CHANNELS)
        SetChannel(typed, float(TypedNumber(m_channelTexts[typed], 0)));
    else if (const uint32_t dragged = item - ITEM_CHANNEL_SPINNER; dragged < CHANNELS)
        SetChannel(dragged, ChannelOf(m_colours[Config().colour], dragged) + TakeSpin());
    else if (const uint32_t text = item - ITEM_NUMBER_TEXT; text < NUMBERS)
    {
        const T_NUMBER& number = NUMBER_ROWS[text];
        // Clamped in shown units, then scaled: 50 becomes 50 * 255 / 100 = 127, which ShowValues
        // rounds back to 50.
        SetNumber(material, number, std::clamp(atoi(m_numberTexts[text]), 0, number.mostShown) * number.most / number.mostShown);
    }
    else if (const uint32_t spinner = item - ITEM_NUMBER_SPINNER; spinner < NUMBERS)
    {
        // Dragging moves the stored value, not the shown one, so a step of shininess is 1 of 255
        // and may leave its text unchanged.
        if (const int32_t spin = TakeSpin())
            SetNumber(material, NUMBER_ROWS[spinner], NUMBER_ROWS[spinner].get(material) + spin);
    }
    else if (item == ITEM_TWO_SIDED)
        SetFlagsFromCondition(&material->mode, !gadget->value, VT_CULLED);
    else if (item == ITEM_WIRE)
        SetFlagsFromCondition(&material->mode, gadget->value, VT_WIRE_FRAME);
    else
        return false;

    Apply(material);
    return true;
}
